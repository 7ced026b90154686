// Changes of stats by rarity, level, components and the like: objects with "percentage" (0.1 is 10 % more), "relative"
// and "absolute". Those of all sources add up before they are applied: fractions don't compound, and of absolute values
// the later source wins.
#pragma once

#include "core/ASObject.h"
#include "core/Namespaces.h"

namespace ZOL {

class StatChanges {
public:
    // Whoever shows or verifies the results counts in the same way.
    struct Arithmetic {
        using Combine = Value (*)(const Value& present, const Value& change);
        Combine add, scale;
    };
    static const Arithmetic kFixedPoint, kSinglePrecision;

    explicit StatChanges(const Arithmetic& arithmetic = kFixedPoint) : arithmetic_(arithmetic) {}

    void add(const ASObject* changes); // null changes nothing
    void applyTo(ASObject& stats) const;

private:
    struct Sum {
        ObjectRef values = ASObject::make();
        ObjectRef selections = ASObject::make(); // changes of some rows of a list, each kind of row for itself

        void add(const Value& changes, Arithmetic::Combine add);
        void applyTo(ASObject& stats, Arithmetic::Combine combine, ASObject::MergeInsert insert = {}) const;
    };

    const Arithmetic& arithmetic_;
    Sum percentage_, relative_;
    ObjectRef absolute_ = ASObject::make();
};

} // namespace ZOL
