// A screen that tells where an item is found. What the raids bring that the player begins from there shows it first.
#pragma once

#include <string>

namespace ZOL {

struct ItemSeeker {
    std::string soughtItem; // its name in the data
};

} // namespace ZOL
