#include "tutorials/TutorialScreen.h"

#include "platform/movie/StageHost.h"
#include "render/camera/GameCamera.h"
#include "ui/ScreenManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

#include <algorithm>

namespace ZOL {

SCREEN_TYPE(TutorialScreen);

using engine::Vector3;
using movie::MovieClip;
using movie::Point;
using movie::Rect;

TutorialScreen* TutorialScreen::instance() {
    const ScreenManager* screens = ScreenManager::instance();
    return screens ? screens->getFirstScreen<TutorialScreen>() : nullptr;
}

void TutorialScreen::create() {
    if (instance()) return;
    const auto overlay = std::make_shared<TutorialScreen>();
    overlay->init(std::make_shared<MovieClip>(), nullptr);
    ScreenManager::instance()->addOverlay(overlay);
}

void TutorialScreen::attachMovie(const MovieClipPtr& clip) { ScreenManager::instance()->tutScreen->addChild(clip); }

void TutorialScreen::onMovieLoaded() {
    movie::Layout& layout = _movie->makeLayout({movie::Screen::kWidth, movie::Screen::kHeight});
    layout.scaleStage();
    _movie->add("layout", movie::Listener(life(), [&layout] { layout.scaleStage(); }));
    _vignette = Vignette::create();
    _vignette->name = "Tutorial Vignette";
    _vignette->mouseEnabled = false;
    _movie->addChild(_vignette);
    for (MovieClipPtr& ring : _rings) {
        ring = std::make_shared<MovieClip>("UI/Tutorials.swf:FocusRing");
        ring->mouseEnabled = false;
        ring->setVisible(false);
        _movie->addChild(ring);
    }
    setTarget(nullptr, true, 0);
}

// ---- what is left uncovered

Vignette::VignetteCut* TutorialScreen::takeCut(std::string_view id, Vignette::CutoutType type, float buffer) {
    if (_vignette->cutoutCount >= Vignette::kMaxCutouts) return nullptr;
    const auto free = std::ranges::find(_vignette->cutouts, Vignette::CutoutType::NONE, &Vignette::VignetteCut::type);
    if (free == _vignette->cutouts.end()) return nullptr;
    free->id = id.empty() ? Vignette::kDefaultCutID : id;
    free->type = type;
    free->bufferSpace = std::max(buffer, 0.0f);
    free->vignetteCut->setVisible(true);
    _vignette->cutoutCount++;
    showVignette();
    return &*free;
}

void TutorialScreen::addTarget(const Object& target, const std::string& id, float buffer) {
    if (!target) return;
    if (auto* cut = takeCut(id, Vignette::CutoutType::TARGET, buffer)) {
        cut->targetCut = target;
        _vignette->updateTargetCut(); // this frame shows it already
    }
}

void TutorialScreen::addWorldCut(const Vignette::WorldCut& world, const std::string& id, float buffer) {
    if (auto* cut = takeCut(id, Vignette::CutoutType::WORLD, buffer)) {
        cut->worldCut = world;
        _vignette->updateTargetCut();
    }
}

void TutorialScreen::clear(Vignette::VignetteCut& cut) {
    cut.id.clear();
    cut.type = Vignette::CutoutType::NONE;
    cut.targetCut.reset();
    cut.worldCut = {};
    cut.bufferSpace = 0;
    cut.vignetteCut->setVisible(false);
}

template<class Test>
void TutorialScreen::removeCuts(Test test) {
    for (Vignette::VignetteCut& cut : _vignette->cutouts) {
        if (cut.type == Vignette::CutoutType::NONE || !test(cut)) continue;
        clear(cut);
        _vignette->cutoutCount--;
    }
    showVignette();
}

void TutorialScreen::removeAllCuts() {
    removeCuts([](const auto&) { return true; });
}
void TutorialScreen::removeAllTargets() {
    removeCuts([](const auto& cut) { return cut.type == Vignette::CutoutType::TARGET; });
}
void TutorialScreen::removeAllWorldCuts() {
    removeCuts([](const auto& cut) { return cut.type == Vignette::CutoutType::WORLD; });
}

void TutorialScreen::removeCut(std::string_view id) {
    removeCuts(
        [id, found = false](const Vignette::VignetteCut& cut) mutable { return !found && (found = cut.id == id); });
}

void TutorialScreen::setTarget(const Object& target, bool removeExistingTargetCuts, float buffer) {
    constexpr float kPadding = 0.15f;
    setPaddings(kPadding, kPadding);
    if (!target) return removeCut(Vignette::kDefaultCutID);
    if (removeExistingTargetCuts) removeAllTargets();
    addTarget(target, "", buffer);
}

void TutorialScreen::setWorldCut(const Vignette::WorldCut* cut, bool removeExistingWorldCuts, float buffer) {
    if (!cut) return removeCut(Vignette::kDefaultCutID);
    if (removeExistingWorldCuts) removeAllWorldCuts();
    addWorldCut(*cut, "", buffer);
}

void TutorialScreen::setPaddings(float width, float height) {
    _vignette->widthPadding = width;
    _vignette->heightPadding = height;
}

void TutorialScreen::showVignette() { _vignette->setVisible(_vignette->cutoutCount > 0); }

// Each runs round its cut-out, wherever that goes.
void TutorialScreen::placeRings() {
    constexpr float kGap = 8;
    for (std::size_t i = 0; i < _rings.size(); i++) {
        const Vignette::VignetteCut& cut = _vignette->cutouts[i];
        MovieClip& ring = *_rings[i];
        const bool isShown = cut.type != Vignette::CutoutType::NONE;
        if (isShown && !ring.visible()) ring.gotoAndPlay("in");
        ring.setVisible(isShown);
        if (!isShown) continue;
        const Rect hole = cut.vignetteCut->bounds(*_movie);
        ring.setPosition(hole.x - kGap, hole.y - kGap);
        ring.setWidth(hole.width + 2 * kGap);
        ring.setHeight(hole.height + 2 * kGap);
    }
}

// ---- arrows

bool TutorialScreen::addArrow(const MovieClipPtr& arrow, const std::string& key, const Object& target, float xOffset,
                              float yOffset, float rotation, const std::optional<Slide>& slide) {
    arrow->mouseEnabled = false;
    if (_arrows.contains(key)) return false;
    _movie->addChild(arrow);
    TutorialArrow& added = _arrows[key];
    added = {.arrow = arrow, .target = target, .xArrow = xOffset, .yArrow = yOffset, .rotation = rotation};
    const int in = arrow->frameOf("in"), tap = arrow->frameOf("tap");
    if (slide && in > 0 && tap > in) {
        added.slide = slide;
        added.startMoveFrame = in;
        added.totalMoveFrames = tap - in;
    }
    place(added);
    target->add("removedFromStage", movie::Listener(life(), [this, key] { removeArrow(key); }));
    return true;
}

bool TutorialScreen::addWorldArrow(const MovieClipPtr& arrow, const std::string& key, const Vector3& pos, float xOffset,
                                   float yOffset, float rotation, const MovieClipPtr& shownIn) {
    arrow->mouseEnabled = false;
    const auto [known, isNew] = _arrows.try_emplace(key);
    if (isNew) {
        known->second.arrow = arrow;
        known->second.arrowType = ArrowType::World;
        _movie->addChild(arrow);
    }
    known->second.slide.reset();
    known->second.worldPos = pos;
    known->second.shownIn = shownIn;
    known->second.xArrow = xOffset;
    known->second.yArrow = yOffset;
    known->second.rotation = rotation;
    return true;
}

void TutorialScreen::removeArrow(const std::string& key) {
    const auto arrow = _arrows.find(key);
    if (arrow == _arrows.end()) return;
    arrow->second.arrow->detach();
    arrow->second.arrow->setVisible(false);
    _arrows.erase(arrow);
}

void TutorialScreen::removeAllArrows() {
    for (const auto& [key, arrow] : _arrows) arrow.arrow->detach();
    _arrows.clear();
}

std::optional<Point> TutorialScreen::pointsAt() const {
    if (_arrows.empty()) return std::nullopt;
    const TutorialArrow& arrow = _arrows.begin()->second;
    if (!_movie->visible() || !arrow.arrow->visible()) return std::nullopt;
    const auto target = arrow.target.lock();
    if (!target) { // half-way up to its tip: something in front may hide the foot
        const Vector3 tip = arrow.worldPos + Vector3{arrow.xArrow, arrow.yArrow, 0};
        return _movie->localToGlobal(placeOfWorld((arrow.worldPos + tip) * 0.5f));
    }
    const Rect box = target->bounds();
    return target->localToGlobal({box.x + box.width / 2, box.y + box.height / 2});
}

// ---- every frame

Point TutorialScreen::placeOfWorld(Vector3 place) const {
    const GameCamera& camera = *GameCamera::instance();
    if (camera.getPanTargetScale() > 0) place = place * camera.getPanTargetScale();
    const Vector3 seen = camera.worldToScreenPoint(place);
    return _movie->globalToLocal(ScreenManager::instance()->mainClip()->toStage({seen.x, seen.y}));
}

void TutorialScreen::place(const TutorialArrow& arrow) const {
    Point at;
    if (arrow.arrowType == ArrowType::World) {
        at = placeOfWorld(arrow.worldPos + Vector3{arrow.xArrow, arrow.yArrow, 0});
    } else {
        const auto target = arrow.target.lock();
        if (!target) return;
        const Rect bounds = target->bounds();
        const Point anchor{bounds.x + arrow.xArrow * bounds.width, bounds.y + arrow.yArrow * bounds.height};
        at = _movie->globalToLocal(target->localToGlobal(anchor));
        if (arrow.slide) {
            const float done = float(arrow.arrow->currentFrame() - arrow.startMoveFrame) / float(arrow.totalMoveFrames);
            const Vector3& dest = arrow.slide->dest;
            const Point end =
                arrow.slide->isInWorld
                    ? placeOfWorld({dest.x, dest.z, 0})
                    : _movie->globalToLocal(target->localToGlobal({anchor.x + dest.x, anchor.y + dest.y}));
            const float way = std::clamp(done, 0.0f, 1.0f);
            at = {at.x + (end.x - at.x) * way, at.y + (end.y - at.y) * way};
        }
    }
    arrow.arrow->setPosition(at.x, at.y);
    arrow.arrow->setRotation(arrow.rotation);
}

// The outermost clip of the screen to which it belongs; null for windows and for what the hub has above all screens.
static const movie::DisplayObject* screenOf(const movie::DisplayObject& part) {
    const movie::DisplayObject* clip = &part;
    while (clip && clip->parent() != ScreenManager::instance()->rootScreens.get()) clip = clip->parent();
    return clip;
}

// By a window or another screen: over all that the lesson points at.
bool TutorialScreen::isBelowOthers() const {
    bool hasTarget = false;
    const auto isFree = [&](const movie::DisplayObject* cover, const movie::DisplayObject* ownScreen) {
        hasTarget = true;
        const movie::DisplayObject* other = cover ? screenOf(*cover) : nullptr;
        return !cover || (!cover->isInside(*ScreenManager::instance()->modalScreens) &&
                          (!other || !ownScreen || other == ownScreen));
    };
    const auto isTargetFree = [&](const std::shared_ptr<movie::DisplayObject>& target) {
        return target && target->stage() && isFree(ScreenManager::coverOf(*target).get(), screenOf(*target));
    };
    const auto isPlaceFree = [&](const TutorialArrow& arrow) {
        const Point place = _movie->localToGlobal(placeOfWorld(arrow.worldPos));
        const MovieClipPtr world = arrow.shownIn.lock();
        return isFree(_movie->stage()->objectUnder(place).get(), world ? screenOf(*world) : nullptr);
    };
    for (const auto& [key, arrow] : _arrows)
        if (arrow.arrowType == ArrowType::World ? isPlaceFree(arrow) : isTargetFree(arrow.target.lock())) return false;
    for (const Vignette::VignetteCut& cut : _vignette->cutouts)
        if (cut.type == Vignette::CutoutType::TARGET && isTargetFree(cut.targetCut.lock())) return false;
    return hasTarget;
}

// Who speaks in the lesson steps aside, too.
void TutorialScreen::stepAside(bool aside) {
    if (std::exchange(_isAside, aside) == aside) return;
    _movie->setVisible(!aside);
    const movie::DisplayContainer* own = ScreenManager::instance()->tutScreen.get();
    for (const ScreenPtr& speaker : getChildren())
        if (const MovieClipPtr& clip = speaker->getMovieClip(); clip && clip->parent() == own) clip->setVisible(!aside);
}

void TutorialScreen::onUpdate(float) {
    stepAside(isBelowOthers());
    if (_vignette->visible()) _vignette->updateTargetCut();
    placeRings();
    for (const auto& [key, arrow] : _arrows) {
        place(arrow);
        const auto target = arrow.target.lock();
        // A window lies over the target, or its list has been scrolled away from it: then nothing points at it.
        arrow.arrow->setVisible(!target || (target->stage() && !ScreenManager::coverOf(*target)));
    }
}

} // namespace ZOL
