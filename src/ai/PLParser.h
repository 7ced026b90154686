// Reads logic sentences: "A & ~B => C". ~ binds most tightly, then &, |, => and <=>; all of them group to the right.
// Round and square brackets do the same, as long as each pair matches.
#pragma once

#include "ai/PLLexer.h"
#include "ai/Sentence.h"

#include <exception>
#include <vector>

namespace ZOLCore {

class ParserException : public QuenCore::Error {
public:
    ParserException(const std::string& message, std::vector<Token> pTokens)
        : Error(message), problematicTokens_(std::move(pTokens)) {}
    const char* className() const noexcept override { return "ParserException"; }
    const std::vector<Token>& getProblematicTokens() const { return problematicTokens_; }

private:
    std::vector<Token> problematicTokens_;
};

// Reads the tokens of a lexer with one token of look-ahead. S is the result.
template<class S>
class Parser {
public:
    virtual ~Parser() = default;
    virtual Lexer& getLexer() = 0;
    // A ParserException when the text isn't one S. Where the lexer failed, that error is nested in it.
    S parse(std::string_view input) {
        try {
            getLexer().setInput(input);
            consume();
            return parse();
        } catch (const LexerException& error) {
            std::throw_with_nested(ParserException("Lexer Exception thrown during parsing at position " +
                                                       std::to_string(error.getCurrentPositionInInputExceptionThrown()),
                                                   {}));
        }
    }

protected:
    virtual S parse() = 0;

    const Token& lookAhead() const { return next_; }
    void consume() { next_ = getLexer().nextToken(); }
    void match(std::string_view toMatchSymbol) {
        if (next_.text != toMatchSymbol)
            throw ParserException("Parser: Syntax error detected at match. Expected " + std::string(toMatchSymbol) +
                                      " but got " + next_.text,
                                  {next_});
        consume();
    }

private:
    Token next_;
};

class PLParser : public Parser<Sentence> {
public:
    using Parser::parse;
    Lexer& getLexer() override { return lexer_; }

private:
    // A sentence or a connective. Neither is in a place that has become part of another sentence.
    struct ParseNode {
        Sentence sentence;
        const Connective* connective = nullptr;
        Token token; // for a sentence with a connective, that of the connective
    };
    using Nodes = std::vector<ParseNode>;

    Sentence parse() override { return parseSentence(0).sentence; }
    ParseNode parseSentence(std::int32_t level);
    Nodes parseLevel(std::int32_t level);
    ParseNode parseBracketedSentence(std::int32_t level);
    static Nodes groupSimplerSentencesByConnective(const Connective& connectiveToConstruct, Nodes parseNodes);

    PLLexer lexer_;
};

} // namespace ZOLCore
