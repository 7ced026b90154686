#include "core/Value.h"

#include "core/ASArray.h"
#include "core/ASObject.h"
#include "core/Errors.h"
#include "core/NumberText.h"

namespace QuenCore {

namespace {

const char* nameOf(Value::Kind kind) {
    constexpr const char* kNames[] = {"null",   "Boolean", "Int32",    "Int64",   "UInt32", "Single",
                                      "Double", "String",  "ASObject", "ASArray", "other"};
    return kNames[static_cast<std::size_t>(kind)];
}

} // namespace

Value::Value(ObjectRef object) noexcept {
    if (!object) return;
    cell_.object = object.detach();
    cell_.tag = detail::Cell::Object;
}

Value::Value(ArrayRef array) noexcept {
    if (!array) return;
    cell_.array = array.detach();
    cell_.tag = detail::Cell::Array;
}

void Value::retain() const noexcept {
    switch (cell_.tag) {
    case detail::Cell::Long: cell_.text->retain(); break;
    case detail::Cell::Object: cell_.object->retain(); break;
    case detail::Cell::Array: cell_.array->retain(); break;
    default: cell_.box->retain();
    }
}

void Value::release() noexcept {
    switch (cell_.tag) {
    case detail::Cell::Long:
        if (cell_.text->release()) detail::LongText::destroy(cell_.text);
        break;
    case detail::Cell::Object:
        if (cell_.object->release()) ASObject::destroy(cell_.object);
        break;
    case detail::Cell::Array:
        if (cell_.array->release()) ASArray::destroy(cell_.array);
        break;
    default:
        if (cell_.box->release()) Box::destroy(cell_.box);
    }
}

void Value::failCast(detail::Cell::Tag wanted) const {
    throw CastError(std::string(kindName()) + " isn't " + nameOf(static_cast<Kind>(wanted)));
}

const void* Value::needBox(const std::type_info& type) const {
    const Box* box = boxed();
    if (!box || box->type() != type) throw CastError(std::string(kindName()) + " isn't the boxed type asked for");
    return box->address();
}

ASObject* Value::object() const& { return isNull() ? nullptr : need(detail::Cell::Object).object; }
ASArray* Value::array() const& { return isNull() ? nullptr : need(detail::Cell::Array).array; }

std::string_view Value::text() const& {
    if (!isText() && !isNull()) failCast(detail::Cell::Long);
    return cell_.view();
}

ObjectRef Value::object() && {
    ASObject* const object = std::as_const(*this).object();
    cell_.tag = detail::Cell::Null;
    return ObjectRef::adopt(object);
}

ArrayRef Value::array() && {
    ASArray* const array = std::as_const(*this).array();
    cell_.tag = detail::Cell::Null;
    return ArrayRef::adopt(array);
}

Text Value::text() && {
    std::as_const(*this).text(); // checks
    Text text;
    text.cell_ = std::exchange(cell_, {});
    return text;
}

bool operator==(const Value& a, const Value& b) {
    if (a.kind() != b.kind()) return false;
    switch (a.kind()) {
    case Value::Kind::Null: return true;
    case Value::Kind::Bool: return a.cell_.truth == b.cell_.truth;
    case Value::Kind::Int32: return a.cell_.int32 == b.cell_.int32;
    case Value::Kind::Int64: return a.cell_.integer == b.cell_.integer;
    case Value::Kind::UInt32: return a.cell_.uint32 == b.cell_.uint32;
    case Value::Kind::Float: return a.cell_.single == b.cell_.single;
    case Value::Kind::Double: return a.cell_.real == b.cell_.real;
    case Value::Kind::Text: return a.cell_.view() == b.cell_.view();
    case Value::Kind::Object: return a.cell_.object == b.cell_.object;
    case Value::Kind::Array: return a.cell_.array == b.cell_.array;
    case Value::Kind::Other: break;
    }
    return a.cell_.box == b.cell_.box ||
           (a.cell_.box->type() == b.cell_.box->type() && a.cell_.box->equals(*b.cell_.box));
}

Value Value::copyDeep() const {
    if (isObject()) return cell_.object->copyDeep();
    if (isArray()) return cell_.array->copyDeep();
    return *this;
}

const char* Value::kindName() const { return nameOf(kind()); }

std::string Value::ToString() const {
    switch (kind()) {
    case Kind::Null: return "";
    case Kind::Bool: return cell_.truth ? "True" : "False";
    case Kind::Int32: return std::to_string(cell_.int32);
    case Kind::Int64: return std::to_string(cell_.integer);
    case Kind::UInt32: return std::to_string(cell_.uint32);
    case Kind::Float: return NumberText::general(cell_.single);
    case Kind::Double: return NumberText::general(cell_.real);
    case Kind::Text: return std::string(cell_.view());
    case Kind::Object: return cell_.object->ToString();
    case Kind::Array: return "QuenCore.ASArray";
    case Kind::Other: break;
    }
    return cell_.box->ToString();
}

} // namespace QuenCore
