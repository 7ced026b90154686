// Keeps objects for reuse. It neither resets nor drops them: whoever fetches one prepares it.
#pragma once

#include "core/Errors.h"

#include <algorithm>
#include <deque>
#include <functional>
#include <utility>
#include <vector>

namespace QuenCore {

QUEN_ERROR(ObjectPoolException, Error);

// T is something to hold an object by: a pointer or reference type.
template<class T>
class ObjectPool {
public:
    // A dynamic pool makes another object when none is free.
    ObjectPool(std::function<T()> objectGenerator, bool isDynamic, int initialPoolSize)
        : objectGenerator_(std::move(objectGenerator)), isDynamic_(isDynamic) {
        for (int i = 0; i < initialPoolSize; i++) free_.push_back(objectGenerator_());
    }

    // The one that has been free the longest.
    T fetchObject() {
        T object;
        if (!free_.empty()) {
            object = std::move(free_.front());
            free_.pop_front();
        } else if (isDynamic_) {
            object = objectGenerator_();
        } else {
            throw ObjectPoolException("Pool has no objects free to use");
        }
        inUse_.push_back(object);
        return object;
    }

    void releaseObject(const T& obj) {
        const auto used = std::ranges::find(inUse_, obj);
        if (used == inUse_.end()) throw ObjectPoolException("Tried to release object which is not in use");
        free_.push_back(std::move(*used));
        inUse_.erase(used);
    }

private:
    std::function<T()> objectGenerator_;
    bool isDynamic_;
    std::vector<T> inUse_; // in the order of fetching
    std::deque<T> free_;
};

} // namespace QuenCore
