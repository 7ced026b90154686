// A quick finger taps twice. What the first tap has opened or uncovered doesn't get the second one: a window would
// flash up and go, or something in it would be bought.
#pragma once

#include "platform/movie/Stage.h"

#include <memory>
#include <vector>

namespace ZOL {

class DoubleTaps : public movie::DisplayOwner {
public:
    explicit DoubleTaps(movie::Stage& stage); // whose layers hold the screens

private:
    void onFrame();
    void onDown(movie::MouseEvent& e);
    void onUp(movie::MouseEvent& e);
    void onClick(movie::MouseEvent& e);

    using Screen = std::weak_ptr<movie::EventDispatcher>;

    Screen _tapped;             // the screen of the last press
    std::vector<Screen> _there; // all that were open then
    bool _hadScreen = false;    // it wasn't in the world
    movie::Point _at;           // its release
    float _sinceTap = 0;        // s
    float _lastFrame = 0;       // since then; s
    int _ignored = -1;          // the finger of a second tap
};

} // namespace ZOL
