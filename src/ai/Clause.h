// The clause forms of logic sentences: literals (A, ~B), clauses (one of the literals holds) and conjunctions of
// clauses (all of them hold).
#pragma once

#include "ai/Sentence.h"
#include "ai/SetOps.h"

namespace ZOLCore {

class Literal {
public:
    explicit Literal(PropositionSymbol atom, bool positive = true) : atom_(std::move(atom)), positive_(positive) {}

    bool isPositiveLiteral() const { return positive_; }
    bool isNegativeLiteral() const { return !positive_; }
    const PropositionSymbol& getAtomicSentence() const { return atom_; }
    bool isAlwaysTrue() const { return positive_ ? atom_.isAlwaysTrue() : atom_.isAlwaysFalse(); }
    bool isAlwaysFalse() const { return positive_ ? atom_.isAlwaysFalse() : atom_.isAlwaysTrue(); }

    friend bool operator==(const Literal&, const Literal&) = default;
    std::size_t GetHashCode() const { return atom_.GetHashCode() * 37 + positive_; }
    std::string ToString() const; // "A", "~A"

private:
    PropositionSymbol atom_;
    bool positive_;
};

// Equal only to its own copies: two clauses made of the same literals are different, and a set holds both.
class Clause {
public:
    // Literals that are always false are left out; without literals the clause is false itself.
    explicit Clause(const std::vector<Literal>& literals = {});
    static const Clause& EMPTY();

    bool isFalse() const { return isEmpty(); }
    bool isEmpty() const { return getLiterals().empty(); }
    bool isUnitClause() const { return getNumberLiterals() == 1; }
    bool isDefiniteClause() const { return getNumberPositiveLiterals() == 1; }
    bool isImplicationDefiniteClause() const { return isDefiniteClause() && getNumberNegativeLiterals() > 0; }
    bool isHornClause() const { return !isEmpty() && getNumberPositiveLiterals() <= 1; }
    bool isGoalClause() const { return !isEmpty() && getNumberPositiveLiterals() == 0; }
    bool isTautology() const { return content_->tautology; }

    std::int32_t getNumberLiterals() const { return getLiterals().size(); }
    std::int32_t getNumberPositiveLiterals() const { return getPositiveSymbols().size(); }
    std::int32_t getNumberNegativeLiterals() const { return getNegativeSymbols().size(); }
    const OrderedSet<Literal>& getLiterals() const { return content_->literals; }
    const OrderedSet<PropositionSymbol>& getSymbols() const { return content_->symbols; } // the positive ones first
    const OrderedSet<PropositionSymbol>& getPositiveSymbols() const { return content_->positiveSymbols; }
    const OrderedSet<PropositionSymbol>& getNegativeSymbols() const { return content_->negativeSymbols; }

    friend bool operator==(const Clause&, const Clause&) = default;
    std::size_t GetHashCode() const { return std::hash<const void*>()(content_.get()); }
    std::string ToString() const; // "{A, ~B}"

private:
    struct Content {
        OrderedSet<Literal> literals;
        OrderedSet<PropositionSymbol> positiveSymbols;
        OrderedSet<PropositionSymbol> negativeSymbols;
        OrderedSet<PropositionSymbol> symbols;
        bool tautology = false;
    };
    std::shared_ptr<const Content> content_;
};

class ConjunctionOfClauses {
public:
    ConjunctionOfClauses() = default;
    explicit ConjunctionOfClauses(OrderedSet<Clause> clauses) : clauses_(std::move(clauses)) {}

    std::int32_t getNumberOfClauses() const { return clauses_.size(); }
    const OrderedSet<Clause>& getClauses() const { return clauses_; }
    // These clauses and then the additional ones.
    ConjunctionOfClauses extend(const OrderedSet<Clause>& additionalClauses) const {
        return ConjunctionOfClauses(SetOps::union_(clauses_, additionalClauses));
    }
    std::string ToString() const; // "{{A, ~B},{C}}"

private:
    OrderedSet<Clause> clauses_;
};

} // namespace ZOLCore
