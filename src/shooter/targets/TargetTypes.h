// Makes targets of the class that their definition names.
#pragma once

#include "shooter/targets/Target.h"

namespace ZOL {

std::shared_ptr<Target> makeTarget(ShooterManager& manager, const Target::DefRef& def);

} // namespace ZOL
