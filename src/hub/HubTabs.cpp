/*
 * Runs the hub's five tabs: takes taps, plays each button's frames, slides the buttons between
 * five measured layouts and tells the hub which tab to open. Two numbers drive it: _selected is
 * the tab that is highlighted, _lagSelection the one the hub has been told of, and they differ
 * while a tap waits for its animation. A tap goes through the locked, preSelect and reselect
 * checks before it moves the highlight. A running signature ties a finished animation to the
 * latest tap, so that a stale one is dropped. The slides advance only while update() is called.
 */
#include "hub/HubTabs.h"

#include "platform/movie/TextField.h"
#include "ui/LocaleManager.h"
#include "ui/UIUtil.h"

namespace ZOL {

using movie::MovieClip;

HubButton::HubButton(const Clip& clip, bool selected, DelegateClick click, DelegateFinishAnimation finishAnimation)
    : ButtonBase(clip, clip), _content(UIUtil::findUIElem<MovieClip>(clip, "content")),
      _delegateClick(std::move(click)), _selected(selected) {
    // _status starts as INVALID, which no state maps to, so this first call always puts the clip
    // on a frame.
    HubButton::stateChanged();
    if (_content)
        _content->addFrameScript("done", movie::Listener(life(), [this, finished = std::move(finishAnimation)] {
                                     // The signature is read when the animation ends, not when it
                                     // starts. A second tap on a tab that is still playing gives
                                     // it a newer number, and the running animation then reports
                                     // that one.
                                     finished(selectActionSignature);
                                 }));
}

void HubButton::clicked() { _delegateClick(); }

void HubButton::stateChanged() {
    updateAnimation(false);
    // INACTIVE follows only from ACTIVE, so just a tab that loses the selection plays its way out.
    // One that was never selected, or comes back from DISABLED unselected, goes to INIT. DISABLED
    // outranks the selection.
    const Status status = !enabled()                  ? Status::DISABLED
                          : _selected                 ? Status::ACTIVE
                          : _status == Status::ACTIVE ? Status::INACTIVE
                                                      : Status::INIT;
    // An unchanged status must not restart the animation, or "done" would come late or again.
    if (std::exchange(_status, status) == status || !_content) return;
    switch (status) {
    case Status::ACTIVE: _content->gotoAndPlay("active"); break;
    case Status::INACTIVE: _content->gotoAndPlay("inactive"); break;
    case Status::DISABLED: _content->gotoAndStop("disabled"); break;
    default: _content->gotoAndStop("init");
    }
}

void HubButton::setSelected(bool selected) {
    if (std::exchange(_selected, selected) != selected) stateChanged();
}

void HubButton::setText(const std::string& text) {
    _text = text;
    UIUtil::setUIText(_content, "menubtn_txt/txt", text);
}

void HubButton::setCtaState(Button::CtaState state) {
    if (std::exchange(_ctaState, state) == state) return;
    using Cta = Button::CtaState;
    using Dot = CallToActionDotUtil::State;
    const Dot dot = state == Cta::ANIMATED || state == Cta::ON ? Dot::ON : state == Cta::OFF ? Dot::OFF : Dot::INIT;
    // The text is part of the name passed on, so setText() belongs before the first call of this.
    CallToActionDotUtil::SetState(UIUtil::findUIElem<MovieClip>(_content, "cta"), dot, "HubButton" + _text);
}

// ---- the row

HubButtonContainer::HubButtonContainer(const ButtonBase::Clip& clip, int tab, Callbacks callbacks)
    : _callbacks(std::move(callbacks)) {
    // In the order of the tab numbers; there must be kCount of them.
    constexpr const char* _kLocale[] = {"tab_social_on", "tab_battle_on", "tab_build_on", "tab_hunt_on",
                                        "tab_store_on"};
    const auto item = [&clip](int k) { return UIUtil::findUIElem<MovieClip>(clip, "menuitem_" + std::to_string(k)); };
    for (int k = 0; k < kCount; k++) {
        auto& button = _arrayHubButton[std::size_t(k)].hubButton;
        // The callbacks keep `this`, so the container has to stay at its address as long as its
        // buttons live.
        button = std::make_unique<HubButton>(
            item(k), k == tab, [this, k] { _onButtonClick(k); },
            [this, k](int signature) { _onButtonAnimationFinish(k, signature); });
        button->setText(LocaleManager::text(_kLocale[k]));
    }
    if (!clip) return;
    // The clip has a frame for each selected tab. Each is visited once to note where the five
    // buttons stand in it: arrayX[3] of button 0 is its x while tab 3 is selected. The slides
    // later run between these places without changing the row's frame.
    for (int layout = 0; layout < kCount; layout++) {
        clip->gotoAndStop("active" + std::to_string(layout));
        for (int k = 0; k < kCount; k++)
            if (const auto button = item(k)) _arrayHubButton[std::size_t(k)].arrayX[std::size_t(layout)] = button->x();
    }
    clip->gotoAndStop("active" + std::to_string(tab));
}

void HubButtonContainer::_onButtonClick(int tab) {
    if (!isButtonEnabled(tab)) {
        if (_callbacks.locked) _callbacks.locked(tab);
        return;
    }
    if (_callbacks.preSelect && _callbacks.preSelect(tab)) return;
    // The hub has this tab open already, so no animation is awaited. A different tab may be
    // pending, and setTabVisually() both moves the highlight back and makes its signature stale.
    if (tab == _lagSelection) {
        setTabVisually(tab); // the player has changed his mind about another one
        if (_callbacks.reselect) _callbacks.reselect(tab);
        _callbacks.select(tab);
        return; // not once more at the end of its animation: the player may have opened something meanwhile
    }
    // With the counter at 0, a tap on tab 2 gives it 1; a tap on tab 3 before the end gives that
    // 2. When tab 2 reports 1, the counter stands at 2 and the report is ignored. The button
    // exists here, since isButtonEnabled() is false for a missing one.
    button(tab)->selectActionSignature = ++_selectActionSignature;
    _setSelected(tab);
}

void HubButtonContainer::_onButtonAnimationFinish(int tab, int signature) {
    if (signature != _selectActionSignature) return;
    // Advanced before the callback, so that the same report can't select twice. During select(),
    // tabState() still gives the former tab.
    _selectActionSignature++;
    _callbacks.select(tab);
    _lagSelection = tab;
}

void HubButtonContainer::settle() {
    // Passing the current counter makes the report count as valid. The real end of the animation
    // then brings an older number and does nothing.
    if (_selected != _lagSelection) _onButtonAnimationFinish(_selected, _selectActionSignature);
}

void HubButtonContainer::setTabVisually(int tab) {
    _lagSelection = tab;
    _selectActionSignature++;
    _setSelected(tab);
}

void HubButtonContainer::_setSelected(int tab) {
    if (!isTab(tab) || std::exchange(_selected, tab) == tab) return;
    // Every button is told, not just the two that change, because each has its own place in the
    // new layout.
    for (int k = 0; k < kCount; k++) _arrayHubButton[std::size_t(k)].changeSelected(k == tab, tab);
}

void HubButtonContainer::update(float deltaTime) {
    for (ButtonHelper& helper : _arrayHubButton) helper.update(deltaTime);
}

void HubButtonContainer::ButtonHelper::changeSelected(bool currentlySelected, int selected) {
    hubButton->setSelected(currentlySelected);
    if (!hubButton->movieClip()) return;
    // Starts from where the button is now, so a tap in the middle of a slide bends it without a
    // jump.
    _lerpStart = hubButton->movieClip()->x();
    _lerpEnd = arrayX[std::size_t(selected)];
    _lerpTime = 0;
}

void HubButtonContainer::ButtonHelper::update(float deltaTime) {
    constexpr float kInterpTime = 5.0f / 12; // s
    if (_lerpTime < 0) return;
    _lerpTime += deltaTime;
    const bool ended = _lerpTime >= kInterpTime;
    // Linear: from 100 to 160, after 0.25 s of the 5/12 s, the share is 0.6 and x is 136. The last
    // step sets the end exactly, whatever the frame time. The clip is there, as changeSelected()
    // starts no slide without one.
    hubButton->movieClip()->setX(ended ? _lerpEnd : _lerpStart + _lerpTime / kInterpTime * (_lerpEnd - _lerpStart));
    if (ended) _lerpTime = -1;
}

void HubButtonContainer::setButtonEnabled(int tab, bool enabled) {
    HubButton* own = button(tab);
    if (!own) return;
    own->setEnabled(enabled);
    if (own->movieClip()) own->movieClip()->alpha = enabled ? 1 : 0.5f;
}

bool HubButtonContainer::isButtonEnabled(int tab) const { return button(tab) && button(tab)->enabled(); }

void HubButtonContainer::setButtonCTA(int tab, bool on) {
    if (HubButton* own = button(tab)) own->setCtaState(on ? Button::CtaState::ON : Button::CtaState::OFF);
}

} // namespace ZOL
