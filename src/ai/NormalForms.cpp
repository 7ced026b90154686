/*
 * Brings sentences into normal forms by a chain of visitors, each of which builds a new sentence
 * from the old one. Biconditionals go first, then implications, then negations move down to the
 * symbols, and last one connective is distributed over the other. The order matters, because each
 * step counts on the shapes that earlier steps removed. Collectors then walk the finished sentence
 * and gather its symbols or, through a second collector for literals, its clauses.
 */
#include "ai/NormalForms.h"

#include "core/Errors.h"

using namespace QuenCore;

namespace ZOLCore {

namespace {

// Each call gets a fresh visitor; accept picks the visit method that fits the sentence.
template<class Step>
Sentence rewritten(const Sentence& sentence) {
    Step step;
    return sentence.accept(step);
}

// For a negation this is its one operand. The reference points into the sentence's node, so
// something must keep that node alive while it is used.
const Sentence& left(const Sentence& sentence) { return sentence.getSimplerSentence(0); }
const Sentence& right(const Sentence& sentence) { return sentence.getSimplerSentence(1); }

Sentence negated(const Sentence& sentence) { return ComplexSentence(Connective::NOT, {sentence}); }

} // namespace

Sentence AbstractPLVisitor::visitUnarySentence(const ComplexSentence& sentence) {
    return ComplexSentence(*sentence.getConnective(), {left(sentence).accept(*this)});
}

Sentence AbstractPLVisitor::visitBinarySentence(const ComplexSentence& sentence) {
    // Two statements fix the order of the visits; as arguments of one call they could run in
    // either order.
    const Sentence newLeft = left(sentence).accept(*this);
    const Sentence newRight = right(sentence).accept(*this);
    return ComplexSentence(newLeft, *sentence.getConnective(), newRight);
}

Sentence BiconditionalElimination::eliminate(const Sentence& sentence) {
    return rewritten<BiconditionalElimination>(sentence);
}

Sentence BiconditionalElimination::visitBinarySentence(const ComplexSentence& sentence) {
    // The operands are rewritten first, so a biconditional inside them is gone before they are
    // doubled. Each operand appears twice in the result, so nested biconditionals make it grow
    // fast.
    const Sentence copy = AbstractPLVisitor::visitBinarySentence(sentence);
    if (!copy.isBiconditionalSentence()) return copy;
    return ComplexSentence(ComplexSentence(left(copy), Connective::IMPLICATION, right(copy)), Connective::AND,
                           ComplexSentence(right(copy), Connective::IMPLICATION, left(copy)));
}

Sentence ImplicationElimination::eliminate(const Sentence& sentence) {
    return rewritten<ImplicationElimination>(sentence);
}

Sentence ImplicationElimination::visitBinarySentence(const ComplexSentence& sentence) {
    // Working from the inside out, A => (B => C) is first copied as A => (~B | C) and then becomes
    // ~A | (~B | C). No second pass is needed.
    const Sentence copy = AbstractPLVisitor::visitBinarySentence(sentence);
    if (!copy.isImplicationSentence()) return copy;
    return ComplexSentence(negated(left(copy)), Connective::OR, right(copy));
}

Sentence MoveNotInwards::moveNotsInward(const Sentence& sentence) { return rewritten<MoveNotInwards>(sentence); }

// Works from the top down, unlike the other steps: a ~ is pushed one level lower and the new,
// smaller negations are visited again.
Sentence MoveNotInwards::visitUnarySentence(const ComplexSentence& sentence) {
    const Sentence& inner = left(sentence);
    if (inner.isPropositionSymbol()) return sentence;
    // Both negations fall away, but what stood below them may hold more, so it is visited too.
    if (inner.isNotSentence()) return left(inner).accept(*this);
    if (!inner.isAndSentence() && !inner.isOrSentence())
        throw ArgumentError("Biconditionals and Implications should not exist in input: " + sentence.ToString());
    // For ~(A & ~B) the left part becomes ~A and the right part ~~B, which the visit reduces to B.
    // With the connective swapped the result is ~A | B.
    const Sentence newLeft = negated(left(inner)).accept(*this);
    const Sentence newRight = negated(right(inner)).accept(*this);
    return ComplexSentence(newLeft, inner.isAndSentence() ? Connective::OR : Connective::AND, newRight);
}

namespace {

// Distributes the sentence's connective over `inner`, until none of its parts has that.
Sentence distributed(const Sentence& sentence, const Connective& inner, AbstractPLVisitor& step) {
    const Connective& outer = *sentence.getConnective();
    const auto split = [&](const Sentence& leftC, const Sentence& rightC, const Sentence& leftD,
                           const Sentence& rightD) -> Sentence {
        // Each half goes back through the visitor, since it may still need splitting. (A & B) | (C
        // & D) is split on the right into (A & B) | C and (A & B) | D, and then each of these on
        // the left, which gives ((A | C) & (B | C)) & ((A | D) & (B | D)).
        const Sentence first = ComplexSentence(leftC, outer, rightC).accept(step);
        const Sentence second = ComplexSentence(leftD, outer, rightD).accept(step);
        return ComplexSentence(first, inner, second);
    };
    const Sentence& l = left(sentence);
    const Sentence& r = right(sentence);
    if (r.hasConnective(inner)) return split(l, left(r), l, right(r));
    if (l.hasConnective(inner)) return split(left(l), r, right(l), r);
    return sentence;
}

} // namespace

Sentence DistributeOrOverAnd::distribute(const Sentence& sentence) { return rewritten<DistributeOrOverAnd>(sentence); }

Sentence DistributeOrOverAnd::visitBinarySentence(const ComplexSentence& sentence) {
    // The operands are distributed first, so what is left to do concerns the top connective.
    // Passing *this lets the halves return to this method.
    const Sentence copy = AbstractPLVisitor::visitBinarySentence(sentence);
    return copy.isOrSentence() ? distributed(copy, Connective::AND, *this) : copy;
}

Sentence DistributeAndOverOr::distribute(const Sentence& sentence) { return rewritten<DistributeAndOverOr>(sentence); }

Sentence DistributeAndOverOr::visitBinarySentence(const ComplexSentence& sentence) {
    // The mirror image: (A | B) & C has its left part split and becomes A & C | B & C.
    const Sentence copy = AbstractPLVisitor::visitBinarySentence(sentence);
    return copy.isAndSentence() ? distributed(copy, Connective::OR, *this) : copy;
}

Sentence ConvertToNNF::convert(const Sentence& s) {
    // Read from the inside out. Biconditionals must go first, as removing them creates
    // implications. ~(A => B) turns into ~(~A | B) and then into A & ~B.
    return MoveNotInwards::moveNotsInward(ImplicationElimination::eliminate(BiconditionalElimination::eliminate(s)));
}

// Distribution does not move a ~, so a negated bracket would survive it; that is why the negation
// form comes first.
Sentence ConvertToCNF::convert(const Sentence& s) { return DistributeOrOverAnd::distribute(ConvertToNNF::convert(s)); }

Sentence ConvertToDNF::convert(const Sentence& s) { return DistributeAndOverOr::distribute(ConvertToNNF::convert(s)); }

ConjunctionOfClauses ConvertToConjunctionOfClauses::convert(const Sentence& s) {
    // Kept in a variable because the span on the next line points at it.
    const Sentence cnf = ConvertToCNF::convert(s);
    return ConjunctionOfClauses(ClauseCollector::getClausesFrom({&cnf, 1}));
}

namespace {

// One collector visits the sentences in turn, so their finds add up in a single set, which is
// moved out before the collector dies.
template<class Collector>
auto gatheredFrom(std::span<const Sentence> sentences) {
    Collector collector;
    for (const Sentence& sentence : sentences) sentence.accept(collector);
    return std::move(collector.gathered);
}

[[noreturn]] void failConnective(const Sentence& sentence) {
    throw ArgumentError("Sentence is not in CNF: " + sentence.ToString());
}

// A disjunction's literals.
class LiteralCollector : public BasicGatherer<Literal> {
public:
    void visitPropositionSymbol(const PropositionSymbol& sentence) override {
        gathered.add(Literal(sentence, positive_));
    }
    void visitUnarySentence(const ComplexSentence& sentence) override {
        // A ~ may stand before a symbol only, so even ~~A is refused here.
        if (!left(sentence).isPropositionSymbol()) throw Error("Sentence is not in CNF: " + sentence.ToString());
        // The visit of the symbol sees no ~, so this flag carries the sign to it. It must be set
        // back afterwards, or B in ~A | B would become negative too.
        positive_ = false;
        left(sentence).accept(*this);
        positive_ = true;
    }
    void visitBinarySentence(const ComplexSentence& sentence) override {
        // An & or => below the | is an error: A | B & C has to be distributed first.
        if (!sentence.isOrSentence()) failConnective(sentence);
        BasicGatherer::visitBinarySentence(sentence);
    }

private:
    bool positive_ = true;
};

Clause clauseOf(const Sentence& disjunction) {
    return Clause(gatheredFrom<LiteralCollector>({&disjunction, 1}).elements());
}

} // namespace

OrderedSet<PropositionSymbol> SymbolCollector::getSymbolsFrom(std::span<const Sentence> sentences) {
    return gatheredFrom<SymbolCollector>(sentences);
}

void SymbolCollector::visitPropositionSymbol(const PropositionSymbol& sentence) {
    if (!sentence.isAlwaysTrue() && !sentence.isAlwaysFalse()) gathered.add(sentence);
}

OrderedSet<Clause> ClauseCollector::getClausesFrom(std::span<const Sentence> cnfSentences) {
    return gatheredFrom<ClauseCollector>(cnfSentences);
}

// A lone symbol or a negated one is a clause of a single literal.
void ClauseCollector::visitPropositionSymbol(const PropositionSymbol& sentence) { gathered.add(clauseOf(sentence)); }
void ClauseCollector::visitUnarySentence(const ComplexSentence& sentence) { gathered.add(clauseOf(sentence)); }

void ClauseCollector::visitBinarySentence(const ComplexSentence& sentence) {
    // Goes down through the conjunctions and makes a clause of each part where they end: (A | B) &
    // ~C gives one clause with A and B and one with ~C.
    if (sentence.isAndSentence())
        BasicGatherer::visitBinarySentence(sentence);
    else if (sentence.isOrSentence())
        gathered.add(clauseOf(sentence));
    else
        failConnective(sentence);
}

} // namespace ZOLCore
