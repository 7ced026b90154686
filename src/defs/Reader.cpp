/*
 * Turns the values under an object's keys into typed ones. The readers hand a conversion to read,
 * which completes the key with the postfix, fetches the value and converts it in one step. Nothing
 * is cached, so asking twice looks the key up twice.
 */
#include "defs/Reader.h"

#include "core/Convert.h"
#include "defs/DataError.h"
#include "defs/UnitEffectDef.h"

#include <functional>

namespace ZOLCore {

Fix64 toFixed(const Value& value) { return Fix64(Convert::toFloat(value)); }

template<class Conversion>
auto Reader::read(std::string_view key, const Conversion& convert) const {
    // Serves both the lookup and the error, so with the postfix "Deploy" a bad "attack" is
    // reported as "attackDeploy".
    const std::string name = full(key);
    // Fetching and converting both run inside at, so that a failure in either is tied to the key.
    // std::invoke accepts free functions, lambdas and member functions of Value alike.
    return at(name, [&] { return std::invoke(convert, object_.get(name)); });
}

std::int32_t Reader::whole(std::string_view key) const { return read(key, Convert::toInt32); }
std::int64_t Reader::longWhole(std::string_view key) const { return read(key, Convert::toInt64); }
float Reader::real(std::string_view key) const { return read(key, Convert::toFloat); }
bool Reader::flag(std::string_view key) const { return read(key, Convert::toBool); }
Fix64 Reader::fixed(std::string_view key) const { return read(key, toFixed); }
// Goes through whole, so 2.5 gives 2 and 3.5 gives 4, where fixed would keep the half.
Fix64 Reader::wholeFixed(std::string_view key) const { return Fix64(whole(key)); }
Text Reader::text(std::string_view key) const { return read(key, &Value::as<Text>); }
ArrayRef Reader::list(std::string_view key) const { return read(key, &Value::as<ArrayRef>); }
ObjectRef Reader::object(std::string_view key) const { return read(key, &Value::as<ObjectRef>); }
FPVec3 Reader::vector(std::string_view key) const {
    return read(key, [](const Value& value) { return FPVec3::newFromFloatASArray(value.array()); });
}
std::shared_ptr<const UnitEffectDef> Reader::effect(std::string_view key) const {
    return read(key, UnitEffectDef::parseObj);
}

template<class T>
std::vector<T> Reader::elements(std::string_view key) const {
    return read(key, [](const Value& value) {
        const ASArray* list = value.array();
        // Thrown within read, so this error gets the key as well.
        if (!list) throw NullReferenceError("the list is missing");
        return list->toList<T>();
    });
}

std::vector<std::int32_t> Reader::wholes(std::string_view key) const { return elements<std::int32_t>(key); }
std::vector<std::int64_t> Reader::longs(std::string_view key) const { return elements<std::int64_t>(key); }
std::vector<std::string> Reader::texts(std::string_view key) const { return elements<std::string>(key); }

} // namespace ZOLCore
