/*
 * Plays one battle from a setup and gathers the figures told about it afterwards. Decks and levels
 * are settled first and go into the run's parameters. While the simulation runs, one callback
 * shows the state to the recording, to the count of lead changes and to the record of which card
 * each unit came from. The totals are read from the final state, and the per-card sums need that
 * record, so they come last.
 */
#include "battle/tools/PlayedBattle.h"

#include "battle/sim/BattleUnitFactory.h"
#include "battle/sim/DbgReplaySeq.h"
#include "core/NumberText.h"
#include "defs/UnitClass.h"
#include "rules/BattleResult.h"
#include "rules/CardLevels.h"
#include "tests/battle/GameBattle.h"

namespace ZOLBattle {

// Moves each computer's deck out of its scenario into `computerDecks`. The scenario is copied
// first and the copy put in its place, so the object that the map held before keeps its deck.
BattleGame::BattleGame() : data(gamebattle::data()) {
    auto& scenarios = data->battleDefs->battleScenarios;
    for (const std::string& id : scenarios.keys()) {
        auto scenario = std::make_shared<BattleScenario>(*scenarios[id]);
        // The deck must be saved before the next line empties it. A scenario without one gets no
        // entry, and playerOf then draws cards for an opponent without a named deck.
        if (!scenario->aiDeck.isNull()) computerDecks.put(id, scenario->aiDeck.str());
        scenario->aiDeck = {};
        scenarios.put(id, std::move(scenario));
    }
}

namespace {

constexpr std::int64_t kMaxFrames = 60 * 60 * 10;

// ---- the decks

using Deck = BattlePlayer::CardList;

// Draws without putting back, until the deck is full or no card types are left. The generator is
// its own and starts from `seed`, so the same seed and the same list of types give the same deck.
Deck drawnCards(const DataSet& data, std::int64_t seed) {
    std::vector<std::string> all = data.unitDefs->getCardTypes();
    BattleRandom random;
    random.init(seed);
    Deck cards;
    while (!all.empty() && static_cast<std::int32_t>(cards.size()) < data.cardDefs->maxDeckSize) {
        const auto drawn = all.begin() + random.nextInt(static_cast<std::int32_t>(all.size()));
        cards.emplace_back(*drawn);
        all.erase(drawn);
    }
    return cards;
}

Deck namedCards(const DataSet& data, const std::string& names) {
    // A deck's name goes before a card's: a text that is both gives the whole deck.
    if (const CardDeckDef* def = data.cardDefs->getCardDeckDef(names)) return def->cardsList;
    Deck cards;
    std::istringstream list(names);
    // Pieces are taken as they stand: "a, b" looks for a card " b" with its blank. A comma at the
    // very end adds no empty piece.
    for (std::string card; std::getline(list, card, ',');) {
        if (std::ranges::count(data.unitDefs->getCardTypes(), card) == 0)
            throw KeyNotFoundError("no deck and no card " + card);
        cards.emplace_back(card);
    }
    return cards;
}

BattlePlayer playerOf(const BattleGame& game, const BattleSetup& setup, bool attacker, std::int32_t usualLevel) {
    const DataSet& data = *game.data;
    const BattleSetup::Side& side = attacker ? setup.player : setup.opponent;
    // "rush:3" gives the names "rush" and level 3, and ":3" gives no names but still a level.
    // Without a colon the whole text is names and `usualLevel` holds.
    const std::size_t colon = side.deck.find(':');
    std::string names = side.deck.substr(0, colon);
    const std::string* ofComputer = game.computerDecks.find(setup.scenario);
    if (names.empty() && !attacker && ofComputer) names = *ofComputer;
    auto deck =
        std::make_shared<Deck>(names.empty() ? drawnCards(data, setup.seed * 2 + attacker) : namedCards(data, names));
    const std::int32_t level =
        colon == std::string::npos ? usualLevel : NumberText::parse<std::int32_t>(side.deck.substr(colon + 1));
    // The deck is this player's own copy, so the levels don't reach the deck definition. The XP
    // below is reckoned from the cards with these levels, so this has to come first.
    for (UnitClassIdentifier& card : *deck) ZOL::setCardLevel(*data.unitDefs, card, level);
    const std::int64_t xp = ZOL::vehicleXPOf(*data.unitDefs, *deck);
    // The scenario's behaviour tree is the opponent's.
    return {attacker ? 0 : 1,
            attacker ? "player" : "opponent",
            attacker,
            side.bot,
            attacker ? "rush" : Text(),
            std::move(deck),
            xp};
}

BattleRunParams paramsOf(const BattleGame& game, const BattleSetup& setup, bool withReplay) {
    BattleRunParams params;
    params._scenarioID = setup.scenario;
    params._randSeed = setup.seed;
    params._pauseOnWaveChange = false;
    params._recordStats = true;
    params._dbgReplayRecord = withReplay;
    std::int32_t usualLevel = 0;
    // The first mission in the map's order that fights this scenario gives the campaign and the
    // usual level. That level goes to both sides. Without such a mission it stays 0.
    for (const auto& [id, mission] : game.data->battleDefs->battleCampaignsMap) {
        if (mission->scenario != setup.scenario) continue;
        params._campaignID = id;
        params._opLevels = mission->opLevels;
        const ASObject* first = mission->opLevels ? mission->opLevels->get(0).object() : nullptr;
        if (first) usualLevel = first->getInteger("min", 0);
        break; // others fight it again, for the city
    }
    // The attacker goes in first, so that each player's place in the list matches the number
    // playerOf gives it: 0, then 1.
    for (const bool attacker : {true, false})
        params._battlePlayers.push_back(playerOf(game, setup, attacker, usualLevel));
    return params;
}

// ---- what happened

// Counts changes of the lead: a side leads when its buildings have clearly more of their health left.
class Lead {
public:
    void look(const BattleState& state) {
        const Fix64 difference = health(state, BattleUnit::Flag_Attacker) - health(state, BattleUnit::Flag_Opponent);
        // Within 0.03 nobody leads and the last leader is remembered. Shares of 0.80 to 0.70 make
        // the attacker leader, 0.71 to 0.70 changes nothing, and 0.60 to 0.70 then counts one
        // change. The first leader counts as none, since `_leader` is still 0.
        if (Fix64::Abs(difference) < Fix64(0.03f)) return;
        const int leader = difference > Fix64::Zero ? 1 : -1;
        changes += _leader != 0 && leader != _leader;
        _leader = leader;
    }
    std::int32_t changes = 0;

private:
    // Of the buildings that stood at the start, as a share.
    Fix64 health(const BattleState& state, std::uint32_t side) {
        Fix64 sum;
        for (const BattleUnit* u : state._unitFactory->getStructures()) {
            // Buildings with a card instance are left out, so playing one doesn't raise a side's
            // share.
            if (u->checkFlags(side) && u->_cardInstanceID < 0) sum += u->_health;
        }
        // The whole is the largest sum seen so far: 4000 at first and 3000 later give 0.75. A side
        // without such buildings gets 0 and no division.
        Fix64& whole = _whole[side];
        whole = Fix64::Max(whole, sum);
        return whole > Fix64::Zero ? sum / whole : Fix64::Zero;
    }

    std::map<std::uint32_t, Fix64> _whole;
    int _leader = 0;
};

// Which card each unit came from. What a unit lets loose belongs to its card.
class Origins {
public:
    void look(const BattleState& state) {
        const auto& units = state._unitFactory->getUnits();
        // Goes from the back and stops at the first known unit, so a frame without new units costs
        // one lookup. This relies on new units standing behind the known ones.
        for (auto u = units.rbegin(); u != units.rend() && !_cards.contains((*u)->_idkey); ++u) {
            const auto parent = _cards.find((*u)->_groupParentID);
            // The parent's entry already names its card, so the name passes down through
            // generations. Entries stay after a unit is gone, which countCards needs at the end.
            _cards[(*u)->_idkey] = parent == _cards.end() ? (*u)->_unitClass->id.baseType.str() : parent->second;
        }
    }
    std::string of(std::int32_t unit, const std::string& type) const {
        const auto card = _cards.find(unit);
        return card == _cards.end() ? type : card->second;
    }

private:
    std::map<std::int32_t, std::string> _cards;
};

// Sums the unit records by side and card. A unit that `origins` never saw counts under its own
// type.
void countCards(const BattleState& state, const Origins& origins, PlayedBattle& battle) {
    using StatType = BattleStats::StatType;
    for (const auto& [key, value] : *state._stats.getCachedStat(StatType::UnitStats)) {
        const ASObject& record = *value.object();
        const std::string type = record.get("t").object()->get("t").as<std::string>();
        PlayedBattle::Cards& cards = record.get("atk").as<bool>() ? battle.playerCards : battle.opponentCards;
        PlayedBattle::Card& card = cards[origins.of(NumberText::parse<std::int32_t>(key), type)];
        // Each record's damage becomes a whole number before it is added, so fractions don't add
        // up across units.
        card.damage += static_cast<std::int64_t>(record.get("dg").as<Fix64>());
        card.kills += record.getLong("k", 0);
    }
    for (const bool attacker : {true, false}) {
        const auto uses = attacker ? StatType::CardUseAtk : StatType::CardUseOp;
        // Uses are already kept by card type and need no origin. A card whose units left no record
        // gets its entry here.
        for (const auto& [type, count] : *state._stats.getCachedStat(uses))
            (attacker ? battle.playerCards : battle.opponentCards)[std::string(type)].played +=
                count.as<std::int64_t>();
    }
}

} // namespace

PlayedBattle::PlayedBattle(const BattleGame& game, const BattleSetup& setup, Take take) {
    // Declared before the simulation, and so destroyed after it: the simulation is started with a
    // pointer to this object's battle data.
    const gamebattle::Mission mission(*game.data, setup.scenario);
    BattleSim sim(game.data);
    gamebattle::start(sim, mission.battleDef, &mission.battleData, paramsOf(game, setup, take.replay));
    Lead lead;
    Origins origins;
    const auto look = [&](const BattleState& state) {
        if (take.recording) recording.addFrame(state);
        origins.look(state);
        if (state._curFrame % 30 == 0) lead.look(state);
    };
    // Shows the opening state before any frame is played, so that the units and the buildings'
    // full health at the start are known.
    look(sim.getCurState());
    const BattleState& state = gamebattle::play(sim, kMaxFrames, look, setup.isIdle);
    if (take.recording) recording.setInputs(sim);

    winner = state._winner;
    stars = state.buildUserResult(true).numStars;
    // Crosswise: what the opponent lost is what the player destroyed.
    destroyed = state._missionState._opStats.buildingsLost();
    lost = state._missionState._atkStats.buildingsLost();
    frames = state._curFrame;
    leads = lead.changes;
    digest = gamebattle::digest(state);
    countCards(state, origins, *this);
    if (take.replay && sim._dbgReplaySeq) replay = sim._dbgReplaySeq->getBytes().toArray();
}

// Whether the result is the one that the buildings alone would give: 3 destroyed and 1 lost ask
// for the attacker, equal numbers for a draw.
bool PlayedBattle::endedAsScored() const {
    return winner == (destroyed > lost   ? BattleState::kWinResultAttacker
                      : destroyed < lost ? BattleState::kWinResultOp
                                         : BattleState::kWinResultDraw);
}

} // namespace ZOLBattle
