// Cuts the text of a logic sentence into tokens: symbols (letters only), the connectives ~ & | => <=>, brackets, and
// the words true and false in any case. Positions count UTF-16 units from 0.
#pragma once

#include "core/Errors.h"

#include <cstdint>
#include <string>
#include <string_view>

namespace ZOLCore {

// The propositional lexer makes only some of these; the others are for richer logics.
enum class LogicTokenTypes : std::int32_t {
    SYMBOL = 1,
    LPAREN,
    RPAREN,
    LSQRBRACKET,
    RSQRBRACKET,
    COMMA,
    CONNECTIVE,
    QUANTIFIER,
    PREDICATE,
    FUNCTION,
    VARIABLE,
    CONSTANT,
    TRUE,
    FALSE,
    EQUALS,
    WHITESPACE = 1000,
    EOI = 9999, // the end of the text
};

struct Token {
    LogicTokenTypes type = LogicTokenTypes::EOI;
    std::string text;
    std::int32_t startCharPositionInInput = 0;

    friend bool operator==(const Token&, const Token&) = default;
    std::size_t GetHashCode() const;
    std::string ToString() const; // "[ 1 P 0 ]"
};

class LexerException : public QuenCore::Error {
public:
    LexerException(const std::string& message, std::int32_t cPositionInInput)
        : Error(message), position_(cPositionInInput) {}
    const char* className() const noexcept override { return "LexerException"; }
    std::int32_t getCurrentPositionInInputExceptionThrown() const { return position_; }

private:
    std::int32_t position_;
};

// Reads a text character by character.
class Lexer {
public:
    virtual ~Lexer() = default;
    void setInput(std::string_view inputstring); // starts over with a new text
    virtual Token nextToken() = 0;
    std::int32_t getCurrentPositionInInput() const { return position_; }

protected:
    char32_t lookAhead() const { return next_; } // 0 at the end
    std::string consume();                       // gives the character

private:
    void readNext();

    std::string input_;
    std::size_t nextAt_ = 0; // the byte where the next character begins,
    std::size_t restAt_ = 0; // and the one behind it
    char32_t next_ = 0;
    std::int32_t position_ = 0;
};

class PLLexer : public Lexer {
public:
    PLLexer() = default;
    explicit PLLexer(std::string_view inputstring) { setInput(inputstring); }

    // At the end of the text, as often as it is asked: EOI. A LexerException where the text can't be cut.
    Token nextToken() override;

private:
    Token connective();
    Token symbol();
};

} // namespace ZOLCore
