// Turns its object evenly.
#pragma once

#include "platform/engine/Clock.h"
#include "platform/engine/Fields.h"

namespace ZOL {

class HackSpin : public engine::Component {
public:
    engine::Vector3 spinAmount{0, 45, 0}; // degrees per second

    void visitFields(engine::Fields& fields) override { fields("spinAmount", spinAmount); }
    void onFrame() override {
        const engine::Vector3 angles = object()->rotation().toEuler() + spinAmount * engine::Clock::frameTime();
        object()->setRotation(engine::Quaternion::euler(angles));
    }
};

} // namespace ZOL
