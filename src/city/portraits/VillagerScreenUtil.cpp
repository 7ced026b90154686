#include "city/portraits/VillagerScreenUtil.h"

#include "city/activities/VillagerGenActivity.h"
#include "core/Log.h"
#include "defs/CommonDefs.h"
#include "ui/GlobalUI.h"
#include "ui/LocaleManager.h"
#include "ui/PopupScreen.h"
#include "ui/UIUtil.h"

#include <algorithm>
#include <array>

namespace ZOL::VillagerScreenUtil {

using movie::MovieClip;

namespace {

std::string sharedPath(std::string_view icon) {
    return icon.empty() ? "" : "UI/KestroComponents_shared.swf:" + std::string(icon) + "_shared";
}

void setText(const Clip& clip, std::string_view name, std::string_view shortName, const std::string& text) {
    const auto part = UIUtil::findUIElem(clip, name) ? name : shortName;
    UIUtil::setUIText(clip, std::string(part) + "/txt", text);
}

} // namespace

void showIcon(const Clip& slot, std::string_view icon) {
    const std::string path = sharedPath(icon);
    if (!slot || (!path.empty() && slot->child(path))) return;
    slot->removeAllChildren();
    if (!path.empty()) GlobalUI::putIcon(slot, path);
}

bool isInCity(const Villager& villager) {
    const CityContext& context = *villager.context;
    if (context.getVillager(villager.id).get() == &villager) return true;
    const auto arrivals = context.findActivityForUnit<VillagerGenActivity>(villager.gateUnit);
    return arrivals && context.getGateVillager(villager.id, arrivals->id);
}

const char* getRarityFrame(const Villager& villager) {
    constexpr std::array kFrames{"unit_stat_common", "unit_stat_uncommon", "unit_stat_rare", "unit_stat_epic",
                                 "unit_stat_legendary"};
    const auto rarity = std::size_t(villager.rarity);
    return rarity < kFrames.size() ? kFrames[rarity] : kFrames.front();
}

void updateHealth(const VillagerPtr& villager, const Clip& healthClip, int greenHealth) {
    if (!villager || !healthClip) return;
    updateHealth(healthClip, villager->health, villager->maxHealth);
    UIUtil::setDiscreteProgressBar(healthClip->find<MovieClip>("progress_bar/alt_fill"), greenHealth,
                                   std::max(1, villager->maxHealth));
}

void updateHealth(const Clip& healthClip, int health, int maxHealth) {
    if (!healthClip) return;
    if (const auto chunks = healthClip->child<MovieClip>("chunks")) chunks->gotoAndStop(maxHealth);
    UIUtil::setDiscreteProgressBar(healthClip->child<MovieClip>("progress_bar"), health, std::max(1, maxHealth));
}

void updateStars(const Clip& starsClip, int stars) {
    constexpr int kMost = 5;
    GlobalUI::updateStars(starsClip, stars, stars, kMost, false);
}

void updateStats(const VillagerPtr& villager, const Clip& statClip, int index) {
    if (!villager || !statClip || std::size_t(index) >= cityDefs().villagerStats.size()) return;
    const std::string& id = cityDefs().villagerStats[std::size_t(index)];
    setText(statClip, "stat_text", "stat", LocaleManager::text("title_stat_" + id));
    const int value = villager->stats[id], bonus = villager->equipStats[id];
    setText(statClip, "statnum_text", "statnum",
            bonus ? LocaleManager::text("worker_info_stat_bonus", {{"stat", value - bonus}, {"bonus", bonus}})
                  : std::to_string(value));
    // The slot is drawn twice as large as its icon.
    const StatDef* def = cityDefs().getStatDef(id);
    if (const auto slot = statClip->child<MovieClip>("icn_stat"))
        GlobalUI::putIcon(slot, sharedPath(def ? def->icon : ""),
                          {.box = {slot->sourceWidth() / 2, slot->sourceHeight() / 2}});
}

// ---- gear

void updateGear(const VillagerPtr& villager, const Clip& gearButton, int slot, bool animate) {
    const auto* slots = villager->def ? villager->def->getSlotTypes(villager->rarity) : nullptr;
    const bool isThere = slots && std::size_t(slot) < slots->size();
    gearButton->setVisible(isThere);
    if (!isThere) return;
    const Villager::ItemRef item = villager->getSlotItem(slot);
    UIUtil::setUIVisible(gearButton, "empty_icon", !item);
    const auto place = gearButton->child<MovieClip>("gear_slot");
    if (!place) return Log::Error("Failed to find gear slot component");
    if (villager->gateUnit) {
        place->gotoAndStop("locked");
    } else if (item) {
        if (animate)
            place->gotoAndPlay("equipped_in");
        else
            place->gotoAndStop("equipped");
        GlobalUI::setRarity(place->child<MovieClip>("frame"), item->rarity);
    } else {
        const bool isFree = villager->canEquipGear(slot);
        place->gotoAndStop(isFree ? "ready" : "locked");
        const auto flash = isFree && animate ? place->child<MovieClip>("frame_empty_anim") : nullptr;
        if (flash) flash->gotoAndPlay("flash");
    }
    const auto anchor = place->child<MovieClip>("icon_anchor");
    if (!anchor) return;
    anchor->removeAllChildren();
    if (item && !item->icon.empty()) GlobalUI::putIcon(anchor, UIUtil::getIcon(*item), {.offset = 0});
}

// ---- texts

AssignedText getAssignedText(const City& city, const VillagerPtr& villager) {
    constexpr movie::Color kUsual{200 / 255.0f, 200 / 255.0f, 200 / 255.0f, 1}, kDead{1, 0.5f, 0.5f, 1};
    if (!villager) return {"", kUsual, false};
    const CityUnit* building = city.getUnit(villager->unit);
    if (villager->isDead()) return {LocaleManager::text("villager_info_dead"), kDead, building != nullptr};
    if (!building) return {LocaleManager::text("worker_info_unassigned"), kUsual, false};
    return {LocaleManager::text(building->unitDef->name), movie::Color::white, true};
}

const char* blockModeText(CityBlockMode blockMode) {
    switch (blockMode) {
    case CityBlockMode::RushProgress:
    case CityBlockMode::RushSuccess:
    case CityBlockMode::RushFail: return "city_error_blockmode_rush";
    case CityBlockMode::DefendEventOutcome: return "city_error_blockmode_defend";
    default: return "city_error_blockmode_general";
    }
}

static const char* textFor(CityActionResult result, CityBlockMode blockMode) {
    switch (result) {
    case CityActionResult::VillagerBusy: return "city_error_villager_busy";
    case CityActionResult::VillagerDead: return "city_error_villager_dead";
    case CityActionResult::InventoryFull: return "city_error_inventory_full";
    case CityActionResult::PopulationFull: return "city_error_population_full";
    case CityActionResult::Unpowered: return "city_error_unpowered";
    case CityActionResult::ResourceLow: return "city_error_resource_low";
    case CityActionResult::BlockMode: return blockModeText(blockMode);
    default: return nullptr;
    }
}

bool handleActionResult(CityActionResult result, CityBlockMode blockMode, const ASObject* customContext) {
    const char* text = textFor(result, blockMode);
    if (!text) return false;
    PopupScreen::showMessage(LocaleManager::text("city_error_hdr"), LocaleManager::text(text, customContext), {},
                             PopupScreen::kShowOKButton);
    return true;
}

bool refuseWhileBlocked(const CityContext& context) {
    return context.hasBlockMode() && handleActionResult(CityActionResult::BlockMode, context.getGameEvent());
}

bool refuseWhileOut(const City& city, const Villager& villager) {
    const auto* figure = city.getUnitOfType<VillagerUnit>(villager.id);
    return villager.activity && figure && figure->isOutOfCity() && handleActionResult(CityActionResult::VillagerBusy);
}

} // namespace ZOL::VillagerScreenUtil
