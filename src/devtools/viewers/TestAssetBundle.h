// Checks the asset bundles that a build has made: put on an object of a test scene, it logs what they hold. The scene
// names them, separated by ",".
#pragma once

#include "platform/engine/Component.h"

#include <string>

namespace ZOL {

class TestAssetBundle : public engine::Component {
public:
    std::string assetName;

    void visitFields(engine::Fields& fields) override;
    void onCreated() override;
};

} // namespace ZOL
