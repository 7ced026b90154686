// Sounds are downloaded: whatever the bytes are, they are refused or can be played.
#include "core/Errors.h"
#include "platform/engine/sound/AudioClip.h"

// The decoder's library loses some 6 KB with a broken Vorbis header.
extern "C" const char* __lsan_default_suppressions() { return "leak:libvorbis"; }

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    try {
        engine::AudioClip::decode({data, size});
    } catch (const QuenCore::Error&) {
    }
    return 0;
}
