#include "player/ConditionChecks.h"
#include "defs/CommonDefs.h"
#include "net/ServerClock.h"
#include "player/ShooterUser.h"
#include "player/UserManager.h"
#include "rules/BattleMissionData.h"
#include "tests/defs/Samples.h"

#include <gtest/gtest.h>

using namespace ZOL;
using ConditionChecks::Tests;

namespace {

class Conditions : public testing::Test {
protected:
    Conditions() {
        UserManager::user = std::make_shared<User>();
        User& user = *UserManager::user;
        user.initData(object(R"({"userDetails": {"user": "u", "vipLvl": 3, "clanID": "c", "attribution":
            {"campaign_name": "summer_launch_1"}}, "cookies": {"fresh": 5}, "level": 4})"));
        const auto mission = std::make_shared<BattleMissionData>("m1");
        mission->winCount = 2;
        mission->stars = 8;
        user.battleMissionData.put("m1", mission);
        const auto hunt = std::make_shared<UserMissionData>("s1");
        hunt->stars = 3;
        user.shUser->missionsData.put("s1", hunt);
        user.shUser->lastMissionResults->put("won", 1);
    }
    ~Conditions() override {
        UserManager::user = nullptr;
        CommonDefs::setInstance(nullptr);
    }

    static Tests tests(const std::string& json) { return ConditionChecksTest::readTests(*value(json).array()); }
    static bool meets(const std::string& test) { return ConditionChecks::meetsRequirements(tests('[' + test + ']')); }
};

} // namespace

TEST_F(Conditions, CompareWhatThePlayerHas) {
    const std::pair<const char*, bool> cases[] = {
        {R"({"type": "valueCompare", "scope": "teamLevel", "cond": "ge", "val": 1})", true},
        {R"({"type": "flat", "scope": "teamLevel", "cond": "gt", "val": 1})", false},
        {R"({"type": "valueCompare", "scope": "teamLevel", "cond": "eq", "val": 1})", false}, // of another kind
        {R"({"type": "valueCompare", "scope": "cookies", "cond": "containsKey", "val": "fresh"})", true},
        {R"({"type": "valueCompare", "scope": "cookies", "cond": "notContainsKey", "val": "fresh"})", false},
        {R"({"type": "def", "scope": "userInfo", "cond": "ge", "val": {"vipLvl": 3, "cookies.fresh": 5}})", true},
        {R"({"type": "def", "scope": "userInfo", "cond": "ge", "val": {"vipLvl": 3, "cookies.fresh": 6}})", false},
        {R"({"type": "def", "scope": "userInfo", "cond": "ge", "val": {"nothing.there": 0}})", false},
        {R"({"type": "def", "scope": "userInfo", "cond": "eq", "val": {"clanID": "c"}})", true},
        {R"({"type": "def", "scope": "userInfo", "cond": "eq", "val": {}})", true},
        {R"({"type": "def", "scope": "userInfo", "cond": "eq", "val": 5})", false},
        {R"({"type": "def", "scope": "combatMission", "cond": "ge", "val": {"m1.wins": 2}})", true},
        {R"({"type": "def", "scope": "combatMission", "cond": "in", "val": {"m1.stars": "TwoStar"}})", true},
        {R"({"type": "def", "scope": "combatMission", "cond": "ge", "val": {"m2.wins": 0}})", false},
        {R"({"type": "def", "scope": "shooterMission", "cond": "ge", "val": {"s1.stars": 3}})", true},
        {R"({"type": "def", "scope": "shooterMission", "cond": "ge", "val": {"s1.wins": 1}})", false},
        {R"({"type": "def", "scope": "lastSHMission", "cond": "ge", "val": {"won": 1}})", true},
        {R"({"type": "valueCompare", "scope": "lastCAMission", "cond": "ne", "val": 1})", false},
        {R"({"type": "valueCompare", "scope": "weather", "cond": "ne", "val": 1})", false},
        {R"({"type": "valueCompare", "scope": "teamLevel", "cond": "like", "val": 1})", false},
    };
    for (const auto& [test, met] : cases) EXPECT_EQ(meets(test), met) << test;
}

TEST_F(Conditions, AllOrOne) {
    const std::string yes = R"({"type": "flat", "scope": "teamLevel", "cond": "ge", "val": 0})";
    const std::string no = R"({"type": "flat", "scope": "teamLevel", "cond": "lt", "val": 0})";
    const std::string unknown = R"({"type": "sorcery", "scope": "teamLevel", "cond": "ge", "val": 0})";
    const struct {
        std::string tests;
        bool all, one;
    } cases[] = {
        {"", true, true},       {yes + ',' + no, false, true},     {no, false, false},
        {unknown, true, false}, {unknown + ',' + yes, true, true},
    };
    for (const auto& [list, all, one] : cases) {
        EXPECT_EQ(ConditionChecks::meetsRequirements(tests('[' + list + ']')), all) << list;
        EXPECT_EQ(ConditionChecks::meetsRequirementsOr(tests('[' + list + ']')), one) << list;
    }
}

TEST_F(Conditions, AScopeIsReadOncePerContext) {
    int reads = 0;
    ConditionChecks::villagers = [&] { return Value(++reads); };
    const Tests enough = tests(R"([{"type": "flat", "scope": "villagers", "cond": "le", "val": 1},
                                   {"type": "flat", "scope": "villagers", "cond": "le", "val": 1}])");
    ConditionChecks::UserContext context;
    EXPECT_TRUE(ConditionChecks::meetsRequirements(enough, context));
    EXPECT_TRUE(ConditionChecks::meetsRequirements(enough, context));
    EXPECT_EQ(reads, 1);
    EXPECT_FALSE(ConditionChecks::meetsRequirements(enough));
    ConditionChecks::meetsRequirements(tests(R"([{"type": "flat", "scope": "villagers", "cond": "eq"}])"), context);
    EXPECT_EQ(reads, 3) << "without a value it is read anew";
    ConditionChecks::villagers = nullptr;
}

TEST_F(Conditions, CompareWhatTheServerSent) {
    const auto common = std::make_shared<CommonDefs>();
    common->marketing = object(R"({"launch": {"campaigns": ["launch"], "gift": 7}})");
    CommonDefs::setInstance(common);
    const struct {
        const char *condition, *scope, *value;
        bool met;
    } cases[] = {
        {"eq", "userInfo", R"({"level": 4})", true},
        {"gt", "userInfo", R"({"level": 3, "more": 1})", false},
        {"containsKey", "userInfo", R"("level")", true},
        {"ge", "campaign", R"({"gift": 7})", true},
        {"ge", "elsewhere", "{}", false},
    };
    for (const auto& [condition, scope, compare, met] : cases)
        EXPECT_EQ(ConditionChecks::checkConditionScoped(condition, scope, value(compare)), met) << scope << compare;
    UserManager::user->attribution = ASObject::make();
    EXPECT_FALSE(ConditionChecks::checkConditionScoped("ge", "campaign", value("{}")));
}
