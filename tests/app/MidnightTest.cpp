// Whoever plays across midnight, on a line that holds his calls back until the new day: the server refuses nothing, the
// game goes on.
#include "core/ClockShift.h"
#include "core/Json.h"
#include "tests/app/Faults.h"
#include "tests/app/WonMissions.h"

#include <chrono>
#include <thread>

namespace {

// What somebody of his level is told first.
const std::string kLetters =
    "wait ConfirmPurchaseScreenLoopOffer 240\nrun 1\nback\ngone ConfirmPurchaseScreenLoopOffer 20\n"
    "wait PopupNotificationScreen 20\nrun 1\nback\ngone PopupNotificationScreen 20\nrun 1\n";

class Midnight : public Faults {
protected:
    ~Midnight() override {
        hold(false);
        setClockShift(0);
        Log::setLogger({}, {}, {});
    }

    // He does something in the old day's last minutes, and it arrives in the new one. Midnight doesn't come before he
    // is done, however slow the machine is.
    static std::string late(const std::string& presses) {
        return "# evening\nlater 23:58:00\nrun 0.5\n" + presses +
               "run 0.5\n# midnight\nlater 00:00:05\nrun 1\n# the line\nrun 1\n";
    }

    Events lateness() {
        return {{"evening",
                 [this] {
                     // What is still under way belongs to the time before, and its reply tells the game the time.
                     std::this_thread::sleep_for(std::chrono::seconds(2));
                     hold(true);
                     moveClockTo(86'280);
                 }},
                {"midnight", [] { moveClockTo(5); }},
                {"the line", [this] { hold(false); }}};
    }

    void change(const char* section, const std::function<void(ASObject&)>& edit) {
        const ObjectRef record = accounts.section(account(), section);
        edit(*record);
        accounts.store(account(), section, record);
    }
    void makeRich() {
        change("userDetails", [](ASObject& purse) {
            for (const char* money : {"hardC", "caSoftC", "sSoftC", "cSoftC", "caETicket", "sETicket"})
                purse.put(money, 5000);
            purse.put("teamXP", 5500); // far from the next level
        });
        accounts.store(account(), "battleMission", wonBefore("m9", *content));
        change("shootMission", [](ASObject& missions) {
            missions.put("sh1", ASObject::make({{"stars", 7}, {"wins", 1}, {"attempts", 1}}));
        });
    }
    // They wait for him until he collects them.
    void finishQuests() {
        const Value groups = accounts.value(account(), "quests");
        for (const Value& group : *groups.array())
            if (group.object()->get("group") == Value("daily_ca"))
                group.object()->put("quests",
                                    Json::decode(R"([{"win3": [3], "from": [-3]}, {"raid3": [3], "from": [-3]}])"));
        accounts.store(account(), "quests", groups);
    }
};

} // namespace

TEST_F(Midnight, StopsNobody) {
    std::vector<std::string> refusals;
    Log::setLogger(
        {}, [&](std::string_view line) { refusals.emplace_back(line); },
        [&](std::string_view line) { refusals.emplace_back(line); });
    play("wait LoginScreen 60\npress play_button\nwait CombatHubScreen 240\nrun 2\n");
    makeRich();
    finishQuests();

    // As often as he may, on both days.
    const auto raid = [](const char* row) {
        return "press btn_raid\nwait RaidScreen 20\nrun 0.5\npress raid_tickets_anchor/" + std::string(row) +
               "/btn_raid\n";
    };
    const std::string raided = "wait RaidResultsScreen 20\nrun 1\npress close_button\nrun 0.5\npress "
                               "close_button\ngone RaidResultsScreen 20\nrun 1\n";
    const std::string buyTickets = "press huntTickets\nwait ConfirmPurchaseScreen_MultiUse 20\nrun 0.5\n"
                                   "press buysingle_SC_btn\ngone ConfirmPurchaseScreen_MultiUse 20\n";
    play(kLetters +
             "press btn_battlemap\nwait CombatCampaignMapScreen 20\nrun 1\npress m8\n"
             "wait CAPreMissionModalScreen 20\nrun 1\n" +
             late(raid("[1]")) + raided + raid("[1]") + raided +
             "back\ngone CAPreMissionModalScreen 20\nback\ngone CombatCampaignMapScreen 20\nrun 1\n"
             "press menuitem_3\nwait ShooterHubScreen 60\nrun 1\n"
             "press btn_battlemap\nwait ShooterCampaignMapScreen 20\nrun 1\npress sh1\nwait SHPreMissionModalScreen "
             "20\nrun 1\n" +
             late(raid("[1]")) + raided + raid("[1]") + raided +
             "back\ngone SHPreMissionModalScreen 20\nback\ngone ShooterCampaignMapScreen 20\nrun 1\n"
             "press menuitem_4\nwait StoreScreen 20\nrun 1\n" +
             late(buyTickets) + buyTickets + "read Sold out 10\n" + "press menuitem_0\nwait QuestsScreen 20\nrun 1\n" +
             late("press win3/collect_btn\n") + "press raid3/collect_btn\nrun 2\nwait QuestsScreen 1\n",
         lateness());
    EXPECT_THAT(refusals, testing::IsEmpty());
}

// On a Sunday the week of the duels' prizes and of the event for those who spend ends with the day.
TEST_F(Midnight, EndsTheWeekOfDuelsAndSpenders) {
    constexpr std::int64_t kHour = 3600, kDay = 24 * kHour, kWeek = 7 * kDay,
                           kSunday = 3 * kDay + 7 * kHour; // in the morning; from a Thursday on
    later = (kSunday - Date::currentTimeSecs() % kWeek + kWeek) % kWeek;
    setClockShift(later * 1000);
    std::vector<std::string> refusals;
    Log::setLogger(
        {}, [&](std::string_view line) { refusals.emplace_back(line); },
        [&](std::string_view line) { refusals.emplace_back(line); });
    const std::string newList = "read 6 of 6 still stand 60\nrun 1\n",
                      toRivals = "press btn_pvp\nwait PvpHubScreen 60\n" + newList;
    play("wait LoginScreen 60\npress play_button\nwait CombatHubScreen 240\nrun 2\n" +
         toRivals); // as strong as he is now
    makeRich();
    change("battleCards", [](ASObject& cards) {
        for (const auto& [type, card] : cards) {
            card.object()->put("evo", 2);
            card.object()->put("xp", 100'000);
        }
    });

    // A new list is due every eight hours. He can't attack out of the last one while it comes, and it waits while he
    // looks at a rival.
    Events events = lateness();
    events["eight"] = [this] {
        moveClockTo(8 * kHour);
        hold(true);
    };
    events["four"] = [] { moveClockTo(16 * kHour); };
    const std::string duel = "back\ngone PvpHubScreen 20\nrun 2\n# eight\nlater 08:00:05\npress btn_pvp\n"
                             "wait SyncScreen 20\n# the line\n" +
                             newList +
                             "press 82%,46%\nwait PrePvpCombatScreen 60\nrun 2\n# four\nlater 16:00:05\nrun 2\n"
                             "press btn_start\nwait battle_begin 240\n";

    // A duel that begins in one week and ends in the other, and a new list on the next evening.
    play(kLetters + toRivals + duel + late("") +
             "until PostCombatModalScreenCA 200 drag cardslot1/card_anchor 38%,52% 0.1; run 1 0.2; drag "
             "cardslot2/card_anchor 60%,52% 0.1; run 1 0.2\n"
             "until PvpHubScreen 60 press 50%,20%; run 0.3\nrun 2\n" +
             newList + "press refresh_btn\n" + newList + "# four\nlater 16:00:05\nrun 2\n" + newList +
             late("press refresh_btn\n") + newList,
         events);

    // What is spent in the last minutes counts for the new week.
    later += kWeek;
    setClockShift(later * 1000);
    std::string crate = "wait GachaScreen 20\nrun 1\n";
    for (int i = 0; i < 6; i++) crate += "press 50%,20%\nrun 2\n";
    play("wait CombatHubScreen 240\nrun 3\npress menuitem_4\nwait StoreScreen 20\nrun 1\n"
         "press crate\nwait ConfirmPurchaseScreenGacha 20\nrun 1\n" +
             late("press buyHC_btn\n") + crate +
             "gone GachaScreen 20\npress btn_claim\nwait TieredSpendScreen 20\nread 25 to go 10\n",
         lateness());
    EXPECT_THAT(refusals, testing::IsEmpty());
}
