// Rewrites sentences into normal forms and takes those apart. Nothing changes its input.
//
//   sentence              ConvertToNNF              ConvertToCNF              ConvertToDNF
//   ~(A <=> B)            A & ~B | B & ~A                                     A & ~B | B & ~A
//   A | B & C             A | B & C                 (A | B) & (A | C)         A | B & C
//
// Distributing multiplies operands: the result can be much longer than the sentence.
#pragma once

#include "ai/Clause.h"

namespace ZOLCore {

struct ConvertToNNF { // ~ stands before symbols only
    static Sentence convert(const Sentence& s);
};
struct ConvertToCNF { // a conjunction of disjunctions
    static Sentence convert(const Sentence& s);
};
struct ConvertToDNF { // a disjunction of conjunctions
    static Sentence convert(const Sentence& s);
};
struct ConvertToConjunctionOfClauses {
    static ConjunctionOfClauses convert(const Sentence& s);
};

// The steps. Each copies a sentence, left part first, and overrides what it rewrites.
class AbstractPLVisitor : public PLVisitor<Sentence> {
public:
    Sentence visitPropositionSymbol(const PropositionSymbol& sentence) override { return sentence; }
    Sentence visitUnarySentence(const ComplexSentence& sentence) override;
    Sentence visitBinarySentence(const ComplexSentence& sentence) override;
};

// L <=> R becomes (L => R) & (R => L).
class BiconditionalElimination : public AbstractPLVisitor {
public:
    static Sentence eliminate(const Sentence& sentence);
    Sentence visitBinarySentence(const ComplexSentence& sentence) override;
};

// L => R becomes ~L | R.
class ImplicationElimination : public AbstractPLVisitor {
public:
    static Sentence eliminate(const Sentence& sentence);
    Sentence visitBinarySentence(const ComplexSentence& sentence) override;
};

// ~(L & R) becomes ~L | ~R, ~(L | R) becomes ~L & ~R, ~~X becomes X. Other connectives must not stand below a ~.
class MoveNotInwards : public AbstractPLVisitor {
public:
    static Sentence moveNotsInward(const Sentence& sentence);
    Sentence visitUnarySentence(const ComplexSentence& sentence) override;
};

// L | C & D becomes (L | C) & (L | D). The right part is split first.
class DistributeOrOverAnd : public AbstractPLVisitor {
public:
    static Sentence distribute(const Sentence& sentence);
    Sentence visitBinarySentence(const ComplexSentence& sentence) override;
};

// L & (C | D) becomes L & C | L & D.
class DistributeAndOverOr : public AbstractPLVisitor {
public:
    static Sentence distribute(const Sentence& sentence);
    Sentence visitBinarySentence(const ComplexSentence& sentence) override;
};

// Collects from all parts, from left to right.
template<class T>
class BasicGatherer : public PLVisitor<void> {
public:
    void visitPropositionSymbol(const PropositionSymbol&) override {}
    void visitUnarySentence(const ComplexSentence& sentence) override { sentence.getSimplerSentence(0).accept(*this); }
    void visitBinarySentence(const ComplexSentence& sentence) override {
        sentence.getSimplerSentence(0).accept(*this);
        sentence.getSimplerSentence(1).accept(*this);
    }

    OrderedSet<T> gathered;
};

// All symbols but "True" and "False".
class SymbolCollector : public BasicGatherer<PropositionSymbol> {
public:
    static OrderedSet<PropositionSymbol> getSymbolsFrom(std::span<const Sentence> sentences);
    void visitPropositionSymbol(const PropositionSymbol& sentence) override;
};

// The clauses of sentences in conjunctive normal form; an error for others.
class ClauseCollector : public BasicGatherer<Clause> {
public:
    static OrderedSet<Clause> getClausesFrom(std::span<const Sentence> cnfSentences);
    void visitPropositionSymbol(const PropositionSymbol& sentence) override;
    void visitUnarySentence(const ComplexSentence& sentence) override;
    void visitBinarySentence(const ComplexSentence& sentence) override;
};

} // namespace ZOLCore
