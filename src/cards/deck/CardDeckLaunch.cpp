// From the deck into a battle: whether the deck is strong enough, and has what the mission asks for.
#include "cards/deck/DeckCard.h"
#include "cards/model/BattleCards.h"
#include "cards/model/CardStatManager.h"
#include "client/Shell.h"
#include "core/Culture.h"
#include "core/Errors.h"
#include "core/Log.h"
#include "defs/BattleDefs.h"
#include "defs/BattleScenario.h"
#include "defs/UnitDefs.h"
#include "hub/HubScreen.h"
#include "missions/PowerWarningScreen.h"
#include "net/UserManager.h"
#include "platform/engine/Preferences.h"
#include "rules/BattleMissionData.h"
#include "ui/LocaleManager.h"
#include "ui/PopupScreen.h"
#include "ui/UIUtil.h"

#include <algorithm>

namespace ZOL {

using movie::MovieClip;
using Reason = CardDeckScreen::CardRequirementReason;

namespace {

const ZOLCore::BattleDefs& battles() { return *DataDefs::data()->battleDefs; }

bool isOfType(const ZOLCore::CardDef& card, const std::string& type) {
    if (!card.classifyTypeValues) return false;
    for (const auto& [key, value] : *card.classifyTypeValues)
        if (value.ToString() == type) return true;
    return false;
}

// Each entry is met by a card of its own.
bool hasTypes(const CardDeckScreen::Deck& deck, const std::vector<std::string>& types) {
    CardDeckScreen::Deck left = deck;
    return std::ranges::all_of(types, [&](const std::string& type) {
        const auto found = std::ranges::find_if(left, [&](const auto& card) { return isOfType(*card, type); });
        if (found == left.end()) return false;
        left.erase(found);
        return true;
    });
}

std::string nameCards(const std::vector<std::string>& types) {
    std::string list;
    for (const std::string& type : types)
        list += (list.empty() ? "" : "\n") + LocaleManager::instance()->getUnitName(type);
    return list;
}

// Each kind once, with how many of it are meant.
std::string nameTypes(const std::vector<std::string>& types, bool withCounts) {
    std::string list;
    for (auto type = types.begin(); type != types.end(); ++type) {
        if (std::find(types.begin(), type, *type) != type) continue;
        list += (list.empty() ? "" : "\n") + LocaleManager::text("role_" + *type);
        if (withCounts) list += " x " + std::to_string(std::count(types.begin(), types.end(), *type));
    }
    return list;
}

} // namespace

std::shared_ptr<const ZOLCore::BattleCampaignDef> CardDeckScreen::campaign() const {
    return battles().battleCampaignsMap[params<Params>().campaign_id];
}

std::shared_ptr<const ZOLCore::BattleScenario> CardDeckScreen::scenario() const {
    const Params& own = params<Params>();
    if (own.scenario || own.isPvP) return own.scenario ? own.scenario : battles().pvpScenario;
    const auto mission = campaign();
    return mission ? battles().getBattleScenario(mission->scenario.view()) : nullptr;
}

// ---- the panel at the foot

void CardDeckScreen::makePregamePanel() {
    _pregamePanel = std::make_shared<MovieClip>("UI/Global_DeckManagement.swf:PregamePanel");
    find("pregame_modal_anchor")->addChild(_pregamePanel);
    if (const auto mission = campaign()) _aiDeckPower = CardStatManager::getCampaignAIDeckPower(*mission);
    _launchButton = UIUtil::createButton(
        _pregamePanel, "btn_start", [this] { launch({}); }, {}, LocaleManager::text("combat_card_launch"));
    _launchButton->setTextAmount(std::to_string(params<Params>().energyCost));
    HubScreen::setHudVisible(false);
}

bool CardDeckScreen::isTooWeak() const {
    return int(deckPower()) < int(_aiDeckPower + battles().powerGateRedThreshold);
}

void CardDeckScreen::updatePregamePanel() {
    if (!_pregamePanel) return;
    const bool isTooWeak = this->isTooWeak();
    const float threshold = isTooWeak ? battles().powerGateRedThreshold : battles().powerGateYellowThreshold;
    const bool isEnough = int(deckPower()) >= int(_aiDeckPower + battles().powerGateYellowThreshold);
    const auto show = [this](const char* name, const char* frame, const char* label, float power) {
        const auto panel = _pregamePanel->child<MovieClip>(name);
        if (!panel) return;
        panel->gotoAndStop(frame);
        UIUtil::setUIText(panel, "txt", LocaleManager::text(label));
        UIUtil::setUIText(panel, "powernum_txt", Culture::number(std::max<std::int64_t>(0, std::int64_t(power))));
    };
    show("current_power", isTooWeak ? "low" : isEnough ? "high" : "medium", "power_warning_current", deckPower());
    show("recommended_power", "init", isTooWeak ? "power_warning_required" : "power_warning_recommended",
         _aiDeckPower + threshold);
    _launchButton->setEnabled(std::ranges::any_of(_cardSlots, [](const auto& slot) { return slot->card; }));
}

// ---- what the mission asks for

CardDeckScreen::CardRequirementResult CardDeckScreen::checkRequirements(const ZOLCore::BattleCampaignDef& campaign,
                                                                        const Deck& deck) {
    const auto isInDeck = [&](const std::string& type) { return BattleCards::hasCardInDeck(type, deck); };
    const auto hasType = [&](const std::string& type) {
        return std::ranges::any_of(deck, [&](const auto& card) { return isOfType(*card, type); });
    };
    if (!std::ranges::all_of(campaign.reqCards, isInDeck)) return {Reason::REQ_CARDS, nameCards(campaign.reqCards)};
    if (!hasTypes(deck, campaign.reqTypes)) return {Reason::REQ_TYPES, nameTypes(campaign.reqTypes, true)};
    if (std::ranges::any_of(campaign.missingCards, isInDeck))
        return {Reason::MISSING_CARDS, nameCards(campaign.missingCards)};
    if (std::ranges::any_of(campaign.missingTypes, hasType))
        return {Reason::MISSING_TYPES, nameTypes(campaign.missingTypes, false)};
    return {};
}

void CardDeckScreen::launch(const std::vector<ZOLCore::UnitClassIdentifier>& presetDeck) {
    saveCurrentDeck();
    if (const auto warning = PowerWarningScreen::factoryBattle(_aiDeckPower, deckPower())) return addChild(warning);
    if (const auto mission = campaign()) {
        const auto [reason, list] = checkRequirements(*mission, UserManager::user->battleCards->deckCards);
        constexpr const char* kTexts[] = {"", "combat_require_cards", "combat_require_types", "combat_missing_cards",
                                          "combat_missing_types"};
        if (reason != Reason::OK) {
            UIUtil::InfoPanel(this, LocaleManager::text("requirements"),
                              LocaleManager::text(kTexts[int(reason)], ASObject::make({{"val", list}}).get()));
            return;
        }
    }
    const auto fought = scenario();
    if (!fought) return Log::Error("no scenario for the battle");
    const Params& own = params<Params>();
    const Text preset = own.isPvP ? Text("cr_test") : fought->map;
    engine::Preferences::set("battle_preset", preset.str());
    startBattle({.campaignMissionID = own.campaign_id,
                 .scenario = fought,
                 .preset = preset,
                 .presetDeck = presetDeck,
                 .eventMatchInfo = own.eventMatchInfo,
                 .isLive = own.isPvP && own.isDebug,
                 .isRivalsDeck = own.isPvP && !own.isDebug});
}

// ---- missions that come with a deck of their own

void CardDeckScreen::offerPresetDeck() {
    const auto mission = campaign();
    if (!mission || mission->presetDeck.empty()) return;
    const ZOLCore::DataSetRef data = DataDefs::data();
    std::vector<ZOLCore::UnitClassIdentifier> deck;
    try {
        deck = presetDeckOf(*mission);
    } catch (const FormatError& error) {
        return Shell::onFatalError({.message = error.what()});
    }
    std::vector<std::string> types;
    std::erase_if(deck, [&](const ZOLCore::UnitClassIdentifier& id) {
        const bool isKnown = data->unitDefs->getCardDef(id, *data) != nullptr;
        if (isKnown)
            types.push_back(id.baseType.str());
        else
            Log::Error("Unable to get preset deck card " + id.baseType.str());
        return !isKnown;
    });
    if (deck.empty()) return;
    const auto params = std::make_shared<PopupScreen::Params>();
    params->body = LocaleManager::text("preset_deck_body", ASObject::make({{"val", nameCards(types)}}).get());
    params->flags = PopupScreen::kShowYesButton | PopupScreen::kShowNoButton;
    params->bgCancel = params->backButtonClose = false;
    const auto offer = UIUtil::createScreen<PopupScreen>("UI/Popup.swf:MessagePopup", true, params);
    offer->addResponseCallback(
        [this, deck](unsigned answer) { answer == PopupScreen::kActionYes ? launch(deck) : close(); });
    addChild(offer);
}

} // namespace ZOL
