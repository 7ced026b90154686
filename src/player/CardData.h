// One card that the player owns.
#pragma once

#include "core/ASMap.h"
#include "core/ASObject.h"
#include "core/Reflected.h"
#include "defs/CardDef.h"
#include "rules/CardRules.h"

#include <memory>
#include <string>

namespace ZOL {

using namespace QuenCore;

class CardData {
public:
    CardData() = default;
    CardData(const std::string& type, const ASObject& obj);

    std::int64_t xp() const { return _xp; }
    void setXp(std::int64_t xp);
    std::int32_t evo() const { return _evo; }
    void setEvo(std::int32_t evo);
    std::int32_t level() const; // follows from XP and evolution

    // Levels by component; a copy.
    std::shared_ptr<ZOLCore::UnitClassIdentifier::Components> getComponents() const;
    void setComponentLevel(const std::string& componentName, std::int32_t newLevel) {
        components.put(componentName, {newLevel});
    }
    ZOLCore::UnitClassIdentifier identifier() const; // without a rubber band

    // The card as it is now, and how strong. Made anew only after a change; null without a definition.
    const ZOLCore::CardDefRef& def() const;
    float rating() const;

    CardProgress progress() const { return {_xp, _evo, rarity, components}; }
    void setProgress(const CardProgress& progress);

    Text type;
    std::int32_t rarity = 0;
    ASMap<std::string, CardComponentData> components;

    REFLECTED(CardData);

private:
    std::int64_t _xp = 0;
    std::int32_t _evo = 0;
    mutable std::int32_t _level = -1; // −1: to be worked out
    struct Shown {
        std::int32_t level = -1, evo = 0, rarity = 0;
        std::vector<std::int32_t> components;
        ZOLCore::CardDefRef def;
        float rating = 0;
    };
    mutable Shown _shown;
};

} // namespace ZOL
