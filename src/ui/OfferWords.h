#pragma once

#include <cstdint>
#include <string>

namespace ZOL {

class StoreItem;

// What the store says of an offer in its own words. They may tell how many draws a crate has, {draws}, how many bring a
// thing once, {tagguard}, and how long the offer stays, {time_left}.
std::string offerWords(const StoreItem& item, std::int64_t secondsLeft = 0);

} // namespace ZOL
