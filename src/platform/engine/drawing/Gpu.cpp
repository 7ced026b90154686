#include "platform/engine/drawing/Gpu.h"

#include <epoxy/gl.h>

#include <array>
#include <optional>

namespace engine::gpu {

namespace {

// Empty where the context's state isn't known.
struct Known {
    std::optional<DrawState> state;
    std::optional<bool> mirrored;
    std::optional<Area> viewport;
    std::optional<Area> scissor; // of width -1: off
    std::optional<unsigned> program, vertexArray, framebuffer;
    std::array<std::optional<unsigned>, 8> textures;
    int textureUnit = -1;
};

Known known;

constexpr Area kNoScissor{0, 0, -1, -1};

template<class T>
bool changes(std::optional<T>& current, const T& wanted) {
    if (current == wanted) return false;
    current = wanted;
    return true;
}

void forget(std::optional<unsigned>& current, unsigned deleted) {
    if (current == deleted) current.reset();
}

void enable(GLenum what, bool on) { on ? glEnable(what) : glDisable(what); }

GLenum nameOf(Factor factor) {
    switch (factor) {
    case Factor::Zero: return GL_ZERO;
    case Factor::One: return GL_ONE;
    case Factor::SourceAlpha: return GL_SRC_ALPHA;
    case Factor::OneMinusSourceAlpha: return GL_ONE_MINUS_SRC_ALPHA;
    }
    return GL_ONE;
}

// Alpha gathers coverage, so that pictures drawn over a transparent background can be laid over others: they hold
// colours multiplied by alpha. Added light covers nothing.
void setBlending(const DrawState& state) {
    enable(GL_BLEND, state.blends());
    if (!state.blends()) return;
    const bool adds = state.target == Factor::One;
    glBlendFuncSeparate(nameOf(state.source), nameOf(state.target), adds ? GL_ZERO : GL_ONE,
                        adds ? GL_ONE : GL_ONE_MINUS_SRC_ALPHA);
}

void setStencil(const Stencil& stencil) {
    constexpr GLenum tests[] = {GL_ALWAYS, GL_EQUAL, GL_NOTEQUAL};
    constexpr GLenum writes[] = {GL_KEEP, GL_REPLACE, GL_ZERO, GL_INCR, GL_DECR};
    const GLenum whereItFails = stencil.write == Stencil::Write::Zero ? GL_ZERO : GL_KEEP;
    enable(GL_STENCIL_TEST, !(stencil == Stencil{}));
    glStencilFunc(tests[int(stencil.test)], stencil.value, stencil.mask);
    glStencilOp(whereItFails, GL_KEEP, writes[int(stencil.write)]);
    glStencilMask(stencil.mask);
}

} // namespace

void setState(const DrawState& state) {
    const std::optional<DrawState> old = known.state;
    if (!changes(known.state, state)) return;
    if (!old || old->source != state.source || old->target != state.target) setBlending(state);
    if (!old || old->testsDepth != state.testsDepth || old->writesDepth != state.writesDepth) {
        enable(GL_DEPTH_TEST, state.testsDepth || state.writesDepth);
        glDepthFunc(state.testsDepth ? GL_LEQUAL : GL_ALWAYS);
        glDepthMask(state.writesDepth);
    }
    if (!old || old->writesColor != state.writesColor) {
        const GLboolean on = state.writesColor;
        glColorMask(on, on, on, on);
    }
    if (!old || old->cull != state.cull) {
        enable(GL_CULL_FACE, state.cull != Cull::Nothing);
        glCullFace(state.cull == Cull::Front ? GL_FRONT : GL_BACK);
    }
    if (!old || !(old->stencil == state.stencil)) setStencil(state.stencil);
}

void setMirrored(bool mirrored) {
    if (changes(known.mirrored, mirrored)) glFrontFace(mirrored ? GL_CCW : GL_CW);
}

void setViewport(const Area& area) {
    if (changes(known.viewport, area)) glViewport(area.x, area.y, area.width, area.height);
}

void setScissor(const Area& area) {
    if (!known.scissor || *known.scissor == kNoScissor) glEnable(GL_SCISSOR_TEST);
    if (changes(known.scissor, area)) glScissor(area.x, area.y, area.width, area.height);
}

void unsetScissor() {
    if (changes(known.scissor, kNoScissor)) glDisable(GL_SCISSOR_TEST);
}

void useProgram(unsigned program) {
    if (changes(known.program, program)) glUseProgram(program);
}

void bindVertexArray(unsigned array) {
    if (changes(known.vertexArray, array)) glBindVertexArray(array);
}

void bindTexture(int unit, unsigned texture) {
    if (known.textureUnit != unit) {
        known.textureUnit = unit;
        glActiveTexture(GL_TEXTURE0 + GLenum(unit));
    }
    if (changes(known.textures[size_t(unit)], texture)) glBindTexture(GL_TEXTURE_2D, texture);
}

void bindFramebuffer(unsigned framebuffer) {
    if (changes(known.framebuffer, framebuffer)) glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
}

void clear(const Clear& what) {
    setState({}); // the masks hold for clearing too
    GLbitfield bits = 0;
    if (what.color) {
        glClearColor(what.color[0], what.color[1], what.color[2], what.color[3]);
        bits |= GL_COLOR_BUFFER_BIT;
    }
    // They share their memory: to clear one alone costs more than both.
    if (what.depth || what.stencil) bits |= GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT;
    if (bits) glClear(bits);
    constexpr float kNothing[4] = {};
    if (what.second) glClearBufferfv(GL_COLOR, 1, kNothing);
}

// The number of a deleted object may be given to a new one, so nothing may remember it.
void deleteTexture(unsigned texture) {
    if (!texture) return;
    for (auto& bound : known.textures) forget(bound, texture);
    glDeleteTextures(1, &texture);
}

void deleteVertexArray(unsigned array) {
    if (!array) return;
    forget(known.vertexArray, array);
    glDeleteVertexArrays(1, &array);
}

void deleteFramebuffer(unsigned framebuffer) {
    if (!framebuffer) return;
    forget(known.framebuffer, framebuffer);
    glDeleteFramebuffers(1, &framebuffer);
}

void deleteRenderbuffer(unsigned buffer) {
    if (buffer) glDeleteRenderbuffers(1, &buffer);
}

void deleteBuffer(unsigned buffer) {
    if (buffer) glDeleteBuffers(1, &buffer);
}

void deleteProgram(unsigned program) {
    if (!program) return;
    forget(known.program, program);
    glDeleteProgram(program);
}

} // namespace engine::gpu
