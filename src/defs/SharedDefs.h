// Definitions of which one set is in use at a time:
//     class InventoryDefs : public SharedDefs<InventoryDefs> { ... };
//     InventoryDefs::instance()->getItemDef("can");
#pragma once

#include <memory>
#include <mutex>

namespace ZOL {

template<class T>
class SharedDefs {
public:
    // The current game's. Never null; only read once the game data are there. Who needs it for long holds on to it.
    static std::shared_ptr<const T> instance() {
        const std::lock_guard lock(current().mutex);
        return current().defs;
    }
    static void setInstance(std::shared_ptr<const T> defs) {
        const std::lock_guard lock(current().mutex);
        current().defs.swap(defs);
    }
    // As before any game data.
    static void reset() { setInstance(std::make_shared<const T>()); }

private:
    // The decoding thread brings new ones while the main thread may still use the old.
    struct Current {
        std::mutex mutex;
        std::shared_ptr<const T> defs = std::make_shared<const T>();
    };
    static Current& current() {
        static Current current;
        return current;
    }
};

} // namespace ZOL
