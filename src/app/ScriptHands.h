// What scripts do with time, fingers and keys.
#pragma once

#include "app/FrameCosts.h"
#include "core/Chance.h"
#include "core/FunctionRef.h"
#include "platform/movie/Stage.h"

#include <SDL_keycode.h>

#include <cstdint>
#include <string_view>
#include <utility>
#include <vector>

namespace ZOL::ScriptHands {

constexpr double kFrame = 1.0 / 30;

extern FrameCosts costs;
extern int drawnFrames;        // one in so many, as long as nobody looks
extern QuenCore::Chance thumb; // how far and for how long each tap slips

// All seconds are the game's own: what happens in them is the same on a slow machine.

// Runs frames at the clock's pace at most, until it is so; false after so many seconds.
bool waitFor(QuenCore::FunctionRef<bool()> condition, double seconds);
// As fast as the machine can, but at the clock's pace while the server is asked or the sound recorded.
void runFrame(double step = kFrame);
// With a longer step than a frame's, quicker than the clock.
void pass(double seconds, double step = 0);
void leaveGame(double seconds);
void leaveWindow(double seconds); // for another one

using Way = std::pair<movie::Point, movie::Point>; // from one place to another
// Puts a finger down with step 0 and takes it away with the last one; before and after that it does nothing.
void step(int finger, const Way& way, int step, int steps);
// Puts fingers down, moves each its way in this time, and takes them away. They rest before.
void move(const std::vector<Way>& ways, double seconds, double rest = 0, std::string_view picture = {});
// A tap as a thumb's: it lasts a moment, and slips a little. With seconds it rests for so long.
void tap(movie::Point at, double seconds = 0);
void sendKey(std::uint32_t type, SDL_Keycode code, std::uint16_t modifiers = 0);
void pressKey(SDL_Keycode code, std::uint16_t modifiers = 0);

void writePicture(std::string_view file);

} // namespace ZOL::ScriptHands
