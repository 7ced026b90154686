// The root of the display tree: takes the fingers, gives each frame its step, and knows which text is being typed.
#pragma once

#include "platform/gestures/Input.h"
#include "platform/movie/MovieClip.h"
#include "platform/movie/draw/Painter.h"

#include <array>
#include <span>

namespace movie {

class TextField;

using gestures::Touch; // here with global points, from the upper left corner

class Stage : public DisplayContainer {
public:
    static constexpr float kSlip = 24; // design units that a thumb may go while it taps

    Stage();
    ~Stage() override;

    // Fits the design area into a window of that many pixels, lays all clips out again and sends "resize".
    void fit(float width, float height);
    const Screen& screen() const { return screen_; }
    float screenWidth() const { return Screen::kWidth * screen_.scale(); }
    float screenHeight() const { return screen_.height; }

    // ---- one frame: the fingers first, then the step, then, after the game's own work, the drawing
    void touch(const Touch& touch);
    void turnWheel(Point point, float notches); // sends "mouseWheel" to what lies there
    void tick(float seconds);                   // unscaled time
    const DrawList& paint();

    // The pointer in pixels; mouseX and mouseY count from the stage's place, not in its units.
    Point pointer() const { return pointer_; }
    void setPointer(Point point) { pointer_ = point; }
    float mouseX() const override { return pointer_.x - x(); }
    float mouseY() const override { return pointer_.y - y(); }

    // The topmost object that a press there would go to; never the stage.
    std::shared_ptr<DisplayObject> objectUnder(Point point);
    bool isPressed(const DisplayObject& object) const;
    // All that this finger presses hears "mouseLeave"; only the stage hears the rest of the press.
    void cancelPress(int finger);
    // At the end: the path of a press holds the stage itself.
    void forgetPresses() { presses_.clear(); }

    // The text field being edited, or null.
    std::shared_ptr<TextField> focus() const { return focus_.lock(); }
    void setFocus(const std::shared_ptr<TextField>& field);

    Painter& painter() { return painter_; }
    // How often any stage has been drawn: what a go-to shows must be seen before the timeline goes on.
    static unsigned drawings();
    static void countDrawing(); // when nobody looks, and one is left out

protected:
    friend class TextField;

private:
    using Path = std::vector<std::shared_ptr<DisplayObject>>; // an object and all above it, the stage last

    struct Press {
        int id;
        Path began;        // under the finger when it came down
        Path over;         // now
        Point start;       // where it came down
        bool lost = false; // taken away: only the stage hears the rest
    };
    struct Clock { // steps of the timelines that run at one speed
        float perSecond;
        float due = 0;
        int steps = 0;
    };

    void takeFocus(const std::shared_ptr<TextField>& field); // without telling the new one

    Path pathAt(Point point);
    Path pathOf(const Press& press, Point point);
    void send(const char* type, const Path& path, const Touch& touch);
    void leave(const Path& from, const Path& to, const Touch& touch);
    void fingerDown(const Touch& touch);
    void fingerMoved(Press& press, const Touch& touch);
    void fingerUp(Press press, const Touch& touch);
    void click(const Press& press, const Path& released, const Touch& touch, unsigned newestListener);
    void advanceClocks(float seconds);
    int stepsNow(const MovieClip& clip);

    Screen screen_;
    Point pointer_;
    std::vector<Press> presses_;
    std::weak_ptr<TextField> focus_;
    std::vector<std::shared_ptr<MovieClip>> ticking_; // kept for its memory
    std::vector<Clock> clocks_;
    std::array<float, 2> lastFrames_{}; // s
    Painter painter_;
};

} // namespace movie
