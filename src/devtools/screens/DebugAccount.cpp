// Changes of the player's account: at once in the client's own records, and by a command in the server's.
#include "city/activities/DefendEventActivity.h"
#include "city/state/CityContext.h"
#include "client/Shell.h"
#include "core/Json.h"
#include "core/Log.h"
#include "defs/CommonDefs.h"
#include "defs/DataDefs.h"
#include "devtools/screens/DebugScreen.h"
#include "net/ServerClock.h"
#include "platform/movie/TextField.h"
#include "player/BattleCards.h"
#include "player/Inventory.h"
#include "player/UserManager.h"
#include "ui/PopupScreen.h"

#include <charconv>
#include <optional>

namespace ZOL {

using CurrencyType = ZOLCore::CurrencySet::CurrencyType;

namespace {

constexpr unsigned kNoticeButtons = PopupScreen::kShowCancelButton | PopupScreen::kShowOKButton;

struct CurrencyField {
    const char* name;
    CurrencyType type;
};
// Pairs each text field under "coin_amount/" with its currency. Filling and submitting both walk
// this table, so a row added here is shown and can be changed at once.
constexpr CurrencyField kCurrencyFields[] = {
    {"softc_coin_amount", CurrencyType::softC},     {"hardc_coin_amount", CurrencyType::hardC},
    {"casoftc_coin_amount", CurrencyType::caSoftC}, {"caeenergy_amount", CurrencyType::caEEnergy},
    {"caeticket_amount", CurrencyType::caETicket},  {"capenergy_amount", CurrencyType::caPEnergy},
    {"capticket_amount", CurrencyType::caPTicket},  {"ssoftc_coin_amount", CurrencyType::sSoftC},
    {"seenergy_amount", CurrencyType::sEEnergy},    {"seticket_amount", CurrencyType::sETicket},
    {"spenergy_amount", CurrencyType::sPEnergy},    {"spticket_amount", CurrencyType::sPTicket},
    {"csoftc_coin_amount", CurrencyType::cSoftC}};

// Takes a text only if all of it is a number. from_chars stops at the first character that doesn't
// fit, so "50x" parses as 50 but ends early and gives nothing. An empty text, a leading space or
// plus sign, and a value too large for Number give nothing either.
template<class Number>
std::optional<Number> numberIn(const std::string& text) {
    Number number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    return !text.empty() && error == std::errc() && end == text.data() + text.size() ? std::optional(number)
                                                                                     : std::nullopt;
}

void call(const char* command, CallArgs args, Gateway::CompleteCallback onSuccess = {}) {
    Gateway::instance()->callAsUser(command, std::move(args), std::move(onSuccess));
}

} // namespace

void DebugScreen::addAccount() {
    fillCurrencies();
    addButton("coin_amount/submit", "Change", [this] { setCurrencies(); });
    if (const auto level = textField("ca_level/level_amount")) level->setText("50");
    addButton("ca_level/submit", "Set", [this] { setCardLevels(); });
    addButton("give_goods_button", "dbg_give_goods", giveGoods);
    addButton("give_villager_xp_button", "next_city_action", [this] { _onNextCityAction(); });
    // Adds the button that carries out the chosen action; without this call it would appear only
    // after the first press of "next_city_action".
    _onNextCityAction();
}

// ---- currencies

void DebugScreen::fillCurrencies() {
    const auto amounts = UserManager::user->currency.getCurrencySet(CommonDefs::instance()->currencyDef,
                                                                    ServerClock::getOffsetNowSecs());
    for (const auto& [name, type] : kCurrencyFields)
        if (const auto field = textField(std::string("coin_amount/") + name))
            field->setText(amounts.getCurrency(type).ToString());
}

// What is no number is emptied and stays as it was.
void DebugScreen::setCurrencies() {
    const auto& rules = CommonDefs::instance()->currencyDef;
    const std::int64_t now = ServerClock::getOffsetNowSecs();
    User& user = *UserManager::user;
    // Starts from the present amounts, so a currency whose field is missing or unreadable keeps
    // its value in the set that is stored and sent.
    ZOLCore::CurrencySet amounts = user.currency.getCurrencySet(rules, now);
    for (const auto& [name, type] : kCurrencyFields) {
        const auto field = textField(std::string("coin_amount/") + name);
        if (!field) continue;
        if (const auto amount = numberIn<std::int64_t>(field->text()))
            amounts.setCurrency(type, *amount);
        else
            field->setText("");
    }
    user.currency.setCurrencySet(amounts, rules, now);
    UserData::onCurrencyChanged();
    // The server gets the whole set, not just the currencies that were changed.
    call("debug/setCurrency", {{"currency", amounts.toASObject()}});
}

// ---- cards

void DebugScreen::setCardLevels() {
    // A missing field or unreadable text counts as 0, which debugSetCACardLevel ignores.
    const auto field = textField("ca_level/level_amount");
    const std::int32_t level = field ? numberIn<std::int32_t>(field->text()).value_or(0) : 0;
    // A negative level can only have come from the text of a field, so field isn't null in this
    // branch.
    if (level < 0)
        field->setText("0");
    else
        debugSetCACardLevel(level);
}

namespace {

// What a card is to be raised to. The level can be lower than the one asked for, when no evolution
// allows that.
struct CardGoal {
    std::int32_t level, evolution;
};

// The lowest evolution from the card's own on that allows the level; else the highest, with the level that it allows.
std::optional<CardGoal> goalOf(const std::string& type, const CardData& card, std::int32_t level,
                               const std::vector<ZOLCore::UnitClassEvolutionDef>& evolutions) {
    const auto count = static_cast<std::int32_t>(evolutions.size());
    // An evolution whose maxLevel equals the level is passed over too. With maxLevel 10, 20, 30
    // and a card at evolution 0, level 9 gives evolution 0 and level 10 gives evolution 1. Level
    // 35 runs off the end at 3 and gives level 30 at evolution 2.
    std::int32_t evolution = card.evo();
    while (evolution >= 0 && evolution < count && evolutions[std::size_t(evolution)].maxLevel <= level) evolution++;
    if (evolution >= 0 && evolution < count) return CardGoal{level, evolution};
    // Out of range without having moved: the card's own evolution has no row, so there is nothing
    // to start from and the card is skipped. Past this case the loop has taken at least one step,
    // so evolutions isn't empty when back() is read.
    const bool isBeyond = evolution == card.evo();
    Log::Error("Unable to get evolution def for evo level " + std::to_string(evolution) + " on card " + type +
               ".Trying to set level " + std::to_string(level) + (isBeyond ? " SKIPPING!" : ""));
    if (isBeyond) return std::nullopt;
    return CardGoal{evolutions.back().maxLevel, evolution - 1};
}

// Only an object whose "res" is the text "ok" counts as success. Anything else ends in the fatal
// error screen, with the reply attached if it is an object.
void onXPReply(GatewayCall&, const Value& reply) {
    const Value result = reply.isObject() ? reply.object()->get("res") : Value("unknown");
    if (result.isText() && result.text() == "ok") return;
    Shell::onFatalError(
        {.message = "DEBUG - Fail to set XP" + (reply.isObject() ? " - " + Json::encode(reply) : std::string())});
}

// Raises one card, first its evolution if the level needs that, then its XP, and reports the XP to
// the server. A card is never lowered, and one that can't be raised is logged and left, so that
// the caller's loop goes on.
void raiseCard(const std::string& type, const CardData& card, std::int32_t level) {
    const ZOLCore::UnitDefs& units = DataDefs::units();
    BattleCards& cards = UserManager::cards();
    const auto* evolutions = units.getUnitEvolutions(type);
    if (!evolutions) return Log::Error("Unable to get evolution defs for card " + type + " - skipping");
    const auto* levels = units.getUnitLevels(type);
    if (!levels) return Log::Error("Unable to get level defs for card " + type + " - skipping");
    // The highest target is the index of the last row, as in calcUnitLevel: with 40 rows, asking
    // for 50 aims at 39.
    const std::int32_t target = std::min(level, static_cast<std::int32_t>(levels->size()) - 1);
    if (card.level() >= target) return Log::Info("No need to set card " + type + "'s level");
    const auto goal = goalOf(type, card, target, *evolutions);
    if (!goal) return;
    // Entry i tells when level i + 1 is reached.
    const auto* row = units.getUnitLevelDef(type, goal->level - 1);
    if (!row)
        return Log::Error("Could not find level def for card " + type + " at level " + std::to_string(goal->level));

    // The evolution goes up before the XP is added, as calcUnitLevel holds a level to the maxLevel
    // of its evolution.
    if (goal->evolution > card.evo()) {
        cards.debugSetCardRank(type, goal->evolution);
        Log::Info("Ranked Up Card " + type + " to Evo " + std::to_string(goal->evolution));
    } else {
        Log::Info("No need to rank up card " + type + " at evo " + std::to_string(card.evo()));
    }
    // addCardXP takes an increase, not a total: a row at 300 and a card at 120 XP make 180. A card
    // that already has the XP gets none, but an evolution raised just above stays raised.
    const std::int64_t xp = row->xp - card.xp();
    if (xp <= 0) return Log::Error("Unable to set card level by adding " + std::to_string(xp) + " XP to card " + type);
    cards.addCardXP(type, xp, {});
    Log::Info("Setting card " + type + " level to " + std::to_string(goal->level) + " by adding " + std::to_string(xp) +
              " XP");
    call("debug/debugAddCardXP", {{"card", type}, {"xp", xp}}, onXPReply);
}

} // namespace

void DebugScreen::debugSetCACardLevel(std::int32_t level) {
    // Also catches the 0 that setCardLevels passes for unreadable text.
    if (level < 2) return;
    Log::Info("SET LEVEL: " + std::to_string(level));
    for (const auto& [type, card] : UserManager::user->battleCards->userCards)
        raiseCard(std::string(type), *card, level);
}

// ---- items

void DebugScreen::giveGoods() {
    constexpr std::int64_t kCount = 100;
    const ObjectRef items = ASObject::make();
    for (const auto& [name, levels] : InventoryDefs::instance()->itemDefs) {
        // The first level decides for the whole item: if it is unique, no level of that item is
        // given. The test for an empty list must precede front().
        if (levels.empty() || levels.front()->unique) continue;
        for (const auto& item : levels) {
            UserManager::user->inventory->addItem(item, kCount, true, false, true);
            // Notes the same items and count as were added locally, so that a single request can
            // carry them all.
            items->put(item->itemNameFull(), kCount);
        }
    }
    call("debug/giveItems", {{"items", items}, {"permanent", true}}, [](GatewayCall&, const Value&) {
        PopupScreen::showMessage("DBG", "Complete", {}, kNoticeButtons); // a server for players refuses it
    });
}

// ---- the city: one button does what another one chooses

void DebugScreen::_onNextCityAction() {
    // Indexed by the value of CityDebugActions, so the labels must stand in the order of its
    // members, one for each before Count.
    constexpr const char* kLabels[] = {"give resources",     "give villager xp", "reset villager desc",
                                       "spawn defend event", "enable resources", "complete research"};
    // Count is the modulus and must stay last in the enum: after the last of the six actions, 5,
    // the next is 6 % 6 = 0.
    const int next = (int(_curCityAction) + 1) % int(CityDebugActions::Count);
    _curCityAction = CityDebugActions(next);
    // The callback names no action; actOnCity reads _curCityAction when the button is pressed, so
    // label and effect change together here.
    addButton("give_user_xp_button", kLabels[next], [this] { actOnCity(); });
}

void DebugScreen::actOnCity() const {
    CityContext& city = *UserManager::user->cityContext;
    switch (_curCityAction) {
    case CityDebugActions::GiveResources:
        city.recalcResourceMaxes(); // the city may not have been open yet
        // The amount given is the resource's full maximum, not the room that is left, so the maxes
        // have to be worked out before this loop.
        for (const auto& [resource, most] : city.getResourceMaxes()) {
            Log::Info("Giving " + std::to_string(most) + " " + std::string(resource));
            city.addCityResource(std::string(resource), most, ServerClock::getOffsetNowFrame(), true, true, nullptr);
        }
        break;
    case CityDebugActions::GiveXP: {
        constexpr std::int64_t kXP = 1000;
        // Each villager is changed locally one by one, while a single command with the same amount
        // goes to the server.
        for (const auto& [id, villager] : city.villagers) city.addVillagerXP(*villager, kXP);
        call("debug/addVillagerXP", {{"xp", kXP}});
        break;
    }
    case CityDebugActions::ResetVillagerDesc:
        Log::Warn("Resetting villager description on server.");
        // Nothing changes in the client's own records here, which is why the message asks for a
        // restart. It appears only once the server's reply has come.
        call("debug/resetVillagerDesc", {}, [](GatewayCall&, const Value&) {
            PopupScreen::showMessage("Reset villager description", "Restart game to show changes.", {}, kNoticeButtons);
        });
        break;
    case CityDebugActions::SpawnEvent:
        // A city without this activity gives null, and the button then does nothing.
        if (const auto attack = city.findActivityOfType<DefendEventActivity>()) attack->debugTriggerEvent();
        break;
    case CityDebugActions::EnableResources: city.setAllResourcesEnabled(); break;
    case CityDebugActions::CompleteAllResearch: city.debugCompleteAllResearch(); break;
    // Never chosen, since _onNextCityAction takes the remainder by Count; the case only completes
    // the switch.
    case CityDebugActions::Count: break;
    }
}

} // namespace ZOL
