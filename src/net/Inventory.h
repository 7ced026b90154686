// The player's items, as spending and rewards see them. The layer that knows what items are fills it in.
#pragma once

#include <cstdint>
#include <string_view>

namespace ZOL {

class Inventory {
public:
    virtual ~Inventory() = default;

    virtual bool isItem(std::string_view name) const = 0; // whether the game data define it
    virtual std::int64_t getItemCount(std::string_view name) const = 0;
    virtual bool canRemoveItem(std::string_view name, std::int64_t count) const = 0;
    virtual void removeItem(std::string_view name, std::int64_t count) = 0;
};

} // namespace ZOL
