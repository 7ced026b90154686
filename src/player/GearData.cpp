/*
 * Turns a stored record into a weapon or armor piece and keeps the numbers derived from its
 * progress up to date. A piece is constructed first and gets its definition, rules and components
 * in postInit, which then builds for the first time. The changing methods edit the progress and go
 * through onDataChanged, which rebuilds the piece and then recalculates the player's score. Armor
 * also prompts the weapons to rebuild, since their numbers take in what is worn.
 */
#include "player/GearData.h"

#include "core/Log.h"
#include "player/ShooterUser.h"
#include "player/UserManager.h"

namespace ZOL {

namespace {

void logMissing(const char* kind, const Text& defID) {
    Log::Error("could not load " + std::string(kind) + " def from def id: " + defID.str());
}

} // namespace

// ---- both

GearData::GearData(std::string recordID, ObjectRef record, const char* kind)
    : GearProgress(GearProgress::read(*record, {})), id(std::move(recordID)),
      defID(record->get(kind).isText() ? Text(record->get(kind).text()) : Text()), data(std::move(record)) {
    comp.clear();
}

// Rules, rows and components must be in place before onDataChanged, because the rebuild reads the
// level and the components. Without a definition rules_ stays null, so hasDef() is false although
// isInit is set.
void GearData::postInit() {
    isInit = true;
    const Definition definition = findDef();
    if (!definition.rules) return;
    rules_ = definition.rules;
    rows_ = definition.rows;
    comp = GearProgress::read(*data, rows_.components).comp;
    onDataChanged();
}

const GearDefs& GearData::rules() const { return *rules_; }
GearRows GearData::rows() const { return rows_; }

void GearData::onDataChanged() {
    rebuildDefs();
    User& user = *UserManager::user;
    user.setShooterMetaScore(user.shUser->calculateMetaScore());
}

// The numbers depend on the level and not on the exact xp, so gains within a level skip the
// rebuild. Without a definition both levels are -1, and the xp is just added.
void GearData::addXP(std::int32_t amount) {
    const std::int32_t before = getCurLevelClamped();
    xp += amount;
    if (getCurLevelClamped() != before) onDataChanged();
}

void GearData::evolve() {
    rules().evolve(rows(), *this);
    onDataChanged();
}

void GearData::promote() {
    rarity++;
    onDataChanged();
}

bool GearData::raiseComponent(std::string_view component) {
    GearComponentData* owned = comp.find(component);
    if (!owned) return false;
    owned->lvl++;
    onDataChanged();
    return true;
}

// ---- weapons

WeaponData::WeaponData(std::string recordID, ObjectRef record)
    : GearData(std::move(recordID), std::move(record), kKind), stats(data->get("stat")) {}

ObjectRef WeaponData::MakeClientData(std::string_view defID, std::int64_t xp, std::int32_t evolution,
                                     std::int32_t rarity) {
    // A missing definition still yields a record, but one without components; it is logged only
    // for a rarity above 0.
    const auto def = ShooterDefs::instance()->getWeaponDef(defID);
    if (!def && rarity > 0) logMissing(kKind, Text(defID));
    return makeRecord(kKind, defID, xp, evolution, rarity, def ? def->components : std::vector<std::string>());
}

std::shared_ptr<WeaponData> WeaponData::makeWeaponData(const ShooterWeaponsDef& weapon) {
    const auto shown = std::make_shared<WeaponData>("", MakeClientData(weapon.id.view(), 0, 0, 0));
    shown->postInit();
    return shown;
}

GearData::Definition WeaponData::findDef() {
    const auto defs = ShooterDefs::instance();
    def = defs->getWeaponDef(defID.view());
    if (!def) {
        logMissing(kKind, defID);
        return {};
    }
    // The pointer refers to the weapons member but shares ownership of the whole ShooterDefs,
    // which therefore lives as long as this piece holds its rules.
    return {std::shared_ptr<const GearDefs>(defs, &defs->weapons), def->rows()};
}

void WeaponData::rebuildDefs() {
    if (!def) return;
    worn_ = UserManager::user->shUser->wornStats();
    const auto built =
        ShooterDefs::instance()->buildWeaponDef(*def, getCurLevelClamped(), rarity, evoLvl, &comp, worn_);
    // When nothing could be built, the previous numbers stay in use.
    if (built) statsDef = built;
}

void WeaponData::tryRebuildDefs() {
    // Compares the addresses in the two lists, not the contents of the objects.
    if (isInit && worn_ != UserManager::user->shUser->wornStats()) rebuildDefs();
}

// ---- armor

ObjectRef ArmorData::MakeClientData(std::string_view defID, std::int64_t xp, std::int32_t evolution,
                                    std::int32_t rarity) {
    const auto def = ShooterArmorDefs::instance()->getDef(defID);
    if (!def && rarity > 0) logMissing(kKind, Text(defID));
    return makeRecord(kKind, defID, xp, evolution, rarity, def ? def->defaultComponents : std::vector<std::string>());
}

std::shared_ptr<ArmorData> ArmorData::makeWeaponData(const ShooterArmorDef& armor) {
    const auto shown = std::make_shared<ArmorData>("", MakeClientData(armor.id.view(), 0, 0, 0));
    shown->postInit();
    return shown;
}

GearData::Definition ArmorData::findDef() {
    const auto defs = ShooterArmorDefs::instance();
    def = defs->getDef(defID.view());
    if (!def) {
        logMissing(kKind, defID);
        return {};
    }
    return {defs, def->rows()};
}

void ArmorData::rebuildDefs() {
    if (!def) return;
    const std::int32_t level = getCurLevelClamped();
    curLevelDef = rules().getCurLevelDef(def->levelPathID.view(), level);
    const auto built = ShooterArmorDefs::instance()->buildArmorDefs(*def, level, rarity, evoLvl, &comp);
    if (built) curStatsDef = built;
    // Comes last, so that the weapons are prompted after this piece has its new numbers.
    UserManager::user->shUser->tryRebuildAllWeapons();
}

} // namespace ZOL
