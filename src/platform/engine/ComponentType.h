// One for each class of components: made by itself when the class is first used.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <type_traits>
#include <typeinfo>

namespace engine {

class Component;

class ComponentType {
public:
    enum Callback : std::uint32_t {
        Started = 1 << 0,
        FixedStep = 1 << 1,
        Frame = 1 << 2,
        LateFrame = 1 << 3,
        Pause = 1 << 4,
        Focus = 1 << 5,
        Quit = 1 << 6,
        Trigger = 1 << 7,
        BeforeRender = 1 << 8,
        AfterRender = 1 << 9,
        Picture = 1 << 10,
        WillDraw = 1 << 11,
    };

    template<class T>
    static const ComponentType& of();

    // Makes classes known by name, for templates; done once, when the program starts:
    //     ComponentType::add<HackSpin, ScrollOffset>();
    template<class... T>
    static void add() {
        (add(of<T>()), ...);
    }
    static void add(const ComponentType& type);
    static const ComponentType* find(std::string_view name); // none when unknown

    // A class's full name: without "ZOL." and "engine.", which the game and this layer leave out.
    static std::string nameOf(const std::type_info& id);

    const std::string name; // in full: "ClientCore.LoadManager"
    const std::type_info& id;
    // Of a class's callbacks among all: lowest first, equal ones by creation. Set by `static constexpr int kOrder`.
    const int order;

    bool has(Callback callback) const { return callbacks_ & callback; }

private:
    friend class SceneObject;
    friend class Life;

    using Make = Component* (*)();

    ComponentType(const std::type_info& id, Make make, std::uint32_t callbacks, int order);

    Component* make() const;
    Component* standIn() const; // for all that are gone

    const Make make_;
    const std::uint32_t callbacks_;
    mutable Component* standIn_ = nullptr;
};

namespace detail {

template<class T>
constexpr int orderOf() {
    if constexpr (requires { T::kOrder; }) return T::kOrder;
    return 0;
}

// Which callbacks a class has made its own; they must be public in it, as they are in Component.
template<class T, class Base>
constexpr std::uint32_t callbacksOf() {
    std::uint32_t callbacks = 0;
#define ENGINE_CALLBACK(function, flag)                                                                                \
    static_assert(                                                                                                     \
        requires { &T::function; }, #function " must be public");                                                      \
    if (!std::is_same_v<decltype(&T::function), decltype(&Base::function)>) callbacks |= flag
    ENGINE_CALLBACK(onStarted, ComponentType::Started);
    ENGINE_CALLBACK(onFixedStep, ComponentType::FixedStep);
    ENGINE_CALLBACK(onFrame, ComponentType::Frame);
    ENGINE_CALLBACK(onLateFrame, ComponentType::LateFrame);
    ENGINE_CALLBACK(onPause, ComponentType::Pause);
    ENGINE_CALLBACK(onFocus, ComponentType::Focus);
    ENGINE_CALLBACK(onQuit, ComponentType::Quit);
    ENGINE_CALLBACK(onTriggerEnter, ComponentType::Trigger);
    ENGINE_CALLBACK(onTriggerExit, ComponentType::Trigger);
    ENGINE_CALLBACK(onBeforeRender, ComponentType::BeforeRender);
    ENGINE_CALLBACK(onAfterRender, ComponentType::AfterRender);
    ENGINE_CALLBACK(onPicture, ComponentType::Picture);
    ENGINE_CALLBACK(onWillDraw, ComponentType::WillDraw);
#undef ENGINE_CALLBACK
    return callbacks;
}

} // namespace detail

template<class T>
const ComponentType& ComponentType::of() {
    static const ComponentType type(
        typeid(T), []() -> Component* { return new T; }, detail::callbacksOf<T, Component>(), detail::orderOf<T>());
    return type;
}

} // namespace engine
