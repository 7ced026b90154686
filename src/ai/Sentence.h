// Sentences of propositional logic: symbols such as A, and sentences made of them with the five connectives.
//
//   const PropositionSymbol a("A"), b("B");
//   const ComplexSentence rule(a, Connective::IMPLICATION, b);   // rule.ToString() is "A => B"
//
// A Sentence is a cheap handle on a tree that never changes; parts are shared freely. One made by default is absent,
// like the query of a condition that has none.
#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace ZOLCore {

// Compared as objects: there is one of each.
class Connective {
public:
    // A higher precedence binds more tightly.
    constexpr Connective(std::string_view symbol, std::int32_t precedence) : symbol_(symbol), precedence_(precedence) {}
    Connective(const Connective&) = delete;
    Connective& operator=(const Connective&) = delete;

    static const Connective NOT, AND, OR, IMPLICATION, BICONDITIONAL;

    static const Connective& get(std::string_view symbol); // an ArgumentError when there is none
    static bool isConnective(std::string_view symbol);
    static bool isConnectiveIdentifierStart(char32_t ch);
    static bool isConnectiveIdentifierPart(char32_t ch);

    std::string_view getSymbol() const { return symbol_; }
    std::int32_t getPrecedence() const { return precedence_; }

private:
    std::string_view symbol_;
    std::int32_t precedence_;
};

class PropositionSymbol;
class ComplexSentence;

// What a sentence is depends on its connective: see Sentence::accept.
template<class R>
class PLVisitor {
public:
    virtual ~PLVisitor() = default;
    virtual R visitPropositionSymbol(const PropositionSymbol& sentence) = 0;
    virtual R visitUnarySentence(const ComplexSentence& sentence) = 0;
    virtual R visitBinarySentence(const ComplexSentence& sentence) = 0;
};

class Sentence {
public:
    Sentence() = default;
    explicit operator bool() const { return node_ != nullptr; }

    // The first sentence joined with the rest: A & (B & C). None gives "True" or "False", one gives itself.
    static Sentence newConjunction(std::span<const Sentence> conjuncts);
    static Sentence newDisjunction(std::span<const Sentence> disjuncts);

    const Connective* getConnective() const; // null for a symbol
    std::int32_t getNumberSimplerSentences() const;
    const Sentence& getSimplerSentence(std::int32_t offset) const; // 0 is the left one; absent for a symbol

    bool hasConnective(const Connective& connective) const { return getConnective() == &connective; }
    bool isNotSentence() const { return hasConnective(Connective::NOT); }
    bool isAndSentence() const { return hasConnective(Connective::AND); }
    bool isOrSentence() const { return hasConnective(Connective::OR); }
    bool isImplicationSentence() const { return hasConnective(Connective::IMPLICATION); }
    bool isBiconditionalSentence() const { return hasConnective(Connective::BICONDITIONAL); }
    bool isPropositionSymbol() const { return getConnective() == nullptr; }
    bool isUnarySentence() const { return isNotSentence(); }
    bool isBinarySentence() const { return !isPropositionSymbol() && !isUnarySentence(); }

    template<class R>
    R accept(PLVisitor<R>& plv) const;

    // By structure: A & B and B & A differ.
    friend bool operator==(const Sentence& a, const Sentence& b);
    std::size_t GetHashCode() const;
    // As the parser reads it, with the brackets that precedence needs. Neighbours of equal precedence get none:
    // (A => B) => C gives "A => B => C", which reads as A => (B => C).
    const std::string& ToString() const;

protected:
    struct Node;
    explicit Sentence(std::shared_ptr<const Node> node) : node_(std::move(node)) {}

private:
    friend class PropositionSymbol;
    friend class ComplexSentence;
    const Node& node() const; // a NullReferenceError when there is none
    void appendTo(std::string& text) const;
    static Sentence join(std::span<const Sentence> sentences, const Connective& connective, const Sentence& ofNone);

    std::shared_ptr<const Node> node_;
};

class AtomicSentence : public Sentence { // one without parts
public:
    AtomicSentence() = default;

protected:
    using Sentence::Sentence;
};

class PropositionSymbol : public AtomicSentence {
public:
    PropositionSymbol() = default;
    // The text begins with a letter. "True" and "False" in any case are the two constants.
    explicit PropositionSymbol(std::string_view symbol);
    static const PropositionSymbol& TRUE();
    static const PropositionSymbol& FALSE();

    const std::string& getSymbol() const;
    bool isAlwaysTrue() const { return getSymbol() == kTrue; }
    bool isAlwaysFalse() const { return getSymbol() == kFalse; }

    static bool isAlwaysTrueSymbol(std::string_view symbol);
    static bool isAlwaysFalseSymbol(std::string_view symbol);
    static bool isPropositionSymbol(std::string_view symbol);
    static bool isPropositionSymbolIdentifierStart(char32_t ch);
    static bool isPropositionSymbolIdentifierPart(char32_t ch);

private:
    friend class Sentence;
    using AtomicSentence::AtomicSentence;
    static constexpr std::string_view kTrue = "True";
    static constexpr std::string_view kFalse = "False";
};

class ComplexSentence : public Sentence {
public:
    // One sentence for NOT, two for the others.
    ComplexSentence(const Connective& connective, std::vector<Sentence> sentences);
    ComplexSentence(const Sentence& sentenceL, const Connective& binaryConnective, const Sentence& sentenceR)
        : ComplexSentence(binaryConnective, {sentenceL, sentenceR}) {}

private:
    friend class Sentence;
    using Sentence::Sentence;
};

template<class R>
R Sentence::accept(PLVisitor<R>& plv) const {
    if (isPropositionSymbol()) return plv.visitPropositionSymbol(PropositionSymbol(node_));
    const ComplexSentence sentence(node_);
    return isUnarySentence() ? plv.visitUnarySentence(sentence) : plv.visitBinarySentence(sentence);
}

} // namespace ZOLCore
