/*
 * Turns one camera's view into a finished picture on the screen's world surface or on the camera's
 * own target. A run goes from callbacks through culling, shadow fitting and gathering to an
 * upload, and after that come the shadow map, the surface and the after-render callbacks.
 * Renderers don't draw by themselves: they hand meshes and quads to the picture, which adds light,
 * lightmap and bones and files them in a draw list. Callbacks may ask for further pictures, so
 * each depth of nesting has a Picture of its own, kept for reuse.
 */
#include "platform/engine/drawing/Picture.h"

#include "platform/engine/Guard.h"
#include "platform/engine/Layers.h"
#include "platform/engine/SceneObject.h"
#include "platform/engine/drawing/Camera.h"
#include "platform/engine/drawing/CullingGroup.h"
#include "platform/engine/drawing/DebugLines.h"
#include "platform/engine/drawing/Display.h"
#include "platform/engine/drawing/Graphics.h"
#include "platform/engine/drawing/Renderer.h"
#include "platform/engine/drawing/Running.h"
#include "platform/engine/drawing/SceneLighting.h"
#include "platform/engine/drawing/ShadowFit.h"
#include "platform/engine/drawing/World.h"

#include <algorithm>
#include <cmath>

namespace engine {

namespace {

// The game's own previews; no mask brings them onto the screen.
constexpr std::uint32_t kPreviewLayers =
    LayerMask::of(kLayerRenderTarget) | LayerMask::of(kLayerDynRenderTarget) | LayerMask::of(kLayerKavelRenderTarget);

// One for each picture that is being made inside another.
struct Pictures {
    // Pointers, so that a picture in the making stays where it is when a nested one makes the
    // vector grow.
    std::vector<std::unique_ptr<Picture>> all;
    // How deep the nesting is now; the picture in work at depth n is all[n - 1].
    size_t busy = 0;
};

Pictures& pictures() {
    static Pictures& all = *new Pictures; // never taken down: the graphics library may be gone before us
    return all;
}

// Null outside those callbacks. A nested picture puts itself here and gives the place back to the
// outer one when it is done.
Picture* showing = nullptr; // whose after-render callbacks are running

// Without any, the mesh is one stiff piece.
BonesBlock bonesOf(const Material& material) {
    BonesBlock bones;
    bones.rotations[0] = Quaternion().parts();
    const auto places = material.vectors(Property::BonePlaces), rotations = material.vectors(Property::BoneRotations);
    // Bones beyond kMostBones are dropped, as the block has no room for them.
    std::copy_n(places.begin(), std::min<size_t>(places.size(), kMostBones), bones.places);
    std::copy_n(rotations.begin(), std::min<size_t>(rotations.size(), kMostBones), bones.rotations);
    return bones;
}

const Material& xrayOf(const Material& material) {
    static const MaterialPtr plain = create<Material>(Shader::find("XRay")),
                             skinned = create<Material>(Shader::find("XRay/Skinned"));
    return material.shader()->isSkinned() ? *skinned : *plain;
}

// Counts the depth by scope, so that it goes down again even if rendering ends early or throws.
struct Turn {
    Turn() { pictures().busy++; }
    ~Turn() { pictures().busy--; }
};

// Callbacks may change the object's components, and draw other pictures.
void tell(SceneObject& object, ComponentType::Callback callback, void (Component::*call)(Camera&), Camera& camera) {
    static std::vector<Component*> called; // a stack, so that nothing is allocated for each object
    // Calls within calls put their components above this mark and cut the stack back to it, so the
    // entries of the outer call stay as they were.
    const size_t first = called.size();
    // Collected before the first call, because a callback may change the very list that is walked
    // here.
    for (Component* component : object.components()) {
        if (component->type().has(callback)) called.push_back(component);
    }
    const size_t end = called.size();
    // By index, since a nested call may make the vector grow and move its contents.
    for (size_t i = first; i < end; i++) {
        Component* component = called[i];
        // Asked just before the call: an earlier callback may have switched this component off.
        if (component->isRunning()) guarded([&] { (component->*call)(camera); });
    }
    called.resize(first);
}

} // namespace

void Picture::make(Camera& camera) {
    const Turn turn;
    auto& all = pictures().all;
    // Depth grows by one at a time, so one new picture is enough: a first picture uses slot 0, one
    // made inside it slot 1.
    if (all.size() < pictures().busy) all.push_back(std::make_unique<Picture>());
    all[pictures().busy - 1]->render(camera);
}

Picture* Picture::current() { return showing; }

void Picture::render(Camera& camera) {
    camera_ = &camera;
    SceneObject& object = *camera.object();
    tell(object, ComponentType::BeforeRender, &Component::onBeforeRender, camera);
    // The callbacks may have destroyed the camera or its target. The reference is used further
    // only while camera_ still holds.
    if (!camera_ || camera.target.isGone()) return;

    // Taken after the callbacks, so that a camera moved by them is seen from its new place.
    view_ = camera.view();
    isSmall_ = !camera.target && World::isSmall();
    mask_ = camera.mask;
    if (!camera.target) mask_ = mask_ & ~kPreviewLayers;
    findVisible();
    tellRenderers();
    if (!camera_ || camera.target.isGone()) return;
    // Must come before gather(): it empties frame_, chooses the lights and marks who casts a
    // shadow, all of which gather() builds on.
    findShadows();
    gather();
    list_.upload();
    drawShadows();
    // The shadow map was drawn to last, so the camera's own surface has to be chosen again before
    // clearing.
    startDrawing();
    clear();
    list_.draw(frame_);

    // From here to the reset below, current() gives this picture, and callbacks can use drawNow()
    // on it.
    Picture* const before = std::exchange(showing, this);
    if (!camera.target) DebugLines::draw();
    tell(object, ComponentType::AfterRender, &Component::onAfterRender, camera);
    showing = before;
    if (camera_ && camera.target) camera.target->surface().finish();
    gpu::unsetScissor();
}

// ---- what there is to see

void Picture::findVisible() {
    const Frustum frustum(view_->viewProjection);
    CullingGroup::evaluate(*camera_, frustum); // may switch renderers on and off
    seen_.clear();
    for (Renderer* renderer : Running<Renderer>::all()) {
        if (!mask_.has(renderer->object()->layer)) continue;
        // Before bounds(), which should tell of the place the renderer has now.
        renderer->follow();
        const Bounds bounds = renderer->bounds();
        // Those out of sight are kept as well, since their shadows may still fall into the
        // picture.
        seen_.push_back({renderer, bounds, frustum.sees(bounds)});
    }
}

// They may move bones, change materials, switch things off: all that is seen by this same picture.
void Picture::tellRenderers() {
    for (size_t i = 0; i < seen_.size(); i++) {
        if (seen_[i].isVisible) {
            tell(*seen_[i].renderer->object(), ComponentType::WillDraw, &Component::onWillDraw, *camera_);
        }
    }
    // Later steps call draw() on what is left, so those switched off by a callback must go first.
    std::erase_if(seen_, [](const Seen& seen) { return !seen.renderer->isRunning(); });
}

void Picture::findShadows() {
    lights_.gather(mask_);
    // Without a sun the shadow fields stay at their defaults; gather() fills in the rest.
    frame_ = {};
    const Light* sun = lights_.shadowCaster();
    if (!sun) return;

    const SceneLighting& lighting = sceneLighting();
    // The fit first grows around what is seen and receives shadows; then casters are tested
    // against it. Swapping the two loops would test them against an unfinished fit.
    ShadowFit fit(*view_, lighting.shadowDistance, sun->object()->forward());
    for (const Seen& seen : seen_) {
        if (seen.isVisible && seen.renderer->receivesShadows) fit.addVisible(seen.bounds);
    }
    for (const Graphics::Queued& queued : Graphics::queued()) fit.addVisible(queued.bounds);
    for (Seen& seen : seen_) {
        const Renderer& renderer = *seen.renderer;
        seen.castsShadow =
            renderer.castsShadows && sun->mask.has(renderer.object()->layer) && fit.addCaster(seen.bounds);
    }
    for (const Graphics::Queued& queued : Graphics::queued()) fit.addCaster(queued.bounds);
    // Gives 512 to 4096 pixels a side. A resolution of 2 means 512 << 2 = 2048, in a small world
    // 512 << 1 = 1024; the clamp keeps a 0 from becoming -1 there.
    shadowSize_ = 512 << clamp(lighting.shadowResolution - isSmall_, 0, 3);
    lightFrame_.viewProjection = fit.projection(shadowSize_);
    // Halves and shifts the clip range of -1 to 1 into the 0 to 1 of texture places and depths: -1
    // becomes 0, and 1 stays 1.
    frame_.shadowProjection = Matrix::pose({0.5f, 0.5f, 0.5f}, {}, {0.5f, 0.5f, 0.5f}) * lightFrame_.viewProjection;
    frame_.shadowStep = 1 / float(shadowSize_);
    // Surfaces look up their shadow this far along their normal, one and a half shadow pixels, so
    // that they don't shade themselves.
    frame_.shadowOffset = fit.pixelSize(shadowSize_) * 1.5f;
}

void Picture::gather() {
    frame_.viewProjection = view_->viewProjection;
    // Takes the eye's place out of the matrix, because the vertex programs subtract the eye before
    // multiplying. Small differences keep their precision far from the origin; with the full
    // column the eye would be subtracted twice.
    frame_.viewProjection.columns[3] = view_->projection.columns[3];
    frame_.eye = view_->eye;
    frame_.forward = view_->forward;
    frame_.perspective = view_->orthographic ? 0 : 1;
    const auto& [sky, equator, ground] = sceneLighting().ambient;
    frame_.ambientSky = Vector4(sky).xyz();
    frame_.ambientEquator = Vector4(equator).xyz();
    frame_.ambientGround = Vector4(ground).xyz();

    list_.clear();
    for (const Seen& seen : seen_) {
        if (!seen.isVisible && !seen.castsShadow) continue;
        // add() reads these two flags, so they must be set before each draw().
        isVisible_ = seen.isVisible;
        castsShadow_ = seen.castsShadow;
        seen.renderer->draw(*this);
    }
    // Queued meshes aren't tested against the frustum; their layer alone decides.
    isVisible_ = true;
    for (const Graphics::Queued& queued : Graphics::queued()) {
        if (!mask_.has(queued.thing.layer) || !queued.mesh || !queued.material) continue;
        castsShadow_ = queued.thing.castsShadows && lights_.shadowCaster();
        add(queued.thing, *queued.mesh, queued.subMesh, *queued.material);
    }
}

// ---- what renderers add

void Picture::add(const Thing& thing, Mesh& mesh, std::span<const MaterialPtr> materials) {
    DrawList::Drawing drawing{.mesh = &mesh};
    bool isPlaced = false;
    // Surplus sub-meshes or materials are left out: three sub-meshes with two materials give two
    // drawings.
    const int parts = std::min(mesh.subMeshCount(), int(materials.size()));
    for (int i = 0; i < parts; i++) {
        if (!materials[i]) continue;
        // The parts share one object block and one set of bones, taken from the first material
        // that isn't null.
        if (!isPlaced) place(thing, *materials[i], drawing);
        isPlaced = true;
        drawing.part = i;
        add(thing, drawing, *materials[i]);
    }
}

void Picture::add(const Thing& thing, Mesh& mesh, int subMesh, const Material& material) {
    if (subMesh < 0 || subMesh >= mesh.subMeshCount()) return;
    DrawList::Drawing drawing{.mesh = &mesh, .part = subMesh};
    place(thing, material, drawing);
    add(thing, drawing, material);
}

void Picture::addQuads(const Thing& thing, int first, int count, const Material& material) {
    if (count <= 0) return;
    DrawList::Drawing drawing{.part = first, .count = count};
    place(thing, material, drawing);
    add(thing, drawing, material);
}

void Picture::add(const Thing& thing, DrawList::Drawing drawing, const Material& material) {
    const Material& drawn = camera_->xray ? xrayOf(material) : material;
    if (castsShadow_ && drawn.look().castsShadow()) list_.addShadow(drawing, drawn);
    // The last value is the distance along the view direction, not the straight way to the eye: a
    // centre 3 aside and 4 ahead counts as 4.
    if (isVisible_) list_.add(drawing, drawn, dot(thing.center - view_->eye, view_->forward));
}

void Picture::place(const Thing& thing, const Material& material, DrawList::Drawing& drawing) {
    ObjectBlock block;
    const Matrix& m = thing.toWorld;
    // The fourth row of such a transform is 0, 0, 0, 1 and isn't sent.
    for (int row = 0; row < 3; row++) block.toWorld[row] = {m.at(row, 0), m.at(row, 1), m.at(row, 2), m.at(row, 3)};
    drawing.isMirrored = m.isMirrored();
    block.handedness = drawing.isMirrored ? -1 : 1;

    const auto& lightmaps = sceneLighting().lightmaps;
    if (thing.lightmap >= 0 && size_t(thing.lightmap) < lightmaps.size()) {
        drawing.lightmap = lightmaps[size_t(thing.lightmap)];
        block.lightmapPlace = thing.lightmapPlace;
    }
    // After the lightmap is chosen, since the choice of sun and lamps depends on whether there is
    // one.
    addLight(thing, drawing, block);

    if (material.shader()->isSkinned()) {
        // Bones from the material come with their own model rotation; in other cases the object's
        // rotation turns the normals.
        const bool bringsBones = !thing.bones && !material.vectors(Property::BonePlaces).empty();
        block.modelRotation = bringsBones ? material.vector(Property::ModelRotation) : m.rotation().parts();
        block.shear = material.number(Property::Shear);
        block.shrink = material.number(Property::Shrink);
        drawing.bones = list_.add(thing.bones ? *thing.bones : bonesOf(material));
    }
    drawing.object = list_.add(block);
}

void Picture::addLight(const Thing& thing, DrawList::Drawing& drawing, ObjectBlock& block) const {
    const bool hasLightmap = drawing.lightmap != nullptr;
    if (const Light* sun = lights_.sunOf(thing.layer, hasLightmap)) {
        // Points towards the sun, as the shader expects, while the light's forward points away
        // from it.
        block.sunDirection = -sun->object()->forward();
        block.sunColor = Vector4(sun->color * sun->intensity).xyz();
        if (thing.receivesShadows && sun == lights_.shadowCaster()) {
            drawing.shadowTaps = sun->shadows == Light::Shadows::Soft && !isSmall_ ? 4 : 1;
        }
    } else { // figures in the city have one of their own
        block.sunDirection = -Globals::vector("_dirLight").xyz().normalized();
    }
    const auto lamps = lights_.lampsNear(thing.center, thing.layer, hasLightmap);
    for (int i = 0; i < 2; i++) {
        if (!lamps[i]) continue;
        // The inverse range lets the shader fade by one multiplication: with a range of 5, a place
        // 2.5 away gets 1 - 2.5 * 0.2 = 0.5, which is then squared to 0.25.
        block.lampPlace[i] = Vector4(lamps[i]->object()->position(), 1 / lamps[i]->range);
        block.lampColor[i] = lamps[i]->color * lamps[i]->intensity;
    }
}

// ---- drawing

void Picture::drawNow(const Material& material, std::span<const StreamVertex> corners) {
    now_.clear();
    // Corners left over are ignored: seven make two triangles.
    const int count = int(corners.size() / 3);
    for (int i = 0; i < count; i++) { // each triangle is a quad with two corners in one place
        StreamVertex* quad = now_.quads().add();
        std::copy_n(&corners[size_t(i) * 3], 3, quad);
        quad[3] = quad[2];
    }
    const ObjectBlock inWorld{.toWorld = {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}}};
    // A list of its own, so that what list_ holds isn't disturbed.
    now_.add({.count = count, .object = now_.add(inWorld)}, material, 0);
    now_.upload();
    startDrawing(); // others may have drawn elsewhere meanwhile
    now_.draw(frame_);
}

void Picture::drawShadows() {
    if (!lights_.shadowCaster()) {
        // No shadow map is drawn without a caster, so none may stay bound from an earlier picture.
        shadowMap_.bindNone();
        return;
    }
    shadowMap_.start(shadowSize_);
    list_.drawShadows(lightFrame_);
    shadowMap_.bind();
}

void Picture::startDrawing() const {
    const Camera& camera = *camera_;
    const Surface& surface = camera.target ? camera.target->surface() : World::surface();
    if (camera.target && camera.secondTarget) {
        surface.startDrawingWith(camera.secondTarget->surface());
    } else {
        surface.startDrawing();
    }
    const Surface::Form& form = surface.form(); // has fewer pixels than the screen if the world is small
    const auto pixel = [](float share, int all) { return int(std::lround(share * float(all))); };
    const Rect& area = camera.viewport;
    // Shares of the surface become whole pixels, rounded to the nearest: 0.5 of 1281 is 641.
    const gpu::Area pixels{pixel(area.x, form.width), pixel(area.y, form.height), pixel(area.width, form.width),
                           pixel(area.height, form.height)};
    gpu::setViewport(pixels);
    // Clearing heeds the scissor but not the viewport. Without it a camera with a part of the
    // surface would wipe the rest; render() takes it off at the end.
    gpu::setScissor(pixels);
}

void Picture::clear() const {
    const Camera::Clear kind = camera_->clear;
    // Sky clears to the background colour just as Color does. Nothing keeps both colour and depth,
    // and a kind besides these three clears depth alone.
    const bool clearsColor = kind == Camera::Clear::Sky || kind == Camera::Clear::Color;
    const Vector4 color = camera_->background;
    gpu::clear({.color = clearsColor ? &color.x : nullptr,
                .second = camera_->target && camera_->secondTarget,
                .depth = kind != Camera::Clear::Nothing});
}

} // namespace engine
