// A window with everything in the scene, whatever the game shows: objects can be found, moved, switched and given the
// tools of SceneScripts.h; light and fog tried out; clips of the screens outlined.
#pragma once

#include "devtools/viewers/MovieClipsExplorer.h"
#include "devtools/viewers/SceneScripts.h"
#include "ui/BaseScreen.h"

namespace ZOL {

class SceneToolsScreen : public BaseScreen {
    SCREEN(SceneToolsScreen);

public:
    void onMovieLoaded() override;
    void onDestroy() override;
    void onBackPressed() override { destroyScreen(); }

private:
    using SceneObject = engine::SceneObject;

    void draw();
    void showObjects();
    void showObject(SceneObject& object);
    bool isFound(const SceneObject& object) const;
    void showChosen(SceneObject& object);
    void showComponent(engine::Component& component);
    void showTools(SceneObject& object);
    void showLight();
    void showClips();
    void findClips();
    void showClip(const NodeInfo::Node& node);

    panels::Panel _window;
    bool _isOpen = true;
    char _searched[64] = "", _searchedClip[64] = "";
    engine::Ref<SceneObject> _chosen;
    engine::Ref<SceneObject> _tools; // carries what serves the whole scene
    NodeInfo::Node _clips;
};

} // namespace ZOL
