#include "defs/TimeUnit.h"

#include "core/Reflect.h"
namespace ZOL {

DESCRIBE(TimeUnit);

} // namespace ZOL
