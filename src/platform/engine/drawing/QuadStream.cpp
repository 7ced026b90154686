/*
 * Gathers quads on the CPU and sends them to OpenGL as one vertex buffer, with an index buffer
 * that makes two triangles of each four corners. For each picture the calls run clear, add for
 * each quad, upload, then draw for ranges of quads. The GL objects come with the first upload that
 * has vertices, and the indices are rebuilt only when the quads outgrow them.
 */
#include "platform/engine/drawing/QuadStream.h"

#include "platform/engine/drawing/Gpu.h"
#include "platform/engine/drawing/Programs.h"

#include <epoxy/gl.h>

#include <algorithm>
#include <cstddef>
#include <cstdint>

namespace engine {

namespace {

const void* at(size_t offset) { return reinterpret_cast<const void*>(offset); }

} // namespace

void describeStream(unsigned array, unsigned buffer) {
    gpu::bindVertexArray(array);
    glBindBuffer(GL_ARRAY_BUFFER, buffer);
    constexpr GLsizei size = sizeof(StreamVertex);
    for (const unsigned input : {Input::Position, Input::Uv0, Input::Color}) glEnableVertexAttribArray(input);
    glVertexAttribPointer(Input::Position, 3, GL_FLOAT, false, size, at(offsetof(StreamVertex, position)));
    glVertexAttribPointer(Input::Uv0, 2, GL_FLOAT, false, size, at(offsetof(StreamVertex, uv)));
    // Normalized: a byte of 255 reaches the program as 1.0.
    glVertexAttribPointer(Input::Color, 4, GL_UNSIGNED_BYTE, true, size, at(offsetof(StreamVertex, color)));
}

QuadStream::~QuadStream() {
    gpu::deleteVertexArray(array_);
    gpu::deleteBuffer(buffer_);
    gpu::deleteBuffer(indices_);
}

void QuadStream::upload() {
    if (vertices_.empty()) return;
    if (!array_) {
        glGenVertexArrays(1, &array_);
        glGenBuffers(1, &buffer_);
        glGenBuffers(1, &indices_);
        describeStream(array_, buffer_);
        // The vertex array remembers this binding, so growIndices and draw need only the array
        // bound.
        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indices_);
    }
    gpu::bindVertexArray(array_);
    if (count() > indexed_) growIndices();
    glBindBuffer(GL_ARRAY_BUFFER, buffer_);
    glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(vertices_.size() * sizeof(StreamVertex)), vertices_.data(),
                 GL_STREAM_DRAW);
}

void QuadStream::growIndices() {
    // Twice the need, so that growth stays rare: 100 quads give 1024, 600 give 1200.
    indexed_ = std::max(count() * 2, 1024);
    std::vector<std::uint32_t> corners;
    for (std::uint32_t v = 0; v < std::uint32_t(indexed_) * 4; v += 4) {
        // Quad 1 has corners 4 to 7 and becomes 4, 5, 6 and 4, 6, 7.
        corners.insert(corners.end(), {v, v + 1, v + 2, v, v + 2, v + 3});
    }
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(corners.size() * 4), corners.data(), GL_STATIC_DRAW);
}

void QuadStream::draw(int first, int count) const {
    gpu::bindVertexArray(array_);
    // Counted in quads: first = 3 starts at byte 3 * 6 * 4 = 72.
    glDrawElements(GL_TRIANGLES, count * 6, GL_UNSIGNED_INT, at(size_t(first) * 6 * 4));
}

} // namespace engine
