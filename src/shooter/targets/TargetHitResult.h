// One hit: who hit whom, with what, where, and how much it takes. Made first and applied later, since bullets fly.
#pragma once

#include "core/SFix.h"
#include "core/Text.h"
#include "platform/engine/SceneObject.h"
#include "platform/engine/physics/Collider.h"

#include <optional>
#include <vector>

namespace ZOL {

class BaseTarget;
class BulletDef;
namespace SHGameComps {
class UIActionIcon;
}

struct TargetHitResult {
    static constexpr std::int32_t kFirstID = 1;
    inline static std::int32_t curStaticID = kFirstID; // the next one; each mission counts anew

    std::int32_t uniqueID = 0;
    BaseTarget* attacker = nullptr; // none: nobody did it
    BaseTarget* hitTarget = nullptr;
    SFix damageTaken; // after all that changes it
    QuenCore::Text damageType;
    std::int32_t attackFlags = 0; // see BulletData
    std::optional<engine::Vector3> hitPoint, hitNormal, hitDirection;
    engine::Ref<engine::Collider> hitCollider;
    std::vector<SHGameComps::UIActionIcon*> hitActionIcons; // the weak spots that it struck
    const BulletDef* visBulletDef = nullptr;                // of what brought it

    // Empty without a collider.
    std::string_view colliderName() const {
        return hitCollider ? std::string_view(hitCollider->object()->name) : std::string_view();
    }
};

} // namespace ZOL
