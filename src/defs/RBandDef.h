// Rubber bands adjust the stats of battle units to the player's recent results, within limits set per band.
#pragma once

#include "core/ASObject.h"
#include "core/Fix64.h"
#include "core/Namespaces.h"

#include <memory>
#include <string>
#include <string_view>

namespace ZOLCore {

class RBandDef {
public:
    // Which units a band applies to; a unit's own flags must match exactly.
    static constexpr std::int32_t kMatchFlags_Enemy = 1;
    static constexpr std::int32_t kMatchFlags_Friendly = 2;
    static constexpr std::int32_t kMatchFlags_Hall = 4;
    static constexpr std::int32_t kMatchFlags_MainStructure = 8;
    static constexpr std::int32_t kMatchFlags_Escort = 16;

    static std::shared_ptr<const RBandDef> createFromJson(std::string_view id, const ASObject& o);
    // The modifier for one band value: both limits are then the stat changes themselves.
    std::shared_ptr<const RBandDef> genStatsMod(Fix64 rband) const;
    // Each property gets the band value, limited to the property's range.
    ObjectRef buildStatsModObj(Fix64 rband) const;

    std::string id;
    std::int32_t matchFlags = 0;
    ObjectRef statsMin, statsMax; // mode → property → limit; may be null
};

// The player's band standing, as the server keeps it.
class RBandStore {
public:
    static constexpr const char* kRBandAttr_WinStreak = "stw";
    static constexpr const char* kRBandAttr_LoseStreakCmdTower = "stlc";
    static constexpr const char* kRBandAttr_LoseStreakTimeOver = "stlt";
    static constexpr const char* kRBandAttr_GlobalRBandFP = "rbg"; // in thousandths
    static constexpr const char* kRBandAttr_ResetRBandTime = "rst";
    static const Fix64 kDPScale;

    // Replaces every field; null changes nothing.
    void setFromObject(const ASObject* o);

    std::int32_t _winStreak = 0;
    std::int32_t _loseStreakCmdTower = 0;
    std::int32_t _loseStreakTimeOver = 0;
    Fix64 _rbandGlobal;
    std::int64_t _rbandResetTime = 0;
};

inline constexpr Fix64 RBandStore::kDPScale = Fix64(1000);

} // namespace ZOLCore
