#include "ui/widgets/DropDown.h"

#include "core/Errors.h"
#include "ui/UIUtil.h"

namespace ZOL {

using movie::MovieClip;

namespace {

const DropDown::Clip& required(const DropDown::Clip& clip) {
    if (!clip) throw QuenCore::ArgumentError("a drop-down needs a clip");
    return clip;
}

} // namespace

DropDown::DropDown(const Clip& movieClip, InterfaceDataServer* dataServer)
    : _movieClip(required(movieClip)), _itemClip(movieClip->child<MovieClip>("item")), _interfaceDataServer(dataServer),
      _button(UIUtil::createButton(movieClip, "button", [this] { UpdateDropDown(); })) {
    const auto area = movieClip->child<MovieClip>("area");
    if (area && area->child<MovieClip>("contents"))
        _scrollArea = std::make_unique<ScrollArea>(area, ScrollArea::Direction::VERTICAL);
    UpdateButtonText();
}

void DropDown::UpdateButtonText() {
    _button->setText(_interfaceDataServer ? _interfaceDataServer->DropDownDataServerGetOptionString(
                                                name(), _interfaceDataServer->DropDownDataServerGetSelected(name()))
                                          : std::string());
}

void DropDown::UpdateDropDown() {
    if (!_scrollArea || !_interfaceDataServer || !_itemClip) return;
    _scrollArea->Contents->removeAllChildren();
    _items.clear();
    const int count = _interfaceDataServer->DropDownDataServerGetOptionCount(name());
    const int selected = _interfaceDataServer->DropDownDataServerGetSelected(name());
    for (int i = 0; i < count; i++) {
        const Clip item = _itemClip->newInstance();
        _items.push_back(UIUtil::createButton(
            item, "", _interfaceDataServer->DropDownDataServerGetOptionString(name(), i), [this, i] { pick(i); }));
        if (i == selected) item->gotoAndStop("active");
        item->setY(static_cast<float>(i) * _itemClip->height());
        _scrollArea->Contents->addChild(item);
    }
    _scrollArea->Reset();
}

void DropDown::pick(int index) {
    _interfaceDataServer->DropDownDataServerOnSelect(name(), index);
    UpdateButtonText();
}

} // namespace ZOL
