#include "platform/movie/draw/GpuPainter.h"

#include "platform/engine/drawing/Gpu.h"
#include "platform/engine/drawing/Texture.h"

#include "core/Errors.h"

#include <cstddef>
#include <cstring>
#include <epoxy/gl.h>
#include <utility>

namespace movie {

namespace gpu = engine::gpu;

namespace {

constexpr std::uint8_t kMaskBits = 0x7F; // the game's own materials have the highest one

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

// Colours are multiplied by alpha all the way. This one draws nearly everything, so it does nothing else: without a
// graphics card each pixel pays for all that a program might do.
constexpr const char* kPlainShader = R"(#version 300 es
precision mediump float;
in vec2 uv;
in vec4 tint;
uniform sampler2D picture;
out vec4 result;
void main() { result = texture(picture, uv) * tint; }
)";

// For masks, marks, and what corners can't do to a picture's colours.
constexpr const char* kTonedShader = R"(#version 300 es
precision mediump float;
in vec2 uv;
in vec4 tint;
uniform sampler2D picture;
uniform bool straight; // the picture's colours are not multiplied yet
uniform float least;   // alpha below which nothing is drawn or marked
uniform vec4 multiply, offset;
uniform float gray;
out vec4 result;
void main() {
    vec4 c = texture(picture, uv);
    if (straight) c.rgb *= c.a;
    if (gray >= 0.0) {
        c.rgb /= max(c.a, 0.004);
        c = clamp(c * multiply + offset, 0.0, 1.0);
        c.rgb = mix(c.rgb, vec3(dot(c.rgb, vec3(0.299, 0.587, 0.114))), gray) * c.a;
    }
    result = c * tint;
    if (result.a < least) discard;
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

bool hasMarks(const DrawCall& call) { return !(call.marks == gpu::Stencil()); }
bool isStraight(const DrawCall& call) { return call.texture && !call.texture->isMultiplied(); }
bool isPlain(const DrawCall& call) {
    return call.step == MaskStep::Draw && !hasMarks(call) && !isStraight(call) && call.tone == Tone{};
}

// Mostly the card is done long before.
void waitUntilDrawn(void*& drawn) {
    constexpr GLuint64 kPatience = 1'000'000'000; // ns
    if (!drawn) return;
    const auto fence = static_cast<GLsync>(std::exchange(drawn, nullptr));
    glClientWaitSync(fence, GL_SYNC_FLUSH_COMMANDS_BIT, kPatience);
    glDeleteSync(fence);
}

// Into the buffer bound to `target`, which has room for `room` bytes and isn't being drawn.
template<class T>
void fill(unsigned target, const std::vector<T>& items, std::size_t& room) {
    const std::size_t bytes = items.size() * sizeof(T);
    if (bytes == 0) return;
    if (bytes > room || bytes < room / 4) { // a crowded screen may take some MB, most need little
        room = bytes + bytes / 2;
        glBufferData(target, static_cast<GLsizeiptr>(room), nullptr, GL_STREAM_DRAW);
    }
    // In place: fresh memory for each frame would cost more than the drawing.
    constexpr unsigned kInPlace = GL_MAP_WRITE_BIT | GL_MAP_UNSYNCHRONIZED_BIT;
    void* memory = glMapBufferRange(target, 0, static_cast<GLsizeiptr>(bytes), kInPlace);
    if (!memory) throw QuenCore::InvalidOperationError("movie: the graphics card gives no memory");
    std::memcpy(memory, items.data(), bytes);
    glUnmapBuffer(target);
}

} // namespace

GpuPainter::~GpuPainter() {
    for (const Program& program : {plain_, toned_}) gpu::deleteProgram(program.id);
    for (Buffers& buffers : buffers_) {
        if (buffers.drawn) glDeleteSync(static_cast<GLsync>(buffers.drawn));
        gpu::deleteVertexArray(buffers.array);
        gpu::deleteBuffer(buffers.vertices);
        gpu::deleteBuffer(buffers.indices);
    }
    for (const unsigned page : pages_) gpu::deleteTexture(page);
}

GpuPainter::Program GpuPainter::makeProgram(const char* fragmentShader) {
    const unsigned program = glCreateProgram();
    const unsigned parts[] = {shader(GL_VERTEX_SHADER, kVertexShader), shader(GL_FRAGMENT_SHADER, fragmentShader)};
    for (const unsigned part : parts) glAttachShader(program, part);
    glLinkProgram(program);
    for (const unsigned part : parts) glDeleteShader(part);
    return {program, glGetUniformLocation(program, "scale")};
}

void GpuPainter::prepare() {
    plain_ = makeProgram(kPlainShader);
    toned_ = makeProgram(kTonedShader);
    least_ = glGetUniformLocation(toned_.id, "least");
    multiply_ = glGetUniformLocation(toned_.id, "multiply");
    offset_ = glGetUniformLocation(toned_.id, "offset");
    gray_ = glGetUniformLocation(toned_.id, "gray");
    straight_ = glGetUniformLocation(toned_.id, "straight");
    for (Buffers& buffers : buffers_) prepare(buffers);
}

void GpuPainter::prepare(Buffers& buffers) {
    glGenVertexArrays(1, &buffers.array);
    glGenBuffers(1, &buffers.vertices);
    glGenBuffers(1, &buffers.indices);
    gpu::bindVertexArray(buffers.array);
    glBindBuffer(GL_ARRAY_BUFFER, buffers.vertices);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, buffers.indices);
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
    for (const Atlas::Upload& upload : atlas.uploads()) {
        const auto page = static_cast<std::size_t>(upload.spot.page);
        while (pages_.size() <= page) {
            pages_.push_back(0);
            glGenTextures(1, &pages_.back());
            gpu::bindTexture(0, pages_.back());
            glTexStorage2D(GL_TEXTURE_2D, 1, GL_RGBA8, Atlas::kSide, Atlas::kSide);
            glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
            glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
            glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
            glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
        }
        gpu::bindTexture(0, pages_[page]);
        glTexSubImage2D(GL_TEXTURE_2D, 0, upload.spot.x, upload.spot.y, upload.spot.width, upload.spot.height, GL_RGBA,
                        GL_UNSIGNED_BYTE, upload.pixels.data());
    }
    atlas.uploads().clear();
}

void GpuPainter::setMask(const DrawCall& call) {
    using Write = gpu::Stencil::Write;
    const bool mask = call.step != MaskStep::Draw;
    gpu::DrawState state;
    state.source = gpu::Factor::One;
    state.target = gpu::Factor::OneMinusSourceAlpha;
    state.testsDepth = state.writesDepth = false;
    state.writesColor = !mask;
    state.cull = gpu::Cull::Nothing;
    if (mask || call.maskDepth > 0)
        state.stencil = {gpu::Stencil::Test::Equal,
                         !mask                          ? Write::Keep
                         : call.step == MaskStep::Enter ? Write::Increase
                                                        : Write::Decrease,
                         call.maskDepth, kMaskBits};
    if (hasMarks(call)) state.stencil = call.marks;
    gpu::setState(state);
}

// For the program that draws it, which is in use.
void GpuPainter::setPicture(const DrawCall& call) {
    if (call.texture)
        call.texture->bind(0);
    else
        gpu::bindTexture(0, pages_[static_cast<std::size_t>(call.page)]);
    if (isPlain(call)) return;
    // Masks end where their drawing is half there; marks of the game's materials where there is anything. Below 2^-14
    // phones' shaders may read 0.
    glUniform1f(least_, call.step != MaskStep::Draw ? 0.5f : hasMarks(call) ? 0.02f / 255 : 0);
    const ColorTransform& t = call.tone.transform;
    glUniform4f(multiply_, t.multiply.r, t.multiply.g, t.multiply.b, t.multiply.a);
    glUniform4f(offset_, t.offset.r, t.offset.g, t.offset.b, t.offset.a);
    glUniform1f(gray_, call.tone == Tone{} ? -1 : call.tone.gray);
    glUniform1i(straight_, isStraight(call));
}

void GpuPainter::load(const DrawList& list, Atlas& atlas) {
    if (!plain_.id) prepare();
    upload(atlas);
    buffers_[loaded_].drawn = glFenceSync(GL_SYNC_GPU_COMMANDS_COMPLETE, 0); // behind all that has drawn it
    loaded_ = (loaded_ + 1) % buffers_.size();
    Buffers& buffers = buffers_[loaded_];
    waitUntilDrawn(buffers.drawn);
    gpu::bindVertexArray(buffers.array); // with its indices
    glBindBuffer(GL_ARRAY_BUFFER, buffers.vertices);
    fill(GL_ARRAY_BUFFER, list.vertices, buffers.vertexBytes);
    fill(GL_ELEMENT_ARRAY_BUFFER, list.indices, buffers.indexBytes);
}

void GpuPainter::drawIndices(std::uint32_t first, std::uint32_t count) {
    glDrawElements(GL_TRIANGLES, static_cast<int>(count), GL_UNSIGNED_INT,
                   reinterpret_cast<void*>(first * sizeof(std::uint32_t)));
}

void GpuPainter::draw(const DrawList& list, const Rect& area, const gpu::Area* part, std::size_t from) {
    gpu::setViewport({static_cast<int>(area.x), static_cast<int>(area.y), static_cast<int>(area.width),
                      static_cast<int>(area.height)});
    gpu::bindVertexArray(buffers_[loaded_].array);
    const Rect wanted =
        part ? Rect{static_cast<float>(part->x) - area.x, area.yMax() - static_cast<float>(part->y + part->height),
                    static_cast<float>(part->width), static_cast<float>(part->height)}
             : Rect{0, 0, area.width, area.height};
    const Program* used = nullptr;
    const DrawCall* set = nullptr;
    for (std::size_t i = from; i < list.pieces.size();) {
        const DrawList::Piece& first = list.pieces[i++];
        const DrawCall& call = list.calls[first.call];
        if (!overlap(first.extent, wanted) || (call.texture && call.texture->isDestroyed())) continue;
        if (set != &call) {
            const Program& program = isPlain(call) ? plain_ : toned_;
            gpu::useProgram(program.id);
            if (std::exchange(used, &program) != &program) glUniform2f(program.scale, 2 / area.width, 2 / area.height);
            setPicture(call);
            setMask(call);
            set = &call;
        }
        std::uint32_t count = first.indexCount;
        for (; i < list.pieces.size() && list.pieces[i].call == first.call && overlap(list.pieces[i].extent, wanted);
             ++i)
            count += list.pieces[i].indexCount;
        drawIndices(first.firstIndex, count);
    }
}

} // namespace movie
