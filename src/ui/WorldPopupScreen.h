// A small message over a place in the world, or over a target of the running mission. It stays until the tutorial that
// has opened it takes it away.
#pragma once

#include "core/Reflected.h"
#include "platform/engine/Maths.h"
#include "ui/PopupScreen.h"

#include <optional>

namespace ZOL {

class WorldPopupScreen : public PopupScreen {
    SCREEN(WorldPopupScreen);

public:
    struct WorldPopupCreationParams : ScreenCreationParams {
        std::string heading, body; // keys of texts
        std::int32_t flags = 0;    // buttons: 1 "yes_button", 2 "no_button", 4 "cancel_button"
        engine::Vector3 offset;    // from the target; without one in the world
        std::string sTarget;       // the first target of that definition,
        std::string sTargetID;     // or else the one with this id

        REFLECTED(WorldPopupCreationParams);
    };
    using Params = WorldPopupCreationParams;

    // Tells where a target of the running mission is; empty when there is no such target or no mission.
    using Place = std::function<engine::Vector3()>;
    inline static Joint<Place(const std::string& definition, const std::string& id)> followTarget{
        "WorldPopupScreen.followTarget"};

    std::function<void(unsigned answer)> customResponse;

    void onMovieLoaded() override;
    void onUpdate(float dt) override;

private:
    void answer(unsigned flag);

    Place _target;
    std::vector<std::unique_ptr<Button>> buttons;
};

} // namespace ZOL
