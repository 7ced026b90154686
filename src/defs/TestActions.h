// How the data change for a player who passes some tests. What all passing tests ask for is added up and applied once:
// two that give a tenth more give a fifth more together.
#pragma once

#include "core/ASObject.h"
#include "core/FunctionRef.h"
#include "core/Namespaces.h"

#include <array>

namespace ZOL {

class TestActions {
public:
    // `partOf` finds the action's "percentage", "relative" and "absolute" changes; null: it has none of the kind.
    void add(FunctionRef<const ASObject*(const char* kind)> partOf);
    bool isEmpty() const;
    void applyTo(ASObject& data) const; // in that order

private:
    std::array<ObjectRef, 3> sums_ = {ASObject::make(), ASObject::make(), ASObject::make()};
};

} // namespace ZOL
