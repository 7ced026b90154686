#include "datacheck/Glb.h"

#include "core/Json.h"

#include <algorithm>

namespace datacheck {

using namespace QuenCore;

Glb::Glb(std::string_view bytes) {
    constexpr std::size_t kHeader = 12, kPart = 8;
    const std::size_t length = numberAt<std::uint32_t>(bytes, kHeader);
    if (length > bytes.size()) throw FormatError("the model's file is cut off");
    root = Json::decode(bytes.substr(kHeader + kPart, length)).as<ObjectRef>();
    numbers = bytes.substr(std::min(bytes.size(), kHeader + kPart + length + kPart));
}

} // namespace datacheck
