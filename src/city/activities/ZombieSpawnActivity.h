// Zombies gather around the city until there are enough; each that the player kills may pay. The server computes the
// same times and rewards.
#pragma once

#include "city/activities/PersistentActivity.h"

#include <optional>

namespace ZOL {

class ZombieSpawnActivity : public PersistentActivity {
public:
    static constexpr const char* kKind = "zombie_spawn";
    static constexpr const char *kCookie_ZombieTutStart = "czts", *kCookie_ZombieTutEnd = "czte";

    void setFromJSONObject(CityContext& city, const ActivityDef& activityDef, bool mapGUID,
                           const ASObject& obj) override;
    void doResolve(std::int64_t curTimeSecs) override;
    std::int64_t getFinishTimeSecs() const override;

    bool canKillZombieSpawn() const { return zombies > 0; }
    bool killZombieSpawn(std::optional<CurrencySet>& reward); // nothing when it pays nothing
    bool beginZombieGenTut(std::int32_t numZombies);          // false when it has been before
    bool endZombieGenTut();

    std::int32_t zombies = 0;     // that stand there now; the next one comes at startTime
    std::int32_t nextTimeLCG = 0; // draws the times between them

private:
    std::int64_t drawDelay();
    void spawn(bool tutorial);
};

} // namespace ZOL
