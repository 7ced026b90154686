/*
 * Holds a card's progress and derives its level, definition and rating from it on demand. The
 * setters for XP and evolution only mark the level as stale, and level works it out at the next
 * call. def compares the present state with the one it was last built from, and rating relies on
 * def to have done so.
 */
#include "player/CardData.h"

#include "core/Reflect.h"
#include "defs/DataDefs.h"
#include "defs/UnitDefs.h"
#include "player/CardStatManager.h"

namespace ZOL {

// XP and evolution are read through their setters, so loading drops the remembered level as well.
// The level has no setter because it is derived.
DESCRIBE(CardData, FIELD(type), FIELD(rarity), PROPERTY(xp, xp, setXp), PROPERTY(evo, evo, setEvo),
         PROPERTY(level, level));

CardData::CardData(const std::string& cardType, const ASObject& obj) : type(cardType) {
    Json::reflectJson(obj, *this);
    // Components aren't among the described fields, so they are read separately.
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
    auto levels = std::make_shared<ZOLCore::UnitClassIdentifier::Components>();
    for (const auto& [id, component] : components) levels->put(id, component.level);
    return levels;
}

// Rarity and components can be changed from outside without a setter, hence the comparison instead
// of a mark. The reference is to the remembered definition, which a later call may replace.
const ZOLCore::CardDefRef& CardData::def() const {
    const auto isSame = [this] {
        std::size_t i = 0;
        // The length is checked before each access, and once more at the end to notice a component
        // that has gone: levels 2, 1 against 2, 1, 0 differ at the third.
        for (const auto& [id, component] : components)
            if (i == _shown.components.size() || _shown.components[i++] != component.level) return false;
        return i == _shown.components.size();
    };
    if (_shown.level == level() && _shown.evo == _evo && _shown.rarity == rarity && isSame()) return _shown.def;
    const ZOLCore::DataSetRef data = DataDefs::data();
    _shown = {level(), _evo, rarity, {}, data->unitDefs->getCardDef(identifier(), *data)};
    for (const auto& [id, component] : components) _shown.components.push_back(component.level);
    // A missing definition is remembered too, with rating 0, and isn't looked up again until the
    // card changes.
    _shown.rating = _shown.def ? CardStatManager::getCardRating(*_shown.def, false) : 0;
    return _shown.def;
}

float CardData::rating() const {
    def();
    return _shown.rating;
}

ZOLCore::UnitClassIdentifier CardData::identifier() const {
    return ZOLCore::UnitClassIdentifier(type, _evo, level(), rarity, getComponents());
}

} // namespace ZOL
