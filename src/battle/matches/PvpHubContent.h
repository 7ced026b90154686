// A tab of the events' screen: a clip of its own with a list. It is filled when the player opens it for the first time,
// and again when something has changed.
#pragma once

#include "defs/RewardSet.h"
#include "platform/movie/MovieClip.h"
#include "player/BattlePVPEvent.h"
#include "ui/Button.h"
#include "ui/widgets/ScrollAreaMultiPool.h"

namespace ZOL {

class PvpHubScreen;

class PvpHubContent {
public:
    enum class TickerState { EVENT = 0, MILESTONE = 1 };
    struct Look {
        const char* symbol;
        const char* titleLocId;
        const char* iconName;                    // a label of the tab's icon
        TickerState period = TickerState::EVENT; // whose end the screen counts down to
        bool hideHubHeader = false;
    };

    PvpHubContent(PvpHubScreen& parentScreen, const Look& look);
    virtual ~PvpHubContent() = default;
    PvpHubContent(const PvpHubContent&) = delete;

    void show();
    void hide();
    virtual void onUpdate(float dt) { _list->onUpdate(dt); } // while it is shown
    void setStale() { _isFilled = false; }
    // At once if it is shown.
    void refresh();

    const Look look;
    const std::shared_ptr<movie::MovieClip> movie;

protected:
    using Clip = std::shared_ptr<movie::MovieClip>;

    virtual bool fill() = 0; // false: there is nothing to show

    template<class T>
    void makeList(const char* rowSymbol, std::function<void(const Clip& row, const T& data, int index)> render) {
        _list = std::make_unique<ScrollAreaPooled<T>>(movie->child<movie::MovieClip>("scrollarea"), rowSymbol,
                                                      ScrollArea::Direction::VERTICAL, std::move(render));
    }
    template<class T>
    void addRow(T data) {
        _list->addItemEnd(ScrollAreaPooled<T>::ContentType::Clip, std::move(data));
    }
    static void showStripes(const Clip& row, int index) { row->gotoAndStop(index % 2 == 0 ? "odd" : "even"); }
    // The first four things of a reward, and a button for all when there are more.
    void showReward(const Clip& row, const RewardSet* reward);

    PvpHubScreen& _hub;
    std::unique_ptr<ScrollAreaMultiPool> _list;

private:
    bool _isFilled = false, _unavailable = false;
};

namespace PvpEvents {

BattlePVPEvent& events();                                                 // the player's
std::shared_ptr<PVPEventInfo> current(PvpHubContent::TickerState period); // null: none runs
// In the clip "face": always the same one for a player, and one that goes with his name.
void showFace(const std::shared_ptr<movie::MovieClip>& parent, std::string_view userID, std::string_view name);

} // namespace PvpEvents

} // namespace ZOL
