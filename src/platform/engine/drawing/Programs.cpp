/*
 * Holds the shader texts and builds GPU programs from them, one for each combination of kind and
 * features that is asked for. useSurface() packs the request into an index and looks into a table;
 * on a miss, make() joins the text pieces, link() compiles them, and connect() ties their blocks
 * and textures to fixed numbers. After that the program is selected, so both use functions also
 * change what the next drawing uses. A current GL context is needed throughout, and a text that
 * doesn't compile or link ends in an exception.
 */
#include "platform/engine/drawing/SurfacePrograms.h"

#include "platform/engine/drawing/Gpu.h"

#include "core/Errors.h"

#include <epoxy/gl.h>

#include <algorithm>
#include <array>
#include <string>

namespace engine {

namespace {

// Member by member as in ShaderBlocks.h.
constexpr const char* kBlocks = R"(#version 300 es
precision highp float;
precision highp int;
precision highp sampler2DShadow;

layout(std140) uniform Frame {
    mat4 viewProjection, shadowProjection;
    vec3 eye; float perspective;
    vec3 forward; float shadowStep;
    vec3 ambientSky; float shadowOffset;
    vec3 ambientEquator, ambientGround;
};
layout(std140) uniform Object {
    vec4 toWorld[3], lightmapPlace;
    vec3 sunDirection, sunColor;
    vec4 lampPlace[2], lampColor[2], modelRotation;
    float shear, shrink, handedness;
};
layout(std140) uniform Material {
    vec4 color, texturePlace;
    vec3 addColor; float outlineMask;
    vec3 rimColor; float rimPower;
    vec3 ambientTint; float hullWidth;
    vec3 ownSunDirection; float hasOwnSunDirection;
    vec3 ownSunColor; float hasOwnSunColor;
    vec3 secondDirection; float hasHalfVector;
    vec3 secondColor; float textureBias;
    vec3 halfVector; float alphaScale;
    vec3 metalTint; float alphaBase;
    vec3 fogColor; float fogSlope;
    vec3 selection; float fogStart;
};
)";

// The common head of both surface vertex programs. It has no main() and no version line, so it
// goes between kBlocks and one of the two texts below. The locations must agree with how meshes
// bind their streams. toWorldPlace() takes the transform as three rows: with the row (1, 0, 0, 5),
// a point with x = 2 lands at x = 7.
constexpr const char* kSurfaceVertex = R"(
layout(location = 0) in vec3 position;
layout(location = 1) in vec3 normal;
layout(location = 2) in vec2 uv0;
layout(location = 3) in vec2 uv1;
layout(location = 4) in vec4 vertexColor;

out vec3 place, toSide;
out vec2 mainUv, lightmapUv;
out vec4 tint;

vec3 toWorldPlace(vec3 p) {
    return vec3(dot(toWorld[0], vec4(p, 1.0)), dot(toWorld[1], vec4(p, 1.0)), dot(toWorld[2], vec4(p, 1.0)));
}
)";

// Cross products of the axes turn normals right for all scales, but for the sign of a mirrored transform.
constexpr const char* kPlainVertex = R"(
void main() {
    place = toWorldPlace(position);
    vec3 x = vec3(toWorld[0].x, toWorld[1].x, toWorld[2].x);
    vec3 y = vec3(toWorld[0].y, toWorld[1].y, toWorld[2].y);
    vec3 z = vec3(toWorld[0].z, toWorld[1].z, toWorld[2].z);
    toSide = handedness * (cross(y, z) * normal.x + cross(z, x) * normal.y + cross(x, y) * normal.z);
    mainUv = uv0 * texturePlace.xy + texturePlace.zw;
    lightmapUv = uv1 * lightmapPlace.xy + lightmapPlace.zw;
    tint = vertexColor;
    gl_Position = viewProjection * vec4(place - eye, 1.0);
}
)";

// Blends up to four joints for each vertex. turn() applies a unit quaternion without building a
// matrix. The weights should sum to 1, else the point shrinks towards the origin or leaves it, and
// joints must stay below 32, the size of the arrays. The hull width pushes the vertex outwards
// before the bones move it; 0 leaves the mesh as it is. Shear reads the height before it is
// shrunk: with y = 2, shear 0.5 and shrink 0.25, z grows by 1 and y becomes 1.5. Swapping those
// lines would change the slant.
constexpr const char* kSkinnedVertex = R"(
layout(location = 5) in vec3 hullNormal;
layout(location = 6) in vec4 joints;
layout(location = 7) in vec4 weights;
layout(std140) uniform Bones { vec4 bonePlaces[32], boneRotations[32]; };

vec3 turn(vec4 rotation, vec3 v) {
    return v + 2.0 * cross(rotation.xyz, cross(rotation.xyz, v) + rotation.w * v);
}

void main() {
    vec3 from = position + hullNormal * hullWidth;
    vec3 to = vec3(0.0), side = vec3(0.0);
    for (int i = 0; i < 4; i++) {
        int bone = int(joints[i]);
        to += weights[i] * (turn(boneRotations[bone], from) + bonePlaces[bone].xyz);
        side += weights[i] * turn(boneRotations[bone], normal);
    }
    place = toWorldPlace(to);
    place.z += place.y * shear;
    place.y -= place.y * shrink;
    toSide = turn(modelRotation, side);
    mainUv = uv0 * texturePlace.xy + texturePlace.zw;
    lightmapUv = vec2(0.0);
    tint = vec4(1.0);
    gl_Position = viewProjection * vec4(place - eye, 1.0);
}
)";

constexpr const char* kSurfaceFragment = R"(
in vec3 place, toSide;
in vec2 mainUv, lightmapUv;
in vec4 tint;
uniform sampler2D mainTexture, lightmap, metalMask;
uniform sampler2DShadow shadowMap;
layout(location = 0) out vec4 result;
layout(location = 1) out vec4 mask;

vec3 ambient(vec3 normal) {
    return normal.y > 0.0 ? mix(ambientEquator, ambientSky, normal.y) : mix(ambientEquator, ambientGround, -normal.y);
}

// The share of the main light that arrives.
float sunlight(vec3 normal) {
#if SHADOW_TAPS == 0
    return 1.0;
#else
    vec3 p = (shadowProjection * vec4(place + normal * shadowOffset, 1.0)).xyz;
#if SHADOW_TAPS == 1
    float lit = texture(shadowMap, p);
#else
    vec3 x = vec3(shadowStep, 0.0, 0.0), y = vec3(0.0, shadowStep, 0.0);
    float lit = 0.25 * (texture(shadowMap, p - x - y) + texture(shadowMap, p + x - y) +
                        texture(shadowMap, p - x + y) + texture(shadowMap, p + x + y));
#endif
    return any(greaterThan(abs(p - 0.5), vec3(0.5))) ? 1.0 : lit;
#endif
}

vec3 lamps(vec3 normal) {
    vec3 sum = vec3(0.0);
    for (int i = 0; i < 2; i++) {
        vec3 way = lampPlace[i].xyz - place;
        float far = length(way);
        float near = max(0.0, 1.0 - far * lampPlace[i].w);
        sum += lampColor[i].rgb * near * near * (0.35 + 0.65 * max(0.0, dot(way, normal) / max(far, 0.0001)));
    }
    return sum;
}

// What falls on a surface of this colour and comes back.
vec3 shade(vec3 surface, vec3 normal, vec3 toEye) {
    vec3 toSun = hasOwnSunDirection > 0.0 ? ownSunDirection : sunDirection;
    vec3 sun = (hasOwnSunColor > 0.0 ? ownSunColor : sunColor) * sunlight(normal);
#ifdef LIGHTMAP
    vec3 light = texture(lightmap, lightmapUv).rgb;
#else
    vec3 light = ambient(normal) * ambientTint;
#endif
    light += sun * max(0.0, dot(normal, toSun));
    light += secondColor * max(0.0, dot(normal, secondDirection));
#ifdef EXTRAS
    light += lamps(normal);
#endif
    vec3 shown = surface * light;
#ifdef METAL
    vec3 halfWay = hasHalfVector > 0.0 ? halfVector : normalize(toSun + toEye);
    shown += sun * metalTint * texture(metalMask, mainUv).rgb * pow(max(0.0, dot(normal, halfWay)), 24.0);
#endif
    return shown;
}

void main() {
    vec4 base = texture(mainTexture, mainUv, textureBias) * color * tint;
    vec3 normal = normalize(toSide);
    vec3 way = eye - place;
    vec3 toEye = perspective > 0.0 ? normalize(way) : -forward;
#ifdef LIT
    vec3 shown = shade(base.rgb, normal, toEye);
#else
    vec3 shown = base.rgb;
#endif
    shown += addColor;
#ifdef EXTRAS
    shown += rimColor * pow(clamp(1.0 - dot(normal, toEye), 0.0001, 1.0), rimPower);
#endif
#ifdef FOG
    float far = perspective > 0.0 ? length(way) : -dot(way, forward);
    shown = mix(fogColor, shown, clamp(far * fogSlope + fogStart, 0.0, 1.0));
#endif

    float alpha = clamp(base.a * alphaScale + alphaBase, 0.0, 1.0);
#ifdef EXTRAS
    if (selection.z > 0.0) {
        alpha *= mix(1.0, 0.35, smoothstep(-0.1, 0.1, length(place.xz - selection.xy) - selection.z));
    }
#endif
    result = vec4(shown, alpha);
    mask = vec4(outlineMask);
}
)";

// Writes no colour, so that depth alone is kept. It has its own version line and therefore must
// not be joined to kBlocks.
constexpr const char* kShadowFragment = R"(#version 300 es
void main() {}
)";

// A triangle over the whole target. Taps 1 to 4 are weighed alike; without any the middle is taken.
constexpr const char* kImageVertex = R"(#version 300 es
out vec2 uv;
void main() {
    uv = vec2(gl_VertexID == 1 ? 2.0 : 0.0, gl_VertexID == 2 ? 2.0 : 0.0);
    gl_Position = vec4(uv * 2.0 - 1.0, 0.0, 1.0);
}
)";
// Four taps of a quarter each add up to one picture; with all offsets at 0 they hit the same place
// and change nothing. Saturation 0 gives grey, 1 the colours as they are, and the multiplier comes
// after it. The edge term 4m(1 - m) is 0 for a mask of 0 or 1 and reaches full white at 0.5; a
// mask of 0.1 gives 0.36. An outline of 0 switches it off.
constexpr const char* kImageFragment = R"(#version 300 es
precision highp float;
in vec2 uv;
uniform sampler2D mainTexture, outlineTexture;
uniform vec2 taps[4];
uniform vec4 multiplier;
uniform float saturation, outline;
out vec4 result;
void main() {
    vec4 c = vec4(0.0);
    for (int i = 0; i < 4; i++) c += texture(mainTexture, uv + taps[i]) * 0.25;
    c.rgb = mix(vec3(dot(c.rgb, vec3(0.299, 0.587, 0.114))), c.rgb, saturation);
    c *= multiplier;
    // An edge is where the softened mask is neither full nor empty.
    float m = texture(outlineTexture, uv).r * outline;
    result = mix(c, vec4(1.0), 4.0 * m * (1.0 - m));
}
)";

// Pixel by pixel.
constexpr const char* kLayerFragment = R"(#version 300 es
precision mediump float;
uniform sampler2D mainTexture;
out vec4 result;
void main() { result = texelFetch(mainTexture, ivec2(gl_FragCoord.xy), 0); }
)";

// Mixes neighbours along an edge, which shows by how the brightness changes across it. What that makes brighter or
// darker than all around reaches beyond the edge: then nearer neighbours will do.
constexpr const char* kSmoothFragment = R"(#version 300 es
precision highp float;
in vec2 uv;
uniform sampler2D mainTexture;
out vec4 result;

float brightness(vec4 c) { return dot(c.rgb, vec3(0.299, 0.587, 0.114)); }

void main() {
    ivec2 size = textureSize(mainTexture, 0), place = ivec2(gl_FragCoord.xy);
    ivec2 low = max(place - 1, ivec2(0)), high = min(place + 1, size - 1);
    float a = brightness(texelFetch(mainTexture, ivec2(low.x, high.y), 0));
    float b = brightness(texelFetch(mainTexture, high, 0));
    float c = brightness(texelFetch(mainTexture, low, 0));
    float d = brightness(texelFetch(mainTexture, ivec2(high.x, low.y), 0));
    float middle = brightness(texelFetch(mainTexture, place, 0));

    vec2 edge = vec2(a + b - c - d, a + c - b - d);
    float weak = max((a + b + c + d) * 0.03, 0.008);
    edge = clamp(edge / (min(abs(edge.x), abs(edge.y)) + weak), -8.0, 8.0) / vec2(size);
    vec4 near = 0.5 * (texture(mainTexture, uv - edge / 6.0) + texture(mainTexture, uv + edge / 6.0));
    vec4 far = 0.25 * (texture(mainTexture, uv - edge * 0.5) + texture(mainTexture, uv + edge * 0.5)) + 0.5 * near;

    float shown = brightness(far);
    bool isBeyond = shown < min(middle, min(min(a, b), min(c, d))) || shown > max(middle, max(max(a, b), max(c, d)));
    result = isBeyond ? near : far;
}
)";

// Looks up by share of the target, so source and target may differ in size and the texture's
// filter does the scaling. kLayerFragment fetches by pixel number instead and doesn't scale.
constexpr const char* kEnlargeFragment = R"(#version 300 es
precision highp float;
in vec2 uv;
uniform sampler2D mainTexture;
out vec4 result;
void main() { result = texture(mainTexture, uv); }
)";

unsigned compile(GLenum kind, const std::string& source) {
    const unsigned shader = glCreateShader(kind);
    const char* text = source.c_str();
    // Without a length GL reads up to the closing zero. It copies the text, so the string may go
    // after the call.
    glShaderSource(shader, 1, &text, nullptr);
    glCompileShader(shader);
    int good = 0;
    // Compiling reports no failure by itself; the status has to be asked for.
    glGetShaderiv(shader, GL_COMPILE_STATUS, &good);
    if (!good) {
        // Starts empty, so that the message is valid even if the driver has no log; a longer log
        // is cut to fit.
        char message[2000] = "";
        glGetShaderInfoLog(shader, sizeof message, nullptr, message);
        throw QuenCore::InvalidOperationError(std::string("A GPU program doesn't compile: ") + message);
    }
    return shader;
}

unsigned link(const std::string& vertex, const std::string& fragment) {
    const unsigned program = glCreateProgram();
    // The vertex text is compiled first, then the fragment text; an error in either throws before
    // linking.
    for (const unsigned shader : {compile(GL_VERTEX_SHADER, vertex), compile(GL_FRAGMENT_SHADER, fragment)}) {
        glAttachShader(program, shader);
        glDeleteShader(shader); // once the program is gone
    }
    // Inputs and outputs of the two stages are matched here, so two texts that compile can still
    // fail together.
    glLinkProgram(program);
    int good = 0;
    glGetProgramiv(program, GL_LINK_STATUS, &good);
    if (!good) throw QuenCore::InvalidOperationError("A GPU program doesn't link");
    return program;
}

// Names that a program lacks are skipped.
void connect(unsigned program) {
    // The place in this list is the binding point: Frame 0, Object 1, Material 2, Bones 3. Whoever
    // binds the uniform buffers must use the same numbers, so the order can't be changed here
    // alone.
    constexpr const char* blocks[] = {"Frame", "Object", "Material", "Bones"};
    for (unsigned i = 0; i < 4; i++) {
        const unsigned index = glGetUniformBlockIndex(program, blocks[i]);
        // Image programs have none of these blocks, and the plain surface has no Bones.
        if (index != GL_INVALID_INDEX) glUniformBlockBinding(program, index, i);
    }
    // The lightmap and the outline texture share a unit. That works because no program has both:
    // one belongs to surfaces, the other to the image program.
    constexpr std::pair<const char*, int> textures[] = {{"mainTexture", Input::MainTexture},
                                                        {"lightmap", Input::Lightmap},
                                                        {"outlineTexture", Input::Lightmap},
                                                        {"metalMask", Input::MetalMask},
                                                        {"shadowMap", Input::ShadowMap}};
    // Uniforms are set on the program in use, so it must be selected before the loop.
    gpu::useProgram(program);
    // For a name the program lacks the location is -1, and GL ignores a value set there. The units
    // stay with the program, so once is enough.
    for (const auto& [name, unit] : textures) glUniform1i(glGetUniformLocation(program, name), unit);
}

std::string definitions(const SurfaceFeatures& features) {
    // Written even for 0, because the shader compares this one by value, while the others are just
    // defined or not. The shader knows 0, 1 and anything else, which means four taps.
    std::string text = "#define SHADOW_TAPS " + std::to_string(features.light.shadowTaps) + "\n";
    if (features.light.isLit) text += "#define LIT\n";
    if (features.light.hasLightmap) text += "#define LIGHTMAP\n";
    if (features.light.isMetal) text += "#define METAL\n";
    if (features.hasFog) text += "#define FOG\n";
    if (features.hasExtras) text += "#define EXTRAS\n";
    return text;
}

unsigned make(ProgramKind kind, const SurfaceFeatures& features) {
    // The version line has to open the shader text, and it is in kBlocks; so the definitions come
    // after the blocks and before the code that tests them.
    const std::string start = kBlocks;
    // A shadow keeps the full vertex program of its kind, so that the silhouette is moved and
    // skinned just like the surface itself. The image kinds don't use this text.
    const std::string fragment = features.isShadow ? kShadowFragment : start + definitions(features) + kSurfaceFragment;
    switch (kind) {
    case ProgramKind::Surface: return link(start + kSurfaceVertex + kPlainVertex, fragment);
    case ProgramKind::SkinnedSurface: return link(start + kSurfaceVertex + kSkinnedVertex, fragment);
    case ProgramKind::Image: return link(kImageVertex, kImageFragment);
    case ProgramKind::Layer: return link(kImageVertex, kLayerFragment);
    case ProgramKind::Smooth: return link(kImageVertex, kSmoothFragment);
    case ProgramKind::Enlarge: return link(kImageVertex, kEnlargeFragment);
    // Leaves the switch for the exception below, as does a value outside the enumeration.
    case ProgramKind::Movie: break;
    }
    throw QuenCore::ArgumentError("The movie player has its own program");
}

} // namespace

// Fog, extras and the shadow variant keep their defaults here; whoever needs them calls
// useSurface().
unsigned useProgram(ProgramKind kind, const Features& features) { return useSurface(kind, {.light = features}); }

unsigned useSurface(ProgramKind kind, const SurfaceFeatures& features) {
    // Room for 7 kinds with 256 variants each. Zero means not built yet, as GL gives no program
    // that name. The names hold for the context they were made in.
    static std::array<unsigned, 7 << 8> programs;
    // Two taps and four would give the same shader, so they share a slot; this also keeps the
    // number within two bits.
    const int shadows = std::min(features.light.shadowTaps, 2);
    // Two bits for the shadows, then one for each of the six flags: eight in all, which is the 256
    // of the table. Four taps and lit with nothing else gives 2, then 5, and after five more
    // shifts 160. A further flag needs a wider table and a larger shift below.
    int variant = shadows;
    for (const bool has : {features.light.isLit, features.light.hasLightmap, features.light.isMetal, features.hasFog,
                           features.hasExtras, features.isShadow})
        variant = variant << 1 | has;
    // The kind chooses the block of 256 and the variant the place in it; at() throws for a kind
    // beyond the table. Being a reference, it lets the new program go straight into its slot.
    unsigned& program = programs.at(size_t(kind) << 8 | size_t(variant));
    if (!program) {
        // If this throws, the slot stays 0 and the next request tries again.
        program = make(kind, features);
        connect(program);
        // What a mesh without these streams has.
        glVertexAttrib3f(Input::Normal, 0, 1, 0);
        // White leaves the colour as it is when the shader multiplies by it. These values belong
        // to the context rather than to the program, and they count while no array is switched on
        // for the input.
        glVertexAttrib4f(Input::Color, 1, 1, 1, 1);
    }
    gpu::useProgram(program);
    return program;
}

// Building happens at the first use, which would otherwise hold up a frame; calling this early
// moves the wait. It makes 12 programs: two for images and five for each kind of surface. Variants
// with fog, lightmap or metal are still built when first asked for. The last one made stays
// selected.
void compileUsualPrograms() {
    useProgram(ProgramKind::Image);
    useProgram(ProgramKind::Layer);
    for (const ProgramKind kind : {ProgramKind::Surface, ProgramKind::SkinnedSurface}) {
        // The unlit variant, without shadows or extras.
        useProgram(kind);
        useSurface(kind, {.isShadow = true});
        // Lit skinned surfaces are prepared with lamps, rim and selection, plain ones without; the
        // other pairings wait for their first use.
        const bool hasExtras = kind == ProgramKind::SkinnedSurface;
        for (const int taps : {0, 1, 4})
            useSurface(kind, {.light = {.shadowTaps = taps, .isLit = true}, .hasExtras = hasExtras});
    }
}

} // namespace engine
