// Figures, letters and pictures as triangles for one scale on the screen. Edges fade out over one pixel, so that they
// are smooth without multisampling. A mesh stays good while its object only moves.
#pragma once

#include "platform/movie/draw/DrawList.h"
#include "platform/movie/draw/Figure.h"

#include <memory>
#include <optional>

namespace movie {

struct Mesh {
    struct Part {
        int page;                // of the atlas; -1 = any, only its white pixel is used
        std::uint32_t lastIndex; // one past it
    };

    std::vector<Vertex> vertices; // pixels from the object's origin on the screen
    std::vector<std::uint32_t> indices;
    std::vector<Part> parts;
    Rect extent;
    std::uint64_t look = 0; // differs when any vertex does

    void clear();
    void finish(); // fills the last two
};

// Stretched objects whose margins keep their size: maps points of the object's space before its matrix.
struct Slices {
    Matrix place;                                   // of what is drawn in the object's space
    Rect box;                                       // the object's extent
    float left = 0, top = 0, right = 0, bottom = 0; // margins in the parent's units
    float scaleX = 1, scaleY = 1;                   // the object's own

    Point apply(Point p) const;
    bool operator==(const Slices&) const = default;
};

// The side of a line on which things are drawn: an edge of a window or of a mask.
struct Border {
    Point at, normal; // some point on the line; inwards
    bool soft;        // fades out over one pixel

    float depth(Point p) const { return dot(normal, p - at); }
    float fade() const { return soft ? 0.5f : 0.0f; } // on each side
};

// What is left of a mesh inside some borders, from the same origin.
struct ClippedMesh {
    Mesh mesh;
    std::vector<Border> borders; // none: it has to be cut anew
};

// A mesh and what it was made for.
struct MeshCache {
    Mesh mesh;
    std::unique_ptr<ClippedMesh> clipped; // good while mesh and borders move together
    Matrix matrix;
    Tone tone;
    std::optional<Slices> slices;
    unsigned generation = 0; // of the atlas
    bool stale = true;       // set it when the content changes
};

// Of a rectangle or an oval, in the figure's space, as finely as `matrix` needs it.
void addRoundedOutline(std::vector<Point>& outline, const Figure& figure, const Matrix& matrix);

class MeshBuilder {
public:
    explicit MeshBuilder(Atlas& atlas) : atlas_(atlas) {}

    // `matrix` leads from the figure's space to screen pixels; its translation is ignored.
    void add(Mesh& mesh, const Figure& figure, const Matrix& matrix, const Tone& tone, const Slices* slices);
    // A rectangle that shows `source` (shares of a texture).
    void addPicture(Mesh& mesh, const Rect& box, const Rect& source, const Matrix& matrix, const Tone& tone,
                    const Slices* slices);

private:
    struct Paint; // how a vertex gets its colour and place in the atlas

    void addRounded(Mesh& mesh, const Figure& figure, const Matrix& matrix, const Tone& tone, const Slices* slices);
    void addRegion(Mesh& mesh, const Region& region, const Matrix& matrix, const Slices* slices, const Paint& paint);
    Paint paint(const Fill& fill, const Rect& box, const Tone& tone);

    Atlas& atlas_;
    Region scratch_;
    std::vector<Point> corners_;
};

} // namespace movie
