// What the user does becomes an action for the next frame.
#include "battle/sim/BattleSim.h"
#include "battle/sim/CardDeck.h"
#include "defs/CardDef.h"
#include "defs/CardDefs.h"

namespace ZOLBattle {

namespace {

// Actions of the type in frames above the first number and, unless it is below 0, up to the second; the latest first.
template<class Visit>
bool anyAction(const BattleActionFrame::List& frames, std::int64_t aboveFrame, std::int64_t maxFrame,
               std::int32_t actionType, const Visit& test) {
    // The walk relies on ascending frames: it ends at the first entry not above the lower bound,
    // while one above the upper bound is passed over because earlier ones may still fit. With
    // bounds 10 and 20 and entries 5, 12 and 25, it skips 25, tests 12 and stops at 5.
    for (auto entry = frames.rbegin(); entry != frames.rend() && (*entry)->frame > aboveFrame; ++entry) {
        if (maxFrame >= 0 && (*entry)->frame > maxFrame) continue;
        for (const auto& action : (*entry)->actions) {
            // The type is compared first, so a test may cast the action to the class that belongs
            // to that type.
            if (action->getType() == actionType && test(*action)) return true;
        }
    }
    return false;
}

} // namespace

bool BattleState::hasPendingAction(std::int64_t curCheckFrameExcl, std::int64_t maxCheckFrameIncl,
                                   std::int32_t actionType, ActionTest actionCmp) const {
    return anyAction(_actionFrames, curCheckFrameExcl, maxCheckFrameIncl, actionType, actionCmp);
}

bool BattleSim::_hasPendingUserAction(std::int64_t curCheckFrameExcl, std::int64_t maxCheckFrameIncl,
                                      std::int32_t actionType, ActionTest actionCmp) const {
    return anyAction(*_userPlayerActions, curCheckFrameExcl, maxCheckFrameIncl, actionType, actionCmp);
}

bool BattleSim::_hasLocalAction(std::int32_t actionType, ActionTest actionCmp) const {
    // These bounds let through the actions of whatever frame, past or still to come.
    return anyAction(_localActions, INT64_MIN, -1, actionType, actionCmp);
}

bool BattleSim::_addUserAction(std::int64_t addFrame, std::shared_ptr<BattleAction> action,
                               BattleActionFrame::List& dstList) {
    if (!action) return false;
    // The current frame has already run, so a stamp that is too early is raised: at frame 100, a
    // request for 50 goes to 101.
    BattleActionFrame* entry = BattleActionFrame::entryFor(dstList, std::max(addFrame, _simCurFrame + 1));
    if (entry) entry->addAction(std::move(action));
    return entry != nullptr;
}

// In a live battle the action waits outside the simulated lists; otherwise it goes straight into
// the list from which BattleSimPlayers feeds the next frame.
BattleActionFrame::List& BattleSim::userActionTarget() { return live() ? _pendingPlayerActions : *_userPlayerActions; }

bool BattleSim::userPlaceSquad(BattleState& curBattleState, std::int32_t slotIdx, Fix64 x, Fix64 y, bool isAttacker,
                               std::int32_t playerIdx, bool isPVP, Fix64 addDeployDelay) {
    if (curBattleState._curFrame < _simCurFrame) return false; // an old state
    CardDeck& deck = isAttacker ? *curBattleState._atkDeck : *curBattleState._opDeck;
    SlotCard* card = deck.getSlotCard(slotIdx);
    if (!card || !deck.canUseCard(card->instanceID)) return false;

    const auto sameCard = [&](const BattleAction& action) {
        const auto& played = static_cast<const BattleAction_Card&>(action);
        return played._scInstanceID == card->instanceID && played._playerIdx == playerIdx;
    };
    // At frame 100 a first placement waits in frame 101, so a second one of the same card by the
    // same player is refused until that frame has run.
    if (_hasPendingUserAction(_simCurFrame, -1, BattleAction::kAction_PlaceSquad, sameCard)) return false;
    // Live placements wait for the server elsewhere, but what they cost is noted here.
    if (isPVP && anyAction(_localActions, _simCurFrame, -1, BattleAction::kAction_ClientConsumeEnergy, sameCard))
        return false;
    // Comes after the duplicate checks, since canPay adds up the waiting cards and would count
    // this one twice.
    if (!canPay(deck, *card, isAttacker, isPVP)) return false;

    const std::int64_t frame = _simCurFrame + 1;
    const FPVec2 placePos(x, y);
    if (isPVP) {
        auto consume = std::make_shared<BattleAction_ClientConsumeEnergy>();
        consume->init(-1, frame, *card, playerIdx, isAttacker, placePos);
        _addUserAction(frame, std::move(consume), _localActions);
    }
    auto place = std::make_shared<BattleAction_PlaceSquad>();
    place->init(-1, frame, *card, playerIdx, isAttacker, placePos, addDeployDelay);
    if (!_addUserAction(frame, std::move(place), userActionTarget())) return false;
    // Set last, so a placement that could not be added does not leave the card marked.
    card->pendingDeploy = true;
    return true;
}

// Cards that wait for the next frame are not paid yet: together they must be affordable.
bool BattleSim::canPay(const CardDeck& deck, const SlotCard& card, bool isAttacker, bool isPVP) const {
    if (deck._infEnergy) return true;
    Fix64 cost = card.getCost();
    const auto addCost = [&](const BattleAction& action) {
        const auto& waiting = static_cast<const BattleAction_Card&>(action);
        if (waiting._attacker == isAttacker && waiting._scCard) cost += waiting._scCard->cost;
        // Returning false keeps anyAction going, which makes it a loop over the waiting cards;
        // those of the other side add nothing.
        return false;
    };
    if (isPVP)
        anyAction(_localActions, _simCurFrame, -1, BattleAction::kAction_ClientConsumeEnergy, addCost);
    else
        anyAction(*_userPlayerActions, _simCurFrame, -1, BattleAction::kAction_PlaceSquad, addCost);
    // The energy may fall short by cardDropDebtCost. With 5 energy, a debt of 1 and a waiting card
    // of 3, a card of 3 just fits (6 >= 6) and one of 4 does not.
    return deck._energy + deck._cardDefs->cardDropDebtCost >= cost;
}

// ---- debugging

bool BattleSim::debugKillUnit(const BattleState& curBattleState, std::int32_t unitKeyID) {
    if (curBattleState._curFrame < _simCurFrame) return false;
    // Marks the battle even if the action is then refused.
    _cu = true;
    auto action = std::make_shared<BattleAction_DebugKillUnit>();
    action->init(-1, _simCurFrame + 1, unitKeyID);
    return _addUserAction(_simCurFrame + 1, std::move(action), userActionTarget());
}

bool BattleSim::debugPlaceUnit(const BattleState& curBattleState, bool isItem, std::int32_t itemFlags,
                               std::string unitType, std::uint32_t unitFlags, const FPVec3& pos) {
    if (curBattleState._curFrame < _simCurFrame) return false;
    _cu = true;
    auto action = std::make_shared<BattleAction_DebugPlaceUnit>();
    action->init(-1, _simCurFrame + 1, isItem, itemFlags, std::move(unitType), unitFlags, pos);
    return _addUserAction(_simCurFrame + 1, std::move(action), userActionTarget());
}

void BattleSim::debugForceComplete(MissionType missionType) {
    _cu = true;
    // Together these calls lead a running battle from whatever step it is at into the Battle
    // state. It has to get there, because updateSim calls advanceSim in that state alone, and
    // advanceSim copies the state's completion into _complete.
    setWaveInited();
    skipPreBattle();
    setPreWaveComplete();
    BattleState& state = getCurState();
    // With None the winner stays as it was.
    if (missionType != MissionType::None) state._winner = BattleState::kWinResultAttacker;
    state._setBattleComplete();
}

} // namespace ZOLBattle
