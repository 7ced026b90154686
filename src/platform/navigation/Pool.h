// Objects that are used again and again, since each new way needs some. Whoever takes one owns it; it goes back by
// itself:
//     Pooled<WalkerFunnel> funnel = Pool<WalkerFunnel>::take();
// The class has `void OnEnterPool()`, which lets go of what it holds. For the main thread.
#pragma once

#include <memory>
#include <vector>

namespace navigation {

template<class T>
class Pool {
public:
    struct GiveBack {
        void operator()(T* object) const {
            object->OnEnterPool();
            spare().emplace_back(object);
        }
    };
    using Pooled = std::unique_ptr<T, GiveBack>;

    static Pooled take() {
        if (spare().empty()) return Pooled(new T);
        Pooled object(spare().back().release());
        spare().pop_back();
        return object;
    }

private:
    static std::vector<std::unique_ptr<T>>& spare() {
        static auto& objects = *new std::vector<std::unique_ptr<T>>; // what ends with the program may still give back
        return objects;
    }
};

template<class T>
using Pooled = typename Pool<T>::Pooled;

} // namespace navigation
