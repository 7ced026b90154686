/*
 * Starts card battles from two pickers, a search list or a recorded replay, and offers a few
 * cheats for cards and experience. Pickers and search rows end in openDecks, which puts the deck
 * page over this screen and hides it until that page is destroyed. onUpdate drives the rest: it
 * compares the search field with the last text seen, and asks the server for a replay again while
 * one is awaited. Two flags keep the waiting and the running request apart. The pickers and the
 * search area are made in onMovieLoaded, before the first onUpdate uses them.
 */
#include "devtools/screens/MissionSelectScreen.h"

#include "battle/client/BattleScreen.h"
#include "core/Log.h"
#include "core/Strings.h"
#include "core/WhileAlive.h"
#include "defs/BattleDefs.h"
#include "defs/DataDefs.h"
#include "devtools/screens/OptionListScreen.h"
#include "platform/engine/Preferences.h"
#include "platform/movie/TextField.h"
#include "player/BattleCards.h"
#include "player/BattleUserStore.h"
#include "player/UserManager.h"
#include "quests/screens/QuestsScreen.h"
#include "ui/LocaleManager.h"
#include "ui/MainHudTopWrapper.h"
#include "ui/PopupScreen.h"
#include "ui/ScreenManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

#include <algorithm>

namespace ZOL {

SCREEN_TYPE(MissionSelectScreen);

using movie::MovieClip;

namespace {

constexpr const char *kBattleIndex = "battle_index", *kLastCampaign = "battlecampaignselect";
constexpr std::int64_t kGivenXP = 1'000'000;

} // namespace

void MissionSelectScreen::onMovieLoaded() {
    keepMovie("UI/DebugScreen.swf");
    addPickers();
    UIUtil::keepButton(UIUtil::createButton(_movie, "back_button", [this] { destroyScreen(); }));
    const MovieClipPtr tools = find("mission_select");
    UIUtil::setUIVisible(tools, "pvpmap_button", false);
    const auto add = [&](const char* name, const char* label, UIUtil::Click click) {
        UIUtil::keepButton(UIUtil::createButton(tools, name, label, std::move(click)));
    };
    // The scenario is looked up at the click, so it is the one that the picker shows then.
    add("submitPvP", "submit PvP",
        [this] { _openDeckSelection(DataDefs::battles().getBattleScenario(_optionSelect->getCurrentOption()), true); });
    add("quests_button", "Quests", [this] { openPage(QuestsScreen::factory()); });
    add("dbgReplay", "Dbg Replay", [this] { onDbgReplayPressed(); });
    add("unlock_cards", "Dbg Unlock Cards", debugUnlockAllCards);
    add("give_xp", "Dbg Give XP", [] { debugSetXPForAllCards(kGivenXP); });
    add("vehicle_xp", "Dbg Show Vehicle XP", debugShowVehicleXP);
    // Held in a member, unlike the other buttons, because its label is read anew after each
    // toggle.
    _forceSkipButton = UIUtil::createButton(tools, "force_skip", skipLabel(), [this] {
        debugToggleForceSkipButton();
        _forceSkipButton->setText(skipLabel());
    });
    addSearch();
}

void MissionSelectScreen::onUpdate(float dt) {
    _checkDbgReplayView(dt);
    // Comparing the text here makes a change event needless. An empty text starts no search and
    // leaves the rows as they are, so the full list from addSearch is still there once the first
    // click has cleared the hint.
    if (_searchText && _searchText->text() != _lastSearchString) {
        _lastSearchString = _searchText->text();
        if (!_lastSearchString.empty()) _startSearchProcess(_lastSearchString);
    }
    _searchScroll->onUpdate(dt);
}

// ---- battles

void MissionSelectScreen::addPickers() {
    // The picker offers the enabled scenarios only, while the search goes through battleScenarios.
    std::vector<std::string> scenarios, missions;
    for (const auto& scenario : DataDefs::battles().enabledBattleScenarios) scenarios.push_back(scenario->id);
    for (const auto& [id, mission] : DataDefs::battles().battleCampaignsMap) missions.emplace_back(id);

    // Before the first choice is shown and remembered.
    const int last = std::clamp(engine::Preferences::getInt(kBattleIndex), 0, std::max(0, int(scenarios.size()) - 1));
    // _optionSelect stays null until makeOptionPicker has returned. Should the picker show an
    // option while it is being made, showScenario would not write that index over the saved one.
    _optionSelect = makeOptionPicker(
        *this, find("mission_select"), "Battle", LocaleManager::text("combat_mission_select"), std::move(scenarios),
        [this](const std::string& id) { _openDeckSelection(DataDefs::battles().getBattleScenario(id), false); }, "",
        [this](const std::string& id, movie::TextField* name) { showScenario(id, name); });
    // The saved index was clamped to the list, which may have shrunk: 9 with five scenarios
    // becomes 4. With none, the upper bound is max(0, -1) = 0, so that the clamp keeps a valid
    // range.
    _optionSelect->setCurrentIdx(last);
    // This picker gets a key for its last choice; the one above gets an empty key, and
    // showScenario stores its index instead.
    _campaignSelect = makeOptionPicker(
        *this, find("campaign_select"), LocaleManager::text("Play campaign"), LocaleManager::text("play campaign"),
        std::move(missions), [this](const std::string& id) { openCampaign(id); }, kLastCampaign);
}

void MissionSelectScreen::showScenario(const std::string& id, movie::TextField* name) {
    // The index is stored even if the id has no scenario; the texts then stay as they were.
    if (_optionSelect) engine::Preferences::set(kBattleIndex, _optionSelect->getCurrentIdx());
    const ScenarioRef scenario = DataDefs::battles().getBattleScenario(id);
    if (!scenario) return;
    if (name) name->setText(LocaleManager::text(scenario->name.view()));
    UIUtil::setUIText(_movie, "mission_select/description", LocaleManager::text(scenario->desc.view()));
}

void MissionSelectScreen::_openDeckSelection(const ScenarioRef& scenario, bool isPvP) {
    if (!scenario) return;
    // Clears away what is still open above this screen. It must come before openDecks, or it would
    // destroy the new deck page too.
    destroyChildren();
    openDecks({.scenario = scenario, .isPvP = isPvP, .isDebug = true});
}

// Checks the cost but not whether the mission is open to the player. If the cost can't be paid,
// the energy offer appears and no decks open. Nothing is deducted here: the energy goes along to
// the deck page as energyCost.
void MissionSelectScreen::openCampaign(const std::string& id) {
    const auto mission = DataDefs::battles().battleCampaignsMap[id];
    if (!mission) return;
    const std::int64_t energy = mission->cost.cur.caEEnergy().val;
    if (!UserManager::user->canAffordCostSet(mission->cost, false))
        return MainHudTopWrapper::openEnergyPopup(*this, MainHudTopWrapper::ResourceDisplayType::CAEENERGY, energy);
    openDecks({.campaign_id = id,
               .scenario = DataDefs::battles().getBattleScenario(mission->scenario.view()),
               .energyCost = energy});
}

// The way to the decks for pickers and search alike. openPage hides this screen, and
// onChildDestroyed of MakersScreen shows it again.
void MissionSelectScreen::openDecks(CardDeckScreen::Params battle) {
    openPage(UIUtil::createScreen<CardDeckScreen>(CardDeckScreen::kMovie, true, std::move(battle)));
}

// ---- search

namespace {

// A text to search in, and the rank that a hit in it gives.
struct Candidate {
    int priority;
    std::string text;
};

// The first text that contains the input.
std::optional<MissionSelectScreen::SearchData> match(const std::string& input, std::string_view id,
                                                     MissionSelectScreen::SearchData::Type type,
                                                     const std::vector<Candidate>& candidates) {
    // Both sides are put in lower case, so "TUT" finds "Tutorial". The candidates come in falling
    // priority, so the first hit is also the best one. An empty input is contained in any text and
    // thus hits the first one that isn't empty, which is how the search with "" lists everything
    // that has an id.
    const std::string wanted = Strings::toLower(input);
    for (const auto& [priority, text] : candidates) {
        const std::string lower = Strings::toLower(text);
        if (!lower.empty() && lower.find(wanted) != std::string::npos)
            return MissionSelectScreen::SearchData{std::string(id), lower, type, priority};
    }
    return std::nullopt;
}

} // namespace

// Tries the id, then the translated name, then the name's key. Even the lowest rank here, 400,
// lies above the 250 of a scenario's id, so campaign missions come before scenarios whatever was
// hit.
std::optional<MissionSelectScreen::SearchData>
MissionSelectScreen::_dumbSearch(const std::string& input, const ZOLCore::BattleCampaignDef& mission) {
    const std::string name = mission.nameLocale.str();
    return match(input, mission.id, SearchData::Type::CAMPAIGN,
                 {{450, mission.id}, {425, name.empty() ? "" : LocaleManager::text(name)}, {400, name}});
}

// The same order of texts as for a mission, 200 lower. An empty name is not looked up, and match
// passes over the empty text.
std::optional<MissionSelectScreen::SearchData>
MissionSelectScreen::_dumbSearch(const std::string& input, const ZOLCore::BattleScenario& scenario) {
    const std::string name = scenario.name.str();
    return match(input, scenario.id, SearchData::Type::SCENARIO,
                 {{250, scenario.id}, {225, name.empty() ? "" : LocaleManager::text(name)}, {200, name}});
}

std::vector<MissionSelectScreen::SearchData> MissionSelectScreen::_doSearch(const std::string& input) {
    std::vector<SearchData> found;
    // Generic because the two maps hold different types; the type of the definition picks the
    // _dumbSearch. The pointers in the maps must not be null.
    const auto collect = [&](const auto& all) {
        for (const auto& [id, def] : all)
            if (auto data = _dumbSearch(input, *def)) found.push_back(std::move(*data));
    };
    collect(DataDefs::battles().battleCampaignsMap);
    collect(DataDefs::battles().battleScenarios);
    // Greater holds for the whole pair: higher priority first, and within one priority the ids run
    // backwards, "m2" before "m1".
    std::ranges::stable_sort(found, std::greater(),
                             [](const SearchData& data) { return std::pair(data.priority, data.searchText); });
    return found;
}

void MissionSelectScreen::addSearch() {
    constexpr const char* kHint = "Search here...";
    // Must exist before the search below, which puts its rows into it.
    _searchScroll = std::make_unique<ScrollArea>(find("search_section/search_scroll"), ScrollArea::Direction::VERTICAL);
    UIUtil::setUIVisible(_movie, "search_section/search_btn", false); // it searches while one types
    _startSearchProcess("");                                          // all of them
    _searchText = find<movie::TextField>("search_section/search_txt");
    if (!_searchText) return;
    // The hint is also noted as the last text seen, or onUpdate would take it for typed input and
    // search for it.
    _searchText->setText(_lastSearchString = kHint);
    _searchText->add("click", movie::Listener(life(), [this] {
                         // The exchange is false just once, so the first click removes the hint
                         // and later ones leave the typed text alone.
                         if (!std::exchange(_hasClearedSearchText, true)) _searchText->setText("");
                     }));
}

void MissionSelectScreen::_startSearchProcess(const std::string& input) {
    constexpr float kGap = 4;
    _searchScroll->Contents->removeAllChildren();
    float y = 0;
    for (const SearchData& data : _doSearch(input)) {
        const auto row = std::make_shared<MovieClip>("UI/MissionSelectScreen.swf:SearchResult");
        row->name = data.searchText;
        UIUtil::setUIText(row, "txt", data.searchText);
        row->gotoAndStop(data.type == SearchData::Type::CAMPAIGN ? "normal" : "dark");
        row->setY(y);
        // The height is read after the text and the frame are set, as both may change it. Rows 40
        // high would lie at 0, 44 and 88.
        y += row->height() + kGap;
        // The row's data is captured by copy, since the list of results is gone after the loop.
        // Its searchText is the id, which is what both lookups need.
        row->add("click", movie::Listener(life(), [this, data] {
                     if (data.type == SearchData::Type::CAMPAIGN)
                         openCampaign(data.searchText);
                     else
                         openDecks({.scenario = DataDefs::battles().getBattleScenario(data.searchText)});
                 }));
        _searchScroll->Contents->addChild(row);
    }
    _searchScroll->Reset();
}

// ---- the latest recorded battle

void MissionSelectScreen::onDbgReplayPressed() {
    // A second press while a replay is awaited does nothing. The popup's callback ends the
    // waiting, and with it the polling in onUpdate.
    if (std::exchange(_checkingDbgReplayAvail, true)) return;
    PopupScreen::showMessage("View Sim Replay", "Waiting for replay...",
                             whileAlive(this, [this](unsigned) { _checkingDbgReplayAvail = false; }),
                             PopupScreen::kShowOKButton);
    _checkDbgReplayServer();
}

void MissionSelectScreen::_checkDbgReplayServer() {
    constexpr float kPollTime = 2; // s
    // One request at a time: the flag stays up until an answer or a failure takes it down.
    if (std::exchange(_dbgReplayServerCall, true)) return;
    _pollTime = kPollTime;
    Gateway::instance()->callAsUser(
        "battle/getViewSimReplay", {{"clearReq", true}},
        whileAlive(this, [this](GatewayCall&, const Value& reply) { _onGetViewSimReplay(reply); }),
        whileAlive(this, [this](GatewayCall&, const Value&) {
            // The flag must fall here too, or one failed call would stop the polling for good.
            Log::Error("Failed to call 'battle/getViewSimReplay'");
            _dbgReplayServerCall = false;
        }));
}

void MissionSelectScreen::_checkDbgReplayView(float dt) {
    // The time stands still while a request is on its way, so the 2 s count from its end: an
    // answer after 3 s puts the next question at about 5 s.
    if (!_checkingDbgReplayAvail || _dbgReplayServerCall) return;
    _pollTime -= dt;
    if (_pollTime <= 0) _checkDbgReplayServer();
}

void MissionSelectScreen::_onGetViewSimReplay(const Value& reply) {
    // Taken down before the checks, so that an answer without a replay lets the polling go on.
    _dbgReplayServerCall = false;
    if (!reply.isObject() || reply.object()->get("ret").ToString() != "ok") return;
    const Value& replay = reply.object()->get("dbgReplay");
    const Value id = replay.isObject() ? replay.object()->get("replayID") : Value();
    if (!id.isText()) return;
    // The waiting ends before the screens are destroyed, this one among them. After that, only the
    // local id is used.
    _checkingDbgReplayAvail = false;
    ScreenManager::instance()->destroyAllScreens();
    BattleScreen::open({.dbgReplayID = id.as<Text>()});
}

// ---- cards, and the campaign's map

void MissionSelectScreen::debugUnlockAllCards() {
    // Adds the missing cards to the local collection, so they are there without waiting for the
    // server. Cards already owned keep their data.
    auto& cards = UserManager::user->battleCards->userCards;
    for (const std::string& type : DataDefs::data()->unitDefs->getCardTypes())
        if (!cards[type]) cards.put(type, std::make_shared<CardData>(type, *ASObject::make()));
    Gateway::instance()->callAsUser("debug/unlockAllCards", {});
}

void MissionSelectScreen::debugSetXPForAllCards(std::int64_t xp) {
    // Told to the server and set on the local cards as well, to keep both alike. Cards not owned
    // yet are not touched locally.
    Gateway::instance()->callAsUser("debug/setXPForAllCards", {{"xp", xp}});
    for (const auto& [type, card] : UserManager::user->battleCards->userCards) card->setXp(xp);
}

void MissionSelectScreen::debugShowVehicleXP() {
    Log::Error("CURRENT VEHICLE XP: " + std::to_string(UserManager::user->battleUserStore->battleVehicleXP));
}

std::string MissionSelectScreen::skipLabel() {
    return engine::Preferences::getInt(kKeyForceShowSkipButton) >= 1 ? "Skip: On" : "Skip: Off";
}

// Any value from 1 up counts as on, as in skipLabel, and turns to 0; anything lower turns to 1.
void MissionSelectScreen::debugToggleForceSkipButton() {
    const bool isShown = engine::Preferences::getInt(kKeyForceShowSkipButton) >= 1;
    engine::Preferences::set(kKeyForceShowSkipButton, isShown ? 0 : 1);
}

} // namespace ZOL
