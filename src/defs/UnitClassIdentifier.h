// Names one variant of a unit or card: its base type and the rows of the definition tables that make its stats.
#pragma once

#include "core/ASMap.h"
#include "core/Namespaces.h"
#include "core/Value.h"

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

namespace QuenCore {
class ByteArray;
}

namespace ZOLCore {

class RBandDef;

// A plain value; copies share the component map and the modifier.
class UnitClassIdentifier {
public:
    using Components = ASMap<std::string, std::int32_t>; // component name → level

    UnitClassIdentifier() = default;
    explicit UnitClassIdentifier(Text baseType, std::int32_t evolution = 0, std::int32_t level = 0,
                                 std::int32_t rarity = 0, std::shared_ptr<const Components> components = {},
                                 std::shared_ptr<const RBandDef> rbandModDef = {}, std::int64_t rbandRaw = 0);
    // The object form {"t", "e", "l", "r", "c"}.
    explicit UnitClassIdentifier(const ASObject& o);
    // The binary form, in which every number has one byte: 300 comes back as 44.
    explicit UnitClassIdentifier(ByteArray& ba);
    // "type", "type_evolution" or "type_evolution_level".
    static UnitClassIdentifier buildFromLegacyId(std::string_view id);

    void encode(ByteArray& ba) const;
    ObjectRef encodeObj() const;
    // Feeds digests that the server checks: no separators, components by name.
    void buildVerifyHashData(std::string& sb, bool rband) const;
    // `id` may be null; in verify mode it isn't read.
    static void WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const UnitClassIdentifier* id, bool write);

    std::string ToString() const; // type_level_evolution_rarity
    std::size_t GetHashCode() const;
    bool Equals(const UnitClassIdentifier& other) const;
    friend bool operator==(const UnitClassIdentifier& a, const UnitClassIdentifier& b) { return a.Equals(b); }

    Text baseType;
    std::int32_t evolution = 0;
    std::int32_t level = 0;
    std::int32_t rarity = 0;
    std::shared_ptr<const Components> components; // null and empty mean the same
    std::shared_ptr<const RBandDef> rbandMod;     // equal when the ids are: the raw value tells the rest
    std::int64_t rbandRawVal = 0;
};

} // namespace ZOLCore

template<>
struct std::hash<ZOLCore::UnitClassIdentifier> {
    std::size_t operator()(const ZOLCore::UnitClassIdentifier& id) const noexcept { return id.GetHashCode(); }
};
