// One sample of a debug replay and its byte form. A sample writes only what has changed since the one before, and
// decoding puts the whole picture together again.
//
// A stream is the version as an int, the start frame, then samples until it ends. Each frame and each node set begins
// with its length, so that readers can skip what they don't know.
#pragma once

#include "battle/sim/Grid.h"
#include "battle/units/GridNode.h"
#include "core/ASObject.h"
#include "core/FPVec3.h"
#include "core/Namespaces.h"
#include "core/Vec3.h"
#include "defs/UnitClassIdentifier.h"

#include <memory>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

namespace QuenCore {
class ByteArray;
}

namespace ZOLBattle {

class CardDeck;
class DbgReplaySeq;
class ReplayNodeSet;

// A thing in a sample.
class ReplayNodeFrame {
public:
    virtual ~ReplayNodeFrame() = default;
    virtual void encode(ByteArray&) const {}
    virtual void decode(const ReplayNodeSet* /*prevNodeSet*/, ByteArray&) {}
    virtual bool isDirty() const { return true; }
    virtual void updateDirtyFlags(bool /*forceDirty*/) {}
};

class ReplayNodeFrame_BattleUnit : public ReplayNodeFrame {
public:
    static constexpr std::int16_t Dirty_PosXZ = 1;
    static constexpr std::int16_t Dirty_PosY = 2;
    static constexpr std::int16_t Dirty_Rot = 4;
    static constexpr std::int16_t Dirty_Health = 8;
    static constexpr std::int16_t Dirty_Anim = 16;

    void encode(ByteArray& ba) const override;
    void decode(const ReplayNodeSet* prevNodeSet, ByteArray& ba) override;
    bool isDirty() const override { return dirtyFlags != 0; }
    void updateDirtyFlags(bool forceDirty) override;
    void applyDelta(const ReplayNodeFrame_BattleUnit& deltaFrame); // takes what its flags name
    void Copy(const ReplayNodeFrame_BattleUnit& o);

    std::int16_t dirtyFlags = 0;
    std::int16_t id = 0; // the low half of the unit's
    Vec3 pos, dir;
    float health = 0;
    std::uint8_t anim = 0;
    std::weak_ptr<const ReplayNodeFrame_BattleUnit> prevUnitFrame; // the unit's previous one
};

class ReplayNodeFrame_Proj : public ReplayNodeFrame {
public:
    void encode(ByteArray& ba) const override;
    void decode(const ReplayNodeSet* prevNodeSet, ByteArray& ba) override;
    void Copy(const ReplayNodeFrame_Proj& o) { *this = o; }

    std::int32_t id = 0;
    Vec3 pos, vel;
};

class ReplayNodeFrame_UnitsInit : public ReplayNodeFrame {};
class ReplayNodeFrame_BattleEnd : public ReplayNodeFrame {}; // read, never written

// The field and the decks at the start.
class ReplayNodeFrame_BattleInit : public ReplayNodeFrame {
public:
    using CardsMap = std::unordered_map<UnitClassIdentifier, std::int32_t>; // card → its place in the list

    void encode(ByteArray& ba) const override;
    void decode(const ReplayNodeSet* prevNodeSet, ByteArray& ba) override;

    std::string mapEnv;
    std::int32_t gridX = 0, gridY = 0;
    Grid<GridNode> squadGrid;
    Grid<std::uint8_t> terHeight;
    float terHeightScale = 0;
    bool countDown = false;
    float maxAtkEnergy = 0, maxOpEnergy = 0;
    std::vector<UnitClassIdentifier> atkCards, opCards;
    CardsMap atkCardsMap, opCardsMap;
};

// Time and both hands. Cards are named by their place in the side's list of the start frame plus 1, 0 for none.
class ReplayNodeFrame_Battle : public ReplayNodeFrame {
public:
    class ReplaySlotCard {
    public:
        std::int16_t getDirtyFlags(const ReplaySlotCard& o) const; // of the fields that differ

        std::int16_t _instanceID = -1;
        std::uint8_t _cardIdx = 0, _parentCardIdx = 0;
        float _reactivateDelay = 0;
        std::uint8_t _chargeCount = 0;
    };

    class ReplayDeck {
    public:
        static constexpr std::int16_t kDirtyFlag_Energy = 1;
        static constexpr std::int16_t kDirtyFlag_NextCard = 2;
        // These hold for all slots together.
        static constexpr std::int16_t kDirtyFlag_InstanceID = 4;
        static constexpr std::int16_t kDirtyFlag_CardIdx = 8;
        static constexpr std::int16_t kDirtyFlag_ParentCardIdx = 16;
        static constexpr std::int16_t kDirtyFlag_ReactivateDelay = 32;
        static constexpr std::int16_t kDirtyFlag_ChargeCount = 64;

        void setFromCardDeck(const CardDeck& deck, const ReplayNodeFrame_BattleInit::CardsMap* cardsIdxMap);
        void updateDirtyFlags(const ReplayDeck* prevFrameDeck, bool forceDirty);
        void encode(ByteArray& ba) const;
        void decode(ByteArray& ba);
        void fillMissing(const ReplayDeck& prev); // what wasn't written

        std::int16_t _dirtyFlags = 0;
        float _energy = 0;
        std::uint8_t _nextCard = 0;
        std::vector<ReplaySlotCard> _slotcards;
    };

    void encode(ByteArray& ba) const override;
    void decode(const ReplayNodeSet* prevNodeSet, ByteArray& ba) override;
    void updateDirtyFlags(bool forceDirty) override;

    std::int64_t _maxTimeFrames = 0;
    ReplayDeck _atkDeck, _opDeck;
    std::weak_ptr<const ReplayNodeFrame_Battle> _prevBattleFrame;
};

// The things of one kind in a sample.
class ReplayNodeSet {
public:
    static constexpr std::uint8_t Type_Unit = 0;
    static constexpr std::uint8_t Type_UnitInit = 1;
    static constexpr std::uint8_t Type_Projectile = 2;
    static constexpr std::uint8_t Type_Battle = 3;

    explicit ReplayNodeSet(std::uint8_t type_) : type(type_) {}
    virtual ~ReplayNodeSet() = default;

    virtual void encode(ByteArray& ba, bool forceKeyFrame);
    virtual void decode(const ReplayNodeSet* prevNodeSet, ByteArray& ba);
    // The first node of the class, or null.
    template<class Node>
    std::shared_ptr<Node> findNodeFrame() const {
        for (const auto& node : nodeFrames) {
            if (auto found = std::dynamic_pointer_cast<Node>(node)) return found;
        }
        return nullptr;
    }
    // FormatError for a kind that there isn't.
    static std::unique_ptr<ReplayNodeSet> create(std::int32_t type);

    std::uint8_t type;
    std::vector<std::shared_ptr<ReplayNodeFrame>> nodeFrames;
};

class ReplayNodeSet_Units : public ReplayNodeSet {
public:
    static constexpr std::int16_t AddFlag_Attacker = 1;
    static constexpr std::int16_t AddFlag_Op = 2;
    static constexpr std::int16_t AddFlag_NewUnitType = 4; // the identifier follows

    struct UnitAdd {
        std::int32_t id = 0;
        std::int32_t time = 0; // frame
        std::int32_t unitTypeIdx = -1;
        std::optional<UnitClassIdentifier> unitTypeIdent; // the first time that the type is seen
        std::int16_t flags = 0;
        ObjectRef createExtra;
    };
    struct UnitRemove {
        std::int32_t id = 0;
        std::int32_t time = 0;
    };

    explicit ReplayNodeSet_Units(std::uint8_t type_ = Type_Unit) : ReplayNodeSet(type_) {}
    void encode(ByteArray& ba, bool forceKeyFrame) override;
    void decode(const ReplayNodeSet* prevNodeSet, ByteArray& ba) override;

    std::vector<UnitAdd> addedNodes;
    std::vector<UnitRemove> removedNodes;
    std::unordered_map<std::int16_t, ReplayNodeFrame_BattleUnit*> _playbackUnitFramesMap;

private:
    void _generateMissingFramesData(const ReplayNodeSet* prevNodeSet);
};

class ReplayNodeSet_Projectiles : public ReplayNodeSet {
public:
    static constexpr std::int32_t kFlag_UseParentModel = 1;

    struct ProjAdd {
        std::int32_t id = 0;
        std::int32_t time = 0;
        std::int32_t parentUnitTypeIdx = 0;
        std::int32_t flags = 0;
    };
    struct ProjRemove {
        std::int32_t id = 0;
        std::int32_t time = 0;
    };

    explicit ReplayNodeSet_Projectiles(std::uint8_t type_ = Type_Projectile) : ReplayNodeSet(type_) {}
    void encode(ByteArray& ba, bool forceKeyFrame) override;
    void decode(const ReplayNodeSet* prevNodeSet, ByteArray& ba) override;

    std::vector<ProjAdd> addedNodes;
    std::vector<ProjRemove> removedNodes;
    std::unordered_map<std::int32_t, ReplayNodeFrame_Proj*> _playbackProjFramesMap;
};

class ReplayFrame {
public:
    static constexpr float kPosRange = 1000;
    static constexpr float kVelRange = 1000;
    static constexpr float kDirRange = 1;

    ReplayNodeSet* getNodeSet(std::int32_t type) const; // null when there is none
    void encode(ByteArray& ba, bool forceKeyFrame);
    void decode(const ReplayFrame* prevFrame, ByteArray& ba);
    static bool isCompleteFrame(const ByteArray& ba);

    // a + (b - a) * t
    static Fix64 interpFix64(Fix64 a, Fix64 b, Fix64 t) { return a + (b - a) * t; }
    static FPVec3 interpFPVec3(const FPVec3& a, const FPVec3& b, Fix64 t);
    static float interpFloat(float a, float b, float t) { return a + (b - a) * t; }
    static Vec3 interpVec3(const Vec3& a, const Vec3& b, float t);

    std::int64_t time = 0; // battle frame
    std::vector<std::unique_ptr<ReplayNodeSet>> nodeSets;
    std::int32_t _startEncodedFrameByte = 0, _endEncodedFrameByte = 0;
};

} // namespace ZOLBattle
