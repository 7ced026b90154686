#include "platform/movie/Stage.h"

#include "core/Scratch.h"
#include "platform/movie/TextField.h"
#include "platform/movie/Tweener.h"

namespace movie {
namespace {

unsigned drawn = 0;

} // namespace

Stage::Stage() {
    name = "Stage";
    setStage(this);
    fit(Screen::kWidth, Screen::kHeight);
}

Stage::~Stage() = default;

unsigned Stage::drawings() { return drawn; }
void Stage::countDrawing() { ++drawn; }

void Stage::fit(float width, float height) {
    if (width <= 0 || height <= 0 || screen_ == Screen{width, height}) return;
    screen_ = {width, height};
    Screen::current() = screen_;
    setScale(screen_.scale(), screen_.scale());
    setPosition(screen_.margin(), 0);

    std::vector<std::shared_ptr<DisplayObject>> all;
    for (const auto& child : children()) child->collect(all);
    for (const auto& object : all)
        if (auto* clip = dynamic_cast<MovieClip*>(object.get()); clip && clip->layout_)
            clip->layout_->resize(width, height);
    static const Name resize("resize");
    if (!hasListener(resize)) return;
    Event event(resize);
    dispatch(event);
}

// ---- one frame

// Where all frames are long clips keep time by several steps in each. One or two long ones only mean that a screen has
// been made: it shall not jump.
void Stage::advanceClocks(float seconds) {
    constexpr float kLong = 1.5f, kSlowest = 0.5f; // steps, s
    const float pace = std::min({seconds, lastFrames_[0], lastFrames_[1], kSlowest});
    lastFrames_ = {seconds, lastFrames_[0]};
    for (Clock& clock : clocks_) {
        const float most = std::ceil(pace * clock.perSecond < kLong ? 1 : pace * clock.perSecond);
        clock.due += seconds * clock.perSecond;
        // A game that runs as fast as its movies must not skip a step when a frame comes a little early.
        clock.steps = int(std::min(clock.due + 0.1f, most));
        if (clock.steps > 0) clock.due = std::min(clock.due - float(clock.steps), 0.5f);
    }
}

int Stage::stepsNow(const MovieClip& clip) {
    const float speed = clip.definition().framesPerSecond;
    for (const Clock& clock : clocks_)
        if (clock.perSecond == speed) return clock.steps;
    clocks_.push_back({speed, 0, 1});
    return 1;
}

void Stage::tick(float seconds) {
    static const Name enterFrame("enterFrame");
    advanceClocks(seconds);
    std::vector<std::shared_ptr<MovieClip>> clips = std::move(ticking_);
    clips.clear();
    findTicking(clips);

    Event event(enterFrame);
    event.target = this;
    deliver(event, Phase::Target);
    for (const auto& clip : clips) {
        if (clip->stage() != this || !clip->hasListener(enterFrame)) continue;
        Event own(enterFrame);
        own.target = clip.get();
        clip->deliver(own, Phase::Capture);
        clip->deliver(own, Phase::Target);
    }
    int most = 1;
    for (int step = 0; step < most; step++) {
        for (const auto& clip : clips) {
            const int own = clip->stage() == this ? stepsNow(*clip) : 0;
            most = std::max(most, own);
            if (step < own) clip->step(false);
        }
        for (const auto& clip : clips)
            if (clip->stage() == this) clip->runScripts();
    }
    Tweener::shared().tick(seconds);
    clips.clear();
    ticking_ = std::move(clips);
}

const DrawList& Stage::paint() {
    painter_.start(screen_.width, screen_.height, screen_.scale());
    painter_.draw(*this);
    countDrawing();
    return painter_.list();
}

// ---- fingers

using Paths = QuenCore::Scratch<std::shared_ptr<DisplayObject>>;

std::shared_ptr<DisplayObject> Stage::objectUnder(Point point) {
    DisplayObject* hit = DisplayContainer::pick(matrix().inverse().apply(point));
    return hit && hit != this ? std::static_pointer_cast<DisplayObject>(hit->shared_from_this()) : nullptr;
}

Stage::Path Stage::pathAt(Point point) {
    Path path = Paths::take();
    const std::shared_ptr<DisplayObject> hit = objectUnder(point);
    for (DisplayObject* object = hit ? hit.get() : this; object; object = object->parent())
        path.push_back(std::static_pointer_cast<DisplayObject>(object->shared_from_this()));
    return path;
}

// A thumb slips while it taps: until it has gone farther than that, it is still on what it came down on.
Stage::Path Stage::pathOf(const Press& press, Point point) {
    Path path = pathAt(point);
    const auto& pressed = press.began.front();
    if ((point - press.start).length() > kSlip * screen_.scale() || std::ranges::find(path, pressed) != path.end())
        return path;
    Path started = pathAt(press.start);
    if (started.front() == pressed) path.swap(started);
    Paths::give(std::move(started));
    return path;
}

bool Stage::isPressed(const DisplayObject& object) const {
    for (const Press& press : presses_)
        for (const auto& pressed : press.began)
            if (!press.lost && pressed.get() == &object) return true;
    return false;
}

void Stage::touch(const Touch& touch) {
    const std::shared_ptr<EventDispatcher> alive = weak_from_this().lock();
    pointer_ = touch.point;
    const auto press =
        std::find_if(presses_.begin(), presses_.end(), [&](const Press& p) { return p.id == touch.finger; });
    if (touch.phase == Touch::Phase::Down) {
        if (press != presses_.end()) presses_.erase(press); // its end got lost
        return fingerDown(touch);
    }
    if (press == presses_.end()) return;
    if (touch.phase == Touch::Phase::Move) return fingerMoved(*press, touch);
    Press ended = std::move(*press);
    presses_.erase(press);
    if (touch.phase == Touch::Phase::Cancel) {
        leave(ended.over, {}, touch);
        ended.lost = true;
    }
    fingerUp(std::move(ended), touch);
}

void Stage::turnWheel(Point point, float notches) {
    const std::shared_ptr<DisplayObject> under = objectUnder(point);
    if (!under) return;
    MouseEvent event("mouseWheel");
    event.x = point.x;
    event.y = point.y;
    event.notches = notches;
    under->dispatch(event);
}

void Stage::send(const char* type, const Path& path, const Touch& touch) {
    MouseEvent event{Name(type)};
    event.x = touch.point.x;
    event.y = touch.point.y;
    event.touchId = touch.finger;
    path.front()->dispatch(event);
}

void Stage::leave(const Path& from, const Path& to, const Touch& touch) {
    static const Name mouseLeave("mouseLeave");
    for (const auto& object : from) {
        if (object.get() == this || !object->hasListener(mouseLeave)) continue;
        if (std::find(to.begin(), to.end(), object) != to.end()) continue;
        MouseEvent event(mouseLeave, false);
        event.x = touch.point.x;
        event.y = touch.point.y;
        event.touchId = touch.finger;
        object->dispatch(event);
    }
}

// The field that a press begins to write in, or null. A frame passes its presses on to the field in it, also those on
// its icon: it is a clip that takes them on its whole box.
static std::shared_ptr<TextField> fieldOf(const std::vector<std::shared_ptr<DisplayObject>>& pressed) {
    const auto editable = [](const std::shared_ptr<DisplayObject>& object) {
        const auto field = std::dynamic_pointer_cast<TextField>(object);
        return field && field->editable ? field : nullptr;
    };
    if (const auto field = editable(pressed.front())) return field;
    for (const auto& object : pressed) {
        const auto* clip = dynamic_cast<const MovieClip*>(object.get());
        if (!clip || !clip->definition().boxTakesPresses) continue;
        for (int i = 0; i < clip->childCount(); ++i)
            if (const auto field = editable(clip->childAt(i))) return field;
        break;
    }
    return nullptr;
}

void Stage::fingerDown(const Touch& touch) {
    Path path = pathAt(touch.point);
    presses_.push_back({touch.finger, Paths::take(), Paths::take(), touch.point});
    presses_.back().began = presses_.back().over = path;
    setFocus(fieldOf(path));
    send("mouseDown", path, touch);
    Paths::give(std::move(path));
}

void Stage::fingerMoved(Press& press, const Touch& touch) {
    if (press.lost) return send("mouseMove", {press.began.back()}, touch);
    Path now = pathOf(press, touch.point), before = Paths::take();
    before.swap(press.over); // handlers may change the list of presses
    press.over = now;
    leave(before, now, touch);
    send("mouseMove", now, touch);
    Paths::give(std::move(before));
    Paths::give(std::move(now));
}

void Stage::fingerUp(Press press, const Touch& touch) {
    if (press.lost) return send("mouseUp", {press.began.back()}, touch);
    Path released = pathOf(press, touch.point);
    leave(press.over, released, touch);
    // A card that was dragged takes no presses: letting it go is no click.
    bool clicks = true;
    for (const auto& object : press.began)
        clicks = clicks && object->mouseEnabled && object->visible() && object->stage() == this;
    const unsigned newest = newestListener();
    send("mouseUp", released, touch);
    if (clicks) click(press, released, touch, newest);
    for (Path* path : {&press.began, &press.over, &released}) Paths::give(std::move(*path));
}

// Goes to the deepest object that was under the finger at both ends of the press. Who began to listen during the
// "mouseUp" does not hear it: a screen that a button opened would take the same tap.
void Stage::click(const Press& press, const Path& released, const Touch& touch, unsigned newestListener) {
    static const Name type("click");
    MouseEvent event(type);
    event.x = touch.point.x;
    event.y = touch.point.y;
    event.touchId = touch.finger;
    event.newestListener_ = newestListener;
    for (const auto& object : press.began) {
        if (std::find(released.begin(), released.end(), object) == released.end()) continue;
        bool stands = object->stage() == this;
        for (const DisplayObject* above = object.get(); above; above = above->parent())
            stands = stands && above->visible();
        if (stands) return object->dispatch(event);
        // The button has closed its screen: only the stage is told.
        event.target = object.get();
        deliver(event, Phase::Capture);
        deliver(event, Phase::Target);
        return;
    }
}

void Stage::cancelPress(int finger) {
    const auto press = std::ranges::find(presses_, finger, &Press::id);
    if (press == presses_.end() || std::exchange(press->lost, true)) return;
    const Path began = press->began; // handlers may change the list of presses
    leave(began, {}, {finger, Touch::Phase::Cancel, pointer_});
}

// ---- focus

void Stage::setFocus(const std::shared_ptr<TextField>& field) {
    if (focus() == field) return;
    takeFocus(field);
    if (!field || focus() != field) return; // who heard of the loss has chosen another one
    FocusEvent in("focusIn");
    field->dispatch(in);
}

void Stage::takeFocus(const std::shared_ptr<TextField>& field) {
    const std::shared_ptr<TextField> old = focus();
    if (old == field) return;
    focus_ = field;
    if (!old) return;
    FocusEvent out("focusOut");
    old->dispatch(out);
}

} // namespace movie
