// How the data write the engine's values, so that records may have them as members: vectors and rectangles as
// {"x": 1, "y": 2}, rotations by their angles, colours as {"r": 1, "g": 0.5, "b": 0} or as a list of bytes.
#pragma once

namespace ClientCore {

// Once, before the first record is read. Also for tests and tools.
void registerJsonForms();

} // namespace ClientCore
