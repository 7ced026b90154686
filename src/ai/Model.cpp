/*
 * Works out the truth of sentences and clauses under an assignment. For a sentence, isTrue sends
 * an Evaluation through its tree, down to the symbols, whose values come from getValue. Clauses
 * need no visitor: determineValue reads their sets of positive and negative symbols. Changes are
 * made either on a copy, through union_, or in the model itself.
 */
#include "ai/Model.h"

#include <algorithm>

namespace ZOLCore {

namespace {

class Evaluation : public PLVisitor<bool> {
public:
    explicit Evaluation(const Model& model) : model_(model) {}

    bool visitPropositionSymbol(const PropositionSymbol& sentence) override {
        // The constants are settled first, so getValue isn't asked for a symbol that has no
        // assignment by design.
        return sentence.isAlwaysTrue() || (!sentence.isAlwaysFalse() && model_.getValue(sentence));
    }
    bool visitUnarySentence(const ComplexSentence& sentence) override {
        return !sentence.getSimplerSentence(0).accept(*this);
    }
    bool visitBinarySentence(const ComplexSentence& sentence) override {
        // Both are worked out, so that a symbol without a value is always noticed.
        const bool left = sentence.getSimplerSentence(0).accept(*this);
        const bool right = sentence.getSimplerSentence(1).accept(*this);
        if (sentence.isAndSentence()) return left && right;
        if (sentence.isOrSentence()) return left || right;
        if (sentence.isImplicationSentence()) return !left || right;
        // A sentence with none of the four connectives counts as false.
        return sentence.isBiconditionalSentence() && left == right;
    }

private:
    const Model& model_;
};

} // namespace

bool Model::getValue(const PropositionSymbol& symbol) const {
    // The pointer tells a stored false from a missing value.
    if (const bool* value = assignments_.find(symbol)) return *value;
    throw QuenCore::KeyNotFoundError("no value for " + symbol.ToString());
}

bool Model::isTrue(const Sentence& s) const {
    Evaluation evaluation(*this);
    return s.accept(evaluation);
}

Model Model::union_(const PropositionSymbol& symbol, bool b) const {
    Model model = *this;
    model.assignments_.put(symbol, b);
    return model;
}

Model& Model::unionInPlace(const PropositionSymbol& symbol, bool b) {
    assignments_.add(symbol, b);
    return *this;
}

bool Model::remove(const PropositionSymbol& p) { return assignments_.delete_(p); }

bool Model::satisfies(const OrderedSet<Clause>& clauses) const {
    // Stops at the first clause that is false; an empty set of clauses is satisfied.
    return std::all_of(clauses.begin(), clauses.end(), [this](const Clause& c) { return determineValue(c); });
}

bool Model::determineValue(const Clause& c) const {
    // Must come before the lookups: a tautology is true even if its symbols have no value. It also
    // covers literals that are always true, and Clause leaves out those that are always false, so
    // no constant reaches getValue below.
    if (c.isTautology()) return true;
    const auto& positive = c.getPositiveSymbols();
    const auto& negative = c.getNegativeSymbols();
    const auto value = [this](const PropositionSymbol& symbol) { return getValue(symbol); };
    // One true positive or one false negative symbol is enough: {A, ~B} with both false is true
    // through B. The search stops there, so unlike in isTrue a later symbol without a value may go
    // unnoticed. An empty clause gives false, since all_of holds for no elements.
    return std::any_of(positive.begin(), positive.end(), value) ||
           !std::all_of(negative.begin(), negative.end(), value);
}

std::string Model::ToString() const {
    std::string text = "{";
    for (const auto& [symbol, value] : assignments_)
        text += (text.size() > 1 ? ", " : "") + symbol.ToString() + (value ? ": true" : ": false");
    return text + "}";
}

} // namespace ZOLCore
