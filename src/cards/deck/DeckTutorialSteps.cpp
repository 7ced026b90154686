// What tutorials do with the player's decks.
#include "cards/deck/CardDeckScreen.h"
#include "core/Log.h"
#include "core/Util.h"
#include "defs/DataDefs.h"
#include "defs/UnitDefs.h"
#include "player/BattleCards.h"
#include "player/ConditionChecks.h"
#include "player/UserManager.h"
#include "tutorials/FocusSteps.h"
#include "ui/ScreenManager.h"
#include "ui/UIUtil.h"

namespace ZOL {

namespace {

CardDeckScreen* screen() { return ScreenManager::instance()->getFirstScreen<CardDeckScreen>(); }

} // namespace

// A card wherever it lies, in the deck or below it.
TUTORIAL_STEP(FocusOnCardUICommand, "focusOnCardUI") {
    const std::string type = text("cardType"), key = "Card." + type;
    if (type.empty() || !screen()) return Log::Error("Unable to find card deck screen");
    const auto deck = UIUtil::findUIElem<movie::MovieClip>(screen()->DeckSection(), "deck_anchor");
    std::shared_ptr<movie::DisplayObject> card;
    for (const MovieClipPtr& place : {screen()->LockedCardAnchor(), screen()->UnlockedCardAnchor(), deck})
        if (!card && place) card = UIUtil::firstOfName(*place, key);
    if (!card) return;
    if (const auto part = UIUtil::findUIElem(std::dynamic_pointer_cast<movie::MovieClip>(card), text("children")))
        card = part;
    FocusOnUICommand::doFocus(card, data, *this, key);
}

TUTORIAL_STEP(ScrollToCardCommand, "scrollToCard") {
    if (screen()) screen()->scrollToCard(text("cardType"));
}

TUTORIAL_STEP(LoadDeckCommand, "loadDeck") {
    if (!has("index")) return;
    const int index = createData->getInteger("index", 0);
    screen() ? screen()->loadDeck(index, true) : UserManager::cards().loadDeck(index);
}

// ---- what tutorials ask

namespace {

bool checkUpgradeComponent(std::string_view type, std::string_view component) {
    const auto card = type.empty() || component.empty() ? nullptr : UserManager::cards().userCards[type];
    if (!card) return false;
    const auto* levels = DataDefs::data()->unitDefs->getUnitComponents(component);
    if (!levels) {
        Log::Error("Tutorial Check Upgrade Component could not find components for: " + std::string(type));
        return false;
    }
    const std::int32_t level = card->components[component].level;
    return level >= 0 && level < std::ssize(*levels) &&
           UserManager::cards().canUpgradeComponent(type, (*levels)[std::size_t(level)]);
}

bool checkCanEvolveCard(std::string_view type) {
    const CostSet* cost = UserManager::cards().getEvolveCost(type);
    return cost && UserManager::user->canAffordCostSet(*cost, false);
}

} // namespace

// Three of them hold when it can NOT be done: they tell a tutorial that there is nothing to show.
void CardDeckScreen::addTutorialChecks() {
    using Op = std::string_view;
    ConditionChecks::addChecks(
        {{"cardLevel",
          [](ASObject&, Op target, std::int32_t count, Op op) {
              const auto card = UserManager::cards().userCards[target];
              return QuenCore::Util::compareVals(op, card ? card->level() : 0, count);
          }},
         {"deckScreenShowsLaunch",
          [](ASObject&, Op, std::int32_t, Op) { return !screen() || !screen()->ShowLaunch(); }},
         {"canUpgradeComponent",
          [](ASObject&, Op target, std::int32_t, Op op) { return !checkUpgradeComponent(target, op); }},
         {"canEvolveUnit", [](ASObject&, Op target, std::int32_t, Op) { return !checkCanEvolveCard(target); }},
         {"canPurchaseCard", [](ASObject&, Op target, std::int32_t, Op) {
              return target.empty() || !UserManager::cards().canPurchaseCard(std::string(target), true);
          }}});
}

} // namespace ZOL
