// From the deck into a battle: whether the deck is strong enough, and has what the mission asks for.
#include "cards/deck/CardDeckScreen.h"
#include "client/Shell.h"
#include "core/Culture.h"
#include "core/Errors.h"
#include "core/Log.h"
#include "defs/BattleDefs.h"
#include "defs/BattleScenario.h"
#include "defs/UnitDefs.h"
#include "platform/engine/Preferences.h"
#include "player/BattleCards.h"
#include "player/CardStatManager.h"
#include "player/UserManager.h"
#include "rules/BattleMissionData.h"
#include "ui/LocaleManager.h"
#include "ui/PopupScreen.h"
#include "ui/UIUtil.h"

#include <algorithm>

namespace ZOL {

using movie::MovieClip;
using Reason = CardDeckScreen::CardRequirementReason;

namespace {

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
    return DataDefs::battles().battleCampaignsMap[params<Params>().campaign_id];
}

std::shared_ptr<const ZOLCore::BattleScenario> CardDeckScreen::scenario() const {
    const Params& own = params<Params>();
    if (own.scenario || own.isPvP) return own.scenario ? own.scenario : DataDefs::battles().pvpScenario;
    const auto mission = campaign();
    return mission ? DataDefs::battles().getBattleScenario(mission->scenario.view()) : nullptr;
}

// ---- the panel at the foot

void CardDeckScreen::makePregamePanel() {
    using Panel = PowerWarningScreen::PowerWarningPanel;
    _pregamePanel = std::make_shared<MovieClip>("UI/Global_DeckManagement.swf:PregamePanel");
    find("pregame_modal_anchor")->addChild(_pregamePanel);
    _noTabs.emplace();
    if (const auto mission = campaign()) _aiDeckPower = CardStatManager::getCampaignAIDeckPower(*mission);
    _powerWarningPanelA = Panel::factory(_pregamePanel, "current_power");
    _powerWarningPanelB = Panel::factory(_pregamePanel, "recommended_power");
    _launchButton = UIUtil::createButton(
        _pregamePanel, "btn_start", LocaleManager::text("combat_card_launch"), [this] { _doLaunch({}); },
        [this] { UIUtil::InfoPanelFormated(this, "requirements", "deck_empty"); });
    _launchButton->setPrice(params<Params>().energyCost);
}

void CardDeckScreen::updatePowerPanels() {
    if (!_pregamePanel) return;
    const float power = _getCurrentDeckPower();
    const auto state = PowerWarningDocumentCombat::calculatePowerWarningState(_aiDeckPower, power);
    const bool isTooWeak = state == PowerWarningScreen::PowerWarningState::HIGH;
    _launchButton->setSelected(isTooWeak); // it only tells why
    UIUtil::setUIVisible(_pregamePanel, "light", !isTooWeak);
    const float asked = _aiDeckPower + (isTooWeak ? DataDefs::battles().powerGateRedThreshold
                                                  : DataDefs::battles().powerGateYellowThreshold);
    _powerWarningPanelA->update(
        {state, LocaleManager::text("power_warning_current"), Culture::number(std::int64_t(power))});
    _powerWarningPanelB->update(
        {{},
         LocaleManager::text(isTooWeak ? "power_warning_required" : "power_warning_recommended"),
         Culture::number(std::max<std::int64_t>(0, std::int64_t(asked)))});
}

void CardDeckScreen::checkAndSetLaunchButton() {
    if (_launchButton) _launchButton->setEnabled(!UserManager::cards().deckCards.empty());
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

// ---- into the battle

// A card's page leads to raids, which may have used up what the day allows.
bool CardDeckScreen::_hasAttemptsLeft() const {
    const auto mission = campaign();
    if (!mission) return true;
    const User& user = *UserManager::user;
    const auto& counted = *dailyAttemptsOf(*mission, user.battleMissionData, DataDefs::battles()).def;
    const User::DailyAttemptsInfo attempts = user.getCombatDailyAttempts(counted);
    return !attempts.isDaily || attempts.curAttemptsLeft > 0;
}

void CardDeckScreen::_doLaunch(const PresetDeck& presetDeck) {
    if (!_hasAttemptsLeft()) return close(); // the briefing sells more
    if (!_dealPowerGate() && _meetsCardRequirements()) _startBattlePreset(presetDeck);
}

bool CardDeckScreen::_dealPowerGate() {
    const auto warning = PowerWarningScreen::factoryBattle(_aiDeckPower, _getCurrentDeckPower());
    if (warning) addChild(warning);
    return warning != nullptr;
}

bool CardDeckScreen::_meetsCardRequirements() {
    const auto mission = campaign();
    if (!mission) return true;
    const auto [reason, list] = checkRequirements(*mission, UserManager::cards().deckCards);
    if (reason == Reason::OK) return true;
    constexpr const char* kTexts[] = {"", "combat_require_cards", "combat_require_types", "combat_missing_cards",
                                      "combat_missing_types"};
    UIUtil::InfoPanel(this, LocaleManager::text("requirements"),
                      LocaleManager::text(kTexts[int(reason)], {{"val", list}}));
    return false;
}

void CardDeckScreen::_startBattlePreset(const PresetDeck& presetDeck) {
    const auto fought = scenario();
    if (!fought) return Log::Error("CardDeckScreen::_startBattlePreset: no scenario specified");
    saveCurrentDeck();
    const Params& own = params<Params>();
    const Text preset = own.isPvP ? Text("cr_test") : fought->map;
    engine::Preferences::set("battle_preset", preset.str());
    startBattle({.campaignMissionID = own.campaign_id,
                 .scenario = fought,
                 .preset = preset,
                 .presetDeck = presetDeck,
                 .eventMatchInfo = own.eventMatchInfo,
                 .isDebug = bIsDebug,
                 .isLive = own.isPvP && bIsDebug,
                 .isRivalsDeck = own.isPvP && !bIsDebug});
}

// ---- missions that come with a deck of their own

void CardDeckScreen::offerPresetDeck() {
    const auto mission = campaign();
    if (!mission || mission->presetDeck.empty()) return;
    const ZOLCore::DataSetRef data = DataDefs::data();
    PresetDeck deck;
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
    const auto offer =
        PopupScreen::factory({.heading = LocaleManager::text(mission->nameLocale.str()),
                              .body = LocaleManager::text("preset_deck_body", {{"val", nameCards(types)}}),
                              .flags = PopupScreen::kShowYesButton | PopupScreen::kShowNoButton,
                              .bgCancel = false,
                              .backButtonClose = false},
                             true);
    offer->addResponseCallback(
        [this, deck](unsigned answer) { answer == PopupScreen::kActionYes ? _doLaunch(deck) : close(); });
    addChild(offer);
}

} // namespace ZOL
