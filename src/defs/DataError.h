// Errors in the data name the way to where they arose: "campaigns.m3.scenario: CastError: Int32 isn't String".
#pragma once

#include "core/ASObject.h"
#include "core/Errors.h"
#include "core/Namespaces.h"

#include <string>
#include <string_view>

namespace ZOLCore {

class DataError : public QuenCore::Error {
public:
    DataError(std::string path, std::string reason)
        : Error(path + ": " + reason), path(std::move(path)), reason(std::move(reason)) {}
    const char* className() const noexcept override { return "DataError"; }

    std::string path, reason;
};

// Raises the error that is being caught again, with this step before the way so far.
[[noreturn]] void failAt(std::string_view step);

// Whatever goes wrong in the call went wrong there.
template<class Call>
decltype(auto) at(std::string_view step, const Call& call) {
    try {
        return call();
    } catch (...) {
        failAt(step);
    }
}

// `what` names a missing one.
const QuenCore::ASObject& needObject(const QuenCore::Value& value, std::string_view what);

} // namespace ZOLCore
