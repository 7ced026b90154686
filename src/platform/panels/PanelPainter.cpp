#include "platform/panels/PanelPainter.h"

#include "core/Errors.h"
#include "platform/engine/drawing/Display.h"
#include "platform/engine/drawing/Graphics.h"
#include "platform/engine/drawing/Programs.h"

#include <epoxy/gl.h>
#include <imgui.h>

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <utility>

namespace panels {

namespace gpu = engine::gpu;

namespace {

constexpr const char* kVertex = R"(#version 300 es
uniform vec2 size;
layout(location = 0) in vec2 position;
layout(location = 1) in vec2 uv;
layout(location = 2) in vec4 color;
out vec2 place;
out vec4 tone;
void main() {
    place = uv;
    tone = color;
    gl_Position = vec4(position.x / size.x * 2.0 - 1.0, 1.0 - position.y / size.y * 2.0, 0, 1);
}
)";
constexpr const char* kFragment = R"(#version 300 es
precision mediump float;
uniform sampler2D letters;
in vec2 place;
in vec4 tone;
out vec4 result;
void main() { result = tone * texture(letters, place); }
)";

void attach(unsigned program, unsigned kind, const char* source) {
    const unsigned shader = glCreateShader(kind);
    glShaderSource(shader, 1, &source, nullptr);
    glCompileShader(shader);
    glAttachShader(program, shader);
    glDeleteShader(shader);
}

const void* at(std::size_t offset) { return reinterpret_cast<const void*>(offset); }

} // namespace

void PanelPainter::start() {
    program_ = glCreateProgram();
    attach(program_, GL_VERTEX_SHADER, kVertex);
    attach(program_, GL_FRAGMENT_SHADER, kFragment);
    glLinkProgram(program_);
    int good = 0;
    glGetProgramiv(program_, GL_LINK_STATUS, &good);
    if (!good) throw QuenCore::InvalidOperationError("The program for tool windows doesn't compile");
    size_ = glGetUniformLocation(program_, "size");

    glGenVertexArrays(1, &array_);
    glGenBuffers(1, &corners_);
    glGenBuffers(1, &indices_);
    gpu::bindVertexArray(array_);
    glBindBuffer(GL_ARRAY_BUFFER, corners_);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indices_);
    for (const unsigned input : {0u, 1u, 2u}) glEnableVertexAttribArray(input);
    constexpr GLsizei size = sizeof(ImDrawVert);
    glVertexAttribPointer(0, 2, GL_FLOAT, false, size, at(offsetof(ImDrawVert, pos)));
    glVertexAttribPointer(1, 2, GL_FLOAT, false, size, at(offsetof(ImDrawVert, uv)));
    glVertexAttribPointer(2, 4, GL_UNSIGNED_BYTE, true, size, at(offsetof(ImDrawVert, col)));
}

void PanelPainter::takeLetters(ImFontAtlas& letters) {
    unsigned char* pixels = nullptr;
    int width = 0, height = 0;
    letters.GetTexDataAsRGBA32(&pixels, &width, &height);
    if (!letters_) glGenTextures(1, &letters_);
    gpu::bindTexture(0, letters_);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA, width, height, 0, GL_RGBA, GL_UNSIGNED_BYTE, pixels);
    letters.SetTexID(ImTextureID(std::uintptr_t(letters_)));
    letters.ClearTexData();
}

void PanelPainter::addGame(float part) {
    const engine::Surface::Form form{.width = std::max(int(float(engine::Display::width()) * part), 1),
                                     .height = std::max(int(float(engine::Display::height()) * part), 1),
                                     .depthBits = 0};
    if (!game_ || !(game_->form() == form)) game_ = std::make_unique<engine::Surface>(form);
    hasGame_ = true;
    // Its rows begin below.
    ImGui::GetBackgroundDrawList()->AddImage(ImTextureID(std::uintptr_t(game_->texture())), {0, 0},
                                             {float(form.width), float(form.height)}, {0, 1}, {1, 0});
}

void PanelPainter::shrinkGame() {
    const engine::Surface& screen = engine::Display::surface();
    screen.finish();
    game_->startDrawing();
    gpu::unsetScissor();
    gpu::setState({.testsDepth = false, .writesDepth = false, .cull = gpu::Cull::Nothing});
    const unsigned program = engine::useProgram(engine::ProgramKind::Image);
    gpu::bindTexture(engine::Input::MainTexture, screen.texture());
    for (const unsigned filter : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER})
        glTexParameteri(GL_TEXTURE_2D, filter, GL_LINEAR);
    // The mean of all pixels that become one.
    const float x = 0.25f / float(game_->form().width), y = 0.25f / float(game_->form().height);
    const float taps[] = {-x, -y, x, -y, -x, y, x, y}, white[] = {1, 1, 1, 1};
    glUniform2fv(glGetUniformLocation(program, "taps"), 4, taps);
    glUniform4fv(glGetUniformLocation(program, "multiplier"), 1, white);
    glUniform1f(glGetUniformLocation(program, "saturation"), 1);
    glUniform1f(glGetUniformLocation(program, "outline"), 0);
    gpu::bindVertexArray(0);
    glDrawArrays(GL_TRIANGLES, 0, 3);

    constexpr float black[4] = {0, 0, 0, 1};
    screen.startDrawingOver();
    gpu::clear({.color = black});
}

void PanelPainter::draw(const ImDrawData& windows) {
    if (windows.CmdListsCount == 0) return;
    engine::Graphics::noteScreenChange();
    if (!program_) start();
    if (std::exchange(hasGame_, false)) shrinkGame();
    engine::Display::surface().startDrawingOver();
    gpu::setState({.source = gpu::Factor::SourceAlpha,
                   .target = gpu::Factor::OneMinusSourceAlpha,
                   .testsDepth = false,
                   .writesDepth = false,
                   .cull = gpu::Cull::Nothing});
    gpu::useProgram(program_);
    glUniform2f(size_, windows.DisplaySize.x, windows.DisplaySize.y);
    gpu::bindVertexArray(array_);
    glBindBuffer(GL_ARRAY_BUFFER, corners_);
    for (int i = 0; i < windows.CmdListsCount; i++) {
        const ImDrawList& list = *windows.CmdLists[i];
        glBufferData(GL_ARRAY_BUFFER, list.VtxBuffer.size_in_bytes(), list.VtxBuffer.Data, GL_STREAM_DRAW);
        glBufferData(GL_ELEMENT_ARRAY_BUFFER, list.IdxBuffer.size_in_bytes(), list.IdxBuffer.Data, GL_STREAM_DRAW);
        for (const ImDrawCmd& command : list.CmdBuffer) {
            const ImVec4& part = command.ClipRect; // left, upper, right, lower
            if (part.z <= part.x || part.w <= part.y) continue;
            gpu::setScissor(
                {int(part.x), int(windows.DisplaySize.y - part.w), int(part.z - part.x), int(part.w - part.y)});
            gpu::bindTexture(0, unsigned(std::uintptr_t(command.GetTexID())));
            glDrawElements(GL_TRIANGLES, GLsizei(command.ElemCount), GL_UNSIGNED_SHORT,
                           at(command.IdxOffset * sizeof(ImDrawIdx)));
        }
    }
    gpu::unsetScissor();
}

} // namespace panels
