// Whatever the data: it unpacks within the limit, or one of the three named errors tells why not. The first byte
// chooses the kind of stream.
#include "core/Errors.h"
#include "core/Pack.h"

#include <cstdlib>

using namespace QuenCore;

namespace {

constexpr std::size_t kLimit = 1 << 20;

Bytes unpackInPieces(ByteView packed) {
    Util::GzipStream stream(kLimit);
    Bytes unpacked;
    for (std::size_t size = 1; !packed.empty(); size = size * 2 + 1) {
        const std::size_t piece = std::min(size, packed.size());
        stream.push(packed.first(piece), unpacked);
        packed = packed.subspan(piece);
    }
    stream.finish();
    return unpacked;
}

} // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    if (size == 0) return 0;
    const ByteView packed(data + 1, size - 1);
    const bool isGzip = data[0] % 3 == 0, hasHeader = data[0] % 3 == 1;
    try {
        const Bytes bytes = isGzip ? Util::inflateGZIP(packed, kLimit) : Util::inflate(packed, hasHeader, kLimit);
        if (bytes.size() > kLimit) std::abort();
        if (isGzip && unpackInPieces(packed) != bytes) std::abort();
        if (bytes.size() < 10000 && Util::inflate(Util::deflate(bytes, hasHeader), hasHeader) != bytes) std::abort();
    } catch (const FormatError&) {
    } catch (const EndOfDataError&) {
    } catch (const OverflowError&) {
    }
    return 0;
}
