// Whether the player has turned away from the game, which runs on: a computer doesn't put it away as a phone does.
#pragma once

namespace device {

// At another window, behind a locked screen, or not back yet at a computer that has slept. Whoever presses something
// here is there, whatever the desktop has told. For the main thread, once a frame.
bool isPlayerAway();

} // namespace device
