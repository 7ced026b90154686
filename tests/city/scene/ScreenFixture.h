// The city with its screens in front, and the game's own movies for them.
#pragma once

#include "platform/movie/MovieLibrary.h"
#include "tests/city/scene/SceneFixture.h"
#include "ui/IconAnimator.h"
#include "ui/PopupDefs.h"

class ScreenTest : public SceneTest {
protected:
    ScreenTest() {
        movie::MovieLibrary::shared().readPackaged = [](const std::string& uri) {
            return std::optional(std::string(textOf(engine::Files::read(ZOL_DATA "/resources/" + uri))));
        };
        globals->createSingleton<IconAnimator>();
        globals->createSingleton<PopupDefs>();
    }
};
