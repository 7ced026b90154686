// Fits what a clip holds to the screen: by the shape of the window (profiles) and by distances from its edges
// (lengths).
#pragma once

#include "platform/movie/Geometry.h"

#include <optional>
#include <string_view>

namespace movie {

class DisplayObject;
class MovieClip;
class Stage;

// In design units or as a share of the stage area: 120, "15%".
struct Length {
    float value = 0;
    bool share = false;

    static Length parse(std::string_view text);
    float of(float whole) const { return share ? value * whole : value; }
    bool operator==(const Length&) const = default;
};

struct Lengths {
    // Distances of the object's edges from those of the stage area.
    std::optional<Length> left, top, right, bottom;
    std::optional<Length> centerX, centerY; // from the middle of one to the middle of the other
    std::optional<Length> width, height;
    bool fill = false; // the whole window with its margins
    bool tall = false; // scaled evenly about the top middle until 1920 units fill the window's height

    // "left", "centerX", ...; null for any other name.
    std::optional<Length>* find(std::string_view name);
    bool operator==(const Lengths&) const = default;
};

// What the window leaves to the design area of 1080 x 1920 units.
struct Screen {
    static constexpr float kWidth = 1080, kHeight = 1920;

    float width = kWidth, height = kHeight; // pixels
    float scale() const { return std::min(width / kWidth, height / kHeight); }
    float margin() const { return (width - kWidth * scale()) / 2; } // pixels left and right of the design area
    // In design units: as wide as the design area, as high as the window.
    Point local() const { return {kWidth, height / scale()}; }
    bool operator==(const Screen&) const = default;

    // That of the game. Clips are laid out for it before they are on a stage.
    static Screen& current();
};

class Layout {
public:
    // The class of the action by which the first frame of a movie says that it lays itself out.
    static constexpr const char* kInitAction = "InitLayoutOP";

    explicit Layout(MovieClip& clip, Point baseline = {Screen::kWidth, Screen::kHeight});

    MovieClip& target() const { return clip_; }
    Point baseline() const { return baseline_; }
    void setBaseline(Point size) { baseline_ = size; }
    Point localScreenSize() const { return screen_.local(); }

    // The size in pixels that the clip was last laid out for.
    Point seenSize() const { return seen_; }
    void recordBase() { seen_ = {screen_.width, screen_.height}; }
    // Takes the new size, lays everything out and sends "layout" to the clip.
    void resize(float width, float height);
    // Sets what the file says for windows of this shape.
    void applyProfile();
    // Places one child by its lengths. Without any nothing happens.
    void apply(DisplayObject& child);
    void applyAll();
    void applyWithAllBelow(DisplayObject& child);
    // Scales the clip so that its baseline fits into the local screen size.
    void scaleStage();

    static Lengths& lengthsOf(DisplayObject& child);

private:
    void applyBelow(DisplayObject& object);

    MovieClip& clip_;
    Point baseline_;
    Screen screen_;
    Point seen_;
};

} // namespace movie
