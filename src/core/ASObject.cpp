#include "core/ASObject.h"

#include "core/ASArray.h"
#include "core/Convert.h"
#include "core/Errors.h"
#include "core/KeyPool.h"

namespace QuenCore {

namespace {

const Value kNull;

void checkKey(std::string_view key) {
    if (!key.data()) throw ArgumentError("null key");
}

} // namespace

ObjectRef ASObject::make(std::initializer_list<std::pair<std::string_view, Value>> entries) {
    ObjectRef object = ObjectRef::adopt(new ASObject);
    for (const auto& [key, value] : entries) object->put(key, value);
    return object;
}

void ASObject::destroy(ASObject* object) { delete object; }

std::uint32_t ASObject::placeOf(const PooledKey* key) const noexcept {
    if (!key) return kNone;
    for (std::uint32_t i = 0; i < slots_.size(); i++)
        if (slots_[i].key == key) return i;
    return kNone;
}

const Value* ASObject::find(std::string_view key) const noexcept {
    if (!key.data()) return nullptr;
    const std::uint32_t place = placeOf(PooledKey::find(key));
    return place == kNone ? nullptr : &slots_[place].value;
}

const Value* ASObject::findChecked(std::string_view key) const {
    checkKey(key);
    return find(key);
}

const Value& ASObject::get(std::string_view key) const noexcept {
    const Value* value = find(key);
    return value ? *value : kNull;
}

bool ASObject::hasOwnProperty(std::string_view key) const { return findChecked(key) != nullptr; }

void ASObject::put(std::string_view key, Value value) {
    checkKey(key);
    const PooledKey* pooled = PooledKey::of(key);
    const std::uint32_t place = placeOf(pooled);
    if (place == kNone) return append(pooled, std::move(value));
    changes_++;
    std::swap(slots_[place].value, value); // the old value goes last: it may own what is in use here
}

void ASObject::add(std::string_view key, Value value) {
    if (hasOwnProperty(key)) throw ArgumentError("key is there already: " + std::string(key));
    append(PooledKey::of(key), std::move(value));
}

void ASObject::append(const PooledKey* key, Value value) {
    changes_++;
    count_++;
    if (freed_ == kNone) {
        slots_.push_back({key, std::move(value)});
        return;
    }
    Slot& slot = slots_[freed_];
    freed_ = slot.value.as<std::uint32_t>();
    slot = {key, std::move(value)};
}

bool ASObject::delete_(std::string_view key) {
    checkKey(key);
    const std::uint32_t place = placeOf(PooledKey::find(key));
    if (place == kNone) return false;
    changes_++;
    count_--;
    const Value old = std::exchange(slots_[place].value, Value(freed_));
    slots_[place].key = nullptr;
    freed_ = place;
    return true;
}

void ASObject::clear() {
    changes_++;
    count_ = 0;
    freed_ = kNone;
    const std::vector<Slot> old = std::exchange(slots_, {});
}

std::int32_t ASObject::getInteger(std::string_view key, std::int32_t defVal) const {
    const Value* value = findChecked(key);
    return value ? Convert::toInt32(*value) : defVal;
}

std::int64_t ASObject::getLong(std::string_view key, std::int64_t defVal) const {
    const Value* value = findChecked(key);
    return value ? Convert::toInt64(*value) : defVal;
}

float ASObject::getFloat(std::string_view key, float defVal) const {
    const Value* value = findChecked(key);
    return value ? Convert::toFloat(*value) : defVal;
}

double ASObject::getDouble(std::string_view key, float defVal) const {
    const Value* value = findChecked(key);
    return value ? Convert::toDouble(*value) : defVal;
}

ObjectRef ASObject::shallowClone() const {
    ObjectRef clone = make();
    for (const Slot& slot : slots_)
        if (slot.key) clone->append(slot.key, slot.value);
    return clone;
}

ObjectRef ASObject::copyDeep() const {
    ObjectRef copy = make();
    for (const Slot& slot : slots_) {
        if (!slot.key) continue;
        if (slot.value.isObject())
            copy->append(slot.key, slot.value.object()->copyDeep());
        else if (slot.value.isArray())
            copy->append(slot.key, slot.value.array()->copyDeep());
        else
            copy->append(slot.key, slot.value);
    }
    return copy;
}

std::string ASObject::ToString() const {
    std::string text = "(QuenCore.ASObject) : ";
    for (const auto& [key, value] : *this) text.append(key).append(" : ").append(value.ToString()).append(", ");
    return text;
}

std::vector<std::string_view> ASObject::keys() const {
    std::vector<std::string_view> keys;
    keys.reserve(count_);
    for (const Slot& slot : slots_)
        if (slot.key) keys.push_back(slot.key->view());
    return keys;
}

ASObject::Iterator ASObject::begin() const {
    Iterator first(*this, 0);
    first.skipFree();
    return first;
}

ASObject::Iterator ASObject::end() const { return {*this, slots_.size()}; }

ASObject::Entry ASObject::Iterator::operator*() const {
    const Slot& slot = object_->slots_[at_];
    return {slot.key->view(), slot.value};
}

ASObject::Iterator& ASObject::Iterator::operator++() {
    if (object_->changes_ != changes_) throw InvalidOperationError("object changed while it is walked");
    at_++;
    skipFree();
    return *this;
}

void ASObject::Iterator::skipFree() {
    while (at_ < object_->slots_.size() && !object_->slots_[at_].key) at_++;
}

} // namespace QuenCore
