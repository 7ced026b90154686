/*
 * Holds logic sentences as trees of shared nodes. The constructors of symbols and complex
 * sentences build a node with its hash and depth taken from its parts, and after that only the
 * cached text is filled in. So parts can be shared between sentences, and unequal ones are mostly
 * told apart by hash. Connectives are five fixed objects known by their address, and their
 * precedence decides where the written text needs brackets.
 */
#include "ai/Sentence.h"

#include "core/Errors.h"
#include "core/Strings.h"
#include "core/Utf.h"

#include <algorithm>
#include <array>

using namespace QuenCore;

namespace ZOLCore {

// A higher number binds more tightly. Writing uses these numbers, while PLParser goes by its own
// list in the same order; a change of precedence has to be made in both.
constexpr Connective Connective::NOT{"~", 10};
constexpr Connective Connective::AND{"&", 8};
constexpr Connective Connective::OR{"|", 6};
constexpr Connective Connective::IMPLICATION{"=>", 4};
constexpr Connective Connective::BICONDITIONAL{"<=>", 2};

namespace {

constexpr std::array kConnectives{&Connective::NOT, &Connective::AND, &Connective::OR, &Connective::IMPLICATION,
                                  &Connective::BICONDITIONAL};

// A search by exact text; null when there is no such connective.
const Connective* findConnective(std::string_view symbol) {
    const auto found = std::find_if(kConnectives.begin(), kConnectives.end(),
                                    [&](const Connective* connective) { return connective->getSymbol() == symbol; });
    return found == kConnectives.end() ? nullptr : *found;
}

} // namespace

const Connective& Connective::get(std::string_view symbol) {
    if (const Connective* connective = findConnective(symbol)) return *connective;
    throw ArgumentError("Not a valid symbol for a connective: " + std::string(symbol));
}

bool Connective::isConnective(std::string_view symbol) { return findConnective(symbol) != nullptr; }

bool Connective::isConnectiveIdentifierStart(char32_t ch) {
    // A '>' is missing because it begins no connective; it can only continue "=>" or "<=>".
    return std::u32string_view(U"~&|=<").find(ch) != std::u32string_view::npos;
}

bool Connective::isConnectiveIdentifierPart(char32_t ch) { return ch == '>' || isConnectiveIdentifierStart(ch); }

struct Sentence::Node {
    // Stays null for a symbol, which keeps its name in `text` and has no parts.
    const Connective* connective = nullptr;
    std::vector<Sentence> simplerSentences;
    std::size_t hash = 0;
    // 0 for a symbol, otherwise one more than the deepest part: ~A has 1, ~A & B has 2.
    std::int32_t depth = 0;
    mutable std::string text; // that of a complex sentence is made when first asked for
};

namespace {

// Everything that works on sentences goes down them by calling itself.
constexpr std::int32_t kDeepest = 10000;

} // namespace

const Sentence::Node& Sentence::node() const {
    // A default Sentence has no node. Access goes through here, so that ends in an error instead
    // of a null dereference.
    if (!node_) throw NullReferenceError("there is no sentence");
    return *node_;
}

const Connective* Sentence::getConnective() const { return node().connective; }

std::int32_t Sentence::getNumberSimplerSentences() const {
    return static_cast<std::int32_t>(node().simplerSentences.size());
}

const Sentence& Sentence::getSimplerSentence(std::int32_t offset) const {
    static const Sentence none;
    // A symbol answers any offset with an empty sentence; a wrong offset is an error for complex
    // sentences only.
    if (isPropositionSymbol()) return none;
    // A negative offset turns into a huge number, so the one comparison below catches both ends.
    const auto at = static_cast<std::size_t>(offset);
    if (at >= node().simplerSentences.size()) throw RangeError("simpler sentence " + std::to_string(offset));
    return node().simplerSentences[at];
}

bool operator==(const Sentence& a, const Sentence& b) {
    // The same node, or no node on both sides.
    if (a.node_ == b.node_) return true;
    // Different hashes prove a difference without going down the trees. Equal hashes prove
    // nothing, so the contents are still compared below.
    if (!a.node_ || !b.node_ || a.node_->hash != b.node_->hash || a.node_->connective != b.node_->connective)
        return false;
    return a.isPropositionSymbol() ? a.node_->text == b.node_->text
                                   : a.node_->simplerSentences == b.node_->simplerSentences;
}

std::size_t Sentence::GetHashCode() const { return node().hash; }

const std::string& Sentence::ToString() const {
    // A symbol has its text from the start. A complex sentence is written once, and the text is
    // kept in the node for later calls.
    if (node().text.empty()) {
        std::string text;
        appendTo(text);
        node_->text = std::move(text);
    }
    return node_->text;
}

// The parts are written out here, not through their ToString, which would keep a copy of the text at every level.
void Sentence::appendTo(std::string& text) const {
    // Ends the recursion at symbols, and also saves work for parts whose text was already made.
    if (!node().text.empty()) {
        text += node().text;
        return;
    }
    const Connective& connective = *getConnective();
    const auto bracketSentenceIfNecessary = [&](const Sentence& child) {
        const Connective* own = child.getConnective();
        // Brackets are needed only around a looser part: in (A | B) & C the 6 of | is below the 8
        // of &. A => (B => C) is written without them, and the parser groups it to the right
        // again.
        const bool looser = own && own->getPrecedence() < connective.getPrecedence();
        if (looser) text += '(';
        child.appendTo(text);
        if (looser) text += ')';
    };
    if (isUnarySentence()) {
        text += connective.getSymbol();
        bracketSentenceIfNecessary(getSimplerSentence(0));
    } else {
        bracketSentenceIfNecessary(getSimplerSentence(0));
        text.append(" ").append(connective.getSymbol()).append(" ");
        bracketSentenceIfNecessary(getSimplerSentence(1));
    }
}

Sentence Sentence::join(std::span<const Sentence> sentences, const Connective& connective, const Sentence& ofNone) {
    if (sentences.empty()) return ofNone;
    // Starts with the last sentence and works forward, so A, B, C become A & (B & C), grouped as
    // the parser does it. A single sentence comes back unchanged.
    Sentence joined = sentences.back();
    for (std::size_t at = sentences.size() - 1; at-- > 0;) joined = ComplexSentence(sentences[at], connective, joined);
    return joined;
}

Sentence Sentence::newConjunction(std::span<const Sentence> conjuncts) {
    // Nothing to fulfil counts as true, so joining with an empty conjunction changes no truth
    // value.
    return join(conjuncts, Connective::AND, PropositionSymbol::TRUE());
}

Sentence Sentence::newDisjunction(std::span<const Sentence> disjuncts) {
    // The counterpart: with no part that could hold, the disjunction is false.
    return join(disjuncts, Connective::OR, PropositionSymbol::FALSE());
}

PropositionSymbol::PropositionSymbol(std::string_view symbol) {
    // Both constants are brought to one spelling before hashing, so that "TRUE" and "true" make
    // equal symbols.
    if (isAlwaysTrueSymbol(symbol))
        symbol = kTrue;
    else if (isAlwaysFalseSymbol(symbol))
        symbol = kFalse;
    else if (!isPropositionSymbol(symbol))
        throw ArgumentError("Not a legal proposition symbol: " + std::string(symbol));
    auto node = std::make_shared<Node>();
    node->text = symbol;
    node->hash = std::hash<std::string_view>()(symbol);
    node_ = std::move(node);
}

const PropositionSymbol& PropositionSymbol::TRUE() {
    // Made at the first call, so it is ready even when another static object asks for it during
    // start-up.
    static const PropositionSymbol symbol(kTrue);
    return symbol;
}

const PropositionSymbol& PropositionSymbol::FALSE() {
    static const PropositionSymbol symbol(kFalse);
    return symbol;
}

const std::string& PropositionSymbol::getSymbol() const { return ToString(); }

bool PropositionSymbol::isAlwaysTrueSymbol(std::string_view symbol) {
    return Strings::equalIgnoringCase(symbol, kTrue);
}
bool PropositionSymbol::isAlwaysFalseSymbol(std::string_view symbol) {
    return Strings::equalIgnoringCase(symbol, kFalse);
}

bool PropositionSymbol::isPropositionSymbol(std::string_view symbol) {
    std::size_t at = 0;
    // Emptiness is tested first, so that Utf::next has a character to read.
    return !symbol.empty() && isPropositionSymbolIdentifierStart(Utf::next(symbol, at));
}

bool PropositionSymbol::isPropositionSymbolIdentifierStart(char32_t ch) { return Strings::isLetter(ch); }
bool PropositionSymbol::isPropositionSymbolIdentifierPart(char32_t ch) { return Strings::isLetter(ch); }

ComplexSentence::ComplexSentence(const Connective& connective, std::vector<Sentence> sentences) {
    const std::string count = std::to_string(sentences.size());
    // Compared by address: the number of operands depends on whether this is the one NOT object.
    if (&connective == &Connective::NOT) {
        if (sentences.size() != 1)
            throw ArgumentError("A not (~) complex sentence only take 1 simpler sentence not " + count);
    } else if (sentences.size() != 2) {
        throw ArgumentError("Connective is binary (" + std::string(connective.getSymbol()) + ") but only " + count +
                            " simpler sentences provided");
    }
    auto node = std::make_shared<Node>();
    node->connective = &connective;
    node->hash = std::hash<std::string_view>()(connective.getSymbol());
    for (const Sentence& sentence : sentences) {
        // Multiplying at each step makes the order count, so A & B and B & A normally differ in
        // hash. An empty part throws here, before anything is stored.
        node->hash = node->hash * 37 + sentence.GetHashCode();
        node->depth = std::max(node->depth, sentence.node().depth + 1);
    }
    // Complex sentences get their nodes here, so this check bounds the depth of later recursion.
    // Depth 10000 still passes, 10001 throws.
    if (node->depth > kDeepest) throw ArgumentError("a sentence of more than " + std::to_string(kDeepest) + " levels");
    // Moved only now, because the loop above still reads the parts.
    node->simplerSentences = std::move(sentences);
    node_ = std::move(node);
}

} // namespace ZOLCore
