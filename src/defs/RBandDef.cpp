/*
 * Turns a band value into stat changes for battle units and reads the player's standing.
 * createFromJson loads match flags and limits; genStatsMod has buildStatsModObj clamp one value
 * into those limits and returns the outcome as a new band, leaving the original as it was.
 */
#include "defs/RBandDef.h"

#include "core/Errors.h"
#include "defs/Reader.h"

#include <utility>

namespace ZOLCore {

std::shared_ptr<const RBandDef> RBandDef::createFromJson(std::string_view id, const ASObject& o) {
    static constexpr std::pair<const char*, std::int32_t> kFlagKeys[] = {
        {"enemy", kMatchFlags_Enemy},   {"friendly", kMatchFlags_Friendly},
        {"hall", kMatchFlags_Hall},     {"mainStructure", kMatchFlags_MainStructure},
        {"escort", kMatchFlags_Escort},
    };
    const Reader read(o);
    auto band = std::make_shared<RBandDef>();
    band->id = id;
    for (const auto& [key, flag] : kFlagKeys) {
        // Bits combine: "enemy" with "hall" gives 1 | 4 = 5.
        if (read.flag(key)) band->matchFlags |= flag;
    }
    band->statsMin = read.object("statsmin");
    band->statsMax = read.object("statsmax");
    return band;
}

std::shared_ptr<const RBandDef> RBandDef::genStatsMod(Fix64 rband) const {
    auto modifier = std::make_shared<RBandDef>();
    modifier->id = id;
    modifier->matchFlags = matchFlags;
    // Both limits are the same object, so clamping any other value to them changes nothing.
    modifier->statsMin = modifier->statsMax = buildStatsModObj(rband);
    return modifier;
}

ObjectRef RBandDef::buildStatsModObj(Fix64 rband) const {
    if (!statsMin) throw NullReferenceError("rubber band " + id + " has no lower limits");
    ObjectRef changes = ASObject::make();
    for (const auto& [mode, limits] : *statsMin) {
        ObjectRef out = ASObject::make();
        changes->put(mode, out);
        const ASObject* lower = limits.object();
        if (!lower) throw NullReferenceError("rubber band " + id + " has no limits for " + std::string(mode));
        const ASObject* upper = statsMax ? statsMax->get(mode).object() : nullptr;
        for (const auto& [property, low] : *lower) {
            // Checked per property, so a mode whose lower limits are empty passes without upper
            // ones.
            if (!upper) throw NullReferenceError("rubber band " + id + " has no upper limits for " + std::string(mode));
            // With limits 0.8 and 1.2, a band value of 1.5 becomes 1.2, while 0.9 stays.
            const Fix64 value = Fix64::Clamp(rband, toFixed(low), toFixed(upper->get(property)));
            out->put(property, static_cast<float>(value));
        }
    }
    return changes;
}

void RBandStore::setFromObject(const ASObject* o) {
    if (!o) return;
    _winStreak = o->getInteger(kRBandAttr_WinStreak, 0);
    _loseStreakCmdTower = o->getInteger(kRBandAttr_LoseStreakCmdTower, 0);
    _loseStreakTimeOver = o->getInteger(kRBandAttr_LoseStreakTimeOver, 0);
    // Converted before dividing to keep the fraction: 1250 becomes 1.25. A missing key gives 0.
    _rbandGlobal = Fix64(o->getInteger(kRBandAttr_GlobalRBandFP, 0)) / kDPScale;
    _rbandResetTime = o->getLong(kRBandAttr_ResetRBandTime, 0);
}

} // namespace ZOLCore
