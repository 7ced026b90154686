/*
 * Plays many battles on worker threads, then adds up their outcomes and prints tables. The set-ups
 * are all made beforehand; each worker takes the next free index and stores the outcome at that
 * index. Adding up starts when all workers are done and goes by index, so the order in which
 * threads finish doesn't change the tables. Battle i belongs to scenario i modulo their number,
 * both where set-ups are made and where rows are filled, and the two must agree.
 */
#include "battle/tools/ManyBattles.h"

#include "battle/sim/BattleState.h"
#include "defs/BattleDefs.h"
#include "defs/BattleScenario.h"
#include "defs/CardDef.h"
#include "defs/UnitDefs.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <cstdio>
#include <thread>

namespace ZOLBattle {

namespace {

// What is kept of a battle after the PlayedBattle itself is gone. An empty problem means that
// nothing went wrong.
struct Outcome {
    std::int32_t winner = 0, stars = 0, leads = 0;
    std::int64_t frames = 0;
    // True from the start, so a duel that threw before it had a result isn't counted as ended
    // against its score.
    bool asScored = true;
    PlayedBattle::Cards playerCards, opponentCards;
    std::string problem;
};

// Exceptions must not leave this function: one that got out of a worker thread would end the whole
// program. They become the problem of this one battle, as a difference in the rerun does.
Outcome play(const BattleGame& game, const BattleSetup& setup, bool rerun) {
    Outcome outcome;
    try {
        const PlayedBattle battle(game, setup, {.recording = rerun});
        // Stored before the rerun, so the figures of the battle stay even if the rerun differs or
        // throws.
        outcome = {.winner = battle.winner,
                   .stars = battle.stars,
                   .leads = battle.leads,
                   .frames = battle.frames,
                   .asScored = battle.endedAsScored(),
                   .playerCards = battle.playerCards,
                   .opponentCards = battle.opponentCards};
        if (!rerun) return outcome;
        if (const auto difference = battle.recording.rerun(game.data))
            outcome.problem = "frame " + std::to_string(difference->frame) + ": " + difference->value;
    } catch (const std::exception& error) {
        outcome.problem = error.what();
    }
    return outcome;
}

void add(PlayedBattle::Cards& sum, const PlayedBattle::Cards& cards) {
    for (const auto& [type, card] : cards) {
        // A card type that is new to the sum gets its entry here.
        PlayedBattle::Card& total = sum[type];
        total.played += card.played;
        total.kills += card.kills;
        total.damage += card.damage;
    }
}

// One line of the table: all battles of a scenario.
class Row {
public:
    void add(const Outcome& outcome, BotType bot) {
        const bool won = outcome.winner == BattleState::kWinResultAttacker;
        _battles++;
        _won += won;
        _lost += outcome.winner == BattleState::kWinResultOp;
        _stars += outcome.stars;
        _leads += outcome.leads;
        _frames += outcome.frames;
        // The bot's number is the index, so it must be below the count of kBotTypeNames.
        auto& [battles, wins] = _byBot[static_cast<std::size_t>(bot)];
        battles++;
        wins += won;
    }
    void print(const std::string& name) const {
        // A row stays empty when there are fewer battles than scenarios; the 1 then avoids a
        // division by zero.
        const auto mean = [&](std::int64_t sum) { return static_cast<double>(sum) / std::max(1, _battles); };
        // Drawn is what is left of all battles after the won and lost ones, so any other result is
        // in it too. 3600 frames make 60 seconds.
        std::printf("%-10s %5d %5d %5d %5d %6.1f %6.0f %6.1f  ", name.c_str(), _battles, _won, _lost,
                    _battles - _won - _lost, mean(_stars), mean(_frames) / 60, mean(_leads));
        for (const auto& [battles, wins] : _byBot) {
            // Whole percents, rounded down: 2 wins in 3 battles give 66. A bot without battles
            // gets a dash instead of a division by zero.
            if (battles > 0)
                std::printf(" %6d%%", wins * 100 / battles);
            else
                std::printf("       -");
        }
        std::printf("\n");
    }

private:
    int _battles = 0, _won = 0, _lost = 0;
    std::int64_t _stars = 0, _leads = 0, _frames = 0;
    // Battles and wins for each bot, in the order of kBotTypeNames.
    std::array<std::pair<int, int>, kBotTypeNames.size()> _byBot;
};

} // namespace

// `battles` is what the sums are divided by and must be above zero. With 1 the columns show the
// plain totals of a single battle.
void printCards(const PlayedBattle::Cards& cards, double battles, ZOLCore::DataSet& data) {
    constexpr double kPlayed = 0.1; // in a battle; of what is played less, missions have placed the most
    std::vector<std::pair<std::string, PlayedBattle::Card>> sorted(cards.begin(), cards.end());
    // Most damage first; the stable sort leaves cards with equal damage in the order of the
    // container.
    std::ranges::stable_sort(sorted, std::greater(), [](const auto& entry) { return entry.second.damage; });
    std::printf("%-10s %8s %8s %8s %16s\n", "", "played", "kills", "damage", "for one energy");
    for (const auto& [type, card] : sorted) {
        const auto mean = [&](std::int64_t sum) { return static_cast<double>(sum) / battles; };
        std::printf("%-10s %8.2f %8.2f %8.0f", type.c_str(), mean(card.played), mean(card.kills), mean(card.damage));
        const auto def = data.unitDefs->getCardDef(ZOLCore::UnitClassIdentifier(Text(type)), data);
        // Damage 600 and 2 plays in a battle at a cost of 3 give 600 / 2 / 3 = 100. The limit on
        // plays also keeps zero out of the division: a card played once in 20 battles has 0.05 and
        // gets no figure.
        if (def && def->cost > Fix64::Zero && mean(card.played) >= kPlayed)
            std::printf(" %16.0f", mean(card.damage) / mean(card.played) / static_cast<double>(def->cost));
        std::printf("\n");
    }
}

// `scenarios` must not be empty, since its size is a divisor below.
bool playMany(const BattleGame& game, const std::vector<std::string>& scenarios, const BattleSetup& setup,
              const ManyOptions& options) {
    const int battles = options.battles;
    std::vector<BattleSetup> setups(static_cast<std::size_t>(battles), setup);
    // With 3 scenarios, battle 7 is of scenario 1 in round 2: its seed is the given one plus 2.
    // All scenarios of a round share seed and bot, so their rows compare like with like.
    for (std::size_t i = 0; i < setups.size(); ++i) {
        setups[i].scenario = scenarios[i % scenarios.size()];
        const std::size_t round = i / scenarios.size();
        setups[i].seed = setup.seed + static_cast<std::int64_t>(round);
        if (!options.fixedBots) setups[i].player.bot = static_cast<BotType>(round % kBotTypeNames.size());
    }

    // Has its full size before the threads start and isn't resized, so each worker can write to
    // its own element without a lock.
    std::vector<Outcome> outcomes(setups.size());
    std::atomic<std::size_t> next = 0;
    {
        // A jthread joins when it is destroyed, so the end of this block waits for all battles.
        // The outcomes may only be read after it.
        std::vector<std::jthread> workers;
        for (int i = 0; i < options.threads; ++i) {
            workers.emplace_back([&] {
                // The atomic increment gives each index to one worker only. Long battles don't
                // hold up the others, as nobody has a fixed share.
                for (std::size_t at = next++; at < setups.size(); at = next++)
                    outcomes[at] = play(game, setups[at], options.rerun);
            });
        }
    }

    std::vector<Row> rows(scenarios.size());
    PlayedBattle::Cards playerCards, opponentCards;
    int unequal = 0, duels = 0, unfair = 0;
    for (std::size_t i = 0; i < setups.size(); ++i) {
        const Outcome& outcome = outcomes[i];
        const auto scenario = game.data->battleDefs->getBattleScenario(setups[i].scenario);
        // Only duels are checked for ending as their score says.
        if (scenario && scenario->missionType == BattleScenario::MissionType::PVP) {
            duels++;
            unfair += !outcome.asScored;
        }
        if (!outcome.problem.empty()) {
            // Battles that threw count here as well as those whose rerun differed. The line names
            // scenario and seed, to find the battle again.
            unequal++;
            std::printf("%s --seed %lld: %s\n", setups[i].scenario.c_str(), static_cast<long long>(setups[i].seed),
                        outcome.problem.c_str());
        }
        rows[i % scenarios.size()].add(outcome, setups[i].player.bot);
        add(playerCards, outcome.playerCards);
        add(opponentCards, outcome.opponentCards);
    }
    // The widths here must match those in Row::print, or the columns shift.
    std::printf("%-10s %5s %5s %5s %5s %6s %6s %6s   won by", "", "all", "won", "lost", "drawn", "stars", "secs",
                "leads");
    for (const char* bot : kBotTypeNames) std::printf(" %s", bot);
    std::printf("\n");
    for (std::size_t i = 0; i < scenarios.size(); ++i) rows[i].print(scenarios[i]);
    std::printf("\nThe player's cards, in a battle:\n");
    printCards(playerCards, battles, *game.data);
    std::printf("\nThe opponents':\n");
    printCards(opponentCards, battles, *game.data);
    if (duels > 0) std::printf("\n%d of %d duels ended as their score says.\n", duels - unfair, duels);
    if (options.rerun)
        std::printf("\n%d of %d battles were equal in every frame when run again.\n", battles - unequal, battles);
    // Without reruns this is false only if a battle threw.
    return unequal == 0;
}

} // namespace ZOLBattle
