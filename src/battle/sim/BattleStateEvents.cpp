// Applying the players' actions, and the scripted triggers.
#include "battle/sim/BattleSim.h"
#include "battle/units/TriggerSource.h"
#include "battle/units/TriggerTarget.h"

namespace ZOLBattle {

// ---- actions

bool BattleState::_addAction(std::int64_t addFrame, std::shared_ptr<BattleAction> action) {
    if (!action) return false;
    BattleActionFrame* entry = BattleActionFrame::entryFor(_actionFrames, addFrame);
    if (entry) entry->addAction(std::move(action));
    return entry != nullptr;
}

std::int32_t BattleState::_findNextActionFramesIdx(std::int64_t minFrameExcl, std::int64_t maxFrameIncl,
                                                   std::int32_t startIdx) const {
    for (auto i = static_cast<std::size_t>(std::max(0, startIdx)); i < _actionFrames.size(); ++i) {
        if (_actionFrames[i]->frame > maxFrameIncl) return -1;
        if (_actionFrames[i]->frame > minFrameExcl) return static_cast<std::int32_t>(i);
    }
    return -1;
}

void BattleState::applyPendingActions(BattleSim& sim, std::int64_t frame) {
    if (_actionStartSearchIdx < 0) return;
    const std::int32_t found = _findNextActionFramesIdx(frame - 1, frame, _actionStartSearchIdx);
    if (found < 0) return;
    const auto entry = _actionFrames[static_cast<std::size_t>(found)]; // the list may grow meanwhile
    _applyActionFrames(sim, *entry, entry->frame);
    _actionStartSearchIdx = found;
    _lastActionFrame = entry->frame;
}

void BattleState::_applyActionFrames(BattleSim& sim, const BattleActionFrame& f, std::int64_t curFrame) {
    for (const auto& recorded : f.actions) {
        const auto action = recorded->persist() ? recorded->clone() : recorded;
        if (action->apply(sim, *this, curFrame))
            action->deinit(*this);
        else
            _activeActions.push_back(action);
    }
}

void BattleState::_updateActionFrames(BattleSim& sim, std::int64_t curFrame) {
    for (std::size_t i = 0; i < _activeActions.size();) {
        const auto action = _activeActions[i];
        if (!action->update(sim, *this, curFrame)) {
            ++i;
            continue;
        }
        action->deinit(*this);
        _activeActions.erase(_activeActions.begin() + static_cast<std::ptrdiff_t>(i));
    }
}

// ---- triggers

std::unique_ptr<TriggerSource> BattleState::_allocSrcTrigger(std::int32_t triggerType) {
    const auto pool = _tmpTriggers.find(triggerType);
    if (pool == _tmpTriggers.end() || pool->second.empty()) return TriggerSource::newTrigger(triggerType);
    std::unique_ptr<TriggerSource> event = std::move(pool->second.back());
    pool->second.pop_back();
    return event;
}

TriggerSource& BattleState::addSrcTrigger(std::int32_t triggerType) {
    return *_pendingTriggers.emplace_back(_allocSrcTrigger(triggerType));
}

void BattleState::freeSrcTrigger(std::unique_ptr<TriggerSource> srcTrigger) {
    auto& pool = _tmpTriggers[srcTrigger->_type];
    pool.push_back(std::move(srcTrigger));
}

// What is raised meanwhile waits for the next frame.
void BattleState::_processTriggerEvents() {
    if (_pendingTriggers.empty()) return;
    std::swap(_pendingTriggers, _prevTriggerList);
    for (auto& event : _prevTriggerList) {
        onTriggerEvent(*event);
        freeSrcTrigger(std::move(event));
    }
    _prevTriggerList.clear();
}

void BattleState::onTriggerEvent(const TriggerSource& ts) {
    const auto found = _triggerListeners.find(ts._type);
    if (found == _triggerListeners.end()) return;
    auto& listeners = found->second;
    for (std::size_t i = 0; i < listeners.size();) {
        const auto trigger = listeners[i];
        const std::int32_t target = trigger->src->checkTriggerEvent(ts);
        if (target <= 0) {
            ++i;
            continue;
        }
        if (static_cast<std::size_t>(target) <= trigger->tgts.size()) {
            const TriggerTargetBase* effect = trigger->tgts[static_cast<std::size_t>(target - 1)].get();
            if (const auto* battleEffect = dynamic_cast<const TriggerTarget*>(effect)) battleEffect->execTrigger(*this);
        }
        listeners.erase(listeners.begin() + static_cast<std::ptrdiff_t>(i)); // each fires once
    }
}

} // namespace ZOLBattle
