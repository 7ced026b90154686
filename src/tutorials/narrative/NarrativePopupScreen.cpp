#include "tutorials/narrative/NarrativePopupScreen.h"

#include "content/ResourceManager.h"
#include "core/Utf.h"
#include "defs/TutorialInterests.h"
#include "platform/engine/drawing/Texture.h"
#include "platform/movie/Bitmap.h"
#include "platform/movie/StageHost.h"
#include "platform/movie/TextField.h"
#include "render/GameAudioManager.h"
#include "tutorials/TutorialLinks.h"
#include "tutorials/model/TutorialManager.h"
#include "ui/LocaleManager.h"
#include "ui/ScreenManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace ZOL {

SCREEN_TYPE(NarrativePopupScreen);

DESCRIBE(NarrativePopupScreen::NarrativePopupParams, FIELD(showVignette), FIELD(vignetteAlpha), FIELD(tutorialId));

using movie::MovieClip;
using movie::Point;
using movie::TextField;

namespace {

constexpr const char* kMovie = "UI/NarrativePopupScreen.swf";

movie::Stage& stage() { return *ScreenManager::instance()->mainClip()->stage(); }

// Pixels between buttons and the screen's edges.
float margin() { return 12 * stage().screen().scale(); }

// Where words stand, in shares of the screen.
Point placeOfWords(Point share) {
    return {stage().x() + share.x * stage().screenWidth(), stage().y() + share.y * stage().screenHeight()};
}

} // namespace

float NarrativePopupScreen::leftScreen() { return stage().x(); }
float NarrativePopupScreen::rightScreen() { return stage().x() + stage().screenWidth(); }

// ---- opening

void NarrativePopupScreen::attachMovie(const MovieClipPtr& clip) {
    ScreenManager::instance()->tutScreen->addChild(clip);
}

void NarrativePopupScreen::onMovieLoaded() {
    _movie->stopAll();
    keepMovie(kMovie);
    addStory(params<Params>().tutorialId);
    _movie->setBox(movie::Rect{-2000, -1000, 5080, 5000}, true); // presses end here
    const MovieClipPtr vignette = _movie->child<MovieClip>("vignette");
    if (vignette) vignette->setVisible(params<Params>().showVignette);
    bgAnchor = find("bg_anchor");
    characterAnchor = find("kavel_anchor");
    characterAnchor->setPosition(0, 0);
    characterAnchor->removeAllChildren();
    nameBadge = find("name_badge");
    nameBadge->setVisible(false);
    badgePlate = find("name_badge/plate");
    setUpBubbles();
    setUpButtons();
    setUpExpositions();

    // What is left out stands in the movie only to be copied, or shown when its turn comes.
    const MovieClipPtr skipClip = _skip->movieClip(), nextClip = _next->movieClip();
    _movie->removeAllChildren();
    for (const MovieClipPtr& part :
         {vignette, bgAnchor, characterAnchor, bubbleAnimation, nameBadge, skipClip, nextClip})
        if (part) _movie->addChild(part);
    for (const auto* boxes : {&topExpositions, &bottomExpositions})
        for (const MovieClipPtr& box : *boxes) _movie->addChild(box);
    arrange();
    _movie->add("layout", movie::Listener(life(), [this] { arrange(); }));
    TutorialLinks::doPause(true);
}

void NarrativePopupScreen::setUpBubbles() {
    for (const std::string_view id : speechBubbleDefs) {
        const auto side = [&](const char* name) {
            const MovieClipPtr bubble = find(name + std::string(id));
            bubble->setVisible(false);
            UIUtil::setUIText(bubble, "content", "");
            return bubble;
        };
        speechBubbles.push_back({id, side("left_"), side("right_")});
    }
    bubbleAnimation = std::make_shared<MovieClip>(std::string(kMovie) + ":BubbleAnimation");
    bubbleAnimation->gotoAndStop("default");
}

void NarrativePopupScreen::setUpButtons() {
    // It only shows that it is pressed: the story goes on with a tap anywhere.
    _next = UIUtil::createButton(_movie, "next_button", LocaleManager::text("narrative_continue"), [] {});
    _skip = UIUtil::createButton(_movie, "skip_button", LocaleManager::text("narrative_skip"), [this] { skip(); });
}

void NarrativePopupScreen::setUpExpositions() {
    for (const std::string_view size : expositionContainerDefs) {
        const MovieClipPtr box = find("exposition_" + std::string(size));
        for (auto* boxes : {&topExpositions, &bottomExpositions}) {
            boxes->push_back(box->newInstance());
            boxes->back()->name = size;
            boxes->back()->setVisible(false);
        }
    }
}

// Everything keeps to the edges, whatever size the window has.
void NarrativePopupScreen::arrange() {
    const Point first = _movie->globalToLocal({stage().x() + margin(), stage().y() + margin()});
    const Point last = _movie->globalToLocal(
        {stage().x() + stage().screenWidth() - margin(), stage().y() + stage().screenHeight() - margin()});
    movie::MovieClip &skipClip = *_skip->movieClip(), &nextClip = *_next->movieClip();
    skipClip.setBottom(last.y);
    skipClip.setGlobalX(leftScreen() + margin());
    nextClip.setBottom(last.y);
    nextClip.setGlobalX(rightScreen() - nextClip.globalWidth() - margin());
    for (const MovieClipPtr& box : topExpositions) {
        box->setLeft(first.x);
        box->setTop(first.y);
    }
    for (const MovieClipPtr& box : bottomExpositions) {
        box->setRight(last.x);
        box->setBottom(last.y);
    }
    if (movie::Layout* layout = _movie->layout()) layout->applyWithAllBelow(*bubbleAnimation);
    for (const CharacterPtr& character : characters)
        character->setNormScreenPos(character->normScreenPos.x, character->normScreenPos.y);
    if (const auto background = getCurrentBackground()) fitBackground(*background);
    if (currentTxt && bubbleAnimation->visible()) moveWords();
}

// The line goes on meanwhile.
void NarrativePopupScreen::moveWords() {
    const auto bubble = bubbleAnimation->child<MovieClip>("anchor")->childAt(0);
    const Point place = bubbleAnimation->globalToLocal(placeOfWords(_line.at));
    currentTxt->setPosition(currentTxt->x() + place.x - bubble->x(), currentTxt->y() + place.y - bubble->y());
    bubble->setPosition(place.x, place.y);
    if (nameBadge->visible()) showBadge(_line);
}

// ---- lines

void NarrativePopupScreen::speak(const Line& line) {
    const auto kind = std::ranges::find(speechBubbles, line.bubbleType, &SpeechBubbleClip::id);
    if (kind == speechBubbles.end()) return;
    stopSpeaking();
    _line = line;
    const MovieClipPtr& bubble = line.flipX ? kind->right : kind->left;
    const auto anchor = bubbleAnimation->child<MovieClip>("anchor");
    const auto letters = bubble->child<TextField>("content");
    if (!anchor || !letters) return;
    bubble->setVisible(true);
    bubbleAnimation->setVisible(true);
    anchor->addChild(bubble);
    const Point place = anchor->globalToLocal(placeOfWords(line.at));
    bubble->setPosition(place.x, place.y);

    // The letters lie over the bubble and don't take part in its opening. They go back when it leaves.
    bubble->removeAll("removedFromStage");
    bubble->add("removedFromStage", [letters, home = std::weak_ptr(bubble), pose = letters->matrix()] {
        letters->setVisible(false);
        if (const MovieClipPtr owner = home.lock()) owner->addChild(letters);
        letters->setMatrix(pose);
    });
    _movie->addChildInPlace(letters);
    _movie->addChildAt(letters, _movie->indexOf(*bubbleAnimation) + 1);
    const std::string text = LocaleManager::text(line.msg);
    letters->setText(text);
    letters->format().setSize(line.fontSize >= 1 ? float(line.fontSize) : letters->authoredSize());
    letters->shownCharacters = 0;
    letters->setVisible(true);
    currentTxt = letters;
    _text = Utf::toUtf16(text);
    previousTick = -1;

    if (!line.nameBadgeColor.empty() && !line.nameBadgeText.empty()) showBadge(line);
    bubbleAnimation->gotoAndPlay("enter");
    sound("kUISpeechBubble");
    speaking = !_text.empty();
}

// Sticks out past the edge at which he stands.
void NarrativePopupScreen::showBadge(const Line& line) {
    movie::Color color;
    if (movie::parseColor(line.nameBadgeColor, color)) badgePlate->setColorTransform(movie::ColorTransform(color));
    const float overhang = 0.1f * nameBadge->globalWidth(), height = placeOfWords(line.at).y;
    if (line.flipX)
        nameBadge->setRight(_movie->globalToLocal({stage().x() + stage().screenWidth() + overhang, height}).x);
    else
        nameBadge->setLeft(_movie->globalToLocal({stage().x() - overhang, height}).x);
    UIUtil::setUIText(nameBadge, "txtLeft", line.flipX ? "" : line.nameBadgeText);
    UIUtil::setUIText(nameBadge, "txtRight", line.flipX ? line.nameBadgeText : "");
    nameBadge->setY(_movie->globalToLocal({0, height}).y - 0.75f * nameBadge->height());
    nameBadge->setVisible(true);
}

void NarrativePopupScreen::stopSpeaking() {
    for (const SpeechBubbleClip& kind : speechBubbles)
        for (const MovieClipPtr& bubble : {kind.left, kind.right}) {
            bubble->stopAll();
            bubble->setVisible(false);
        }
    bubbleAnimation->gotoAndStop("default");
    if (const auto anchor = bubbleAnimation->child<MovieClip>("anchor")) anchor->removeAllChildren();
    bubbleAnimation->setVisible(false);
    nameBadge->setVisible(false);
    speaking = false;
}

// In real time, whatever the game does with its own. Spaces take none.
void NarrativePopupScreen::typeOut() {
    const auto length = float(_text.size());
    if (!speaking || currentTxt->shownCharacters >= length) return;
    previousTick = previousTick < 0 ? 0 : previousTick + ScreenManager::instance()->getRealDeltaTime();
    float count = previousTick * textSpeed;
    while (count < length && _text[std::size_t(count)] == u' ') {
        previousTick += 1 / textSpeed;
        count = std::floor(count) + 1;
    }
    currentTxt->shownCharacters = count;
    if (count >= length) speaking = false;
}

void NarrativePopupScreen::onUpdate(float) {
    if (destroyed()) return;
    if (std::exchange(firstUpdate, false)) {
        _onTap = movie::Listener(life(), [this] { advanceNarrative(); });
        stage().add("click", _onTap);
    }
    typeOut();
}

void NarrativePopupScreen::advanceNarrative() {
    if (speaking) {
        speaking = false;
        currentTxt->shownCharacters = float(_text.size());
        previousTick = std::numeric_limits<float>::max();
        return;
    }
    // A story that was broken off leaves nobody in it.
    const bool isTold =
        std::ranges::any_of(TutorialManager::instance()->runningTutorials, [this](const TutorialPtr& run) {
            return run->active && std::ranges::find(stories, run->id) != stories.end();
        });
    if (!stories.empty() && !isTold) return exitScreen();
    TutorialManager::sendInterest(TutorialInterests::kNarrativeNext, nullptr);
}

void NarrativePopupScreen::showExposition(const std::vector<MovieClipPtr>& boxes, const std::string& txt,
                                          const std::string& size) {
    for (const MovieClipPtr& box : boxes) {
        box->setVisible(box->name.text() == size);
        if (box->visible()) UIUtil::setUIText(box, "txt", LocaleManager::text(txt));
    }
}

// ---- the place

void NarrativePopupScreen::setupBackground(const std::string& bgId) {
    const auto shown = getCurrentBackground();
    const NarrativeBGDef* def = NarrativeDefs::instance()->narrativeBGDefs.find(bgId);
    if (bgId.empty() || !def || (shown && shown->name.text() == bgId)) return;
    destroyBackground();
    std::shared_ptr<movie::DisplayObject> picture;
    if (NarrativeDefs::isSymbol(def->resourcePath)) {
        picture = std::make_shared<MovieClip>(def->resourcePath);
    } else {
        bgResource = ResourceManager::instance()->loadResource(def->resourcePath);
        const auto texture = bgResource ? bgResource->peek<engine::Texture>() : nullptr;
        if (!texture) return;
        picture = std::make_shared<movie::Bitmap>(texture, float(def->width), float(def->height));
    }
    picture->name = bgId;
    bgAnchor->addChild(picture);
    fitBackground(*picture);
}

// As high as the screen; what is too broad is cut at both sides.
void NarrativePopupScreen::fitBackground(movie::DisplayObject& background) const {
    background.setGlobalX(0);
    background.setGlobalY(0);
    const float before = background.scaleY();
    background.setGlobalHeight(2 * stage().y() + stage().screenHeight());
    background.setScaleX(background.scaleX() * background.scaleY() / before);
    background.setGlobalX((leftScreen() + rightScreen() - background.globalWidth()) / 2);
}

void NarrativePopupScreen::destroyBackground() {
    bgAnchor->removeAllChildren();
    if (const ResourcePtr old = std::exchange(bgResource, nullptr))
        ResourceManager::instance()->unloadResource(old, true);
}

// ---- figures

NarrativePopupScreen::CharacterPtr NarrativePopupScreen::addCharacter(const std::string& characterId, Point kestroPos,
                                                                      Point scale) {
    const CharacterDef* def = NarrativeDefs::instance()->characterDefs.find(characterId);
    const CharacterPtr character = def ? NarrativeCharacter::create(characterId, *def, scale) : nullptr;
    if (!character) return nullptr;
    characterAnchor->addChild(character->kestroContainer);
    constexpr float kScaleOfSeveral = 0.9f;
    if (kestroPos.x != 0) setGlobalCharacterScale(kScaleOfSeveral);
    character->setNormScreenPos(kestroPos.x, kestroPos.y);
    characters.push_back(character);
    sound("kUITalkingHeadIn");
    return character;
}

NarrativePopupScreen::CharacterPtr NarrativePopupScreen::getCharacter(std::string_view characterId) const {
    const auto found = std::ranges::find(characters, characterId, &NarrativeCharacter::id);
    return found == characters.end() ? nullptr : *found;
}

void NarrativePopupScreen::removeCharacter(const std::string& characterId) {
    const CharacterPtr character = getCharacter(characterId);
    if (!character) return;
    character->destroy();
    sound("kUITalkingHeadOut");
    std::erase(characters, character);
}

void NarrativePopupScreen::setGlobalCharacterScale(float scale) {
    if (scale == _globalCharacterScale) return;
    const float floor = characterAnchor->bottom();
    characterAnchor->setScale(scale, scale);
    characterAnchor->setBottom(floor);
    _globalCharacterScale = scale;
    for (const CharacterPtr& character : characters)
        character->setNormScreenPos(character->normScreenPos.x, character->normScreenPos.y);
}

// Who stands further from his edge is behind; at the same distance, who stands on the other side.
void NarrativePopupScreen::bringSideToFront(bool flipX) {
    std::ranges::stable_sort(characters, [flipX](const CharacterPtr& a, const CharacterPtr& b) {
        if (a->normScreenPos.x != b->normScreenPos.x) return a->normScreenPos.x > b->normScreenPos.x;
        return a->getFlipX() != b->getFlipX() && b->getFlipX() == flipX;
    });
    for (const CharacterPtr& character : characters) character->bringToFront();
}

// ---- the end

void NarrativePopupScreen::addStory(const std::string& tutorialId) {
    if (!tutorialId.empty() && std::ranges::find(stories, tutorialId) == stories.end()) stories.push_back(tutorialId);
}

void NarrativePopupScreen::skip() {
    if (_exitingScreen) return;
    for (const std::string& story : std::vector(stories)) TutorialManager::instance()->destroyTutorial(story);
    TutorialManager::sendInterest(TutorialInterests::kSkipAll, nullptr);
    exitScreen();
}

void NarrativePopupScreen::exitScreen() {
    if (std::exchange(_exitingScreen, true)) return;
    destroyScreen();
}

// However it ends, the game goes on.
void NarrativePopupScreen::onDestroy() {
    if (_onTap) stage().remove("click", _onTap);
    while (!characters.empty()) removeCharacter(characters.back()->id);
    destroyBackground();
    TutorialLinks::doPause(false);
    TutorialManager::sendInterest(TutorialInterests::kNarrativeComplete, nullptr);
    PopupScreen::onDestroy();
}

void NarrativePopupScreen::sound(const char* soundId) {
    if (GameAudioManager* audio = GameAudioManager::instance()) audio->playSoundEvent(soundId);
}

} // namespace ZOL
