#include "render/preview/Vignette.h"

#include "content/ResourceManager.h"
#include "platform/engine/drawing/Display.h"
#include "platform/movie/Event.h"
#include "platform/movie/StageHost.h"
#include "render/camera/GameCamera.h"
#include "ui/ScreenManager.h"
#include "ui/UIUtil.h"

#include <algorithm>

namespace ZOL {

using engine::Vector3;
using movie::MovieClip;
using movie::Point;
using movie::Rect;

namespace {

std::shared_ptr<MovieClip> emptyClip(const std::string& name) {
    const auto clip = std::make_shared<MovieClip>();
    clip->name = movie::Name(name);
    return clip;
}

Rect around(Point a, Point b) {
    return {std::min(a.x, b.x), std::min(a.y, b.y), std::abs(a.x - b.x), std::abs(a.y - b.y)};
}

} // namespace

std::shared_ptr<Vignette> Vignette::create() {
    const auto vignette = std::make_shared<Vignette>();
    vignette->build();
    return vignette;
}

void Vignette::build() {
    matStencil = engine::create<engine::Material>(engine::Shader::find("Shaders/kestro-Double-Stencil-Diffuse"));
    mat = engine::create<engine::Material>(engine::Shader::find("Shaders/kestro-Double-StencilRead-Diffuse"));
    const ResourcePtr resource = ResourceManager::instance()->loadResource("Textures/squircle");
    const engine::TexturePtr squircle = resource ? resource->peek<engine::Texture>() : nullptr;
    matStencil->setMainTexture(squircle);
    // Its rim is as dark as the background, with nothing beyond. What lies between would be seen as a bright line.
    if (squircle) squircle->filter = engine::Texture::Filter::Point;
    const Rect tile{0, 0, squircle ? float(squircle->width()) : 1, squircle ? float(squircle->height()) : 1};

    for (int i = 0; i < kMaxCutouts; i++) {
        VignetteCut& cut = cutouts[i];
        cut.vignetteCut = emptyClip("Vignette Cut " + std::to_string(i + 1));
        cut.vignetteCutRotate = emptyClip("Rotate");
        cut.vignetteCutChild = emptyClip("Child");
        cut.vignetteCutChild->addTile(matStencil, {}, tile);
        cut.vignetteCutChild->setPosition(tile.width / 2, tile.height / 2);
        cut.vignetteCutRotate->addChild(cut.vignetteCutChild);
        cut.vignetteCut->addChild(cut.vignetteCutRotate);
        cut.vignetteCut->setVisible(false);
        addChild(cut.vignetteCut);
    }
    vignetteBackground = emptyClip("background");
    vignetteBackground->addTile(mat, {}, tile);
    addChild(vignetteBackground);
    setAlpha(kDefaultAlpha);
    add("enterFrame", [this](movie::Event&) { onEnterFrame(); });
}

void Vignette::setAlpha(float alpha) {
    const float opacity = engine::clamp(alpha, kMinAlpha, 1.0f);
    mat->setMainColor({0, 0, 0, opacity});
    vignetteBackground->setMaterial(0, mat);
    for (const VignetteCut& cut : cutouts) cut.vignetteCut->alpha = opacity;
}

void Vignette::onEnterFrame() {
    if (visible()) updateTargetCut();
}

// ---- where the cut-outs are

void Vignette::updateTargetCut() {
    if (stage()) {
        const Point size = UIUtil::getGlobalScreenSize(stage());
        vignetteBackground->setGlobalX(0);
        vignetteBackground->setGlobalY(0);
        vignetteBackground->setGlobalWidth(size.x);
        vignetteBackground->setGlobalHeight(size.y);
    }
    for (const VignetteCut& cut : cutouts) {
        if (cut.type == CutoutType::WORLD) {
            if (const auto area = worldRect(cut.worldCut)) place(cut, *area);
        } else if (const auto target = cut.type == CutoutType::TARGET ? cut.targetCut.lock() : nullptr) {
            const Rect area = target->bounds(*this);
            const float padX = area.width * widthPadding, padY = area.height * heightPadding;
            place(cut, {area.x - padX, area.y - padY, std::max(1.0f, area.width + 2 * padX),
                        std::max(1.0f, area.height + 2 * padY)});
        }
    }
}

std::optional<Rect> Vignette::worldRect(const WorldCut& cut) const {
    const GameCamera* camera = GameCamera::instance();
    const movie::StageHost* screen = ScreenManager::instance()->mainClip();
    if (!camera || !screen) return {};
    const float scale = camera->getPanTargetScale() > 0 ? camera->getPanTargetScale() : 1;
    const auto onScreen = [&](const Vector3& offset) {
        const Vector3 seen = camera->worldToScreenPoint((cut.worldPos + offset) * scale);
        return globalToLocal(screen->toStage({seen.x, seen.y}));
    };
    const Vector3& e = cut.extents;
    Rect area = around(onScreen(e), onScreen(-e));
    if (e.z != 0) {
        const Rect across = around(onScreen({e.x, e.y, -e.z}), onScreen({-e.x, e.y, e.z}));
        const float left = std::min(area.x, across.x);
        area.width = std::max(area.x + area.width, across.x + across.width) - left;
        area.x = left;
    }
    return area;
}

void Vignette::place(const VignetteCut& cut, const Rect& area) const {
    MovieClip& clip = *cut.vignetteCut;
    clip.setWidth(area.width + 2 * cut.bufferSpace);
    clip.setHeight(area.height + 2 * cut.bufferSpace);
    clip.setPosition(area.x - cut.vignetteCutChild->x() * clip.scaleX() - cut.bufferSpace,
                     area.y - cut.vignetteCutChild->y() * clip.scaleY() - cut.bufferSpace);
}

} // namespace ZOL
