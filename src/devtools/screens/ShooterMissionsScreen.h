// The makers' way into any mission of the hunt, region by region, whether the map has it or not. Also opens missions of
// the map, as if all before them had been won. It lies in a ShooterHubScreenDevelopment.
#pragma once

#include "devtools/screens/MakersScreen.h"
#include "shooter/defs/ShooterMissionDefs.h"
#include "ui/Button.h"
#include "ui/widgets/OptionSelection.h"

#include <memory>
#include <string>
#include <vector>

namespace ZOL {

class ShooterHubScreenDevelopment;

class ShooterMissionsScreen : public MakersScreen {
    SCREEN(ShooterMissionsScreen);

public:
    void init(ShooterHubScreenDevelopment& parent) { _hubScreen = &parent; }
    // Here and on the server.
    static void onUnlockCampaign(const std::string& campaignKey);

    void onMovieLoaded() override;
    void onBackPressed() override { _onBackButton(); }

private:
    void restoreSelection();
    void _updateSelectedRegion(int region);
    void stepMission(int by); // round
    void _updateMissionButton();
    void _onClickStartMission();
    void _onBackButton();

    ShooterHubScreenDevelopment* _hubScreen = nullptr;          // the parent
    std::vector<ShooterMissionDefs::MissionRef> missionDefList; // null for those that can't be read
    int _selectedMission = -1, _curRegion = 0;
    std::unique_ptr<Button> _startMissionBtn;
    std::unique_ptr<OptionSelection> _campaigns;
};

// Around it. Whoever has played such a mission comes back here.
class ShooterHubScreenDevelopment : public BaseScreen {
    SCREEN(ShooterHubScreenDevelopment);

public:
    // Outside of the campaign: it costs, pays and counts nothing.
    void debugStartShooter(const Text& missionId);

    void onMovieLoaded() override;
    void onAdded() override;
    void onBackPressed() override { destroyScreen(); }
};

} // namespace ZOL
