// What the cameras show on the screen. With a graphics card they draw it there at once. Processors can't afford that:
// in a window without a card the world has fewer pixels and no samples, is smoothed, and then enlarged onto the screen.
// Movies lie over it and stay sharp. Points of the screen stay what they are for everybody but the drawing code.
#pragma once

#include "platform/engine/drawing/Surface.h"

namespace engine::World {

// True where processors draw for somebody who watches. Pictures that no window shows are compared, and stay exact.
bool isSmall();
void setSmall(bool small); // for tests, which have no window

// Where cameras without a target draw.
const Surface& surface();
// Replaces what has been drawn. The picture has the screen's size and keeps all its pixels below a small world; it must
// last until the frame ends.
void fill(const Surface& picture);

void begin(); // a black world
void show();  // the cameras have drawn: onto the screen, if it isn't there yet

} // namespace engine::World
