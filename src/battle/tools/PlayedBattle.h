// One battle of the game's own data from its first frame to its end, and what there is to say about it.
#pragma once

#include "battle/ai/BotType.h"
#include "battle/sim/BattleRecording.h"
#include "core/ASMap.h"

#include <map>
#include <string>

namespace ZOLBattle {

// The game data, and apart from them the decks of the missions' computers: in data that name them no other would count.
struct BattleGame {
    BattleGame();

    DataSetRef data;
    ASMap<std::string, std::string> computerDecks; // by scenario
};

struct BattleSetup {
    struct Side {
        // A deck of the game data, or cards with commas between them; ":3" behind sets their level. Empty: cards drawn
        // by the seed, or the deck of the mission's computer.
        std::string deck;
        BotType bot;
    };
    std::string scenario;
    std::int64_t seed = 1;
    Side player{"", BotType::Generic}, opponent{"", BotType::BTree};
    bool isIdle = false; // the player plays no card, unless a bot does
};

struct PlayedBattle {
    // What a card's units did, those included that they let loose themselves.
    struct Card {
        std::int64_t played = 0, kills = 0, damage = 0;
    };
    using Cards = std::map<std::string, Card, std::less<>>;

    struct Take {
        bool recording = true, replay = false; // the first costs ten times as much as the battle itself
    };
    PlayedBattle(const BattleGame& game, const BattleSetup& setup, Take take);

    std::int32_t winner = 0, stars = 0;
    std::int32_t destroyed = 0, lost = 0; // buildings: the score that a duel shows
    bool endedAsScored() const;
    std::int64_t frames = 0;
    std::int32_t leads = 0; // how often the side whose buildings stand better changed
    std::string digest;     // of the last frame's verify stream
    Cards playerCards, opponentCards;
    BattleRecording recording;
    Bytes replay;
};

} // namespace ZOLBattle
