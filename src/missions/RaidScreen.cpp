#include "missions/RaidScreen.h"

#include "core/Log.h"
#include "core/WhileAlive.h"
#include "defs/BattleCampaignDef.h"
#include "defs/BattleDefs.h"
#include "defs/CommonDefs.h"
#include "missions/RaidResultsScreen.h"
#include "net/ServerClock.h"
#include "platform/movie/TextField.h"
#include "player/ShooterUser.h"
#include "player/UserManager.h"
#include "rules/BattleMissionData.h"
#include "shooter/defs/ShooterCampaignDef.h"
#include "shooter/defs/ShooterDefs.h"
#include "ui/IconHelper.h"
#include "ui/LocaleManager.h"
#include "ui/MainHudTopWrapper.h"
#include "ui/PriceColor.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

#include <algorithm>

namespace ZOL {

SCREEN_TYPE(RaidScreen);

using CurrencyType = CurrencySet::CurrencyType;
using movie::MovieClip;

namespace {

constexpr std::int32_t kManyRaids = 10, kMostRaids = 999; // at once

} // namespace

ScreenPtr RaidScreen::factory(RaidScreenCreationParams params) {
    return UIUtil::createScreen<RaidScreen>("UI/Global_MapModal_Raid.swf:Global_CardModal_FindComponent", true,
                                            std::move(params));
}

ScreenPtr RaidScreen::factory(const ZOLCore::BattleCampaignDef& campaign) {
    User& user = *UserManager::user;
    const auto& defs = DataDefs::battles();
    const auto& counted = *dailyAttemptsOf(campaign, user.battleMissionData, defs).def;
    RaidScreenCreationParams params;
    params.loop = Loop::COMBAT;
    if (campaign.difficulty == ZOLCore::BattleCampaignDef::Difficulty::HARD) params.counts = defs.raidPerformCount;
    params.energyCost = counted.raidCost.cur.caEEnergy().val;
    params.limitTo(user.getCombatDailyAttempts(counted));
    params.performRaid = [&user, id = campaign.id](std::int32_t count, User::RaidCallBack onEnd) {
        return user.performRaid({id}, count, std::move(onEnd));
    };
    return factory(std::move(params));
}

ScreenPtr RaidScreen::factory(const ShooterCampaignDef& campaign) {
    ShooterUser& user = *UserManager::shUser();
    RaidScreenCreationParams params;
    params.loop = Loop::SHOOTER;
    if (campaign.type == ShooterCampaignDef::MapMissionType::ELITE)
        params.counts = ShooterDefs::instance()->raidPerformCount;
    params.energyCost = campaign.raidCost.cur.sEEnergy().val;
    params.limitTo(user.getDailyAttempts(campaign));
    params.performRaid = [&user, id = campaign.id](std::int32_t count, User::RaidCallBack onEnd) {
        return user.performRaid({id}, count, std::move(onEnd));
    };
    return factory(std::move(params));
}

void RaidScreen::RaidScreenCreationParams::limitTo(const User::DailyAttemptsInfo& attempts) {
    if (!attempts.isDaily) return;
    attemptsLeft = attempts.curAttemptsLeft;
    attemptsADay = attempts.maxAttempts;
}

std::int64_t RaidScreen::owned(CurrencyType type) const {
    const auto& definition = CommonDefs::instance()->currencyDef;
    return UserManager::user->currency.getCurrencySet(definition, ServerClock::getOffsetNowSecs())
        .getCurrency(type)
        .val;
}

CurrencyType RaidScreen::energy() const {
    return raid().loop == Loop::SHOOTER ? CurrencyType::sEEnergy : CurrencyType::caEEnergy;
}

CurrencyType RaidScreen::ticket() const {
    return raid().loop == Loop::SHOOTER ? CurrencyType::sETicket : CurrencyType::caETicket;
}

// ---- the choice

std::int64_t RaidScreen::allowed() const { return std::min<std::int64_t>(owned(ticket()), raid().attemptsLeft); }

std::int64_t RaidScreen::payable() const {
    return raid().energyCost > 0 ? std::min(allowed(), owned(energy()) / raid().energyCost) : allowed();
}

std::vector<std::int32_t> RaidScreen::raidCounts() const {
    if (!raid().counts.empty()) return raid().counts;
    const std::int64_t most = payable();
    std::vector<std::int32_t> counts{1};
    if (raid().attemptsADay >= kManyRaids) counts.push_back(kManyRaids);
    if (most >= 2 && most != kManyRaids) counts.push_back(std::int32_t(std::min<std::int64_t>(most, kMostRaids)));
    return counts;
}

void RaidScreen::onMovieLoaded() { openWindow(LocaleManager::text("raid_heading")); }

// Also when he comes back, maybe with tickets or energy: then he can raid more often.
void RaidScreen::onNavFocusAdded() {
    MainHudTopWrapper::show(*this, raid().loop == Loop::SHOOTER ? HubLoop::Shooter : HubLoop::CombatArmy,
                            {.pveEnergy = true});
    if (syncScreen) return;
    _populateUI(raidCounts());
    enableButtons(true);
    recalculateModalBackground();
}

void RaidScreen::_populateUI(const std::vector<std::int32_t>& raidCounts) {
    _raidButtons.clear();
    const auto list = loadedMovieClip->child<MovieClip>("raid_tickets_anchor");
    list->removeAllChildren();
    float y = 0;
    for (std::size_t i = 0; i < raidCounts.size(); i++) {
        if (raidCounts[i] < 1 || (raidCounts[i] == 1 && i > 0)) continue;
        addRow(*list, raidCounts[i], i + 1 == raidCounts.size() && raidCounts[i] <= payable(), y);
        y = list->height();
    }
    constexpr float kBottomPadding = 40;
    if (const auto bounds = UIUtil::findUIElem(loadedMovieClip, "bounds"))
        bounds->setHeight(list->y() + y + kBottomPadding);
}

void RaidScreen::addRow(MovieClip& list, std::int32_t count, bool isMost, float y) {
    const auto row = std::make_shared<MovieClip>("UI/KestroComponents_shared.swf:RaidTicketsItem_shared");
    row->setY(y);
    list.addChild(row);
    if (const auto sign = row->child<MovieClip>("icn_ticket"))
        sign->gotoAndStop(raid().loop == Loop::SHOOTER ? "sh" : "ca");
    if (const auto field = row->child<movie::TextField>("raidnum_txt")) {
        using Flex = UIFlexLayout;
        auto text = Flex::factoryNTextUnderText(field, Flex::Alignment::Left, isMost ? 3 : 2, 0,
                                                Flex::ItemAlignmentVertical::Middle);
        const std::string times = LocaleManager::text(count == 1 ? "raid_time_text" : "raid_times_text");
        text.changeText(LocaleManager::text("raid_mission_text"), 0);
        text.changeText(' ' + std::to_string(count) + ' ' + times, 1);
        text.changeColor({1, 0.78f, 0.4f, 1}, 1);
        if (isMost) text.changeText(' ' + LocaleManager::text("raid_max_text"), 2);
    }
    // What costs no energy shows its tickets.
    const bool takesEnergy = raid().energyCost > 0;
    const auto press = [this, count] { _onRaidButton(count); };
    auto button = UIUtil::createButton(row, "btn_raid", std::to_string(takesEnergy ? count * raid().energyCost : count),
                                       press, press);
    if (const auto place = row->find<MovieClip>("btn_raid/content/anchor"))
        place->addChild(IconHelper::getCurrencyIcon(takesEnergy ? energy() : ticket()));
    _raidButtons.push_back({std::move(button), count});
}

void RaidScreen::enableButtons(bool enable) {
    for (const Row& row : _raidButtons) row.button->setEnabled(enable && row.count <= allowed());
}

// Energy comes back while he looks.
void RaidScreen::onUpdate(float) {
    const std::int64_t energyLeft = owned(energy());
    for (const Row& row : _raidButtons) {
        const auto price = row.button->movieClip()->find<movie::TextField>("content/txt");
        if (price && row.button->enabled()) // else its movie greys it
            price->format().setColor(amountColor(energyLeft >= row.count * raid().energyCost));
    }
}

// ---- the raid

void RaidScreen::_onRaidButton(std::int32_t performCount) {
    if (syncScreen) return;
    if (raid().attemptsLeft < performCount) {
        UIUtil::InfoPanel(getParent(), LocaleManager::text("raid_heading"),
                          LocaleManager::text("raid_attempts_left", {{"left", raid().attemptsLeft}}));
        return;
    }
    const bool isCombat = raid().loop == Loop::COMBAT;
    if (owned(ticket()) < performCount) {
        UIUtil::ConfirmationPanelFormated(getParent(), "insufficient_tickets_header", "not_enough_raid_tickets_message",
                                          whileAlive(this, [this, isCombat] {
                                              MainHudTopWrapper::openStore(
                                                  *this, isCombat ? HubLoop::CombatArmy : HubLoop::Shooter, "");
                                          }));
        return;
    }
    if (owned(energy()) < performCount * raid().energyCost) {
        using Bar = MainHudTopWrapper::ResourceDisplayType;
        return MainHudTopWrapper::openEnergyPopup(*this, isCombat ? Bar::CAEENERGY : Bar::SEENERGY,
                                                  performCount * raid().energyCost);
    }
    syncScreen = UIUtil::showBusyCircle();
    enableButtons(false);
    const auto onEnd = whileAlive(
        this, [this](bool success, const User::RaidRewards& rewards, const std::vector<const TeamLevel*>& levels) {
            _onRaidComplete(success, rewards, levels);
        });
    raid().performRaid(performCount, onEnd)->fail(whileAlive(this, [this] { _onRaidComplete(false, {}, {}); }));
}

void RaidScreen::_onRaidComplete(bool success, const User::RaidRewards& rewardDictionary,
                                 const std::vector<const TeamLevel*>& teamLevelUps) {
    if (syncScreen) std::exchange(syncScreen, nullptr)->destroyScreen();
    if (!success) {
        Log::Error("Raid could not be performed");
        return enableButtons(true);
    }
    BaseScreen* parent = getParent();
    const Loop loop = raid().loop;
    destroyScreen();
    parent->addChild(RaidResultsScreen::factory(loop, rewardDictionary, teamLevelUps));
}

} // namespace ZOL
