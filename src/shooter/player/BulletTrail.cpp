#include "shooter/player/BulletTrail.h"

#include "platform/engine/drawing/Material.h"
#include "shooter/player/Bullet.h"

#include <algorithm>

namespace ZOL {

using namespace engine;

BulletTrail::BulletTrail() : _parentObject(SceneObject::create("BulletTrail")) {
    _renderer = _parentObject->add<LineRenderer>();
    _renderer->castsShadows = false;
    _renderer->setEnabled(false);
    _fullPath.reserve(20);
    _pathLengths.reserve(20);
    _lineLayout.reserve(10);
}

void BulletTrail::Destroy() {
    _Cleanup();
    if (_parentObject) _parentObject->destroy();
    _parentObject = nullptr;
}

// ---- beginnings

bool BulletTrail::_InitRenderer(const TrailDef& trail, TrailType type) {
    if (trail.material.empty() || !_renderer) return false;
    _matResource = ResourceManager::instance()->loadResource(trail.material.str());
    const MaterialPtr material = _matResource ? _matResource->peek<Material>() : nullptr;
    if (!material) return false;
    trailType = type;
    _trailDef = trail;
    _isParentDead = false;
    _renderer->setMaterial(material);
    _renderer->startWidth = _renderer->endWidth = trail.width;
    _renderer->startColor = _renderer->endColor = {trail.color.r, trail.color.g, trail.color.b, trail.color.a};
    _renderer->setCount(0);
    _renderer->setEnabled(true);
    return true;
}

bool BulletTrail::InitAfterImage(const TrailDef& trail, HitPath hitData, const Vector3& initPos) {
    if (!_InitRenderer(trail, TrailType::AfterImage)) return false;
    _UpdateTrailPositions(hitData, initPos);
    return true;
}

bool BulletTrail::InitAfterImageVisualBullet(const TrailDef& trail, const Bullet& bullet) {
    if (!_InitRenderer(trail, TrailType::AfterImage)) return false;
    addPoint(bullet.visualInitPos);
    addPoint(bullet.visualTargetPos);
    return true;
}

bool BulletTrail::InitPhysicalTrail(const TrailDef& trail, const Bullet&) {
    return _InitRenderer(trail, TrailType::PhysicalTrail);
}

bool BulletTrail::InitScriptedTrail(const TrailDef& trail, HitPath hitData) {
    if (hitData.empty() || !_InitRenderer(trail, TrailType::ScriptedTrail)) return false;
    _UpdateTrailPositions(hitData, hitData.front().ray.origin);
    return true;
}

void BulletTrail::UpatePhysicalTrail(HitPath hitData, bool isDead) {
    if (!hitData.empty()) _UpdateTrailPositions(hitData, hitData.front().ray.origin);
    _isParentDead = isDead;
}

void BulletTrail::UpdateScriptedTrail(float curPos, bool isDead) {
    if (isDead)
        _isParentDead = true;
    else
        _curTrailPos = curPos;
}

// ---- the path: its ends, and where it was deflected

void BulletTrail::addPoint(const Vector3& point) {
    _pathLengths.push_back(_fullPath.empty() ? 0 : _pathLengths.back() + distance(_fullPath.back(), point));
    _fullPath.push_back(point);
}

void BulletTrail::_UpdateTrailPositions(HitPath hitData, const Vector3& initPos) {
    if (hitData.empty()) return;
    if (_fullPath.empty()) addPoint(initPos);
    Vector3 direction = hitData.front().ray.direction;
    for (std::size_t i = 1; i + 1 < hitData.size(); i++) {
        if (hitData[i].ray.direction == direction) continue;
        direction = hitData[i].ray.direction;
        addPoint(hitData[i].ray.origin);
    }
    addPoint(hitData.back().ray.origin);
}

// ---- each step

bool BulletTrail::Update(SFix dt) {
    const float end = _pathLengths.empty() ? 0 : _pathLengths.back();
    if (trailType == TrailType::AfterImage || _isParentDead)
        _curTrailPos += _trailDef.speed * float(dt);
    else if (trailType == TrailType::PhysicalTrail)
        _curTrailPos = end;
    const bool isFollowing = trailType == TrailType::PhysicalTrail && !_isParentDead;
    if (!isFollowing && end <= _curTrailPos - (_trailDef.length + _trailDef.headLength)) {
        _Cleanup();
        return true;
    }
    _layoutTrailPositions();
    return false;
}

Vector3 BulletTrail::pointAt(float length) const {
    const auto next = std::ranges::upper_bound(_pathLengths, length);
    if (next == _pathLengths.begin()) return _fullPath.front();
    if (next == _pathLengths.end()) return _fullPath.back();
    const auto i = std::size_t(next - _pathLengths.begin());
    return lerp(_fullPath[i - 1], _fullPath[i],
                (length - _pathLengths[i - 1]) / (_pathLengths[i] - _pathLengths[i - 1]));
}

// From its tail over the corners between to its front, with a point more where the bright part begins.
void BulletTrail::_layoutTrailPositions() {
    const float neck = _curTrailPos - _trailDef.headLength, tail = std::max(neck - _trailDef.length, 0.0f);
    _lineLayout.clear();
    if (tail < neck && _fullPath.size() > 1) {
        const auto run = [this](float from, float to) {
            for (std::size_t i = 0; i < _fullPath.size(); i++)
                if (from < _pathLengths[i] && _pathLengths[i] < to) _lineLayout.push_back(_fullPath[i]);
            if (from < _pathLengths.back()) _lineLayout.push_back(pointAt(to));
        };
        _lineLayout.push_back(pointAt(tail));
        run(tail, neck);
        run(neck, _curTrailPos);
    }
    _renderer->setCount(int(_lineLayout.size()));
    _renderer->setPositions(_lineLayout);
}

void BulletTrail::_Cleanup() {
    _curTrailPos = 0;
    _fullPath.clear();
    _pathLengths.clear();
    if (ResourceManager* resources = ResourceManager::instance()) resources->unloadResource(_matResource);
    _matResource = nullptr;
    if (_renderer) _renderer->setEnabled(false);
}

} // namespace ZOL
