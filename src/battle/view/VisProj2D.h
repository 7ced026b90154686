// What is seen of a shot in flight, and of what lies on the battlefield.
#pragma once

#include "battle/view/VisParticle.h"
#include "defs/ProjectileParams.h"

#include <optional>

namespace ZOLBattle {
class BattleRandom;
class Projectile;
} // namespace ZOLBattle
namespace ZOLCore {
class BattleItemDef;
class UnitClass;
} // namespace ZOLCore

namespace ZOL {

class VisProj2D {
public:
    VisProj2D() = default;
    ~VisProj2D() { destroy(); }
    VisProj2D(const VisProj2D&) = delete;
    VisProj2D& operator=(const VisProj2D&) = delete;

    void create(const ZOLBattle::Projectile& p, const engine::Color& color, ZOLBattle::BattleRandom& visRandom);
    // Of a recorded battle; some look like the unit that shot them.
    void createFromDbgReplay(const ZOLCore::UnitClass& parent, bool asUnit, ZOLBattle::BattleRandom& visRandom);
    void _dbgReplayPlayImpact(const ZOLCore::UnitClass& parent) const; // where it is now
    void destroy();                                                    // a trail is left to die out

    void setInitTransform(const engine::Vector3& pos, const engine::Quaternion& rot, const engine::Vector3& scale);
    void updateTransform(const engine::Vector3& pos, const engine::Quaternion& rot);
    void setColorTint(const engine::Color& color);
    bool hasModel() const { return _model != nullptr; }

    std::int64_t _debugLastActive = 0; // for the view that keeps it

private:
    void _init(const std::string* modelName, const ProjectileParams* params, const engine::Color& color);

    std::unique_ptr<Model> _model;
    std::unique_ptr<VisParticle> _effect;
    engine::Vector3 _pos;
    bool _destroyEffectInstant = true;
};

class VisItem {
public:
    VisItem() = default;
    ~VisItem() { destroy(); }
    VisItem(const VisItem&) = delete;
    VisItem& operator=(const VisItem&) = delete;

    void create(const BattleItemDef& d);
    void destroy();
    void setScale(const engine::Vector3& scale);
    void update(const engine::Vector3& pos, const engine::Quaternion& rot);
    void setColorTint(const engine::Color& color);

private:
    std::unique_ptr<Model> _model; // none for an item without one
};

} // namespace ZOL
