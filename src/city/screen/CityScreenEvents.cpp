// What comes from outside: attacks on the city, and people who were helped. And what runs short.
//
// An attack counts down over the gate. The player fights it, or the city takes what comes: the server has prepared an
// outcome for each way in which it can end.
#include "city/activities/DefendEventActivity.h"
#include "city/scene/GateUnit.h"
#include "city/screen/CityScreen.h"
#include "city/state/CityContext.h"
#include "core/Log.h"
#include "tutorials/model/TutorialManager.h"
#include "ui/Formats.h"
#include "ui/LocaleManager.h"
#include "ui/PopupManager.h"
#include "ui/PopupScreen.h"
#include "ui/UIUtil.h"

namespace ZOL {

using Attack = DefendEventActivity;

// ---- before it

// For its news: the attack has gone on since.
std::function<bool()> CityScreen::hasPassed(std::int32_t attackState) const {
    return [this, attackState] {
        const auto attack = _context->findActivityOfType<Attack>();
        return !attack || attack->state != attackState;
    };
}

void CityScreen::_onDefendTriggerCountdown(DefendActivityEvent& evt) {
    if (evt.defendEvent)
        _news->_queueNotification(evt.defendEvent->startNotification, nullptr,
                                  hasPassed(Attack::kDefendEventState_Triggered));
}

void CityScreen::_updateDefendEventIcon() {
    const auto attack = _context->findActivityOfType<Attack>();
    GateUnit* gate = _city->getGateUnit();
    if (!attack || attack->state != Attack::kDefendEventState_Triggered || !attack->getEventDef() || !gate) return;
    const auto icon = _icons
                          ->claim(*gate, attack->getEventDef()->cityIcon,
                                  [this] {
                                      if (GateUnit* unit = _city->getGateUnit()) unit->focusCamera();
                                      _showDefendEventPrompt(false);
                                  })
                          .icon;
    if (icon) UIUtil::setUIText(icon->movieClip, "txt", UIUtil::formatHMS(attack->getCountdownTime()));
}

void CityScreen::_onDefendLastChance(DefendActivityEvent& evt) {
    if (evt.defendEvent && !evt.defendEvent->hardCutoff) {
        _news->_queueNotification(evt.defendEvent->endNotification, nullptr,
                                  hasPassed(Attack::kDefendEventState_Running));
        _showDefendEventPrompt(true);
    } else {
        _rejectDefendEvent();
    }
}

void CityScreen::_showDefendEventPrompt(bool lastChance) {
    if (const auto former = _attackQuestion.lock()) former->destroyScreen(); // its time is over
    const std::string texts = lastChance ? "launch_city_event_ca_last" : "launch_city_event_ca";
    const auto attack = _context->findActivityOfType<Attack>();
    const std::string time = UIUtil::formatHMS(attack ? attack->getCountdownTime() : 0);
    // The last question wants an answer: whoever closes it hasn't given up his city yet.
    const auto popup = PopupScreen::factory({.heading = LocaleManager::text(texts + "_hdr"),
                                             .body = LocaleManager::text(texts + "_body", {{"time", time}}),
                                             .flags = PopupScreen::kShowYesButton | PopupScreen::kShowNoButton,
                                             .bgCancel = !lastChance,
                                             .backButtonClose = !lastChance});
    for (const unsigned answer : {PopupScreen::kShowYesButton, PopupScreen::kShowNoButton})
        if (Button* button = popup->button(answer); button && lastChance) button->waitToBeSeen(); // it comes by itself
    addChild(popup);
    _attackQuestion = popup;
    popup->addResponseCallback(whileAlive(this, [this, lastChance](unsigned answer) {
        if (answer == PopupScreen::kActionYes)
            _beginDefendEvent();
        else if (lastChance)
            _rejectDefendEvent();
    }));
}

// A tutorial leads into the fight, or the battle of that name begins at once. Both lead back to a new city screen.
void CityScreen::_beginDefendEvent() {
    const auto attack = _context->findActivityOfType<Attack>();
    if (!attack || !attack->getEventDef()) return;
    // The question may have stood there longer than the attack.
    if (attack->state != Attack::kDefendEventState_Triggered && attack->state != Attack::kDefendEventState_Running)
        return;
    attack->beginPlayDefendEvent();
    const std::string& tutorial = attack->getEventDef()->tutorial;
    Log::Info("Launching into defend event: " + tutorial);
    if (!TutorialManager::instance()->startTutorial(tutorial, true)) fightAttack(tutorial);
}

// The city takes what comes.
void CityScreen::_rejectDefendEvent() {
    if (const auto attack = _context->findActivityOfType<Attack>()) _beginDefendEventOutcomeOrWait(attack);
}

// ---- after it

// Whether an attack goes on where it was when the city closed.
bool CityScreen::_checkForReturningEvent() {
    const auto attack = _context->findActivityOfType<Attack>();
    if (!attack) return false;
    const ObjectRef& data = params<CityScreenCreationParams>().initData;
    const bool isRunning = attack->state == Attack::kDefendEventState_Running; // makers play its battle at any time
    if (isRunning && data && data->hasOwnProperty("eventState")) {
        _beginDefendEventOutcomeOrWait(attack);
        return true;
    }
    switch (attack->state) {
    case Attack::kDefendEventState_Triggered: return true;
    case Attack::kDefendEventState_Running: {
        if (TutorialManager::instance()->isTutorialActive()) return false; // it goes on when he comes again
        if (attack->outcome > 0) { // it is beaten back, but the game ended before the city knew
            _beginDefendEventOutcomeOrWait(attack);
            return true;
        }
        DefendActivityEvent goesOn(CityEvent::ACTIVITY_DEFEND_LAST_CHANCE, attack, attack->getEventDef());
        _onDefendLastChance(goesOn);
        return true;
    }
    case Attack::kDefendEventState_Outcome:
        if (_context->getGameEvent() != CityBlockMode::DefendEventOutcome) _finishDefendEvent(attack);
        return true;
    default: return false;
    }
}

void CityScreen::_beginDefendEventOutcomeOrWait(const std::shared_ptr<Attack>& attack) {
    if (attack->awaitsOutcomes()) {
        Log::Warn("Delaying user until we receive defend event outcomes from server");
        UIUtil::showBusyCircle([attack] { return !attack->awaitsOutcomes(); },
                               whileAlive(this, [this, attack] { _beginDefendEventOutcomeOrWait(attack); }));
        return;
    }
    attack->beginOutcomeDefendEvent();
    const DefendEventOutcomeDef* outcome = attack->getOutcomeDef();
    if (outcome && !outcome->returnTutorial.empty())
        TutorialManager::instance()->startTutorial(outcome->returnTutorial, true);
    // Else it holds the city for a while.
    if (_context->getGameEvent() != CityBlockMode::DefendEventOutcome) _finishDefendEvent(attack);
}

void CityScreen::_onBlockModeStart(CityBlockEvent& evt) {
    if (evt.mode == CityBlockMode::DefendEventOutcome)
        _news->_queueNotification(cityDefs().defendOutcomeBlockmodeStartAlert, nullptr,
                                  [this] { return _context->getGameEvent() != CityBlockMode::DefendEventOutcome; });
}

void CityScreen::_onBlockModeEnd(CityBlockEvent& evt) {
    const auto attack = _context->findActivityOfType<Attack>();
    if (evt.mode == CityBlockMode::DefendEventOutcome && attack) _finishDefendEvent(attack);
}

// What it has cost.
void CityScreen::_finishDefendEvent(const std::shared_ptr<Attack>& attack) {
    attack->finishDefendEvent();
    const DefendEventOutcomeDef* outcome = attack->getLastOutcomeDef();
    if (!outcome || outcome->summaryHeaderMessage.empty()) return;
    std::string summary;
    const auto add = [&summary](const std::string& line) { summary += line + "\n"; };
    if (!outcome->summaryBodyMessage.empty()) add(LocaleManager::text(outcome->summaryBodyMessage));
    for (const bool isDead : {true, false})
        if (const int count = attack->getLastOutcomeVillagersNumHurt(isDead))
            add(LocaleManager::text(isDead ? "city_event_summary_killed" : "city_event_summary_hurt",
                                    {{"num", count}}));
    for (const auto& [resource, percent] : attack->getLastOutcomeResourceDrain())
        add(LocaleManager::text("city_event_summary_res",
                                {{"res", LocaleManager::text(resource)}, {"amount", std::to_string(percent) + "%"}}));
    // He may still look at what the fight has brought him.
    PopupManager::instance()->enqueuePopup([heading = LocaleManager::text(outcome->summaryHeaderMessage), summary] {
        return PopupScreen::factory({.heading = heading, .body = summary, .flags = PopupScreen::kShowOKButton});
    });
}

// ---- relief

void CityScreen::_onReliefReward(ActivityRewardEvent& evt) { showRewards(evt.reward); }

// ---- shortages

bool CityScreen::isShort(const std::string& resource) const {
    const CityData& city = _context->cityData;
    return city.resources[resource] < city.minResources[resource];
}

void CityScreen::_onResourceDroppedBelowThresh(ResourceThresholdEvent& evt) {
    const ResourceDef* resource = cityDefs().resourceDefs.find(evt.resourceType);
    if (resource && _context->isResourceEnabled(resource->id))
        _news->_queueNotification(resource->lowNotification, nullptr,
                                  [this, id = resource->id] { return !isShort(id); });
}

void CityScreen::_onResourcePenalty(ResourcePenaltyEvent& evt) {
    const ResourceDef* resource = cityDefs().resourceDefs.find(evt.resourceType);
    if (!resource) return;
    const ObjectRef who = ASObject::make();
    if (const VillagerPtr villager = _context->villagers[evt.unitGUID]) who->put("name", villager->name);
    if (const CityUnitPtr unit = _context->cityDef.getUnit(evt.unitGUID); unit && unit->unitType)
        who->put("name", LocaleManager::text(unit->unitType->name));
    // The common news for several ask for all of them, too.
    _news->_queueNotification(resource->penaltyNotification, who, [this, resource] {
        return resource->penalty == ResourceDef::kPenalty_Power
                   ? _context->getConsumptionBuildings(resource->id, false).empty()
                   : !isShort(resource->id);
    });
}

} // namespace ZOL
