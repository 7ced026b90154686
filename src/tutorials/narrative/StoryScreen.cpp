#include "tutorials/narrative/StoryScreen.h"

#include "core/Reflect.h"
#include "defs/TutorialInterests.h"
#include "platform/movie/Definition.h"
#include "platform/movie/StageHost.h"
#include "tutorials/GameSteps.h"
#include "tutorials/model/TutorialManager.h"
#include "ui/LocaleManager.h"
#include "ui/ScreenManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

#include <algorithm>

namespace ZOL {

SCREEN_TYPE(StoryScreen);

DESCRIBE(StoryScreen::StoryScreenCreateParams, FIELD(sequence), FIELD(timing), FIELD(soundEvent), FIELD(showSkip),
         FIELD(loop), FIELD(startLogSection), FIELD(endLogSection), FIELD(startLogStep), FIELD(endLogStep));

using movie::MovieClip;

// ---- opening

void StoryScreen::attachMovie(const MovieClipPtr& clip) {
    _page = std::make_shared<MovieClip>();
    _page->name = "StoryScreens";
    ScreenManager::instance()->tutScreen->addChild(_page);
    _page->addChild(clip);
    _hiddenHud.emplace();
}

void StoryScreen::onMovieLoaded() {
    const Params& story = storyParams();
    storyName = _movie->symbolName();
    const auto& labels = _movie->labels();
    const int last = _movie->totalFrames();
    if (last >= 2 && (labels.empty() || labels.back().frame != last))
        _movie->addFrameScript(last - 1, movie::Listener(life(), [this] { destroyOnUpdate = true; }));
    _sequence = story.sequence;
    if (_sequence.empty())
        for (const movie::FrameLabel& label : labels) _sequence.push_back(label.label.text());
    addSides();
    if (!story.soundEvent.empty()) _music.emplace(story.soundEvent, 1);
    log(float(story.startLogSection), story.startLogStep);
    addSkip();
    fit();
    _page->add("layout", movie::Listener(life(), [this] { fit(); }));
}

void StoryScreen::addSides() {
    const auto dark = [this](const char* name) {
        auto block = std::make_shared<MovieClip>("UI/KestroComponents_shared.swf:Vignette_shared");
        block->name = name;
        block->mouseEnabled = false;
        _page->addChild(block);
        return block;
    };
    lvig = dark("left_block");
    rvig = dark("right_block");
    continueClip = dark("continueClip");
    continueClip->mouseEnabled = continueClip->hitsWholeArea = true;
    continueClip->alpha = 0;
    continueClip->add("click", movie::Listener(life(), [this] { clickStoryScreen(); }));
}

void StoryScreen::addSkip() {
    const auto clip = std::make_shared<MovieClip>("UI/KestroComponents_shared.swf:NarrativeSkipButton");
    clip->name = "skip_button";
    _page->addChild(clip);
    _skip = UIUtil::createButton(clip, "", LocaleManager::text("narrative_skip"), [this] { skip(); });
    clip->setVisible(storyParams().showSkip);
}

// A movie that doesn't lay itself out fills the screen, and loses a little at two sides. Any other keeps its size, in
// the middle of a taller screen.
void StoryScreen::fit() {
    const movie::Stage& area = *ScreenManager::instance()->mainClip()->stage();
    const float width = 2 * area.x() + area.screenWidth(), height = 2 * area.y() + area.screenHeight();
    const auto place = [](movie::DisplayObject& object, float x, float y, float w, float h) {
        object.setGlobalWidth(w);
        object.setGlobalHeight(h);
        object.setGlobalX(x);
        object.setGlobalY(y);
    };
    const auto actions = _movie->actionsAt(1);
    const bool laysItselfOut = std::ranges::any_of(
        actions, [](const movie::ActionRecord* action) { return action->className == movie::Layout::kInitAction; });
    if (!laysItselfOut) {
        constexpr float kTall = 14.0f / 9;
        const float w = _movie->globalWidth(), h = _movie->globalHeight();
        const float scale = height / width > kTall ? height / h : width / w;
        place(*_movie, (width - w * scale) / 2, (height - h * scale) / 2, w * scale, h * scale);
    } else {
        _movie->setGlobalY((height - movie::Screen::kHeight * area.screen().scale()) / 2);
    }
    for (const MovieClipPtr& side : {lvig, rvig}) {
        side->setVisible(laysItselfOut && area.x() > 0);
        place(*side, side == lvig ? 0 : area.x() + area.screenWidth(), 0, area.x(), height);
    }
    place(*continueClip, 0, 0, width, height);

    constexpr float kShareOfSkip = 0.333f, kMargin = 12;
    movie::DisplayObject& skipClip = *_skip->movieClip();
    const float size = area.screenWidth() * kShareOfSkip / skipClip.globalWidth(),
                gap = kMargin * area.screen().scale();
    skipClip.setScale(skipClip.scaleX() * size, skipClip.scaleY() * size);
    skipClip.setGlobalX(area.x() + gap);
    skipClip.setGlobalY(height - gap - skipClip.globalHeight());
}

// ---- playing

// In real time: the game's own may stand still.
void StoryScreen::onUpdate(float) {
    const std::vector<float>& timing = storyParams().timing;
    _sequenceTime += ScreenManager::instance()->getRealDeltaTime();
    if (_sequenceIdx < std::min(_sequence.size(), timing.size()) && _sequenceTime > timing[_sequenceIdx])
        _advanceSequence();
}

bool StoryScreen::_advanceSequence() {
    _sequenceTime = 0;
    if (_movie->isAtLastFrame()) return false;
    if (_sequence.empty()) {
        _movie->gotoAndPlay(_movie->currentFrame() + 1);
        return true;
    }
    // Without a clock it may have played past some of them.
    while (storyParams().timing.empty() && _movie->isPlaying() && _sequenceIdx < _sequence.size() &&
           _movie->frameOf(_sequence[_sequenceIdx]) < _movie->currentFrame())
        _sequenceIdx++;
    if (_sequenceIdx >= _sequence.size()) return false;
    if (_movie->isPlaying()) {
        _movie->gotoAndStop(_sequence[_sequenceIdx]);
        return true;
    }
    _movie->play();
    _sequenceIdx++;
    const Params& story = storyParams();
    constexpr float kSectionOfStep = 0.01f;
    if (!story.startLogStep.empty())
        log(float(story.startLogSection) + kSectionOfStep * float(_sequenceIdx),
            story.startLogStep + "_" + std::to_string(_sequenceIdx));
    return true;
}

void StoryScreen::clickStoryScreen() {
    if (_movie->totalFrames() < 2 || !_advanceSequence()) destroyScreen();
}

void StoryScreen::skip() {
    const std::string story = storyName;
    if (!story.empty()) TutorialManager::instance()->destroyTutorial(story);
    TutorialManager::sendInterest(TutorialInterests::kSkipAll, nullptr);
    destroyScreen();
}

// ---- the end

void StoryScreen::log(float section, const std::string& step) const {
    if (section < 0 || step.empty()) return;
    const std::string& loop = storyParams().loop;
    LogTutorialCommand::doLog(section, step, false, loop.empty() ? "general" : loop);
}

void StoryScreen::onDestroy() {
    _page->detach();
    _hiddenHud.reset();
    _music.reset();
    const Params& story = storyParams();
    log(float(story.endLogSection), story.endLogStep);
}

} // namespace ZOL
