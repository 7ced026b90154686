// The log of a trip: what each thing that happened has changed, and what all of it comes to.
#include "city/portraits/VillagerScreenUtil.h"
#include "city/state/CityContext.h"
#include "city/villagers/ScavengeCollectScreen.h"
#include "city/villagers/VillagerLinks.h"
#include "core/Convert.h"
#include "core/Log.h"
#include "net/ServerClock.h"
#include "ui/GlobalUI.h"
#include "ui/IconHelper.h"
#include "ui/LocaleManager.h"
#include "ui/UIUtil.h"
#include "ui/UiEvents.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace ZOL {

using movie::MovieClip;

namespace {

constexpr float kItemBuffY = 4;

std::string signedText(std::int64_t amount) { return (amount > 0 ? "+" : "") + std::to_string(amount); }

} // namespace

void ScavengeCollectScreen::_showEventResults() {
    _shownEventResults = true;
    _stage->calmDown();
    const ScavengeEvent& evt = encounter();
    _logClip->gotoAndPlay(evt.success ? "success" : "fail");
    const ObjectRef context = progress();
    context->put("result", LocaleManager::text(evt.success ? "scavenge_log_success" : "scavenge_log_fail"));
    UIUtil::setUIText(
        _logClip, "narrative/txt",
        LocaleManager::text(evt.def ? evt.def->getLocale(evt.success) : "scavenge_encounter_count", context.get()));
    _resetScrollArea();
    _addEventLogs(evt);
    _scrollArea->Reset();
}

void ScavengeCollectScreen::_addEventLogs(const ScavengeEvent& evt) {
    if (evt.healthDelta != 0) {
        _villagerHealth += evt.healthDelta;
        showHealth();
        _addNewLogItem(evt, {evt.healthDelta > 0 ? "scavenge_loot_health_gained" : "scavenge_loot_health_lost",
                             cityDefs().scavengeHealthIcon, evt.healthDelta});
    }
    if (evt.xpGain != 0) _addNewLogItem(evt, {"scavenge_loot_xp", cityDefs().scavengeXPIcon, evt.xpGain});
    _totalXPGain += evt.xpGain;
    if (evt.metaScore != 0) _addNewLogItem(evt, {"scavenge_loot_score", cityDefs().scavengeMetaIcon, evt.metaScore});
    for (const auto& [id, raw] : evt.resourceRewards) {
        const ResourceDef* resource = cityDefs().resourceDefs.find(id);
        if (!resource || raw == 0) continue;
        const std::int64_t amount = raw / cityDefs().resourceUnitScale;
        UIUtil::setUIText(_addNewLogItem(evt, {"scavenge_loot_resource", resource->icon, amount}), "log_txt",
                          LocaleManager::text(id));
    }
    if (!evt.rewards) return;
    const RewardSet rewards = evt.rewards->allRewards();
    for (const auto& [item, value] : *rewards.items) {
        const std::int64_t count = Convert::toInt64(value);
        const auto def = InventoryDefs::instance()->findItem(item);
        if (!def || count == 0) continue;
        _totalItemGain += count;
        const auto icon = IconHelper::getItemIcon(item, "Reward04_shared");
        UIUtil::setUIText(_addNewLogItem(evt, {"scavenge_loot_item", "", count, icon}), "log_txt",
                          LocaleManager::text(def->name.str()));
    }
    const std::int64_t coins = rewards.cur.cSoftC().val;
    _totalCoinGain += coins;
    if (coins != 0) _addNewLogItem(evt, {"scavenge_loot_currency", cityDefs().scavengeCurrencyIcon, coins});
}

// ---- lines

void ScavengeCollectScreen::_resetScrollArea() {
    _arrivals.clear();
    _arrivalTime = 0;
    _scrollArea->Contents->removeAllChildren();
    _scrollArea->Reset();
}

MovieClipPtr ScavengeCollectScreen::_addNewLogItem(const ScavengeEvent& evt, const LogLine& line) {
    const auto clip = std::make_shared<MovieClip>("UI/CS_ScavengeEncounters.swf:Scavenge_LogItem");
    const auto& lines = _scrollArea->Contents;
    const float y = lines->childCount() > 0 ? lines->childAt(lines->childCount() - 1)->bottom() + kItemBuffY : 0;
    populateLogItem(clip, evt.def ? evt.def->icon : "", line, evt.success);
    clip->setY(y);
    lines->addChild(clip);
    constexpr movie::Color kLoss{0.97f, 0.64f, 0.54f, 1};
    if (line.amount < 0) UIUtil::setUITextColor(clip, "reward_txt", kLoss);
    return clip;
}

void ScavengeCollectScreen::populateLogItem(const MovieClipPtr& clip, std::string_view resultIcon, const LogLine& line,
                                            bool showAmount) {
    if (!line.locale.empty()) UIUtil::setUIText(clip, "log_txt", LocaleManager::text(line.locale));
    if (!resultIcon.empty()) VillagerScreenUtil::showIcon(clip->child<MovieClip>("icn_result"), resultIcon);
    const auto slot = clip->child<MovieClip>("icn_reward");
    VillagerScreenUtil::showIcon(slot, line.icon);
    if (line.itemIcon) GlobalUI::putIcon(slot, line.itemIcon);
    const bool hasAmount = line.amount != 0 || showAmount;
    for (const char* part : {"reward_txt", "icn_reward"}) UIUtil::setUIVisible(clip, part, hasAmount);
    clip->alpha = 0;
    _arrivals.push_back({clip, line.amount});
}

void ScavengeCollectScreen::arrive(float dt) {
    constexpr float kBetween = 0.25f, kFade = 0.15f, kCount = 0.5f; // s
    constexpr float kNothing = 0.45f;                               // how strongly it is shown that none was found
    _arrivalTime += dt;
    for (std::size_t i = 0; i < _arrivals.size(); ++i) {
        Arrival& line = _arrivals[i];
        const float since = _arrivalTime - float(i) * kBetween;
        if (since < 0) return;
        if (line.hasArrived) continue;
        line.hasArrived = since >= kCount;
        line.clip->alpha = std::min(1.0f, since / kFade) * (line.amount == 0 ? kNothing : 1);
        const double share = std::min(1.0f, since / kCount);
        UIUtil::setUIText(line.clip, "reward_txt", signedText(std::llround(double(line.amount) * share)));
        if (std::exchange(line.hasBegun, true)) continue;
        if (line.amount != 0) UiEvents::playSound("kUIGainItem");
        const float hidden = line.clip->bottom() - _scrollArea->ClipRect().height;
        if (line.clip->parent() == _scrollArea->Contents.get() && hidden > 0)
            _scrollArea->TweenToLocal({0, hidden}, 1 / kBetween);
    }
}

// ---- the end

void ScavengeCollectScreen::_doShowSummary() {
    _shownSummary = true;
    _resetScrollArea();
    _logClip->gotoAndStop(_logClip->totalFrames());
    UIUtil::setUIText(_logClip, "subheader_txt", LocaleManager::text("scavenging_completed"));
    const auto found = _activity->getAllResourceRewards(), stored = _activity->getStoredResources();
    // There are three places: what else was found takes that of something of which there was none.
    std::array<std::string, 3> shown{"resource01", "resource02", "resource03"};
    for (const auto& [id, amount] : found) {
        const auto none = std::ranges::find_if(shown, [&](const std::string& other) { return found[other] == 0; });
        if (amount != 0 && !std::ranges::count(shown, id) && none != shown.end()) *none = id;
    }
    const bool allFits = std::ranges::all_of(shown, [&](const std::string& id) { return stored[id] == found[id]; });
    UIUtil::setUIText(_logClip, "narrative/txt", LocaleManager::text(allFits ? "SUMMARY" : "scavenging_stores_full"));
    const auto fill = [this](const std::string& name, const LogLine& line) {
        const auto clip = _logClip->find<MovieClip>("scavenge_summaryitems/scavenge_summary_" + name);
        if (!clip) return;
        populateLogItem(clip, "", line, true);
    };
    fill("xp", {"scavenge_loot_xp", "IconXP_S", _totalXPGain});
    fill("sc", {"scavenge_loot_currency", "Icon_RewardItem_SC_CS", _totalCoinGain});
    fill("crate", {"scavenge_loot_item", "Icon_Crate_Common_S", _totalItemGain});
    for (std::size_t i = 0; i < shown.size(); ++i) {
        const ResourceDef* resource = cityDefs().resourceDefs.find(shown[i]);
        fill("csres" + std::to_string(i + 1),
             {"", resource ? resource->icon : "", stored[shown[i]] / cityDefs().resourceUnitScale});
    }
    _collectBtn = UIUtil::createButton(_logClip, "collect_btn", LocaleManager::text("scavenge_collect"),
                                       [this] { _onCollectClicked(); });
}

void ScavengeCollectScreen::_onCollectClicked() {
    if (VillagerScreenUtil::refuseWhileBlocked(*_city->getContext())) return;
    std::optional<RewardSummary> rewards = _activity->getAllRewards();
    const bool isCollected = _activity->collectActivity(ServerClock::getOffsetNowFrame());
    if (!isCollected) Log::Error("Failed to collect activity from scavenging screen");
    VillagerLinks::flagInventoryFullCheck();
    destroyScreen();
    if (!isCollected || !rewards) return;
    for (RewardSet* set : {&rewards->baseRewardSet, &rewards->bonusRewardSet})
        set->villagerData = ASObject::make(); // who came along is introduced on a card of his own
    VillagerLinks::showRewards(*rewards);
}

} // namespace ZOL
