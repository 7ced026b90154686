// What is known, as logic sentences, and whether something follows from it.
//
//   KnowledgeBase kb;
//   kb.tellAll({"A", "A => B"});
//   kb.askWithTTEntails("B");                                // true, by trying every assignment of the symbols
//   PLFCEntails::plfcEntails(kb, PropositionSymbol("B"));    // the same for many symbols, if each sentence is a fact
//                                                            // or a rule
#pragma once

#include "ai/Model.h"
#include "ai/PLParser.h"

namespace ZOLCore {

class KnowledgeBase {
public:
    void tell(std::string_view aSentence); // a ParserException when it isn't one
    void tell(const Sentence& aSentence);  // an equal one counts once
    void tellAll(const std::vector<std::string>& percepts);

    std::int32_t size() const { return sentences_.size(); }
    const std::vector<Sentence>& getSentences() const { return sentences_.elements(); }
    // The symbols of all sentences but "True" and "False".
    const OrderedSet<PropositionSymbol>& getSymbols() const { return symbols_; }
    Sentence asSentence() const { return Sentence::newConjunction(getSentences()); }
    const OrderedSet<Clause>& asCNF() const { return as_CNF_.getClauses(); }
    std::string ToString() const { return size() == 0 ? "" : asSentence().ToString(); }

    bool askWithTTEntails(std::string_view querystring) const;

private:
    OrderedSet<Sentence> sentences_;
    ConjunctionOfClauses as_CNF_;
    OrderedSet<PropositionSymbol> symbols_;
    PLParser parser_;
};

// By truth table: up to 2^n assignments of the n symbols.
struct TTEntails {
    static bool ttEntails(const KnowledgeBase& kb, const Sentence& alpha);
    // Whether alpha holds wherever the knowledge does, with the model's values and any for these symbols.
    static bool ttCheckAll(const KnowledgeBase& kb, const Sentence& alpha, std::span<const PropositionSymbol> symbols,
                           const Model& model);
};

// By forward chaining, from the facts through the rules. Each clause must have exactly one positive literal, else an
// ArgumentError.
struct PLFCEntails {
    static bool plfcEntails(const KnowledgeBase& kb, const PropositionSymbol& q);
};

} // namespace ZOLCore
