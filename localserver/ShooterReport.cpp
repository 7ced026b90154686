#include "localserver/ShooterReport.h"

#include "core/Errors.h"
#include "core/Pack.h"
#include "shooter/defs/ShootReplay.h"

#include <algorithm>

namespace localserver {

using namespace QuenCore;

namespace {

struct Reader {
    ShooterReport& report;

    void operator()(const ZOL::ShootAction_Init& start) const {
        report.weapons = start.equippedWeapons;
        report.armor = start.equippedArmor;
        report.hasTrialWeapon = start.hasTrialWeapon;
    }
    void operator()(const ZOL::ShootAction_EndResult& end) const {
        report.hasEnded = true;
        report.won = end.didWin;
        report.stars = end.stars;
        report.statistics = end.statDelta;
    }
    void operator()(const ZOL::ShootAction_Medal& medal) const { report.medals.push_back(medal.medalID); }
    void operator()(const auto&) const {}
};

} // namespace

std::optional<ShooterReport> readShooterReport(const std::string& data, std::int64_t length) {
    constexpr std::int64_t kLongest = 4 << 20;  // bytes; a mission of an hour has three
    constexpr std::size_t kMostMedals = 10'000; // everybody would wait while more are looked through
    if (length <= 0 || length > kLongest) return std::nullopt;
    try {
        const Bytes packed = Util::Base64decodeToBytes(data);
        ByteArray bytes;
        bytes.setFrom(Util::inflate(packed, true, static_cast<std::size_t>(length)));
        bytes.setPosition(0);
        if (bytes.Length() != length || bytes.ReadUShort() != ZOL::ShootSeq::kVersion) return std::nullopt;
        ShooterReport report{.user = bytes.ReadString(), .campaign = bytes.ReadString()};
        for (ZOL::ShootFrame frame; bytes.UnreadLen() > 0;) {
            frame.decode(bytes);
            report.length = std::max(report.length, double(static_cast<float>(frame.time)));
            for (const ZOL::ShootAction& action : frame.actions) std::visit(Reader{report}, action);
            report.kills += static_cast<std::size_t>(
                std::ranges::count_if(frame.hits, [](const auto& hit) { return hit.killingHit; }));
            if (report.medals.size() > kMostMedals) return std::nullopt;
        }
        return report;
    } catch (const Error&) {
        return std::nullopt;
    }
}

} // namespace localserver
