/*
 * Parses in two stages for each bracket level. First the level is read into a flat list of
 * sentences and connectives, where a bracket is parsed by recursion and enters as one finished
 * sentence. Then the list is reduced, one connective at a time, until a single sentence should
 * remain. The look-ahead must hold the first token before this starts.
 */
#include "ai/PLParser.h"

#include "core/Nesting.h"

namespace ZOLCore {

PLParser::ParseNode PLParser::parseSentence(std::int32_t level) {
    const QuenCore::Nesting nesting;
    Nodes nodes = parseLevel(level);
    // The order is the precedence, tightest first: in A | B & C the & is grouped before the |
    // looks for its operands.
    for (const Connective* connective :
         {&Connective::NOT, &Connective::AND, &Connective::OR, &Connective::IMPLICATION, &Connective::BICONDITIONAL})
        nodes = groupSimplerSentencesByConnective(*connective, std::move(nodes));
    // More or fewer than one node is an error. "A B" has no connective to join it and is reported
    // as "A at 0, B at 2"; an empty pair of brackets leaves no node.
    if (nodes.size() == 1 && nodes[0].sentence) return nodes[0];

    std::string text;
    std::vector<Token> tokens;
    for (const ParseNode& node : nodes) {
        text += text.empty() ? "" : ", ";
        text += node.sentence ? node.sentence.ToString() : std::string(node.connective->getSymbol());
        text += " at " + std::to_string(node.token.startCharPositionInInput);
        tokens.push_back(node.token);
    }
    throw ParserException("Unable to correctly parse sentence: [" + text + "]", std::move(tokens));
}

// What stands between two brackets or up to the end. A closing bracket is left to the caller; without an opening one it
// ends the text.
PLParser::Nodes PLParser::parseLevel(std::int32_t level) {
    Nodes nodes;
    while (true) {
        const Token token = lookAhead();
        switch (token.type) {
        // get returns the one shared object for the symbol, so connectives can be compared by
        // address later.
        case LogicTokenTypes::CONNECTIVE: nodes.push_back({{}, &Connective::get(token.text), token}); break;
        case LogicTokenTypes::SYMBOL:
        case LogicTokenTypes::TRUE:
        case LogicTokenTypes::FALSE: nodes.push_back({PropositionSymbol(token.text), nullptr, token}); break;
        // The closing bracket is already consumed there, so `continue` skips the consume below,
        // which would lose the token after it.
        case LogicTokenTypes::LPAREN:
        case LogicTokenTypes::LSQRBRACKET: nodes.push_back(parseBracketedSentence(level)); continue;
        default:
            if (level > 0 && token.type == LogicTokenTypes::EOI)
                throw ParserException("Parser Error: end of input not expected at level " + std::to_string(level),
                                      {token});
            return nodes;
        }
        consume();
    }
}

PLParser::ParseNode PLParser::parseBracketedSentence(std::int32_t level) {
    // Must be noted before consume replaces the look-ahead; it decides which closing bracket has
    // to match.
    const bool round = lookAhead().type == LogicTokenTypes::LPAREN;
    consume();
    ParseNode node = parseSentence(level + 1);
    match(round ? ")" : "]");
    return node;
}

// From right to left, so that what was just built becomes the right part of the connective before it. Connectives
// whose turn hasn't come are checked too: the error names the last one at fault.
PLParser::Nodes PLParser::groupSimplerSentencesByConnective(const Connective& connectiveToConstruct, Nodes parseNodes) {
    // False beyond the end of the list and for places already emptied.
    const auto isSentence = [&](std::size_t at) { return at < parseNodes.size() && parseNodes[at].sentence; };
    const auto fail = [](const std::string& what, const Token& token) {
        throw ParserException(what + " at input position " + std::to_string(token.startCharPositionInInput), {token});
    };
    // In A => B => C the second arrow is built first, into the place of B. The first arrow then
    // finds B => C as its right part, giving A => (B => C).
    for (std::size_t at = parseNodes.size(); at-- > 0;) {
        // A copy, since the places in the list are overwritten below.
        const auto [sentence, connective, token] = parseNodes[at];
        if (!connective) continue;
        if (connective == &Connective::NOT) {
            if (!isSentence(at + 1)) fail("Unary connective argurment is not a sentence", token);
            if (connective != &connectiveToConstruct) continue;
            parseNodes[at] = {ComplexSentence(*connective, {parseNodes[at + 1].sentence}), nullptr, token};
        } else {
            if (at == 0 || !isSentence(at - 1) || !isSentence(at + 1))
                fail("Binary connective argurments are not sentences", token);
            if (connective != &connectiveToConstruct) continue;
            // The result takes the left operand's place, right next to the connective before it,
            // which will need it as an operand.
            parseNodes[at - 1] = {
                ComplexSentence(parseNodes[at - 1].sentence, *connective, parseNodes[at + 1].sentence), nullptr, token};
            parseNodes[at] = {};
        }
        parseNodes[at + 1] = {};
    }
    // Closing the gaps puts operands next to their connectives again for the following pass.
    std::erase_if(parseNodes, [](const ParseNode& node) { return !node.sentence && !node.connective; });
    return parseNodes;
}

} // namespace ZOLCore
