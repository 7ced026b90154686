// The running program: frames, one after the other, until somebody quits.
#pragma once

#include "core/Listeners.h"

#include <functional>
#include <map>
#include <string>

union SDL_Event;

namespace engine::App {

// A frame goes like this:
//     system events, then what other threads have sent
//     clocks are sampled; INPUT
//     started callbacks
//     fixed steps: callbacks and physics, as many as the time holds
//     MOVIES; frame callbacks
//     clips and particles that run by themselves
//     started callbacks; late-frame callbacks
//     destroyed objects go; sound follows the objects
//     cameras draw, then the movie layer; TOOLS
//     calls that waited for the end of the frame: the picture is complete and can be read
//     the picture is shown; destroyed objects go; changed preferences are written
//     the scene is loaded anew, if asked for
// The parts in capitals are for others to join.
enum class Step {
    Input,  // fingers and keys, as they stay for the whole frame
    Movies, // fingers to the stage, gestures, the stage's tick
    Tools,  // windows of developer tools, on top of all
};
void add(Step step, std::function<void()> call);

// Runs until quit() or until the player closes the window. Components hear onQuit, then everything is destroyed.
void run();
void quit();
// As the player closes the window: quits if none of these says no. Whoever has something to settle first does that, and
// calls close() again. Each has an owner who takes it away.
void close();
extern std::map<const void*, std::function<bool()>>& mayQuit;

// One frame that counts as this long: for tests and tools, which need no run().
void runFrame(double seconds);

// Frames a second: 30 at first, never more.
void setFrameRate(int rate);

// From now on only one of so many frames is drawn: for scripts, to whom the picture rarely matters.
void drawOneFrameIn(int count);

// Once, when this frame's picture is complete and not yet replaced.
void atEndOfFrame(std::function<void()> call);

// Everything that the system sends to the program, before anybody else hears of it.
extern QuenCore::Listeners<const SDL_Event&> onSystemEvent;
// The system is short of memory: drop what can be made again.
extern QuenCore::Listeners<> onLowMemory;

// The object that also gets the messages "applicationDidReceiveMemoryWarning" and "applicationDidEnterBackground".
inline constexpr const char* kGameObject = "Game";

// In the background there are no frames and no sound. Any thread may ask.
bool isInBackground();

} // namespace engine::App
