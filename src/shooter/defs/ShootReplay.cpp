#include "shooter/defs/ShootReplay.h"

#include "core/Errors.h"

#include <utility>

namespace ZOL {

using namespace QuenCore;

namespace {

constexpr std::uint32_t kLongNumber = 0xFFFF'FFFF; // two words, of which this is the first
constexpr std::int64_t kShortEnd = std::int64_t(1) << 30;
constexpr std::uint16_t kMostWorn = 100;     // pieces
constexpr std::uint16_t kMostActions = 1000; // of a frame: a tenth of a second

void writeStrings(ByteArray& ba, const std::vector<std::string>& texts) {
    ba.WriteUShort(static_cast<std::uint8_t>(texts.size()));
    for (std::size_t i = 0; i < texts.size() % 256; i++) ba.WriteString(texts[i]);
}

// Each takes far more room in memory than here.
std::uint16_t readFew(ByteArray& ba, std::uint16_t most) {
    const std::uint16_t count = ba.ReadUShort();
    if (count > most) throw FormatError("too many at once");
    return count;
}

std::vector<std::string> readStrings(ByteArray& ba) {
    std::vector<std::string> texts;
    for (std::uint16_t count = readFew(ba, kMostWorn); count > 0; count--) texts.push_back(ba.ReadString());
    return texts;
}

template<class T>
void writeAll(ByteArray& ba, const std::vector<T>& items) {
    ba.WriteUShort(static_cast<std::uint16_t>(items.size()));
    for (const T& item : items) item.encode(ba);
}
template<class T>
void readAll(ByteArray& ba, std::vector<T>& items) {
    items.clear();
    for (std::uint16_t count = ba.ReadUShort(); count > 0; count--) items.emplace_back().decode(ba);
}

template<std::size_t... Code>
ShootAction makeAction(std::uint8_t code, std::index_sequence<Code...>) {
    ShootAction action;
    if (!((Code == code && (action.emplace<Code>(), true)) || ...)) throw FormatError("no such action");
    return action;
}

} // namespace

void ByteArrayExt::WriteSFix(ByteArray& ba, SFix val) {
    const std::int64_t raw = val.GetRawValue();
    const auto low = static_cast<std::uint32_t>(raw);
    if (raw > -kShortEnd && raw < kShortEnd - 1) {
        ba.WriteUInt(low & 0x7FFF'FFFF);
        return;
    }
    ba.WriteUInt(kLongNumber);
    ba.WriteUInt(low | 0x8000'0000 | (raw < 0 ? 0x4000'0000 : 0));
}

SFix ByteArrayExt::ReadSFix(ByteArray& ba) {
    const std::uint32_t word = ba.ReadUInt();
    if (word == kLongNumber) return SFix::FromRaw(ba.ReadUInt() & 0x7FFF'FFFF); // mostly damage, so above 0
    return SFix::FromRaw(static_cast<std::int32_t>(word << 1) >> 1);
}

void ShootStateFrame::encode(ByteArray& ba) const {
    ba.WriteByte(0); // the only kind
    ba.WriteUShort(id);
    ByteArrayExt::WriteSFix(ba, health);
}
void ShootStateFrame::decode(ByteArray& ba) {
    if (ba.ReadByte() != 0) throw FormatError("no such state");
    id = ba.ReadUShort();
    health = ByteArrayExt::ReadSFix(ba);
}

void ShootReplayHit::encode(ByteArray& ba) const {
    ba.WriteUShort(attackerID);
    ba.WriteUShort(defenderID);
    ByteArrayExt::WriteSFix(ba, damageTaken);
    ba.WriteInt(attackIndex);
    ba.WriteByte(static_cast<std::uint8_t>(colliderIndex | (killingHit ? kKillingHit : 0)));
}
void ShootReplayHit::decode(ByteArray& ba) {
    attackerID = ba.ReadUShort();
    defenderID = ba.ReadUShort();
    damageTaken = ByteArrayExt::ReadSFix(ba);
    attackIndex = ba.ReadInt();
    const std::uint8_t last = ba.ReadByte();
    killingHit = (last & kKillingHit) != 0;
    colliderIndex = last & ~kKillingHit;
}

void ShootAction_Init::encode(ByteArray& ba) const {
    writeStrings(ba, equippedWeapons);
    writeStrings(ba, equippedArmor);
    ba.WriteByte(static_cast<std::uint8_t>(hasHorde | isRetry << 1 | hasTrialWeapon << 2));
}
void ShootAction_Init::decode(ByteArray& ba) {
    equippedWeapons = readStrings(ba);
    equippedArmor = readStrings(ba);
    const std::uint8_t flags = ba.ReadByte();
    hasHorde = flags & 1, isRetry = flags & 2, hasTrialWeapon = flags & 4;
}

void ShootAction_EndResult::encode(ByteArray& ba) const {
    ba.WriteBool(didWin);
    ba.WriteByte(stars);
    ba.WriteUShort(static_cast<std::uint16_t>(statDelta.size()));
    for (const WeaponStatistics& stats : statDelta) stats.encodeToByteArray(ba);
    ba.WriteFloat(timeTaken);
    ba.WriteString(lossReason);
    ba.WriteString(lossReasonDetail);
}
void ShootAction_EndResult::decode(ByteArray& ba) {
    didWin = ba.ReadBool();
    stars = ba.ReadByte();
    statDelta.clear();
    for (std::uint16_t count = readFew(ba, kMostWorn); count > 0; count--) statDelta.emplace_back().decode(ba);
    timeTaken = ba.ReadFloat();
    lossReason = ba.ReadString();
    lossReasonDetail = ba.ReadString();
}

void ShootAction_RegisterTargetType::encode(ByteArray& ba) const { ba.WriteString(targetType); }
void ShootAction_RegisterTargetType::decode(ByteArray& ba) { targetType = ba.ReadString(); }
void ShootAction_CreateTarget::encode(ByteArray& ba) const { ba.WriteByte(static_cast<std::uint8_t>(typeIndex)); }
void ShootAction_CreateTarget::decode(ByteArray& ba) { typeIndex = ba.ReadByte(); }
void ShootAction_Alert::encode(ByteArray& ba) const { ba.WriteBool(hordeAlert); }
void ShootAction_Alert::decode(ByteArray& ba) { hordeAlert = ba.ReadBool(); }
void ShootAction_Medal::encode(ByteArray& ba) const { ba.WriteString(medalID); }
void ShootAction_Medal::decode(ByteArray& ba) { medalID = ba.ReadString(); }
void ShootAction_Tutorial::encode(ByteArray& ba) const { ba.WriteString(tutorialID); }
void ShootAction_Tutorial::decode(ByteArray& ba) { tutorialID = ba.ReadString(); }
void ShootAction_RegisterColliderName::encode(ByteArray& ba) const { ba.WriteString(colliderName); }
void ShootAction_RegisterColliderName::decode(ByteArray& ba) { colliderName = ba.ReadString(); }

void ShootFrame::encode(ByteArray& ba) const {
    ByteArrayExt::WriteSFix(ba, time);
    ba.WriteUShort(static_cast<std::uint16_t>(actions.size()));
    for (const ShootAction& action : actions) {
        ba.WriteByte(static_cast<std::uint8_t>(action.index()));
        std::visit([&](const auto& content) { content.encode(ba); }, action);
    }
    writeAll(ba, hits);
    writeAll(ba, states);
}
void ShootFrame::clear() {
    actions.clear();
    hits.clear();
    states.clear();
}
void ShootFrame::decode(ByteArray& ba) {
    time = ByteArrayExt::ReadSFix(ba);
    actions.clear();
    for (std::uint16_t count = readFew(ba, kMostActions); count > 0; count--) {
        actions.push_back(makeAction(ba.ReadByte(), std::make_index_sequence<std::variant_size_v<ShootAction>>()));
        std::visit([&](auto& content) { content.decode(ba); }, actions.back());
    }
    readAll(ba, hits);
    readAll(ba, states);
}

void ShootSeq::encode() {
    if (numProcessedFrames == -1) {
        _ba.WriteUShort(kVersion);
        _ba.WriteString(userID);
        _ba.WriteString(campaignID);
        numProcessedFrames = 0;
    }
    for (; numProcessedFrames < static_cast<std::int32_t>(frames.size()); numProcessedFrames++) {
        ShootFrame& frame = frames[static_cast<std::size_t>(numProcessedFrames)];
        frame.encode(_ba);
        frame.clear();
    }
}

} // namespace ZOL
