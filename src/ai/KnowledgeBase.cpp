/*
 * Collects sentences and decides in two ways whether something follows from them. Telling a
 * sentence updates the sentences, their clauses and their symbols together, so the three stay in
 * step. The truth table walks through assignments recursively and evaluates whole sentences, while
 * forward chaining turns the knowledge into clauses and works from the facts to the conclusions of
 * rules.
 */
#include "ai/KnowledgeBase.h"

#include "ai/NormalForms.h"

#include <array>

namespace ZOLCore {

void KnowledgeBase::tell(std::string_view aSentence) { tell(parser_.parse(aSentence)); }

void KnowledgeBase::tell(const Sentence& aSentence) {
    // A repeated sentence must stop here: clauses are equal only to their own copies, so
    // converting it again could add its clauses a second time.
    if (!sentences_.add(aSentence)) return;
    as_CNF_ = as_CNF_.extend(ConvertToConjunctionOfClauses::convert(aSentence).getClauses());
    symbols_ = SetOps::union_(symbols_, SymbolCollector::getSymbolsFrom({&aSentence, 1}));
}

void KnowledgeBase::tellAll(const std::vector<std::string>& percepts) {
    // If one percept can't be parsed, those before it stay told.
    for (const std::string& percept : percepts) tell(percept);
}

bool KnowledgeBase::askWithTTEntails(std::string_view querystring) const {
    return TTEntails::ttEntails(*this, PLParser().parse(querystring));
}

namespace {

// True before false for each symbol in turn, up to the first assignment that speaks against alpha.
bool holdsForAll(const Sentence& known, const Sentence& alpha, std::span<const PropositionSymbol> symbols,
                 const Model& model) {
    // Only known true with alpha false counts against alpha. With A known and B asked, A true and
    // B false gives false; with A => B known as well, that assignment makes the knowledge false
    // and is passed over.
    if (symbols.empty()) return !model.isTrue(known) || model.isTrue(alpha);
    const auto rest = symbols.subspan(1);
    return holdsForAll(known, alpha, rest, model.union_(symbols[0], true)) &&
           holdsForAll(known, alpha, rest, model.union_(symbols[0], false));
}

} // namespace

bool TTEntails::ttEntails(const KnowledgeBase& kb, const Sentence& alpha) {
    // Alpha's symbols are needed too: one that occurs only there would otherwise have no value,
    // and evaluating it would raise an error.
    const std::array sentences{kb.asSentence(), alpha};
    return ttCheckAll(kb, alpha, SymbolCollector::getSymbolsFrom(sentences).elements(), Model());
}

bool TTEntails::ttCheckAll(const KnowledgeBase& kb, const Sentence& alpha, std::span<const PropositionSymbol> symbols,
                           const Model& model) {
    return holdsForAll(kb.asSentence(), alpha, symbols, model);
}

bool PLFCEntails::plfcEntails(const KnowledgeBase& kb, const PropositionSymbol& q) {
    struct Rule {
        PropositionSymbol conclusion;
        std::int32_t count; // premises that aren't proved yet
    };
    std::vector<Rule> rules;
    std::vector<PropositionSymbol> agenda; // what is proved, in the order in which it was
    // Holds indexes into rules, which stay valid while that vector grows.
    QuenCore::ASMap<PropositionSymbol, std::vector<std::size_t>, HashOf> rulesOfPremise;

    const ConjunctionOfClauses known = ConvertToConjunctionOfClauses::convert(kb.asSentence());
    for (const Clause& clause : known.getClauses()) {
        if (!clause.isDefiniteClause())
            throw QuenCore::ArgumentError("Knowledge Base contains non-definite clauses:" + clause.ToString());
        const PropositionSymbol& conclusion = clause.getPositiveSymbols().elements().front();
        if (clause.isUnitClause()) {
            agenda.push_back(conclusion);
            continue;
        }
        // The negative symbols are a set, so a rule is listed once per premise and its count can
        // fall to 0 exactly when all are proved.
        for (const PropositionSymbol& premise : clause.getNegativeSymbols()) {
            std::vector<std::size_t>* served = rulesOfPremise.find(premise);
            if (!served) served = &rulesOfPremise.put(premise, {});
            served->push_back(rules.size());
        }
        rules.push_back({conclusion, clause.getNumberNegativeLiterals()});
    }

    OrderedSet<PropositionSymbol> inferred;
    for (std::size_t next = 0; next < agenda.size(); next++) {
        // A copy, because push_back below may move the agenda's elements.
        const PropositionSymbol p = agenda[next];
        if (p == q) return true;
        const std::vector<std::size_t>* served = rulesOfPremise.find(p);
        // Two rules may prove the same symbol; only its first turn may lower the counts. With A, B
        // and A & B => C, the count goes from 2 to 1 at A and to 0 at B, which puts C on the
        // agenda.
        if (!inferred.add(p) || !served) continue;
        for (const std::size_t rule : *served)
            if (--rules[rule].count == 0) agenda.push_back(rules[rule].conclusion);
    }
    return false;
}

} // namespace ZOLCore
