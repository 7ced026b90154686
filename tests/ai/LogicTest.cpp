/*
 * Checks the propositional logic from text to proof: the lexer and parser, the building and
 * printing of sentences, their normal forms and clauses, and at last the knowledge bases and
 * models that use them. Most tests run a table of inputs through one call and compare the printed
 * result, so the exact spacing, brackets and wording of messages are part of what is fixed here.
 * The helpers parse a text, print its tokens or catch the message of an error. Later tests build
 * their sentences with the parser, so a fault there shows up in many of them.
 */
#include "ai/KnowledgeBase.h"
#include "ai/NormalForms.h"

#include "core/Errors.h"

#include <gtest/gtest.h>

using namespace ZOLCore;
using QuenCore::ArgumentError;

namespace {

const PropositionSymbol A("A"), B("B"), C("C");

Sentence parsed(std::string_view text) { return PLParser().parse(text); }

// What the call's error says, or "".
template<class Error, class Call>
std::string messageOf(const Call& call) {
    // An error of another class isn't caught and fails the test, so each use checks the class
    // along with the message.
    try {
        call();
    } catch (const Error& error) {
        return error.what();
    }
    return "";
}

// "SYMBOL P at 2" is "1 P 2"; the tokens are joined by ", ".
std::string tokensOf(std::string_view text) {
    PLLexer lexer(text);
    std::string all;
    // The loop ends at the token for the end of input. A LexerException passes through to the
    // caller, on which the test of bad input relies.
    for (Token token;;) {
        token = lexer.nextToken();
        if (token.type == LogicTokenTypes::EOI) return all + "end " + std::to_string(token.startCharPositionInInput);
        all += std::to_string(static_cast<int>(token.type)) + " " + token.text + " " +
               std::to_string(token.startCharPositionInInput) + ", ";
    }
}

} // namespace

TEST(PLLexer, CutsTokens) {
    // Positions count characters, not bytes: "É" takes two bytes in UTF-8 but moves the bracket
    // behind it just from 4 to 5. Constants come out as "True" and "False" however they are
    // written, yet the end is reckoned from the input: FALSE begins at 7 and the end is 12. The
    // text with a zero character needs its length given, as a literal alone would be cut there;
    // the lexer takes that character for the end.
    const struct {
        std::string_view text, tokens;
    } cases[] = {
        {"", "end 0"},
        {"  P", "1 P 2, end 3"},
        {"~P", "7 ~ 0, 1 P 1, end 2"},
        {"A <=> B", "1 A 0, 7 <=> 2, 1 B 6, end 7"},
        {"true & FALSE", "13 True 0, 7 & 5, 14 False 7, end 12"},
        {"[A](É)", "4 [ 0, 1 A 1, 5 ] 2, 2 ( 3, 1 É 4, 3 ) 5, end 6"},
        {std::string_view("A\0B", 3), "1 A 0, end 1"},
    };
    for (const auto& [text, tokens] : cases) EXPECT_EQ(tokensOf(text), tokens) << text;
    EXPECT_EQ(PLLexer("P").nextToken().ToString(), "[ 1 P 0 ]");
}

TEST(PLLexer, NamesWhatCannotBeCut) {
    // A single bad character is named at its own position, an unfinished connective at the
    // position behind it: "<=" begins at 2 and is reported at 4. In "=>>" the first two characters
    // make a connective, so the fault is the third.
    const struct {
        std::string_view text, message;
        std::int32_t position;
    } cases[] = {
        {"P1", "Lexing error on character 1 at position 1", 1},
        {"A <= B", "Lexing error on connective <= at position 4", 4},
        {"=>>", "Lexing error on character > at position 2", 2},
        {"A 😀", "Lexing error on character 😀 at position 2", 2},
    };
    for (const auto& [text, message, position] : cases) {
        try {
            tokensOf(text);
            ADD_FAILURE() << text;
        } catch (const LexerException& error) {
            EXPECT_EQ(error.what(), message);
            EXPECT_EQ(error.getCurrentPositionInInputExceptionThrown(), position);
        }
    }
}

TEST(PropositionSymbol, KnowsTheConstants) {
    // The constants are known in any mix of upper and lower case, but as whole words: "Truth"
    // below is an ordinary symbol.
    for (const auto text : {"true", "TRUE", "True"}) EXPECT_EQ(PropositionSymbol(text), PropositionSymbol::TRUE());
    EXPECT_TRUE(PropositionSymbol("fALSE").isAlwaysFalse());
    EXPECT_FALSE(PropositionSymbol("Truth").isAlwaysTrue());
    // A symbol made directly may hold digits after its first letter, whereas the lexer refuses
    // "P1".
    EXPECT_EQ(PropositionSymbol("A1").getSymbol(), "A1");
    EXPECT_FALSE(A.getSimplerSentence(0));
    for (const std::string text : {"1A", "_A", ""})
        EXPECT_EQ(messageOf<ArgumentError>([&] { PropositionSymbol symbol(text); }),
                  "Not a legal proposition symbol: " + text);
}

TEST(Sentence, ChecksItsParts) {
    // A negation takes exactly one part and the other connectives two; three are refused for "&"
    // too, despite the "only" in the message.
    EXPECT_EQ(messageOf<ArgumentError>([] {
                  ComplexSentence(Connective::NOT, {A, B});
              }),
              "A not (~) complex sentence only take 1 simpler sentence not 2");
    EXPECT_EQ(messageOf<ArgumentError>([] {
                  ComplexSentence(Connective::AND, {A, B, C});
              }),
              "Connective is binary (&) but only 3 simpler sentences provided");
    EXPECT_EQ(messageOf<ArgumentError>([] { Connective::get("=="); }), "Not a valid symbol for a connective: ==");
    // An empty Sentence as a part is an error of its own class, not an ArgumentError.
    EXPECT_THROW(ComplexSentence(A, Connective::AND, Sentence()), QuenCore::NullReferenceError);
}

TEST(Sentence, JoinsLists) {
    const std::vector<Sentence> all{A, B, C};
    const Sentence conjunction = Sentence::newConjunction(all);
    EXPECT_EQ(conjunction.ToString(), "A & B & C");
    // Lists are nested to the right, A & (B & C), which the printed form doesn't show.
    EXPECT_EQ(conjunction.getSimplerSentence(1), parsed("B & C"));
    EXPECT_EQ(Sentence::newDisjunction(all), parsed("A | (B | C)"));
    // Nothing joined gives the neutral element: True for "and", False for "or".
    EXPECT_EQ(Sentence::newConjunction({}), PropositionSymbol::TRUE());
    EXPECT_EQ(Sentence::newDisjunction({}), PropositionSymbol::FALSE());
}

// Each is written as it is printed.
TEST(PLParser, PrintsBackWhatItReads) {
    // Holds just for texts with no bracket to spare, as printing leaves out those that precedence
    // makes needless.
    for (const std::string text : {"A", "~~A", "~(A & B)", "(A | B) & C", "A => (B <=> C)", "(A <=> B) & C",
                                   "A | B & C", "A & B | C", "A <=> B => C", "True & False"}) {
        const Sentence sentence = parsed(text);
        EXPECT_EQ(sentence.ToString(), text);
        // Parsed anew, so that hash and equality are seen to rest on the structure and not on a
        // shared object.
        EXPECT_EQ(parsed(text).GetHashCode(), sentence.GetHashCode());
        EXPECT_EQ(parsed(text), sentence);
    }
    // Equality is of form, not of meaning: the order of the parts counts.
    EXPECT_NE(parsed("A & B"), parsed("B & A"));
}

TEST(PLParser, GroupsByPrecedenceAndToTheRight) {
    // From the tightest: ~, &, |, =>, <=>. Equal connectives group to the right. Square brackets
    // work like round ones. A closing bracket without an opening one ends the reading, so what
    // follows isn't even cut into tokens: "A ) $" is A, though "$" is no legal character.
    const struct {
        std::string_view text, same;
    } cases[] = {
        {"A & B | C", "(A & B) | C"},
        {"A | B & C", "A | (B & C)"},
        {"A <=> B => C", "A <=> (B => C)"},
        {"A & B & C", "A & (B & C)"},
        {"A => B => C", "A => (B => C)"},
        {"~A & ~~B", "(~A) & (~(~B))"},
        {"[A | B] & C", "(A | B) & C"},
        {"true&FALSE", "True & False"},
        {"A ) B", "A"},
        {"A ) $", "A"},
    };
    for (const auto& [text, same] : cases) EXPECT_EQ(parsed(text), parsed(same)) << text;
    EXPECT_NE(parsed("A & B & C"), parsed("(A & B) & C"));
}

TEST(PLParser, NamesTheTokensAtFault) {
    // The third column joins the texts of the tokens that the error carries. "((A)" is reported at
    // level 1 because one of its two brackets has been closed. In "A & | B" the blame falls on "|"
    // at 4, not on "&". A lexer's error arrives as a ParserException without tokens.
    const struct {
        std::string text, message, tokens;
    } cases[] = {
        {"", "Unable to correctly parse sentence: []", ""},
        {"()", "Unable to correctly parse sentence: []", ""},
        {"A B", "Unable to correctly parse sentence: [A at 0, B at 2]", "AB"},
        {"A &", "Binary connective argurments are not sentences at input position 2", "&"},
        {"& A", "Binary connective argurments are not sentences at input position 0", "&"},
        {"A & | B", "Binary connective argurments are not sentences at input position 4", "|"},
        {"A ~", "Unary connective argurment is not a sentence at input position 2", "~"},
        {"(A", "Parser Error: end of input not expected at level 1", "EOI"},
        {"((A)", "Parser Error: end of input not expected at level 1", "EOI"},
        {"(A]", "Parser: Syntax error detected at match. Expected ) but got ]", "]"},
        {"A $", "Lexer Exception thrown during parsing at position 2", ""},
    };
    // One parser for all cases, so that anything left over from a failure would spoil the next
    // one.
    PLParser parser;
    for (const auto& [text, message, tokens] : cases) {
        try {
            parser.parse(text);
            ADD_FAILURE() << text;
        } catch (const ParserException& error) {
            EXPECT_EQ(error.what(), message);
            std::string texts;
            for (const Token& token : error.getProblematicTokens()) texts += token.text;
            EXPECT_EQ(texts, tokens) << text;
        }
    }
    EXPECT_EQ(parser.parse("A"), A) << "it serves again after a failure";
}

TEST(PLParser, RefusesEndlessNesting) {
    // Nesting this deep has to end in an error that can be caught, not in an exhausted stack.
    EXPECT_THROW(parsed(std::string(1000000, '(')), QuenCore::Error);
    std::string chain = "A";
    for (int i = 0; i < 100000; i++) chain += "&A";
    EXPECT_THROW(parsed(chain), QuenCore::Error);
    // Leaves one "A" and 10000 times "&A", which is 1 + 2 * 10000 characters. That is still
    // accepted and gives 10001 clauses. Printed with spaces around each "&" it has 10001 + 3 *
    // 10000 = 40001 characters.
    chain.resize(20001);
    EXPECT_EQ(ConvertToConjunctionOfClauses::convert(parsed(chain)).getNumberOfClauses(), 10001);
    EXPECT_EQ(parsed(chain).ToString().size(), 40001);
}

TEST(Clause, Kinds) {
    // The second A is dropped as a duplicate, and False as it adds nothing to a disjunction. What
    // is left has one positive literal and a negative one, hence definite, an implication and
    // Horn, but neither a unit nor a goal.
    const Clause rule({Literal(A), Literal(A), Literal(B, false), Literal(PropositionSymbol::FALSE())});
    EXPECT_EQ(rule.ToString(), "{A, ~B}");
    EXPECT_TRUE(rule.isDefiniteClause() && rule.isImplicationDefiniteClause() && rule.isHornClause());
    EXPECT_FALSE(rule.isUnitClause() || rule.isGoalClause() || rule.isTautology());

    EXPECT_TRUE(Clause({Literal(A), Literal(A, false)}).isTautology());
    EXPECT_TRUE(Clause({Literal(PropositionSymbol::TRUE())}).isTautology());
    // Not True can't hold, so no literal is left, and an empty clause is false.
    EXPECT_TRUE(Clause({Literal(PropositionSymbol::TRUE(), false)}).isFalse());

    const Clause same({Literal(A), Literal(B, false)});
    // Two clauses with equal literals are still different ones. The set below therefore keeps
    // both, but takes the repeated one once.
    EXPECT_NE(rule, same);
    EXPECT_EQ(ConjunctionOfClauses(OrderedSet<Clause>({rule, same, rule})).ToString(), "{{A, ~B},{A, ~B}}");
}

TEST(NormalForms, Steps) {
    EXPECT_EQ(BiconditionalElimination::eliminate(parsed("A <=> B")).ToString(), "(A => B) & (B => A)");
    EXPECT_EQ(ImplicationElimination::eliminate(parsed("A => B")).ToString(), "~A | B");
    EXPECT_EQ(MoveNotInwards::moveNotsInward(parsed("~(A & ~B)")).ToString(), "~A | B");
    EXPECT_EQ(MoveNotInwards::moveNotsInward(parsed("~~~A")).ToString(), "~A");
    // Without a negation above it an implication passes untouched; the next check shows that a
    // negated one is refused.
    EXPECT_EQ(MoveNotInwards::moveNotsInward(parsed("A => B")).ToString(), "A => B");
    EXPECT_EQ(messageOf<ArgumentError>([] { MoveNotInwards::moveNotsInward(parsed("~(A => B)")); }),
              "Biconditionals and Implications should not exist in input: ~(A => B)");
    // First (~A | B) & (~B | A) under the negation, then each part is turned round: A & ~B and B &
    // ~A, joined by "or".
    EXPECT_EQ(ConvertToNNF::convert(parsed("~(A <=> B)")).ToString(), "A & ~B | B & ~A");
    EXPECT_EQ(ConvertToDNF::convert(parsed("A & (B | C)")).ToString(), "A & B | A & C");
}

TEST(NormalForms, Conjunctive) {
    // In "A & B | C & D" the right side is split first, into A & B | C and A & B | D, and then the
    // left, hence the order of the four. "A & A" keeps two clauses, as clauses with equal literals
    // differ, while in "A | A" the repeated literal falls away within one clause. A tautology is
    // kept.
    const struct {
        std::string_view text, cnf, clauses;
    } cases[] = {
        {"A | B & C", "(A | B) & (A | C)", "{{A, B},{A, C}}"},
        {"A & B | C", "(A | C) & (B | C)", "{{A, C},{B, C}}"},
        {"A & B | C & D", "(A | C) & (B | C) & (A | D) & (B | D)", "{{A, C},{B, C},{A, D},{B, D}}"},
        {"A <=> B", "(~A | B) & (~B | A)", "{{~A, B},{~B, A}}"},
        {"A & A", "A & A", "{{A},{A}}"},
        {"A | A", "A | A", "{{A}}"},
        {"True", "True", "{{True}}"},
        {"False", "False", "{{}}"},
        {"A | ~A", "A | ~A", "{{A, ~A}}"},
    };
    for (const auto& [text, cnf, clauses] : cases) {
        EXPECT_EQ(ConvertToCNF::convert(parsed(text)).ToString(), cnf);
        EXPECT_EQ(ConvertToConjunctionOfClauses::convert(parsed(text)).ToString(), clauses);
    }
    // The flat print hides how the four are nested; this shows that they form two pairs.
    EXPECT_EQ(ConvertToCNF::convert(parsed("A & B | C & D")).getSimplerSentence(0).ToString(), "(A | C) & (B | C)");
}

TEST(NormalForms, CollectorsWantThem) {
    const auto collect = [](std::string_view text) {
        const Sentence sentence = parsed(text);
        ClauseCollector::getClausesFrom({&sentence, 1});
    };
    // The message names the part that doesn't fit, not the whole sentence: a conjunction below a
    // disjunction.
    EXPECT_EQ(messageOf<ArgumentError>([&] { collect("A | B & C"); }), "Sentence is not in CNF: B & C");
    EXPECT_EQ(messageOf<ArgumentError>([&] { collect("A => B"); }), "Sentence is not in CNF: A => B");
    EXPECT_EQ(messageOf<QuenCore::Error>([&] { collect("~(A & B)"); }), "Sentence is not in CNF: ~(A & B)");

    const std::vector<Sentence> sentences{parsed("B & True"), parsed("A | ~C & B")};
    // In the order in which they first appear, and without the constant True.
    EXPECT_EQ(SymbolCollector::getSymbolsFrom(sentences).elements(), (std::vector{B, A, C}));
}

TEST(KnowledgeBase, KeepsWhatItIsTold) {
    KnowledgeBase kb;
    EXPECT_EQ(kb.ToString(), "");
    EXPECT_EQ(kb.asSentence(), PropositionSymbol::TRUE());
    // The last one differs from the second just in its spaces, which parsing removes, so three
    // sentences remain.
    kb.tellAll({"A", "B | C", "D", "B|C"});
    EXPECT_EQ(kb.size(), 3);
    EXPECT_EQ(kb.ToString(), "A & (B | C) & D");
    EXPECT_EQ(kb.getSymbols().elements(), (std::vector{A, B, C, PropositionSymbol("D")}));
    // A text that can't be parsed must leave the base as it was, which the size below confirms.
    EXPECT_THROW(kb.tell("A &"), ParserException);
    EXPECT_EQ(kb.size(), 3);

    KnowledgeBase rules;
    rules.tellAll({"A => B", "C"});
    EXPECT_EQ(ConjunctionOfClauses(rules.asCNF()).ToString(), "{{~A, B},{C}}");
}

TEST(KnowledgeBase, EntailsByTruthTable) {
    // A base that is told nothing proves tautologies alone. From a contradiction everything
    // follows, even B, of which nothing was said: no row of the table makes the base true. Then A
    // | B leaves A open, since B alone would satisfy it.
    const struct {
        std::vector<std::string> told;
        std::string_view query;
        bool follows;
    } cases[] = {
        {{}, "A | ~A", true},           {{}, "A", false},
        {{"A", "A => B"}, "B", true},   {{"A", "A => B"}, "A & B", true},
        {{"A", "A => B"}, "~B", false}, {{"A", "~A"}, "B", true},
        {{"A | B"}, "A", false},
    };
    for (const auto& [told, query, follows] : cases) {
        KnowledgeBase kb;
        kb.tellAll(told);
        EXPECT_EQ(kb.askWithTTEntails(query), follows) << kb.ToString() << " |- " << query;
    }
}

TEST(KnowledgeBase, EntailsByForwardChaining) {
    KnowledgeBase kb;
    // A and B give C, and C gives D, so the proof has to go through two rules. E is never told, so
    // the rule for F doesn't fire.
    kb.tellAll({"A", "B", "A & B => C", "C => D", "E => F", "True"});
    for (const auto symbol : {"A", "C", "D"}) EXPECT_TRUE(PLFCEntails::plfcEntails(kb, PropositionSymbol(symbol)));
    for (const auto symbol : {"E", "F"}) EXPECT_FALSE(PLFCEntails::plfcEntails(kb, PropositionSymbol(symbol)));
    // Two positive literals make a clause that isn't definite. The base is then refused as a
    // whole, even for A, which it was told outright.
    kb.tell("A | E");
    EXPECT_EQ(messageOf<ArgumentError>([&] { PLFCEntails::plfcEntails(kb, A); }),
              "Knowledge Base contains non-definite clauses:{A, E}");
}

TEST(Model, Evaluates) {
    Model model;
    model.unionInPlace(A, true).unionInPlace(B, false);
    for (const auto text : {"B => A", "A | B", "~B", "True"}) EXPECT_TRUE(model.isTrue(parsed(text))) << text;
    for (const auto text : {"A => B", "A <=> B", "A & B", "False"}) EXPECT_FALSE(model.isTrue(parsed(text))) << text;
    // A is true and would settle it, but C has no value, and an unknown symbol is an error all the
    // same.
    EXPECT_THROW(model.isTrue(parsed("A | C")), QuenCore::KeyNotFoundError);

    // With A true and B false both literals of the first clause are false, and one such clause
    // spoils a whole set. A set without clauses is satisfied.
    const Clause wrong({Literal(B), Literal(A, false)});
    const Clause right({Literal(B, false)});
    EXPECT_FALSE(model.determineValue(wrong));
    EXPECT_TRUE(model.determineValue(right));
    EXPECT_FALSE(model.satisfies(OrderedSet<Clause>({right, wrong})));
    EXPECT_TRUE(model.satisfies({}));

    // Gives a changed copy; the next line sees that the model itself still has A as true.
    EXPECT_EQ(model.flip(A).ToString(), "{A: false, B: false}");
    EXPECT_TRUE(model.getValue(A));
    // In place a symbol that has a value can't be given another; union_ does it and returns the
    // result.
    EXPECT_THROW(model.unionInPlace(A, false), ArgumentError);
    EXPECT_FALSE(model.union_(A, false).getValue(A));
    // Works on the model itself, unlike flip, so B alone is left below.
    EXPECT_TRUE(model.remove(A));
    EXPECT_EQ(model.getAssignedSymbols().elements(), std::vector{B});
}
