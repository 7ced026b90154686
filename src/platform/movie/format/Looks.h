// The changing keys of an item: read for one moment, and blended over the frames of a timeline.
#pragma once

#include "platform/movie/format/Frames.h"
#include "platform/movie/format/MovieFile.h"

#include <array>

namespace movie {

// The clip or symbol round an item, as far as the item's keys speak of it.
struct Holder {
    float width = 0, height = 0;
    Point corner; // upper left corner of its box, in its own space
    const Frames* frames = nullptr;
};

// What "keys" can change. Each part goes its own way over the frames.
enum class Part : std::uint8_t {
    At,
    Scale,
    Rotation,
    Matrix,
    Alpha,
    Show,
    Gray,
    Tint,
    Add,
    Fill,
    Line,
    Radius,
    Points,
    Window,
    Say,
    Font,
    Color,
    Edge,
    Align,
    Picture,
    Count
};

struct Moment {
    float x = 0, y = 0, width = 0, height = 0;
    float scaleX = 1, scaleY = 1, rotation = 0;
    std::optional<Matrix> matrix;
    float alpha = 1, gray = 0;
    bool show = true;
    Color tint = Color::white, add = Color::clear;
    Fill fill, line;
    float lineWidth = 0, radius = 0;
    std::vector<Point> points;
    std::optional<Rect> window;
    std::string say, key, font = "main", picture;
    float size = 34;
    Color color = Color::white, edge;
    float edgeWidth = 0;
    Align align = Align::LEFT;
    VerticalAlign verticalAlign = VerticalAlign::TOP;
};

class LookReader {
public:
    LookReader(const MovieFile& file, const Holder& holder, Fault fault)
        : file_(file), holder_(holder), fault_(std::move(fault)) {}

    // `kind` decides the default place and which key is the fill.
    Moment read(const QuenCore::ASObject& item, std::string_view kind) const;
    // The moments of all frames of the holder's timeline; one if nothing changes. `own`: what `read` gives.
    std::vector<Moment> readAll(const QuenCore::ASObject& item, std::string_view kind, const Moment& own) const;

    // A number, or "w" or "h" of the holder, also with one operation: "w-24".
    float number(const QuenCore::Value& value, float otherwise = 0) const;
    std::optional<Rect> rect(const QuenCore::Value& value) const;
    Color color(const QuenCore::Value& value, const Color& otherwise) const;
    Fill fill(const QuenCore::Value& value) const;

private:
    struct Place {
        int frame;
        Moment moment;
        std::array<bool, static_cast<std::size_t>(Part::Count)> sets;
    };

    void readText(Moment& moment, const QuenCore::ASObject& item) const;
    std::vector<Place> readPlaces(const QuenCore::ASObject& item, std::string_view kind) const;

    const MovieFile& file_;
    const Holder& holder_;
    Fault fault_;
};

} // namespace movie
