#include "localserver/ShooterReport.h"

#include "core/ByteArray.h"
#include "core/Errors.h"
#include "core/Pack.h"

namespace localserver {

using namespace QuenCore;

namespace {

constexpr std::int64_t kLongest = 32 << 20; // bytes; a mission of an hour has three
constexpr std::uint16_t kVersion = 8;

enum Action : std::uint8_t { Init, EndResult, RegisterTargetType, CreateTarget, Alert, Medal, Tutorial, ColliderName };

std::vector<std::string> readStrings(ByteArray& bytes) {
    std::vector<std::string> strings;
    for (std::uint16_t count = bytes.ReadUShort(); count > 0; count--) strings.push_back(bytes.ReadString());
    return strings;
}

// Fixed-point numbers take one word, or two of which the first has all bits set.
void passNumber(ByteArray& bytes) {
    if (bytes.ReadUInt() == 0xFFFF'FFFF) bytes.ReadUInt();
}

void passStatistics(ByteArray& bytes) {
    for (std::uint16_t entries = bytes.ReadUShort(); entries > 0; entries--) {
        bytes.ReadString();
        bytes.ReadInt();
    }
}

void readAction(ByteArray& bytes, ShooterReport& report) {
    switch (bytes.ReadByte()) {
    case Init:
        report.weapons = readStrings(bytes);
        report.armor = readStrings(bytes);
        bytes.ReadByte();
        break;
    case EndResult:
        report.hasEnded = true;
        report.won = bytes.ReadBool();
        report.stars = bytes.ReadByte();
        for (std::uint16_t weapons = bytes.ReadUShort(); weapons > 0; weapons--) passStatistics(bytes);
        bytes.ReadFloat(); // the time it took
        bytes.ReadString();
        bytes.ReadString();
        break;
    case CreateTarget:
    case Alert: bytes.ReadByte(); break;
    case RegisterTargetType:
    case Medal:
    case Tutorial:
    case ColliderName: bytes.ReadString(); break;
    default: throw FormatError("no such action");
    }
}

void readFrame(ByteArray& bytes, ShooterReport& report) {
    passNumber(bytes); // its time
    for (std::uint16_t actions = bytes.ReadUShort(); actions > 0; actions--) readAction(bytes, report);
    for (std::uint16_t hits = bytes.ReadUShort(); hits > 0; hits--) {
        bytes.ReadUInt(); // who hit whom
        passNumber(bytes);
        bytes.ReadInt();
        bytes.ReadByte();
    }
    for (std::uint16_t states = bytes.ReadUShort(); states > 0; states--) {
        bytes.ReadByte();
        bytes.ReadUShort();
        passNumber(bytes);
    }
}

} // namespace

std::optional<ShooterReport> readShooterReport(const std::string& data, std::int64_t length) {
    if (length <= 0 || length > kLongest) return std::nullopt;
    try {
        const Bytes packed = Util::Base64decodeToBytes(data);
        ByteArray bytes;
        bytes.setFrom(Util::inflate(packed, true, static_cast<std::size_t>(length)));
        bytes.setPosition(0);
        if (bytes.Length() != length || bytes.ReadUShort() != kVersion) return std::nullopt;
        ShooterReport report{.user = bytes.ReadString(), .campaign = bytes.ReadString()};
        while (bytes.UnreadLen() > 0) readFrame(bytes, report);
        return report;
    } catch (const Error&) {
        return std::nullopt;
    }
}

} // namespace localserver
