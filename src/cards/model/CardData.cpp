/*
 * Holds a card's progress and works out its level on demand. Changing experience or evolution
 * discards the level, and level() calculates it at the next request.
 */
#include "cards/model/CardData.h"

#include "core/Reflect.h"
#include "defs/DataDefs.h"
#include "defs/UnitDefs.h"

namespace ZOL {

// The level has no setter, as it follows from the other fields.
DESCRIBE(CardData, FIELD(type), FIELD(rarity), PROPERTY(xp, xp, setXp), PROPERTY(evo, evo, setEvo),
         PROPERTY(level, level));

CardData::CardData(const std::string& cardType, const ASObject& obj) : type(cardType) {
    Json::reflectJson(obj, *this);
    // The components are not among the described fields, so they are read separately.
    components = CardProgress::read(obj).components;
}

void CardData::setProgress(const CardProgress& progress) {
    setXp(progress.xp);
    setEvo(progress.evo);
    rarity = progress.rarity;
    components = progress.components;
}

void CardData::setXp(std::int64_t xp) {
    _xp = xp;
    // −1 marks the level as unknown.
    _level = -1;
}

void CardData::setEvo(std::int32_t evo) {
    _evo = evo;
    _level = -1;
}

std::int32_t CardData::level() const {
    if (_level == -1) _level = DataDefs::data()->unitDefs->calcUnitLevel(type.view(), _xp, _evo);
    return _level;
}

std::shared_ptr<ZOLCore::UnitClassIdentifier::Components> CardData::getComponents() const {
    // A new map each time, so changing it leaves the card as it is.
    auto levels = std::make_shared<ZOLCore::UnitClassIdentifier::Components>();
    for (const auto& [id, component] : components) levels->put(id, component.level);
    return levels;
}

ZOLCore::UnitClassIdentifier CardData::identifier() const {
    return ZOLCore::UnitClassIdentifier(type, _evo, level(), rarity, getComponents());
}

} // namespace ZOL
