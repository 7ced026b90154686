// Lists of actions, and the forms in which they travel.
#include "battle/sim/BattleAction.h"

#include "core/ByteArray.h"
#include "core/Log.h"

namespace ZOLBattle {

namespace {

// A new action of that kind; null when there is none.
std::shared_ptr<BattleAction> newAction(std::int32_t type) {
    switch (type) {
    case BattleAction::kAction_PlaceSquad: return std::make_shared<BattleAction_PlaceSquad>();
    case BattleAction::kAction_ClientConsumeEnergy: return std::make_shared<BattleAction_ClientConsumeEnergy>();
    case BattleAction::kAction_DebugKillUnit: return std::make_shared<BattleAction_DebugKillUnit>();
    case BattleAction::kAction_DebugPlaceUnit: return std::make_shared<BattleAction_DebugPlaceUnit>();
    default: return nullptr;
    }
}

const ASObject& objectOf(const Value& element) {
    const ASObject* o = element.object();
    if (!o) throw NullReferenceError("null in a list of actions");
    return *o;
}

} // namespace

BattleAction::List BattleAction::cloneActions(const List& srcList) {
    List copies;
    for (const auto& action : srcList) copies.push_back(action->clone());
    return copies;
}

ArrayRef BattleAction::encodeList(const List& actions) {
    const ArrayRef list = ASArray::make();
    for (const auto& action : actions) list->push(action->serialize());
    return list;
}

BattleAction::List BattleAction::decodeList(const ASArray& actions, DataSet& dataSet) {
    List decoded;
    for (const Value& element : actions) {
        const ASObject& o = objectOf(element);
        const std::int32_t type = o.getInteger("type", 0);
        auto action = newAction(type);
        if (!action) throw FormatError("no action of type " + std::to_string(type));
        try {
            action->deserialize(o, dataSet);
        } catch (const RangeError& error) { // one player's nonsense doesn't end the battle for the other
            Log::Error("an action is left out: " + error.text());
            continue;
        }
        decoded.push_back(std::move(action));
    }
    return decoded;
}

void BattleAction::WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const BattleAction* v, bool write) {
    const std::int32_t type = b1.WriteVerifyInt(b2, write && v ? v->getType() : 0, write);
    if (write && v)
        v->verifyFields(b1, b2, true);
    else if (const auto action = newAction(type)) // its fields are only walked
        action->verifyFields(b1, b2, write);
}

void BattleActionFrame::addAction(std::shared_ptr<BattleAction> a) {
    a->setStartFrame(frame);
    actions.push_back(std::move(a));
}

std::shared_ptr<BattleActionFrame> BattleActionFrame::clone() const {
    auto copy = std::make_shared<BattleActionFrame>(frame);
    copy->actions = BattleAction::cloneActions(actions);
    return copy;
}

ObjectRef BattleActionFrame::encode() const {
    return ASObject::make({{"frame", frame}, {"actions", BattleAction::encodeList(actions)}});
}

void BattleActionFrame::decode(const ASObject& o, DataSet& dataSet) {
    const ASArray* list = o.get("actions").array();
    if (!list) throw KeyNotFoundError("a frame without \"actions\"");
    frame = o.getLong("frame", 0);
    actions = BattleAction::decodeList(*list, dataSet);
}

BattleActionFrame* BattleActionFrame::entryFor(List& frames, std::int64_t frame) {
    if (frames.empty() || frames.back()->frame < frame) frames.push_back(std::make_shared<BattleActionFrame>(frame));
    return frames.back()->frame == frame ? frames.back().get() : nullptr;
}

BattleActionFrame::List BattleActionFrame::cloneFrames(const List& frames) {
    List copies;
    for (const auto& entry : frames) copies.push_back(entry->clone());
    return copies;
}

ArrayRef BattleActionFrame::encodeList(const List& frames) {
    const ArrayRef list = ASArray::make();
    for (const auto& entry : frames) list->push(entry->encode());
    return list;
}

BattleActionFrame::List BattleActionFrame::decodeList(const ASArray& actionsObj, DataSet& dataSet) {
    List frames;
    for (const Value& element : actionsObj) {
        frames.push_back(std::make_shared<BattleActionFrame>());
        frames.back()->decode(objectOf(element), dataSet);
    }
    return frames;
}

void BattleActionFrame::WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const BattleActionFrame* v, bool write) {
    b1.WriteVerifyLong(b2, write ? v->frame : 0, write);
    const std::int32_t count = b1.WriteVerifyInt(b2, write ? static_cast<std::int32_t>(v->actions.size()) : 0, write);
    for (std::int32_t i = 0; i < count; ++i)
        BattleAction::WriteVerifyBytes(b1, b2, write ? v->actions[static_cast<std::size_t>(i)].get() : nullptr, write);
}

} // namespace ZOLBattle
