/*
 * Writes and reads the nodes of one kind for a frame, together with the units and projectiles that
 * were added or removed in it. The base class handles the list of nodes: it refreshes their dirty
 * flags, counts the dirty ones and writes only those. The derived sets call it first and then
 * append their own lists, and their decode reads in the same order. For units, decoding ends by
 * merging the changes with the set of the frame before, so that each decoded set is complete and
 * can serve as the base of the next.
 */
#include "battle/sim/ReplayFrame.h"
#include "core/ByteArray.h"
#include "core/Json.h"

#include <algorithm>

namespace ZOLBattle {

// Units and projectiles need their own classes for the added and removed lists; the other two
// kinds get by with the plain list of nodes.
std::unique_ptr<ReplayNodeSet> ReplayNodeSet::create(std::int32_t type) {
    switch (type) {
    case Type_Unit: return std::make_unique<ReplayNodeSet_Units>();
    case Type_Projectile: return std::make_unique<ReplayNodeSet_Projectiles>();
    case Type_UnitInit:
    case Type_Battle: return std::make_unique<ReplayNodeSet>(static_cast<std::uint8_t>(type));
    default: throw FormatError("no replay nodes of type " + std::to_string(type));
    }
}

// Only the battle set holds several classes of nodes, by these numbers.
enum : std::uint8_t { kClass_BattleInit, kClass_Battle, kClass_BattleEnd };

// The result is written to the data, so the numbers of the classes are part of the format and
// can't be reordered without making stored replays unreadable. A node that is neither of the two
// tested classes counts as the end of the battle.
static std::uint8_t classOf(const ReplayNodeFrame& node) {
    if (dynamic_cast<const ReplayNodeFrame_BattleInit*>(&node)) return kClass_BattleInit;
    return dynamic_cast<const ReplayNodeFrame_Battle*>(&node) ? kClass_Battle : kClass_BattleEnd;
}

// classIndex matters only for the battle set; for the other types the caller passes 0 and it is
// ignored.
static std::shared_ptr<ReplayNodeFrame> newNode(std::uint8_t type, std::uint8_t classIndex) {
    if (type == ReplayNodeSet::Type_Unit) return std::make_shared<ReplayNodeFrame_BattleUnit>();
    if (type == ReplayNodeSet::Type_UnitInit) return std::make_shared<ReplayNodeFrame_UnitsInit>();
    if (type == ReplayNodeSet::Type_Projectile) return std::make_shared<ReplayNodeFrame_Proj>();
    switch (classIndex) {
    case kClass_BattleInit: return std::make_shared<ReplayNodeFrame_BattleInit>();
    case kClass_Battle: return std::make_shared<ReplayNodeFrame_Battle>();
    case kClass_BattleEnd: return std::make_shared<ReplayNodeFrame_BattleEnd>();
    default: throw FormatError("no replay node of class " + std::to_string(classIndex));
    }
}

// A count that can't be there is an error; one that needs more than what is left is a cut frame.
static std::int32_t readCount(std::int32_t count, std::int32_t bytesEach, const ByteArray& ba) {
    if (count < 0) throw FormatError("a replay with " + std::to_string(count) + " nodes");
    // bytesEach is the least that an entry can take, so passing this check doesn't promise that
    // all entries are there, but it keeps a damaged count from starting a huge loop. The product
    // is taken in 64 bits because a large count times 11 would overflow 32.
    if (std::int64_t{count} * bytesEach > ba.UnreadLen()) throw IncompleteBufferException("a cut list of nodes");
    return count;
}

void ReplayNodeSet::encode(ByteArray& ba, bool forceKeyFrame) {
    std::int32_t dirty = 0;
    // A pass of its own, since the count stands before the nodes and is known only after all flags
    // are up to date.
    for (const auto& node : nodeFrames) {
        node->updateDirtyFlags(forceKeyFrame);
        dirty += node->isDirty();
    }
    ba.WriteInt(dirty);
    for (const auto& node : nodeFrames) {
        if (!node->isDirty()) continue;
        if (type == Type_Battle) ba.WriteByte(classOf(*node));
        node->encode(ba);
    }
}

void ReplayNodeSet::decode(const ReplayNodeSet* prevNodeSet, ByteArray& ba) {
    const std::int32_t written = ba.ReadInt();
    if (type == Type_UnitInit && written > 1) throw FormatError("more than one start node"); // it takes no bytes
    // A start node has no bytes to count, so for it only a negative number is refused here, and
    // the limit above does the rest. Any other node takes at least one byte.
    const std::int32_t count = readCount(written, type == Type_UnitInit ? 0 : 1, ba);
    for (std::int32_t i = 0; i < count; ++i) {
        // The class byte has to be read before the node exists, as it decides what to create.
        // Nodes are appended one by one, so an exception in a later one leaves the set partly
        // filled.
        nodeFrames.push_back(newNode(type, type == Type_Battle ? ba.ReadByte() : std::uint8_t{0}));
        nodeFrames.back()->decode(prevNodeSet, ba);
    }
}

// ---- units

void ReplayNodeSet_Units::encode(ByteArray& ba, bool forceKeyFrame) {
    ReplayNodeSet::encode(ba, forceKeyFrame);
    ba.WriteShort(static_cast<std::int16_t>(addedNodes.size()));
    for (const UnitAdd& added : addedNodes) {
        // The bit is derived from whether there is an identifier, and whatever added.flags says
        // about it is masked out below. So the bit always matches the bytes that follow, and
        // decode can rely on it to know whether to read an identifier.
        const int newType = added.unitTypeIdent ? AddFlag_NewUnitType : 0;
        ba.WriteShort(static_cast<std::int16_t>(added.id));
        ba.WriteInt(added.time);
        ba.WriteShort(static_cast<std::int16_t>((added.flags & ~AddFlag_NewUnitType) | newType));
        ba.WriteShort(static_cast<std::int16_t>(added.unitTypeIdx));
        if (added.unitTypeIdent) added.unitTypeIdent->encode(ba);
        ba.WriteString(added.createExtra ? Json::encode(added.createExtra) : "");
    }
    ba.WriteShort(static_cast<std::int16_t>(removedNodes.size()));
    for (const UnitRemove& removed : removedNodes) {
        ba.WriteShort(static_cast<std::int16_t>(removed.id));
        ba.WriteInt(removed.time);
    }
}

void ReplayNodeSet_Units::decode(const ReplayNodeSet* prevNodeSet, ByteArray& ba) {
    ReplayNodeSet::decode(prevNodeSet, ba);
    // Id, time, flags and type index take 2 + 4 + 2 + 2 = 10 bytes, and the string at least one
    // more. An identifier comes on top if the flag is set.
    const std::int32_t added = readCount(ba.ReadShort(), 11, ba);
    for (std::int32_t i = 0; i < added; ++i) {
        UnitAdd& node = addedNodes.emplace_back();
        node.id = ba.ReadShort();
        node.time = ba.ReadInt();
        node.flags = ba.ReadShort();
        node.unitTypeIdx = ba.ReadShort();
        if (node.flags & AddFlag_NewUnitType) node.unitTypeIdent.emplace(ba);
        if (const std::string extra = ba.ReadString(); !extra.empty()) node.createExtra = Json::decode(extra).object();
    }
    const std::int32_t removed = readCount(ba.ReadShort(), 6, ba);
    for (std::int32_t i = 0; i < removed; ++i) {
        const std::int32_t id = ba.ReadShort();
        removedNodes.push_back({id, ba.ReadInt()});
    }
    // Has to come last, because it needs removedNodes to know which earlier units not to carry
    // over.
    _generateMissingFramesData(prevNodeSet);
}

// Only what changed was written: the rest is as in the frame before.
void ReplayNodeSet_Units::_generateMissingFramesData(const ReplayNodeSet* prevNodeSet) {
    std::vector<std::shared_ptr<ReplayNodeFrame>> changes;
    // nodeFrames holds only the changes so far; they are moved aside and the list is built anew.
    // With units 1, 2 and 3 before, 2 removed and changes for 3 and 4, it becomes copies of 1 and
    // 3, the change laid over 3, and then 4 as read.
    std::swap(changes, nodeFrames);
    const auto addNode = [&](const std::shared_ptr<ReplayNodeFrame_BattleUnit>& node) {
        nodeFrames.push_back(node);
        // The map holds plain pointers, while nodeFrames owns the nodes, so an entry is valid only
        // as long as its node stays in the list.
        _playbackUnitFramesMap[node->id] = node.get();
    };
    if (prevNodeSet) {
        for (const auto& node : prevNodeSet->nodeFrames) {
            const auto& previous = static_cast<const ReplayNodeFrame_BattleUnit&>(*node);
            const auto gone = [&](const UnitRemove& removed) { return removed.id == previous.id; };
            if (std::ranges::any_of(removedNodes, gone)) continue;
            // A copy and not the shared node, because applyDelta below would otherwise change the
            // earlier frame too.
            auto copy = std::make_shared<ReplayNodeFrame_BattleUnit>();
            copy->Copy(previous);
            addNode(copy);
        }
    }
    for (const auto& node : changes) {
        const auto change = std::static_pointer_cast<ReplayNodeFrame_BattleUnit>(node);
        const auto present = _playbackUnitFramesMap.find(change->id);
        // A unit not found is taken as it was read, which gives a complete node only if all its
        // fields were written. It also enters the map, so a second change with the same id is
        // applied to it and not added again.
        if (present != _playbackUnitFramesMap.end())
            present->second->applyDelta(*change);
        else
            addNode(change);
    }
}

// ---- projectiles

void ReplayNodeSet_Projectiles::encode(ByteArray& ba, bool forceKeyFrame) {
    ReplayNodeSet::encode(ba, forceKeyFrame);
    ba.WriteShort(static_cast<std::int16_t>(addedNodes.size()));
    for (const ProjAdd& added : addedNodes) {
        ba.WriteInt(added.id);
        ba.WriteInt(added.time);
        ba.WriteShort(static_cast<std::int16_t>(added.parentUnitTypeIdx));
        ba.WriteInt(added.flags);
    }
    ba.WriteShort(static_cast<std::int16_t>(removedNodes.size()));
    for (const ProjRemove& removed : removedNodes) {
        ba.WriteInt(removed.id);
        ba.WriteInt(removed.time);
    }
}

void ReplayNodeSet_Projectiles::decode(const ReplayNodeSet* prevNodeSet, ByteArray& ba) {
    ReplayNodeSet::decode(prevNodeSet, ba);
    // 4 + 4 + 2 + 4 bytes for an added projectile; a removed one below takes 4 + 4.
    const std::int32_t added = readCount(ba.ReadShort(), 14, ba);
    for (std::int32_t i = 0; i < added; ++i) {
        ProjAdd& node = addedNodes.emplace_back();
        node.id = ba.ReadInt();
        node.time = ba.ReadInt();
        node.parentUnitTypeIdx = ba.ReadShort();
        node.flags = ba.ReadInt();
    }
    const std::int32_t removed = readCount(ba.ReadShort(), 8, ba);
    for (std::int32_t i = 0; i < removed; ++i) {
        const std::int32_t id = ba.ReadInt();
        removedNodes.push_back({id, ba.ReadInt()});
    }
    // Nothing is carried over from the frame before: the map covers just the projectiles read
    // here. It points into nodes that nodeFrames owns.
    for (const auto& node : nodeFrames) {
        auto& projectile = static_cast<ReplayNodeFrame_Proj&>(*node);
        _playbackProjFramesMap[projectile.id] = &projectile;
    }
}

} // namespace ZOLBattle
