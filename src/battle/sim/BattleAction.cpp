/*
 * Carries out the inputs of a battle and turns them into data and back. init() fills an action
 * where it is made, serialize() and deserialize() move it as an object with short keys,
 * verifyFields() passes its fields to the byte stream in a fixed order, and apply() changes the
 * BattleState. Playing a card can involve two actions: one spends it at once on the client, the
 * other places it later and looks for the first in the simulation's local actions, so that the
 * card isn't spent twice.
 */
#include "battle/sim/BattleAction.h"

#include "battle/sim/BattleItemFactory.h"
#include "battle/sim/BattleSim.h"
#include "battle/sim/BattleUnit.h"
#include "battle/sim/BattleUnitFactory.h"
#include "battle/sim/SlotCard.h"
#include "battle/units/BattleMapDef.h"
#include "core/ByteArray.h"
#include "core/Convert.h"
#include "core/Log.h"
#include "defs/CardDef.h"
#include "defs/UnitDefs.h"

namespace ZOLBattle {

// Peers send these.
static FPVec2 readPlace(const ASObject& o, const char* x, const char* z) {
    // The numbers are the raw values of Fix64, so a place arrives without rounding. A missing key
    // counts as 0. The y of the vector holds the world's z.
    return {BattleMapDef::checkCoordinate(Fix64::FromRaw(o.getLong(x, 0))),
            BattleMapDef::checkCoordinate(Fix64::FromRaw(o.getLong(z, 0)))};
}

// ---- all actions

ObjectRef BattleAction::serialize() const {
    // Overrides start from this object and add their own keys. The type is written here, but
    // deserialize() doesn't read it: by then the object already has its class.
    return ASObject::make({{"cf", _clientAddFrame}, {"sf", _startFrame}, {"id", _id}, {"type", getType()}});
}

void BattleAction::deserialize(const ASObject& o, DataSet&) {
    _clientAddFrame = o.getLong("cf", 0);
    _startFrame = o.getLong("sf", 0);
    _id = o.getInteger("id", 0);
}

// ---- actions about a card

void BattleAction_Card::init(std::int32_t actionID, std::int64_t clientAddFrame, const SlotCard& slotCard,
                             std::int32_t playerIdx, bool attacker, const FPVec2& placePos) {
    // _startFrame isn't set here; it stays 0 until setStartFrame() is called.
    _id = actionID;
    _clientAddFrame = clientAddFrame;
    _scInstanceID = slotCard.instanceID;
    _scCard = slotCard.card;
    _parentSCInstanceID = slotCard.parentCardInstanceID;
    _playerIdx = playerIdx;
    _attacker = attacker;
    _placePos = placePos;
}

// Writes neither the player nor the side, though readCard() reads both: each serialize() has to
// add "pID" and "atk" itself. An unknown card goes out as null.
void BattleAction_Card::putCard(ASObject& o) const {
    o.put("scIID", _scInstanceID);
    o.put("scCID", _scCard ? Value(_scCard->id.encodeObj()) : Value());
    o.put("pscIID", _parentSCInstanceID);
}

void BattleAction_Card::readCard(const ASObject& o, DataSet& dataSet) {
    _scInstanceID = o.getInteger("scIID", 0);
    // Cleared first, so a missing or unknown card ends as null and not as the one held before. The
    // place isn't read here because the two card actions use different keys for it.
    _scCard = nullptr;
    if (const Value& card = o.get("scCID"); card.isObject())
        _scCard = dataSet.unitDefs->getCardDef(UnitClassIdentifier(*card.object()), dataSet);
    _parentSCInstanceID = o.getInteger("pscIID", 0);
    _playerIdx = o.getInteger("pID", 0);
    _attacker = Convert::toBool(o.get("atk"));
}

// Covers only the fields that both card actions pass first and in the same order. They differ in
// the order of player, side and place, so these stay with the callers.
void BattleAction_Card::verifyCard(ByteArray& b1, ByteArray* b2, bool write) const {
    b1.WriteVerifyInt(b2, _scInstanceID, write);
    UnitClassIdentifier::WriteVerifyBytes(b1, b2, _scCard ? &_scCard->id : nullptr, write);
    b1.WriteVerifyInt(b2, _parentSCInstanceID, write);
}

// ---- playing a card

void BattleAction_PlaceSquad::init(std::int32_t actionID, std::int64_t clientAddFrame, const SlotCard& slotCard,
                                   std::int32_t playerIdx, bool isAttacker, const FPVec2& placePos,
                                   Fix64 addDeployDelay) {
    BattleAction_Card::init(actionID, clientAddFrame, slotCard, playerIdx, isAttacker, placePos);
    _addDeployDelay = addDeployDelay;
}

// Finished in either case: an unknown card is logged and dropped without touching the state.
// Otherwise the last argument tells placeCard() whether the card is still to be spent.
bool BattleAction_PlaceSquad::apply(BattleSim& sim, BattleState& state, std::int64_t) {
    if (!_scCard) {
        Log::Error("can't place an unknown card"); // of a peer with newer data
        return true;
    }
    state.placeCard(_scInstanceID, _scCard, _parentSCInstanceID, _playerIdx, _attacker, _placePos, _addDeployDelay,
                    !isPaid(sim));
    return true;
}

// In a live battle this client has spent its own card in the frame in which it
// was played.
bool BattleAction_PlaceSquad::isPaid(const BattleSim& sim) const {
    // Goes from the newest frame back, which works because the frames ascend. For a card played in
    // frame 120 and local frames 90, 120 and 150, it passes over 150, searches 120 and gives up at
    // 90. The frame compared is the one the card was played for, not the later one in which the
    // placement is applied.
    for (auto entry = sim._localActions.rbegin(); entry != sim._localActions.rend(); ++entry) {
        if ((*entry)->frame > _clientAddFrame) continue;
        if ((*entry)->frame < _clientAddFrame) return false;
        for (const auto& action : (*entry)->actions) {
            // The type has to be checked before the static_cast, since a frame can hold other
            // actions too.
            if (action->getType() != kAction_ClientConsumeEnergy) continue;
            const auto& spent = static_cast<const BattleAction_ClientConsumeEnergy&>(*action);
            // An instance id belongs to a deck, so the player has to match as well.
            if (spent._scInstanceID == _scInstanceID && spent._playerIdx == _playerIdx) return true;
        }
    }
    return false;
}

// The copy has its own fields but shares the card's definition, which is const.
std::shared_ptr<BattleAction> BattleAction_PlaceSquad::clone() const {
    return std::make_shared<BattleAction_PlaceSquad>(*this);
}

ObjectRef BattleAction_PlaceSquad::serialize() const {
    ObjectRef o = BattleAction::serialize();
    putCard(*o);
    o->put("pID", _playerIdx);
    o->put("atk", _attacker ? 1 : 0);
    o->put("pX", _placePos.x.RawValue());
    o->put("pZ", _placePos.y.RawValue());
    // Raw like the coordinates, so that the delay arrives exactly.
    o->put("dd", _addDeployDelay.RawValue());
    return o;
}

void BattleAction_PlaceSquad::deserialize(const ASObject& o, DataSet& dataSet) {
    BattleAction::deserialize(o, dataSet);
    readCard(o, dataSet);
    _placePos = readPlace(o, "pX", "pZ");
    _addDeployDelay = Fix64::FromRaw(o.getLong("dd", 0));
}

// The order of these calls is the order in the byte stream; writing and verifying must agree on
// it.
void BattleAction_PlaceSquad::verifyFields(ByteArray& b1, ByteArray* b2, bool write) const {
    verifyCard(b1, b2, write);
    b1.WriteVerifyInt(b2, _playerIdx, write);
    b1.WriteVerifyBool(b2, _attacker, write);
    b1.WriteVerifyFPVec2(b2, _placePos, write);
    b1.WriteVerifyFix64(b2, _addDeployDelay, write);
}

// ---- spending a card ahead of its placement

bool BattleAction_ClientConsumeEnergy::apply(BattleSim&, BattleState& state, std::int64_t) {
    // Only spends the card; the placement comes with a separate BattleAction_PlaceSquad, whose
    // isPaid() recognises this action by frame, card and player.
    state.pvpClientConsumeCard(_scInstanceID, _playerIdx, _attacker, _placePos);
    return true;
}

std::shared_ptr<BattleAction> BattleAction_ClientConsumeEnergy::clone() const {
    return std::make_shared<BattleAction_ClientConsumeEnergy>(*this);
}

ObjectRef BattleAction_ClientConsumeEnergy::serialize() const {
    ObjectRef o = BattleAction::serialize();
    putCard(*o);
    // The keys are "px" and "pz" here but "pX" and "pZ" in BattleAction_PlaceSquad; each has to
    // match the deserialize() of its own class.
    o->put("px", _placePos.x.RawValue());
    o->put("pz", _placePos.y.RawValue());
    o->put("pID", _playerIdx);
    o->put("atk", _attacker ? 1 : 0);
    return o;
}

void BattleAction_ClientConsumeEnergy::deserialize(const ASObject& o, DataSet& dataSet) {
    BattleAction::deserialize(o, dataSet);
    readCard(o, dataSet);
    _placePos = readPlace(o, "px", "pz");
}

void BattleAction_ClientConsumeEnergy::verifyFields(ByteArray& b1, ByteArray* b2, bool write) const {
    verifyCard(b1, b2, write);
    // The place goes before the player and the side, unlike in BattleAction_PlaceSquad.
    b1.WriteVerifyFPVec2(b2, _placePos, write);
    b1.WriteVerifyInt(b2, _playerIdx, write);
    b1.WriteVerifyBool(b2, _attacker, write);
}

// ---- debug: killing a unit

void BattleAction_DebugKillUnit::init(std::int32_t actionID, std::int64_t clientAddFrame, std::int32_t unitKeyID) {
    _id = actionID;
    _clientAddFrame = clientAddFrame;
    _unitKeyID = unitKeyID;
}

bool BattleAction_DebugKillUnit::apply(BattleSim&, BattleState& state, std::int64_t) {
    // The unit may be gone by the time the action is applied; then nothing happens and the action
    // still counts as finished.
    if (BattleUnit* unit = state._unitFactory->getUnit(_unitKeyID))
        unit->_setDead(state, 0, BattleUnit::DeathCause::Default);
    return true;
}

std::shared_ptr<BattleAction> BattleAction_DebugKillUnit::clone() const {
    return std::make_shared<BattleAction_DebugKillUnit>(*this);
}

ObjectRef BattleAction_DebugKillUnit::serialize() const {
    ObjectRef o = BattleAction::serialize();
    o->put("uID", _unitKeyID);
    return o;
}

void BattleAction_DebugKillUnit::deserialize(const ASObject& o, DataSet& dataSet) {
    BattleAction::deserialize(o, dataSet);
    _unitKeyID = o.getInteger("uID", 0);
}

void BattleAction_DebugKillUnit::verifyFields(ByteArray& b1, ByteArray* b2, bool write) const {
    b1.WriteVerifyInt(b2, _unitKeyID, write);
}

// ---- debug: placing a unit or an item

void BattleAction_DebugPlaceUnit::init(std::int32_t actionID, std::int64_t clientAddFrame, bool isItem,
                                       std::int32_t itemFlags, std::string unitType, std::uint32_t unitFlags,
                                       const FPVec3& pos) {
    _id = actionID;
    _clientAddFrame = clientAddFrame;
    _isItem = isItem;
    _itemFlags = itemFlags;
    _unitType = std::move(unitType);
    _unitFlags = unitFlags;
    _pos = pos;
}

bool BattleAction_DebugPlaceUnit::apply(BattleSim&, BattleState& state, std::int64_t) {
    // Reported as finished even when placeUnit() finds no such unit type, so a bad type isn't
    // tried again.
    _isItem ? placeItem(state) : placeUnit(state);
    return true;
}

void BattleAction_DebugPlaceUnit::placeItem(BattleState& state) const {
    // Shifts the item around the given point: a draw of 0.75 moves it by 0.25, one of 0.25 by
    // -0.25. Both draws come from the battle's own generator, x first; another number or order of
    // draws would change all later random results of the battle.
    const Fix64 offsetX = state._random.nextFPFloat() - Fix64::Half;
    const Fix64 offsetZ = state._random.nextFPFloat() - Fix64::Half;
    state._itemFactory->spawnItem(state, _unitType, {_pos.x + offsetX, _pos.y, _pos.z + offsetZ}, _itemFlags, 0);
}

void BattleAction_DebugPlaceUnit::placeUnit(BattleState& state) const {
    const auto unitClass =
        state._dataSet->unitDefs->getUnitDef(UnitClassIdentifier::buildFromLegacyId(_unitType), *state._dataSet);
    // An unknown type is logged and leaves the state as it was.
    if (!unitClass) {
        Log::Error("missing unit type: " + _unitType);
        return;
    }
    state.createUnits(-1, -1, _unitFlags, _pos, 0, 0, unitClass, 1, {}, false, nullptr);
}

std::shared_ptr<BattleAction> BattleAction_DebugPlaceUnit::clone() const {
    return std::make_shared<BattleAction_DebugPlaceUnit>(*this);
}

ObjectRef BattleAction_DebugPlaceUnit::serialize() const {
    ObjectRef o = BattleAction::serialize();
    o->put("ut", _unitType);
    o->put("p", _pos.toRawASArray());
    o->put("fu", _unitFlags);
    o->put("fi", _itemFlags);
    o->put("i", _isItem);
    return o;
}

void BattleAction_DebugPlaceUnit::deserialize(const ASObject& o, DataSet& dataSet) {
    BattleAction::deserialize(o, dataSet);
    _unitType = o.get("ut").as<std::string>();
    _pos = FPVec3::newFromRawASArray(o.get("p").array());
    // Here the height is checked too, not just the two coordinates that readPlace() handles.
    for (const Fix64 coordinate : {_pos.x, _pos.y, _pos.z}) BattleMapDef::checkCoordinate(coordinate);
    _unitFlags = Convert::toUInt32(o.get("fu"));
    _itemFlags = o.getInteger("fi", 0);
    // Has to be known before the next step: only a unit's type is parsed, as an item's id need not
    // have that form.
    _isItem = Convert::toBool(o.get("i"));
    if (!_isItem) UnitClassIdentifier::buildFromLegacyId(_unitType); // a FormatError now, not in the battle
}

void BattleAction_DebugPlaceUnit::verifyFields(ByteArray& b1, ByteArray* b2, bool write) const {
    b1.WriteVerifyBool(b2, _isItem, write);
    b1.WriteVerifyInt(b2, _itemFlags, write);
    b1.WriteVerifyString(b2, _unitType, write);
    b1.WriteVerifyUInt(b2, _unitFlags, write);
    b1.WriteVerifyFPVec3(b2, _pos, write);
}

} // namespace ZOLBattle
