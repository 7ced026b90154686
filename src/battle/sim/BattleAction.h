// Every input that changes a battle: a small record that is stamped with a frame, travels to the server and is applied
// when the battle reaches that frame.
#pragma once

#include "core/ASArray.h"
#include "core/ASObject.h"
#include "core/FPVec3.h"
#include "core/Namespaces.h"
#include "defs/DataDefs.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace QuenCore {
class ByteArray;
}

namespace ZOLBattle {

class BattleSim;
class BattleState;
class SlotCard;

class BattleAction {
public:
    static constexpr std::int32_t kAction_Invalid = 0;
    static constexpr std::int32_t kAction_PlaceSquad = 1;
    static constexpr std::int32_t kAction_ClientConsumeEnergy = 2;
    static constexpr std::int32_t kAction_DebugKillUnit = 3;
    static constexpr std::int32_t kAction_DebugPlaceUnit = 4;
    static constexpr std::int32_t kAction_NumOf = 5;
    using List = std::vector<std::shared_ptr<BattleAction>>;

    virtual ~BattleAction() = default;

    virtual std::int32_t getType() const = 0;
    virtual bool persist() const { return false; } // whether a copy is to be applied, not the recorded action itself
    virtual void deinit(BattleState&) {}
    // These two give whether the action is finished.
    virtual bool apply(BattleSim& sim, BattleState& state, std::int64_t curFrame) = 0;
    virtual bool update(BattleSim&, BattleState&, std::int64_t) { return true; }
    virtual std::shared_ptr<BattleAction> clone() const = 0;
    virtual ObjectRef serialize() const;
    virtual void deserialize(const ASObject& o, DataSet& dataSet);
    virtual void verifyFields(ByteArray& b1, ByteArray* b2, bool write) const = 0;

    std::int32_t id() const { return _id; }
    void setStartFrame(std::int64_t f) { _startFrame = f; }

    static List cloneActions(const List& srcList);
    static ArrayRef encodeList(const List& actions);
    // Raises an error at an element that is no known action.
    static List decodeList(const ASArray& actions, DataSet& dataSet);
    // `v` may be null.
    static void WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const BattleAction* v, bool write);

    std::int64_t _clientAddFrame = 0; // for which it was made
    std::int64_t _startFrame = 0;     // of the action frame that holds it
    std::int32_t _id = 0;             // −1 for those of the local player

protected:
    BattleAction() = default;
    BattleAction(const BattleAction&) = default;
    BattleAction& operator=(const BattleAction&) = default;
};

// What the two actions about a card of the hand have in common.
class BattleAction_Card : public BattleAction {
public:
    std::int32_t getPlayerIdx() const { return _playerIdx; }
    std::int32_t getSCInstanceID() const { return _scInstanceID; }
    const std::shared_ptr<const CardDef>& getSCCard() const { return _scCard; }
    const FPVec2& getPlacePos() const { return _placePos; }

    std::int32_t _scInstanceID = 0;         // of the card in its deck
    std::shared_ptr<const CardDef> _scCard; // null when the data don't know it
    std::int32_t _parentSCInstanceID = -1;
    std::int32_t _playerIdx = 0;
    bool _attacker = false;
    FPVec2 _placePos; // x and z of the world

protected:
    void init(std::int32_t actionID, std::int64_t clientAddFrame, const SlotCard& slotCard, std::int32_t playerIdx,
              bool attacker, const FPVec2& placePos);
    void putCard(ASObject& o) const;
    void readCard(const ASObject& o, DataSet& dataSet);
    void verifyCard(ByteArray& b1, ByteArray* b2, bool write) const;
};

// Plays a card.
class BattleAction_PlaceSquad : public BattleAction_Card {
public:
    void init(std::int32_t actionID, std::int64_t clientAddFrame, const SlotCard& slotCard, std::int32_t playerIdx,
              bool isAttacker, const FPVec2& placePos, Fix64 addDeployDelay);

    std::int32_t getType() const override { return kAction_PlaceSquad; }
    bool apply(BattleSim& sim, BattleState& state, std::int64_t curFrame) override;
    std::shared_ptr<BattleAction> clone() const override;
    ObjectRef serialize() const override;
    void deserialize(const ASObject& o, DataSet& dataSet) override;
    void verifyFields(ByteArray& b1, ByteArray* b2, bool write) const override;

    Fix64 _addDeployDelay; // seconds

private:
    bool isPaid(const BattleSim& sim) const;
};

// Spends a card at once on the client that played it, while the placement waits for the server.
class BattleAction_ClientConsumeEnergy : public BattleAction_Card {
public:
    using BattleAction_Card::init;

    std::int32_t getType() const override { return kAction_ClientConsumeEnergy; }
    bool apply(BattleSim& sim, BattleState& state, std::int64_t curFrame) override;
    std::shared_ptr<BattleAction> clone() const override;
    ObjectRef serialize() const override;
    void deserialize(const ASObject& o, DataSet& dataSet) override;
    void verifyFields(ByteArray& b1, ByteArray* b2, bool write) const override;
};

class BattleAction_DebugKillUnit : public BattleAction {
public:
    void init(std::int32_t actionID, std::int64_t clientAddFrame, std::int32_t unitKeyID);

    std::int32_t getType() const override { return kAction_DebugKillUnit; }
    bool apply(BattleSim& sim, BattleState& state, std::int64_t curFrame) override;
    std::shared_ptr<BattleAction> clone() const override;
    ObjectRef serialize() const override;
    void deserialize(const ASObject& o, DataSet& dataSet) override;
    void verifyFields(ByteArray& b1, ByteArray* b2, bool write) const override;

    std::int32_t _unitKeyID = 0;
};

class BattleAction_DebugPlaceUnit : public BattleAction {
public:
    void init(std::int32_t actionID, std::int64_t clientAddFrame, bool isItem, std::int32_t itemFlags,
              std::string unitType, std::uint32_t unitFlags, const FPVec3& pos);

    std::int32_t getType() const override { return kAction_DebugPlaceUnit; }
    bool apply(BattleSim& sim, BattleState& state, std::int64_t curFrame) override;
    std::shared_ptr<BattleAction> clone() const override;
    ObjectRef serialize() const override;
    void deserialize(const ASObject& o, DataSet& dataSet) override;
    void verifyFields(ByteArray& b1, ByteArray* b2, bool write) const override;

    bool _isItem = false;
    std::string _unitType; // "type_evolution_level", or an item's id
    std::uint32_t _unitFlags = 0;
    std::int32_t _itemFlags = 0;
    FPVec3 _pos;

private:
    void placeItem(BattleState& state) const;
    void placeUnit(BattleState& state) const;
};

// The actions of one frame, in the order in which they were added. Lists of these are ascending by frame.
class BattleActionFrame {
public:
    using List = std::vector<std::shared_ptr<BattleActionFrame>>;

    explicit BattleActionFrame(std::int64_t frame_ = 0) : frame(frame_) {}

    void addAction(std::shared_ptr<BattleAction> a);
    std::shared_ptr<BattleActionFrame> clone() const;
    ObjectRef encode() const;
    void decode(const ASObject& o, DataSet& dataSet);

    // The frame's entry of the list, made when missing. Null when the list has later ones already.
    static BattleActionFrame* entryFor(List& frames, std::int64_t frame);
    static List cloneFrames(const List& frames);
    static ArrayRef encodeList(const List& frames);
    static List decodeList(const ASArray& actionsObj, DataSet& dataSet);
    static void WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const BattleActionFrame* v, bool write);

    std::int64_t frame;
    BattleAction::List actions;
};

} // namespace ZOLBattle
