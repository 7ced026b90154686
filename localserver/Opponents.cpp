#include "localserver/Opponents.h"

#include "core/Date.h"
#include "core/Digest.h"
#include "defs/BattleScenario.h"
#include "defs/CardDef.h"
#include "localserver/Commands.h"
#include "localserver/Definitions.h"
#include "localserver/Player.h"
#include "localserver/Rivals.h"
#include "rules/CardLevels.h"
#include "rules/CardRules.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace localserver {

using namespace QuenCore;
using ZOLBattle::EventMatchInfo;
using ZOLBattle::MatchUserInfo;
using ZOLCore::UnitClassIdentifier;

namespace {

constexpr const char* kMatches = "pvpMatches"; // no client sees it
constexpr std::int32_t kInSlot = 2;            // opponents
constexpr float kStep = 1.5f;                  // levels from one slot to the next

float meanLevel(const std::vector<UnitClassIdentifier>& deck) {
    float sum = 0;
    for (const UnitClassIdentifier& card : deck) sum += static_cast<float>(card.level);
    return deck.empty() ? 0 : sum / static_cast<float>(deck.size());
}

// As good a deck as he has: whoever shows a weak one meets nobody weaker for it.
std::vector<UnitClassIdentifier> bestCardsOf(Server& server, const std::string& account) {
    std::vector<UnitClassIdentifier> cards = Player(server, account).ownedCards();
    std::ranges::stable_sort(cards, std::ranges::greater(), &UnitClassIdentifier::level);
    const auto most = static_cast<std::size_t>(server.definitions().cards.maxDeckSize);
    cards.resize(std::min(cards.size(), most));
    return cards;
}

// What the cards are rated at, whatever their levels.
float worthOf(const Definitions& definitions, const std::vector<UnitClassIdentifier>& deck) {
    float worth = 0;
    for (const UnitClassIdentifier& card : deck)
        if (const auto def = definitions.units.getCardDef(card, *definitions.data))
            worth += static_cast<float>(def->rating);
    return worth;
}

std::vector<UnitClassIdentifier> drawDeck(const Definitions& definitions, float level, Chance& chance) {
    std::vector<std::string> types = definitions.units.getCardTypes();
    std::erase_if(types, [&](const std::string& type) { // an enemy's alone
        const auto card = definitions.units.getCardDef(UnitClassIdentifier(Text(type)), *definitions.data);
        return card && card->hideCard;
    });
    std::vector<UnitClassIdentifier> deck;
    while (!types.empty() && std::ssize(deck) < definitions.cards.maxDeckSize) {
        const auto drawn = types.begin() + chance.integer(0, static_cast<int>(types.size()));
        const int cardLevel = static_cast<int>(std::lround(level)) + chance.integer(-1, 2);
        ZOL::setCardLevel(definitions.units, deck.emplace_back(*drawn), std::max(0, cardLevel));
        types.erase(drawn);
    }
    return deck;
}

// Of several the one that is worth most nearly as much: a beginner doesn't meet the best cards.
std::vector<UnitClassIdentifier> drawDeckWorth(const Definitions& definitions, float worth, float level,
                                               Chance& chance) {
    constexpr int kDraws = 12;
    const auto distance = [&](const auto& deck) { return std::abs(worthOf(definitions, deck) - worth); };
    std::vector<UnitClassIdentifier> nearest = drawDeck(definitions, level, chance);
    for (int i = 1; i < kDraws; i++)
        if (auto deck = drawDeck(definitions, level, chance); distance(deck) < distance(nearest))
            nearest = std::move(deck);
    return nearest;
}

} // namespace

MatchUserInfo fighterOf(Server& server, const std::string& account) {
    const ObjectRef details = server.accounts.section(account, "userDetails");
    const ObjectRef store = server.accounts.section(account, "battleStore");
    const ObjectRef cards = server.accounts.section(account, "battleCards");
    MatchUserInfo fighter;
    fighter._userID = account;
    fighter._name = server.accounts.nameOf(account);
    fighter._caMetaScore = details->getLong("caMetaScore", 0);
    fighter._vehicleXP = store->getLong("vehXP", 0);
    fighter._cardDeckIdx = store->getInteger("curDeck", 0);
    const Value& deck = store->get("deck" + std::to_string(fighter._cardDeckIdx));
    if (!deck.isArray()) return fighter;
    for (const Value& entry : *deck.array()) {
        const std::string type = entry.ToString();
        if (!cards->get(type).isObject()) continue;
        fighter._cardDeck.push_back(
            ZOL::variantOf(server.definitions().units, type, ZOL::CardProgress::read(*cards->get(type).object())));
    }
    return fighter;
}

Opponents::Opponents(Server& server, std::string account, const EventPeriod& event)
    : server_(server), account_(std::move(account)), event_(event) {
    const ObjectRef stored = server.accounts.section(account_, kMatches);
    if (stored->get("event") == Value(event.key()) && stored->get("matches").isArray())
        matches_ = EventMatchInfo::decodeList(stored->get("matches").array());
}

Opponents::Match Opponents::against(std::string_view opponent) const {
    const auto found = std::ranges::find_if(matches_, [&](const Match& match) { return match->_opID == opponent; });
    return found == matches_.end() ? nullptr : *found;
}

ArrayRef Opponents::encoded() const {
    const ArrayRef list = ASArray::make();
    for (const Match& match : matches_) list->push(match->encode(true));
    return list;
}

void Opponents::save() const {
    server_.accounts.store(account_, kMatches, ASObject::make({{"event", event_.key()}, {"matches", encoded()}}));
}

void Opponents::renew() {
    matches_.clear();
    const std::int64_t now = Date::currentTimeMillis();
    const std::vector<UnitClassIdentifier> own = bestCardsOf(server_, account_);
    std::vector<MatchUserInfo> others;
    for (const std::string& id : server_.accounts.others(account_, 40)) {
        others.push_back(fighterOf(server_, id));
        if (others.back()._cardDeck.size() < own.size()) others.pop_back(); // he would be beaten at once
    }
    for (std::int32_t slot = 0; slot < server_.definitions().battle.pvpMatchRewardSlots; slot++) {
        const float wanted = std::max(0.0f, meanLevel(own) + static_cast<float>(slot - 1) * kStep);
        for (std::int32_t i = 0; i < kInSlot; i++) {
            const auto fitting = std::ranges::find_if(others, [wanted](const MatchUserInfo& other) {
                return std::abs(meanLevel(other._cardDeck) - wanted) <= kStep / 2;
            });
            if (fitting == others.end()) {
                matches_.push_back(makeMatch(rival(slot, own, wanted, now), slot));
                continue;
            }
            if (const auto place = server_.leaderboards.placeOf(event_, fitting->_userID.view(), now)) {
                fitting->_pvpVP = place->score;
                fitting->_pvpRank = place->rank;
            }
            matches_.push_back(makeMatch(*fitting, slot));
            others.erase(fitting);
        }
    }
}

// The stronger, the better his place.
MatchUserInfo Opponents::rival(std::int32_t slot, const std::vector<UnitClassIdentifier>& own, float level,
                               std::int64_t now) const {
    const Definitions& definitions = server_.definitions();
    const Rivals rivals(event_, now);
    const std::int64_t slots = std::max(1, definitions.battle.pvpMatchRewardSlots);
    const std::int64_t width = Rivals::kCount / slots;
    MatchUserInfo info;
    std::int64_t place = 0;
    do {
        place = (slots - 1 - slot) * width + server_.chance.integer(0, static_cast<int>(width));
        info._userID = rivals.id(place);
    } while (against(info._userID.view()));
    info._name = rivals.name(place);
    info._pvpVP = rivals.score(place);
    info._pvpRank = place + 1;
    info._cardDeck = drawDeckWorth(definitions, worthOf(definitions, own), level, server_.chance);
    info._vehicleXP = info._caMetaScore = ZOL::vehicleXPOf(definitions.units, info._cardDeck);
    return info;
}

Opponents::Match Opponents::makeMatch(MatchUserInfo opponent, std::int32_t slot) const {
    const auto match = std::make_shared<EventMatchInfo>();
    match->_battleID = QuenCore::Util::newGuid();
    if (const auto& scenario = server_.definitions().battle.pvpScenario) {
        match->_scenario = scenario->id;
        match->_preset = scenario->map;
    }
    match->_randSeed = server_.chance.integer(1, std::numeric_limits<int>::max());
    match->_atkUserInfo = fighterOf(server_, account_);
    match->_atkUserInfo._isAttacker = true;
    match->_opUserInfo = std::move(opponent);
    match->_opUserInfo._playerIdx = 1;
    match->_atkID = account_;
    match->_opID = match->_opUserInfo._userID;
    match->_addTime = Date::currentTimeMillis();
    match->_eventID = event_.id();
    match->_eventTime = event_.start;
    match->_slotIdx = slot;
    match->_pvpRank = match->_opUserInfo._pvpRank;
    return match;
}

} // namespace localserver
