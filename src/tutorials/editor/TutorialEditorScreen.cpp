// By this name the editor opens: the debug screen has a button for it, and any movie will do. The screen itself shows
// nothing. It lies beside all others, so that a tutorial may take these away; with it goes the editor.
#include "tutorials/editor/TutorialEditor.h"
#include "ui/ScreenManager.h"
#include "ui/ScreenType.h"

namespace ZOL {

class TutorialEditorScreen : public BaseScreen {
    SCREEN(TutorialEditorScreen);

public:
    void attachMovie(const MovieClipPtr&) override {}
    void onMovieLoaded() override { TutorialEditor::open(); }
    void onUpdate(float) override {
        if (!_isAside) stepAside();
        if (!TutorialEditor::isOpen()) destroyScreen();
    }
    void onDestroy() override { TutorialEditor::close(); }

private:
    void stepAside() {
        ScreenManager& screens = *ScreenManager::instance();
        screens.addOverlay(shared_from_this());
        setNavScreen(false);
        if (screens.navScreen() == this) screens.passOnFocus();
        _isAside = true;
    }

    bool _isAside = false;
};

SCREEN_TYPE(TutorialEditorScreen);

} // namespace ZOL
