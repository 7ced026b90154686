#include "ui/AnimatedPopupScreen.h"

#include "client/RenderTextureUtil.h"
#include "content/ResourceManager.h"
#include "core/Utf.h"
#include "defs/TutorialInterests.h"
#include "platform/engine/Clock.h"
#include "platform/engine/drawing/Camera.h"
#include "platform/movie/Bitmap.h"
#include "platform/movie/Layout.h"
#include "platform/movie/TextField.h"
#include "platform/skeletal/SkeletonAnimation.h"
#include "ui/LocaleManager.h"
#include "ui/ScreenManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"
#include "ui/UiEvents.h"

namespace ZOL {

SCREEN_TYPE(AnimatedPopupScreen);

DESCRIBE(AnimatedPopupScreen::AnimatedPopupCreationParams, FIELD(heading), FIELD(body), FIELD(bodyContext),
         FIELD(flags), FIELD(cps), FIELD(yOffset), FIELD(showVignette), FIELD(vignetteAlpha), FIELD(alphaFadeIn),
         FIELD(showHead), FIELD(kavelCharacter), FIELD(kavelAnimation), FIELD(kavelLoop), FIELD(kavelPos),
         FIELD(kavelScale), FIELD(headAsset), FIELD(charName), FIELD(nextText));

using movie::MovieClip;
using movie::TextField;

namespace {

struct LastWords {
    std::string speaker;
    std::int64_t frame = -1; // in which they were taken away
} lastWords;

} // namespace

void AnimatedPopupScreen::attachMovie(const MovieClipPtr& clip) {
    ScreenManager::instance()->tutScreen->addChild(clip);
}

void AnimatedPopupScreen::onMovieLoaded() {
    const auto& p = params<Params>();
    _contentClip = find("content");
    if (!_contentClip) return;
    _contentClip->mouseEnabled = false;
    setUpSpeaker(p);
    _speaker = _movie->symbolName() + p.yOffset;
    if (lastWords.speaker == _speaker && lastWords.frame == engine::Clock::frameCount()) goOnTalking();

    contentTxt = _contentClip->child<TextField>("content");
    if (contentTxt) {
        contentTxt->setText(LocaleManager::text(p.body, p.bodyContext.get()));
        contentTxt->shownCharacters = 0;
    }
    UIUtil::setUIText(_contentClip, "header", LocaleManager::text(p.heading));
    if (const auto vignette = UIUtil::findUIElem(_movie, "vignette")) {
        vignette->setVisible(p.showVignette);
        vignette->alpha = p.vignetteAlpha;
        vignette->add("click", movie::Listener(life(), [this] { answer(kActionCancel); }));
    }
    if (!p.yOffset.empty()) followEdge(p.yOffset);
    if (p.alphaFadeIn) _contentClip->alpha = curAlpha = 0;
    setUpButtons(p);
    showFigure(p);
}

void AnimatedPopupScreen::setUpSpeaker(const Params& p) {
    _contentClip->gotoAndStop(p.headAsset == "" ? "just_text" : "talking_head");
    const auto anchor = UIUtil::findUIElem<MovieClip>(_contentClip, "talkinghead/card_anchor");
    if (anchor && p.headAsset && !p.headAsset->empty()) anchor->addChild(std::make_shared<MovieClip>(*p.headAsset));
    UIUtil::setUIVisible(_contentClip, "txt_name", !p.charName.empty());
    UIUtil::setUIText(_contentClip, "txt_name", p.charName);
    UIUtil::setUIVisible(_contentClip, "ftui_labelname", _contentClip->child("txt_name") && !p.charName.empty());
    UIUtil::setUIText(_contentClip, "next_button/txt", p.nextText.empty() ? "" : LocaleManager::text(p.nextText));
    UIUtil::setUIVisible(_contentClip, "next_button", !p.nextText.empty());
}

// A tutorial shows each sentence in a popup of its own: whoever says the next one has never left.
void AnimatedPopupScreen::goOnTalking() {
    for (const char* part : {"speaker", "sheet"})
        if (const auto clip = _contentClip->child<MovieClip>(part)) clip->gotoAndStop(clip->totalFrames());
}

void AnimatedPopupScreen::setUpButtons(const Params& p) {
    struct Answer {
        const char *clip, *label;
        unsigned flag;
    };
    for (const Answer& own : {Answer{"yes_button", "next", kActionYes}, Answer{"no_button", "no", kActionNo},
                              Answer{"cancel_button", nullptr, kActionCancel}}) {
        const auto clip = _contentClip->child<MovieClip>(own.clip);
        if (!clip) continue;
        buttons.push_back(UIUtil::createButton(clip, "", own.label ? LocaleManager::text(own.label) : "",
                                               [this, flag = own.flag] { answer(flag); }));
        const bool isThere = unsigned(p.flags) & own.flag;
        clip->setVisible(isThere);
        if (isThere) _contentClip->mouseEnabled = true;
    }
}

// The distance from the lower edge holds for every size of the window.
void AnimatedPopupScreen::followEdge(const std::string& yOffset) {
    movie::Layout::lengthsOf(*_contentClip).bottom = movie::Length::parse(yOffset);
    const auto place = [this] {
        if (movie::Layout* layout = _movie ? _movie->layout() : nullptr) layout->apply(*_contentClip);
    };
    place();
    _movie->add("layout", movie::Listener(life(), place));
}

void AnimatedPopupScreen::showFigure(const Params& p) {
    constexpr int kPixels = 1024;
    const auto head = _contentClip->child<MovieClip>("head");
    if (!head) return;
    head->setVisible(p.showHead);
    if (!p.showHead || p.kavelCharacter.empty()) return;
    ResourceManager& resources = *ResourceManager::instance();
    _kavelResource = resources.loadResource(p.kavelCharacter);
    const auto figure = _kavelResource ? _kavelResource->peek<engine::Template>() : nullptr;
    if (!figure) return;

    _kavelCharacter = resources.instantiateGameObject(figure->root());
    _kavelCharacter->setPosition(engine::Vector3{-5, -7, 0} + p.kavelPos);
    _kavelCharacter->setLocalScale({p.kavelScale, p.kavelScale, 1});
    if (auto* animation = _kavelCharacter->getBelow<skeletal::SkeletonAnimation>()) {
        animation->setLoop(p.kavelLoop);
        animation->setAnimationName(p.kavelAnimation);
    }
    RenderTextureUtil::updateLayer(*_kavelCharacter, engine::kLayerKavelRenderTarget);

    _renderTexture = new engine::RenderTexture(kPixels, kPixels, 24, engine::RenderTexture::Format::Argb32, 4);
    engine::Camera* camera = RenderTextureUtil::setupRenderCam(_renderTexture, true);
    _renderCamObject = camera->object();
    _renderCamObject->setLocalPose({0, 0, -1}, {});
    camera->size = 10;
    camera->clear = engine::Camera::Clear::Color;
    camera->mask = engine::LayerMask::of(engine::kLayerKavelRenderTarget);
    head->removeAllChildren();
    head->addChild(std::make_shared<movie::Bitmap>(_renderTexture, kPixels, kPixels));
}

void AnimatedPopupScreen::answer(unsigned flag) {
    const auto alive = life();
    if (const auto response = customResponse) response(flag);
    if (!alive.expired()) close();
    if (flag == kActionYes) UiEvents::onInterest(TutorialInterests::kNextPress, nullptr);
}

// ---- the text

void AnimatedPopupScreen::forceCompleteText() {
    if (contentTxt) contentTxt->shownCharacters = -1;
    _textFinished = true;
    UiEvents::onInterest(TutorialInterests::kAnimatedPopupTextComplete, nullptr);
}

void AnimatedPopupScreen::forcePlayState() {
    if (_contentClip) _contentClip->gotoAndPlay(1);
}

// In real time, whatever the game does with its own.
void AnimatedPopupScreen::onUpdate(float) {
    constexpr float kFadeRate = 3; // a second
    const float dt = ScreenManager::instance()->getRealDeltaTime();
    if (curAlpha < 1 && _contentClip) _contentClip->alpha = curAlpha += kFadeRate * dt;
    if (!contentTxt || _textFinished) return;
    curTime += dt;
    const float shown = curTime * params<Params>().cps;
    if (params<Params>().cps <= 0 || shown >= float(Utf::length(contentTxt->text())))
        forceCompleteText();
    else
        contentTxt->shownCharacters = shown;
}

void AnimatedPopupScreen::onDestroy() {
    lastWords = {_speaker, engine::Clock::frameCount()};
    if (_renderTexture) _renderTexture->destroy();
    if (_kavelCharacter) ResourceManager::instance()->destroyGameObject(*_kavelCharacter);
    if (_kavelResource) ResourceManager::instance()->unloadResource(_kavelResource);
    if (_renderCamObject) _renderCamObject->destroy();
}

} // namespace ZOL
