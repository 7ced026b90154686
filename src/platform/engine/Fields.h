// Which fields of a component templates set and copies take over. A class lists them once, in its .cpp:
//     void HackSpin::visitFields(Fields& fields) { fields("spinAmount", spinAmount); }
// What a field may be, and how templates write it:
//     truth, number, text               as it is
//     enumeration (core/EnumTable.h)    its name or number
//     vector, quaternion, colour        a list of numbers
//     LayerMask                         a list of layer names, or the bits as a number
//     Curve                             a list of [time, value, slope in, slope out]
//     Ref                               {"object": path from the template's root}, with "type" for one of its
//                                       components; {"asset": name}, with "clip" or "mesh" for one inside a template
//     std::vector, std::array           a list
//     record with a visitFields         an object of its fields
#pragma once

#include "platform/engine/Curve.h"
#include "platform/engine/Layers.h"
#include "platform/engine/Maths.h"
#include "platform/engine/SceneObject.h"

#include "core/ASArray.h"
#include "core/ASObject.h"
#include "core/EnumTable.h"
#include "core/FunctionRef.h"

#include <any>
#include <array>
#include <string>
#include <type_traits>
#include <vector>

namespace engine {

class Fields {
public:
    template<class T>
    void operator()(const char* name, T& field) {
        if (job_ == Job::Follow) return follow(field);
        (*this)(
            name, [&]() -> const T& { return field; }, [&](T value) { field = std::move(value); });
    }
    // For what is more than a member: fields("mesh", [&] { return mesh(); }, [&](Ref<Mesh> mesh) { setMesh(mesh); });
    template<class Get, class Set>
    void operator()(const char* name, Get get, Set set);

    // What no template sets, but copies take over.
    template<class T>
    void copied(T& field) {
        if (job_ == Job::Follow) return follow(field);
        copied([&]() -> const T& { return field; }, [&](T value) { field = std::move(value); });
    }
    template<class Get, class Set>
    void copied(Get get, Set set);

    // Finds what a template's reference means; an Error when there is no such thing.
    using Resolve = QuenCore::FunctionRef<Referable*(const QuenCore::ASObject& reference)>;
    // Sets what the settings name. Unknown fields and what doesn't fit are logged and passed over. `owner` is how the
    // log speaks of the component; `known` are keys that aren't fields.
    static void read(Component& component, const QuenCore::ASObject& settings, Resolve resolve);

    // Gives the copy of what lies in the copied tree, anything else as it is.
    using CopyOf = QuenCore::FunctionRef<Referable*(Referable*)>;
    static void copy(Component& from, Component& to, CopyOf copyOf);

    static Curve curveOf(const QuenCore::Value& keys);

private:
    enum class Job { Save, Restore, Follow, Read };

    explicit Fields(Job job) : job_(job) {}

    // --- Copying
    template<class T>
    void follow(T& value);

    // --- Reading
    const QuenCore::Value* take(const char* name);
    void attempt(const char* name, QuenCore::FunctionRef<void()> read);
    void complainOfRest() const;
    static const QuenCore::ASArray& listOf(const QuenCore::Value& value, int atLeast, int atMost);

    void convert(const QuenCore::Value& from, bool& to);
    void convert(const QuenCore::Value& from, int& to);
    void convert(const QuenCore::Value& from, float& to);
    void convert(const QuenCore::Value& from, std::string& to);
    void convert(const QuenCore::Value& from, Vector2& to);
    void convert(const QuenCore::Value& from, Vector3& to);
    void convert(const QuenCore::Value& from, Vector4& to);
    void convert(const QuenCore::Value& from, Quaternion& to);
    void convert(const QuenCore::Value& from, Color& to);
    void convert(const QuenCore::Value& from, Curve& to) { to = curveOf(from); }
    void convert(const QuenCore::Value& from, LayerMask& to);
    Referable* refer(const QuenCore::Value& from);
    [[noreturn]] static void refuseTarget(const std::type_info& wanted);
    static std::int64_t enumValue(const QuenCore::Value& from, const QuenCore::EnumTable& names);

    template<class T>
    requires std::is_enum_v<T>
    void convert(const QuenCore::Value& from, T& to) { to = static_cast<T>(enumValue(from, enumOf(T{}))); }
    template<class T>
    void convert(const QuenCore::Value& from, Ref<T>& to);
    template<class T>
    void convert(const QuenCore::Value& from, std::vector<T>& to);
    template<class T, size_t count>
    void convert(const QuenCore::Value& from, std::array<T, count>& to);
    template<class T>
    requires requires(T& record, Fields& fields) { record.visitFields(fields); }
    void convert(const QuenCore::Value& from, T& to);

    Job job_;

    std::vector<std::any> saved_;
    size_t next_ = 0;
    CopyOf copyOf_;

    const QuenCore::ASObject* settings_ = nullptr;
    std::string place_; // for the log: "Door: HackSpin"
    std::vector<std::string_view> taken_;
    Resolve resolve_;
};

template<class Get, class Set>
void Fields::copied(Get get, Set set) {
    using T = std::decay_t<std::invoke_result_t<Get>>;
    if (job_ == Job::Save) {
        saved_.emplace_back(std::in_place_type<T>, get());
    } else if (job_ == Job::Restore) {
        T value = std::any_cast<T>(std::move(saved_[next_++]));
        follow(value);
        set(std::move(value));
    }
}

template<class Get, class Set>
void Fields::operator()(const char* name, Get get, Set set) {
    using T = std::decay_t<std::invoke_result_t<Get>>;
    if (job_ != Job::Read) {
        copied(get, set);
    } else if (const QuenCore::Value* given = take(name)) {
        attempt(name, [&] {
            T value = get();
            convert(*given, value);
            set(std::move(value));
        });
    }
}

template<class T>
void Fields::follow(T& value) {
    if constexpr (requires { typename T::Target; }) {
        if (value) value = dynamic_cast<typename T::Target*>(copyOf_(value.get()));
    } else if constexpr (requires { value.visitFields(*this); }) {
        const Job before = std::exchange(job_, Job::Follow);
        value.visitFields(*this);
        job_ = before;
    } else if constexpr (
        requires { value.begin()->visitFields(*this); } ||
        requires { typename std::decay_t<decltype(*value.begin())>::Target; }) {
        for (auto& element : value) follow(element);
    }
}

template<class T>
void Fields::convert(const QuenCore::Value& from, Ref<T>& to) {
    Referable* target = refer(from);
    T* fitting = dynamic_cast<T*>(target);
    if constexpr (std::is_base_of_v<Component, T>) { // an object stands for its component
        if (auto* object = dynamic_cast<SceneObject*>(target)) fitting = object->get<T>();
    }
    if (target && !fitting) refuseTarget(typeid(T));
    to = fitting;
}

template<class T>
void Fields::convert(const QuenCore::Value& from, std::vector<T>& to) {
    to.clear();
    for (const QuenCore::Value& element : listOf(from, 0, 1 << 20)) convert(element, to.emplace_back());
}

template<class T, size_t count>
void Fields::convert(const QuenCore::Value& from, std::array<T, count>& to) {
    const QuenCore::ASArray& list = listOf(from, count, count);
    for (size_t i = 0; i < count; i++) convert(list.get(int(i)), to[i]);
}

template<class T>
requires requires(T& record, Fields& fields) { record.visitFields(fields); }
void Fields::convert(const QuenCore::Value& from, T& to) {
    Fields inner(Job::Read);
    inner.settings_ = from.object();
    inner.place_ = place_;
    inner.resolve_ = resolve_;
    to.visitFields(inner);
    inner.complainOfRest();
}

} // namespace engine
