#include "cards/gear/CardFindComponentDocuments.h"

#include "core/Log.h"
#include "core/WhileAlive.h"
#include "missions/RaidResultsScreen.h"
#include "player/Inventory.h"
#include "player/ShooterUser.h"
#include "player/UserManager.h"
#include "ui/LocaleManager.h"
#include "ui/MainHudTopWrapper.h"

#include <algorithm>

namespace ZOL {

using Screen = CardFindComponentScreen;

namespace {

constexpr std::size_t kMostMissions = 3;

} // namespace

CardFindComponentDocumentItem::ItemRef CardFindComponentDocumentItem::itemOf(const CostSet* evolutionCost) {
    if (evolutionCost)
        for (const std::string_view name : evolutionCost->items->keys())
            if (const auto item = Inventory::definitionOf(name)) return item;
    return nullptr;
}

std::shared_ptr<CardFindComponentDocumentItem>
CardFindComponentDocumentItem::factory(Flavour flavour, const CostSet* evolutionCost, std::int32_t evolutionLevel) {
    const ItemRef item = itemOf(evolutionCost);
    return item ? std::make_shared<CardFindComponentDocumentItem>(
                      flavour, item, evolutionLevel, evolutionCost->items->getLong(item->itemNameFull(), 0))
                : nullptr;
}

Screen::Data CardFindComponentDocumentItem::getData() {
    Screen::Data data{.headerText = LocaleManager::text(_itemDef->name.str()),
                      .itemName = _itemDef->itemName.str(),
                      .arrayCollectData = _getArrayCollectDataLocal(),
                      .storeData = _getStoreData()};
    for (const auto& mission : data.arrayCollectData)
        if (mission.isRaidable) data.arrayRaidCampaignId.push_back(mission.campaignId);
    return data;
}

Screen::SubDataDnaEvo CardFindComponentDocumentItem::getSubDataDnaEvo() {
    const std::int64_t count = UserManager::user->inventory->getItemCount(_itemDef);
    Screen::SubDataDnaEvo data;
    if (!_itemDef->icon.empty()) data.iconPath = "UI/ComponentsGlobal.swf:" + _itemDef->icon.str();
    data.barTextA = std::to_string(count);
    data.barTextB = "/" + std::to_string(_targetCount);
    data.barPercentage = _targetCount != 0 ? float(count) / float(_targetCount) : 0;
    data.evolutionLevel = _evolutionLevel;
    return data;
}

// ---- missions

std::vector<Screen::CollectData> CardFindComponentDocumentItem::_getArrayCollectDataLocal() const {
    const std::string_view item = _itemDef->itemName.view();
    auto missions = ItemSources::gatherEliteCampaignsRewardingItem(_flavour, item);
    if (std::ranges::none_of(missions, &ItemSources::Mission::isUnlocked)) { // what beginners need is found on the way
        auto others = ItemSources::findCampaignsForItemOtherThanElite(_flavour, item);
        std::ranges::stable_sort(others, {}, [](const auto& mission) {
            return std::tuple(!mission.isUnlocked, mission.energy, mission.sortHint);
        });
        missions.insert(missions.end(), others.begin(), others.end());
        std::ranges::stable_partition(missions, &ItemSources::Mission::isUnlocked);
    }
    if (missions.size() > kMostMissions) missions.resize(kMostMissions);
    std::vector<Screen::CollectData> rows;
    for (const auto& mission : missions) {
        const auto raid = ItemSources::raidStateOf(_flavour, mission.campaignId);
        const char* attempts = _flavour == Flavour::SHOOTER ? "s_precombat_attempts_left" : "c_precombat_attempts_left";
        rows.push_back(
            {.campaignId = mission.campaignId,
             .chapterName = mission.chapterName,
             .levelName = mission.levelName,
             .attemptsText = raid.maxAttempts > 0 ? LocaleManager::text(attempts, {{"cur", raid.attemptsLeft},
                                                                                   {"max", raid.maxAttempts}})
                                                  : "",
             .iconPath = mission.iconPath(),
             .enabled = mission.isUnlocked,
             .isHunt = _flavour == Flavour::SHOOTER,
             .isRaidable = mission.isUnlocked && raid.isRaidable,
             .buttonText = std::to_string(mission.energy),
             .delegateOnButton = [flavour = _flavour](BaseScreen& screen, bool enabled, const std::string& campaignId) {
                 if (enabled) ItemSources::openMission(screen, flavour, campaignId);
             }});
    }
    return rows;
}

PromisePtr CardFindComponentDocumentItem::onRaidButton(Screen& screen,
                                                       const std::vector<std::string>& arrayCampaignId) {
    const bool isShooter = _flavour == Flavour::SHOOTER;
    const auto _onRaidComplete = [&screen, isShooter](bool success, const User::RaidRewards& rewards,
                                                      const std::vector<const TeamLevel*>& levelUps) {
        screen.onRaidFinish();
        if (!success) return Log::Error("Raid could not be performed");
        const auto loop = isShooter ? RaidScreen::Loop::SHOOTER : RaidScreen::Loop::COMBAT;
        screen.addChild(RaidResultsScreen::factory(loop, rewards, levelUps));
    };
    const auto onEnd = whileAlive(&screen, _onRaidComplete);
    return isShooter ? UserManager::shUser()->performRaid(arrayCampaignId, 1, onEnd)
                     : UserManager::user->performRaid(arrayCampaignId, 1, onEnd);
}

// ---- the store

Screen::StoreData CardFindComponentDocumentItem::_getStoreData() const {
    const StoreDefs* store = storeDefs();
    if (!store) return {};
    for (const auto& [id, sold] : store->items) {
        const auto content = store->content[sold->content.view()];
        if (!content || !RewardSet::couldContainItem(&content->reward, _itemDef->itemName.view())) continue;
        const auto group = store->groups[sold->group.view()];
        if (!group) continue;
        return {.locked = false,
                .activeLoop = group->loop,
                .scrollToGroup = group->isFixed ? sold->category.str() : sold->group.str(), // as the store lists it
                .delegateOnStoreButton = [](BaseScreen& screen, bool enabled, const Screen::StoreData& data) {
                    if (!enabled) return;
                    screen.showScreen(false);
                    MainHudTopWrapper::openStore(screen, data.activeLoop, data.scrollToGroup.c_str());
                }};
    }
    return {};
}

} // namespace ZOL
