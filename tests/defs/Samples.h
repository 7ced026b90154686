// Small pieces of data as tests write them.
#pragma once

#include "core/ASArray.h"
#include "core/ASObject.h"
#include "core/Json.h"
#include "core/Reflect.h"

#include <string>
#include <string_view>

inline QuenCore::ObjectRef object(std::string_view json) { return QuenCore::Json::decode(json).object(); }

// Any value; texts need their quotes.
inline QuenCore::Value value(std::string_view json) {
    return QuenCore::Json::decode('[' + std::string(json) + ']').array()->get(0);
}

// The object with the members of the other one put in.
inline QuenCore::ObjectRef with(QuenCore::ObjectRef base, std::string_view json) {
    const QuenCore::ObjectRef members = object(json);
    for (const auto& [key, member] : *members) base->put(key, member);
    return base;
}

template<class Record>
Record filled(std::string_view json) {
    Record record;
    QuenCore::Json::reflectJson(*object(json), record);
    return record;
}
