// What a villager went through outside: one scene for each thing that happened, with a log below, and in the end what
// he has brought home.
#pragma once

#include "city/activities/ScavengeActivity.h"
#include "city/scene/City.h"
#include "city/villagers/ScavengeStage.h"
#include "hub/HiddenHud.h"
#include "ui/BaseScreen.h"
#include "ui/Button.h"
#include "ui/widgets/ScrollArea.h"

#include <optional>

namespace ZOL {

class ScavengeCollectScreen : public BaseScreen {
    SCREEN(ScavengeCollectScreen);

public:
    struct ScavengeCollectScreenCreateParams : ScreenCreationParams {
        City* city = nullptr;
        VillagerPtr villager; // who is on a trip
    };
    using Params = ScavengeCollectScreenCreateParams;
    static std::shared_ptr<ScavengeCollectScreen> factory(City& city, const VillagerPtr& villager);

    void onMovieLoaded() override;
    void onUpdate(float dt) override;
    void onDestroy() override;
    void onNavFocusAdded() override;
    void onBackPressed() override { destroyScreen(); }

private:
    // ---- one thing after the other (ScavengeCollectScreen.cpp)
    void _displayEncounter(int index);
    const ScavengeEvent& encounter() const { return (*_activity->events)[std::size_t(_encounterIdx)]; }
    int encounterCount() const { return _activity->events ? int(_activity->events->size()) : 0; }
    ObjectRef progress() const; // for texts
    void showHealth();

    // ---- the written side (ScavengeLog.cpp)
    struct LogLine {
        std::string_view locale; // what it is; empty: as the movie says
        std::string_view icon;   // of what was gained or lost
        std::int64_t amount = 0;
        std::shared_ptr<movie::MovieClip> itemIcon = nullptr; // in place of `icon`
    };
    void _showEventResults();
    void _addEventLogs(const ScavengeEvent& evt);
    MovieClipPtr _addNewLogItem(const ScavengeEvent& evt, const LogLine& line);
    void populateLogItem(const MovieClipPtr& clip, std::string_view resultIcon, const LogLine& line, bool showAmount);
    void _resetScrollArea();
    void arrive(float dt);
    void _doShowSummary();
    void _onCollectClicked();

    City* _city = nullptr;
    VillagerPtr _villager;
    std::shared_ptr<ScavengeActivity> _activity;
    std::unique_ptr<ScavengeStage> _stage;
    MovieClipPtr _logClip;
    std::unique_ptr<ScrollArea> _scrollArea;
    std::unique_ptr<Button> _nextBtn, _collectBtn;
    std::optional<HiddenHud> _hiddenHud;

    int _encounterIdx = -1;  // -1: the server hasn't told yet what happened
    int _villagerHealth = 0; // after what has been shown
    float _resultsTime = 0;  // s for which they stay
    bool _shownEventResults = false, _shownSummary = false;
    // Lines that come one after the other, and whose numbers run up.
    struct Arrival {
        MovieClipPtr clip;
        std::int64_t amount;
        bool hasBegun = false, hasArrived = false;
    };
    std::vector<Arrival> _arrivals;
    float _arrivalTime = 0; // s since the first one
    std::int64_t _totalXPGain = 0, _totalCoinGain = 0, _totalItemGain = 0;
};

} // namespace ZOL
