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
    using DelegateClick = std::function<void()>;
    using DelegateFinishAnimation = std::function<void(int selectActionSignature)>;

    HubButton(const Clip& clip, bool selected, DelegateClick click, DelegateFinishAnimation finishAnimation);

    void setSelected(bool selected);
    void setText(const std::string& text);
    void setCtaState(Button::CtaState state);

    int selectActionSignature = 0; // of the tap that has selected it

private:
    void clicked() override;
    void stateChanged() override;

    const Clip _content;
    const DelegateClick _delegateClick;
    std::string _text;
    Status _status = Status::INVALID;
    Button::CtaState _ctaState = Button::CtaState::INVALID;
    bool _selected;
};

class HubButtonContainer {
public:
    static constexpr int kCount = 5;
    using DelegatePreSelectedChange = std::function<bool(int tab)>;
    using DelegateSelectedChange = std::function<void(int tab)>;
    struct Callbacks {
        DelegatePreSelectedChange preSelect; // true: the tap leads nowhere
        DelegateSelectedChange select;
        DelegateSelectedChange reselect; // the tab that is open already; `select` follows
        std::function<void(int)> locked; // a tap on one that the player may not open yet
    };

    HubButtonContainer(const ButtonBase::Clip& clip, int tab, Callbacks callbacks);

    void setButtonEnabled(int button, bool enabled);
    bool isButtonEnabled(int button) const;
    void setButtonCTA(int button, bool on);
    HubButton* button(int tab) const {
        return isTab(tab) ? _arrayHubButton[std::size_t(tab)].hubButton.get() : nullptr;
    }

    int tabState() const { return _lagSelection; } // the one that the hub knows of
    void setTabVisually(int tab);
    void settle(); // one that was pressed opens now, not at the end of its animation
    void update(float deltaTime);

private:
    // Slides a button to its place in the layout of the selected tab.
    class ButtonHelper {
    public:
        void changeSelected(bool currentlySelected, int selected);
        void update(float deltaTime);

        std::unique_ptr<HubButton> hubButton;
        std::array<float, kCount> arrayX{}; // with each tab selected

    private:
        float _lerpStart = 0, _lerpEnd = 0;
        float _lerpTime = -1; // below 0: it stands still
    };
    static bool isTab(int tab) { return tab >= 0 && tab < kCount; }
    void _onButtonClick(int tab);
    void _onButtonAnimationFinish(int tab, int signature);
    void _setSelected(int tab);

    const Callbacks _callbacks;
    std::array<ButtonHelper, kCount> _arrayHubButton;
    int _selected = 0, _lagSelection = 0; // until the hub tells
    int _selectActionSignature = 0;
};

} // namespace ZOL
