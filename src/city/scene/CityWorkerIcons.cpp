/*
 * Turns living villagers into still portraits, packed as squares into one shared render texture.
 * Adding a figure only reserves a square and marks it dirty; drawing waits for
 * flushPendingVillagers(), which sets the light and has draw() borrow each new figure, pose it and
 * render it into its square. The clip helpers then show that square as a cropped bitmap.
 * initWorkerIcons() has to come first, since it makes the texture, the camera and the free places.
 * Icons are counted by reference, so each successful add needs its own remove.
 */
#include "city/scene/CityWorkerIcons.h"

#include "city/scene/PortraitLight.h"
#include "city/state/CityDefs.h"
#include "client/RenderTextureUtil.h"
#include "client/Util.h"
#include "content/QUENTextureManager.h"
#include "platform/engine/drawing/ClipAnimator.h"
#include "platform/engine/drawing/SceneLighting.h"
#include "platform/movie/Bitmap.h"

#include <algorithm>

namespace ZOL {

namespace {

// 1224 / 6 gives squares of 204 pixels. The division is whole, so a kSide that isn't a multiple of
// kColumns would leave a strip unused.
constexpr int kIconSide = CityWorkerIcons::kSide / CityWorkerIcons::kColumns;
constexpr int kSamples = 4;          // as smooth as the screen
constexpr float kViewHeight = 0.35f; // half of it, in units of the world

// Holds a figure in the pose of its portrait.
class Pose {
public:
    // Without an entry for iconPose it takes the default idle clip at time 0. If no clip is found,
    // state_ stays null, nothing has been changed and the destructor undoes nothing.
    explicit Pose(const VillagerUnit& unit) : animator_(unit.getAnimation()) {
        if (!animator_) return;
        const PoseDef* def = cityDefs().poseDefs.find(unit.villager->iconPose);
        state_ = animator_->find(def ? def->animName : unit.getDefaultIdleAnim());
        if (!state_) return;
        // Clips left running would mix into the pose, so they are stopped and remembered. state_
        // itself may be among them.
        for (const auto& state : animator_->states())
            if (std::exchange(state->enabled, false)) playing_.push_back(state.get());
        animator_->setEnabled(false);
        time_ = std::exchange(state_->time, def ? def->time : 0);
        weight_ = std::exchange(state_->weight, 1.0f);
        state_->addLimit(animator_->object());
        state_->enabled = true;
        animator_->sample();
    }
    ~Pose() {
        if (!state_) return;
        // Has to come before the loop at the end: a borrowed clip that was playing already is in
        // playing_ too, and is switched on again there with its old time and weight.
        state_->enabled = false;
        state_->removeLimit(animator_->object());
        state_->time = time_;
        state_->weight = weight_;
        animator_->setEnabled(true);
        for (engine::ClipState* state : playing_) state->enabled = true;
    }
    Pose(const Pose&) = delete;

private:
    engine::ClipAnimator* animator_;
    engine::ClipState* state_ = nullptr;
    std::vector<engine::ClipState*> playing_;
    float time_ = 0, weight_ = 1;
};

} // namespace

void CityWorkerIcons::initWorkerIcons() {
    _renderTexture = QUENTextureManager::instance()->getRenderTexture(kSide, kSide, 24,
                                                                      engine::RenderTexture::Format::Argb32, kSamples);
    _renderCam = RenderTextureUtil::setupRenderCam(_renderTexture, true, true);
    _renderCam->mask = engine::LayerMask::of(engine::kLayerDynRenderTarget);
    _renderCam->size = kViewHeight;
    _renderCam->clear = engine::Camera::Clear::Color;
    _renderCam->background = engine::Color::clear;
    _renderCam->setEnabled(false); // it draws when it is asked to
    // One render before any figure is borrowed, so the picture starts out with the clear
    // background.
    _renderCam->render();
    for (int i = 0; i < kRows * kColumns; ++i) _availableVillagerSlots.push_back(i);
}

void CityWorkerIcons::destroy() {
    if (_renderCam) _renderCam->object()->destroy();
    _availableVillagerSlots.clear();
    // The member is emptied as the texture is handed back, so a second call doesn't release it
    // twice.
    if (_renderTexture) QUENTextureManager::instance()->releaseRenderTexture(std::exchange(_renderTexture, nullptr));
}

CityWorkerIcon* CityWorkerIcons::findVillagerIcons(const VillagerUnit* unit) const {
    const auto known = std::ranges::find_if(_villagerIcons, [&](const auto& icon) { return icon->unit.get() == unit; });
    return known == _villagerIcons.end() ? nullptr : known->get();
}

CityWorkerIcon* CityWorkerIcons::addVillagerToIcons(VillagerUnit* unit) {
    if (!unit || !unit->unitObj) return nullptr;
    // A figure that two lists show has one icon with refCnt 2; it keeps its square and isn't drawn
    // again.
    if (CityWorkerIcon* known = findVillagerIcons(unit)) {
        ++known->refCnt;
        return known;
    }
    if (_availableVillagerSlots.empty()) return nullptr;
    auto icon = std::make_unique<CityWorkerIcon>();
    icon->idx = _availableVillagerSlots.front();
    _availableVillagerSlots.pop_front();
    constexpr float kShare = float(kIconSide) / kSide;
    // Index 8 is column 2, row 1: with a share of 1/6 its square begins at x = 1/3, y = 1/6.
    icon->rectangle = {float(icon->idx % kColumns) * kShare, float(icon->idx / kColumns) * kShare, kShare, kShare};
    icon->unit = unit;
    icon->texture = _renderTexture;
    icon->refCnt = 1;
    _iconsDirty = true;
    // The icon is on the heap, so the pointer given out stays valid while the vector grows or
    // loses other icons.
    return _villagerIcons.emplace_back(std::move(icon)).get();
}

void CityWorkerIcons::removeVillagerIcon(CityWorkerIcon* icon) {
    // Looked up before it is read, so null or an unknown pointer does nothing. The icon is deleted
    // with its last reference.
    const auto known = std::ranges::find(_villagerIcons, icon, &std::unique_ptr<CityWorkerIcon>::get);
    if (known == _villagerIcons.end() || --icon->refCnt > 0) return;
    // Goes to the back of the queue, so a square just given up is the last to be used again.
    _availableVillagerSlots.push_back(icon->idx);
    _villagerIcons.erase(known);
}

void CityWorkerIcons::flushPendingVillagers() {
    if (!std::exchange(_iconsDirty, false)) return;
    const PortraitLight light;
    // The ambient colour belongs to the whole scene, so the city's own value is put back after the
    // last portrait.
    const auto ambient = std::exchange(engine::sceneLighting().ambient, engine::Color(0.68f, 0.68f, 0.68f));
    for (const auto& icon : _villagerIcons)
        if (icon->dirty && icon->unit && icon->unit->unitObj && icon->unit->villager) draw(*icon);
    engine::sceneLighting().ambient = ambient;
}

// Borrows the figure for one picture and puts it back as it was.
void CityWorkerIcons::draw(CityWorkerIcon& icon) {
    icon.dirty = false;
    VillagerUnit& unit = *icon.unit;
    engine::SceneObject &root = *unit.unitObj, &figure = *unit.transform;
    std::vector<int> layers;
    RenderTextureUtil::updateLayer(root, engine::kLayerDynRenderTarget, &layers);
    const bool wasActive = root.isActive();
    engine::SceneObject* parent = root.parent();
    // Taken out of its parent first, so that an inactive parent can't keep the figure from being
    // drawn.
    root.setParent(nullptr);
    root.setActive(true);
    // Read after the figure has left its parent and restored before it returns, so both happen in
    // the same space. That matters when transform is unitObj itself.
    const Quaternion rotation = figure.localRotation();
    const Vector3 scale = figure.localScale();
    figure.setLocalRotation(Quaternion::euler(VexoUtil::ToVector3(cityDefs().villagerPanelRotation)));
    figure.setLocalScale(Vector3::one);

    engine::Renderer* renderer = unit.getFirstRenderer();
    const ResourcePtr panel = ResourceManager::instance()->getResource(cityDefs().villagerPanelShader);
    // Stays null unless the panel shader is put on; the restoring step below relies on that, also
    // for renderer not being null.
    engine::ShaderPtr shader;
    const auto setShader = [&](const engine::ShaderPtr& wanted) {
        for (const engine::MaterialPtr& material : renderer->ownMaterials())
            if (material) material->setShader(wanted);
    };
    if (renderer && renderer->ownMaterial() && panel) {
        shader = renderer->ownMaterial()->shader();
        setShader(panel->peek<engine::Shader>());
    }
    ModelAnimInstance* player = unit.getAnimInstance().get();
    // A GPU-skinned figure samples its animation from the render, which would compete with the
    // pose set here.
    const auto sampling = player ? std::exchange(player->sampleMode, ModelAnimInstance::SamplingMode::None)
                                 : ModelAnimInstance::SamplingMode::None;
    const engine::Color tint = unit.tintColour;
    unit.tintVillager(engine::Color::white);
    std::vector<engine::SceneObject*> hidden; // its shadow, wounds
    for (engine::SceneObject* child : figure.children())
        if (child->isActive()) hidden.push_back(child);
    for (engine::SceneObject* child : hidden) child->setActive(false);
    {
        // The block ends the pose before the sample mode and the rest are restored. The pose must
        // be in place before the camera renders.
        const Pose pose(unit);
        const auto gender = std::size_t(unit.villager->gender);
        const float height =
            gender < cityDefs().villagerIconOffsets.size() ? cityDefs().villagerIconOffsets[gender] : 0;
        // One unit in front of the figure, raised by the offset for its gender and turned by 180
        // degrees to look back at it.
        _renderCam->object()->setPose(figure.position() + figure.up() * height + figure.forward(),
                                      figure.rotation() * Quaternion::euler(0, 180, 0));
        _renderCam->viewport = icon.rectangle;
        _renderCam->render();
    }
    for (engine::SceneObject* child : hidden) child->setActive(true);
    unit.tintVillager(tint);
    if (player) player->sampleMode = sampling;
    if (shader) setShader(shader);
    figure.setLocalScale(scale);
    figure.setLocalRotation(rotation);
    root.setParent(parent);
    root.setActive(wasActive);
    RenderTextureUtil::restoreLayer(root, layers);
}

// ---- in clips

namespace {

// As much of it as has the shape of the clip, around its middle.
movie::Rect _reaspectRect(const movie::Rect& rect, float refWidth, float refHeight) {
    if (refWidth == 0 || refHeight == 0 || rect.width == 0 || rect.height == 0) return rect;
    const float wanted = refWidth / refHeight, own = rect.width / rect.height;
    const float width = wanted < own ? rect.width * wanted / own : rect.width;
    const float height = wanted < own ? rect.height : rect.height * own / wanted;
    return {rect.x + (rect.width - width) / 2, rect.y + (rect.height - height) / 2, width, height};
}

} // namespace

void CityWorkerIconsHelper::replaceMovieClipWithBitmapFromIcon(movie::Sprite* clip, const CityWorkerIcon* icon) {
    if (!clip || !icon) return;
    // Measured before the old content is removed. The clip's scale is divided out because it
    // applies to the new child as well; a scale of 0 counts as 1.
    const float width = clip->sourceWidth() / (clip->scaleX() != 0 ? clip->scaleX() : 1),
                height = clip->sourceHeight() / (clip->scaleY() != 0 ? clip->scaleY() : 1);
    const engine::Rect& place = icon->rectangle;
    const auto picture = std::make_shared<movie::Bitmap>(icon->texture, width, height);
    // The icon counts y from the bottom, the bitmap from the top: y = 1/6 with height 1/6 becomes
    // 4/6.
    picture->setSource(_reaspectRect({place.x, 1 - place.y - place.height, place.width, place.height}, width, height));
    clip->removeAllChildren();
    clip->addChild(picture);
}

void CityWorkerIconsHelper::removeMovieClipBitmap(movie::Sprite* clip) {
    if (clip) clip->removeAllChildren();
}

} // namespace ZOL
