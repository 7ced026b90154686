// How the layer calls code of the game.
#pragma once

#include "core/FunctionRef.h"

namespace engine {

// An exception ends this call only: it is written to the console at level Exception, with the stack of the place that
// threw it. False when there was one.
bool guarded(QuenCore::FunctionRef<void()> call);

// Whether such a call is running: what it has destroyed keeps its memory until it has returned.
bool isGuarding();

} // namespace engine
