#include "defs/Reader.h"

#include "core/Convert.h"
#include "core/Errors.h"
#include "defs/UnitEffectDef.h"

namespace ZOLCore {

Fix64 toFixed(const Value& value) { return Fix64(Convert::toFloat(value)); }

std::int32_t Reader::whole(std::string_view key) const { return Convert::toInt32(get(key)); }
std::int64_t Reader::longWhole(std::string_view key) const { return Convert::toInt64(get(key)); }
float Reader::real(std::string_view key) const { return Convert::toFloat(get(key)); }
bool Reader::flag(std::string_view key) const { return Convert::toBool(get(key)); }
Fix64 Reader::fixed(std::string_view key) const { return toFixed(get(key)); }
Fix64 Reader::wholeFixed(std::string_view key) const { return Fix64(whole(key)); }
Text Reader::text(std::string_view key) const { return get(key).as<Text>(); }
ArrayRef Reader::list(std::string_view key) const { return get(key).as<ArrayRef>(); }
ObjectRef Reader::object(std::string_view key) const { return get(key).as<ObjectRef>(); }
FPVec3 Reader::vector(std::string_view key) const { return FPVec3::newFromFloatASArray(get(key).array()); }
std::shared_ptr<const UnitEffectDef> Reader::effect(std::string_view key) const {
    return UnitEffectDef::parseObj(get(key));
}

const ASArray& Reader::needList(std::string_view key) const {
    const ASArray* list = get(key).array();
    if (!list) throw NullReferenceError("the list \"" + full(key) + "\" is missing");
    return *list;
}

std::vector<std::int32_t> Reader::wholes(std::string_view key) const { return needList(key).toList<std::int32_t>(); }
std::vector<std::int64_t> Reader::longs(std::string_view key) const { return needList(key).toList<std::int64_t>(); }
std::vector<std::string> Reader::texts(std::string_view key) const { return needList(key).toList<std::string>(); }

} // namespace ZOLCore
