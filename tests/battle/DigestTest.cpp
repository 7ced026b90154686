// Battles of every mode must compute alike: when run again, on another thread, in a copy, and as they always did.
#include "battle/sim/BattleItem.h"
#include "battle/sim/BattleItemFactory.h"
#include "battle/sim/BattleUnit.h"
#include "battle/sim/BattleUnitFactory.h"
#include "battle/units/BattleWaveDef.h"
#include "tests/battle/GameBattle.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <future>

using namespace ZOLBattle;

namespace {

// A minute at 60 frames a second. A battle that lasts longer is digested at this frame, so another
// value changes its digest and calls for a new file.
constexpr std::int64_t kFrames = 3600;
const std::string kFile = ZOL_SOURCE_DIR "/tests/battle/digests.txt";
// The comparison starts at the file's first byte, this head included: change a word here and the
// test fails until the file is written anew.
const std::string kHead = "# Seeded battles, each with a digest of its state after a minute or at its end. When rules "
                          "or data of the game are\n"
                          "# changed on purpose, this writes the file anew:\n"
                          "#     RENEW_DIGESTS=1 build/sanitize/bin/test_battle --gtest_filter='BattleDigest*'\n";

struct Battle {
    const char* name;
    const char* scenario;
    // With BotType::None as the player, gamebattle::play() tries a card for him once a second;
    // with another type that script is off.
    BotType player, opponent;
    const char* campaign = nullptr; // gives the opponent's levels
    bool live = false;
    const char* nextWave = nullptr; // the scenario whose map follows
};

// Names and order of the rows make the lines of the digest file, so a row that is added, moved or
// renamed needs a new file too.
const Battle kBattles[] = {
    {"destroy", "m1", BotType::None, BotType::BTree},
    {"destroy_levels", "m5", BotType::Generic, BotType::BTree, "m5"},
    {"waves", "m7", BotType::Generic, BotType::BTree, "m7"},
    {"escort", "m11", BotType::Generic, BotType::BTree},
    {"first_kill", "first_kill", BotType::None, BotType::Generic},
    {"duel", "duel", BotType::Generic, BotType::Generic},
    {"duel_live", "blitz", BotType::Random, BotType::BTree, nullptr, true},
    {"specimens", "specimens", BotType::None, BotType::BTree}, // what no card does
    {"two_maps", "m3", BotType::Random, BotType::Random, "m16", false, "m4"},
};

DataSetRef dataWithAllModes() {
    DataSetRef data = gamebattle::data();
    auto& scenarios = data->battleDefs->battleScenarios;
    // A copy, so that m2 keeps its own mission type. The map's name is copied along, so first_kill
    // is fought on the map of m2.
    auto firstKill = std::make_shared<BattleScenario>(*scenarios["m2"]);
    firstKill->missionType = BattleScenario::MissionType::FirstKill;
    scenarios.put("first_kill", firstKill);
    return data;
}

class SeededBattle {
public:
    // The seed is 11 for each battle, so two objects made from the same row start alike.
    SeededBattle(const DataSetRef& data, const Battle& battle) : sim(data), hasNextWave(battle.nextWave) {
        gamebattle::Mission mission(*data, battle.scenario);
        // The first wave of the other map is appended to this battle's own. That has to happen
        // before start() hands the definition to the sim.
        if (hasNextWave)
            mission.battleDef._waves.push_back(gamebattle::Mission(*data, battle.nextWave).battleDef.getWave(0));
        BattleRunParams params = gamebattle::params(*data, battle.scenario, 11, battle.opponent);
        params._battlePlayers[0]._aiType = battle.player;
        params._pvpClient = battle.live;
        if (battle.campaign) {
            params._campaignID = battle.campaign;
            params._opLevels = data->battleDefs->battleCampaignsMap[battle.campaign]->opLevels;
            params._rband = Fix64(2);
        }
        gamebattle::start(sim, mission.battleDef, &mission.battleData, params);
        sim.setServerMaxFrame(kFrames);
    }

    // The argument is the frame to reach, not a number to add: play(1800) and then play(3600) goes
    // on from 1800. With a second map, the call that crosses frame 900 stops there and fells the
    // opponent's structures to win the wave. Played in one go or in halves, the battle is thus
    // interrupted at the same frame, without which the digests could not agree.
    BattleState& play(std::int64_t frames) {
        static constexpr std::int64_t kWaveWon = 900;
        if (hasNextWave && sim._simCurFrame < kWaveWon && frames > kWaveWon) {
            const BattleState& state = gamebattle::play(sim, kWaveWon);
            for (const BattleUnit* unit : state._unitFactory->getStructures()) {
                if (BattleUnit::isOpponent(unit->_flags)) sim.debugKillUnit(state, unit->_idkey);
            }
        }
        return gamebattle::play(sim, frames);
    }

    BattleSim sim;

private:
    bool hasNextWave;
};

} // namespace

TEST(BattleDigestTest, SeededBattlesComputeAlikeEverywhere) {
    const DataSetRef data = dataWithAllModes();
    std::string digests = kHead;
    for (const Battle& battle : kBattles) {
        SCOPED_TRACE(battle.name);
        // Runs on its own thread while this one plays the same battle from the same data, so state
        // shared between sims can show up. The lambda holds references; the future waits in its
        // destructor, so they stay valid until the work is done.
        auto elsewhere = std::async(std::launch::async,
                                    [&] { return gamebattle::digest(SeededBattle(data, battle).play(kFrames)); });
        SeededBattle here(data, battle);
        // A reference to the sim's own state, so the copy has to be taken before the sim plays on.
        const BattleState& half = here.play(kFrames / 2);
        const auto copy = half.clone();
        // Scrap that is used again keeps the claims on it, and a copy has none to use again.
        for (const auto& scrap : half._itemFactory->_scrapCache)
            copy->_itemFactory->_scrapCache.push_back(scrap->clone());
        const BattleState& state = here.play(kFrames);
        const std::string digest = gamebattle::digest(state);
        // A battle in which nobody deploys would repeat itself easily and prove little.
        EXPECT_GT(state._missionState._atkStats._unitsDeployed + state._missionState._opStats._unitsDeployed, 0);
        // Waves count from 0: with a second map the battle must have got to 1, or that map would
        // go untested.
        EXPECT_GE(state._curWave, battle.nextWave ? 1 : 0);

        EXPECT_EQ(elsewhere.get(), digest);
        EXPECT_EQ(here.sim.localVerifyDeterminism(false), "ok");
        // The copy goes on from frame 1800 to wherever the sim stopped, which is earlier than 3600
        // if the battle ended first.
        copy->seekFrame(here.sim, state._curFrame, false);
        EXPECT_EQ(gamebattle::digest(*copy), digest);
        digests += std::string(battle.name) + " " + digest + "\n";
    }
    // Being set is enough, the value is not looked at. Returning here skips the comparison with
    // the old file.
    if (std::getenv("RENEW_DIGESTS")) {
        std::ofstream(kFile, std::ios::binary) << digests;
        return;
    }
    std::ifstream file(kFile, std::ios::binary);
    // A missing file reads as an empty string and so fails the comparison.
    const std::string known{std::istreambuf_iterator<char>(file), {}};
    EXPECT_EQ(digests, known) << "The same battles end otherwise than before. If that is wanted, see " << kFile;
}

// What makers can give a unit does something, though no card has it yet.
TEST(Specimens, FightByTheirOwnRules) {
    const DataSetRef data = gamebattle::data();
    const gamebattle::Mission mission(*data, "specimens");
    BattleSim sim(data);
    gamebattle::start(sim, mission.battleDef, &mission.battleData, gamebattle::params(*data, "specimens", 5));
    // Gathered over all frames with |=, since what they look for may be gone again by the end.
    bool hatched = false, dropped = false, fired = false, avenged = false;
    gamebattle::play(
        sim, 3600,
        [&](const BattleState& state) {
            for (const auto& unit : state._unitFactory->getUnits()) {
                if (!unit) continue;
                const std::string type = unit->_unitClass->id.baseType.str();
                hatched |= type == "roamer" && BattleUnit::isAttacker(unit->_flags);
                std::int32_t shots = -1;
                unit->getAmmoRecharge(shots);
                // Stays false for a unit whose shots are left at -1, and for a full magazine: of
                // eight shots, 8 does not count but 7 does.
                fired |= type == "specimenShooter" && shots >= 0 && shots < unit->_unitClass->ammoCap;
                avenged |= unit->hasDmgMult();
            }
            for (const auto& item : state._itemFactory->getItems()) dropped |= item != nullptr;
        },
        true);
    EXPECT_TRUE(hatched) << "by the hive, whom enemies came near";
    EXPECT_TRUE(dropped) << "scrap, by the puncher that was hit";
    EXPECT_TRUE(fired) << "of a shooter's eight shots";
    EXPECT_TRUE(avenged) << "by mourners, who hit harder";
    EXPECT_GT(sim.getCurState()._deathCount, 0) << "of mourners";
}
