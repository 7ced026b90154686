// What a movie file says about its clips, ready to make instances of. Frames are numbered from 1.
#pragma once

#include "platform/movie/Color.h"
#include "platform/movie/DisplayObject.h"
#include "platform/movie/Layout.h"
#include "platform/movie/draw/Figure.h"
#include "platform/movie/text/TextLayout.h"

#include "core/Value.h"

#include <memory>
#include <string>
#include <vector>

namespace movie {

struct ClipDefinition;

struct Section {
    Name label;
    int first = 1, last = 1;
    bool loops = false;  // from its last frame to its first
    bool runsOn = false; // into the next section
    bool still = false;  // only a go-to moves it
};

struct FrameLabel {
    Name label;
    int frame;
};

struct ActionRecord {
    std::string className;
    std::vector<std::pair<std::string, QuenCore::Value>> properties;
};

struct TextLook {
    std::string text;
    std::string key; // what the localisation is asked for; `text` stands in where it has none
    std::string font;
    float size = 34;
    Color color, edge;
    float edgeWidth = 0;
    Align align = Align::LEFT;
    VerticalAlign verticalAlign = VerticalAlign::TOP;
    float width = 0, height = 0;
    bool operator==(const TextLook&) const = default;
};

struct ImageLook {
    std::string uri;
    float width = 0, height = 0;
    bool operator==(const ImageLook&) const = default;
};

// How something stands in its clip at one frame.
struct Look {
    float x = 0, y = 0, scaleX = 1, scaleY = 1, rotation = 0, skew = 0;
    float alpha = 1, gray = 0;
    bool visible = true;
    ColorTransform transform;
    std::optional<Rect> window;
    // One of these, by the kind of the placement; none for clips.
    std::shared_ptr<const Figure> figure;
    std::shared_ptr<const TextLook> text;
    std::shared_ptr<const ImageLook> image;
    Matrix matrix() const { return placeMatrix(x, y, scaleX, scaleY, rotation, skew); }
    bool operator==(const Look&) const;
};

// What an object is, whatever the frame.
struct Traits {
    bool mouse = true, mouseChildren = true;
    bool camera = true;
    bool spill = false;
    std::shared_ptr<const UserData> data;
};

// One item of a clip: the same object for the life of the clip.
struct Placement {
    enum class Kind : std::uint8_t { Clip, Text, Shape, Image };

    Kind kind = Kind::Clip;
    Name name;
    std::shared_ptr<const ClipDefinition> clip;
    Traits traits;
    Name mask; // the sibling that masks it
    std::shared_ptr<const Lengths> lengths;
    // Of text fields.
    bool wraps = false, fits = true, editable = false, multiline = false;
    int maxCharacters = 0;

    std::vector<Look> looks;
    std::vector<std::uint16_t> lookAt; // by frame - 1; empty = always the first
    std::vector<bool> stands;          // by frame - 1; empty = on all frames

    const Look& look(int frame) const {
        return lookAt.empty() ? looks.front() : looks[lookAt[static_cast<std::size_t>(frame - 1)]];
    }
    bool standsAt(int frame) const { return stands.empty() || stands[static_cast<std::size_t>(frame - 1)]; }
};

// Changes for the shape of the screen: the same clip with other values.
struct Profile {
    float from; // height / width
    std::shared_ptr<const ClipDefinition> clip;
};

struct ClipDefinition {
    std::string file;
    std::string symbol; // empty for inline clips
    float framesPerSecond = 30;

    std::vector<Section> sections;                     // never empty
    std::vector<FrameLabel> labels;                    // by frame
    std::vector<Placement> placements;                 // lowest first
    std::vector<std::pair<int, ActionRecord>> actions; // by frame

    std::optional<Rect> box; // counts in the size and stays when code removes all children
    bool boxTakesPresses = false;
    std::optional<Margins> grid;
    Traits traits;
    Point baseline{1080, 1920};
    bool needsLayout = false; // something in it depends on the window
    std::vector<Profile> profiles;

    int frames() const { return sections.back().last; }
    const Section& sectionAt(int frame) const;
    int frameOf(Name label) const; // 0 if there is none
    // What stands on a frame as the file has it.
    const Extent& extent(int frame) const;

private:
    mutable std::vector<std::optional<Extent>> extents_;
};

} // namespace movie
