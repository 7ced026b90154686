#include "store/screens/GachaScreen.h"

#include "cards/screens/CardNewTypeScreen.h"
#include "core/Log.h"
#include "defs/CommonDefs.h"
#include "defs/TutorialInterests.h"
#include "hub/ReviewScreens.h"
#include "platform/movie/Stage.h"
#include "player/UserManager.h"
#include "ui/CardClipUtil.h"
#include "ui/GlobalUI.h"
#include "ui/LocaleManager.h"
#include "ui/PopupManager.h"
#include "ui/RewardCard.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"
#include "ui/UiEvents.h"

#include <algorithm>

namespace ZOL {

SCREEN_TYPE(GachaScreen);

using movie::MovieClip;
using ContentItem = RewardSet::ContentItem;
using Type = RewardSet::RewardType;

namespace {

constexpr int kRareEnoughForReview = 4, kLegendary = 4;
constexpr float kLandingStep = 0.1f; // s from one card of the summary to the next

std::string nameOf(const ContentItem& reward) {
    if (reward.type == Type::VILLAGER) return reward.name.str();
    return reward.type == Type::CARD ? LocaleManager::instance()->getUnitName(reward.id)
                                     : LocaleManager::text(LocaleManager::getLocId(reward));
}

} // namespace

std::shared_ptr<GachaScreen> GachaScreen::showRewardSummary(const RewardSummary& rewardSummary,
                                                            const std::vector<std::string>& newItems, Chest chest,
                                                            OnRewardSummaryCallback onRewardSummaryCallback) {
    std::vector<ContentItem> items;
    const auto add = [&items](const ContentItem& item) {
        // Experience of the team has a window of its own.
        if (item.type != Type::CURRENCY || item.currency.type != CurrencySet::CurrencyType::teamXP)
            items.push_back(item);
        return true;
    };
    rewardSummary.allRewards().walkContent(CommonDefs::instance()->rewardTables, add, false);
    if (items.empty()) return nullptr;
    return UIUtil::createScreen<GachaScreen>(
        "UI/Global_Gacha.swf:Global_Gacha", true,
        Params{{}, std::move(items), newItems, chest, std::move(onRewardSummaryCallback)});
}

void GachaScreen::onMovieLoaded() {
    constexpr const char* kMovies[] = {"UI/ComponentsCards_shared.swf", "UI/KestroComponents_shared.swf",
                                       "UI/ComponentsGlobal.swf", "UI/Components_CA_CardImages_shared.swf",
                                       "UI/Components_Global_Store.swf"};
    keepMovies(kMovies);
    UiEvents::playSound("kUIGainItem");
    _hiddenHud.emplace();
    _movie->gotoAndPlay("centered");
    constexpr const char* kChests[] = {"standard", "common", "rare", "epic"};
    const auto shown = std::size_t(params<Params>().chest);
    for (std::size_t i = 0; i < std::size(kChests); i++)
        UIUtil::setUIVisible(_movie, std::string("chest_button/") + kChests[i], i == shown);
    const MovieClipPtr chest = find(std::string("chest_button/") + kChests[shown]);
    if (chest)
        _movie->addFrameScript("anim_open",
                               movie::Listener(life(), [chest = chest.get()] { chest->gotoAndPlay("open"); }));

    UIUtil::setUIText(_movie, "tapcontinue_btn", LocaleManager::text("tap_to_open_text"));
    _rewardContainer = std::make_shared<MovieClip>("UI/Global_Gacha.swf:Reward");
    _rewardContainer->setVisible(false);
    if (const MovieClipPtr anchor = find("reward_anchor")) anchor->addChild(_rewardContainer);
    if (movie::Layout* layout = _movie->layout()) layout->applyWithAllBelow(*_rewardContainer); // its hint, at the foot
    _rewardsAnchorClip = find("rewards_all/rewards_anchor");
    for (const char* part : {"rewards_all", "itemcount", "shelf", "light"}) UIUtil::setUIVisible(_movie, part, false);
    if (const MovieClipPtr area = find("collider"))
        area->add("click", movie::Listener(life(), [this] { clickChest(); }));
}

void GachaScreen::onUpdate(float dt) {
    if (_waiting.empty() || (_untilNextLands -= dt) > 0) return;
    _untilNextLands = kLandingStep;
    _waiting.front()->gotoAndPlay("in");
    _waiting.pop_front();
}

bool GachaScreen::isNew(const ContentItem& reward) const {
    return reward.type == Type::CARD && std::ranges::count(params<Params>().newItems, reward.id.str()) > 0;
}

// ---- tap by tap

void GachaScreen::clickChest() {
    const std::size_t count = rewards().size(), next = _nextReward;
    if (next > count) return leave();
    if (next == 0) _movie->gotoAndPlay("down");
    UIUtil::setUIVisible(_movie, "tapcontinue_btn", false);
    // The card that has just come out is shown properly first; that takes this tap.
    if (next > 0 && next <= count && !std::exchange(_shownNewCardScreen, true) && isNew(rewards()[next - 1]) &&
        revealNewCard(rewards()[next - 1]))
        return;
    _shownNewCardScreen = false;
    if (next > 0 && next < count) putOnShelf();
    _nextReward++;
    if (next == count) return showRewardSummary();
    showSingleReward(rewards()[next]);
    if (next == 0) UiEvents::sendInterest(TutorialInterests::kShowGachaItem, "");
}

bool GachaScreen::revealNewCard(const ContentItem& reward) {
    const auto card = CardClipUtil::getUserCard(reward.id.view());
    if (!card) {
        Log::Error("Could not create card def for card " + reward.id.str() + ". No New Card Screen for you. NEXT!");
        return false;
    }
    const auto reveal = CardNewTypeScreen::factory(card);
    if (reveal) addChild(reveal);
    return reveal != nullptr;
}

void GachaScreen::showSingleReward(const ContentItem& reward) {
    const RewardCard card = RewardCard::factory(reward);
    const ContentItem& known = card.contentItem(); // with what its definition says
    const int rarity = known.rarity;
    _showReviewPopup |= rarity >= kRareEnoughForReview;
    const bool isFirst = _nextReward == 1;
    const std::size_t left = rewards().size() - _nextReward;

    const MovieClipPtr slot = _rewardContainer->child<MovieClip>("reward_anchor");
    RewardCard::ClearCardAnchor(slot);
    RewardCard::PlaceCardInAnchor(card.Clip(), slot);
    const std::string colour = rarity >= 0 ? GlobalUI::getRarityText(rarity) : "common";
    if (const MovieClipPtr plate = _rewardContainer->find<MovieClip>("reward_top/plate")) {
        plate->setVisible(rarity >= 0);
        plate->gotoAndStop(colour);
    }
    UIUtil::setUIVisible(_rewardContainer, "reward_top/card_rarity_text", rarity >= 0);
    UIUtil::setUIText(_rewardContainer, "reward_top/card_name_text", nameOf(known));
    if (rarity >= 0) UIUtil::setUIText(_rewardContainer, "reward_top/card_rarity_text", LocaleManager::text(colour));
    _rewardContainer->setVisible(true);
    _rewardContainer->gotoAndPlay(isFirst ? "anim_first" : "anim_in");
    if (const MovieClipPtr light = find("light")) {
        light->setVisible(true);
        light->gotoAndStop(colour);
    }

    UIUtil::setUIVisible(_movie, "itemcount", left > 0);
    UIUtil::setUIText(_movie, "itemcount/chest_item_count", std::to_string(left));
    if (isFirst) UiEvents::playSound("kUICrateOpen");
    UiEvents::playSound(rarity >= kLegendary ? "kUIUnlock" : "uiReward");
}

void GachaScreen::putOnShelf() {
    const MovieClipPtr shelf = find("shelf");
    if (!shelf) return;
    shelf->setVisible(true);
    int slots = 0;
    while (shelf->child("slot" + std::to_string(slots))) slots++;
    // The newest stands last; the oldest makes room.
    const std::size_t last = _nextReward, shown = std::min(last, std::size_t(slots));
    for (std::size_t i = 0; i < shown; i++) {
        const MovieClipPtr slot = shelf->child<MovieClip>("slot" + std::to_string(i));
        RewardCard::ClearCardAnchor(slot);
        RewardCard::PlaceCardInAnchor(RewardCard::factory(rewards()[last - shown + i]).Clip(), slot);
    }
}

void GachaScreen::showRewardSummary() {
    for (const char* part : {"itemcount", "shelf", "light"}) UIUtil::setUIVisible(_movie, part, false);
    _rewardContainer->setVisible(false);
    UIUtil::setUIVisible(_movie, "rewards_all", true);
    _movie->gotoAndPlay("rewards_all");
    UIUtil::setUIText(_movie, "tapcontinue_btn", LocaleManager::text("tap_to_continue"));
    UIUtil::setUIVisible(_movie, "tapcontinue_btn", true);
    const std::size_t count = rewards().size();
    if (_rewardsAnchorClip) _rewardsAnchorClip->gotoAndStop(double(count)); // a frame for each number of things
    for (std::size_t i = 0; i < count; i++) {
        const auto slot = UIUtil::findUIElem<MovieClip>(_rewardsAnchorClip, "item_0" + std::to_string(i) + "/landing");
        if (!slot) break;
        RewardCard::PlaceCardInAnchor(RewardCard::factory(rewards()[i]).Clip(), slot);
        if (const auto flag = slot->find("card_anchor/new")) {
            flag->setVisible(isNew(rewards()[i]));
            flag->parent()->addChild(flag); // above the card
        }
        _waiting.push_back(slot);
    }
    UiEvents::playSound("kUIGainSummary");
    UiEvents::sendInterest(TutorialInterests::kShowGachaSummary, "");
    if (params<Params>().onRewardSummaryCallback) params<Params>().onRewardSummaryCallback();
}

void GachaScreen::leave() {
    const bool asksForReview =
        _showReviewPopup && AskForReviewScreen::isPossible() && !UserManager::user->reviewRequestIsCooling();
    destroyScreen();
    if (asksForReview) PopupManager::instance()->enqueuePopup([] { return AskForReviewScreen::factory(); });
}

void GachaScreen::onDestroy() {
    _hiddenHud.reset();
    onClose();
}

} // namespace ZOL
