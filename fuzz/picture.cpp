// Picture files come from the network too: whatever they hold, they are read or refused.
#include "platform/engine/drawing/Image.h"

#include <cstdlib>

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    const engine::Image image = engine::readImage({data, size}, "picture");
    if (image.pixels.size() != std::size_t(image.width) * std::size_t(image.height) * 4) std::abort();
    return 0;
}
