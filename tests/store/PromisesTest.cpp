// What the game says before the player pays or collects, with its own data: prices, contents, chances, rewards. All
// numbers come from where the screens take them, and are held against what the server then has of him. A new good,
// crate, quest or step of an event is tested here without a line of its own.
#include "core/ClockShift.h"
#include "core/Pack.h"
#include "core/Strings.h"
#include "defs/LeaderboardDefs.h"
#include "defs/QuestDefs.h"
#include "net/ServerKeys.h"
#include "player/UpgradeNeeds.h"
#include "quests/Quests.h"
#include "rules/RewardDraws.h"
#include "store/model/ChestContents.h"
#include "store/model/Store.h"
#include "store/model/StoreInfoUtil.h"
#include "store/model/TieredSpendData.h"
#include "tests/player/PlayerFixture.h"
#include "tutorials/model/TutorialManager.h"

#include <cmath>

using namespace ZOL;

namespace {

using Things = std::map<std::string, std::int64_t>; // money and items; none of those that he hasn't

class PromisesTest : public PlayerTest {
protected:
    static constexpr std::int64_t kDay = 86'400, kRich = 1'000'000;

    PromisesTest() {
        StoreDefs::setInstance(gamedata::read<StoreDefs>("store.jsn"));
        LeaderboardDefs::setInstance(gamedata::read<LeaderboardDefs>("leaderboards.jsn"));
        QuestDefs::setInstance(gamedata::read<QuestDefs>("quests.jsn"));
        Store::connect();
        Quests::connect();
        // A Saturday at noon: each group of the store is open.
        const std::int64_t now = Date::currentTimeSecs();
        setClockShift(((now / kDay + 7 + (2 - now / kDay % 7 + 7) % 7) * kDay + kDay / 2 - now) * 1000);
        user = UserManager::user->userID();
    }
    ~PromisesTest() override {
        setClockShift(0);
        StoreDefs::reset();
        LeaderboardDefs::reset();
        QuestDefs::reset();
    }

    static const TeamLevel::Levels& levels() { return CommonDefs::instance()->teamLevels; }

    void change(const char* section, const std::function<void(ASObject&)>& edit) {
        const ObjectRef record = accounts.section(user, section);
        edit(*record);
        accounts.store(user, section, record);
    }
    // Energy grows by itself, and nobody is told of its limits.
    static bool isCounted(std::string_view currency) { return currency.find("Energy") == currency.npos; }
    void begin(std::int64_t teamXP) {
        change("userDetails", [&](ASObject& purse) {
            for (const char* currency : CurrencySet::cursName)
                if (isCounted(currency)) purse.put(currency, kRich);
            purse.put("teamXP", teamXP);
        });
        change("inventory", [](ASObject& inventory) { inventory.put("items", ASObject::make()); });
    }
    Things owned() {
        Things all;
        const ObjectRef purse = accounts.section(user, "userDetails");
        for (const char* currency : CurrencySet::cursName)
            if (isCounted(currency)) all[currency] = purse->getLong(currency, 0);
        const ObjectRef inventory = accounts.section(user, "inventory");
        for (const auto& [name, item] : *inventory->get("items").object())
            all["item " + std::string(name)] = item.object()->getLong("c", 0);
        return tidy(std::move(all));
    }
    static Things tidy(Things things) {
        std::erase_if(things, [](const auto& thing) { return thing.second == 0; });
        return things;
    }
    void talk() {
        ASSERT_TRUE(waitFor([this] { return gateway->pendingCount() == 0; }));
    }

    // ---- what was told

    static void add(Things& things, const CurrencySet& money, std::int64_t times) {
        for (const CurrencySet::Currency& currency : money.curs)
            if (const std::string name(CurrencySet::getCurrencyTypeName(currency.type)); isCounted(name))
                things[name] += times * currency.val;
    }
    static void add(Things& things, const RewardSet& shown) {
        add(things, shown.cur, 1);
        for (const auto& [item, count] : *shown.items)
            things["item " + InventoryDefs::instance()->getItemDef(item)->itemNameFull()] += Convert::toInt64(count);
    }
    // With what the profile says of his team level, and the window of each new one.
    static void earn(Things& things, const RewardSet& shown) {
        const std::int64_t teamXP = things["teamXP"];
        add(things, shown);
        const auto percent = std::stoll(TeamLevel::getTeamLevel(teamXP, levels())->getBonusPercentages().softC);
        for (const auto type :
             {CurrencySet::CurrencyType::caSoftC, CurrencySet::CurrencyType::cSoftC, CurrencySet::CurrencyType::sSoftC})
            things[std::string(CurrencySet::getCurrencyTypeName(type))] +=
                shown.cur.getCurrency(type).val * percent / 100;
        for (const TeamLevel* reached : TeamLevel::getLevelUps(teamXP, shown.cur.teamXP().val, levels()))
            things["hardC"] += reached->levelUpCurrencyBonus["hardC"];
    }
    // The steps of the event for those who spend.
    void spend(Things& things, std::int64_t gems) {
        const std::int64_t before = std::exchange(spent, spent + gems);
        for (const auto& step : LeaderboardDefs::instance()->leaderboards["spending"]->milestone)
            if (step.req > before && step.req <= spent) add(things, TieredSpendData::MilestoneReward(step));
    }

    std::string user;
    std::int64_t spent = 0;
};

} // namespace

TEST_F(PromisesTest, GoodsAreWhatTheirTilesSay) {
    for (const std::int64_t teamXP : {std::int64_t{0}, levels().back().xp}) {
        for (const auto& [id, item] : StoreDefs::instance()->items) {
            if (item->iap) continue;
            SCOPED_TRACE(id + " at " + std::to_string(teamXP));
            begin(teamXP);
            signIn();
            const auto group = StoreDefs::instance()->groups[item->group.view()];
            if (!group->isFixed) { // whatever was drawn for today
                change("store", [&](ASObject& store) {
                    store.get(group->id).object()->put("items", ASObject::make({{id, 1}}));
                });
                signIn();
            }
            const StoreItem shown = *Store::itemFor(id);
            if (shown.enabled == 0) continue; // not for him
            const RewardSet& content = StoreDefs::instance()->content[shown.content.view()]->reward;
            Things expected = owned();
            add(expected, shown.cost.cur, -1);
            add(expected, content);
            spend(expected, shown.cost.cur.hardC().val);

            std::string refused;
            UserManager::user->store->purchaseItem(group->id.str(), std::string(id), "ca", 1)
                ->fail([&](const std::string& why) { refused = why; });
            talk();
            EXPECT_EQ(refused, "");
            if (content.tables->size() == 0) {
                EXPECT_EQ(owned(), tidy(expected));
                continue;
            }
            const ChestContents chest(content.tables.get());
            std::int64_t drawn = 0;
            for (const auto& [thing, count] : owned())
                if (thing.starts_with("item ")) drawn += count - expected[thing];
            EXPECT_GE(drawn, chest.materials + chest.others);
            EXPECT_EQ(owned()["hardC"], expected["hardC"]);
        }
    }
    EXPECT_THAT(fatal, testing::ElementsAre());
}

// "1 in 11", and better with a better team.
TEST_F(PromisesTest, CratesKeepTheirChances) {
    const auto meetsAll = [](const auto&) { return true; };
    const RewardTables& tables = CommonDefs::instance()->rewardTables;
    constexpr int kDraws = 40'000;
    Chance chance(5);
    std::int64_t better = 0;
    for (const auto& [id, content] : StoreDefs::instance()->content) {
        if (content->reward.tables->size() == 0) continue;
        RewardSet once;
        for (const std::string_view table : content->reward.tables->keys()) once.tables->put(table, 1);
        std::map<std::string, std::int64_t> before;
        for (const float reroll : {0.0f, 1.0f}) { // far more than any level has, or luck would hide it
            std::map<std::string, int> times;
            for (int i = 0; i < kDraws; i++) {
                const RewardSet drawn = drawTables(once, tables, chance, meetsAll, reroll);
                for (const std::string_view thing : drawn.items->keys()) times[std::string(thing)]++;
            }
            const ObjectRef told = drawsNeeded(content->reward, tables, meetsAll, reroll);
            for (const auto& [thing, needed] : *told) {
                const double share = double(times[std::string(thing)]) / kDraws, said = Convert::toDouble(needed);
                const double luck = 4 * std::sqrt(share * (1 - share) / kDraws);
                EXPECT_LT(share - luck, 1 / (said - 0.5)) << id << ": " << thing;
                EXPECT_GT(share + luck, 1 / (said + 0.5)) << id << ": " << thing;
                const auto [known, isFirst] = before.emplace(thing, needed.as<std::int64_t>());
                better += !isFirst && needed.as<std::int64_t>() < known->second;
            }
        }
    }
    EXPECT_GT(better, 0);

    // Their words name no number of their own, and nothing that isn't inside.
    for (const auto& [id, item] : StoreDefs::instance()->items) {
        const RewardSet& reward = StoreDefs::instance()->content[item->content.view()]->reward;
        if (reward.tables->size() == 0 || item->descLocID.empty()) continue;
        const ObjectRef told = drawsNeeded(reward, tables, meetsAll, 0);
        for (const char* language : {"en", "de"}) {
            std::string words =
                gamedata::json(std::string("locale/") + language + "/store.jsn")->get(item->descLocID).ToString();
            for (const std::string_view thing : told->keys())
                words = Strings::replaceAll(words, '{' + std::string(thing) + '}', "");
            words = Strings::replaceAll(words, "{draws}", "");
            EXPECT_EQ(words.find('{'), words.npos) << words;
            EXPECT_EQ(Strings::replaceAll(words, "1 ", "").find_first_of("0123456789"), words.npos) << words;
        }
    }
}

// Tags and parts are sold until nothing is left to be made of them.
TEST_F(PromisesTest, NobodyIsSoldWhatHeCantUse) {
    const auto defs = ShooterDefs::instance();
    std::map<std::string, std::int64_t> needed; // parts, for all stars of a gun
    for (const auto& [id, gun] : defs->weaponDefs) {
        const std::string_view steps = gun->rows().baseStatsID;
        for (int star = UserManager::shUser()->findWeapon(id) ? 1 : 0; star < defs->weapons.getMaxEvolution(steps);
             star++)
            for (const auto& [part, count] : *defs->weapons.getBaseStatsDef(steps, star)->cost->items)
                needed[std::string(part)] += Convert::toInt64(count);
    }
    for (const int missing : {1, 0}) {
        change("battleCards", [missing](ASObject& cards) {
            for (const std::string& type : DataDefs::units().getCardTypes()) {
                const auto last = std::ssize(*DataDefs::units().getUnitEvolutions(type)) - 1;
                cards.put(type, ASObject::make({{"evo", std::max<std::int64_t>(0, last - missing)}}));
            }
        });
        change("inventory", [&](ASObject& inventory) {
            const ObjectRef items = ASObject::make();
            for (const auto& [part, count] : needed)
                items->put(part, ASObject::make({{"c", 0}, {"lc", count - missing}}));
            inventory.put("items", items);
        });
        signIn();
        for (const auto& [id, item] : StoreDefs::instance()->items) {
            const RewardSet& content = StoreDefs::instance()->content[item->content.view()]->reward;
            const bool isMaterial =
                CurrencySet::isZero(content.cur) && content.items->size() == 1 &&
                upgradeNeedOf(*InventoryDefs::instance()->getItemDef(content.items->keys()[0])).isFound;
            EXPECT_EQ(Store::itemFor(id)->weight > 0, !isMaterial || missing > 0) << id;
        }
    }
}

// The server may have drawn parts for him that he hasn't heard of yet.
TEST_F(PromisesTest, WhatIsShownIsSold) {
    begin(levels().back().xp);
    signIn();
    change("inventory", [](ASObject& inventory) {
        inventory.get("items").object()->put("wpartsmg", ASObject::make({{"c", 70}, {"lc", 70}}));
    });
    UserManager::user->store->purchaseItem("shooterDaily", "smgParts", "sh", 1);
    talk();
    EXPECT_THAT(fatal, testing::ElementsAre());
    EXPECT_EQ(owned()["item wpartsmg"], 75);
}

TEST_F(PromisesTest, GemsBuyWhatIsMissing) {
    signIn();
    for (const auto type :
         {CurrencySet::CurrencyType::caSoftC, CurrencySet::CurrencyType::cSoftC, CurrencySet::CurrencyType::sSoftC})
        for (const std::int64_t missing : {1, 57, 1000, 12'345}) {
            begin(levels().back().xp);
            signIn();
            Things expected = owned();
            const std::int64_t price = CommonDefs::instance()->softToHardCurrency({missing, type}).value();
            expected[std::string(CurrencySet::getCurrencyTypeName(type))] += missing;
            expected["hardC"] -= price;
            spend(expected, price);
            users->purchaseSoftCurrencyWithHard(missing, type);
            talk();
            EXPECT_EQ(owned(), tidy(expected)) << missing;
        }
    EXPECT_THAT(fatal, testing::ElementsAre());
}

namespace {

// An account in which all quests are done.
class DoneQuestsTest : public PromisesTest {
protected:
    void finishAll() {
        const ObjectRef deeds = ASObject::make(), village = ASObject::make(), research = ASObject::make();
        ArrayRef people = accounts.sections(user)->get("villagers").as<ArrayRef>();
        const auto stand = [&](const std::string& type, std::int64_t count) {
            for (; count > 0; count--)
                village->put("u" + std::to_string(village->size()),
                             ASObject::make({{Server::DBCity::kAttr_UnitType, type}}));
        };
        for (const auto& [id, quest] : QuestDefs::instance()->quests)
            for (const QuestCondition& condition : quest.conditions) {
                const std::string& type = condition.type;
                const std::string of = type.substr(type.find('_') + 1);
                if (type.starts_with("have_")) stand(of + "_0", condition.val);
                if (type.starts_with("rank_")) stand(of + '_' + std::to_string(condition.val - 1), 1);
                while (type == "people" && people->length() < condition.val) {
                    const ObjectRef villager = people->get(0).object()->copyDeep();
                    villager->put("id", "v" + std::to_string(people->length()));
                    people->push(villager);
                }
                while (type == "research" && research->size() < condition.val)
                    research->put("r" + std::to_string(research->size()), ASObject::make());
                deeds->put(type, condition.val);
            }
        accounts.store(user, "deeds", deeds);
        accounts.store(user, "research", research);
        accounts.store(user, "villagers", people);
        accounts.store(user, "village", Util::Base64encodeToString(bytesOf(Json::encode(village)), true, true));
    }
    // As if it were the next one of its group.
    void open(const std::string& id, const QuestDef& quest) {
        const ArrayRef counts = ASArray::make(), from = ASArray::make();
        for (const QuestCondition& condition : quest.conditions) counts->push(condition.val), from->push(0);
        const ObjectRef group =
            ASObject::make({{"group", quest.group},
                            {"quests", ASArray::make({ASObject::make({{id, counts}, {"from", from}})})},
                            {"refreshed", Date::currentTimeSecs() / kDay * kDay * 1000}});
        accounts.store(user, "quests", ASArray::make({group}));
        accounts.store(user, "questsComplete", ASObject::make());
    }
};

} // namespace

TEST_F(DoneQuestsTest, QuestsPayWhatTheirRowsShow) {
    finishAll();
    std::size_t paid = 0;
    for (const std::int64_t teamXP : {std::int64_t{0}, levels().back().xp})
        for (const auto& [id, quest] : QuestDefs::instance()->quests) {
            SCOPED_TRACE(id + " at " + std::to_string(teamXP));
            begin(teamXP);
            change("inventory", [&](ASObject& inventory) { // what was once made, and is used up
                for (const QuestCondition& condition : quest.conditions)
                    if (const std::string made = "made_"; condition.type.starts_with(made))
                        inventory.get("items").object()->put(
                            InventoryDefs::instance()->getItemDef(condition.type.substr(made.size()))->itemNameFull(),
                            ASObject::make({{"c", 0}, {"lc", condition.val}}));
            });
            open(std::string(id), quest);
            signIn();
            globals->createSingleton<TutorialManager>()->create(ASObject::make()); // there are none
            const auto& inGroup = UserManager::user->quests->questBuckets[quest.group].quests;
            const auto own = std::ranges::find(inGroup, id, &Quests::QuestData::id);
            ASSERT_NE(own, inGroup.end());
            if (teamXP == 0 && !Quests::isQuestComplete(**own)) continue; // it asks for a team level
            const RewardSet& shown = **CommonDefs::instance()->rewardDefs.find(quest.rewardID);
            Things expected = owned();
            earn(expected, shown);
            EXPECT_TRUE(UserManager::user->quests->collectQuest(*own));
            talk();
            Things after = owned();
            if (shown.tables->size() > 0) // with what was drawn
                std::erase_if(after, [&](const auto& thing) { return !expected.contains(thing.first); });
            EXPECT_EQ(after, tidy(expected));
            paid++;
        }
    EXPECT_GT(paid, QuestDefs::instance()->quests.size());
    EXPECT_THAT(fatal, testing::ElementsAre());
}
