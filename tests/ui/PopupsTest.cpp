// Popups in the tree of screens.
#include "client/Globals.h"
#include "platform/engine/Scene.h"
#include "platform/movie/StageHost.h"
#include "tests/movie/Fixture.h"
#include "ui/PopupManager.h"
#include "ui/ScreenManager.h"

using namespace ZOL;

namespace {

class Notice : public BaseScreen, public IPopup {
    SCREEN(Notice);

public:
    void onDestroy() override { onClose(); }
};

class PopupsTest : public movie::MovieTest {
protected:
    PopupsTest() {
        engine::SceneObject::create("UICam")->add<movie::StageHost>();
        auto* globals = engine::SceneObject::create("Game")->add<ClientCore::Globals>();
        screens = globals->createSingleton<ScreenManager>();
        screens->Init();
        popups = globals->createSingleton<PopupManager>();
        PopupManager::mayShow = [] { return true; };
    }
    ~PopupsTest() override {
        PopupManager::mayShow = [] { return false; };
        engine::Scene::clear();
    }

    void enqueue() {
        popups->enqueuePopup([this]() -> ScreenPtr {
            made++;
            return std::make_shared<Notice>();
        });
    }

    ScreenManager* screens;
    PopupManager* popups;
    int made = 0;
};

} // namespace

TEST_F(PopupsTest, ComeOneAfterTheOther) {
    const auto hub = std::make_shared<BaseScreen>();
    screens->addScreenAtRoot(hub);
    screens->setNavScreen(hub.get());
    popups->enqueuePopup([]() -> ScreenPtr { return nullptr; }); // passed over
    for (int i = 0; i < 3; i++) enqueue();
    EXPECT_EQ(made, 0);
    popups->update();
    EXPECT_EQ(made, 1);
    screens->getFirstScreen<Notice>()->destroyScreen();
    EXPECT_EQ(made, 2);

    // With all other screens: the next one waits for the next frame, or it would go down too.
    screens->destroyAllScreens();
    EXPECT_EQ(made, 2);
    popups->update();
    EXPECT_EQ(made, 3);
    EXPECT_TRUE(screens->getFirstScreen<Notice>());
}
