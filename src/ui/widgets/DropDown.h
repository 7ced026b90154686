// A button "button" that shows the present choice and opens the list of all in "area", each made like "item".
#pragma once

#include "ui/Button.h"
#include "ui/widgets/ScrollArea.h"

#include <string>
#include <vector>

namespace ZOL {

class DropDown {
public:
    using Clip = ButtonBase::Clip;

    // Who knows the choices. One may serve several lists: it is told the name of the list's clip.
    class InterfaceDataServer {
    public:
        virtual ~InterfaceDataServer() = default;
        virtual int DropDownDataServerGetSelected(const std::string& dropDownName) = 0;
        virtual int DropDownDataServerGetOptionCount(const std::string& dropDownName) = 0;
        virtual std::string DropDownDataServerGetOptionString(const std::string& dropDownName, int index) = 0;
        virtual void DropDownDataServerOnSelect(const std::string& dropDownName, int index) = 0;
    };

    DropDown(const Clip& movieClip, InterfaceDataServer* dataServer);

    void UpdateButtonText();
    void UpdateDropDown(); // opens the list; a choice leaves it open
    void onUpdate(float dt) {
        if (_scrollArea) _scrollArea->onUpdate(dt);
    }

private:
    std::string name() const { return _movieClip->name.text(); }
    void pick(int index);

    const Clip _movieClip, _itemClip;
    InterfaceDataServer* const _interfaceDataServer;
    std::unique_ptr<Button> _button;
    std::vector<std::unique_ptr<Button>> _items;
    std::unique_ptr<ScrollArea> _scrollArea;
};

} // namespace ZOL
