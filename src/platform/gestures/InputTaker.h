// Comes before the game: the windows of developer tools. What it takes the game never hears of.
#pragma once

#include "platform/gestures/Input.h"

namespace gestures {

class InputTaker {
public:
    virtual bool takes(const Touch& touch) = 0;     // from finger or mouse
    virtual bool takes(const SDL_Event& key) = 0;   // and anything else that the system sends
    virtual Point inGame(Point onScreen) const = 0; // where the game lies there

    static inline InputTaker* first = nullptr; // null: nobody does

protected:
    ~InputTaker() = default;
};

} // namespace gestures
