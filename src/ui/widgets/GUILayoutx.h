// A selection list for the windows of developer tools, which are drawn anew for every event:
//     selected = GUILayoutx::SelectionList(pass, selected, names);
#pragma once

#include "platform/engine/Maths.h"

#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>

namespace engine {
class Texture;
}

namespace ZOL {

struct GuiStyle {
    engine::Vector2 contentOffset = {};
    float fixedHeight = 0; // 0: as high as the content
    enum class Anchor { UpperLeft, MiddleLeft, MiddleCenter } anchor = Anchor::UpperLeft;
    bool bold = false, italic = false;
};

struct GuiContent {
    std::string text;
    std::shared_ptr<engine::Texture> image = nullptr;
};

// One pass over a window, for one event. The tools' drawing layer implements it.
class GuiPass {
public:
    enum class Event { PointerDown, PointerUp, Repaint, Other };
    virtual ~GuiPass() = default;

    // Of the skin: "label", "button", "List Item".
    virtual const GuiStyle& style(std::string_view name) const = 0;
    // The next place in the automatic layout.
    virtual engine::Rect reserve(const GuiContent& content, const GuiStyle& style) = 0;
    virtual void draw(const engine::Rect& place, const GuiContent& content, const GuiStyle& style, bool hover,
                      bool on) = 0;

    void use() { event = Event::Other; } // nobody else gets it

    Event event = Event::Other;
    engine::Vector2 pointer;
    int clickCount = 0;
};

namespace GUILayoutx {

using DoubleClickCallback = std::function<void(int index)>;

// Of the selected row in lists of contents: the label's, bold and italic, as high as a button.
GuiStyle SelectedText(const GuiPass& pass);

// Give the selected index after this event. Without a style the rows are "List Item"s.
// The second press of a double click is reported in lists of contents; it doesn't select.
int SelectionList(GuiPass& pass, int selected, std::span<const GuiContent> list,
                  const DoubleClickCallback& onDoubleClick = {}, const GuiStyle* elementStyle = nullptr);
// In lists of texts each press selects, and the release of the second one is reported.
int SelectionList(GuiPass& pass, int selected, std::span<const std::string> list,
                  const DoubleClickCallback& onDoubleClick = {}, const GuiStyle* elementStyle = nullptr);

} // namespace GUILayoutx
} // namespace ZOL
