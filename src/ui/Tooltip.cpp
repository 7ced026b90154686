/*
 * Keeps one bubble attached to a parent screen and moves it to the target of the moment. setTarget
 * lets go of the former target, listens to the new one, places the bubble and pushes it back onto
 * the screen; mouseLeave or mouseUp on the target closes it. The placement flags are read only
 * there, so they must be set before the call.
 */
#include "ui/Tooltip.h"

#include "platform/movie/Layout.h"
#include "platform/movie/MovieLibrary.h"
#include "ui/LocaleManager.h"
#include "ui/UIUtil.h"

#include <algorithm>

namespace ZOL {

static constexpr float kMargin = 24, kTail = 28;

Tooltip::Tooltip(BaseScreen& parent) {
    movie::MovieLibrary::shared().load(kSharedComponents);
    _toolTip = UIUtil::instantiateSharedSymbol("PopupTitleSmall_shared");
    _toolTip->name = "tooltip";
    parent.attachMovie(_toolTip);
    _toolTip->gotoAndStop("init");
    _toolTip->setVisible(false);
    _toolTip->mouseEnabled = false;
}

Tooltip::~Tooltip() {
    drop();
    _toolTip->detach();
    _toolTip->releaseGraphics();
    // Comes last: the bubble's graphics are given back before the library they came from is
    // unloaded.
    movie::MovieLibrary::shared().unload(kSharedComponents);
}

void Tooltip::drop() {
    if (!_target) return;
    for (const char* type : {"mouseLeave", "mouseUp"}) _target->remove(type, {this, &Tooltip::close});
    _target = nullptr;
}

void Tooltip::setTarget(const std::shared_ptr<movie::DisplayObject>& target, std::string_view titleLocale,
                        std::string_view bodyLocale, const ASObject* bodyContext) {
    drop();
    _target = target;
    for (const char* type : {"mouseLeave", "mouseUp"}) _target->add(type, {this, &Tooltip::close});

    if (useLocal) {
        _toolTip->setPosition(target->x(), target->y());
    } else {
        _toolTip->setGlobalX(target->globalX());
        _toolTip->setGlobalY(target->globalY());
    }
    if (centerX) _toolTip->setX(_toolTip->x() + target->width() / 2);
    // Subtracting the bubble's own top puts its upper edge kTail below the target: with a target
    // ending at 100 and a top at -60, y becomes 100 + 28 + 60 = 188.
    if (onBottom) _toolTip->setY(target->bounds(*_toolTip->parent()).yMax() + kTail - _toolTip->bounds().y);
    UIUtil::setUIVisible(_toolTip, "base/tail", !onBottom);
    UIUtil::setUIVisible(_toolTip, "base/tail_top", onBottom);
    _toolTip->setVisible(true);
    keepOnScreen();
    _toolTip->gotoAndPlay("open");
    UIUtil::setUIText(_toolTip, "base/title_text", LocaleManager::text(titleLocale));
    UIUtil::setUIText(_toolTip, "base/body_text", LocaleManager::text(bodyLocale, bodyContext));
}

// The bubble moves inwards, its tail stays below or above the target.
void Tooltip::keepOnScreen() {
    const movie::Layout* layout = _toolTip->layout();
    if (!layout) return;
    const movie::Rect box = _toolTip->bounds(*_toolTip->parent());
    const float right = box.xMax() + kMargin - layout->localScreenSize().x, left = box.x - kMargin;
    // On a screen 1000 wide, a box 300 wide at x 750 ends at 1050, so `beyond` is 1050 + 24 - 1000
    // = 74. The bubble moves 74 to the left and the tail's x becomes 150 + 74 = 224. `most` is 102
    // here, which keeps that x between 48 and 252. The clamp needs a box at least 96 wide.
    const float beyond = std::max(right, 0.0f) + std::min(left, 0.0f), most = box.width / 2 - 2 * kMargin;
    _toolTip->setX(_toolTip->x() - beyond);
    for (const char* tail : {"base/tail", "base/tail_top"})
        if (const auto clip = UIUtil::findUIElem(_toolTip, tail))
            clip->setX(box.width / 2 + std::clamp(beyond, -most, most));
}

void Tooltip::close() {
    _toolTip->gotoAndPlay("close");
    drop();
}

} // namespace ZOL
