// An assignment of truth values to proposition symbols, which gives a value to sentences and clauses.
// Asking for a symbol that has none is a KeyNotFoundError.
#pragma once

#include "ai/Clause.h"
#include "core/ASMap.h"

namespace ZOLCore {

class Model {
public:
    using Assignments = QuenCore::ASMap<PropositionSymbol, bool, HashOf>;

    Model() = default;
    explicit Model(Assignments items) : assignments_(std::move(items)) {}

    bool getValue(const PropositionSymbol& symbol) const;
    // "True" and "False" need no assignment here.
    bool isTrue(const Sentence& s) const;
    bool isFalse(const Sentence& s) const { return !isTrue(s); }
    bool isUnknown(const Sentence& s) const { return isFalse(s); } // there is no third value

    // These give a new model with the symbol's new value, and the opposite of its value.
    Model union_(const PropositionSymbol& symbol, bool b) const;
    Model flip(const PropositionSymbol& s) const { return union_(s, !getValue(s)); }
    // These change the model. A symbol that is assigned already is an ArgumentError.
    Model& unionInPlace(const PropositionSymbol& symbol, bool b);
    bool remove(const PropositionSymbol& p); // whether it was assigned

    OrderedSet<PropositionSymbol> getAssignedSymbols() const { return OrderedSet(assignments_.keys()); }
    bool satisfies(const OrderedSet<Clause>& clauses) const;
    bool determineValue(const Clause& c) const;
    std::string ToString() const; // "{A: true, B: false}"

private:
    Assignments assignments_;
};

} // namespace ZOLCore
