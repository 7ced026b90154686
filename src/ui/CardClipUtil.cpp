/*
 * Turns a card definition into what a movie clip shows. The definition leads to the unit that the
 * card spawns, and the unit gives the frame and the rarity; the texts, stars, dots and picture are
 * then written into named children of the clip. There are three looks: the small card, the card of
 * collections with the player's progress on it, and the bare card, which is drawn from the
 * definition's own level. The player's side is read anew through UserManager::user on each call,
 * and without a user every card counts as locked.
 */
#include "ui/CardClipUtil.h"

#include "core/Log.h"
#include "defs/DataDefs.h"
#include "defs/UnitDefs.h"
#include "platform/movie/MovieLibrary.h"
#include "player/BattleCards.h"
#include "player/CardStatManager.h"
#include "player/Inventory.h"
#include "player/UserManager.h"
#include "ui/Button.h"
#include "ui/GlobalUI.h"
#include "ui/IconHelper.h"
#include "ui/LocaleManager.h"
#include "ui/UIUtil.h"
#include "ui/widgets/ProgressBar.h"

#include <algorithm>

namespace ZOL::CardClipUtil {

using movie::MovieClip;

namespace {

// Null when the unit definitions are not loaded or the card lists no units, so callers test the
// result before they read from it. They also hold the shared pointer for as long as they use a raw
// pointer taken from it.
std::shared_ptr<const ZOLCore::UnitClass> spawnedUnit(const ZOLCore::CardDef& card) {
    const auto data = DataDefs::data();
    return data->unitDefs && !card.units.empty() ? data->unitDefs->getUnitDef(card.getSpawnUnitId(), *data) : nullptr;
}

bool _getIsVantor(const ZOLCore::UnitClass* unit) {
    return unit && (unit->classifyFlags & ZOLCore::UnitClass::kClassifyFlag_IsVantor);
}

ZOLCore::CardDefRef getCard(const ZOLCore::UnitClassIdentifier& id) {
    const auto data = DataDefs::data();
    return data->unitDefs ? data->unitDefs->getCardDef(id, *data) : nullptr;
}

void setPicture(const Clip& anchor, const ZOLCore::CardDef& card) {
    if (!anchor) return;
    // The old picture goes before anything else is decided. A clip used again for another card
    // therefore never shows two pictures, and a card without an icon leaves the anchor empty.
    anchor->removeAllChildren();
    if (card.icon.empty()) return;
    if (movie::MovieLibrary::shared().isLoaded(IconHelper::kCardImagesAsset))
        GlobalUI::putIcon(anchor, IconHelper::getCardIcon(&card), {.fit = GlobalUI::Fit::Stretch, .offset = 0});
    else
        Log::Error("To set card body icon, you need to loadSWF CA_CardImages_shared.swf as this function "
                   "uses it for icons. Sorry.");
}

} // namespace

ZOLCore::CardDefRef getBaseCard(std::string_view cardType) {
    return getCard(ZOLCore::UnitClassIdentifier(Text(cardType)));
}

ZOLCore::CardDefRef getUserCard(std::string_view cardType) {
    const auto cards = UserManager::user ? UserManager::user->battleCards : nullptr;
    // The player's own identifier is asked for only when the card is unlocked. If that identifier
    // has no definition, the code below still runs, so an unlocked card may also end with the
    // variant that a summon would give.
    const auto own = cards && cards->isCardUnlocked(cardType) ? cards->getUserCardIdentifier(cardType) : std::nullopt;
    const auto card = own ? getCard(*own) : nullptr;
    if (card) return card;
    // Stays 0 unless the call below writes to it, and evolution 0 is then what is looked up.
    std::int32_t evolution = 0; // with which he would get it
    CardStatManager::getCardSummonEvolution(cardType, evolution);
    return getCard(ZOLCore::UnitClassIdentifier(Text(cardType), evolution));
}

std::string getCardOfTags(std::string_view itemID) {
    const auto units = DataDefs::data()->unitDefs;
    return units ? std::string(units->getBaseTypeFromDna(itemID).view()) : "";
}

bool getIsVantor(const ZOLCore::CardDef* card) { return card && _getIsVantor(spawnedUnit(*card).get()); }

void setSmallCardBody(const Clip& cardBody, const ZOLCore::CardDef& card, bool hideDecorative) {
    if (!cardBody) return;
    const auto unit = spawnedUnit(card);
    // The frame comes first, because moving a clip along its timeline may replace its children,
    // and what was written into the old ones would be lost. Without a unit the card is shown as a
    // troop.
    cardBody->gotoAndStop(_getIsVantor(unit.get()) ? "vantor" : "troop");
    UIUtil::setUIVisible(cardBody, "select", false);
    for (const char* frame : {"frame_vantor", "frame_troop"})
        if (const auto clip = cardBody->child<MovieClip>(frame)) GlobalUI::setRarity(clip, unit ? unit->id.rarity : 0);
    if (const auto type = cardBody->child("card_type")) type->setOverflow(movie::Overflow::VISIBLE);
    for (const char* cost : {"energy/cost_text", "energy_battle/cost_text"})
        UIUtil::setUIText(cardBody, cost, card.cost.ToString());
    // False leaves the decoration as it is and does not show it again, so a clip that once had it
    // hidden keeps it hidden.
    if (hideDecorative) UIUtil::setUIVisible(cardBody, "decorative", false);
    setPicture(cardBody->child<MovieClip>("icon_anchor"), card);
}

void setSmallCardBody(const Clip& cardBody, const ZOLCore::UnitClassIdentifier& id, bool hideDecorative) {
    if (const auto card = getCard(id))
        setSmallCardBody(cardBody, *card, hideDecorative);
    else
        Log::Error("Unable to set card body; CardDef for " + std::string(id.baseType.view()) + " is null");
}

// ---- the card of collections and decks

namespace {

const BattleCards* playersCards() { return UserManager::user ? UserManager::user->battleCards.get() : nullptr; }

// A child of a small card, or a child of a child; what a movie lacks is passed over.
void setFrames(const Clip& body, const ZOLCore::UnitClass* unit) {
    // The body must not be null here; setCardBody and setCardBare test it first. Like the small
    // card, it needs its frame before its children are filled.
    body->gotoAndStop(_getIsVantor(unit) ? "vantor" : "troop");
    for (const char* name : {"frame_vantor", "frame_troop", "card_star_background", "card_rank"})
        GlobalUI::setRarity(body->child<MovieClip>(name), unit ? unit->id.rarity : 0);
    if (const auto type = body->child("card_type")) type->setOverflow(movie::Overflow::VISIBLE);
}

void setPower(const Clip& body, const ZOLCore::CardDef& card, bool isKnown) {
    UIUtil::setUIVisible(body, "card_power", isKnown);
    if (isKnown)
        UIUtil::setUIText(body, "card_power/num_text",
                          std::to_string(int(CardStatManager::getCardRating(card, false))));
}

// Takes the level as the player reads it, counted from one. Both callers add 1 to a level that
// counts from zero, so a stored 0 is shown as 1.
void setLevel(const Clip& body, int level) {
    UIUtil::setUIText(body, "card_level/lvl_text", LocaleManager::text("combat_card_lvl"));
    UIUtil::setUIText(body, "card_level/num_text", std::to_string(level));
}

void setName(const Clip& body, const ZOLCore::CardDef& card) {
    UIUtil::setUIText(body, "card_name/card_name_text", LocaleManager::instance()->getUnitName(card.id.baseType));
}

// The dot on the card's body calls for an upgrade, the one beside it for the purchase. They share one memory, which an
// "off" clears: what is on comes last.
void setDots(const Clip& body, const ZOLCore::CardDef& card, bool vantor, bool unlocked, bool hide) {
    using Dot = CallToActionDotUtil::State;
    // The key under which the dots remember that they have caught the eye. setCardBare builds the
    // same one to put its dot out, so the two must be changed together.
    const std::string thing = "cardBody" + card.id.ToString();
    // The dot for the purchase lies beside the body, in its parent. The cast gives null when there
    // is no parent or when it is not a movie clip, and then only the inner dot is handled.
    const auto outer = std::dynamic_pointer_cast<MovieClip>(body->parent() ? body->parent()->shared_from_this()
                                                                           : std::shared_ptr<movie::EventDispatcher>());
    const auto setInner = [&](bool on) {
        CallToActionDotUtil::GetRedDotAndSetState(body, on ? Dot::ON : Dot::OFF, thing, "cta");
    };
    const auto setOuter = [&](bool on) {
        if (outer)
            CallToActionDotUtil::GetRedDotAndSetState(outer, on ? Dot::ON : Dot::OFF, thing,
                                                      vantor ? "cta_vantor" : "cta_unit");
    };
    if (outer) UIUtil::setUIVisible(outer, vantor ? "cta_unit" : "cta_vantor", false);
    // An unlocked card can light only the inner dot, a locked one only the outer. With `hide` the
    // question after it is not even asked, and both dots go off.
    if (unlocked) {
        setOuter(false);
        setInner(!hide && canUpgradeCard(&card));
    } else {
        setInner(false);
        setOuter(!hide && canUnlockCard(&card));
    }
}

} // namespace

void setCard(const Clip& clip, const ZOLCore::CardDef& card, bool forceHideCta) {
    if (!clip) return;
    clip->gotoAndStop("base");
    UIUtil::setUIVisible(clip, "buttons", false);
    if (const auto decorative = clip->child<MovieClip>("decorative")) {
        decorative->setOverflow(movie::Overflow::VISIBLE);
        if (const auto isNew = decorative->child<MovieClip>("isNew")) {
            // New cards are remembered by base type, so the badge does not depend on the level or
            // evolution of this variant.
            isNew->setVisible(UserManager::user && UserManager::user->newCards.contains(card.id.baseType.str()));
            isNew->mouseEnabled = false;
            isNew->stopAll();
        }
    }
    setCardBody(clip->child<MovieClip>("card_body"), card, true, forceHideCta);
}

Clip makeCard(const ZOLCore::CardDefRef& card) {
    const Clip clip =
        card ? movie::ResourceLoader().create("UI/ComponentsCards_shared.swf:CardSimple_shared") : nullptr;
    if (!clip) return nullptr;
    setCard(clip, *card, true);
    // Has to follow setCard, which hides the name of a card that the player has unlocked. Here the
    // name is shown in both cases.
    UIUtil::setUIVisible(clip, "card_body/card_name", true);
    clip->mouseEnabled = false;
    return clip;
}

void setCardBody(const Clip& cardBody, const ZOLCore::CardDef& card, bool showStarBackground, bool forceHideCta) {
    if (!cardBody) return;
    const auto unit = spawnedUnit(card);
    const bool unlocked = isCardUnlocked(card.id.baseType);
    setFrames(cardBody, unit.get());
    UIUtil::setUIVisible(cardBody, "card_star_background", showStarBackground);
    // Evolution counts from zero and stars from one: evolution 0 gives one star, evolution 2 gives
    // three.
    const int stars = card.id.evolution + 1;
    GlobalUI::updateStars(cardBody->child<MovieClip>("stars"), stars, stars, 5, false);
    setDots(cardBody, card, _getIsVantor(unit.get()), unlocked, forceHideCta);
    // Asks for the base type of the spawned unit, not of the card, so a card without a unit shows
    // no power even when the card itself is unlocked.
    setPower(cardBody, card, unit && isCardUnlocked(unit->id.baseType.view()));
    for (const char* cost : {"energy/cost_text", "energy_battle/cost_text"})
        UIUtil::setUIText(cardBody, cost, card.cost.ToString());
    UIUtil::setUIVisible(cardBody, "energy_battle", false);
    // Level and name take turns: an unlocked card shows its level, a locked one its name. Both
    // texts are written below all the same, and makeCard relies on that when it shows the name
    // afterwards.
    UIUtil::setUIVisible(cardBody, "card_level", unlocked);
    UIUtil::setUIVisible(cardBody, "card_name", !unlocked);
    setLevel(cardBody, CardStatManager::getCardLevel(card) + 1);
    setName(cardBody, card);
    const auto anchor = cardBody->child<MovieClip>("icon_anchor");
    setPicture(anchor, card);
    // The grey belongs to the anchor and not to the picture in it, so it outlasts a change of
    // picture. It is therefore written in both cases: a clip that showed a locked card gets its
    // colours back with 0.
    if (anchor) anchor->gray = unlocked ? 0.0f : 0.5f;
}

// Does not ask whether the player has the card: the level comes from the identifier, and the power
// is shown whenever there is a unit. The costs are hidden, so they are not filled in. The grey of
// the picture is left alone; setGrayscale sets it.
void setCardBare(const Clip& clip, const ZOLCore::CardDef& card) {
    const auto body = clip ? clip->child<MovieClip>("card_body") : nullptr;
    if (!body) return;
    const auto unit = spawnedUnit(card);
    setFrames(body, unit.get());
    const int stars = card.id.evolution + 1;
    GlobalUI::updateStars(body->child<MovieClip>("stars"), stars, stars, 5, false);
    CallToActionDotUtil::GetRedDotAndSetState(body, CallToActionDotUtil::State::OFF, "cardBody" + card.id.ToString(),
                                              "cta");
    setPower(body, card, unit != nullptr);
    for (const char* hidden : {"card_star_background", "energy", "energy_battle"})
        UIUtil::setUIVisible(body, hidden, false);
    UIUtil::setUIVisible(body, "card_level", true);
    setLevel(body, card.id.level + 1);
    setName(body, card);
    setPicture(body->child<MovieClip>("icon_anchor"), card);
    UIUtil::setUIVisible(clip, "decorative", false);
}

void setGrayscale(const Clip& cardClip, float value) {
    // Values beyond the range are cut to its ends: 1.7 becomes 1 and -0.2 becomes 0.
    if (const auto anchor = UIUtil::findUIElem<MovieClip>(cardClip, "card_body/icon_anchor"))
        anchor->gray = std::clamp(value, 0.0f, 1.0f);
    else
        Log::Warn("No icon anchor, cannot set grayscale");
}

float setProgressBar(ProgressBar* bar, const ZOLCore::CardDef& card) {
    const float progress = CardStatManager::unlockProgressNormalised(&card);
    const BattleCards* cards = playersCards();
    // The progress is returned on every path, so a caller may pass no bar just to learn it. For a
    // card with no next evolution the bar keeps what it showed before.
    if (!bar || !cards || !CardStatManager::nextEvolution(card.id.baseType)) return progress;
    std::int64_t needed = 0, have = 0;
    const CostSet cost = cards->getPurchaseCost(card.id.baseType.str());
    // All items of the cost are added up into one pair of numbers. A cost of 50 and 10, with 30
    // and 20 in the inventory, reads "50" and "/60", and the bar is disabled. The user is not
    // tested here, because `cards` could only come from an existing one.
    for (const std::string_view item : cost.items->keys()) {
        needed += cost.items->getLong(item, 0);
        have += UserManager::user->inventory->getItemCount(item);
    }
    bar->setAmountNormalised(progress);
    bar->setTextA(std::to_string(have));
    bar->setTextB("/" + std::to_string(needed));
    bar->setEnabled(have >= needed);
    return progress;
}

// ---- what calls for the player's attention

bool canUpgradeCard(const ZOLCore::CardDef* card) {
    const BattleCards* cards = playersCards();
    if (!card || !cards) return false;
    const Text& type = card->id.baseType;
    // One of the three is enough. Whether the card is unlocked is not asked here; setDots and
    // hasCtaStateCard call this only for cards that are.
    return cards->canPromoteCard(type.str()) || cards->canEvolveCard(type) ||
           cards->hasComponentReady(cards->getUserCardData(type).get());
}

bool canUnlockCard(const ZOLCore::CardDef* card) {
    const BattleCards* cards = playersCards();
    return card && cards && cards->canPurchaseCard(card->id.baseType.str(), false);
}

bool isCardUnlocked(std::string_view cardType) {
    const BattleCards* cards = playersCards();
    return cards && cards->isCardUnlocked(cardType);
}

bool hasCtaStateCard() {
    const auto units = DataDefs::data()->unitDefs;
    if (!units) return false;
    // Stops at the first card that calls. It makes the same choice as setDots, upgrade for
    // unlocked cards and purchase for locked ones, so the two must stay alike, or a screen's dot
    // would promise something that no card shows. Cards marked as hidden do not count.
    return std::ranges::any_of(units->getCardTypes(), [](const std::string& type) {
        const auto card = getUserCard(type);
        return card && !card->hideCard &&
               (isCardUnlocked(type) ? canUpgradeCard(card.get()) : canUnlockCard(card.get()));
    });
}

} // namespace ZOL::CardClipUtil
