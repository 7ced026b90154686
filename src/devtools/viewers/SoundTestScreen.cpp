#include "devtools/viewers/SoundTestScreen.h"

#include "devtools/screens/OptionListScreen.h"
#include "devtools/viewers/ToHub.h"
#include "platform/movie/TextField.h"
#include "render/GameAudioManager.h"
#include "render/camera/GameCamera.h"
#include "ui/LocaleManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

namespace ZOL {

SCREEN_TYPE(SoundTestScreen);

void SoundTestScreen::onMovieLoaded() {
    GameCamera::instance()->setFocusPosition(0, 0, 0);
    GameCamera::instance()->setCameraMode(GameCamera::CameraMode::Custom);
    for (const auto& [name, event] : GameAudioManager::instance()->EventDefinitions()) _soundIds.push_back(name);
    if (!_soundIds.empty()) _currentSelectedSoundId = _soundIds.front();

    UIUtil::keepButton(UIUtil::createButton(_movie, "close_button", [this] { leaveToHub(*this); }));
    const MovieClipPtr picker = find("sound_select"), controls = find("play_controls");
    const auto select = [this](const std::string& name) { showSound(name, nullptr); };
    _soundSelection =
        makeOptionPicker(*this, picker, "Sound", LocaleManager::text("select"), _soundIds, select, {},
                         [this](const std::string& name, movie::TextField* text) { showSound(name, text); });
    UIUtil::setUIVisible(picker, "submit", false);

    if (const auto play = UIUtil::findUIElem<movie::MovieClip>(controls, "play_button")) {
        play->gotoAndStop("init");
        for (const char* event : {"click", "mouseDown", "mouseUp", "mouseLeave"}) play->removeAll(event);
        play->add("click", {this, &SoundTestScreen::onPlayPressed});
        // It looks like a button, but makes no sound of its own.
        const auto look = [clip = play.get()](const char* label) {
            return [clip, label] { clip->gotoAndPlay(label); };
        };
        play->add("mouseDown", look("pressed"));
        for (const char* event : {"mouseUp", "mouseLeave"}) play->add(event, look("released"));
        UIUtil::setUIText(play, "txt", "Play");
    }
    const std::pair<const char*, const char*> others[] = {
        {"stop_button", "Stop"}, {"step_back_button", ""}, {"step_forward_button", ""}};
    for (const auto& [name, label] : others) {
        UIUtil::keepButton(UIUtil::createButton(controls, name, label, [this] { onStopPressed(); }));
        UIUtil::setUIVisible(controls, name, false);
    }
    _seekBar = UIUtil::findUIElem<movie::MovieClip>(controls, "seek_bar");
    _seekDrag = std::make_unique<DragBar>(_seekBar, [this](float) { onStopPressed(); });
    if (_seekBar) _seekBar->setVisible(false);
}

void SoundTestScreen::showSound(const std::string& name, movie::TextField* text) {
    if (text) text->setText(name.empty() ? "No Sound Effect" : name);
    if (!name.empty()) _currentSelectedSoundId = name;
}

void SoundTestScreen::onPlayPressed() {
    _isSoundPlaying = !_isSoundPlaying;
    if (!_currentSelectedSoundId.empty()) GameAudioManager::instance()->playSoundEvent(_currentSelectedSoundId);
}

void SoundTestScreen::onUpdate(float dt) {
    BaseScreen::onUpdate(dt);
    if (_seekBar) _seekBar->gotoAndStop(0.0);
}

void SoundTestScreen::onDestroy() {
    BaseScreen::onDestroy();
    _soundIds.clear();
}

void SoundTestScreen::onBackPressed() { leaveToHub(*this); }

} // namespace ZOL
