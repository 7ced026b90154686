/*
 * Writes a unit's movement module to the verify stream as its kind, followed by the record of that
 * kind; without a module only kTypeID_Null goes out.
 */
#include "battle/units/SeekModule.h"

#include "battle/units/Flyer.h"
#include "battle/units/Walker.h"
#include "core/ByteArray.h"

namespace ZOLBattle {

void SeekModuleUtil::WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const SeekModule* v, bool write) {
    // The branches go by the kind given back here, and the casts hold because it was taken from
    // the module itself.
    const std::int32_t type = b1.WriteVerifyInt(b2, write && v ? v->getTypeID() : kTypeID_Null, write);
    if (type == kTypeID_Walker)
        Walker::WriteVerifyBytes(b1, b2, write ? static_cast<const Walker*>(v) : nullptr, write);
    else if (type == kTypeID_Flyer)
        Flyer::WriteVerifyBytes(b1, b2, write ? static_cast<const Flyer*>(v) : nullptr, write);
}

} // namespace ZOLBattle
