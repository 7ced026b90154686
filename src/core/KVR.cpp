#include "core/KVR.h"

namespace QuenCore::KVR {

ASObject& envVars() {
    static ASObject& table = *ASObject::make().detach(); // never freed: it is read until the very end
    return table;
}

} // namespace QuenCore::KVR
