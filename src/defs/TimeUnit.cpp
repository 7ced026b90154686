#include "defs/TimeUnit.h"

namespace ZOL {

DESCRIBE(TimeUnit);

} // namespace ZOL
