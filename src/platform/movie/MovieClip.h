// A sprite with a timeline. Frames count from 1; what frame numbers come from arithmetic are truncated and clamped.
#pragma once

#include "platform/movie/Layout.h"
#include "platform/movie/Sprite.h"

namespace movie {

struct ActionRecord;
struct ClipDefinition;
struct FrameLabel;
struct Look;
struct Placement;
class MovieFile;
class ResourceLoader;

// What runs in the frames of a movie. Register classes with Action::registerClass.
class ActionMachine {
public:
    explicit ActionMachine(MovieClip* clip) : movieClip(clip) {}
    MovieClip* movieClip;
};

class Action {
public:
    virtual ~Action() = default;
    virtual void unserialiseProp(std::string_view name, const QuenCore::Value& value) = 0; // each stored property
    virtual void run(ActionMachine& machine) = 0;

    template<class T>
    static void registerClass(std::string name) {
        registerMaker(std::move(name), [] { return std::unique_ptr<Action>(std::make_unique<T>()); });
    }
    static void registerMaker(std::string name, std::function<std::unique_ptr<Action>()> make);
    // Null for an unknown class, which is logged once.
    static std::unique_ptr<Action> make(const ActionRecord& record);
};

class MovieClip : public Sprite {
public:
    MovieClip(); // empty
    // "file.swf:Symbol", optionally with ":label" to stop at. A missing symbol gives an empty clip and a log line.
    explicit MovieClip(std::string_view path);
    MovieClip(std::shared_ptr<MovieFile> file, std::shared_ptr<const ClipDefinition> definition);
    ~MovieClip() override;

    // The same symbol in its first state, without anything that code changed here; at (0, 0) and true size.
    std::shared_ptr<MovieClip> newInstance() const;

    // ---- where it comes from
    const std::string& fileName() const;
    const std::string& symbolName() const; // empty for inline clips
    std::shared_ptr<ResourceLoader> resourceLoader() const;
    const ClipDefinition& definition() const { return *definition_; }
    const std::shared_ptr<const ClipDefinition>& definitionPointer() const { return definition_; }

    // ---- timeline
    int currentFrame() const { return frame_; }
    int totalFrames() const;
    Name currentLabel() const; // the last one at or before the current frame
    const std::vector<FrameLabel>& labels() const;
    int frameOf(std::string_view label) const; // 0 if there is none
    bool hasLabel(std::string_view label) const { return frameOf(label) > 0; }

    enum class State : std::int8_t { Backward = -1, Stopped = 0, Forward = 1 };
    State state() const { return state_; }
    bool isPlaying() const { return state_ != State::Stopped; }
    bool isAtLastFrame() const { return frame_ == totalFrames(); }
    bool looping = true; // false: looping sections end too

    void gotoAndStop(double frame);
    void gotoAndStop(std::string_view label); // an unknown one stops it where it is
    void gotoAndPlay(double frame);
    void gotoAndPlay(std::string_view label); // an unknown one changes nothing
    void play();
    void playBackwards(); // to the start of the section
    void stop();
    void playAll(); // this clip and all below
    void stopAll();
    void rewindAll(); // and stop

    // ---- frame scripts: run when playing enters the frame, never for a go-to. Here frames count from 0.
    // False if there is no such frame.
    bool addFrameScript(int index, const Listener& script, bool once = false);
    bool addFrameScript(std::string_view label, const Listener& script, bool once = false);
    void removeFrameScript(int index, const Listener& script);
    void removeFrameScript(std::string_view label, const Listener& script);
    std::vector<const ActionRecord*> actionsAt(int frame) const;

    // That of this clip or of the nearest clip above. Clips on the stage or on one of its layers have one.
    Layout* layout() const;
    Layout& makeLayout(Point baseline);

    // Lives as long as this clip, or until it is given another one: what code has made for it.
    void keep(std::shared_ptr<void> companion) { companion_ = std::move(companion); }

    // For a clip without a definition: what sourceWidth and sourceHeight tell.
    void setSourceSize(float width, float height);

protected:
    friend class Layout;
    friend class Stage;

    void route(Event& event) override;
    void setStage(Stage* stage) override;
    Extent measureSource() const override;
    void addIfTicking(std::vector<std::shared_ptr<MovieClip>>& clips) override;
    void onListenerAdded(Name) override { wake(); }

private:
    struct Slot {
        std::shared_ptr<DisplayObject> object; // made when it first appears
        bool placed = false;                   // by the timeline; elsewhere by now: code has taken it
        bool masked = false;                   // has got the mask that the file names
    };
    struct FrameScript {
        int frame;
        Listener listener;
        bool once;
    };

    // ---- children (MovieClip.cpp)
    void build();
    std::shared_ptr<DisplayObject> make(const Placement& placement, int frame);
    void place(std::size_t index);
    void bindMasks();
    void enterFrame(int frame); // children and their looks; no scripts
    static void applyChanges(DisplayObject& object, const Look& from, const Look& to);
    void applyProfiles(float heightToWidth);
    void useDefinition(const std::shared_ptr<const ClipDefinition>& definition); // the same clip with other values

    // ---- playing (Timeline.cpp)
    int frameFrom(double number) const;
    int frameAfter(State direction) const; // 0 = playing ends here
    void jump(int frame, bool playing);
    void setState(State state);
    std::vector<std::shared_ptr<MovieClip>> clipsBelow();
    bool wantsTick() const;
    void step(bool evenIfUnseen); // one frame on, if it plays
    void runScripts();
    void runActions();

    std::shared_ptr<MovieFile> file_;
    std::shared_ptr<const ClipDefinition> definition_;
    std::shared_ptr<const ClipDefinition> authored_; // differs when the window's shape has called for a profile
    std::vector<Slot> slots_;                        // one for each placement
    std::vector<FrameScript> scripts_;
    std::unique_ptr<Layout> layout_;
    std::shared_ptr<void> companion_;
    std::optional<Point> sourceSize_;
    int frame_ = 1;
    State state_ = State::Forward;
    bool entered_ = false;    // playing has led to a frame whose scripts have not run
    bool actionsDue_ = false; // of the present frame
    unsigned jumpedAt_ = 0;   // drawings there had been at the last go-to, which the next tick must not pass unseen
};

} // namespace movie
