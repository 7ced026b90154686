// The streak that a shot leaves: a short bright line that runs along its path and out beyond its end. The mission keeps
// those that are free and uses them again.
#pragma once

#include "content/ResourceManager.h"
#include "platform/engine/drawing/Band.h"
#include "shooter/defs/BulletDef.h"
#include "shooter/mission/BulletData.h"

#include <span>

namespace ZOL {

class Bullet;

class BulletTrail {
public:
    enum class TrailType : std::int32_t {
        AfterImage,    // the whole path is known: the shot has hit already
        PhysicalTrail, // follows a bullet that flies
        ScriptedTrail, // the last bullet of a mission
        Count,
    };
    using HitPath = std::span<const BulletHitData>;

    BulletTrail();
    ~BulletTrail() { Destroy(); }
    BulletTrail(const BulletTrail&) = delete;
    void Destroy();

    // False without its material: it stays free.
    bool InitAfterImage(const TrailDef& trail, HitPath hitData, const engine::Vector3& initPos);
    bool InitAfterImageVisualBullet(const TrailDef& trail, const Bullet& bullet);
    bool InitPhysicalTrail(const TrailDef& trail, const Bullet& bullet);
    bool InitScriptedTrail(const TrailDef& trail, HitPath hitData);

    // The bullet goes on, or has ended.
    void UpatePhysicalTrail(HitPath hitData, bool isDead);
    void UpdateScriptedTrail(float curPos, bool isDead);

    bool Update(SFix dt); // true: it is free again

private:
    bool _InitRenderer(const TrailDef& trail, TrailType type);
    void addPoint(const engine::Vector3& point);
    void _UpdateTrailPositions(HitPath hitData, const engine::Vector3& initPos);
    void _layoutTrailPositions();
    engine::Vector3 pointAt(float length) const;
    void _Cleanup();

    TrailType trailType = TrailType::AfterImage;
    engine::Ref<engine::SceneObject> _parentObject;
    engine::Ref<engine::LineRenderer> _renderer;
    ResourcePtr _matResource;
    TrailDef _trailDef;
    float _curTrailPos = 0; // how far its front has come
    std::vector<engine::Vector3> _fullPath;
    std::vector<float> _pathLengths; // up to each point
    std::vector<engine::Vector3> _lineLayout;
    bool _isParentDead = false;
};

} // namespace ZOL
