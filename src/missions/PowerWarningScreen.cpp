#include "missions/PowerWarningScreen.h"

#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

namespace ZOL {

SCREEN_TYPE(PowerWarningScreen);

// ---- a power

PowerWarningScreen::PowerWarningPanel
PowerWarningScreen::PowerWarningPanel::factory(const MovieClipPtr& movieClipParent, std::string_view clipName) {
    PowerWarningPanel panel;
    panel._movieClip = UIUtil::findUIElem<movie::MovieClip>(movieClipParent, clipName);
    return panel;
}

void PowerWarningScreen::PowerWarningPanel::update(const PowerWarningDocument::PowerWarningData& data) const {
    constexpr const char* kFrames[] = {"init", "low", "medium", "high"};
    if (!_movieClip) return;
    _movieClip->setVisible(data.visible);
    _movieClip->gotoAndStop(kFrames[int(data.powerWarningState)]);
    UIUtil::setUIText(_movieClip, "txt", data.text);
    UIUtil::setUIText(_movieClip, "powernum_txt", data.value);
}

// ---- the window

ScreenPtr PowerWarningScreen::factory(PowerWarningDocument document) {
    return UIUtil::createScreen<PowerWarningScreen>("UI/Global_Modal_PowerWarning.swf:Global_Modal_PowerWarning", true,
                                                    PowerWarningScreenCreationParams{.document = std::move(document)});
}

ScreenPtr PowerWarningScreen::factoryBattle(float recommended, float current, PowerWarningState requiredState) {
    const auto document = PowerWarningDocumentCombat::factory(recommended, current, requiredState);
    return document ? factory(*document) : nullptr;
}

void PowerWarningScreen::onMovieLoaded() {
    const PowerWarningDocument& shown = document();
    UIUtil::setUIText(_movie, "power_txt", shown.header);
    UIUtil::setUIText(_movie, "difficult_txt", shown.text);
    PowerWarningPanel::factory(_movie, "power_current").update(shown.dataA);
    PowerWarningPanel::factory(_movie, "power_recommended").update(shown.dataB);

    struct Layout {
        const char *frame, *buttonA, *buttonB;
    };
    constexpr Layout kLayouts[] = {{"low", "continue_btn", "upgrade_btn"},
                                   {"upgrade", "upgrade_btn", nullptr},
                                   {"evolve", "get0_btn", "get1_btn"}};
    const Layout& layout = kLayouts[int(shown.state)];
    _movie->gotoAndStop(layout.frame);
    _buttonA = makeButton(layout.buttonA, shown.buttonDataA, shown.onButtonA);
    if (layout.buttonB) _buttonB = makeButton(layout.buttonB, shown.buttonDataB, shown.onButtonB);
    openWindow(shown.title);
}

std::unique_ptr<Button> PowerWarningScreen::makeButton(const char* clipName,
                                                       const std::optional<PowerWarningDocument::ButtonData>& data,
                                                       const std::function<void()>& onPressed) {
    const auto press = [this, onPressed] {
        destroyScreen();
        if (onPressed) onPressed();
    };
    auto button = UIUtil::createButton(_movie, clipName, data ? data->text : "", press);
    if (data) {
        button->setEnabled(data->enable);
        button->setVisible(data->visible);
    }
    return button;
}

void PowerWarningScreen::onNavFocusAdded() {
    if (document().onNavFocus) document().onNavFocus();
}

} // namespace ZOL
