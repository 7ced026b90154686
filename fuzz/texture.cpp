// Whatever the texture file: it has the pixels that its size asks for, or it is refused. The first byte chooses the
// container.
#include "core/Errors.h"
#include "platform/device/TextureImage.h"

#include <cstdlib>

using namespace device;

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    if (size == 0) return 0;
    const QuenCore::ByteView file(data + 1, size - 1);
    const auto container = TextureContainer(data[0] % 4);
    try {
        const TextureImage header = TextureImage::readHeader(file, container);
        if (header.width * header.height > 1 << 20) return 0; // only slow
        const TextureImage plain = TextureImage::read(file, container).toRgba();
        if (plain.levels.at(0).size() != std::size_t(header.width) * std::size_t(header.height) * 4) std::abort();
    } catch (const QuenCore::Error&) {
    }
    return 0;
}
