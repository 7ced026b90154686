#include "platform/skeletal/SkeletonAnimation.h"

#include "platform/engine/Clock.h"
#include "platform/engine/Fields.h"
#include "platform/engine/Files.h"
#include "platform/engine/SceneObject.h"
#include "platform/engine/drawing/Picture.h"

#include "core/Errors.h"
#include "core/Log.h"

#include <optional>

namespace skeletal {

void registerComponents() { engine::ComponentType::add<SkeletonAnimation>(); }

namespace {

// Skeletons and their pictures come with the game, beside the models that name them.
std::optional<std::string> readFile(const std::string& name) {
    const std::string path = engine::Files::dataFolder() + "/resources/" + name;
    return engine::Files::exists(path) ? std::optional(engine::Files::readText(path)) : std::nullopt;
}

engine::TexturePtr loadTexture(const std::string& name) {
    const std::optional<std::string> file = readFile(name + ".png");
    return file ? engine::create<engine::Texture>(engine::readImage(QuenCore::bytesOf(*file), name)) : nullptr;
}

} // namespace

// ---- drawing

void SkeletonRenderer::show(std::shared_ptr<const Skeleton> skeleton) {
    skeleton_ = std::move(skeleton);
    pictures_.clear();
    if (skeleton_) skeleton_->pose(nullptr, 0, pose_);
}

engine::Material* SkeletonRenderer::materialOf(const std::string& image) {
    const auto [found, isNew] = pictures_.try_emplace(image);
    if (isNew) {
        if (const engine::TexturePtr texture = loadTexture(image)) {
            found->second = engine::create<engine::Material>(engine::Shader::find("Flat"));
            found->second->setMainTexture(texture);
        } else {
            QuenCore::Log::Warn("There is no picture \"" + image + "\" for a skeleton");
        }
    }
    return found->second.get();
}

engine::Bounds SkeletonRenderer::bounds() const {
    engine::Bounds all{object()->position(), {}};
    if (!skeleton_) return all;
    for (const Part& part : skeleton_->parts()) {
        const engine::Vector2 middle = pose_.bones[static_cast<std::size_t>(part.bone)].apply({part.x, part.y});
        const float reach = std::hypot(part.width, part.height) / 2;
        all.enclose(engine::Bounds{object()->toWorld().point({middle.x, middle.y, 0}), {reach, reach, reach}});
    }
    return all;
}

void SkeletonRenderer::draw(engine::Picture& picture) {
    if (!skeleton_) return;
    const engine::Matrix& toWorld = object()->toWorld();
    const engine::Picture::Thing thing{.center = object()->position(), .layer = object()->layer, .castsShadows = false};
    for (std::size_t i = 0; i < skeleton_->parts().size(); ++i) {
        const std::string* const image = pose_.images[i];
        const engine::Material* const material = image && !image->empty() ? materialOf(*image) : nullptr;
        if (!material) continue;
        const Part& part = skeleton_->parts()[i];
        const Placement place =
            pose_.bones[static_cast<std::size_t>(part.bone)] * Placement::of({part.x, part.y, part.rotation, 1});
        const int first = picture.quads().count();
        engine::StreamVertex* const corners = picture.quads().add();
        for (int k = 0; k < 4; ++k) {
            const engine::Vector2 uv{k == 1 || k == 2 ? 1.0f : 0.0f, k >= 2 ? 1.0f : 0.0f};
            const engine::Vector2 at = place.apply({(uv.x - 0.5f) * part.width, (uv.y - 0.5f) * part.height});
            corners[k] = {toWorld.point({at.x, at.y, 0}), uv, {255, 255, 255}};
        }
        picture.addQuads(thing, first, 1, *material);
    }
}

// ---- playing

void SkeletonAnimation::visitFields(engine::Fields& fields) {
    fields("skeleton", file_);
    fields("animationName", name_);
    fields("loop", loop_);
}

void SkeletonAnimation::onCreated() {
    renderer_ = object()->get<SkeletonRenderer>(); // copies of a figure that has been shown bring theirs
    if (!renderer_) renderer_ = object()->add<SkeletonRenderer>();
    try {
        if (const std::optional<std::string> text = readFile(file_))
            skeleton_ = Skeleton::parse(*text);
        else
            QuenCore::Log::Warn("There is no skeleton \"" + file_ + "\"");
    } catch (const QuenCore::Error& error) {
        QuenCore::Log::Warn("Skeleton \"" + file_ + "\": " + error.what());
    }
    renderer_->show(skeleton_);
    restart();
}

bool SkeletonAnimation::hasAnimation(std::string_view name) const { return skeleton_ && skeleton_->find(name); }

void SkeletonAnimation::setAnimationName(std::string name) { setAnimation(0, std::move(name), loop_); }
void SkeletonAnimation::setLoop(bool loop) { setAnimation(0, name_, loop); }

void SkeletonAnimation::setAnimation(int, std::string name, bool loop) {
    name_ = std::move(name);
    loop_ = loop;
    restart();
}

void SkeletonAnimation::restart() {
    animation_ = skeleton_ ? skeleton_->find(name_) : nullptr;
    time_ = 0;
    if (skeleton_ && renderer_) skeleton_->pose(animation_, 0, renderer_->pose());
}

// Figures speak to the player: they go on while the game's own time stands still.
void SkeletonAnimation::onFrame() {
    if (!animation_ || !renderer_) return;
    time_ += engine::Clock::unscaledFrameTime();
    if (time_ > animation_->length)
        time_ = loop_ && animation_->length > 0 ? std::fmod(time_, animation_->length) : animation_->length;
    skeleton_->pose(animation_, time_, renderer_->pose());
}

} // namespace skeletal
