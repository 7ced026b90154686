// A list for the time of a call. The next one uses its memory again, so that what happens in every frame takes none.
// Such calls may lie inside each other. For the main thread.
//     Scratch<ScreenPtr> now;
//     now->assign(children.begin(), children.end());
#pragma once

#include <utility>
#include <vector>

namespace QuenCore {

template<class T>
class Scratch {
public:
    Scratch() : items_(take()) {}
    ~Scratch() { give(std::move(items_)); }
    Scratch(const Scratch&) = delete;

    std::vector<T>& operator*() { return items_; }
    std::vector<T>* operator->() { return &items_; }

    // For lists that outlive the call.
    static std::vector<T> take() {
        if (spare().empty()) return {};
        std::vector<T> items = std::move(spare().back());
        spare().pop_back();
        return items;
    }
    static void give(std::vector<T> items) {
        items.clear();
        spare().push_back(std::move(items));
    }

private:
    static std::vector<std::vector<T>>& spare() {
        static auto& lists = *new std::vector<std::vector<T>>; // objects that end with the program may still ask
        return lists;
    }

    std::vector<T> items_;
};

} // namespace QuenCore
