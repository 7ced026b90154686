#include "platform/panels/Panels.h"

#include "platform/engine/App.h"
#include "platform/engine/Clock.h"
#include "platform/engine/Files.h"
#include "platform/engine/Guard.h"
#include "platform/engine/drawing/Display.h"
#include "platform/gestures/InputTaker.h"
#include "platform/gestures/ScreenKeyboard.h"
#include "platform/panels/PanelPainter.h"

#include <SDL.h>
#include <imgui_internal.h>

#include <algorithm>
#include <array>
#include <map>
#include <optional>
#include <utility>
#include <vector>

namespace panels {

using gestures::Point, gestures::Touch;

namespace {

// What a developer's computer has; elsewhere the library brings letters of its own.
constexpr const char* kLetters = "/usr/share/fonts/opentype/inter/Inter-SemiBold.otf";
constexpr float kLetterSize = 30;

// Latin, Greek, Cyrillic, and signs of texts.
constexpr ImWchar kAlphabets[] = {0x20, 0x24F, 0x370, 0x52F, 0x2010, 0x2044, 0x20AC, 0x20AC, 0x2190, 0x2193, 0};

constexpr std::array<std::pair<ImGuiKey, SDL_Scancode>, 17> kKeys = {{
    {ImGuiKey_Tab, SDL_SCANCODE_TAB},
    {ImGuiKey_LeftArrow, SDL_SCANCODE_LEFT},
    {ImGuiKey_Home, SDL_SCANCODE_HOME},
    {ImGuiKey_RightArrow, SDL_SCANCODE_RIGHT},
    {ImGuiKey_End, SDL_SCANCODE_END},
    {ImGuiKey_UpArrow, SDL_SCANCODE_UP},
    {ImGuiKey_Delete, SDL_SCANCODE_DELETE},
    {ImGuiKey_DownArrow, SDL_SCANCODE_DOWN},
    {ImGuiKey_Enter, SDL_SCANCODE_RETURN},
    {ImGuiKey_Backspace, SDL_SCANCODE_BACKSPACE},
    {ImGuiKey_Escape, SDL_SCANCODE_ESCAPE},
    {ImGuiKey_A, SDL_SCANCODE_A},
    {ImGuiKey_C, SDL_SCANCODE_C},
    {ImGuiKey_V, SDL_SCANCODE_V},
    {ImGuiKey_X, SDL_SCANCODE_X},
    {ImGuiKey_Y, SDL_SCANCODE_Y},
    {ImGuiKey_Z, SDL_SCANCODE_Z},
}};

// Before version 1.89 the library read its keys from tables.
#if IMGUI_VERSION_NUM < 18900
void nameKeys() {
    for (const auto& [key, code] : kKeys) ImGui::GetIO().KeyMap[key] = key;
}
void tell(ImGuiKey key, bool isDown) { ImGui::GetIO().KeysDown[key] = isDown; }
void tellHeldKeys(int held) {
    ImGuiIO& io = ImGui::GetIO();
    io.KeyCtrl = held & KMOD_CTRL;
    io.KeyShift = held & KMOD_SHIFT;
    io.KeyAlt = held & KMOD_ALT;
}
#else
void nameKeys() {}
void tell(ImGuiKey key, bool isDown) { ImGui::GetIO().AddKeyEvent(key, isDown); }
void tellHeldKeys(int held) {
    tell(ImGuiMod_Ctrl, held & KMOD_CTRL);
    tell(ImGuiMod_Shift, held & KMOD_SHIFT);
    tell(ImGuiMod_Alt, held & KMOD_ALT);
}
#endif

// The game's colours: steel, and light where something is chosen or touched.
void color(ImGuiStyle& style) {
    constexpr std::pair<ImGuiCol, unsigned> kTones[] = {
        {ImGuiCol_Text, 0xF6EDDBFF},
        {ImGuiCol_TextDisabled, 0x87959BFF},
        {ImGuiCol_WindowBg, 0x25333CF2},
        {ImGuiCol_PopupBg, 0x1D282EFA},
        {ImGuiCol_Border, 0x0D1317FF},
        {ImGuiCol_FrameBg, 0x10181DFF},
        {ImGuiCol_FrameBgHovered, 0x18232AFF},
        {ImGuiCol_FrameBgActive, 0x3C3029FF},
        {ImGuiCol_TitleBg, 0x364751FF},
        {ImGuiCol_TitleBgActive, 0x465963FF},
        {ImGuiCol_TitleBgCollapsed, 0x364751FF},
        {ImGuiCol_ScrollbarBg, 0x10181D99},
        {ImGuiCol_ScrollbarGrab, 0x5B707BFF},
        {ImGuiCol_ScrollbarGrabHovered, 0x7D9099FF},
        {ImGuiCol_ScrollbarGrabActive, 0xF59B33FF},
        {ImGuiCol_CheckMark, 0xFFC765FF},
        {ImGuiCol_SliderGrab, 0xE07C1CFF},
        {ImGuiCol_SliderGrabActive, 0xFFC765FF},
        {ImGuiCol_Button, 0x465963FF},
        {ImGuiCol_ButtonHovered, 0x5B707BFF},
        {ImGuiCol_ButtonActive, 0xE07C1CFF},
        {ImGuiCol_Header, 0x8A5A2EFF},
        {ImGuiCol_HeaderHovered, 0x465963FF},
        {ImGuiCol_HeaderActive, 0xE07C1CFF},
        {ImGuiCol_Separator, 0x0D1317FF},
        {ImGuiCol_Tab, 0x364751FF},
        {ImGuiCol_TabHovered, 0x5B707BFF},
        {ImGuiCol_TabActive, 0x8A5A2EFF},
        {ImGuiCol_ModalWindowDimBg, 0x0D131799},
        {ImGuiCol_TextSelectedBg, 0xE07C1C99},
        {ImGuiCol_ResizeGrip, 0x5B707BFF},
    };
    for (const auto& [part, tone] : kTones)
        style.Colors[part] = ImColor(int(tone >> 24), int(tone >> 16 & 255), int(tone >> 8 & 255), int(tone & 255));
}

// Fingers need room.
ImGuiStyle styleFor(float scale) {
    ImGuiStyle style;
    color(style);
    style.WindowRounding = style.PopupRounding = 14;
    style.FrameRounding = style.GrabRounding = style.TabRounding = style.ScrollbarRounding = 8;
    style.WindowBorderSize = style.PopupBorderSize = 4;
    style.WindowPadding = {20, 18};
    style.FramePadding = {16, 14};
    style.ItemSpacing = {12, 12};
    style.ItemInnerSpacing = {12, 8};
    style.IndentSpacing = 32;
    style.ScrollbarSize = 40;
    style.GrabMinSize = 44;
    style.ScaleAllSizes(scale);
    return style;
}

class Windows final : public gestures::InputTaker {
public:
    Windows() {
        ImGui::CreateContext();
        ImGuiIO& io = ImGui::GetIO();
        io.IniFilename = nullptr;
        io.ConfigWindowsMoveFromTitleBarOnly = true; // drags inside scroll
        nameKeys();
        io.GetClipboardTextFn = [](void*) {
            static std::string text;
            return (text = gestures::Input::clipboard()).c_str();
        };
        io.SetClipboardTextFn = [](void*, const char* text) { gestures::Input::setClipboard(text); };
        first = this;
        engine::App::add(engine::App::Step::Tools, [this] { frame(); });
    }

    Panel add(std::function<void()> draw) {
        auto panel = std::make_shared<const std::function<void()>>(std::move(draw));
        panels_.push_back(panel);
        return panel;
    }

    float scale() const {
        const Point size = gestures::Input::screenSize();
        return std::min(size.x / 1080, size.y / 1920);
    }

    bool takes(const Touch& touch) override {
        if (touch.phase == Touch::Phase::Down && !finger_) {
            if (isOnWindow(touch.point)) {
                finger_ = touch.finger;
                wentDown_ = true;
            } else {
                isGameTouched_ = true;
            }
        }
        if (finger_ != touch.finger) return false;
        at_ = touch.point;
        if (touch.phase == Touch::Phase::Up || touch.phase == Touch::Phase::Cancel) finger_.reset();
        return true;
    }

    bool takes(const SDL_Event& event) override {
        if (panels_.empty()) return false;
        ImGuiIO& io = ImGui::GetIO();
        switch (event.type) {
        case SDL_MOUSEWHEEL: io.MouseWheel += float(event.wheel.y); return isOnWindow(pointer());
        case SDL_TEXTINPUT:
            if (io.WantTextInput) io.AddInputCharactersUTF8(event.text.text);
            return io.WantTextInput;
        case SDL_KEYDOWN:
        case SDL_KEYUP: return takesKey(event.key);
        default: return false;
        }
    }

    // ---- the game's picture
    void shrinkGame(float width) { nextPart_ = std::clamp(width / gestures::Input::screenSize().x, 0.01f, 1.0f); }
    Point inGame(Point at) const override {
        const float height = gestures::Input::screenSize().y;
        return {at.x / gamePart_, height - (height - at.y) / gamePart_};
    }
    ImVec2 onScreen(ImVec2 at) const { return {at.x * gamePart_, at.y * gamePart_}; }

    // ---- for scripts
    void nameLast(const std::string& name) {
        const ImGuiWindow* window = ImGui::GetCurrentWindow();
        ImRect seen(ImGui::GetItemRectMin(), ImGui::GetItemRectMax());
        seen.ClipWith(window->ClipRect);
        if (seen.GetWidth() > 1 && seen.GetHeight() > 1) places_[name] = seen.GetCenter();
    }
    std::optional<ImVec2> find(const std::string& name) const {
        const auto place = places_.find(name);
        return place == places_.end() ? std::nullopt : std::optional(place->second);
    }
    bool shows(std::string_view words) const {
        return std::ranges::any_of(places_,
                                   [words](const auto& place) { return place.first.find(words) != std::string::npos; });
    }

private:
    // Those that were drawn last.
    bool isOnWindow(Point at) const {
        if (panels_.empty()) return false;
        const ImVec2 place{at.x, gestures::Input::screenSize().y - at.y};
        for (const ImGuiWindow* window : ImGui::GetCurrentContext()->Windows) {
            if (window->Active && !window->Hidden && !(window->Flags & ImGuiWindowFlags_NoMouseInputs) &&
                window->Rect().Contains(place))
                return true;
        }
        return false;
    }

    Point pointer() const {
        const float height = gestures::Input::screenSize().y;
        const Point game = gestures::Input::pointer();
        const ImVec2 at = onScreen({game.x, height - game.y});
        return {at.x, height - at.y};
    }

    // A key that went down in a window also goes up there.
    bool takesKey(const SDL_KeyboardEvent& key) {
        const SDL_Keycode symbol = key.keysym.sym == SDLK_AC_BACK ? SDLK_ESCAPE : key.keysym.sym;
        const SDL_Scancode code = SDL_GetScancodeFromKey(symbol);
        const bool wasDown = isDown_[code], isDown = key.type == SDL_KEYDOWN;
        if (isDown && !ImGui::GetIO().WantCaptureKeyboard) return false;
        if (isDown)
            fresh_.push_back(code);
        else if (std::ranges::count(fresh_, code))
            return released_.push_back(code), true; // no frame has seen it yet
        setKey(code, isDown);
        tellHeldKeys(key.keysym.mod);
        return isDown || wasDown;
    }

    void setKey(SDL_Scancode code, bool isDown) {
        isDown_[code] = isDown;
        const auto key = std::ranges::find(kKeys, code, &std::pair<ImGuiKey, SDL_Scancode>::second);
        if (key != kKeys.end()) tell(key->first, isDown);
    }

    void frame() {
        std::erase_if(panels_, [](const auto& panel) { return panel.expired(); });
        places_.clear();
        gamePart_ = std::exchange(nextPart_, 1.0f);
        if (panels_.empty() || !engine::Display::isOpen()) return;
        fitLetters();
        takeInput();
        ImGui::NewFrame();
        if (std::exchange(isGameTouched_, false)) ImGui::SetWindowFocus(nullptr);
        for (const auto& waiting : std::vector(panels_)) {
            if (const Panel panel = waiting.lock()) engine::guarded(*panel);
        }
        scrollByFinger();
        if (gamePart_ < 1) painter_.addGame(gamePart_);
        ImGui::Render();
        if (!std::exchange(isDrawingAsked_, true)) engine::App::atEndOfFrame([this] { draw(); });
        fresh_.clear();
        for (const SDL_Scancode code : std::exchange(released_, {})) setKey(code, false);
        showKeyboard(ImGui::GetIO().WantTextInput || gestures::ScreenKeyboard::isVisible());
    }

    // Only where the game has drawn its picture anew.
    void draw() {
        isDrawingAsked_ = false;
        if (!panels_.empty()) painter_.draw(*ImGui::GetDrawData());
    }

    void fitLetters() {
        if (scale_ == scale()) return;
        scale_ = scale();
        ImGui::GetStyle() = styleFor(scale_);
        ImFontAtlas& letters = *ImGui::GetIO().Fonts;
        letters.Clear();
        ImFontConfig config;
        config.SizePixels = kLetterSize * scale_;
        if (engine::Files::exists(kLetters))
            letters.AddFontFromFileTTF(kLetters, config.SizePixels, nullptr, kAlphabets);
        else
            letters.AddFontDefault(&config);
        painter_.takeLetters(letters);
    }

    // A finger comes out of nowhere, but some widgets take a press only where the pointer was before. So they learn of
    // its place in one frame and of the press in the next, even when the tap is over by then.
    void takeInput() {
        ImGuiIO& io = ImGui::GetIO();
        const Point size = gestures::Input::screenSize();
        const bool wasDown = io.MouseDown[0];
        io.DisplaySize = {size.x, size.y};
        io.DeltaTime = std::max(engine::Clock::unscaledFrameTime(), 0.001f);
        const bool comes = wentDown_ && !hovers_;
        if (comes && wasDown) { // the former tap ends first, where it was
            io.MouseDown[0] = false;
            return;
        }
        io.MouseDown[0] = !comes && (finger_.has_value() || wentDown_);
        hovers_ = comes;
        if (!comes) wentDown_ = false;
        const bool touches = comes || io.MouseDown[0] || wasDown;
        const Point at = touches ? at_ : pointer();
        const bool isOver = touches || !gestures::Input::isTouchDevice();
        io.MousePos = isOver ? ImVec2{at.x, size.y - at.y} : ImVec2{-FLT_MAX, -FLT_MAX};
    }

    // Where a drag meets nothing that wants it.
    void scrollByFinger() {
        const ImGuiContext& context = *ImGui::GetCurrentContext();
        ImGuiWindow* window = context.HoveredWindow;
        if (!window || context.ActiveId != 0 || !context.IO.MouseDown[0]) return;
        while (window->ParentWindow && window->ScrollMax.y == 0 && window->Flags & ImGuiWindowFlags_ChildWindow)
            window = window->ParentWindow;
        if (context.IO.MouseDelta.y != 0) ImGui::SetScrollY(window, window->Scroll.y - context.IO.MouseDelta.y);
    }

    // Fields of the game switch it as well.
    static void showKeyboard(bool show) {
        if (bool(SDL_IsTextInputActive()) != show) show ? SDL_StartTextInput() : SDL_StopTextInput();
    }

    std::vector<std::weak_ptr<const std::function<void()>>> panels_;
    PanelPainter painter_;
    float scale_ = 0;
    std::optional<int> finger_; // that touches a window
    bool wentDown_ = false, hovers_ = false, isGameTouched_ = false, isDrawingAsked_ = false;
    float gamePart_ = 1, nextPart_ = 1;    // of the screen's width and height
    std::map<std::string, ImVec2> places_; // of named widgets
    Point at_;
    std::array<bool, SDL_NUM_SCANCODES> isDown_{};
    std::vector<SDL_Scancode> fresh_, released_; // keys since the last frame
};

// Never taken down: windows may outlive whatever ends before the program does.
Windows& windows() {
    static Windows& windows = *new Windows;
    return windows;
}

} // namespace

Panel show(std::function<void()> draw) { return windows().add(std::move(draw)); }

float units(float count) { return count * windows().scale(); }

void shrinkGame(float width) { windows().shrinkGame(width); }

void wantText() {
    ImGuiContext& context = *ImGui::GetCurrentContext();
    context.WantTextInputNextFrame = 1;
    context.WantCaptureKeyboardNextFrame = 1;
}
bool isTyping() { return ImGui::GetCurrentContext() && ImGui::GetIO().WantTextInput; }

void nameLast(const std::string& name) { windows().nameLast(name); }
std::optional<ImVec2> find(const std::string& name) { return windows().find(name); }
bool shows(std::string_view words) { return windows().shows(words); }
ImVec2 onScreen(ImVec2 inGame) { return windows().onScreen(inGame); }

} // namespace panels
