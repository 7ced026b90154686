// What the graphics context is set to. All changes of this state go through here, so that setting what is set already
// costs nothing.
#pragma once

#include <cstdint>

namespace engine::gpu {

// Factors by the numbers that materials carry in "_SrcBlend" and "_DstBlend".
enum class Factor : std::uint8_t { Zero = 0, One = 1, SourceAlpha = 5, OneMinusSourceAlpha = 10 };

enum class Cull : std::uint8_t { Nothing, Back, Front };

// How a drawing passes the stencil buffer and what it leaves there. Only the bits of `mask` are looked at and written.
struct Stencil {
    enum class Test : std::uint8_t { Always, Equal, NotEqual };
    enum class Write : std::uint8_t { Keep, Replace, Zero, Increase, Decrease }; // Zero: also where the test fails

    Test test = Test::Always;
    Write write = Write::Keep;
    std::uint8_t value = 0;
    std::uint8_t mask = 0xFF;

    bool operator==(const Stencil&) const = default;
};

struct DrawState {
    Factor source = Factor::One, target = Factor::Zero;
    bool testsDepth = true;
    bool writesDepth = true;
    bool writesColor = true;
    Cull cull = Cull::Back;
    Stencil stencil;

    bool blends() const { return source != Factor::One || target != Factor::Zero; }
    bool operator==(const DrawState&) const = default;
};

struct Area {
    int x = 0, y = 0, width = 0, height = 0; // pixels from the lower left corner
    bool operator==(const Area&) const = default;
};

void setState(const DrawState& state);
// Front faces run clockwise on the screen; a mirrored transform turns them round.
void setMirrored(bool mirrored);
void setViewport(const Area& area);
void setScissor(const Area& area); // an empty area lets nothing through
void unsetScissor();

void useProgram(unsigned program);
void bindVertexArray(unsigned array);
void bindTexture(int unit, unsigned texture); // calls that change a texture then mean this one
void bindFramebuffer(unsigned framebuffer);

// What is to be cleared, inside the scissor area. Colours are red, green, blue, alpha.
struct Clear {
    const float* color = nullptr;
    bool second = false; // the second picture, if both are drawn at once: to nothing
    bool depth = false;
    bool stencil = false;
};
void clear(const Clear& what);

// 0 is no object.
void deleteTexture(unsigned texture);
void deleteVertexArray(unsigned array);
void deleteFramebuffer(unsigned framebuffer);
void deleteRenderbuffer(unsigned buffer);
void deleteBuffer(unsigned buffer);
void deleteProgram(unsigned program);

} // namespace engine::gpu
