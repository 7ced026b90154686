// Others ask for help: what they need, what the city has of it, and what it gets in return.
#pragma once

#include "city/activities/ReliefActivity.h"
#include "city/scene/City.h"
#include "hub/HiddenHud.h"
#include "ui/BaseScreen.h"

#include <optional>

namespace ZOL {

// Holds the state of the relief screen between frames: the activity it works on, a tile with its
// button for each slot, and how far the closing has got. The city is read from the parameters each
// time the stores are needed, so it must be set there and outlive the screen.
class ReliefEventScreen : public BaseScreen {
    SCREEN(ReliefEventScreen);

public:
    struct ReliefEventScreenCreateParams : ScreenCreationParams {
        City* city = nullptr;
        std::shared_ptr<ReliefActivity> activity;
    };
    using Params = ReliefEventScreenCreateParams;
    static std::shared_ptr<ReliefEventScreen> factory(City& city, const std::shared_ptr<ReliefActivity>& activity);

    void onMovieLoaded() override;
    void onUpdate(float dt) override;
    void onDestroy() override { _hiddenHud.reset(); }
    void onNavFocusAdded() override;
    void onBackPressed() override;
    bool isFullScreen() const override { return true; }

private:
    struct Tile {
        MovieClipPtr clip;
        std::unique_ptr<Button> give;
    };

    CityContext& context() const { return *params<ReliefEventScreenCreateParams>().city->getContext(); }
    void showTime();
    void showRewards();
    void _populateSlotItems();
    void _renderSlotItem(int index);
    std::int64_t owned(const ReliefSlot& slot) const;
    // Asks for the whole remainder, as a part can't be given: with 10 required and 4 there, 6 must
    // be in store.
    bool canFill(const ReliefSlot& slot) const { return owned(slot) >= slot.reqCount - slot.progress; }
    void _onSlotFillPressed(int index);
    void tellMissing(int index) const;
    void _completeReliefEvent();

    std::shared_ptr<ReliefActivity> reliefActivity;
    std::vector<Tile> _tiles; // one for each slot
    float _sinceLastGift = 0; // s
    // Once true it stays true; it keeps the event from being resolved twice.
    bool _reliefCompleting = false;
    std::optional<HiddenHud> _hiddenHud;
};

} // namespace ZOL
