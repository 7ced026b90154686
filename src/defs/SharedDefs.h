// Definitions of which one set is in use at a time:
//     class InventoryDefs : public SharedDefs<InventoryDefs> { ... };
//     InventoryDefs::instance()->getItemDef("can");
#pragma once

#include <memory>
#include <mutex>
#include <utility>

namespace ZOL {

// The decoding thread brings new ones while the main thread may still use the old.
template<class T>
class CurrentDefs {
public:
    explicit CurrentDefs(std::shared_ptr<T> defs = nullptr) : defs_(std::move(defs)) {}

    std::shared_ptr<T> get() const {
        const std::lock_guard lock(mutex_);
        return defs_;
    }
    void set(std::shared_ptr<T> defs) {
        const std::lock_guard lock(mutex_);
        defs_.swap(defs);
    }

private:
    mutable std::mutex mutex_;
    std::shared_ptr<T> defs_;
};

template<class T>
class SharedDefs {
public:
    // The current game's. Never null; only read once the game data are there. Who needs it for long holds on to it.
    static std::shared_ptr<const T> instance() { return current().get(); }
    static void setInstance(std::shared_ptr<const T> defs) { current().set(std::move(defs)); }
    // As before any game data.
    static void reset() { setInstance(std::make_shared<const T>()); }

private:
    static CurrentDefs<const T>& current() {
        static CurrentDefs<const T> current(std::make_shared<const T>());
        return current;
    }
};

} // namespace ZOL
