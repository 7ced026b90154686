#include "ui/InputHandler.h"
#include "platform/engine/SceneObject.h"
#include "ui/UICamera.h"

#include <gmock/gmock.h>

using namespace ZOL;
using testing::ElementsAre;

namespace {

class InputHandlerTest : public testing::Test {
protected:
    InputHandlerTest() {
        input->Init();
        input->onTap.add([this](gestures::TapGesture& tap) { states.push_back(int(tap.state)); });
        // The left half belongs to the screens.
        input->customGuiDelegate = [](engine::Vector2 point, bool) { return point.x < 100; };
    }
    ~InputHandlerTest() override { globals->object()->destroyNow(); }

    std::vector<int> tap(float x) {
        states.clear();
        gestures::Gestures::touch({0, gestures::Touch::Phase::Down, {x, 0}});
        gestures::Gestures::touch({0, gestures::Touch::Phase::Up, {x, 0}});
        return states;
    }

    ClientCore::Globals* globals = ClientCore::Globals::makeEditorGlobal();
    InputHandler* input = globals->createSingleton<InputHandler>();
    std::vector<int> states;
};

TEST_F(InputHandlerTest, GesturesBeginOnTheWorld) {
    EXPECT_THAT(tap(150), ElementsAre(1, 4));
    EXPECT_THAT(tap(50), ElementsAre());
    {
        const InputHandler::AlwaysCapture below;
        { const InputHandler::AlwaysCapture above; }
        EXPECT_THAT(tap(50), ElementsAre(1, 4));
    }
    EXPECT_THAT(tap(50), ElementsAre());
    input->setIgnoreInput(true);
    EXPECT_THAT(tap(150), ElementsAre());
    input->setIgnoreInput(false);
    input->locked = true;
    input->lastActiveTimeMS = 0;
    EXPECT_THAT(tap(150), ElementsAre());
    EXPECT_GT(input->lastActiveTimeMS, 0);
}

TEST_F(InputHandlerTest, MultiTouchSetsTheRecognizers) {
    const auto* taps = input->object()->get<UITapRecognizer>();
    input->setMaxTapDuration(2);
    input->EnableMultiTouch(true);
    EXPECT_FALSE(taps->isExclusive);
    EXPECT_EQ(taps->poolSize(), gestures::kMostFingers);
    EXPECT_EQ(taps->maxDuration, 2);
    input->EnableMultiTouch(false);
    EXPECT_TRUE(taps->isExclusive);
    EXPECT_EQ(taps->maxDuration, 0);
}

TEST(UICamera, GoesWithItsOwner) {
    int detached = 0;
    UIOrthCamera camera(100, 5, 0.5f, engine::Color(), [&](engine::Camera&) { detached++; });
    camera.setTransform(10, 20);
    EXPECT_EQ(camera.camera()->object()->position(), engine::Vector3(10, -20, 0));
    EXPECT_EQ(camera.camera()->size, 5);
    camera.detach();
    camera.detach();
    camera.setTransform(1, 2);
    EXPECT_EQ(detached, 1);
    EXPECT_EQ(camera.camera(), nullptr);
}

} // namespace
