// How the objects of a mission's level are read from its file.
#pragma once

#include "core/ASArray.h"
#include "core/ASObject.h"
#include "core/Convert.h"
#include "core/Errors.h"
#include "platform/engine/Maths.h"

namespace ZOL {

// [x, y, z]; missing numbers are 0.
inline engine::Vector3 readVector(const QuenCore::Value& data) {
    engine::Vector3 vector;
    if (!data.isArray()) return vector;
    float* const parts[] = {&vector.x, &vector.y, &vector.z};
    std::size_t index = 0;
    for (const QuenCore::Value& number : *data.array()) {
        if (index == std::size(parts)) break;
        *parts[index++] = QuenCore::Convert::toFloat(number);
    }
    return vector;
}

// What must be there, as the object can't be built without it.
inline const QuenCore::Value& required(const QuenCore::ASObject& data, std::string_view key) {
    const QuenCore::Value& value = data.get(key);
    if (value.isNull()) throw QuenCore::ArgumentError("\"" + std::string(key) + "\" is missing");
    return value;
}

} // namespace ZOL
