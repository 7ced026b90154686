/*
 * Hands the places and rotations of a model's bones to its materials, so that the mesh can be bent
 * while it is drawn. updateMesh checks that mesh and bones fit together and makes the arrays; from
 * then on refresh samples the animation where that is wanted and updateSkin fills the arrays and
 * passes them on. To save work, renderers may take turns over several frames, by counters that all
 * of them share and that updateSkinGlobals moves on. A renderer can also be drawn by hand, in
 * which case onLateFrame does both the refreshing and the drawing.
 */
#include "render/model/GPUSkinRenderer.h"

#include "core/Log.h"
#include "platform/engine/Fields.h"
#include "platform/engine/drawing/Graphics.h"

namespace ZOL {

using namespace engine;

DESCRIBE_ENUM(GPUSkinRenderer::ProjAdjustType, NAME(None), NAME(Shear));

namespace {

// Renderers that skip frames are refreshed in one frame out of this many.
constexpr int skinUpdateFrameStep = 5;

Vector4 vectorOf(const Quaternion& q) { return {q.x, q.y, q.z, q.w}; }

template<class T>
T* found(engine::Ref<T>& known, const SceneObject* object) {
    // Asked for again as long as there is none, so a component that is added later is still found.
    if (!known) known = object->get<T>();
    return known;
}

} // namespace

float GPUSkinRenderer::projShearScale = 0.5f, GPUSkinRenderer::projShearShrink = 0.5f;
int GPUSkinRenderer::prevTotalSkinUpdateCount = 0, GPUSkinRenderer::totalSkinUpdateCount = 0;
// The first deals out numbers to renderers, the second says whose turn it is.
int GPUSkinRenderer::_nextUpdateFrame = 0, GPUSkinRenderer::skinUpateFrame = 0;

void GPUSkinRenderer::visitFields(Fields& fields) {
    fields("projAdjust", projAdjust);
    fields("projShearFactor", projShearFactor);
    fields("bones", bones);
    fields("localBoneCalculation", localBoneCalculation);
    fields("runtimeInsert", runtimeInsert);
    fields("_frameSkip", _frameSkip);
    fields("_dynamicFrameSkip", _dynamicFrameSkip);
    fields("_disableUpdate", _disableUpdate);
}

MeshRenderer* GPUSkinRenderer::renderer() const { return found(_renderer, object()); }

MeshPtr GPUSkinRenderer::mesh() const {
    const MeshHolder* holder = found(_holder, object());
    return holder ? holder->mesh : nullptr;
}

void GPUSkinRenderer::setMesh(MeshPtr mesh) {
    if (!found(_holder, object())) _holder = object()->add<MeshHolder>();
    _holder->mesh = std::move(mesh);
}

Material* GPUSkinRenderer::mat() const {
    MeshRenderer* drawn = renderer();
    return drawn ? drawn->ownMaterial() : nullptr;
}

void GPUSkinRenderer::setMat(MaterialPtr material) {
    // The whole list of materials is replaced by this one; null changes nothing.
    if (MeshRenderer* drawn = renderer(); drawn && material) drawn->setMaterials({std::move(material)});
}

// ---- setting up

void GPUSkinRenderer::updateMesh() {
    _initialised = true;
    // Stays false if a check below fails, and then updateSkin does nothing.
    _isComplete = false;
    const std::string& name = object()->name;
    if (!renderer()) Log::Error("No renderer found on GPUSkinRenderer for " + name);
    if (!mat()) Log::Error("No material found on " + name + "!");
    // Applied again because the material may have come after the tint was set.
    if (_tint) setColorTint(*_tint, false);
    const MeshPtr drawn = mesh();
    if (!drawn) return Log::Error("Fatal error: no mesh for object " + name);

    _numBones = int(bones.size());
    // Starts from zeros, which remain for a bone that is null.
    _boneBmpArr.assign(bones.size(), {});
    _boneBmrArr.assign(bones.size(), {});
    if (!check(*drawn)) return;
    if (runtimeInsert) packWeights(*drawn);
    // Has to be set before updateSkin, which returns at once without it.
    _isComplete = true;
    updateSkin();
    // Consecutive numbers spread the renderers evenly over the turns.
    _updateFrame = _nextUpdateFrame++;
}

bool GPUSkinRenderer::check(const Mesh& mesh) const {
    if (_numBones >= MaxBones) {
        Log::Error("Fatal error: mesh " + object()->name + " has more bones than supported.");
        return false;
    }
    // Bones and bind poses are matched by index, so their numbers must be equal.
    const size_t poses = mesh.bindPoses().size();
    if (poses > 0 && poses == bones.size()) return true;
    Log::Error(mesh.name + " has invalid number of bind poses, " +
               (poses == 0 ? "null"
                           : std::to_string(poses) + " found, " + std::to_string(_numBones) +
                                 " expected\nWas this mesh updated without updating the kitpart?"));
    return false;
}

// Two bones with their weights into the colours, the others into the further texture coordinates.
bool GPUSkinRenderer::packWeights(Mesh& mesh) const {
    const size_t count = mesh.vertices().size();
    Log::InfoFormat("Runtime Insert of bones for {0} with {1} vertices", object()->name, int(count));
    const std::vector<BoneWeight>& weights = mesh.boneWeights();
    if (weights.empty()) return false;
    // Weights become bytes, rounded down: 0.5 gives 127.
    const auto share = [](float weight) { return std::uint8_t(clamp01(weight) * 255); };
    std::vector<Color32> colors(count, Color32(0, 0, 0, 0));
    std::vector<Vector2> thirds(count), fourths(count), indices(count);
    // Vertices without weights of their own keep zeros in all four lists.
    for (size_t i = 0; i < std::min(count, weights.size()); i++) {
        const auto& [bone, weight] = weights[i];
        const auto index = [&](int n) { return float(clamp(bone[size_t(n)], 0, 255)); };
        colors[i] = {std::uint8_t(bone[0]), share(weight[0]), std::uint8_t(bone[1]), share(weight[1])};
        thirds[i] = {index(2), clamp01(weight[2])};
        fourths[i] = {index(3), clamp01(weight[3])};
        // The first two bones are given once more as plain numbers, beside the bytes in the
        // colours.
        indices[i] = {index(0), index(1)};
    }
    mesh.setColors(std::span<const Color32>(colors));
    mesh.setUv(thirds, 1);
    mesh.setUv(fourths, 2);
    mesh.setUv(indices, 3);
    return true;
}

// ---- following the bones

bool GPUSkinRenderer::isSkipped() const {
    // Number 7 has its turn when the shared counter is at 2, as 7 % 5 = 2. The dynamic setting
    // takes precedence over the fixed one and skips only if the last frame counted at least one
    // update.
    const bool isTurn = skinUpateFrame == _updateFrame % skinUpdateFrameStep;
    return _dynamicFrameSkip ? prevTotalSkinUpdateCount >= 1 && !isTurn : _frameSkip && !isTurn;
}

void GPUSkinRenderer::refresh() {
    init();
    // A skipped renderer keeps the bone values its materials got last, so its pose stands still
    // until its turn.
    if (_disableUpdate || isSkipped()) return;
    // Sampling moves the bones, so it has to come before updateSkin reads them. The player is held
    // weakly and may be gone.
    if (const auto player = animInstance.lock();
        player && player->sampleMode == ModelAnimInstance::SamplingMode::SampleFromRender)
        player->sampleAnimation(false);
    totalSkinUpdateCount++;
    updateSkin();
}

void GPUSkinRenderer::updateSkin() {
    init();
    MeshRenderer* drawn = renderer();
    const MeshPtr mesh = this->mesh();
    // The bind poses are counted again because setMesh may have put in another mesh since
    // updateMesh, and the loop below takes one for each bone.
    if (!_isComplete || !drawn || !mesh || mesh->bindPoses().size() != size_t(_numBones)) return;

    // What each bone has done to its part of the mesh since the bind pose.
    const Matrix toLocal = localBoneCalculation ? object()->toLocal() : Matrix();
    // Takes the object's own rotation out again if bones are given relative to it; otherwise it
    // changes nothing.
    const Quaternion back = localBoneCalculation ? object()->rotation().inverse() : Quaternion();
    for (size_t i = 0; i < size_t(_numBones); i++) {
        const SceneObject* bone = bones[i];
        // The entry keeps what it held before.
        if (!bone) continue;
        const Vector3 place = bone->toWorld().point(mesh->bindPoses()[i].position());
        _boneBmpArr[i] = Vector4(localBoneCalculation ? toLocal.point(place) : place, 1);
        _boneBmrArr[i] = vectorOf(back * bone->rotation() * mesh->bindRotations()[i]);
    }
    const Vector4 modelRot = vectorOf(object()->rotation());
    // With a factor of 0.4 and both scales at 0.5, shear and shrink come to 0.2 each.
    if (projAdjust == ProjAdjustType::Shear)
        _curPreCalcShear = {projShearFactor * projShearScale, projShearFactor * projShearShrink};
    // All materials need the bones, whereas the setters for looks below change just the one that
    // mat() gives.
    for (const MaterialPtr& material : drawn->ownMaterials()) {
        if (!material) continue;
        material->setVectors(Property::BonePlaces, _boneBmpArr);
        material->setVectors(Property::BoneRotations, _boneBmrArr);
        material->setVector(Property::ModelRotation, modelRot);
        if (projAdjust == ProjAdjustType::None) continue;
        material->setNumber(Property::Shear, _curPreCalcShear.x);
        material->setNumber(Property::Shrink, _curPreCalcShear.y);
    }
}

// Meant to run once a frame for all renderers together. If it stopped, the turn would stand still
// and renderers with a fixed frame skip would freeze, except those whose turn it is.
void GPUSkinRenderer::updateSkinGlobals() {
    prevTotalSkinUpdateCount = std::exchange(totalSkinUpdateCount, 0);
    skinUpateFrame = (skinUpateFrame + 1) % skinUpdateFrameStep;
}

// ---- looks

void GPUSkinRenderer::setColorTint(const Color& c, bool setColor2) {
    // Kept even without a material, so that updateMesh can apply it later.
    _tint = c;
    Material* material = mat();
    if (!material) return;
    material->setColor(Property::AmbientColor, c);
    material->setColor(Property::SunColor, c);
    if (setColor2) material->setColor(Property::SecondColor, c * kLight2Scale);
    // The metal takes part in the tint only together with the second colour; otherwise it is set
    // back to white.
    material->setColor(Property::MetalTint, setColor2 ? c : Color::white);
}

void GPUSkinRenderer::resetColorTint() {
    Material* material = mat();
    if (!material) return;
    material->setColor(Property::AmbientColor, kDefaultAmbient);
    material->setColor(Property::SunColor, kDefaultDirColor);
    material->setColor(Property::MetalTint, Color::white);
}

void GPUSkinRenderer::enableTransparency(bool enable) {
    Material* material = mat();
    if (!material) return;
    // With an alpha of 0.25 a quarter of the new colour is mixed with three quarters of what is
    // there. Opaque drawing replaces what is there, by the factors 1 and 0.
    material->setNumber(Property::SourceBlend, float(enable ? gpu::Factor::SourceAlpha : gpu::Factor::One));
    material->setNumber(Property::TargetBlend, float(enable ? gpu::Factor::OneMinusSourceAlpha : gpu::Factor::Zero));
    material->setNumber(Property::Mode, float(enable ? Transparent : Opaque));
    material->setKeyword("TRANSPARENT", enable);
    // Blending needs what lies behind to be drawn already, hence the other queue; the opaque state
    // goes back to the shader's own.
    material->queue = enable ? kTransparentQueue : Material::kQueueOfShader;
}

void GPUSkinRenderer::setOpacity(float opacity) {
    // Sets the number alone; the blending is switched by enableTransparency.
    if (Material* material = mat()) material->setNumber(Property::Opacity, opacity);
}

void GPUSkinRenderer::setKeyword(std::string_view keyword, bool on) {
    if (Material* material = mat()) material->setKeyword(keyword, on);
}

// ---- drawn by hand

void GPUSkinRenderer::EnableManualDraw(SceneObject* manualDrawT, const Vector3& manualDrawOffset) {
    _manualDraw = _isVisible = true;
    _manualDrawTransform = manualDrawT;
    _manualDrawOffset = manualDrawOffset;
    // Otherwise the mesh would be drawn twice, by its renderer and by onLateFrame.
    if (MeshRenderer* drawn = renderer()) drawn->setEnabled(false);
}

void GPUSkinRenderer::DisableManualDraw() {
    _manualDraw = false;
    if (MeshRenderer* drawn = renderer()) drawn->setEnabled(true);
}

Vector3 GPUSkinRenderer::GetWorldPos() const {
    return _manualDrawTransform ? _manualDrawTransform->position() + _manualDrawOffset : object()->position();
}

void GPUSkinRenderer::onLateFrame() {
    MeshRenderer* drawn = renderer();
    if (!_manualDraw || !_isVisible || !drawn) return;
    // The object moves first, since both the matrix taken next and the bones in refresh depend on
    // where it stands.
    if (_manualDrawTransform) object()->setPosition(GetWorldPos());
    const Matrix toWorld = object()->toWorld();
    // May skip the bones in this frame; the mesh is drawn all the same, in its last pose.
    refresh();
    for (const MaterialPtr& material : drawn->materials()) {
        Graphics::draw({.thing = {.toWorld = toWorld,
                                  .layer = object()->layer,
                                  .castsShadows = drawn->castsShadows,
                                  .receivesShadows = drawn->receivesShadows},
                        .mesh = mesh(),
                        .material = material});
    }
}

} // namespace ZOL
