// The row of five tabs at the bottom of the hub. A tap moves the highlight at once; the hub hears of it when the new
// tab's animation has ended, unless another tap has come meanwhile.
#pragma once

#include "ui/Button.h"

#include <array>

namespace ZOL {

// One tab. Its "content" has the labels "init", "active", "inactive", "disabled", and "done" at the end of "active".
class HubButton : public ButtonBase {
public:
    enum class Status { INVALID = 0, INIT = 1, ACTIVE = 2, INACTIVE = 3, DISABLED = 4 };

    HubButton(const Clip& clip, bool selected, std::function<void()> click, std::function<void(int)> finishAnimation);

    void setSelected(bool selected);
    void setText(const std::string& text);
    void setCtaState(Button::CtaState state);

    int selectActionSignature = 0; // of the tap that has selected it

private:
    void clicked() override;
    void stateChanged() override;

    const Clip _content;
    std::function<void()> _click;
    std::string _text;
    Status _status = Status::INVALID;
    Button::CtaState _ctaState = Button::CtaState::INVALID;
    bool _selected;
};

class HubButtonContainer {
public:
    static constexpr int kCount = 5;
    struct Callbacks {
        std::function<bool(int tab)> preSelect; // true: the tap leads nowhere
        std::function<void(int tab)> select;
        std::function<void(int tab)> reselect; // the tab that is open already; `select` follows
        std::function<void(int)> locked;       // a tap on one that the player may not open yet
    };

    HubButtonContainer(const ButtonBase::Clip& clip, int tab, Callbacks callbacks);

    void setButtonEnabled(int button, bool enabled);
    bool isButtonEnabled(int button) const;
    void setButtonCTA(int button, bool on);
    HubButton* button(int tab) const { return isTab(tab) ? _buttons[std::size_t(tab)].button.get() : nullptr; }

    int tabState() const { return _lagSelection; } // the one that the hub knows of
    void setTabVisually(int tab);
    void settle(); // one that was pressed opens now, not at the end of its animation
    void update(float deltaTime);

private:
    struct Place {
        std::unique_ptr<HubButton> button;
        std::array<float, kCount> x{};     // with each tab selected
        float from = 0, to = 0, time = -1; // of the slide; below 0: none
    };
    static bool isTab(int tab) { return tab >= 0 && tab < kCount; }
    void clicked(int tab);
    void finished(int tab, int signature);
    void setSelected(int tab);

    const Callbacks _callbacks;
    std::array<Place, kCount> _buttons;
    int _selected = 0, _lagSelection = 0; // until the hub tells
    int _selectActionSignature = 0;
};

} // namespace ZOL
