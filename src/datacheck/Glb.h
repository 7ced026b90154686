// A model's file, or that of a ground: an object that tells what is in it, and the numbers that it speaks of.
#pragma once

#include "core/ASObject.h"
#include "core/Errors.h"

#include <cstring>
#include <string_view>

namespace datacheck {

template<class T>
T numberAt(std::string_view bytes, std::size_t at) {
    if (at > bytes.size() || bytes.size() - at < sizeof(T)) throw QuenCore::FormatError("the model's file is cut off");
    T number;
    std::memcpy(&number, bytes.data() + at, sizeof(T));
    return number;
}

struct Glb {
    explicit Glb(std::string_view bytes); // an Error for what is no such file

    QuenCore::ObjectRef root;
    std::string_view numbers; // of the same bytes
};

} // namespace datacheck
