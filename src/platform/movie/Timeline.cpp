// How clips play: go-tos, steps, the scripts and actions of frames.
#include "platform/movie/Definition.h"
#include "platform/movie/MovieClip.h"
#include "platform/movie/Stage.h"

#include "core/Log.h"

#include <map>
#include <set>

namespace movie {
namespace {

const Name kEnterFrame("enterFrame"), kStopped("stopped"), kScript("frameScript");

// Clips have their layout from the start: this action only lets code see that the movie asks for one of its own.
class InitLayout : public Action {
public:
    void unserialiseProp(std::string_view, const QuenCore::Value&) override {}
    void run(ActionMachine&) override {}
};

using ActionMaker = std::function<std::unique_ptr<Action>()>;

std::map<std::string, ActionMaker, std::less<>>& actionClasses() {
    // Built on first use, so registerMaker() finds the map whenever it is called.
    static std::map<std::string, ActionMaker, std::less<>> classes{
        {Layout::kInitAction, [] { return std::make_unique<InitLayout>(); }}};
    return classes;
}

} // namespace

void Action::registerMaker(std::string name, std::function<std::unique_ptr<Action>()> make) {
    // A second maker under the same name replaces the first, the built-in one included.
    actionClasses()[std::move(name)] = std::move(make);
}

std::unique_ptr<Action> Action::make(const ActionRecord& record) {
    const auto found = actionClasses().find(record.className);
    if (found == actionClasses().end()) {
        // Remembers the names already reported: a frame may be entered again and again, but its
        // unknown class is logged once. The caller gets null and has to pass over the action.
        static std::set<std::string> missing;
        if (missing.insert(record.className).second)
            QuenCore::Log::Warn("no movie action of class " + record.className);
        return nullptr;
    }
    std::unique_ptr<Action> action = found->second();
    for (const auto& [name, value] : record.properties) action->unserialiseProp(name, value);
    return action;
}

// ---- asking

Name MovieClip::currentLabel() const {
    Name label;
    // The last match wins, which relies on the labels being in the order of their frames. With
    // labels at 1 and 10, frame 5 gives the first and frame 12 the second; before the first label
    // the name stays empty.
    for (const FrameLabel& known : definition_->labels)
        if (known.frame <= frame_) label = known.label;
    return label;
}

// Frames count from 1, so 0 can stand for "no such label" and callers test for it.
int MovieClip::frameOf(std::string_view label) const { return label.empty() ? 0 : definition_->frameOf(Name(label)); }

std::vector<const ActionRecord*> MovieClip::actionsAt(int frame) const {
    std::vector<const ActionRecord*> actions;
    for (const auto& [at, action] : definition_->actions)
        if (at == frame) actions.push_back(&action);
    return actions;
}

// ---- moving by hand

int MovieClip::frameFrom(double number) const {
    if (!(number >= 1)) return 1; // also when it is no number
    // Compared before the cast, because a double beyond int's range can't be converted. 2.9 gives
    // frame 2, and 1e12 the last frame.
    return number >= totalFrames() ? totalFrames() : static_cast<int>(number);
}

void MovieClip::gotoAndStop(double frame) { jump(frameFrom(frame), false); }
void MovieClip::gotoAndPlay(double frame) { jump(frameFrom(frame), true); }

void MovieClip::gotoAndStop(std::string_view label) {
    if (const int frame = frameOf(label))
        jump(frame, false);
    else
        stop();
}

void MovieClip::gotoAndPlay(std::string_view label) {
    // An unknown label changes nothing here, while gotoAndStop() still stops the clip.
    if (const int frame = frameOf(label)) jump(frame, true);
}

void MovieClip::jump(int frame, bool playing) {
    // Keeps the clip alive to the end of the jump, even if a handler or action lets go of the last
    // other reference.
    const std::shared_ptr<EventDispatcher> alive = weak_from_this().lock();
    // A go-to runs the actions of its frame but not its frame scripts: runScripts() calls those
    // only after a step has set this.
    entered_ = false;
    jumpedAt_ = Stage::drawings();
    const State state = playing ? State::Forward : State::Stopped;
    if (playing) setState(state); // before the frame is entered: who hears of that may stop the clip
    // Asked before enterFrame() changes frame_. Going to the present frame doesn't repeat its
    // actions, unless they are still waiting for the stage.
    const bool enters = frame != frame_ || actionsDue_;
    enterFrame(frame);
    // If entering has led to another jump, the clip stands elsewhere and the actions of this frame
    // are no longer due.
    if (enters && frame_ == frame) runActions();
    if (!playing) setState(state);
}

void MovieClip::play() {
    // Where no frame follows, as at the end of a section that neither loops nor runs on, the call
    // changes nothing.
    if (frameAfter(State::Forward)) setState(State::Forward);
}

void MovieClip::playBackwards() {
    if (frameAfter(State::Backward)) setState(State::Backward);
}

void MovieClip::stop() { setState(State::Stopped); }

void MovieClip::setState(State state) {
    const bool stops = state == State::Stopped && state_ != State::Stopped;
    // Stored before the event goes out, so a listener finds the clip stopped and may start it
    // again. Stopping a clip that stands still sends nothing.
    state_ = state;
    if (isPlaying()) wake();
    if (!stops || !hasListener(kStopped)) return;
    Event event(kStopped);
    dispatch(event);
}

void MovieClip::playAll() {
    play();
    for (const auto& clip : clipsBelow()) clip->play();
}

void MovieClip::stopAll() {
    stop();
    for (const auto& clip : clipsBelow()) clip->stop();
}

void MovieClip::rewindAll() {
    gotoAndStop(1);
    for (const auto& clip : clipsBelow()) clip->gotoAndStop(1);
}

// The list holds owning pointers, so a handler that changes the tree while a caller walks it
// neither upsets the loop nor destroys a clip before its turn. Relies on collect() putting this
// clip first.
std::vector<std::shared_ptr<MovieClip>> MovieClip::clipsBelow() {
    std::vector<std::shared_ptr<DisplayObject>> subtree;
    collect(subtree);
    subtree.erase(subtree.begin()); // this clip
    std::vector<std::shared_ptr<MovieClip>> clips;
    for (const auto& object : subtree)
        if (auto clip = std::dynamic_pointer_cast<MovieClip>(object)) clips.push_back(std::move(clip));
    return clips;
}

// ---- stepping

int MovieClip::frameAfter(State direction) const {
    // 0 means that there is nowhere to go. In a section of frames 5 to 10, going forward from 10
    // gives 5 if both the section and the clip loop, otherwise 11 if the section runs on and the
    // clip has such a frame. Going backward ends at 5 and doesn't wrap.
    const Section& section = definition_->sectionAt(frame_);
    if (section.still || direction == State::Stopped) return 0;
    if (direction == State::Backward) return frame_ > section.first ? frame_ - 1 : 0;
    if (frame_ < section.last) return frame_ + 1;
    if (section.loops && looping) return section.first;
    return section.runsOn && frame_ < totalFrames() ? frame_ + 1 : 0;
}

bool MovieClip::wantsTick() const { return isPlaying() || actionsDue_ || hasListener(kEnterFrame); }

void MovieClip::addIfTicking(std::vector<std::shared_ptr<MovieClip>>& clips) {
    if (wantsTick()) clips.push_back(std::static_pointer_cast<MovieClip>(shared_from_this()));
}

void MovieClip::step(bool evenIfUnseen) {
    // A clip that has jumped since the last drawing is held back, or the frame it jumped to would
    // be left before it was seen.
    if (!isPlaying() || (!evenIfUnseen && jumpedAt_ == Stage::drawings())) return;
    if (const int next = frameAfter(state_)) {
        enterFrame(next);
        // Entering may have led to a jump elsewhere; then the scripts of this frame must not run.
        entered_ = frame_ == next;
    } else {
        setState(State::Stopped);
    }
}

void MovieClip::runScripts() {
    if (entered_ || actionsDue_) runActions();
    // Tested again, because the actions just run may have jumped, which clears it.
    if (!entered_) return;
    entered_ = false;
    if (scripts_.empty()) return;
    const int frame = frame_;
    // Scripts may add or remove scripts while they run, so the due ones are copied out. Those
    // meant for once are erased before the calls, so that a script that brings the clip back here
    // doesn't run them twice.
    std::vector<FrameScript> due;
    for (const FrameScript& script : scripts_)
        if (script.frame == frame) due.push_back(script);
    std::erase_if(scripts_, [&](const FrameScript& script) { return script.frame == frame && script.once; });
    Event event(kScript);
    event.target = event.currentTarget = this;
    for (const FrameScript& script : due) script.listener.call(event);
}

// The actions of frames that are entered off the stage wait for it: there their sounds are heard.
void MovieClip::runActions() {
    // While this is set, wantsTick() keeps asking for ticks and runScripts() tries again, until
    // the clip is on a stage.
    actionsDue_ = !definition_->actions.empty() && !stage();
    if (actionsDue_) wake();
    if (definition_->actions.empty() || actionsDue_) return;
    const std::shared_ptr<const ClipDefinition> definition = definition_; // actions may change the clip's
    // An action may move the clip; the remaining actions of the frame that was entered still run.
    const int frame = frame_;
    for (const auto& [at, record] : definition->actions) {
        if (at != frame) continue;
        ActionMachine machine(this);
        if (const auto action = Action::make(record)) action->run(machine);
    }
}

void MovieClip::route(Event& event) {
    Sprite::route(event);
    // Sent by hand: the game wants the clip, and all below it, one frame on at once.
    if (event.type != kEnterFrame) return;
    std::vector<std::shared_ptr<MovieClip>> clips = clipsBelow();
    clips.insert(clips.begin(), std::static_pointer_cast<MovieClip>(shared_from_this()));
    // All clips step before the first script runs, so that scripts find the others on their new
    // frames. Clips that appear through this step aren't in the list and wait for the next one.
    for (const auto& clip : clips) clip->step(true);
    for (const auto& clip : clips) clip->runScripts();
}

// ---- frame scripts

bool MovieClip::addFrameScript(int index, const Listener& script, bool once) {
    if (index < 0 || index >= totalFrames()) return false;
    // Indices count from 0 and frames from 1: index 0 is stored as frame 1.
    scripts_.push_back({index + 1, script, once});
    return true;
}

bool MovieClip::addFrameScript(std::string_view label, const Listener& script, bool once) {
    // An unknown label becomes index -1, which is refused with false.
    return addFrameScript(frameOf(label) - 1, script, once);
}

void MovieClip::removeFrameScript(int index, const Listener& script) {
    std::erase_if(scripts_,
                  [&](const FrameScript& known) { return known.frame == index + 1 && known.listener == script; });
}

void MovieClip::removeFrameScript(std::string_view label, const Listener& script) {
    // For an unknown label this looks for frame 0, which no stored script has, so nothing is
    // removed.
    removeFrameScript(frameOf(label) - 1, script);
}

} // namespace movie
