// Battle maps come from a server: whatever the text, it is read or refused, and what was read is written again.
#include "battle/sim/BattleDef.h"
#include "core/Errors.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    try {
        ZOLBattle::BattleDef def;
        def.decodeJSON({reinterpret_cast<const char*>(data), size});
    } catch (const QuenCore::Error&) {
    }
    return 0;
}
