// Changes of stats by rarity, level, components and the like: objects with "percentage" (0.1 is 10 % more), "relative"
// and "absolute". Those of all sources add up before they are applied: fractions don't compound, and of absolute values
// the later source wins.
#pragma once

#include "core/ASObject.h"
#include "core/Namespaces.h"

#include <string>
#include <vector>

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
    class Sum {
    public:
        void add(const Value& changes, Arithmetic::Combine add);
        void applyTo(ASObject& stats, Arithmetic::Combine combine, ASObject::MergeInsert insert = {}) const;

    private:
        using Path = std::vector<std::string>; // the names of the objects around it, from the stats on
        // Changes some rows of a list. Each kind of row adds up for itself.
        struct Selection {
            std::string id;
            ObjectRef change, patch; // the second one lies in the first
        };
        void addAt(const Path& path, const ASObject& changes, ASObject& sum, Arithmetic::Combine add);
        void select(const Path& path, const ASObject& selection, Arithmetic::Combine add);

        ObjectRef values = ASObject::make();
        std::vector<Selection> selections;
    };

    const Arithmetic& arithmetic_;
    Sum percentage_, relative_;
    ObjectRef absolute_ = ASObject::make();
};

} // namespace ZOL
