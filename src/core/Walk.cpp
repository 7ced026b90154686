/*
 * The throw behind Walk's step, taken when the change counts differ.
 */
#include "core/Walk.h"

#include "core/Errors.h"

namespace QuenCore {

void failWalk() { throw InvalidOperationError("a container changed while it was walked"); }

} // namespace QuenCore
