/*
 * Writes a sample as nested blocks and reads it back. A frame is its length, its time and the
 * number of its node sets; each set follows as type, length and content. Decoding hands each set
 * the one of the same type from the previous frame, so that it can fill in what was left out.
 */
#include "battle/sim/ReplayFrame.h"

#include "core/ByteArray.h"

namespace ZOLBattle {

ReplayNodeSet* ReplayFrame::getNodeSet(std::int32_t type) const {
    for (const auto& set : nodeSets) {
        if (set->type == type) return set.get();
    }
    return nullptr;
}

// Fills in the number of bytes written since it was reserved.
static void writeLength(ByteArray& ba, std::int32_t place) {
    // The length does not count its own 4 bytes: reserved at 10 with writing now at 30, it is 16.
    ba.WriteReservedInt(place, static_cast<std::int32_t>(ba.Position()) - place - 4);
}

void ReplayFrame::encode(ByteArray& ba, bool forceKeyFrame) {
    const std::int32_t frameLength = ba.reserveBytes(4);
    ba.WriteLong(time);
    // The count takes one byte, so a frame can hold at most 255 sets.
    ba.WriteByte(static_cast<std::uint8_t>(nodeSets.size()));
    for (const auto& set : nodeSets) {
        ba.WriteShort(set->type);
        const std::int32_t setLength = ba.reserveBytes(4);
        set->encode(ba, forceKeyFrame);
        writeLength(ba, setLength);
    }
    writeLength(ba, frameLength);
}

void ReplayFrame::decode(const ReplayFrame* prevFrame, ByteArray& ba) {
    ba.ReadInt(); // the length
    time = ba.ReadLong();
    const std::int32_t sets = ba.ReadByte();
    for (std::int32_t i = 0; i < sets; ++i) {
        const std::int32_t type = ba.ReadShort();
        ba.ReadInt(); // the length
        // Sets are appended, so decode needs a frame that has none yet.
        nodeSets.push_back(ReplayNodeSet::create(type));
        nodeSets.back()->decode(prevFrame ? prevFrame->getNodeSet(type) : nullptr, ba);
    }
}

bool ReplayFrame::isCompleteFrame(const ByteArray& ba) {
    if (ba.UnreadLen() < 4) return false;
    // Looks ahead without moving the read position. The 64-bit type keeps the addition below from
    // overflowing.
    const std::int64_t length = ByteArray::ReadIntDirect(ba.getRawBuffer(), static_cast<std::int32_t>(ba.Position()));
    return ba.UnreadLen() >= length + 4;
}

FPVec3 ReplayFrame::interpFPVec3(const FPVec3& a, const FPVec3& b, Fix64 t) {
    return {interpFix64(a.x, b.x, t), interpFix64(a.y, b.y, t), interpFix64(a.z, b.z, t)};
}

Vec3 ReplayFrame::interpVec3(const Vec3& a, const Vec3& b, float t) {
    return {interpFloat(a.x, b.x, t), interpFloat(a.y, b.y, t), interpFloat(a.z, b.z, t)};
}

} // namespace ZOLBattle
