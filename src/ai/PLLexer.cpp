/*
 * Cuts text into tokens on request, one per call of nextToken. The base class keeps one decoded
 * character as look-ahead, and consume hands out its bytes and reads the next. The first character
 * after white space decides which kind of token is read.
 */
#include "ai/PLLexer.h"

#include "ai/Sentence.h"
#include "core/Strings.h"
#include "core/Utf.h"

using namespace QuenCore;

namespace ZOLCore {

// Mixes the same three fields that == compares, so equal tokens have equal hashes.
std::size_t Token::GetHashCode() const {
    return (static_cast<std::size_t>(type) * 37 + std::hash<std::string>()(text)) * 37 +
           static_cast<std::size_t>(startCharPositionInInput);
}

std::string Token::ToString() const {
    return "[ " + std::to_string(static_cast<std::int32_t>(type)) + " " + text + " " +
           std::to_string(startCharPositionInInput) + " ]";
}

void Lexer::setInput(std::string_view inputstring) {
    input_ = inputstring;
    restAt_ = 0;
    position_ = 0;
    // Fills the look-ahead, which would otherwise still belong to the old text.
    readNext();
}

void Lexer::readNext() {
    nextAt_ = restAt_;
    // Utf::next moves restAt_ behind the character. At the end restAt_ stays put, so the
    // look-ahead remains 0.
    next_ = nextAt_ < input_.size() ? Utf::next(input_, restAt_) : 0;
}

std::string Lexer::consume() {
    std::string character = input_.substr(nextAt_, restAt_ - nextAt_);
    // A character above 0xFFFF takes two UTF-16 units: U+1F600 at position 3 puts the next one at
    // 5. This must happen before readNext replaces next_.
    position_ += next_ > 0xFFFF ? 2 : 1;
    readNext();
    return character;
}

Token PLLexer::nextToken() {
    while (Strings::isWhiteSpace(lookAhead())) consume();
    const std::int32_t start = getCurrentPositionInInput();
    const char32_t next = lookAhead();
    switch (next) {
    case 0: return {LogicTokenTypes::EOI, "EOI", start};
    case '(': return {LogicTokenTypes::LPAREN, consume(), start};
    case ')': return {LogicTokenTypes::RPAREN, consume(), start};
    case '[': return {LogicTokenTypes::LSQRBRACKET, consume(), start};
    case ']': return {LogicTokenTypes::RSQRBRACKET, consume(), start};
    default: break;
    }
    if (Connective::isConnectiveIdentifierStart(next)) return connective();
    if (PropositionSymbol::isPropositionSymbolIdentifierStart(next)) return symbol();
    std::string character;
    Utf::append(character, next);
    throw LexerException("Lexing error on character " + character + " at position " + std::to_string(start), start);
}

// The shortest one counts: after "=>" the rest is read anew.
Token PLLexer::connective() {
    // "<=>" is read as "<", "<=", "<=>", where the first two are no connectives and so don't stop
    // the loop.
    const std::int32_t start = getCurrentPositionInInput();
    std::string text;
    while (Connective::isConnectiveIdentifierPart(lookAhead()) && !Connective::isConnective(text)) text += consume();
    if (Connective::isConnective(text)) return {LogicTokenTypes::CONNECTIVE, text, start};
    // The error names the place behind what was read: "=A" fails at 1, not at 0.
    const std::int32_t end = getCurrentPositionInInput();
    throw LexerException("Lexing error on connective " + text + " at position " + std::to_string(end), end);
}

Token PLLexer::symbol() {
    const std::int32_t start = getCurrentPositionInInput();
    std::string text;
    while (PropositionSymbol::isPropositionSymbolIdentifierPart(lookAhead())) text += consume();
    // The whole word is compared, and any spelling of it yields the same token text.
    if (PropositionSymbol::isAlwaysTrueSymbol(text)) return {LogicTokenTypes::TRUE, "True", start};
    if (PropositionSymbol::isAlwaysFalseSymbol(text)) return {LogicTokenTypes::FALSE, "False", start};
    return {LogicTokenTypes::SYMBOL, text, start};
}

} // namespace ZOLCore
