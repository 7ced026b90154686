// The briefing before a hunt. From here the player goes into the street.
#pragma once

#include "core/Reflected.h"
#include "missions/BasePreCombatModalScreen.h"
#include "missions/PowerWarningDocument.h"
#include "player/ShooterUser.h"
#include "shooter/defs/ShooterMissionDefs.h"

namespace ZOL {

class RenderWeaponToMovieClip;

class SHPreMissionModalScreen : public BasePreCombatModalScreen {
    SCREEN(SHPreMissionModalScreen);

public:
    using CampaignRef = std::shared_ptr<const ShooterCampaignDef>;
    // Above a lent weapon, when its mission says nothing of its own.
    static constexpr const char* kDefaultWeaponTrialHeadingLocale = "s_precombat_weapon_trial_heading";
    struct CreationParams : ScreenCreationParams {
        std::string campaignID; // a story with all its stars leads to its search

        REFLECTED(CreationParams);
    };
    using Params = CreationParams;
    static ScreenPtr factory(const CampaignRef& def); // null when there is no such hunt

    SHPreMissionModalScreen();
    ~SHPreMissionModalScreen() override;
    void onMovieLoaded() override;
    void onNavFocusAdded() override;
    void onUpdate(float dt) override;
    void onDestroy() override;

private:
    void showMission();
    void initTrialWeapon();
    void update(); // after each change of what the player has won, spent or bought
    void updateFooter(std::int32_t stars);
    std::string describe(const std::string& key) const; // with the numbers of the objective
    void populateTrial() override;
    std::vector<RewardCard> getRewardItems() const override;
    void onNextClicked() override;
    void onRaidClicked() override;
    void onResetClicked() override;
    void _continueNext();
    void warn(const SHPowerGateInfo& gate);
    void showWeapon(const SHPowerGateInfo& gate, const PowerWarningDocument& document);

    std::shared_ptr<const ShooterDefs> _defs;
    CampaignRef _campaignDef;
    const ShooterCampaignDef* _parentCampaignDef = nullptr; // the story that it repeats, or itself
    ShooterMissionDefs::MissionRef _missionDef;
    bool _isStarMission = false, _isTrialMission = false;
    ShooterUser::WeaponRef _trialWeaponData; // lent; null: none
    std::unique_ptr<RenderWeaponToMovieClip> _renderWeapon;
};

} // namespace ZOL
