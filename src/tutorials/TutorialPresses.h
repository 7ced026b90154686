// Every press and click on the screens, before anything else hears it: the tutorials are told, and may keep it from its
// target. While one thing is in focus ("focusOnUI" with "exclusive"), nothing else can be pressed.
#pragma once

#include "platform/movie/DisplayObject.h"
#include "platform/movie/Event.h"

namespace ZOL::TutorialPresses {

void listen(); // to the stage of this game; once

// The thing in focus. Null as soon as it can't be pressed any more: hidden, covered by a window, or gone from the
// stage. Nobody is ever left without anything to press.
std::shared_ptr<movie::DisplayObject> focused();
bool isBlocked(const movie::DisplayObject* target);

void blockMouseEvent(movie::MouseEvent& event); // for "blockInputCommand"

} // namespace ZOL::TutorialPresses
