// The components of one kind that are running in the scene, in the order in which they began to.
#pragma once

#include <algorithm>
#include <vector>

namespace engine {

template<class T>
class Running {
public:
    static const std::vector<T*>& all() { return list(); }

    static void add(T* component) { list().push_back(component); }
    static void remove(T* component) {
        auto& components = list();
        // What was made last often goes first.
        const auto found = std::find(components.rbegin(), components.rend(), component);
        if (found != components.rend()) components.erase(std::next(found).base());
    }

private:
    static std::vector<T*>& list() {
        static auto& components = *new std::vector<T*>; // outlives what static objects hold
        return components;
    }
};

} // namespace engine
