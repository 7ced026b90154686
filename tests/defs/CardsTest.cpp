/*
 * Checks how card, deck and battle item definitions are built from parsed JSON. A helper lays the
 * properties under test over a minimal card, so a case states just what differs, while decks and
 * items are read through setFromJSONObject and then looked up by id. Refused input is expected to
 * throw, and each such case gets an object of its own.
 */
#include "defs/BattleItemDefs.h"
#include "defs/CardDef.h"
#include "defs/CardDefs.h"
#include "tests/defs/Samples.h"

#include <gmock/gmock.h>

using namespace ZOLCore;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// The troops and counts in the base text let a card parse even with "{}" as props. Props can also
// override them, which is how the null troops case below is made.
std::unique_ptr<CardDef> card(const char* props) {
    const ObjectRef all = with(object(R"({"troops": ["tank", "rat"], "tcnt": [1, 2]})"), props);
    auto made = std::make_unique<CardDef>();
    made->parseDef(UnitClassIdentifier("tankcard", 1, 2, 3), *all, UnitClass());
    return made;
}

} // namespace

TEST(CardDef, HasDefaults) {
    const auto plain = card("{}");
    EXPECT_EQ(plain->infoFields.size(), 6u);
    EXPECT_EQ(plain->ui3dviewFOV, 60);
    EXPECT_TRUE(plain->classifyType.isNull());
    EXPECT_EQ(plain->getSpawnUnitId().ToString(), "tank_2_1_3");
    const auto full = card(R"({"infoFields": [], "deployCost": 3.5, "reactivateCardID": "x",
        "classifyTypeD": {"a": "A", "b": "B", "c": "C"}})");
    EXPECT_THAT(full->infoFields, IsEmpty());
    // A cost ending in one half goes to the even neighbour: 3.5 becomes 4, while 2.5 further down
    // becomes 2.
    EXPECT_EQ(full->cost, Fix64(4));
    // The card id alone doesn't make a reactivation parent; the later case that also gives one
    // charge does.
    EXPECT_FALSE(full->isReactivateParent);
    EXPECT_EQ(full->classifyType, "A:B:C");
    // An empty part keeps its place before the colon, but the absent "c" adds no trailing colon.
    EXPECT_EQ(card(R"({"classifyTypeD": {"a": "", "b": "B"}})")->classifyType, ":B");
    EXPECT_TRUE(card(R"({"reactivateCardID": "x", "reactivateCharges": 1})")->isReactivateParent);
    EXPECT_EQ(card(R"({"deployCost": 2.5})")->cost, Fix64(2));
    for (const char* broken : {R"({"troops": null})", R"({"classifyTypeD": {"a": 5}})"}) {
        EXPECT_ANY_THROW(card(broken)) << broken;
    }
}

TEST(CardDefs, ReadsDecks) {
    CardDefs defs;
    defs.setFromJSONObject(*object(R"({"cardscommon": {"values": {"maxDeckSize": 8, "cardDropDebtCost": 2.5}},
        "carddecks": {"b": {"card": ["tank_2_7", "rat"]}, "a": {"card": []}}})"));
    EXPECT_EQ(defs.maxDeckSize, 8);
    EXPECT_EQ(defs.cardDropDebtCost, Fix64(2));
    // The list is ordered by id, not as written: "b" comes first in the data.
    EXPECT_EQ(defs.cardDeckDefsList[0]->id, "a");
    EXPECT_THAT(defs.getCardDeckDef("b")->cardsList,
                ElementsAre(UnitClassIdentifier("tank"), UnitClassIdentifier("rat")));
    EXPECT_FALSE(defs.getCardDeckDef({}));
    for (const char* broken : {"{}", R"({"cardscommon": {"values": {}}, "carddecks": {"a": {}}})"}) {
        EXPECT_ANY_THROW(CardDefs().setFromJSONObject(*object(broken))) << broken;
    }
}

TEST(CardDefs, StoresDecks) {
    const std::vector<UnitClassIdentifier> deck = {
        UnitClassIdentifier("ab", 1, 3),
        UnitClassIdentifier("cd", 0, 1, 2,
                            std::make_shared<UnitClassIdentifier::Components>(
                                std::initializer_list<std::pair<std::string, std::int32_t>>{{"k", 2}}))};
    // Name and numbers are joined without separators, and a number not given counts as 0: "ab", 1,
    // 3, 0, then "cd", 0, 1, 2 and the component "k2".
    EXPECT_EQ(CardDefs::buildVerifyHashData(deck), "ab130cd012k2");
    EXPECT_EQ(CardDefs::decodeDeckCardIds(CardDefs::encodeDeckCardIds(deck).get()), deck);
    EXPECT_THAT(CardDefs::decodeDeckCardIds(nullptr), IsEmpty());
    // A missing array means an empty deck, but a null entry inside an array is an error.
    EXPECT_ANY_THROW(CardDefs::decodeDeckCardIds(ASArray::make({Value()}).get()));
}

TEST(BattleItemDefs, AreSorted) {
    BattleItemDefs defs;
    defs.setFromJSONObject(*object(R"({"items": {"b": {"type": "scrap", "lifeTime": 2.5}, "a": {"type": "Scrap"}}})"));
    EXPECT_EQ(defs.itemDefsList[0], defs.getItemDef("a"));
    // Type names are case-sensitive. An unknown one such as "Scrap" still yields an item, marked
    // Invalid, whereas an item with no type at all throws.
    EXPECT_EQ(defs.getItemDef("a")->_type, BattleItemDef::IType::Invalid);
    EXPECT_EQ(defs.getItemDef("b")->_type, BattleItemDef::IType::Scrap);
    EXPECT_EQ(defs.getItemDef("b")->_lifeTime, Fix64(2.5));
    EXPECT_FALSE(defs.getItemDef("c"));
    for (const char* broken : {"{}", R"({"items": {"a": {}}})", R"({"items": {"a": 5}})"}) {
        EXPECT_ANY_THROW(BattleItemDefs().setFromJSONObject(*object(broken))) << broken;
    }
}
