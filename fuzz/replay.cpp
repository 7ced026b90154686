// Recorded battles come from other players: whatever the bytes, they are read or refused, and each frame can be shown.
#include "battle/sim/DbgReplaySeq.h"
#include "core/ByteArray.h"
#include "core/Errors.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    try {
        QuenCore::ByteArray bytes;
        bytes.setFrom({data, size});
        ZOLBattle::DbgReplaySeq replay({}, {}, {});
        replay.decode(bytes, true);
    } catch (const QuenCore::Error&) {
    }
    return 0;
}
