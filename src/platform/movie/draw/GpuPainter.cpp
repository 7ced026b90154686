#include "platform/movie/draw/GpuPainter.h"

#include "core/Errors.h"

#include <cstddef>
#include <epoxy/gl.h>

namespace movie {
namespace {

constexpr unsigned kMaskBits = 0x7F; // the game's own materials have the highest one

constexpr const char* kVertexShader = R"(#version 300 es
layout(location = 0) in vec2 place;
layout(location = 1) in vec2 spot;
layout(location = 2) in vec4 color;
uniform vec2 scale;
out vec2 uv;
out vec4 tint;
void main() {
    uv = spot;
    tint = color;
    gl_Position = vec4(place.x * scale.x - 1.0, 1.0 - place.y * scale.y, 0.0, 1.0);
}
)";

// Colours are multiplied by alpha all the way. What corners can't do to a picture's colours is done here.
constexpr const char* kFragmentShader = R"(#version 300 es
precision mediump float;
in vec2 uv;
in vec4 tint;
uniform sampler2D picture;
uniform bool mask;
uniform vec4 multiply, offset;
uniform float gray;
out vec4 result;
void main() {
    vec4 c = texture(picture, uv);
    if (gray >= 0.0) {
        c.rgb /= max(c.a, 0.004);
        c = clamp(c * multiply + offset, 0.0, 1.0);
        c.rgb = mix(c.rgb, vec3(dot(c.rgb, vec3(0.299, 0.587, 0.114))), gray) * c.a;
    }
    result = c * tint;
    if (mask && result.a < 0.5) discard;
}
)";

unsigned shader(unsigned kind, const char* source) {
    const unsigned made = glCreateShader(kind);
    glShaderSource(made, 1, &source, nullptr);
    glCompileShader(made);
    int good = 0;
    glGetShaderiv(made, GL_COMPILE_STATUS, &good);
    if (good) return made;
    char text[1000] = "";
    glGetShaderInfoLog(made, sizeof text, nullptr, text);
    throw QuenCore::InvalidOperationError(std::string("movie shader: ") + text);
}

} // namespace

GpuPainter::~GpuPainter() {
    if (!program_) return;
    glDeleteProgram(program_);
    glDeleteVertexArrays(1, &array_);
    glDeleteBuffers(1, &vertices_);
    glDeleteBuffers(1, &indices_);
    glDeleteTextures(static_cast<int>(pages_.size()), pages_.data());
}

void GpuPainter::prepare() {
    program_ = glCreateProgram();
    const unsigned parts[] = {shader(GL_VERTEX_SHADER, kVertexShader), shader(GL_FRAGMENT_SHADER, kFragmentShader)};
    for (const unsigned part : parts) glAttachShader(program_, part);
    glLinkProgram(program_);
    for (const unsigned part : parts) glDeleteShader(part);
    scale_ = glGetUniformLocation(program_, "scale");
    mask_ = glGetUniformLocation(program_, "mask");
    multiply_ = glGetUniformLocation(program_, "multiply");
    offset_ = glGetUniformLocation(program_, "offset");
    gray_ = glGetUniformLocation(program_, "gray");

    glGenVertexArrays(1, &array_);
    glGenBuffers(1, &vertices_);
    glGenBuffers(1, &indices_);
    glBindVertexArray(array_);
    glBindBuffer(GL_ARRAY_BUFFER, vertices_);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indices_);
    const auto attribute = [](unsigned number, int size, unsigned type, std::size_t at) {
        glEnableVertexAttribArray(number);
        glVertexAttribPointer(number, size, type, type == GL_UNSIGNED_BYTE, sizeof(Vertex),
                              reinterpret_cast<void*>(at));
    };
    attribute(0, 2, GL_FLOAT, offsetof(Vertex, x));
    attribute(1, 2, GL_FLOAT, offsetof(Vertex, u));
    attribute(2, 4, GL_UNSIGNED_BYTE, offsetof(Vertex, color));
}

void GpuPainter::upload(Atlas& atlas) {
    glActiveTexture(GL_TEXTURE0);
    for (const Atlas::Upload& upload : atlas.uploads()) {
        const auto page = static_cast<std::size_t>(upload.spot.page);
        while (pages_.size() <= page) {
            pages_.push_back(0);
            glGenTextures(1, &pages_.back());
            glBindTexture(GL_TEXTURE_2D, pages_.back());
            glTexStorage2D(GL_TEXTURE_2D, 1, GL_RGBA8, Atlas::kSide, Atlas::kSide);
            glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
            glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
            glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
            glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
        }
        glBindTexture(GL_TEXTURE_2D, pages_[page]);
        glTexSubImage2D(GL_TEXTURE_2D, 0, upload.spot.x, upload.spot.y, upload.spot.width, upload.spot.height, GL_RGBA,
                        GL_UNSIGNED_BYTE, upload.pixels.data());
    }
    atlas.uploads().clear();
}

void GpuPainter::setStencil(const DrawCall& call) {
    const bool mask = call.step != MaskStep::Draw;
    glUniform1i(mask_, mask);
    glColorMask(!mask, !mask, !mask, !mask);
    glStencilFunc(GL_EQUAL, call.maskDepth, kMaskBits);
    glStencilOp(GL_KEEP, GL_KEEP, !mask ? GL_KEEP : call.step == MaskStep::Enter ? GL_INCR : GL_DECR);
}

void GpuPainter::draw(const DrawList& list, Atlas& atlas, int width, int height) {
    if (!program_) prepare();
    upload(atlas);
    if (list.calls.empty()) return;
    glViewport(0, 0, width, height);
    glUseProgram(program_);
    glBindVertexArray(array_);
    glBindBuffer(GL_ARRAY_BUFFER, vertices_);
    const auto bytes = [](const auto& items) { return static_cast<GLsizeiptr>(items.size() * sizeof(items[0])); };
    glBufferData(GL_ARRAY_BUFFER, bytes(list.vertices), list.vertices.data(), GL_STREAM_DRAW);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, bytes(list.indices), list.indices.data(), GL_STREAM_DRAW);
    glDisable(GL_DEPTH_TEST);
    glDisable(GL_CULL_FACE);
    glEnable(GL_BLEND);
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    glEnable(GL_STENCIL_TEST);
    glStencilMask(kMaskBits);
    glUniform2f(scale_, 2.0f / static_cast<float>(width), 2.0f / static_cast<float>(height));
    for (const DrawCall& call : list.calls) {
        if (call.texture) continue;
        glBindTexture(GL_TEXTURE_2D, pages_[static_cast<std::size_t>(call.page)]);
        const bool plain = call.tone == Tone{};
        const ColorTransform& t = call.tone.transform;
        glUniform4f(multiply_, t.multiply.r, t.multiply.g, t.multiply.b, t.multiply.a);
        glUniform4f(offset_, t.offset.r, t.offset.g, t.offset.b, t.offset.a);
        glUniform1f(gray_, plain ? -1 : call.tone.gray);
        setStencil(call);
        glDrawElements(GL_TRIANGLES, static_cast<int>(call.indexCount), GL_UNSIGNED_INT,
                       reinterpret_cast<void*>(call.firstIndex * sizeof(std::uint32_t)));
    }
    glDisable(GL_STENCIL_TEST);
    glColorMask(true, true, true, true);
}

} // namespace movie
