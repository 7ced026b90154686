// Quads that are made anew for each picture: particles, lines, trails. All of a picture go to the GPU in one piece.
#pragma once

#include "platform/engine/Maths.h"

#include <vector>

namespace engine {

struct StreamVertex {
    Vector3 position;
    Vector2 uv;
    Color32 color;
};

class QuadStream {
public:
    ~QuadStream();

    void clear() { vertices_.clear(); }
    int count() const { return int(vertices_.size() / 4); }
    // Four corners, round the quad. Good until the next call.
    StreamVertex* add() {
        vertices_.resize(vertices_.size() + 4);
        return &vertices_[vertices_.size() - 4];
    }

    void upload();
    void draw(int first, int count) const;

private:
    void growIndices();

    std::vector<StreamVertex> vertices_;
    unsigned array_ = 0, buffer_ = 0, indices_ = 0;
    int indexed_ = 0; // quads that the indices are made for
};

// Binds an array whose vertices are `buffer`'s.
void describeStream(unsigned array, unsigned buffer);

} // namespace engine
