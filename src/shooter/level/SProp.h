// Scenery of a mission. Behind some of it one can take cover, and attack from there.
#pragma once

#include "shooter/level/AttackPoint.h"
#include "shooter/level/SObjFilters.h"
#include "shooter/mission/MissionObject.h"

namespace ZOL {

class BaseTarget;
class ShooterModel;

class SProp : public MissionObject {
public:
    static constexpr const char* kTypeName = "SProp";
    enum class PropType : std::int32_t { None, Object, Cover };

    explicit SProp(ShooterManager& manager);
    ~SProp() override;
    void init(const ASObject& data);

    void update(SFix dt);
    void setActive(bool active); // shows it
    void Destroy();
    bool canUse(const Target& target) const { return filters.canUse(target); }
    // Behind it, as seen from the target.
    engine::Vector3 getCoverPoint(const BaseTarget* target) const;
    std::string ToString() const override { return "prop " + id.ToString(); }

    ShooterID id;
    PropType type = PropType::None;
    engine::Vector3 pos, scale;
    engine::Quaternion rota;
    std::shared_ptr<ShooterModel> model;
    SObjFilters filters;
    std::unique_ptr<AttackPoint> attackPoint; // these two: of cover only
    float coverRadius = 0;
};

} // namespace ZOL
