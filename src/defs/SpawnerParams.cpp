/*
 * Reads a spawner's settings from its object. Four parallel lists describe the queues: entry i of
 * each belongs to queue i, and the list of types decides how many queues there are.
 */
#include "defs/SpawnerParams.h"

#include "core/Convert.h"
#include "core/Errors.h"
#include "defs/Reader.h"

namespace ZOLCore {

// Rates and trigger ranges may be missing or shorter than the types: with three types and two
// rates, the third queue gets the speed zero.
void SpawnerQueueDef::init(std::int32_t idx, const ASArray& types, const ASArray& counts, const ASArray* rates,
                           const ASArray* trigRanges) {
    type = types.get(idx).as<Text>();
    count = Convert::toInt32(counts.get(idx));
    spd = rates && idx < rates->length() ? toFixed(rates->get(idx)) : Fix64::Zero;
    trigRange = trigRanges && idx < trigRanges->length() ? toFixed(trigRanges->get(idx)) : Fix64::Zero;
}

void SpawnerParams::parseObj(const ASObject& o) {
    const Reader read(o);
    const ArrayRef types = read.list("spawnType");
    const ArrayRef counts = read.list("spawnCnt");
    // Checked before any member is set, so this error leaves the old values in place.
    if (!types || !counts) throw NullReferenceError("a spawner needs lists of types and counts");
    const ArrayRef rates = read.list("spawnRate");
    const ArrayRef ranges = read.list("spawnTrigRange");

    spawnDelay = read.fixed("spawnDelay");
    // Replaces all queues, so that parsing again keeps nothing of the former ones.
    spawnQueues.assign(static_cast<std::size_t>(types->length()), {});
    for (std::int32_t i = 0; i < types->length(); ++i) {
        spawnQueues[static_cast<std::size_t>(i)].init(i, *types, *counts, rates.get(), ranges.get());
    }
    spawnCap = read.whole("spawnCap");
    spawnAmmoCap = read.whole("spawnAmmoCap");
    spawnAmmoCharge = read.fixed("spawnAmmoCharge");
    spawnTrigUITime = read.fixed("spawnTrigUITime");
    spawnTrigUI = read.text("spawnTrigUI");
    spawnTrigUIScale = read.fixed("spawnTrigUIScale");
    // The offset is optional: anything but a list gives a default vector.
    spawnTrigUIOffset = read.get("spawnTrigUIOffset").isArray() ? read.vector("spawnTrigUIOffset") : FPVec3();
    spawnFixed = read.flag("spawnFixed");
}

} // namespace ZOLCore
