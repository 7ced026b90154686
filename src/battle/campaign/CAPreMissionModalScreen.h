// The briefing before a battle of the campaign. From here the player goes on to his deck.
#pragma once

#include "defs/BattleCampaignDef.h"
#include "missions/BasePreCombatModalScreen.h"

namespace ZOL {

class CAPreMissionModalScreen : public BasePreCombatModalScreen {
    SCREEN(CAPreMissionModalScreen);

public:
    struct Params : ScreenCreationParams {
        std::string campaignID;

        REFLECTED(Params);
    };
    static ScreenPtr factory(std::string campaignID); // null for a mission that can't be played

    void onMovieLoaded() override;
    void onNavFocusAdded() override;
    void onUpdate(float dt) override;

private:
    void update(); // after each change of what the player has won, spent or bought
    void populateEnemies() override;
    std::vector<RewardCard> getRewardItems() const override;
    void onNextClicked() override;
    void onRaidClicked() override;
    void onResetClicked() override;

    std::shared_ptr<const ZOLCore::BattleCampaignDef> campaignDef;
    const ZOLCore::BattleCampaignDef* parentCampaignDef =
        nullptr; // whose attempts count: the mission itself, or its story
};

} // namespace ZOL
