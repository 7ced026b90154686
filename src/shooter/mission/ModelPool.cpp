/*
 * Keeps models for reuse in one list, where an entry's time tells its two kinds apart: at zero the
 * model is idle, above zero it is a body that still lies there. update counts the bodies down,
 * fades them and turns them into idle entries in their place. So has finds both kinds, but take
 * hands out idle ones alone.
 */
#include "shooter/mission/ModelPool.h"

#include "core/Log.h"
#include "shooter/model/ShooterModel.h"

#include <algorithm>

namespace ZOL {

namespace {

// Nobody's any more.
void hide(ShooterModel& model) {
    model.setVisible(false);
    model.setParentTransform(nullptr);
}

} // namespace

bool ModelPool::has(std::string_view resourceName) const {
    return std::ranges::any_of(_entries, [&](const Entry& entry) { return entry.model->resourceName == resourceName; });
}

ModelPool::ModelRef ModelPool::take(std::string_view resourceName) {
    const auto idle = std::ranges::find_if(_entries, [&](const Entry& entry) {
        // Zero is met exactly, since update replaces a finished entry instead of leaving the
        // remainder in it: 0.1 s left and a step of 0.25 s would otherwise stay at -0.15.
        return entry.time == SFix::Zero && entry.model->resourceName == resourceName;
    });
    if (idle == _entries.end()) return nullptr;
    ModelRef model = std::move(idle->model);
    _entries.erase(idle);
    return model;
}

bool ModelPool::isKnown(const ShooterModel& model) const {
    const bool isKnown = std::ranges::any_of(_entries, [&](const Entry& entry) { return entry.model.get() == &model; });
    if (isKnown) Log::Error("Model already exists in pool!");
    return isKnown;
}

void ModelPool::put(const ModelRef& model) {
    if (isKnown(*model)) return;
    hide(*model);
    _entries.push_back({.model = model});
}

void ModelPool::layDown(const ModelRef& model, SFix time, Target& dead, bool isLimp) {
    if (isKnown(*model)) return;
    if (GPUSkinRenderer* renderer = model->getRenderer()) {
        renderer->enableTransparency(true);
        renderer->setOpacity(1);
    }
    _entries.push_back({model, time, &dead, isLimp});
}

void ModelPool::update(SFix dt, SFix fadeTime, QuenCore::FunctionRef<void(Target& dead)> onGone) {
    for (std::size_t i = 0; i < _entries.size(); i++) {
        if (_entries[i].time <= SFix::Zero) continue;
        const SFix left = _entries[i].time -= dt;
        const ModelRef model = _entries[i].model;
        GPUSkinRenderer* const renderer = model->getRenderer();
        if (left > SFix::Zero) {
            // Full until the last fadeTime seconds, then in proportion: with a fadeTime of 2 s and
            // 0.5 s left it is 0.25.
            if (left < fadeTime && renderer) renderer->setOpacity(static_cast<float>(left / fadeTime));
            continue;
        }
        if (renderer) renderer->enableTransparency(false);
        hide(*model);
        // The new entry has no time, no dead and isn't limp, so limpBodies stops counting it. It
        // is in place before onGone runs, which thus finds the model free already.
        Target& dead = *std::exchange(_entries[i], {.model = model}).dead;
        onGone(dead);
    }
}

std::int32_t ModelPool::limpBodies() const {
    return static_cast<std::int32_t>(std::ranges::count(_entries, true, &Entry::isLimp));
}

void ModelPool::destroy() {
    for (const Entry& entry : std::exchange(_entries, {})) entry.model->destroy();
}

} // namespace ZOL
