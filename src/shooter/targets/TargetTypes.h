// Makes targets of the class that their definition names.
#pragma once

#include "shooter/targets/Target.h"

namespace ZOL {

std::shared_ptr<Target> makeTarget(ShooterManager& manager, const Target::DefRef& def);

// Makes one of each figure that such a target may have, for nobody yet: the first one takes long, and would hold up the
// fight.
void prepareModels(ShooterManager& manager, const TargetDef& def);

} // namespace ZOL
