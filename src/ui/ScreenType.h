// Screens by the names of their classes: the server's popups and the tutorials' steps open them so. Each screen says
// SCREEN_TYPE(HelpScreen) in its .cpp file and is known from then on. Its creation parameters come from data too when
// they are described and called Params, there or in a base class ("using Params = ..." for those with another name).
// Params that aren't described hold what only code knows, as the city or a villager: data can't open such a screen.
#pragma once

#include "core/Reflect.h"
#include "ui/BaseScreen.h"

namespace ZOL {

struct ScreenType {
    ScreenPtr (*make)();
    ScreenParamsPtr (*readParams)(const ASObject& data) = nullptr; // null: they can't come from data
    bool isForCode = false;                                        // nor can it do without them

    static const ScreenType* find(std::string_view className); // null when there is no such screen
    static bool add(const char* className, ScreenType type);

    template<class Screen>
    static ScreenType of() {
        ScreenType type{[]() -> ScreenPtr { return std::make_shared<Screen>(); }};
        if constexpr (requires { Screen::Params::record(); })
            type.readParams = [](const ASObject& data) -> ScreenParamsPtr {
                typename Screen::Params params;
                Json::reflectJson(data, params);
                return keepScreenParams(std::move(params));
            };
        else
            type.isForCode = requires { typename Screen::Params; };
        return type;
    }
};

} // namespace ZOL

#define SCREEN_TYPE(Class)                                                                                             \
    const char* Class::className() const { return #Class; }                                                            \
    [[maybe_unused]] static const bool is##Class##Known = ::ZOL::ScreenType::add(#Class, ::ZOL::ScreenType::of<Class>())
