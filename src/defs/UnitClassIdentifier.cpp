/*
 * Converts a unit variant between its object, byte and text forms, and hashes and compares it. The
 * constructors read what encodeObj and encode write: the type, three numbers and the components,
 * but neither the rband modifier nor its raw value. Digest text and verify bytes list components
 * sorted by name, so maps filled in different orders give the same output, while the two encoders
 * follow the map's own order. GetHashCode and Equals must change together, since equal values need
 * equal hashes: both ignore component order and treat a null map as an empty one.
 */
#include "defs/UnitClassIdentifier.h"

#include "core/ByteArray.h"
#include "core/Collate.h"
#include "core/Convert.h"
#include "core/Errors.h"
#include "core/Log.h"
#include "core/Strings.h"
#include "defs/RBandDef.h"

#include <algorithm>
#include <functional>
#include <vector>

namespace ZOLCore {

namespace {

using Component = std::pair<std::string_view, std::int32_t>;

// The names are views into the map's keys, so the map must outlive the result and stay unchanged
// while it is in use. A null map gives an empty list.
std::vector<Component> sortedComponents(const UnitClassIdentifier::Components* components) {
    std::vector<Component> sorted;
    if (!components) return sorted;
    for (const auto& [name, level] : *components) sorted.emplace_back(name, level);
    std::ranges::sort(sorted, CollateLess(), &Component::first);
    return sorted;
}

std::size_t textHash(std::string_view text) { return std::hash<std::string_view>()(text); }

// Equal sizes plus a lookup of a's entries in b are enough, because a map holds a name once. Past
// the size checks both maps are non-empty, so neither pointer can be null there.
bool sameComponents(const UnitClassIdentifier::Components* a, const UnitClassIdentifier::Components* b) {
    const auto size = [](const UnitClassIdentifier::Components* components) {
        return components ? components->size() : 0;
    };
    if (a == b || (size(a) == 0 && size(b) == 0)) return true;
    if (size(a) != size(b)) return false;
    return std::all_of(a->begin(), a->end(), [&](const auto& entry) {
        const std::int32_t* level = b->find(entry.key);
        return level && *level == entry.value;
    });
}

void writeIdentifier(const UnitClassIdentifier& id, JsonWriter& writer) { writer.value(id.encodeObj()); }
// The comma expression exists for its side effect: initialising this constant registers the
// exporter at program start, and the value is just true.
const bool hasJsonForm = (JsonWriter::registerExporter<UnitClassIdentifier, writeIdentifier>(), true);

} // namespace

UnitClassIdentifier::UnitClassIdentifier(Text baseType, std::int32_t evolution, std::int32_t level, std::int32_t rarity,
                                         std::shared_ptr<const Components> components,
                                         std::shared_ptr<const RBandDef> rbandModDef, std::int64_t rbandRaw)
    : baseType(std::move(baseType)), evolution(evolution), level(level), rarity(rarity),
      components(std::move(components)), rbandMod(std::move(rbandModDef)), rbandRawVal(rbandRaw) {}

// Missing numbers become 0, and a "t" that isn't text leaves the type empty. Without "c" the
// components stay null, but a "c" that is present must hold an object, or this throws.
UnitClassIdentifier::UnitClassIdentifier(const ASObject& o)
    : evolution(o.getInteger("e", 0)), level(o.getInteger("l", 0)), rarity(o.getInteger("r", 0)) {
    if (o.get("t").isText()) baseType = o.get("t").as<Text>();
    if (!o.hasOwnProperty("c")) return;
    const ASObject* levels = o.get("c").object();
    if (!levels) throw NullReferenceError("a unit's components are null");
    auto read = std::make_shared<Components>();
    for (const auto& [name, componentLevel] : *levels) read->put(std::string(name), Convert::toInt32(componentLevel));
    components = std::move(read);
}

// Reads in exactly the order that encode writes, so the two must change together.
UnitClassIdentifier::UnitClassIdentifier(ByteArray& ba) {
    baseType = ba.ReadString();
    evolution = ba.ReadByte();
    level = ba.ReadByte();
    rarity = ba.ReadByte();
    const int count = ba.ReadByte();
    if (count == 0) return;
    auto read = std::make_shared<Components>();
    for (int i = 0; i < count; ++i) {
        std::string name = ba.ReadString();
        // A repeated name is rejected, not overwritten, so the map ends up with as many entries as
        // the count byte announced.
        if (read->find(name)) throw ArgumentError("component " + name + " comes twice");
        read->put(std::move(name), ba.ReadByte());
    }
    components = std::move(read);
}

// "tank_2_5" gives evolution 2, level 5 and rarity 0; "tank" alone leaves all three at 0. With
// more than three parts the numbers are dropped, and the result keeps just the type after an error
// is logged.
UnitClassIdentifier UnitClassIdentifier::buildFromLegacyId(std::string_view id) {
    const std::vector<std::string_view> parts = Strings::split(id, '_');
    UnitClassIdentifier built{Text(parts[0])};
    if (parts.size() > 3) {
        Log::Error("invalid unit type " + std::string(id));
        return built;
    }
    if (parts.size() > 1) built.evolution = Convert::toInt32(Value(parts[1]));
    if (parts.size() > 2) built.level = Convert::toInt32(Value(parts[2]));
    return built;
}

void UnitClassIdentifier::encode(ByteArray& ba) const {
    const auto byte = [&](std::int64_t number) { ba.WriteByte(static_cast<std::uint8_t>(number)); };
    ba.WriteString(baseType);
    byte(evolution);
    byte(level);
    byte(rarity);
    byte(components ? static_cast<std::int64_t>(components->size()) : 0);
    if (!components) return;
    for (const auto& [name, componentLevel] : *components) {
        ba.WriteString(name);
        byte(componentLevel);
    }
}

// "c" is left out for a null map, which the object constructor turns back into null.
ObjectRef UnitClassIdentifier::encodeObj() const {
    ObjectRef o = ASObject::make({{"t", baseType}, {"e", evolution}, {"l", level}, {"r", rarity}});
    if (components) {
        ObjectRef levels = ASObject::make();
        for (const auto& [name, componentLevel] : *components) levels->put(name, componentLevel);
        o->put("c", levels);
    }
    return o;
}

// Type "tank" with evolution 1, level 2, rarity 3 and components b=4, a=5 appends "tank123a5b4";
// with rband set and a raw value of 7, "tank123a5b47". The order and the lack of separators are
// part of the digest.
void UnitClassIdentifier::buildVerifyHashData(std::string& sb, bool rband) const {
    sb += baseType.view();
    for (std::int32_t number : {evolution, level, rarity}) sb += std::to_string(number);
    for (const auto& [name, componentLevel] : sortedComponents(components.get())) {
        sb += name;
        sb += std::to_string(componentLevel);
    }
    if (rband) sb += std::to_string(rbandRawVal);
}

// One routine serves both modes so that the sequence of fields can't differ between them. Writing
// a null id writes the default values.
void UnitClassIdentifier::WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const UnitClassIdentifier* id, bool write) {
    static const UnitClassIdentifier none{};
    const UnitClassIdentifier& source = write && id ? *id : none;
    b1.WriteVerifyString(b2, source.baseType, write);
    for (std::int32_t number : {source.evolution, source.level, source.rarity}) {
        b1.WriteVerifyByte(b2, static_cast<std::uint8_t>(number), write);
    }
    const std::vector<Component> sorted = sortedComponents(source.components.get());
    // When verifying, the sorted list is empty and the returned count drives the loop. That is why
    // the loop touches the list in write mode only.
    const std::int32_t count = b1.WriteVerifyInt(b2, static_cast<std::int32_t>(sorted.size()), write);
    for (std::int32_t i = 0; i < count; ++i) {
        const Component component = write ? sorted[static_cast<std::size_t>(i)] : Component{};
        b1.WriteVerifyString(b2, component.first, write);
        b1.WriteVerifyInt(b2, component.second, write);
    }
}

// Level comes before evolution here, the reverse of what buildFromLegacyId expects, and four parts
// are too many for it. This text can't be read back that way.
std::string UnitClassIdentifier::ToString() const {
    return baseType.str() + "_" + std::to_string(level) + "_" + std::to_string(evolution) + "_" +
           std::to_string(rarity);
}

std::size_t UnitClassIdentifier::GetHashCode() const {
    std::size_t hash = textHash(baseType);
    for (std::int64_t number : {std::int64_t{evolution}, std::int64_t{level}, std::int64_t{rarity}, rbandRawVal}) {
        hash = hash * 31 + static_cast<std::size_t>(number);
    }
    // The modifier counts by its id, as in Equals, so two separately loaded definitions with the
    // same id hash alike.
    if (rbandMod) hash = hash * 31 + textHash(rbandMod->id);
    if (components) {
        // A sum: the order in which components were added doesn't count.
        std::size_t sum = 0;
        for (const auto& [name, componentLevel] : *components) {
            sum += (textHash(name) ^ static_cast<std::size_t>(componentLevel)) * 0x9E3779B97F4A7C15u;
        }
        hash += sum;
    }
    return hash;
}

bool UnitClassIdentifier::Equals(const UnitClassIdentifier& other) const {
    return baseType == other.baseType && evolution == other.evolution && level == other.level &&
           rarity == other.rarity && rbandRawVal == other.rbandRawVal && !rbandMod == !other.rbandMod &&
           (!rbandMod || rbandMod == other.rbandMod || rbandMod->id == other.rbandMod->id) &&
           sameComponents(components.get(), other.components.get());
}

} // namespace ZOLCore
