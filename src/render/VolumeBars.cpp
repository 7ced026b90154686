/*
 * Shows the music and sound volumes as two bars and passes what a finger sets on to
 * GameAudioManager. A press on a bar adds move and release listeners to the stage, so a drag goes
 * on beyond the bar's edges; the release takes them off again. Press, move and release all turn
 * the pointer's position into a value, hand it to the delegate and show it as a frame.
 */
#include "render/VolumeBars.h"

#include "platform/movie/Stage.h"
#include "render/GameAudioManager.h"
#include "ui/LocaleManager.h"
#include "ui/UIUtil.h"
#include "ui/UiEvents.h"

#include <algorithm>

namespace ZOL {

BarSlider::BarSlider(Clip clip, float value, DelegateSetValue setValue)
    : _movieClip(std::move(clip)), _delegateSetValue(std::move(setValue)) {
    _movieClip->mouseChildren = false;
    _movieClip->add("mouseDown", {this, &BarSlider::onMouseDown});
    show(value);
}

std::unique_ptr<BarSlider> BarSlider::factory(const Clip& parentClip, std::string_view movieClipName, float value,
                                              DelegateSetValue setValue) {
    auto clip = UIUtil::findUIElem<movie::MovieClip>(parentClip, movieClipName);
    return clip ? std::make_unique<BarSlider>(std::move(clip), value, std::move(setValue)) : nullptr;
}

// A bar of 50 frames at 0.5 stops at frame 25.
void BarSlider::show(float value) { _movieClip->gotoAndStop(double(_movieClip->totalFrames()) * value); }

void BarSlider::take() {
    const float width = _movieClip->width();
    if (width <= 0) return;
    // mouseX is in the clip's own units, but width includes the scale. At scale 2 and width 200, a
    // mouseX of 50 gives 2 * 50 / 200 = 0.5. Positions beyond the ends count as 0 or 1.
    const float value = std::clamp(_movieClip->scaleX() * _movieClip->mouseX() / width, 0.0f, 1.0f);
    _delegateSetValue(value);
    show(value);
}

void BarSlider::onMouseDown(movie::MouseEvent& e) {
    movie::Stage* stage = _movieClip->stage();
    if (!stage) return;
    // A second press during a hold only hands the bar to the new finger, as the listeners are
    // there already.
    if (pressedOn.expired()) {
        pressedOn = stage->weak_from_this();
        stage->add("mouseMove", {this, &BarSlider::onMouseMove});
        stage->add("mouseUp", {this, &BarSlider::onMouseUp});
    }
    finger = e.touchId;
    take();
    UiEvents::playSound("kUIClick");
}

void BarSlider::onMouseMove(movie::MouseEvent& e) {
    if (e.touchId == finger) take();
}

void BarSlider::onMouseUp(movie::MouseEvent& e) {
    if (e.touchId != finger) return;
    take();
    // The stage of the press is used, not the clip's current one, since the clip may have left it
    // by now.
    if (const auto stage = pressedOn.lock()) {
        stage->remove("mouseMove", {this, &BarSlider::onMouseMove});
        stage->remove("mouseUp", {this, &BarSlider::onMouseUp});
    }
    pressedOn.reset();
}

VolumeBars::VolumeBars(const BarSlider::Clip& audio) {
    GameAudioManager* manager = GameAudioManager::instance();
    UIUtil::setUIText(audio, "audio_title_text", LocaleManager::text("audio_title"));
    UIUtil::setUIText(audio, "label_music", LocaleManager::text("combat_pause_mus_bar"));
    UIUtil::setUIText(audio, "label_sfx", LocaleManager::text("combat_pause_fx_bar"));
    _barMusic = BarSlider::factory(audio, "bar_music", GameAudioManager::getMusicVolume(),
                                   [manager](float volume) { manager->setMusicVolume(volume); });
    _barSound = BarSlider::factory(audio, "bar_sfx", GameAudioManager::getSoundVolume(),
                                   [manager](float volume) { manager->setSoundVolume(volume); });
}

} // namespace ZOL
