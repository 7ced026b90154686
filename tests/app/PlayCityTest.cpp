// The city: work, growth, an attack, a school, and its windows.
#include "core/Json.h"
#include "core/Pack.h"
#include "tests/app/Play.h"

#include <functional>

using testing::HasSubstr;
using testing::Not;

// With fingers alone: put to work, built, moved, looked at; and the server has agreed to all of it.
TEST_F(Play, ACityIsRun) {
    run(R"(
wait LoginScreen 60
press play_button
wait HubScreen 240
press menuitem_2
wait CityScreen 60
run 2.5
drag villager house_0 0.5 1
press generator_0
run 1
# (a step may hide him behind a house, or take him from under the finger)
until 1/2 60 drag villager generator_0 0.8 1; run 0.5; press generator_0; run 1
until btn_HUDCircle_Population 20 press generator_0; run 1
press btn_HUDCircle_Population
wait WorkerAssignScreen 60
back
gone WorkerAssignScreen 60
press hud_build
wait BuildPanel 60
run 1
press house
gone BuildPanel 60
run 1
press confirm_btn
run 2
# GO doesn't lead to what nobody can build now
press hud_quests
wait ProjectsScreen 20
run 1
press lookout/action_btn
read builders are still busy 20
press menuitem_1
wait CombatHubScreen 60
)");
    const std::string log = contentOf("log");
    for (const char* answer : {"Resolve generation success", "Build unit success"})
        EXPECT_THAT(log, HasSubstr(std::string(answer) + ": (QuenCore.ASObject) : ret : ok")) << answer;
    for (const char* fault : {"Leaking event listener", "could not find movie clip", "Missing icon type"})
        EXPECT_THAT(log, Not(HasSubstr(fault)));
}

// Each login finds what was done before.
TEST_F(Play, ACityGrowsAndSurvivesAnAttack) {
    run(R"(
wait LoginScreen 60
press play_button
wait HubScreen 240
press menuitem_2
wait CityScreen 60
run 3
# people are put to work
press pump_0
run 1
press pump_0
run 1
press btn_HUDCircle_Population
wait WorkerAssignScreen 60
run 1
press Iris Vane
run 1
press use_btn
run 1
back
gone WorkerAssignScreen 60
run 1
press pump_0
run 1
read 1/2 5
# who waits at the gate is let in
drag 25%,70% 85%,30%
run 1
press gate_0
run 1.5
drag 37%,54% 68%,45% 0.5 1.2
run 3
press gate_0
run 1.5
drag 37%,52% 68%,45% 0.5 1.2
run 3
press gate_0
run 1.5
drag 37%,53% 68%,45% 0.5 1.2
run 3
# which is enough for research
press hall_0
run 1
press btn_HUDCircle_Research
wait ResearchMenuScreen 20
run 1
press farm_0/button_research
run 1
press button_completenow
wait CurrencyConfirmScreen 60
run 1
press buymidhc_btn
gone CurrencyConfirmScreen 60
run 1
back
gone ResearchMenuScreen 20
run 1
# a house moves, a lookout rises
press house_0
run 1
drag house_0 +2%,-11% 0.8 1.2
run 1
press hud_build
wait BuildPanel 60
run 1
press lookout
gone BuildPanel 60
run 1
press confirm_btn
run 2
read Lookout 5
)");
    for (const char* answer : {"Villager assign", "Hire villager", "Activity complete", "Unit move", "Build unit"})
        EXPECT_THAT(contentOf("log"), HasSubstr(std::string(answer) + " success: (QuenCore.ASObject) : ret : ok"));

    std::string fight;
    for (int i = 0; i < 12; i++)
        fight += "drag cardslot" + std::to_string(i % 4 + 1) + "/card_anchor " + std::to_string(30 + i % 3 * 20) +
                 "%,66% 0.2\nframes 90\n";
    run(R"(
wait HubScreen 240
press menuitem_2
wait CityScreen 60
run 3
drag 25%,70% 85%,30%
run 1
press raid
run 1
read Raiders are coming 5
press 70%,61%
wait battle_begin 240
run 4
)" + fight +
            R"(
frames 4200
wait PostCombatModalScreenCA 60
run 3
until CityScreen 60 press 50%,20%; run 0.3
run 4
)",
        25);
    EXPECT_THAT(errors(), testing::IsEmpty());

    // What the attack has cost, if somebody came through, is told once, in a window over the farm.
    run(R"(
wait HubScreen 240
wait CityScreen 60
run 4
until btn_HUDCircle_Upgrade 90 press farm_0; run 1; press farm_0; run 1; press ok_button; run 1
until BuildingUpgradeScreen 20 press btn_HUDCircle_Upgrade; run 1
press upgrade_btn
gone BuildingUpgradeScreen 20
run 1
)",
        25);
    EXPECT_THAT(errors(), testing::IsEmpty());

    run(R"(
wait HubScreen 240
press menuitem_2
wait CityScreen 60
run 3
until buildingname 20 press lookout_0; run 1
read Lookout 5
press farm_2
run 1
press farm_2
run 1
read To rank 3 5
press hud_citizens
wait VillagerPanel 60
read 8/8 5
)",
        50);
    const auto worksAtTheWell = [](const QuenCore::Value& one) {
        return one.object()->get("unt").ToString() == "pump";
    };
    EXPECT_EQ(std::ranges::count_if(*recorded("villagers").array(), worksAtTheWell), 1);
    EXPECT_THAT(errors(), testing::IsEmpty());
}

// From the villager's own page to the school, and two hours later out of it with another star.
TEST_F(Play, AVillagerLearns) {
    using namespace QuenCore;
    const std::string city = "wait HubScreen 240\npress menuitem_2\nwait CityScreen 60\nrun 2\n",
                      ok = " success: (QuenCore.ASObject) : ret : ok";
    const auto change = [this](const std::function<void(localserver::Accounts&, const std::string& id)>& what) {
        localserver::Accounts accounts(folder + "/server");
        what(accounts, *accounts.database().run("SELECT id FROM account")[0][0]);
    };
    const std::string toPage = city + R"(
press hud_citizens
wait VillagerPanel 60
press Ada Moss
press info_btn
wait WorkerInfoScreen 60
press card_evolve_btn
)";
    run("wait LoginScreen 60\npress play_button\n" + toPage + "read There is no school yet 20\n");
    change([](localserver::Accounts& accounts, const std::string& id) {
        const ObjectRef all = accounts.sections(id);
        const ObjectRef layout =
            Json::decode(textOf(Util::Base64decodeToBytes(all->get("village").text(), true, true))).as<ObjectRef>();
        layout->put("school", ASObject::make({{"t", "school_0"}, {"x", -1}, {"z", -6}}));
        accounts.store(id, "village", Util::Base64encodeToString(bytesOf(Json::encode(layout)), true, true));
        const ArrayRef activities = all->get("activities").as<ArrayRef>();
        activities->push(
            ASObject::make({{"t", "training"}, {"activityID", "t1"}, {"unt", "school"}, {"untT", "school_0"}}));
        accounts.store(id, "activities", activities);
    });
    run(toPage + R"(
wait CityConfirmTrainScreen 60
press heal_btn
gone CityConfirmTrainScreen 60
run 2
)");
    EXPECT_THAT(contentOf("log"), HasSubstr("Begin Training" + ok));
    change([](localserver::Accounts& accounts, const std::string& id) {
        const ArrayRef activities = accounts.sections(id)->get("activities").as<ArrayRef>();
        for (const Value& activity : *activities)
            if (activity.object()->get("t").ToString() == "training")
                activity.object()->put("staT", activity.object()->getLong("staT", 0) - 7200);
        accounts.store(id, "activities", activities);
    });
    run(city + "wait ready_train 60\npress ready_train\nread Ada Moss 60\nrun 1\n");
    EXPECT_THAT(contentOf("log"), HasSubstr("Collect Training" + ok));
}

// What is refused is explained: too little money, no builder who is free.
TEST_F(Play, ARuinIsClearedAndAHouseUpgraded) {
    const std::string toCity = "wait HubScreen 240\npress menuitem_2\nwait CityScreen 60\nrun 3\n";
    run("wait LoginScreen 60\npress play_button\nwait HubScreen 240\nrun 1\n");
    enrichCity(10, 90);
    run(toCity + R"(
drag 50%,45% 50%,60% 0.3
run 1
press building_unlocked
wait CurrencyConfirmScreen 60
run 1
press buymidsc_btn
gone building_unlocked 20
run 1
press hud_build
wait BuildPanel 20
run 1
press house
gone BuildPanel 20
run 1
press confirm_btn
wait InsufficientFundsScreen 20
run 1
back
gone InsufficientFundsScreen 20
run 1
gone buildingname 20
# who pays with real money leaves the game for a moment
away 1
run 1
press cancel_btn
run 1
)");
    enrichCity(10, 200);
    run(toCity + R"(
press house_0
run 1
press btn_HUDCircle_Upgrade
wait BuildingUpgradeScreen 20
run 1
press upgrade_btn
gone BuildingUpgradeScreen 20
run 1
read To rank 2 20
)");
    run(toCity + "press house_0\nread To rank 3 20\n", 1);
    EXPECT_THAT(errors(), testing::IsEmpty());
}

TEST_F(Play, TheCitysWindowsReachTheServerAndCloseWithTheirSubjects) {
    run(R"(
wait LoginScreen 60
press play_button
wait HubScreen 240
press menuitem_2
wait CityScreen 60
run 2
press hud_quests
read Eyes on the road 60
back
gone ProjectsScreen 60
open ResearchMenuScreen UI/CS_ResearchMenu.swf:ResearchMenu {"unit": "hall"}
run 1
press farm_0/button_research
read Opens rank 2 60
press button_completenow
wait CurrencyConfirmScreen 60
run 1
press buymidhc_btn
gone CurrencyConfirmScreen 60
run 1
open BuildingUpgradeScreen UI/CS_ModalBuildingUpgrade.swf:UpgradeModal {"unit": "nowhere"}
gone BuildingUpgradeScreen 60
open CityConfirmHealScreen UI/CS_ModalHealing.swf:ModalHealing {"villager": "nobody", "building": "farm"}
gone CityConfirmHealScreen 60
open MoraleScreen UI/MoraleScreen.swf:Morale
read Content people make more 60
)");
    const std::string log = contentOf("log");
    for (const char* answer : {"Begin research success", "Activity complete success"})
        EXPECT_THAT(log, HasSubstr(std::string(answer) + ": (QuenCore.ASObject) : ret : ok")) << answer;
    EXPECT_THAT(log, Not(HasSubstr("could not find movie clip")));
}
