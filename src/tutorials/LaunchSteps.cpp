/*
 * Opens screens for steps of tutorials, each step reading what to open from its own data.
 * LaunchScreenCommand chooses by screen name, and its subclasses reach battles and missions
 * through its two helpers, openBattle and openMission, which check the target before they close
 * what lies open. Steps that work through a list keep a Series, which hands out one entry per run
 * and sends an interest once the list is used up. The film is laid over the open screens, and the
 * reset steps pass control to Shell or TutorialLinks.
 */
#include "tutorials/LaunchSteps.h"

#include "client/Shell.h"
#include "core/Convert.h"
#include "core/Log.h"
#include "defs/BattleDefs.h"
#include "defs/CommonDefs.h"
#include "defs/DataDefs.h"
#include "defs/TutorialInterests.h"
#include "hub/HubScreen.h"
#include "hub/InterstitialScreen.h"
#include "net/ServerClock.h"
#include "player/BattleCards.h"
#include "player/CardStatManager.h"
#include "player/GearData.h"
#include "player/ShooterUser.h"
#include "player/UserManager.h"
#include "rules/BattleMissionData.h"
#include "shooter/defs/ShooterCampaigns.h"
#include "tutorials/TutorialLinks.h"
#include "tutorials/model/TutorialManager.h"
#include "ui/LocaleManager.h"
#include "ui/PopupScreen.h"
#include "ui/ScreenManager.h"
#include "ui/UIUtil.h"

#include <algorithm>

namespace ZOL {

namespace {

// Closes every screen before the hub is made, so no older hub stays beneath the new one. The
// parameters come by value, because they are moved into the screen.
void openHub(HubScreen::Params params) {
    ScreenManager::instance()->destroyAllScreens();
    ScreenManager::instance()->addScreenAtRoot(
        UIUtil::createScreen<HubScreen>("UI/MainHud.swf:MainScreen", true, std::move(params)));
}

// Where the shooter's gear opens: at the piece that the step names, or at one that can be made better now.
ObjectRef gearPageOf(const TutorialCommand& step) {
    // Filled in order, with later entries replacing earlier ones: a card that can evolve wins over
    // the "HeaderTab" and "gotoCard" that the step names. If no piece can evolve, the named ones
    // stay.
    const ObjectRef page = ASObject::make();
    const auto goTo = [&](const Value& card) { page->put("initData", ASObject::make({{"gotoCard", card}})); };
    if (step.has("HeaderTab")) page->put("HeaderTab", step.createData->get("HeaderTab"));
    if (step.has("gotoCard")) goTo(step.createData->get("gotoCard"));
    if (!step.has("gotoEvolveCard")) return page;
    if (const auto weapon = UserManager::shUser()->canEvolveAnyWeapon()) {
        // "short_range" leads to the tab "ShortRange", and any other range to "LongRange". Weapons
        // are asked first, so armor gets its turn only when no weapon can evolve.
        page->put("HeaderTab", weapon->def->rangeType == "short_range" ? "ShortRange" : "LongRange");
        goTo(weapon->defID);
    } else if (const auto armor = UserManager::shUser()->canEvolveAnyArmor()) {
        page->put("HeaderTab", "Armor");
        goTo(armor->defID);
    }
    return page;
}

} // namespace

// ---- one screen

TUTORIAL_COMMAND(LaunchScreenCommand, "launchScreen", FIELD(swfPath), FIELD(navScreen), FIELD(debug),
                 FIELD(allowSlowReflect));

// A known campaign mission decides the scenario, and `scenario` counts only when that lookup finds
// nothing. The resulting id is checked before any screen is closed, so an unknown one leaves the
// player where they are.
void LaunchScreenCommand::openBattle(const std::string& campaignMissionID, const std::string& scenario,
                                     const ObjectRef& more) {
    const auto& defs = DataDefs::battles();
    const auto* campaign = defs.battleCampaignsMap.find(campaignMissionID);
    const std::string id = campaign ? (*campaign)->scenario.str() : scenario;
    if (!defs.getBattleScenario(id)) return;
    // The changes below go into a copy, since `more` is the caller's own object and may be read
    // again when the step runs another time.
    const ObjectRef params = more ? more->shallowClone() : ASObject::make();
    params->delete_("scenario"); // a whole record there, not its name
    params->put("scenarioID", id);
    if (campaign) params->put("campaignMissionID", campaignMissionID);
    ScreenManager::instance()->destroyAllScreens();
    ScreenManager::instance()->addScreenAtRoot(
        UIUtil::reflectScreenSlow("BattleScreen", "UI/BattleScreen.swf:BattleScreen", true, params.get()));
}

// With `debug` the campaign need not be among the definitions. Without it, an unknown id ends here
// and nothing is closed.
void LaunchScreenCommand::openMission(const std::string& campaignID, bool debug) {
    if (!debug && !ShooterDefs::instance()->campaignMissions.find(campaignID)) return;
    const ObjectRef params = ASObject::make({{"campaignID", campaignID}, {"isDebug", debug}});
    // Made before the others are destroyed: if the screen can't be made, those that lie open
    // remain. Swapping the two steps would leave the player with no screen.
    const ScreenPtr mission =
        UIUtil::reflectScreenSlow("ShooterScreen", "UI/ShooterScreen.swf:ShooterScreen", true, params.get());
    if (!mission) return;
    ScreenManager::instance()->destroyAllScreens();
    ScreenManager::instance()->addScreenAtRoot(mission);
}

// Compares "createScreen" with the names that need special treatment. Any other name gets through
// only at the last branch, which asks for both `allowSlowReflect` and a `swfPath`, and otherwise
// the step does nothing.
void LaunchScreenCommand::execute(StateData&) {
    const std::string name = text("createScreen");
    const ObjectRef params = object("screenParams");
    const auto param = [&](const char* key) { return params ? params->get(key).ToString() : ""; };
    if (name == "HubScreen") {
        // Without "screenParams" the hub opens with the defaults of its parameters.
        HubScreen::Params hub;
        if (params) Json::reflectJson(*params, hub);
        openHub(hub);
    } else if (name == "CityScreen") {
        Log::Info("Swiching to CityScreen");
        openHub({.initState = HubScreen::State_Village, .initData = object("screenData")});
    } else if (name == "ShooterCampaignMapScreen") {
        openHub({.initState = HubScreen::State_Shoot, .initSubState = HubScreen::TabSubState::Shooter_Campaign});
    } else if (name == "ShooterManagementScreen") {
        openHub({.initState = HubScreen::State_Shoot,
                 .initSubState = HubScreen::TabSubState::Shooter_Inventory,
                 .initData = gearPageOf(*this)});
    } else if (name == "BattleScreen") {
        // The whole of "screenParams" goes along as `more`, so the battle's screen also gets
        // entries that openBattle itself doesn't read.
        openBattle(param("campaignMissionID"), param("scenario"), params);
    } else if (name == "ShooterScreen") {
        openMission(param("campaignID"), debug);
    } else if (name == "InterstitialScreen") {
        // Laid over the open screens, as is the name popup below: neither branch destroys
        // anything.
        InterstitialScreen::Params question;
        if (params) Json::reflectJson(*params, question);
        ScreenManager::instance()->addScreenAtRoot(
            UIUtil::createScreen<InterstitialScreen>("UI/InterstitialScreen.swf:InterstitialScreen", false, question));
    } else if (name == "NameScreen") {
        // Without "screenParams" each of these switches is false. The popup can then be cancelled
        // through its background, while "lockClose": true turns "bgCancel" to false.
        const auto isSet = [&](const char* key) { return params && Convert::toBool(params->get(key)); };
        const ObjectRef own = ASObject::make({{"heading", LocaleManager::text("player_rename_header")},
                                              {"flags", std::int32_t(PopupScreen::kShowSubmitButton)},
                                              {"bgCancel", !isSet("lockClose")},
                                              {"lockClose", isSet("lockClose")},
                                              {"clearNameField", isSet("clearFieldName")}});
        if (const ScreenPtr popup = UIUtil::reflectScreenSlow(name, "UI/Popup.swf:NamePopup", true, own.get()))
            ScreenManager::instance()->addScreenAtRoot(popup);
    } else if (allowSlowReflect && !swfPath.empty()) {
        // `navScreen` is used twice, for making the screen and for choosing where it is added, and
        // the two must agree.
        ScreenManager& screens = *ScreenManager::instance();
        const ScreenPtr screen = UIUtil::reflectScreenSlow(name, swfPath, navScreen, params.get());
        if (screen) navScreen ? screens.addScreenAtNav(screen) : screens.addScreenAtRoot(screen);
    }
}

// ---- one after another

std::string Series::next(const std::vector<std::string>& entries) {
    // Only the first call of a round copies `entries`; later calls go on with what is left, so a
    // changed list counts from the next round. With "a" and "b" the calls return "a", "b", "" and
    // then "a" again. An empty list returns "" and sends the interest on each call.
    if (!std::exchange(_inProgress, true)) _left = entries;
    if (_left.empty()) {
        // Cleared before the interest is sent, so that a step which runs in answer to it already
        // starts a new round.
        _inProgress = false;
        TutorialManager::sendInterest(TutorialInterests::kRepeatsDone, nullptr);
        return "";
    }
    // An entry that is itself "" is used up like the others, but callers take it for the end and
    // open nothing in that run, though no interest is sent.
    std::string entry = _left.front();
    _left.erase(_left.begin());
    return entry;
}

class LaunchCombatScenariosCommand : public LaunchScreenCommand {
public:
    void execute(StateData&) override {
        if (const std::string scenario = _series.next(texts("scenarios")); !scenario.empty()) openBattle("", scenario);
    }
    REFLECTED_VIRTUAL(LaunchCombatScenariosCommand);

private:
    // The place in the list lives in this step object, so it is kept only as long as the same
    // object is executed again.
    Series _series;
};
TUTORIAL_COMMAND_OF(LaunchCombatScenariosCommand, LaunchScreenCommand, "launchCombatScenarios");

class LaunchShooterMissionsCommand : public LaunchScreenCommand {
public:
    // Both are on unless the step's data says otherwise, so a plain step changes the player's
    // missions and energy before it opens anything.
    bool unlockMissions = true, ensureEnergyMet = true;

    void execute(StateData&) override {
        const std::string mission = _series.next(texts("campaigns"));
        if (mission.empty()) return;
        // Unlocking and energy come before the mission is opened, so that its screen starts from
        // data that already holds both.
        if (unlockMissions) onUnlockCampaign(mission);
        if (ensureEnergyMet) payFor(mission);
        openMission(mission, debug);
    }
    REFLECTED_VIRTUAL(LaunchShooterMissionsCommand);

private:
    // The result belongs to ShooterDefs and must not be deleted. It is null for an unknown id.
    static const ShooterCampaignDef* campaign(std::string_view id) {
        const auto* def = ShooterDefs::instance()->campaignMissions.find(id);
        return def ? def->get() : nullptr;
    }

    // For developers: as if everything before it had been won.
    static void onUnlockCampaign(const std::string& mission) {
        // Server and client are both changed, as the local missions would otherwise not show the
        // unlocking. The server's answer isn't looked at here.
        Gateway::instance()->callAsUser("debug/debugUnlockMission", {{"missionID", mission}});
        ShooterCampaigns::unlock(mission, *ShooterDefs::instance(), UserManager::shUser()->missionsData);
    }

    // Gives the player the mission's energy cost instead of taking it. What they already have
    // isn't checked first, so each run adds the cost again. An unknown mission changes nothing.
    static void payFor(const std::string& mission) {
        const ShooterCampaignDef* def = campaign(mission);
        if (!def) return;
        ZOLCore::CurrencySet energy;
        energy.setCurrency(ZOLCore::CurrencySet::CurrencyType::sEEnergy, def->cost.cur.sEEnergy().val);
        const auto& user = UserManager::user;
        user->addCurrencyTransaction(energy);
        // Worked out after the transaction and for the server's present time, so the new energy is
        // included. The server receives this full set of balances, not just the added amount.
        const auto balances =
            user->currency.getCurrencySet(CommonDefs::instance()->currencyDef, ServerClock::getOffsetNowSecs());
        Gateway::instance()->callAsUser("debug/setCurrency", {{"currency", balances.toASObject()}});
    }

    Series _series;
};
TUTORIAL_COMMAND_OF(LaunchShooterMissionsCommand, LaunchScreenCommand, "launchShooterMissions", FIELD(unlockMissions),
                    FIELD(ensureEnergyMet));

// The hardest open mission of a row that the player's deck is made for, or else the first one.
class LaunchCombatCampaignScreenCommand : public LaunchScreenCommand {
public:
    // Walks the missions in the map's order and stops at the first that is too hard, so it relies
    // on a row growing harder in that order. With open missions of power 10, 20 and 40, a deck of
    // 25 gets the one of 20. A deck of 5 gets the one of 10, since nothing easier was found before
    // it.
    void execute(StateData&) override {
        const auto& cards = UserManager::user->battleCards;
        const float power = cards ? CardStatManager::getDeckRating(cards->getDeckCards(cards->getCurrentDeckID())) : 0;
        const std::string prefix = text("campaignMission");
        const auto& defs = DataDefs::battles();
        const ZOLCore::BattleCampaignDef* chosen = nullptr;
        for (const auto& [id, campaign] : defs.battleCampaignsMap) {
            // Each id starts with an empty prefix, so a step that lacks the key has to be turned
            // away separately, or it would choose among all rows.
            if (!has("campaignMission") || !std::string_view(id).starts_with(prefix)) continue;
            if (!isOpen(*campaign, UserManager::user->battleMissionData, defs)) continue;
            const bool isTooHard = float(campaign->powerCost) > power;
            if (!isTooHard || !chosen) chosen = campaign.get();
            if (isTooHard) break;
        }
        if (!chosen) return;
        Log::InfoFormat("Choosing campaign {0} with power {1} for player power {2}", chosen->id, chosen->powerCost,
                        power);
        openBattle(chosen->id, "");
    }
    REFLECTED_VIRTUAL(LaunchCombatCampaignScreenCommand);
};
TUTORIAL_COMMAND_OF(LaunchCombatCampaignScreenCommand, LaunchScreenCommand, "launchCombatCampaignScreen");

// ---- a film, over what lies open

class LaunchMovieSequence : public TutorialCommand {
public:
    std::string path;

    void execute(StateData&) override {
        // The field wins over the "path" in the step's data. That data is also handed to the story
        // screen as its parameters.
        const ScreenPtr story =
            UIUtil::reflectScreenSlow("StoryScreen", path.empty() ? text("path") : path, true, createData.get());
        if (story) ScreenManager::instance()->addScreenAtRoot(story);
    }
    REFLECTED_VIRTUAL(LaunchMovieSequence);
};
TUTORIAL_COMMAND(LaunchMovieSequence, "launchMovie", FIELD(path));

// ---- starting over

class ResetGameCommand : public TutorialCommand {
public:
    std::string preset, onBootTutorialId;

    void execute(StateData&) override {
        // Has to happen before the reset below. A named tutorial that isn't running clears
        // `onBootTutorial`, whereas a step without an id leaves it as it is.
        if (!onBootTutorialId.empty()) {
            const auto& running = TutorialManager::instance()->runningTutorials;
            const auto kept = std::ranges::find(running, onBootTutorialId, &Tutorial::id);
            TutorialManager::onBootTutorial = kept == running.end() ? nullptr : *kept;
        }
        preset.empty() ? Shell::resetGame() : TutorialLinks::resetToPreset(preset, false);
    }
    REFLECTED_VIRTUAL(ResetGameCommand);
};
TUTORIAL_COMMAND(ResetGameCommand, "resetGame", FIELD(preset), FIELD(onBootTutorialId));

class ResetToPresetsCommand : public ResetGameCommand {
public:
    void execute(StateData& data) override {
        // Hands the entry to the inherited step through `preset`. The test for "" is essential: at
        // the end of the list the base would read an empty preset as a plain reset of the game.
        preset = _series.next(texts("presets"));
        if (!preset.empty()) ResetGameCommand::execute(data);
    }
    REFLECTED_VIRTUAL(ResetToPresetsCommand);

private:
    Series _series;
};
TUTORIAL_COMMAND_OF(ResetToPresetsCommand, ResetGameCommand, "resetToPresets");

} // namespace ZOL
