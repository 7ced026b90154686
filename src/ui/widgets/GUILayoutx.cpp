#include "ui/widgets/GUILayoutx.h"

namespace ZOL::GUILayoutx {

using Event = GuiPass::Event;

GuiStyle SelectedText(const GuiPass& pass) {
    GuiStyle style = pass.style("label");
    style.contentOffset = {0, -7};
    style.anchor = GuiStyle::Anchor::MiddleLeft;
    style.fixedHeight = pass.style("button").fixedHeight;
    style.bold = style.italic = true;
    return style;
}

int SelectionList(GuiPass& pass, int selected, std::span<const GuiContent> list,
                  const DoubleClickCallback& onDoubleClick, const GuiStyle* elementStyle) {
    const GuiStyle& style = elementStyle ? *elementStyle : pass.style("List Item");
    int index = 0;
    for (const GuiContent& content : list) {
        const engine::Rect place = pass.reserve(content, style);
        const bool hover = place.contains(pass.pointer), pressed = hover && pass.event == Event::PointerDown;
        if (pressed && pass.clickCount == 1) {
            selected = index;
            pass.use();
        } else if (pressed && pass.clickCount == 2 && onDoubleClick) {
            onDoubleClick(index);
            pass.use();
        } else if (pass.event == Event::Repaint) {
            const bool on = index == selected;
            pass.draw(place, content, on ? SelectedText(pass) : style, hover, on);
        }
        index++;
    }
    return selected;
}

int SelectionList(GuiPass& pass, int selected, std::span<const std::string> list,
                  const DoubleClickCallback& onDoubleClick, const GuiStyle* elementStyle) {
    const GuiStyle& style = elementStyle ? *elementStyle : pass.style("List Item");
    int index = 0;
    for (const std::string& text : list) {
        const engine::Rect place = pass.reserve({text}, style);
        const bool hover = place.contains(pass.pointer);
        if (hover && pass.event == Event::PointerDown) {
            selected = index;
            pass.use();
        } else if (hover && pass.event == Event::PointerUp && pass.clickCount == 2) {
            if (onDoubleClick) onDoubleClick(index);
        } else if (pass.event == Event::Repaint) {
            pass.draw(place, {text}, style, hover, index == selected);
        }
        index++;
    }
    return selected;
}

} // namespace ZOL::GUILayoutx
