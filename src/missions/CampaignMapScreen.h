// A campaign's missions along their road, one chapter at a time, each as a normal and as an elite campaign. A tap on a
// mission that is open leads to its briefing. Each mode derives its own and says what its missions are:
//
//     void CombatCampaignMapScreen::onMovieLoaded() {
//         initMap({.modelPrefix = "MapCommon/CA_", ...}, defs().battleTracksMap, chapter, Mode::NORMAL);
//     }
#pragma once

#include "defs/BattleCampaignDef.h"
#include "missions/MapCommon.h"
#include "player/User.h"
#include "ui/BaseScreen.h"
#include "ui/Button.h"

namespace ZOL {

class CampaignMapScreen : public BaseScreen {
public:
    enum class Mode { NORMAL = 0, ELITE = 1, Count = 2 };
    enum class IconState { INVALID = 0, OPEN = 1, LOCKED = 2, COMPLETE = 3, COMPLETE_NEW = 4 };
    static constexpr const char* kswfPath = "UI/MissionsScreen.swf:";

    void onUpdate(float dt) override;
    void onDestroy() override;

protected:
    // What the map shows of a mission, and what a tap on it does.
    struct Mission {
        std::string id, name; // its icon's clip has the id as its name
        IconState state = IconState::LOCKED;
        bool isSmall = false, isBoss = false;
        const char *signClip = "icon_state", *sign = nullptr; // a frame of that clip
        MapCommon::Clip picture;                              // for the place that some signs have for one
        std::optional<int> stars;                             // none are shown without them
        std::function<User::DailyAttemptsInfo()> attempts;
        std::function<void()> onTap;
    };
    using Missions = std::vector<Mission>;

    class MapIcon {
    public:
        MapIcon(Mission mission, int number, std::function<void()> onLockedTap); // from 0
        static MapCommon::Clip factory_Marker(const Mission& mission);           // the player stands there

        void update();                                         // the attempts left for today, which change at midnight
        void setOverrideText(const std::string& overrideText); // in their place

        const Mission mission;
        const MapCommon::Clip movieClip;

    private:
        void _setStars();

        MapCommon::Clip _iconClip;
        std::unique_ptr<Button> _button;
        std::string _shownText;
    };

    // ---- for modes to override. `chapter` is on the map.
    virtual Missions roadMissions(const Text& chapter, Mode mode) = 0;                    // in the order of the road
    virtual Missions questMissions(const Text& /*chapter*/, Mode /*mode*/) { return {}; } // beside it
    virtual void onChapterChosen(int index) = 0;
    virtual void onModeChosen(Mode mode) = 0;
    virtual void onIconsCleared() {} // they are made anew
    virtual void onMissionsShown() {}

    // What the mode calls its own.
    struct Look {
        const char *modelPrefix, *leader, *otherLeader, *leaderName; // the leaders are clips
        const char *comingSoon, *chapterBlocked;                     // texts; the chapter's id follows the second
        ASMap<std::string, std::vector<std::string>> landmarks;      // by chapter
    };
    void initMap(Look look, std::vector<ZOLCore::MissionMapInfo> chapters, int chapter, Mode mode);
    void _updateMissions();
    const std::string& currentMission() const { return _currentMission; } // the next one to win; empty: none

    MapIcon* addQuestIcon(Mission mission, int number); // null while there is no map
    void removeIcon(const MapIcon& icon);

private:
    const ZOLCore::MissionMapInfo& chapter() const { return _chapters[_chapter]; }
    void showChapter();
    void _onChangeChapter(int step);
    void _onDifficultyChange(ButtonToggle::State state);
    std::unique_ptr<MapIcon> makeIcon(Mission mission, int number);
    MapCommon::Clips makeIcons(Missions missions);
    void showNotice(const std::string& key); // empty, or without a text: none

    Look _look{};
    std::vector<std::unique_ptr<MapIcon>> _listMapIcon;
    std::unique_ptr<MapCommon> _mapCommon;
    std::unique_ptr<ButtonToggle> _difficultyButton;
    std::unique_ptr<Button> _trackchangeButton_Prev, _trackchangeButton_Next;
    std::vector<ZOLCore::MissionMapInfo> _chapters; // never empty
    std::size_t _chapter = 0;
    Mode _trackMode = Mode::NORMAL;
    bool _hasElite = true;                     // the chapter
    std::string _currentMission, _nextMission; // its id; its name
    std::string _notice;                       // a text's key
};

} // namespace ZOL
