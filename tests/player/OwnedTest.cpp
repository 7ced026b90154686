// Cards, items and gear: bought, improved, used, worn and sold, at random and by the rules.
#include "core/Chance.h"
#include "core/Digest.h"
#include "defs/RewardContext.h"
#include "player/CardStatManager.h"
#include "rules/BattleResult.h"
#include "tests/LogLines.h"
#include "tests/player/PlayerFixture.h"

using namespace ZOL;

namespace {

class OwnedTest : public PlayerTest {
protected:
    // Enough for all that can be bought.
    void makeRich() {
        const std::string account = UserManager::user->userID();
        const ObjectRef details = accounts.section(account, "userDetails");
        for (const char* currency : {"caSoftC", "sSoftC", "hardC", "caEEnergy", "caEEnergyMax"})
            details->put(currency, 2'000'000);
        accounts.store(account, "userDetails", details);
        const ObjectRef items = ASObject::make();
        for (const auto& [name, levels] : InventoryDefs::instance()->itemDefs)
            items->put(name, ASObject::make({{"c", 3000}}));
        accounts.store(account, "inventory", ASObject::make({{"items", items}}));
        signIn();
    }

    User& user() { return *UserManager::user; }
    BattleCards& cards() { return *user().battleCards; }
    ShooterUser& gear() { return *user().shUser; }

    int draw(std::size_t count) { return chance.integer(0, int(count)); }
    template<class T>
    T any(const std::vector<T>& from) {
        return from[std::size_t(draw(from.size()))];
    }
    std::string anyCard() { return any(DataDefs::data()->unitDefs->getCardTypes()); }

    // One item after the other, as the card's page does it; the server hears of them together.
    void fuseIntoCard(const std::string& type) {
        const auto id = cards().getUserCardIdentifier(type);
        if (!id) return;
        RewardContext context;
        context.cards = {DataDefs::data()->unitDefs->getCardDef(*id, *DataDefs::data())};
        const int count = 1 + draw(4);
        const auto notes = InventoryDefs::instance()->findItem("notes");
        if (!user().inventory->canRemoveItem(notes, count)) return;
        for (int i = 0; i < count; ++i) {
            user().inventory->removeItem(notes, 1);
            users->applyRewardSet(notes->reward, &context);
        }
        gateway->call("battle/cardXPFusionList", {{"userID", user().userID()},
                                                  {"cardType", type},
                                                  {"items", Json::encode(Value(ASObject::make({{"notes", count}})))}});
    }

    void winBattle() {
        gateway->call("battle/startBattle", {{"userID", user().userID()}, {"campaignID", "m1"}},
                      [this](GatewayCall&, const Value& started) {
                          const std::string token = started.object()->get("token").object()->get("id").ToString();
                          ZOLBattle::BattleResult result;
                          result.won = true;
                          result.rawStarsVal = 32;
                          const ObjectRef verify = ASObject::make(
                              {{"verifyData", "end"}, {"battleRes", result.encodeObj(Util::MD5Hash("end"), token)}});
                          ArrayRef deck = ASArray::make();
                          for (const auto& card : cards().deckCards) deck->push(card->id.baseType);
                          gateway->call(
                              "battle/endCABattle",
                              {{"userID", user().userID()}, {"missionID", "m1"}, {"deck", deck}, {"verify", verify}},
                              [this, fought = cards().deckCards](GatewayCall&, const Value& reply) {
                                  RewardContext context;
                                  context.cards = fought;
                                  const RewardSummary reward(reply.object()->get("reward").object());
                                  users->applyRewardSummary(reward, &context);
                              });
                      });
        ASSERT_TRUE(waitFor([&] { return gateway->pendingCount() == 0; }));
        CurrencySet cost; // which the battle's screen pays
        cost = DataDefs::data()->battleDefs->battleCampaignsMap["m1"]->cost.cur;
        user().subtractCurrencyTransaction(cost);
    }

    void takeCardStep() {
        const std::string type = anyCard();
        switch (draw(6)) {
        case 0: cards().purchaseCard(type); return;
        case 1: cards().rankUpCard(type); return;
        case 2: cards().promoteCard(type); return;
        case 3: fuseIntoCard(type); return;
        case 4: { // it takes another one's place
            const int deck = draw(BattleCards::kMaxUserDecks);
            cards().loadDeck(deck);
            const auto id = cards().getUserCardIdentifier(type);
            if (id && !BattleCards::hasCardInDeck(type, cards().deckCards))
                cards().deckCards[std::size_t(draw(cards().deckCards.size()))] =
                    DataDefs::data()->unitDefs->getCardDef(*id, *DataDefs::data());
            cards().saveDeck(deck, false, true);
            return;
        }
        default: {
            const auto& units = DataDefs::units();
            const auto card = cards().getUserCardData(type);
            for (const Value& id : *units.getUnitControlDef(type)->components) {
                const int level = card ? card->components[id.text()].level : 0;
                cards().upgradeComponent(type, *units.getUnitComponentDef(id.text(), level));
            }
        }
        }
    }

    template<class Piece, class Upgrade>
    void upgradeAny(const std::shared_ptr<Piece>& piece, const Upgrade& upgrade) {
        const std::string component = any(piece->comp.keys());
        if (const auto* next = piece->rules().getComponentDef(component, piece->getComponent(component)->lvl + 1))
            upgrade(piece, *next);
    }

    void takeGearStep() {
        constexpr auto kNormal = CostSet::PurchaseType::Normal;
        const std::string weaponID = any(ShooterDefs::instance()->weaponDefs.keys()),
                          armorID = any(ShooterArmorDefs::instance()->armorDefs.keys());
        const auto weapon = gear().getWeaponData(weaponID);
        const auto armor = gear().getArmorData(armorID);
        const ObjectRef manuals = ASObject::make({{"manual", 1 + draw(20)}});
        if (!weapon) {
            gear().purchaseWeapon(weaponID, kNormal);
        } else {
            switch (draw(5)) {
            case 0: gear().equipWeapon(weapon.get()); break;
            case 1: gear().promoteWeapon(weaponID); break;
            case 2: gear().evolveWeapon(weapon); break;
            case 3: gear().doWeaponXPFusion(weapon, manuals); break;
            default:
                upgradeAny(weapon, [&](const auto& piece, const auto& next) {
                    gear().upgradeWeaponComponent(piece, next, kNormal);
                });
            }
        }
        if (!armor) {
            gear().purchaseArmor(armorID, kNormal);
        } else {
            switch (draw(5)) {
            case 0: gear().equipArmor(*armor); break;
            case 1: gear().promoteArmor(armorID); break;
            case 2: gear().evolveArmor(armor); break;
            case 3: gear().doArmorXPFusion(armor, manuals); break;
            default:
                upgradeAny(armor, [&](const auto& piece, const auto& next) {
                    gear().upgradeArmorComponent(piece, next, kNormal);
                });
            }
        }
    }

    void takeStep() {
        const int kind = draw(20);
        if (kind < 9) return takeCardStep();
        if (kind < 17) return takeGearStep();
        const std::string item = any(InventoryDefs::instance()->itemDefs.keys());
        if (kind == 17) users->purchaseItem(item, 1 + draw(5), "ca");
        if (kind == 18) users->sellItems({{item, 1 + draw(5)}}, "ca");
        if (kind == 19 && draw(10) == 0) winBattle();
    }

    QuenCore::Chance chance{std::uint64_t(GTEST_FLAG_GET(random_seed))};
};

} // namespace

TEST_F(OwnedTest, ClientAndServerNeverDiffer) {
    makeRich();
    LogLines refusals; // thousands
    for (int step = 1; step <= 10'000; ++step) {
        takeStep();
        if (step % 250 == 0) expectTheSameAfterTheNextLogin();
        if (HasFailure())
            FAIL() << "seed " << GTEST_FLAG_GET(random_seed) << ", step " << step << ": " << refusals.errors.back();
    }
    // He has come somewhere.
    EXPECT_EQ(cards().userCards.size(), DataDefs::data()->unitDefs->getCardTypes().size());
    EXPECT_EQ(gear().weapons.size(), ShooterDefs::instance()->weaponDefs.size());
    EXPECT_GT(gear().getWeaponData("rifle")->evoLvl, 0);
    EXPECT_GT(cards().getUserCardData("guard")->rarity, 0);
    for (const std::string& type : cards().userCards.keys()) {
        const auto card = DataDefs::units().getCardDef(*cards().getUserCardIdentifier(type), *DataDefs::data());
        EXPECT_LE(CardStatManager::xpProgressNextLevel(*card), CardStatManager::xpTotalNextLevel(*card))
            << type << "'s bar counts the levels before";
    }
}

TEST_F(OwnedTest, ARefusedChangeChangesNothing) {
    const std::string before = belongings();
    LogLines log;
    EXPECT_TRUE(cards().purchaseCard("guard")->isRejected());  // he has it
    EXPECT_TRUE(cards().purchaseCard("warden")->isRejected()); // too dear
    EXPECT_TRUE(cards().promoteCard("guard")->isRejected());   // its gear isn't ready
    EXPECT_TRUE(gear().purchaseWeapon("rifle", CostSet::PurchaseType::Normal)->isRejected());
    EXPECT_TRUE(gear().evolveWeapon(gear().getWeaponData("rifle"))->isRejected());
    EXPECT_FALSE(gear().promoteWeapon("rifle"));
    EXPECT_EQ(belongings(), before);
    expectTheSameAfterTheNextLogin();

    // What only a changed client would ask for ends its game; the next one has what is recorded.
    gateway->call("battle/rankUpCard", {{"userID", user().userID()}, {"card", "guard"}, {"rank", 2}});
    gateway->call("shooter/purchaseWeapon", {{"userID", user().userID()}, {"weaponID", "rifle"}, {"instant", 0}});
    for (const ArrayRef& deck :
         {ASArray::make({"guard", "warden"}), ASArray::make({"guard", "guard"})}) // not his; twice
        gateway->call("battle/saveDeck", {{"userID", user().userID()}, {"deckID", 0}, {"deck", deck}});
    ASSERT_TRUE(waitFor([&] { return gateway->pendingCount() == 0; }));
    fatal.clear();
    signIn();
    EXPECT_EQ(belongings(), before);
}

TEST_F(OwnedTest, EachDeckIsFull) {
    const auto deck = [this](int number) {
        return Json::encode(cards().battleDeckStore->get(BattleCards::getDeckKey(number)));
    };
    const std::string first = deck(0);
    for (int number = 1; number < BattleCards::kMaxUserDecks; number++) EXPECT_EQ(deck(number), first);

    // Somebody who began with a single one, and has won a card since.
    const ObjectRef store = accounts.section(user().userID(), "battleStore");
    store->put("deck1", ASArray::make());
    store->put("deck2", ASArray::make({"medic", "archer"}));
    accounts.store(user().userID(), "battleStore", store);
    signIn();
    EXPECT_EQ(deck(0), first);
    EXPECT_EQ(deck(1), first);
    EXPECT_EQ(deck(2), R"(["medic","archer","guard","scout","roamer","hounds","firebomb","welder"])");
    expectTheSameAfterTheNextLogin();
}

TEST_F(OwnedTest, WhatTheDataDontKnowStaysOnRecordUnseen) {
    const std::string account = UserManager::user->userID();
    const auto add = [&](const char* section, const char* key, const Value& record) {
        const ObjectRef all = accounts.section(account, section);
        all->put(key, record);
        accounts.store(account, section, all);
    };
    const ObjectRef inventory = accounts.section(account, "inventory");
    inventory->get("items").object()->put("moonstone", ASObject::make({{"c", 3}}));
    accounts.store(account, "inventory", inventory);
    add("battleCards", "dragon", ASObject::make({{"xp", 5}}));
    add("shooter", "w9", ASObject::make({{"weapon", "raygun"}, {"xp", 7}}));
    add("shootEquips", "laser", "w9");
    LogLines log;
    signIn();
    EXPECT_EQ(log.takeErrors(), LogLines::Lines());
    EXPECT_FALSE(cards().isCardUnlocked("dragon"));
    EXPECT_FALSE(gear().getWeaponData("w9"));
    EXPECT_TRUE(gear().getActiveShooterEquips("laser").isNull());
    EXPECT_FALSE(user().inventory->getInventoryItem("moonstone"));

    users->purchaseItem("unitplate", 1, "ca");
    gear().equipWeapon(gear().getWeaponData("rifle").get());
    expectTheSameAfterTheNextLogin();
    EXPECT_TRUE(accounts.section(account, "battleCards")->get("dragon").isObject());
    EXPECT_EQ(accounts.section(account, "shooter")->get("w9").object()->getInteger("xp", 0), 7);
    EXPECT_TRUE(accounts.section(account, "inventory")->get("items").object()->get("moonstone").isObject());
}

TEST_F(OwnedTest, OfTwoOfAKindTheWornOneCounts) {
    const auto second = std::make_shared<WeaponData>("second", WeaponData::MakeClientData("rifle", 0, 0, 0));
    gear().weapons.put("second", second);
    EXPECT_EQ(gear().findWeapon("rifle")->id, "rifle");
    gear().activeShooterEquips.put("assault", "second");
    EXPECT_EQ(gear().findWeapon("rifle"), second);
    EXPECT_FALSE(gear().findWeapon("raygun"));
}

TEST_F(OwnedTest, NobodyPaysTwiceForOneStep) {
    std::vector<DeferredPtr> shops; // where he may buy currency
    UserData::offerMissingFunds = [&](const auto&) {
        shops.push_back(Deferred::create());
        return shops.back()->promise();
    };
    user().inventory->addItem("tagguard", 100, false, false, true);
    CurrencySet all;
    all.setCurrency(Type::caSoftC, user().currency.getStaticCurrencySet().caSoftC().val);
    user().subtractCurrencyTransaction(all);
    const PromisePtr first = cards().rankUpCard("guard"), second = cards().rankUpCard("guard");
    ASSERT_EQ(shops.size(), 2u);
    CurrencySet bought;
    bought.setCurrency(Type::caSoftC, 5000);
    user().addCurrencyTransaction(bought);
    const std::int64_t tags = user().inventory->getItemCount("tagguard");
    cards().addCardXP("guard", 50, {}); // a battle's pay comes meanwhile
    const std::int64_t xp = cards().getUserCardData("guard")->xp();
    shops[0]->resolve();
    const std::int64_t left = owned(Type::caSoftC);
    shops[1]->resolve();
    EXPECT_TRUE(first->isResolved());
    EXPECT_TRUE(second->isRejected());
    EXPECT_EQ(cards().getUserCardData("guard")->evo(), 1);
    EXPECT_EQ(cards().getUserCardData("guard")->xp(), xp);
    EXPECT_EQ(owned(Type::caSoftC), left);
    EXPECT_EQ(user().inventory->getItemCount("tagguard"), tags - 15);
    UserData::offerMissingFunds = nullptr;
}
