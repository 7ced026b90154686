// Buying cards and making them better. The record changes at once, then the server hears of it.
#include "client/Shell.h"
#include "core/Log.h"
#include "core/WhileAlive.h"
#include "defs/DataDefs.h"
#include "net/Gateway.h"
#include "player/AnalyticsManager.h"
#include "player/BattleCards.h"
#include "player/BattleUserStore.h"
#include "player/CardStatManager.h"
#include "player/UserManager.h"

namespace ZOL {

namespace {

constexpr const char* kNotOwned = "User does not have card. Cannot upgrade gear";

// A reply that is no object reads as "unknown", which differs from "ok", so a malformed answer
// counts as a failure wherever the result is compared.
std::string resultOf(const Value& reply) {
    return reply.isObject() ? reply.object()->get("ret").ToString() : "unknown";
}

void endGame(GatewayCall&, const Value& reply) { Shell::onFatalError({.message = reply.ToString()}); }
// An object ends the game when it holds "fail" or when its "ret" is not "ok". A reply that is no
// object passes through without effect, unlike in takeRankReply, where it counts as a failure.
void endGameUnlessOk(GatewayCall& call, const Value& reply) {
    if (reply.isObject() && (reply.object()->hasOwnProperty("fail") || resultOf(reply) != "ok")) endGame(call, reply);
}

// The answer to a new evolution: it may change how strong opponents are.
bool takeRankReply(const Value& reply) {
    // Past this check the reply is surely an object, since resultOf gives "unknown" for anything
    // else. The access to "rband" below relies on that.
    if (resultOf(reply) != "ok") {
        Log::Error(resultOf(reply));
        return false;
    }
    // An answer without an "rband" object is still a success; the store then keeps what it had.
    if (const Value& rband = reply.object()->get("rband"); rband.isObject())
        UserManager::user->rbandStore.setFromObject(rband.object());
    return true;
}

} // namespace

// The common path of purchases, rank-ups, promotions and component upgrades. The plan says what
// the step costs and where the card ends up, the cost is paid, the plan is made again, the record
// is set and `tell` informs the server. The plan must be free of side effects, as it runs several
// times.
PromisePtr BattleCards::takeStep(const std::string& type, const Plan& plan,
                                 std::function<void(const CardProgress&)> tell) {
    // Looks the card up anew at each call, so a later call sees what changed during the payment.
    // The plan gets a pointer to a local copy of the progress, valid just for that call, or null
    // when the player hasn't got the card.
    const auto planNow = [=, this] {
        const std::shared_ptr<CardData> card = getUserCardData(type);
        const CardProgress progress = card ? card->progress() : CardProgress();
        return plan(card ? &progress : nullptr);
    };
    const CardStep step = planNow();
    if (!step.isAllowed) {
        // A step may be refused without a text; then the promise is rejected silently.
        if (!step.refusal.empty()) Log::Error(step.refusal);
        return Deferred::create()->reject();
    }
    // Tells the transaction whether the step still leads to the same place. If it was planned from
    // evolution 2 to 3 and the card has reached 3 meanwhile, the new plan leads to 4, and 4 is not
    // 3. Experience is left out of the comparison, so that gaining some doesn't cancel the step.
    // Component levels aren't compared either: upgradeComponent checks those in its plan.
    const auto isStillNext = [=] {
        const CardStep now = planNow();
        return now.isAllowed && now.after.evo == step.after.evo && now.after.rarity == step.after.rarity;
    };
    return UserManager::user->doCostSetTransaction(step.cost, isStillNext)
        ->done(whileAlive(UserManager::user, [=, this] {
            const CardStep now = planNow(); // it may have gained experience
            UserManager::user->battleUserStore->battleVehicleXP += now.vehicleXP;
            // A purchase starts without a card, so one has to exist before its progress can be
            // set.
            if (!getUserCardData(type)) addCard(type, now.after.evo);
            getUserCardData(type)->setProgress(now.after);
            // Comes last, so that the message to the server and whatever it reads follow the
            // changed record.
            tell(now.after);
        }));
}

// ---- buying

CostSet BattleCards::getPurchaseCost(const std::string& cardType) const {
    // An owned card has no purchase price: the caller gets an empty cost set, which by itself
    // looks like a free card. canPurchaseCard tells the two apart.
    if (isCardUnlocked(cardType)) {
        Log::Error("Could not find cost set for card " + cardType + " - could not find control");
        return {};
    }
    const auto* control = DataDefs::units().getUnitControlDef(cardType);
    // Null stands for "hasn't got the card", the same as takeStep passes for a missing one.
    const CardStep step = CardRules::purchase(DataDefs::units(), cardType, nullptr);
    if (control && !step.isAllowed)
        Log::Error("Could not find cost set for card " + cardType + " with summon evolution of " +
                   std::to_string(control->summonEvolution));
    return step.cost;
}

// The flag is turned round on the way: canAffordCostSet takes whether to ignore currency. With
// includeCurrency false, a card counts as purchasable even if the player is short of currency.
bool BattleCards::canPurchaseCard(const std::string& cardType, bool includeCurrency) const {
    if (isCardUnlocked(cardType)) return false;
    const CardStep step = CardRules::purchase(DataDefs::units(), cardType, nullptr);
    return step.isAllowed && UserManager::user->canAffordCostSet(step.cost, !includeCurrency);
}

// The plan passes on the card it is given, not null, so a card that was acquired during the
// payment is judged as owned.
PromisePtr BattleCards::purchaseCard(const std::string& cardType) {
    return takeStep(
        cardType, [=](const CardProgress* card) { return CardRules::purchase(DataDefs::units(), cardType, card); },
        [=](const CardProgress& card) {
            User& user = *UserManager::user;
            user.newCards.insert(cardType);
            const auto logFailure = [](GatewayCall&, const Value& reply) {
                if (resultOf(reply) != "ok") Log::Error("Failed to purchase " + resultOf(reply));
            };
            // First: else it would wait until the statistics are answered.
            Gateway::instance()->callAsUser("battle/purchaseCard", {{"cardType", cardType}}, logFailure, logFailure);
            // The old level is null because there was no card before; the new one is the evolution
            // that the purchase gave.
            AnalyticsManager::sendEvent("ca_unit_event", ASObject::make({{"player_metascore", user.caMetaScore},
                                                                         {"event", "purchase"},
                                                                         {"unit_id", cardType},
                                                                         {"unit_old_level", nullptr},
                                                                         {"unit_new_level", card.evo}}));
        });
}

// ---- evolutions

const CostSet* BattleCards::getEvolveCost(std::string_view baseType) const {
    // The result points into the definitions and isn't a copy. For a card that the player hasn't
    // got, nextEvolution gives the first row, so a cost here doesn't prove ownership.
    const auto* next = CardStatManager::nextEvolution(baseType);
    return next ? &next->rankUpCost : nullptr;
}

bool BattleCards::canEvolveCard(std::string_view baseType) const {
    const CostSet* cost = getEvolveCost(baseType);
    // Looks at items alone, not at currency. A row that asks for no items counts as not evolvable
    // here.
    return cost && cost->items->size() > 0 && UserManager::user->hasEnoughItems(*cost->items);
}

// A card at its last level never has enough, as there is no row to go to. The amount to reach
// stands in the row of the present level: at level 4, with 300 in row 4, 299 is too little and 300
// will do, provided that row 5 exists.
bool BattleCards::hasEnoughXP(std::string_view baseType) const {
    const std::shared_ptr<CardData> card = getUserCardData(baseType);
    if (!card || !DataDefs::units().getUnitLevelDef(baseType, card->level() + 1)) return false;
    return card->xp() >= DataDefs::units().getUnitLevelDef(baseType, card->level())->xp;
}

PromisePtr BattleCards::rankUpCard(const std::string& baseType) {
    return takeStep(
        baseType, [=](const CardProgress* card) { return CardRules::rankUp(DataDefs::units(), baseType, card); },
        [=](const CardProgress& card) {
            // Sends the evolution already reached, not the one before. A reply other than "ok" is
            // just logged, whereas a failed call ends the game.
            Gateway::instance()->callAsUser(
                "battle/rankUpCard", {{"card", baseType}, {"rank", card.evo}},
                [](GatewayCall&, const Value& reply) { takeRankReply(reply); }, endGame);
        });
}

// Goes round takeStep: no cost is paid and no rule asked, so any rank that has a row can be set,
// lower ones too.
PromisePtr BattleCards::debugSetCardRank(const std::string& baseType, std::int32_t rank) {
    const DeferredPtr done = Deferred::create();
    const std::shared_ptr<CardData> card = getUserCardData(baseType);
    const auto* evolution = DataDefs::units().getUnitEvolutionDef(baseType, rank);
    if (!card || !evolution) {
        Log::Error(baseType + (card ? " could not be ranked up to " + std::to_string(rank) : " not owned"));
        return done->reject();
    }
    CardProgress progress = card->progress();
    // Clamps by the evolution that the card is leaving, so this must come before the new rank is
    // set. The other way round, the experience would be measured against the new rank.
    CardRules::clampXP(DataDefs::units(), baseType, progress.evo, progress);
    progress.evo = rank;
    card->setProgress(progress);
    UserManager::user->battleUserStore->battleVehicleXP += evolution->vehicleXP;
    // The record has changed by now; the promise waits for the server and is rejected if the reply
    // isn't "ok", without undoing the change.
    Gateway::instance()->callAsUser(
        "debug/debugSetCardEvolution", {{"card", baseType}, {"rank", rank}},
        [done](GatewayCall&, const Value& reply) { takeRankReply(reply) ? done->resolve() : done->reject(); });
    return done;
}

// ---- rarities

const CostSet* BattleCards::getPromoteCost(std::string_view baseType) const {
    // Null when no rarity follows; otherwise a pointer into the definitions.
    const auto* next = CardStatManager::nextRarity(baseType);
    return next ? &next->promotionCost : nullptr;
}

// Asks the same rule as promoteCard, but with a copy of the progress and without paying. The rule
// isn't given what the player owns, so affording the cost is a separate question.
bool BattleCards::canPromoteCard(const std::string& baseType) const {
    const std::shared_ptr<CardData> card = getUserCardData(baseType);
    if (!card) return false;
    const CardProgress progress = card->progress();
    return CardRules::promote(DataDefs::units(), baseType, &progress).isAllowed;
}

PromisePtr BattleCards::promoteCard(const std::string& baseType) {
    return takeStep(
        baseType, [=](const CardProgress* card) { return CardRules::promote(DataDefs::units(), baseType, card); },
        [=](const CardProgress& card) {
            Gateway::instance()->callAsUser("battle/promoteCard", {{"card", baseType}, {"rarity", card.rarity}},
                                            endGameUnlessOk, endGame);
        });
}

// ---- components

bool BattleCards::canUpgradeComponent(std::string_view baseType, const Component& component) const {
    // `component` is the present row, and the next one is judged. Its level must equal the card's
    // rarity: at rarity 2 a component of level 2 may go to 3, and one already at 3 waits until the
    // card is promoted. Currency counts towards the cost here.
    const std::shared_ptr<CardData> card = getUserCardData(baseType);
    const Component* next = DataDefs::units().getUnitComponentDef(component.id.view(), component.level + 1);
    return card && next && component.level == card->rarity && card->level() >= next->unlockLevel &&
           UserManager::user->canAffordCostSet(next->cost, false);
}

bool BattleCards::hasComponentReady(const CardData* card) const {
    const auto* control = card ? DataDefs::units().getUnitControlDef(card->type.view()) : nullptr;
    if (!control) return false;
    for (const Value& id : *control->components) {
        const Component* present = DataDefs::units().getUnitComponentDef(id.text(), card->components[id.text()].level);
        // A missing row ends the search with false, even if a later component could be upgraded.
        if (!present) {
            Log::Error("defs is null for component: " + id.ToString());
            return false;
        }
        if (canUpgradeComponent(card->type.view(), *present)) return true;
    }
    return false;
}

// Checks ownership, the next row and its cost, but neither rarity nor card level;
// canUpgradeComponent covers those.
bool BattleCards::readyToEquip(std::string_view baseType, const Component& component, bool ignoreCurrency) const {
    if (!isCardUnlocked(baseType)) {
        Log::Error(kNotOwned);
        return false;
    }
    const Component* next = DataDefs::units().getUnitComponentDef(component.id.view(), component.level + 1);
    if (!next)
        Log::Error("Cannot upgrade component. Max level seems to be reached at " + std::to_string(component.level) +
                   '.');
    return next && UserManager::user->canAffordCostSet(next->cost, ignoreCurrency);
}

// Judges the given row itself, not the one after it, and by the level that the caller passes,
// which needn't be the card's own.
bool BattleCards::validComponentEquip(std::string_view baseType, std::int32_t cardLevel,
                                      const Component& component) const {
    const bool isOwned = isCardUnlocked(baseType);
    if (!isOwned) Log::Error(kNotOwned);
    return isOwned && cardLevel >= component.unlockLevel;
}

bool BattleCards::validComponent(std::string_view baseType, std::int32_t cardLevel, const Component& component) const {
    // The order matters: the first check is false for a card that isn't owned, and so keeps the
    // second from reaching through a null card.
    return validComponentEquip(baseType, cardLevel, component) && getUserCardData(baseType)->rarity == component.level;
}

PromisePtr BattleCards::upgradeComponent(const std::string& baseType, const Component& component) {
    // Copied, because the plan and the message run after the payment, when the caller's component
    // may be gone.
    const std::string id = component.id.str();
    return takeStep(
        baseType,
        [=, level = component.level](const CardProgress* card) {
            // Else the player has taken this one meanwhile.
            const bool isPresent = !card || card->components[id].level == level;
            // takeStep compares evolution and rarity, which say nothing of component levels, so
            // the level seen at the call is compared here. If it was 2 and is 3 by now, a blank
            // step comes back instead of a second upgrade. A missing card goes on to the rules,
            // which decide on it.
            return isPresent ? CardRules::levelUpComponent(DataDefs::units(), baseType, card, id) : CardStep();
        },
        [=](const CardProgress&) {
            Gateway::instance()->callAsUser("battle/levelUpComponent", {{"cardType", baseType}, {"componentID", id}},
                                            endGameUnlessOk, endGame);
        });
}

} // namespace ZOL
