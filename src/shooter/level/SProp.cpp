/*
 * Reads one piece of scenery from the level data, shows its model and works out where a target
 * takes cover behind it. init fills the fields and, unless the type is None, creates and places
 * the model; a Cover prop also gets an AttackPoint. Later calls test both pointers, so a prop that
 * lacks either needs no special care from its caller. Destroy lets go of the model only.
 */
#include "shooter/level/SProp.h"

#include "platform/engine/physics/Collider.h"
#include "shooter/level/LevelData.h"
#include "shooter/mission/ShooterManager.h"
#include "shooter/model/ShooterModel.h"
#include "shooter/targets/BaseTarget.h"

namespace ZOL {

using engine::Vector3;

SProp::SProp(ShooterManager& manager) : MissionObject(manager) {}
SProp::~SProp() = default;

void SProp::init(const ASObject& data) {
    id = registerID(data.get("id"));
    type = static_cast<PropType>(data.getInteger("type", 0));
    pos = readVector(data.get("p"));
    rota = engine::Quaternion::euler(readVector(data.get("r")));
    scale = readVector(data.get("s"));
    filters.Deserialize(data.get("filters"));
    if (type == PropType::None) return;

    model = std::make_shared<ShooterModel>(shooterManager.kitpartRenderers);
    const std::string path = required(data, "path").ToString();
    if (!model->create(path, std::nullopt, nullptr, ShooterManager::kDynamicLayer)) {
        model = nullptr;
        throw ArgumentError("there is no model " + path);
    }
    model->setPosition(pos);
    model->setRotation(rota);
    model->setScale(scale);
    if (type != PropType::Cover) return;

    attackPoint = std::make_unique<AttackPoint>(pos);
    const auto* body = model->getModel()->getBelow<engine::CapsuleCollider>(engine::Inactive::Include);
    if (!body) throw ArgumentError(path + " has no capsule and thus gives no cover");
    coverRadius = 2 * body->radius();
}

void SProp::update(SFix dt) {
    if (attackPoint) attackPoint->update(dt);
    if (model) model->update(dt);
}

void SProp::setActive(bool active) {
    if (model) model->setVisible(active);
}

void SProp::Destroy() {
    if (model) model->destroy();
    model = nullptr;
}

// Goes on past the prop along the line from the target, at the height of pos. With a coverRadius
// of 1, the prop at the origin and the target at x = -4, the angle is 0 and the point lies at x =
// 1.5.
Vector3 SProp::getCoverPoint(const BaseTarget* target) const {
    if (!target || type != PropType::Cover) return attackPoint ? attackPoint->centerPos : pos;
    const Vector3 away = pos - Vector3(target->curPos);
    const float angle = std::atan2(away.z, away.x), distance = coverRadius * 1.5f;
    return pos + Vector3{std::cos(angle), 0, std::sin(angle)} * distance;
}

} // namespace ZOL
