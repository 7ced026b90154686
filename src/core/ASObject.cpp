#include "core/ASObject.h"

#include "core/Convert.h"
#include "core/Errors.h"
#include "core/Nesting.h"

#include <algorithm>
#include <cstring>
#include <new>

namespace QuenCore {

namespace {

const Value kNull{};

void checkKey(std::string_view key) {
    if (!key.data()) throw ArgumentError("null key");
}

std::size_t hashOf(const PooledKey* key) { return reinterpret_cast<std::uintptr_t>(key) >> 4; }

} // namespace

// --- places

ASObject::ASObject(std::uint32_t capacity) : slots_(firstSlots()), capacity_(capacity) {}

ASObject* ASObject::allocate(std::uint32_t capacity) {
    return new (::operator new(sizeof(ASObject) + capacity * sizeof(Slot))) ASObject(capacity);
}

ObjectRef ASObject::make(std::initializer_list<std::pair<std::string_view, Value>> entries) {
    ObjectRef object = ObjectRef::adopt(allocate(std::max<std::uint32_t>(1, entries.size())));
    for (const auto& [key, value] : entries) object->put(key, value);
    return object;
}

ASObject::~ASObject() {
    for (std::uint32_t i = 0; i < used_; i++) slots_[i].~Slot();
    if (slots_ != firstSlots()) ::operator delete(slots_);
}

void ASObject::destroy(ASObject* object) {
    detail::destroyNested(object, [](void* dead) {
        static_cast<ASObject*>(dead)->~ASObject();
        ::operator delete(dead);
    });
}

void ASObject::reserve(std::uint32_t capacity) {
    if (capacity <= capacity_) return;
    auto* slots = static_cast<Slot*>(::operator new(capacity * sizeof(Slot)));
    std::memcpy(static_cast<void*>(slots), slots_, used_ * sizeof(Slot)); // values don't mind being moved so
    if (slots_ != firstSlots()) ::operator delete(slots_);
    slots_ = slots;
    capacity_ = capacity;
}

void ASObject::fill(Slot* entries, std::uint32_t count) {
    constexpr std::uint32_t kFew = 16; // above that, comparing each with each takes longer than an index
    const auto isNew = [entries](std::uint32_t i) {
        for (std::uint32_t other = 0; other < i; other++)
            if (entries[other].key == entries[i].key) return false;
        return true;
    };
    std::uint32_t checked = 0;
    if (count <= kFew)
        while (checked < count && isNew(checked)) checked++;
    if (count == 0) return;
    if (checked == count) {
        std::memcpy(static_cast<void*>(slots_), entries, count * sizeof(Slot));
        used_ = count_ = count;
    } else {
        for (std::uint32_t i = 0; i < count; i++) put(entries[i].key, std::move(entries[i].value));
    }
}

std::uint32_t ASObject::placeOf(const PooledKey* key) const noexcept {
    if (!key) return kNone;
    return index_.find([&] { return hashOf(key); }, used_,
                       [&](std::uint32_t place) { return slots_[place].key == key; });
}

void ASObject::append(const PooledKey* key, Value value) {
    std::uint32_t place = freed_;
    if (place != kNone) {
        freed_ = slots_[place].value.as<std::uint32_t>();
        slots_[place].value = std::move(value);
    } else {
        if (used_ == capacity_) reserve(std::max<std::uint32_t>(4, 2 * capacity_));
        place = used_++;
        new (&slots_[place].value) Value(std::move(value));
    }
    slots_[place].key = key;
    changes_++;
    count_++;
    index_.add([&] { return hashOf(key); }, place, count_,
               [this](const auto& add) {
                   for (std::uint32_t i = nextPlace(0); i < used_; i = nextPlace(i + 1)) add(hashOf(slots_[i].key), i);
               });
}

// --- one key

const Value* ASObject::find(const PooledKey* key) const noexcept {
    const std::uint32_t place = placeOf(key);
    return place == kNone ? nullptr : &slots_[place].value;
}

const Value* ASObject::find(std::string_view key) const noexcept {
    return key.data() && count_ > 0 ? find(PooledKey::find(key)) : nullptr;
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
    put(PooledKey::of(key), std::move(value));
}

void ASObject::put(const PooledKey* key, Value value) {
    const std::uint32_t place = placeOf(key);
    if (place == kNone) return append(key, std::move(value));
    changes_++;
    std::swap(slots_[place].value, value); // the old value goes last: it may own this object
}

void ASObject::add(std::string_view key, Value value) {
    if (hasOwnProperty(key)) throw ArgumentError("key is there already: " + std::string(key));
    append(PooledKey::of(key), std::move(value));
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
    std::vector<Value> old; // goes last, as in put
    old.reserve(used_);
    for (std::uint32_t i = 0; i < used_; i++) old.push_back(std::move(slots_[i].value));
    changes_++;
    used_ = count_ = 0;
    freed_ = kNone;
    index_ = {};
}

// --- typed reads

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

// --- the whole object

template<class Copy>
ObjectRef ASObject::cloned(const Copy& copy) const {
    ObjectRef clone = ObjectRef::adopt(allocate(std::max<std::uint32_t>(1, count_)));
    each([&](const PooledKey* key, const Value& value) { clone->append(key, copy(value)); });
    return clone;
}

ObjectRef ASObject::shallowClone() const {
    return cloned([](const Value& value) { return value; });
}

ObjectRef ASObject::copyDeep() const {
    const Nesting level;
    return cloned([](const Value& value) { return value.copyDeep(); });
}

std::string ASObject::ToString() const {
    const Nesting level;
    std::string text = "(QuenCore.ASObject) : ";
    for (const auto& [key, value] : *this) text.append(key).append(" : ").append(value.ToString()).append(", ");
    return text;
}

std::vector<std::string_view> ASObject::keys() const {
    std::vector<std::string_view> keys;
    keys.reserve(count_);
    for (const auto& [key, value] : *this) keys.push_back(key);
    return keys;
}

} // namespace QuenCore
