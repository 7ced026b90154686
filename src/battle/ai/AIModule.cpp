#include "battle/ai/AIModule.h"

#include "battle/ai/AbilityAI.h"
#include "battle/ai/BasicAI.h"
#include "battle/ai/GateAI.h"
#include "battle/ai/RallyAI.h"
#include "battle/ai/SpawnerAI.h"
#include "battle/ai/TrapAI.h"
#include "core/ByteArray.h"

namespace ZOLBattle {

void AIModuleUtil::WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const AIModule* v, bool write) {
    const auto module = [&]<class Module>(const Module*) {
        Module::WriteVerifyBytes(b1, b2, write ? static_cast<const Module*>(v) : nullptr, write);
    };
    switch (b1.WriteVerifyInt(b2, write && v ? v->getTypeID() : kTypeID_Null, write)) {
    case kTypeID_BasicAI: return module(static_cast<const BasicAI*>(nullptr));
    case kTypeID_AbilityAI: return module(static_cast<const AbilityAI*>(nullptr));
    case kTypeID_GateAI: return module(static_cast<const GateAI*>(nullptr));
    case kTypeID_RallyAI: return module(static_cast<const RallyAI*>(nullptr));
    case kTypeID_SpawnerAI: return module(static_cast<const SpawnerAI*>(nullptr));
    case kTypeID_TrapAI: return module(static_cast<const TrapAI*>(nullptr));
    default: return;
    }
}

} // namespace ZOLBattle
