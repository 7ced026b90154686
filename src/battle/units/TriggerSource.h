// What fires the scripted triggers of a battle. The same record is the condition that a trigger waits for and the event
// that the battle raises.
#pragma once

#include "core/Namespaces.h"
#include "core/Text.h"
#include "defs/Trigger.h"

namespace QuenCore {
class ByteArray;
}

namespace ZOLBattle {

class BattleState;

class TriggerSource : public TriggerSourceBase {
public:
    static constexpr std::int32_t kType_Invalid = -1;
    static constexpr std::int32_t kType_Patrol = 0;
    static constexpr std::int32_t kType_UnitKilled = 1;
    static constexpr std::int32_t kType_WaveDone = 2;
    static constexpr std::int32_t kType_DbgForce = 3;
    static constexpr std::int32_t kType_BattleFrame = 4;

    static void registerTriggers(BattleDefs& bdefs);
    static std::unique_ptr<TriggerSource> newTrigger(std::int32_t triggerType);
    virtual std::unique_ptr<TriggerSource> clone() const = 0;
    static void WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const TriggerSource* v, bool write); // `v` may be null
};

// A named unit reaches a node of its patrol.
class TrigSrcPatrol final : public TriggerSource {
public:
    TrigSrcPatrol() { _type = kType_Patrol; }
    static void sendEvent(BattleState& bstate, const Text& unitName, std::int32_t nodeID);
    void setFromJSONObject(const ASObject& o) override;
    std::int32_t checkTriggerEvent(const TriggerSourceBase& src) const override;
    std::unique_ptr<TriggerSource> clone() const override { return std::make_unique<TrigSrcPatrol>(*this); }

    Text _unitName;
    std::int32_t _nodeID = 0;
};

// A named unit dies.
class TrigSrcUnitKilled final : public TriggerSource {
public:
    TrigSrcUnitKilled() { _type = kType_UnitKilled; }
    static void sendEvent(BattleState& bstate, const Text& unitName);
    void setFromJSONObject(const ASObject& o) override;
    std::int32_t checkTriggerEvent(const TriggerSourceBase& src) const override;
    std::unique_ptr<TriggerSource> clone() const override { return std::make_unique<TrigSrcUnitKilled>(*this); }

    Text _unitName;
};

// The mission moves on from a phase.
class TrigSrcWaveDone final : public TriggerSource {
public:
    TrigSrcWaveDone() { _type = kType_WaveDone; }
    static void sendEvent(BattleState& bstate, std::int32_t waveID);
    void setFromJSONObject(const ASObject& o) override;
    std::int32_t checkTriggerEvent(const TriggerSourceBase& src) const override;
    std::unique_ptr<TriggerSource> clone() const override { return std::make_unique<TrigSrcWaveDone>(*this); }

    std::int32_t _waveID = 0;
};

// For debugging.
class TrigSrcDbgForce final : public TriggerSource {
public:
    TrigSrcDbgForce() { _type = kType_DbgForce; }
    static void sendEvent(BattleState& bstate);
    std::int32_t checkTriggerEvent(const TriggerSourceBase& src) const override { return src._type == _type; }
    std::unique_ptr<TriggerSource> clone() const override { return std::make_unique<TrigSrcDbgForce>(*this); }
};

// The battle reaches a frame.
class TrigSrcBattleFrame final : public TriggerSource {
public:
    explicit TrigSrcBattleFrame(std::int64_t frame = -1) : _frame(frame) { _type = kType_BattleFrame; }
    static void sendEvent(BattleState& bstate);
    void setFromJSONObject(const ASObject& o) override;
    std::int32_t checkTriggerEvent(const TriggerSourceBase& src) const override;
    // Announces, some time before, a unit that will appear and walk a patrol.
    std::vector<std::shared_ptr<Trigger>> genAutoTriggers(const BattleDefs& bdefs, const Trigger& trigger,
                                                          std::int32_t& nextTriggerID) const override;
    std::unique_ptr<TriggerSource> clone() const override { return std::make_unique<TrigSrcBattleFrame>(*this); }

    std::int64_t _frame;
};

} // namespace ZOLBattle
