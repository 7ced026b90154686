/*
 * Passes attack modules and their sight memo through the verify stream, the module's kind ahead of
 * its record.
 */
#include "battle/units/AttackModule.h"

#include "battle/sim/VerifyRecord.h"
#include "battle/units/Flamer.h"
#include "battle/units/Ranged.h"

namespace ZOLBattle {

void LOSResultCache::WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const LOSResultCache* v, bool write) {
    using L = LOSResultCache;
    VerifyRecord(b1, b2, v, write).fields<&L::cX, &L::cZ, &L::eX, &L::eZ, &L::result, &L::dirty>();
}

void AttackModuleUtil::WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const AttackModule* v, bool write) {
    // Null gives kTypeID_Null and no record. The returned kind picks the branch, since `v` isn't
    // used without `write`.
    const std::int32_t type = b1.WriteVerifyInt(b2, write && v ? v->getTypeID() : kTypeID_Null, write);
    // Ranged modules share Melee's record.
    if (type == kTypeID_Melee || type == kTypeID_Ranged)
        Melee::WriteVerifyBytes(b1, b2, write ? static_cast<const Melee*>(v) : nullptr, write);
    else if (type == kTypeID_Flamer)
        Flamer::WriteVerifyBytes(b1, b2, write ? static_cast<const Flamer*>(v) : nullptr, write);
}

} // namespace ZOLBattle
