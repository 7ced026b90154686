// What a target does at the nodes of its path: one action after the other, and again from the first where the node
// loops.
#include "core/Log.h"
#include "shooter/level/SPath.h"
#include "shooter/level/STrigger.h"
#include "shooter/targets/ActionIconGroup.h"
#include "shooter/targets/ActiveTarget.h"

namespace ZOL {

// --- The action that is under way

void ActiveTarget::ActivePathActionInfo::setActive(const SPathAction* a_action, std::int32_t a_actionState) {
    if (!a_action) return;
    action = a_action;
    actionState = a_actionState;
    node = a_action->node;
    active = true;
}

void ActiveTarget::ActivePathActionInfo::reset() {
    idleTimer.reset();
    active = isIdleEventComplete = false;
    action = nullptr;
    idleAnim = {};
    numLoops = 0;
}

bool ActiveTarget::ActivePathActionInfo::isLastAction(const SPathAction* curAction) {
    return curAction && !curAction->node->actions.empty() && curAction == &curAction->node->actions.back();
}

const SPathAction* ActiveTarget::ActivePathActionInfo::getNextAction(const SPathAction* curAction) {
    return !curAction || isLastAction(curAction) ? nullptr : curAction + 1;
}

// --- One after the other

bool ActiveTarget::tryPerformPathAction(ActivePathActionInfo& pathInfo, const SPathAction& action) {
    if (SPathAction::isIdleWaitAction(action.type)) pathInfo.idleAnim = action.getIdleAnimPool(*this);
    std::int32_t actionState = 0;
    bool breakLoop = false;
    const bool goesOn = performPathAction(action, actionState, breakLoop);
    if (breakLoop && action.node->loopingActions) return false;
    if (!goesOn) return tryPerformNextPathAction(pathInfo, &action);
    pathInfo.setActive(&action, actionState);
    return true;
}

bool ActiveTarget::tryPerformNextPathAction(ActivePathActionInfo& pathInfo, const SPathAction* action) {
    if (!action) return false;
    const SPathAction* next = ActivePathActionInfo::getNextAction(action);
    if (!next && action->node->loopingActions) {
        pathInfo.numLoops++;
        next = &action->node->actions.front();
    }
    constexpr std::int32_t kMostLoops = 99;
    if (pathInfo.numLoops > kMostLoops) {
        Log::Error("Infinite loop detected, breaking out.");
        next = nullptr;
    }
    if (next && tryPerformPathAction(pathInfo, *next)) return true;
    onFinishPathActions(pathInfo);
    return false;
}

void ActiveTarget::onFinishPathActions(ActivePathActionInfo& pathInfo) { pathInfo.reset(); }

// --- What all kinds can do: it is done at once

namespace {

// Or when the trigger that it waits for fires.
void unrestrain(ShooterManager& manager, const SPathAction& action) {
    const auto tellAll = [&manager, ids = action.unrestrainTargets] {
        manager.addEvent(std::make_shared<SEventUnrestrainTargets>(ids));
    };
    if (action.extraWaitTriggerID.idVal < 0) return tellAll();
    const auto found = std::ranges::find(manager.triggers, action.extraWaitTriggerID, &STrigger::id);
    if (found == manager.triggers.end()) return;
    (*found)->active = true;
    (*found)->onTriggered = [tellAll](STrigger&) { tellAll(); };
}

} // namespace

bool ActiveTarget::performPathAction(const SPathAction& action, std::int32_t& actionState, bool& breakLoop) {
    actionState = 0;
    breakLoop = false;
    if (!handleDefaultPathNodeAction(action))
        logErrorTarget("Path Node Action " + enumOf(action.type).nameOf(action.type) + " not supported on this Target");
    return false;
}

bool ActiveTarget::handleDefaultPathNodeAction(const SPathAction& action) {
    switch (action.type) {
    case PathNodeAction::RemoveAllActionPoints:
        if (actionGroup) actionGroup->removeAll();
        return true;
    case PathNodeAction::SpawnNextActionPoints:
        if (actionGroup) actionGroup->spawnNext(action.actionsID);
        return true;
    case PathNodeAction::ClearActionPoints:
        if (actionGroup) actionGroup->clearActive();
        return true;
    case PathNodeAction::UnrestrainTargets: unrestrain(shooterManager, action); return true;
    case PathNodeAction::GlobalRetreat: shooterManager.addEvent(ShootEventType::GlobalRetreat, true); return true;
    case PathNodeAction::SpawnAlertIcon: {
        const auto info = std::make_shared<SHGameComps::AlertIconInfo>();
        info->type = action.alertIconType;
        info->duration = action.alertIconDuration;
        Target* named = action.alertIconTarget ? shooterManager.getTargetByID(action.alertIconTarget) : nullptr;
        shooterManager.addEvent(std::make_shared<SEventSpawnAlertIcon>(named ? named : this, info));
        return true;
    }
    case PathNodeAction::SetWalkState:
        for (const auto& [target, state] : action.targetWalkStates) {
            if (target != logicId || state == WalkState::None) continue;
            _forcedWalkState = state;
            setWalkState(state);
        }
        return true;
    default: return false;
    }
}

bool ActiveTarget::canFinishAction(ActivePathActionInfo& pathInfo) {
    if (!pathInfo.active || !pathInfo.action) return false;
    switch (pathInfo.action->type) {
    case PathNodeAction::IdleForTime:
        if (pathInfo.idleTimer.isRunning()) return false;
        pathInfo.idleTimer.complete();
        return true;
    case PathNodeAction::AttackPoint:
    case PathNodeAction::AttackTarget: return true;
    case PathNodeAction::IdleUntilEvent:
    case PathNodeAction::IdleUntilTargetActionIconSpawned:
    case PathNodeAction::IdleUntilTargetActionIconHit: return std::exchange(pathInfo.isIdleEventComplete, false);
    case PathNodeAction::IdleUntilWaveComplete:
    case PathNodeAction::IdleUntilUniqueDeaths:
    case PathNodeAction::IdleUntilTargetsEscaped:
    case PathNodeAction::IdleUntilTriggered: return pathInfo.action->canIdleFinish(shooterManager);
    case PathNodeAction::FixProp: return _curTarget && _curTarget->IsDead();
    default: return false;
    }
}

} // namespace ZOL
