// Plays battles of the game's own data without a screen, and runs each again to see that it computes alike.
#include "battle/sim/BattleState.h"
#include "battle/tools/ManyBattles.h"
#include "core/Log.h"
#include "core/NumberText.h"
#include "core/Pack.h"
#include "defs/BattleDefs.h"
#include "defs/CardDefs.h"
#include "defs/UnitDefs.h"

#include <cstdio>
#include <fstream>
#include <iostream>
#include <iterator>
#include <stdexcept>

using namespace ZOLBattle;

namespace {

// What the command line asks for. An empty path means that its option wasn't given. `rerun` is the
// file of a recorded battle, while `many.rerun` says whether playMany runs its battles again.
struct Arguments {
    BattleSetup setup;
    std::vector<std::string> scenarios;
    std::string record, replay, rerun;
    ManyOptions many;
    bool cards = false;
};

// Relies on kBotTypeNames having the order of BotType: the place of the name is the value. An
// unknown name throws, and main prints the message.
BotType botNamed(const std::string& name) {
    const auto* bot = std::ranges::find(kBotTypeNames, name);
    if (bot == kBotTypeNames.end()) throw std::invalid_argument("no bot " + name);
    return static_cast<BotType>(bot - kBotTypeNames.begin());
}

Arguments parse(int argc, char** argv) {
    Arguments given;
    for (int i = 1; i < argc; ++i) {
        const std::string argument = argv[i];
        // Takes the next word and moves `i` past it, so the loop doesn't read it as an argument of
        // its own. An option at the very end throws instead of reading beyond the list.
        const auto value = [&]() -> std::string {
            if (i + 1 >= argc) throw std::invalid_argument(argument + " needs a value");
            return argv[++i];
        };
        // A choice of the player's bot, or to be idle, also sets fixedBots; otherwise playMany
        // would overrule it with bots in turn. Words that don't start with two dashes are gathered
        // as scenarios, while an option given twice keeps its last value.
        if (argument == "--deck")
            given.setup.player.deck = value();
        else if (argument == "--foe-deck")
            given.setup.opponent.deck = value();
        else if (argument == "--bot")
            given.setup.player.bot = botNamed(value()), given.many.fixedBots = true;
        else if (argument == "--idle")
            given.setup.player.bot = BotType::None, given.setup.isIdle = given.many.fixedBots = true;
        else if (argument == "--foe-bot")
            given.setup.opponent.bot = botNamed(value());
        else if (argument == "--seed")
            given.setup.seed = NumberText::parse<std::int64_t>(value());
        else if (argument == "--cards")
            given.cards = true;
        else if (argument == "--record")
            given.record = value();
        else if (argument == "--replay")
            given.replay = value();
        else if (argument == "--rerun")
            given.rerun = value();
        else if (argument == "--many")
            given.many.battles = NumberText::parse<std::int32_t>(value());
        else if (argument == "--threads")
            given.many.threads = std::max(1, NumberText::parse<std::int32_t>(value())); // none would play nothing
        else if (argument == "--once")
            given.many.rerun = false;
        else if (argument.starts_with("--"))
            throw std::invalid_argument("unknown argument " + argument);
        else
            given.scenarios.push_back(argument);
    }
    return given;
}

// Needs the loaded game, because the names of scenarios, decks and cards come from its data.
void printHelp(const BattleGame& game) {
    std::printf("battle SCENARIO... [--seed N] [--deck DECK] [--foe-deck DECK] [--bot BOT | --idle]\n"
                "                   [--foe-bot BOT]\n"
                "                   [--cards] [--record FILE] [--replay FILE]\n"
                "battle --rerun FILE                       a recorded battle again: names the first difference\n"
                "battle --many N [--threads N] [--once] [SCENARIO...] [as above]\n"
                "                                          tables of many battles, each compared with its rerun\n"
                "                                          unless --once is given, which is ten times as fast\n\n"
                "--cards   what each card did\n"
                "--record  the battle, to be rerun elsewhere\n"
                "--replay  what was to be seen of it; the game's BattleScreen shows it from a \"dbgReplayURL\"\n"
                "A deck has one of the names below, or is a list of cards: guard,scout. \":3\" behind it is a level.\n"
                "Without one the player gets cards drawn by the seed, at the level that the mission expects.\n"
                "Bot None plays any card at fixed places.\n\n");
    // Takes lists with different kinds of text, hence the std::string around each name. That
    // temporary lives until printf has returned.
    const auto print = [](const char* title, const auto& names) {
        std::printf("%s:", title);
        for (const auto& name : names) std::printf(" %s", std::string(name).c_str());
        std::printf("\n");
    };
    print("Scenarios", game.data->battleDefs->battleScenarios.keys());
    print("Decks", game.data->cardDefs->cardDeckDefsMap.keys());
    print("Cards", game.data->unitDefs->getCardTypes());
    print("Bots", kBotTypeNames);
}

void write(const std::string& path, const Bytes& bytes) {
    std::ofstream file(path, std::ios::binary);
    file.write(reinterpret_cast<const char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
    // The flush brings out what is still buffered, so a full disk shows here. A file that couldn't
    // be opened fails this test too, as the stream keeps its error state.
    if (!file.flush()) throw std::runtime_error("can't write " + path);
}

// These two give whether the rerun was equal.
bool report(const std::optional<BattleRecording::Difference>& difference) {
    if (difference)
        std::printf("rerun differs in frame %lld: %s\n", static_cast<long long>(difference->frame),
                    difference->value.c_str());
    else
        std::printf("rerun equal in every frame\n");
    return !difference;
}

// Only the path and the game's data matter here: decks, bots and seed from the command line aren't
// passed on.
bool rerun(const BattleGame& game, const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    if (!file) throw std::runtime_error("can't read " + path);
    // The empty braces are the end iterator, so this reads to the end of the file. Binary mode
    // keeps line ends in the data from being changed.
    const Bytes bytes{std::istreambuf_iterator<char>(file), {}};
    BattleRecording recording;
    recording.decode(bytes, *game.data);
    return report(recording.rerun(game.data));
}

const char* winnerName(std::int32_t winner) {
    switch (winner) {
    case BattleState::kWinResultAttacker: return "won";
    case BattleState::kWinResultOp: return "lost";
    case BattleState::kWinResultDraw: return "drawn";
    default: return "undecided";
    }
}

// Plays one scenario with the common set-up, prints its result and runs it again. Gives whether
// the rerun was equal. Exceptions aren't caught here, so one ends the whole run.
bool playOne(const BattleGame& game, const Arguments& given, const std::string& scenario) {
    // A copy, since the arguments serve the other scenarios too.
    BattleSetup setup = given.setup;
    setup.scenario = scenario;
    // The replay is asked for only if there is a file to write it to.
    const PlayedBattle battle(game, setup, {.replay = !given.replay.empty()});
    std::printf("%s: %s, %d stars, %.0f seconds, the lead changed %d times, %s\n", scenario.c_str(),
                winnerName(battle.winner), battle.stars, static_cast<double>(battle.frames) / 60, battle.leads,
                battle.digest.c_str());
    if (given.cards) {
        // One battle, so the means are its totals, and cards played at all pass the limit for the
        // last column.
        printCards(battle.playerCards, 1, *game.data);
        printCards(battle.opponentCards, 1, *game.data);
    }
    // Both files are written before the rerun, so they are there to look into when it differs or
    // throws.
    if (!given.record.empty()) write(given.record, battle.recording.encode());
    if (!given.replay.empty()) write(given.replay, Util::deflateGZIP(battle.replay));
    return report(battle.recording.rerun(game.data));
}

} // namespace

int main(int argc, char** argv) {
    // Messages go to stderr, so results on stdout can be piped or saved without them.
    Log::setLogger({}, {}, [](std::string_view message) { std::cerr << message << '\n'; });
    try {
        // Comes before the game is created, so a mistyped argument is reported without that work.
        Arguments given = parse(argc, argv);
        const BattleGame game;
        // A recorded battle goes before many battles, and those before single ones; the options of
        // the later modes are then ignored. The exit code is 0 when all was equal, 1 for a
        // difference or an error and 2 when only the help was printed.
        if (!given.rerun.empty()) return rerun(game, given.rerun) ? 0 : 1;
        if (given.many.battles > 0) {
            // No names means all scenarios of the data, as playMany needs a list to take turns in.
            if (given.scenarios.empty()) given.scenarios = game.data->battleDefs->battleScenarios.keys();
            return playMany(game, given.scenarios, given.setup, given.many) ? 0 : 1;
        }
        if (given.scenarios.empty()) {
            printHelp(game);
            return 2;
        }
        bool equal = true;
        // `&=` calls playOne every time, so the remaining scenarios are played after a difference
        // too. With `&&` in front of the call they would be skipped.
        for (const std::string& scenario : given.scenarios) equal &= playOne(game, given, scenario);
        return equal ? 0 : 1;
    } catch (const std::exception& error) {
        // Errors in arguments, files and single battles end up here. playMany instead notes the
        // exception of a battle in its outcome and goes on.
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
