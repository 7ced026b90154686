// Whatever the text: it is refused, or it is Base64 and says the same after a round trip.
#include "core/Errors.h"
#include "core/Pack.h"

#include <cstdlib>

using namespace QuenCore;

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    const std::string_view text = textOf({data, size});
    try {
        const Bytes bytes = Util::Base64decodeToBytes(text);
        const std::string again = Util::Base64encodeToString(bytes);
        if (again.size() != text.size() || Util::Base64decodeToBytes(again) != bytes) std::abort();
    } catch (const FormatError&) {
    }
    if (Util::Base64decodeToBytes(Util::Base64encodeToString({data, size})) != Bytes(data, data + size)) std::abort();
    return 0;
}
