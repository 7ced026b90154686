// Where all sound ends. A machine without speakers has a silent device, on which sounds play to their end too. It plays
// for as long as each frame is said to last.
#pragma once

#include <cstdint>
#include <vector>

namespace engine::AudioDevice {

// The first sound opens the device by itself. `silent` takes the one without speakers in any case; its time only moves
// by `render` then.
void open(bool silent = false);

// Seconds; never runs backwards. For AudioSource::playAt.
double clock();

// How far ahead of the main camera the listener stands: a view from high above hears what it looks at.
void listenAhead(float distance);

// In the background.
void pause(bool paused);

// Once a frame: listener and sources follow their objects.
void update();

// What the silent device plays in the next moment, left and right in turn.
std::vector<float> render(double seconds);
inline constexpr int kSilentRate = 48000;
// Keeps what the silent device plays by itself, from now on or no longer; gives what was kept until now.
std::vector<float> record(bool on);
bool isRecorded();

} // namespace engine::AudioDevice
