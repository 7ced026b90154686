#include "tutorials/narrative/NarrativeCharacter.h"

#include "client/RenderTextureUtil.h"
#include "content/QUENTextureManager.h"
#include "content/ResourceManager.h"
#include "core/Log.h"
#include "platform/engine/drawing/Camera.h"
#include "platform/movie/Bitmap.h"
#include "platform/movie/StageHost.h"
#include "platform/skeletal/SkeletonAnimation.h"
#include "tutorials/narrative/NarrativePopupScreen.h"
#include "ui/LocaleManager.h"
#include "ui/ScreenManager.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace ZOL {

namespace {

// ---- a picture that doesn't move

class PngCharacter : public NarrativeCharacter {
public:
    void playAnim(const std::string&, bool) override {}
    void stopAnim() override {}
    void setNormScreenPos(float x, float y) override {
        NarrativeCharacter::setNormScreenPos(x, y);
        kestroContainer->setY(kestroContainer->y() - kestroContainer->height());
    }
    void destroy() override {
        kestroContainer->detach();
        ResourceManager::instance()->unloadResource(_res, true);
    }

protected:
    bool load(const CharacterDef& def) override {
        _res = ResourceManager::instance()->loadResource(def.texResourcePath);
        kestroContainer = std::make_shared<movie::Bitmap>(_res ? _res->peek<engine::Texture>() : nullptr,
                                                          float(def.srcWidth), float(def.srcHeight));
        return true;
    }

private:
    ResourcePtr _res;
};

// ---- a movie's clip. What it can do are the labels of its child "anim"; with the last one, "exit", it leaves.

class FlashCharacter : public NarrativeCharacter {
public:
    void playAnim(const std::string& animName, bool loop) override {
        if (!anim) return;
        anim->removeAll("stopped");
        anim->looping = false;
        anim->gotoAndPlay(animName);
        if (loop)
            anim->add("stopped", [clip = std::weak_ptr(anim), animName] {
                if (const auto again = clip.lock()) again->gotoAndPlay(animName);
            });
    }
    void stopAnim() override {
        if (!anim) return;
        anim->removeAll("stopped");
        anim->stop();
    }
    void destroy() override {
        playAnim("exit", false);
        if (!anim || !anim->isPlaying() || !anim->hasLabel("exit")) return kestroContainer->detach();
        anim->add("stopped", [figure = std::weak_ptr(kestroContainer)] {
            if (const auto gone = figure.lock()) gone->detach();
        });
    }

protected:
    bool load(const CharacterDef& def) override {
        const auto figure = std::make_shared<movie::MovieClip>(def.resourcePath);
        figure->stopAll();
        anim = figure->child<movie::MovieClip>("anim");
        kestroContainer = figure;
        return true;
    }

private:
    std::shared_ptr<movie::MovieClip> anim;
};

// ---- a figure on bones, which a small camera draws into a texture. Each stands so deep in the world that no other
// camera sees it.

class KavelCharacter : public NarrativeCharacter {
public:
    void playAnim(const std::string& animName, bool loop) override {
        if (!anim || animName.empty()) return;
        if (!anim->hasAnimation(animName)) return Log::Warn("Failed to find anim " + animName + " on kavel " + id);
        anim->setEnabled(true);
        anim->setAnimation(0, animName, loop);
    }
    void stopAnim() override {
        if (anim) anim->setEnabled(false);
    }
    void setNormScreenPos(float x, float y) override {
        NarrativeCharacter::setNormScreenPos(x, y);
        kestroContainer->setY(kestroContainer->y() - kestroContainer->height());
    }
    void destroy() override {
        kestroContainer->detach();
        if (_slot < usedClipSlots.size()) usedClipSlots[_slot] = false;
        if (renderTexture) QUENTextureManager::instance()->releaseRenderTexture(renderTexture);
        ResourceManager::instance()->unloadResource(kavelResource);
        if (renderCamObj) renderCamObj->destroy();
        if (kavelCharacter) ResourceManager::instance()->destroyGameObject(*kavelCharacter);
    }

protected:
    bool load(const CharacterDef& def) override {
        const auto free = std::ranges::find(usedClipSlots, false);
        if (free == usedClipSlots.end()) {
            Log::Error(
                "More kavel character slots than positions allocated. Init failed. This is arbitrary, if we really "
                "need more expand the array size in the static defs for KavelCharacter.");
            return false;
        }
        kavelResource = ResourceManager::instance()->loadResource(def.resourcePath);
        const auto figure = kavelResource ? kavelResource->peek<engine::Template>() : nullptr;
        if (!figure) {
            kestroContainer = std::make_shared<movie::Bitmap>(engine::TexturePtr(), 100.0f, 400.0f);
            return true;
        }
        *free = true;
        _slot = std::size_t(free - usedClipSlots.begin());
        draw(*figure);
        kestroContainer = std::make_shared<movie::Bitmap>(renderTexture, float(kPixels), float(kPixels));
        return true;
    }

private:
    static constexpr int kPixels = 1024;

    void draw(const engine::Template& figure) {
        kavelCharacter = ResourceManager::instance()->instantiateGameObject(figure.root());
        anim = kavelCharacter->getBelow<skeletal::SkeletonAnimation>();
        RenderTextureUtil::updateLayer(*kavelCharacter, engine::kLayerKavelRenderTarget);
        renderTexture = QUENTextureManager::instance()->getRenderTexture(kPixels, kPixels, 24,
                                                                         engine::RenderTexture::Format::Argb32, 1);
        engine::Camera* camera = RenderTextureUtil::setupRenderCam(renderTexture, true);
        camera->size = 10;
        camera->clear = engine::Camera::Clear::Color;
        camera->background = engine::Color::clear;
        camera->mask = engine::LayerMask::of(engine::kLayerKavelRenderTarget);
        renderCamObj = camera->object();
        const float depth = float(_slot) * camera->far * 2;
        renderCamObj->setLocalPose({0, 0, depth - 1}, {});
        kavelCharacter->setLocalPosition({-5, -10, depth});
    }

    inline static std::array<bool, 32> usedClipSlots{};
    std::size_t _slot = usedClipSlots.size();
    ResourcePtr kavelResource;
    engine::Ref<engine::SceneObject> kavelCharacter, renderCamObj;
    engine::Ref<skeletal::SkeletonAnimation> anim;
    engine::Ref<engine::RenderTexture> renderTexture;
};

std::shared_ptr<NarrativeCharacter> makeFor(const CharacterDef& def) {
    if (def.resourcePath.empty() || !def.texResourcePath.empty()) return std::make_shared<PngCharacter>();
    if (NarrativeDefs::isSymbol(def.resourcePath)) return std::make_shared<FlashCharacter>();
    return std::make_shared<KavelCharacter>();
}

} // namespace

std::shared_ptr<NarrativeCharacter> NarrativeCharacter::create(const std::string& id, const CharacterDef& def,
                                                               Point scale) {
    const auto character = makeFor(def);
    character->id = id;
    character->nameBadgeColor = def.nameBadgeColor;
    character->fullName = LocaleManager::text(def.nameLocaleId);
    if (!character->load(def)) return nullptr;
    character->kestroContainer->setScale(scale.x, scale.y);
    return character;
}

void NarrativeCharacter::setNormScreenPos(float x, float y) {
    normScreenPos = {x, y};
    const movie::Stage& stage = *ScreenManager::instance()->mainClip()->stage();
    const movie::DisplayObject& space =
        kestroContainer->parent() ? static_cast<const movie::DisplayObject&>(*kestroContainer->parent()) : stage;
    const float feet = space.globalToLocal({0, stage.globalY() + y * stage.screenHeight()}).y;
    kestroContainer->setGlobalX(getFlipX() ? NarrativePopupScreen::rightScreen() - x * stage.screenWidth()
                                           : NarrativePopupScreen::leftScreen() + x * stage.screenWidth());
    kestroContainer->setY(feet);
}

void NarrativeCharacter::setFlipX(bool enabled, bool forceUpdate) {
    if (enabled == getFlipX() && !forceUpdate) return;
    const float scale = kestroContainer->scaleX();
    if (enabled ? scale > 0 : scale <= 0) kestroContainer->setScaleX(-scale);
    setNormScreenPos(normScreenPos.x, normScreenPos.y);
}

void NarrativeCharacter::setScale(float scale) {
    const auto scaled = [scale](float now) { return now < 0 ? -scale : scale; };
    kestroContainer->setScale(scaled(kestroContainer->scaleX()), scaled(kestroContainer->scaleY()));
    setNormScreenPos(normScreenPos.x, normScreenPos.y);
}

void NarrativeCharacter::bringToFront() const {
    if (movie::DisplayContainer* parent = kestroContainer->parent()) parent->addChild(kestroContainer);
}

} // namespace ZOL
