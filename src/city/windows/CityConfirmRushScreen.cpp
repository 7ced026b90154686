/*
 * Asks the player to confirm a rush, showing the risk in a colour that fits its size and the
 * rewards with icon and amount. All of it is filled in once, when the movie loads, from the
 * creation parameters. Accepting destroys the window first and then calls the opener back.
 */
#include "city/windows/CityConfirmRushScreen.h"

#include "core/Reflect.h"
#include "ui/GlobalUI.h"
#include "ui/LocaleManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

#include <array>

namespace ZOL {

SCREEN_TYPE(CityConfirmRushScreen);
// The keys drop the underscore of the field names, so renaming a field leaves the described data
// as it is.
DESCRIBE(CityConfirmRushScreen::RewardItem, FIELD(_amount, Key("amount")), FIELD(_icon, Key("icon")));
DESCRIBE(CityConfirmRushScreen::CreationParams, FIELD(_riskPercentage, Key("risk")),
         FIELD(_rewardsList, Key("rewards")));

using movie::MovieClip;

namespace {

// Both limits belong to the lower band: 33 is still green, 34 to 66 are orange, and 67 and more
// are red.
movie::Color colorOfRisk(std::int32_t percent) {
    if (percent <= 33) return {0.71f, 0.9f, 0.5f, 1};
    if (percent <= 66) return {1, 140 / 255.0f, 0, 1};
    return {1, 0.42f, 0.34f, 1};
}

} // namespace

std::shared_ptr<CityConfirmRushScreen> CityConfirmRushScreen::factory(std::int32_t riskPercentage,
                                                                      std::vector<RewardItem> rewards,
                                                                      std::function<void()> onConfirm) {
    return UIUtil::createScreen<CityConfirmRushScreen>("UI/CS_ModalRush.swf:ModalRush", true,
                                                       {._riskPercentage = riskPercentage,
                                                        ._rewardsList = std::move(rewards),
                                                        ._onRushConfirm = std::move(onConfirm)});
}

void CityConfirmRushScreen::onMovieLoaded() {
    const auto& own = params<CreationParams>();
    constexpr std::array kFrames{"one", "two", "three"};
    const MovieClipPtr rewards = find("rewards");
    UIUtil::setUIText(rewards, "rewards_text", LocaleManager::text("order_rewards"));
    // The number of rewards picks the layout: two rewards give index 1 and so frame "two". With
    // none, or more than three, the clip stays on the frame it has.
    if (const std::size_t count = own._rewardsList.size(); rewards && count > 0 && count <= kFrames.size())
        rewards->gotoAndStop(kFrames[count - 1]);
    for (std::size_t i = 0; i < own._rewardsList.size(); i++) {
        const RewardItem& reward = own._rewardsList[i];
        // The places are numbered from zero, in the order of the list: the first reward goes to
        // "reward0".
        const auto place = UIUtil::findUIElem<MovieClip>(rewards, "reward" + std::to_string(i));
        UIUtil::setUIText(place, "txt", std::to_string(reward._amount));
        GlobalUI::putIcon(UIUtil::findUIElem<MovieClip>(place, "icon_anchor"),
                          "UI/KestroComponents_shared.swf:" + reward._icon, {.fit = GlobalUI::Fit::AsIs, .offset = 0});
    }

    const MovieClipPtr risk = find("risk/risk_group_content");
    UIUtil::setUIText(risk, "risk_title_text", LocaleManager::text("risk_title"));
    UIUtil::setUIText(risk, "risk_amount_text", std::to_string(own._riskPercentage) + "%");
    for (const char* label : {"risk_title_text", "risk_amount_text"})
        UIUtil::setUITextColor(risk, label, colorOfRisk(own._riskPercentage));

    _accept = UIUtil::createButton(_movie, "accept_btn", LocaleManager::text("villager_info_popup_hire"),
                                   [this] { onAcceptRushClick(); });
    openWindow(LocaleManager::text("rush_header_button"));
}

void CityConfirmRushScreen::onAcceptRushClick() {
    // A second tap after the first must not confirm again.
    if (destroyed()) return;
    destroyScreen();
    // The parameters are read after destroyScreen(), so they have to outlive that call.
    if (const auto& confirmed = params<CreationParams>()._onRushConfirm) confirmed();
}

} // namespace ZOL
