/*
 * Makes, fills, compares and serializes the records that start scripted triggers. A record filled
 * from the data is a condition; sendEvent() adds one of the same type to the battle state as an
 * event, and the condition's checkTriggerEvent() compares the two. One table ties each type number
 * to a name and a factory, for registration as well as for newTrigger(). A frame condition can
 * also produce an extra trigger that announces a patrolling unit before it spawns.
 */
#include "battle/units/TriggerSource.h"

#include "battle/sim/BattleState.h"
#include "battle/sim/VerifyRecord.h"
#include "battle/units/TriggerTarget.h"
#include "core/Convert.h"
#include "defs/BattleDefs.h"

#include <algorithm>

namespace ZOLBattle {

// ---- kinds

namespace {

struct SourceClass {
    const char* name; // as the data write it
    std::unique_ptr<TriggerSource> (*make)();
};

template<class Source>
std::unique_ptr<TriggerSource> makeSource() {
    return std::make_unique<Source>();
}

// The type constants are indexes into this table, so the rows must stay in the order of
// kType_Patrol = 0 to kType_BattleFrame = 4. With a row out of place, newTrigger() would build a
// class other than the type says.
constexpr SourceClass kSourceClasses[] = { // by type
    {"patrol", makeSource<TrigSrcPatrol>},
    {"unitkilled", makeSource<TrigSrcUnitKilled>},
    {"wavedone", makeSource<TrigSrcWaveDone>},
    {"dbgforce", makeSource<TrigSrcDbgForce>},
    {"battletime", makeSource<TrigSrcBattleFrame>}};

// Each index gets its own lambda without captures, as Type is known at compile time. The lambda
// also converts the pointer to the base class that the registry's factories return.
template<std::size_t... Type>
void registerAll(BattleDefs& bdefs, std::index_sequence<Type...>) {
    (bdefs.registerSrcTriggerClass(kSourceClasses[Type].name,
                                   []() -> std::unique_ptr<TriggerSourceBase> { return kSourceClasses[Type].make(); }),
     ...);
}

template<class Source>
Source& newEvent(BattleState& bstate, std::int32_t type) {
    // The cast isn't checked: Source must be the class that belongs to `type`.
    return static_cast<Source&>(bstate.addSrcTrigger(type));
}

// The event as the same kind of source, null for another kind.
template<class Source>
const Source* sameKind(const Source& source, const TriggerSourceBase& event) {
    // The types are compared first because static_cast would accept an event of another kind.
    return event._type == source._type ? static_cast<const Source*>(&event) : nullptr;
}

} // namespace

void TriggerSource::registerTriggers(BattleDefs& bdefs) {
    registerAll(bdefs, std::make_index_sequence<std::size(kSourceClasses)>());
}

std::unique_ptr<TriggerSource> TriggerSource::newTrigger(std::int32_t triggerType) {
    // kType_Invalid (−1) is refused as well as 5, the first index past the table.
    if (triggerType < 0 || static_cast<std::size_t>(triggerType) >= std::size(kSourceClasses))
        throw RangeError("trigger type " + std::to_string(triggerType));
    return kSourceClasses[triggerType].make();
}

// ---- events

void TrigSrcPatrol::sendEvent(BattleState& bstate, const Text& unitName, std::int32_t nodeID) {
    auto& event = newEvent<TrigSrcPatrol>(bstate, kType_Patrol);
    event._unitName = unitName;
    event._nodeID = nodeID;
}

void TrigSrcUnitKilled::sendEvent(BattleState& bstate, const Text& unitName) {
    newEvent<TrigSrcUnitKilled>(bstate, kType_UnitKilled)._unitName = unitName;
}

void TrigSrcWaveDone::sendEvent(BattleState& bstate, std::int32_t waveID) {
    newEvent<TrigSrcWaveDone>(bstate, kType_WaveDone)._waveID = waveID;
}

void TrigSrcDbgForce::sendEvent(BattleState& bstate) { bstate.addSrcTrigger(kType_DbgForce); }

void TrigSrcBattleFrame::sendEvent(BattleState& bstate) {
    newEvent<TrigSrcBattleFrame>(bstate, kType_BattleFrame)._frame = bstate._curFrame;
}

// ---- conditions

void TrigSrcPatrol::setFromJSONObject(const ASObject& o) {
    _unitName = o.get("unitname").as<Text>();
    _nodeID = Convert::toInt32(o.get("nodeID"));
}

std::int32_t TrigSrcPatrol::checkTriggerEvent(const TriggerSourceBase& src) const {
    const auto* event = sameKind(*this, src);
    // Gives 1 or 0. Name and node must both match, so the same unit at another node doesn't count.
    return event && event->_unitName == _unitName && event->_nodeID == _nodeID;
}

void TrigSrcUnitKilled::setFromJSONObject(const ASObject& o) { _unitName = o.get("unitname").as<Text>(); }

std::int32_t TrigSrcUnitKilled::checkTriggerEvent(const TriggerSourceBase& src) const {
    const auto* event = sameKind(*this, src);
    return event && event->_unitName == _unitName;
}

void TrigSrcWaveDone::setFromJSONObject(const ASObject& o) { _waveID = Convert::toInt32(o.get("waveID")); }

std::int32_t TrigSrcWaveDone::checkTriggerEvent(const TriggerSourceBase& src) const {
    const auto* event = sameKind(*this, src);
    return event && event->_waveID == _waveID;
}

void TrigSrcBattleFrame::setFromJSONObject(const ASObject& o) {
    // The data give a time, events carry frames. If kRFrameTime were 30, a time of 2.5 would
    // become frame 75; without a time the frame is 0.
    _frame = static_cast<std::int64_t>(Fix64(o.getFloat("time", 0)) * BattleDefs::kRFrameTime);
}

std::int32_t TrigSrcBattleFrame::checkTriggerEvent(const TriggerSourceBase& src) const {
    const auto* event = sameKind(*this, src);
    // The frames must be equal: a condition for frame 300 ignores the event of frame 301, so it is
    // met only by an event sent in its own frame.
    return event && event->_frame == _frame;
}

std::vector<std::shared_ptr<Trigger>> TrigSrcBattleFrame::genAutoTriggers(const BattleDefs& bdefs,
                                                                          const Trigger& trigger,
                                                                          std::int32_t& nextTriggerID) const {
    // Only the first target is looked at, and the trigger must have at least one.
    const auto* spawn = dynamic_cast<const TrigTgtSpawnUnit*>(trigger.tgts.front().get());
    if (!spawn || bdefs.deployPatrolNotifyTime <= Fix64::Zero || spawn->_patrolSetID < 0) return {};
    const auto notifyFrames = static_cast<std::int64_t>(bdefs.deployPatrolNotifyTime * BattleDefs::kRFrameTime);
    auto notice = std::make_shared<Trigger>(nextTriggerID++);
    // With a spawn in frame 400 and 150 frames of notice, the new trigger fires in frame 250 and
    // its clock runs for 150 frames, up to the spawn. An id is used up only when a notice is made.
    notice->src = std::make_unique<TrigSrcBattleFrame>(std::max<std::int64_t>(0, _frame - notifyFrames));
    notice->tgts.push_back(
        std::make_unique<TrigTgtShowDeployUI>(notifyFrames, spawn->_patrolSetID, spawn->_startNodeID, spawn->_atk));
    return {std::move(notice)};
}

// ---- the stream

template<class Source, auto... Field>
static void writeFields(ByteArray& b1, ByteArray* b2, const TriggerSource* v, bool write) {
    // The order of Field is the order in the stream, so changing it changes the format.
    VerifyRecord(b1, b2, static_cast<const Source*>(v), write).template fields<Field...>();
}

// The type decides what follows, as it was written or read.
void TriggerSource::WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const TriggerSource* v, bool write) {
    using Patrol = TrigSrcPatrol;
    // A null source is written as the type kType_Invalid with no fields after it. kType_DbgForce
    // has no fields either and takes the default branch.
    switch (b1.WriteVerifyInt(b2, v ? v->_type : kType_Invalid, write)) {
    case kType_Patrol: writeFields<Patrol, &Patrol::_unitName, &Patrol::_nodeID>(b1, b2, v, write); break;
    case kType_UnitKilled: writeFields<TrigSrcUnitKilled, &TrigSrcUnitKilled::_unitName>(b1, b2, v, write); break;
    case kType_WaveDone: writeFields<TrigSrcWaveDone, &TrigSrcWaveDone::_waveID>(b1, b2, v, write); break;
    case kType_BattleFrame: writeFields<TrigSrcBattleFrame, &TrigSrcBattleFrame::_frame>(b1, b2, v, write); break;
    default: break;
    }
}

} // namespace ZOLBattle
