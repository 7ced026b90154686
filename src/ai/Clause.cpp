/*
 * Builds clauses from literals and writes the clause forms as text. The constructor works out the
 * symbol sets and the tautology flag once, then keeps them as const content that copies of the
 * clause share. Equality and hash go by the address of that content.
 */
#include "ai/Clause.h"

#include <algorithm>

namespace ZOLCore {

namespace {

template<class T>
std::string textOfSet(const OrderedSet<T>& elements, std::string_view separator) {
    std::string text = "{";
    for (const T& element : elements) {
        if (text.size() > 1) text += separator;
        text += element.ToString();
    }
    return text + "}";
}

} // namespace

std::string Literal::ToString() const {
    return positive_ ? atom_.ToString() : std::string(Connective::NOT.getSymbol()) + atom_.ToString();
}

Clause::Clause(const std::vector<Literal>& literals) {
    auto content = std::make_shared<Content>();
    for (const Literal& literal : literals) {
        // A literal that is always false isn't stored, and a duplicate ends here too: A, ~True, A,
        // ~B leave A and ~B.
        if (literal.isAlwaysFalse() || !content->literals.add(literal)) continue;
        auto& symbols = literal.isPositiveLiteral() ? content->positiveSymbols : content->negativeSymbols;
        symbols.add(literal.getAtomicSentence());
    }
    content->symbols = SetOps::union_(content->positiveSymbols, content->negativeSymbols);
    // Either one literal always holds, or a symbol stands on both sides, as in {A, ~A, B}.
    content->tautology = std::any_of(content->literals.begin(), content->literals.end(),
                                     [](const Literal& literal) { return literal.isAlwaysTrue(); }) ||
                         !SetOps::intersection(content->positiveSymbols, content->negativeSymbols).empty();
    content_ = std::move(content);
}

const Clause& Clause::EMPTY() {
    // Static, so that all results of EMPTY() are equal; an empty clause built elsewhere differs
    // from it.
    static const Clause clause;
    return clause;
}

std::string Clause::ToString() const { return textOfSet(getLiterals(), ", "); }

std::string ConjunctionOfClauses::ToString() const { return textOfSet(clauses_, ","); }

} // namespace ZOLCore
