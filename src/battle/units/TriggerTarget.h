// What the scripted triggers of a battle do. Targets belong to the definitions: running one doesn't change it.
#pragma once

#include "core/FPVec3.h"
#include "core/Namespaces.h"
#include "core/Text.h"
#include "defs/Trigger.h"

namespace ZOLBattle {

class BattleState;

class TriggerTarget : public TriggerTargetBase {
public:
    enum Type : std::int32_t {
        Invalid = -1,
        DeployClear = 0,
        PatrolEnd = 1,
        SpawnUnit = 2,
        DespawnUnit = 3,
        SwitchPatrol = 4,
        SetNonTarget = 5,
        ShowDeployUI = 6
    };

    static void registerTriggers(BattleDefs& bdefs);
    virtual void execTrigger(BattleState& bstate) const = 0;

protected:
    explicit TriggerTarget(Type type) { _type = type; }
};

class TrigTgtSpawnUnit final : public TriggerTarget {
public:
    TrigTgtSpawnUnit() : TriggerTarget(SpawnUnit) {}
    void setFromJSONObject(const ASObject& o) override;
    std::int32_t getEscortCount(const std::unordered_set<std::string>* existingEscorts) const override;
    void execTrigger(BattleState& bstate) const override;

    Text _unitTypeID;
    std::int32_t _atk = 0; // 0 attacker, 1 opponent, 2 neutral
    Text _unitName;
    std::int32_t _placeAreaID = -1; // the area hint where it appears; −1: where its patrol begins
    std::int32_t _patrolSetID = -1;
    std::int32_t _startNodeID = 0;
    bool _isEscort = false;
    bool _isFlare = false; // an escorted unit that follows a flare
};

// A clock where a unit will appear.
class TrigTgtShowDeployUI final : public TriggerTarget {
public:
    TrigTgtShowDeployUI() : TriggerTarget(ShowDeployUI) {}
    TrigTgtShowDeployUI(std::int64_t dispFrames, std::int32_t patrolSetID, std::int32_t startNodeID,
                        std::int32_t atkSide)
        : TriggerTarget(ShowDeployUI), _dispFrames(dispFrames), _patrolSetID(patrolSetID), _startNodeID(startNodeID),
          _atkSide(atkSide) {}
    void execTrigger(BattleState& bstate) const override;
    // `atkSide` is 0 for the attacker, 1 for the opponent, 2 for neutral units.
    static void showDeployUI(BattleState& bstate, std::int32_t atkSide, const FPVec3& pos, std::int64_t dispFrames);

    std::int64_t _dispFrames = 0;
    std::int32_t _patrolSetID = 0, _startNodeID = 0;
    std::int32_t _atkSide = 0;
};

} // namespace ZOLBattle
