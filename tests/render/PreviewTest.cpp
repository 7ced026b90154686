// Previews and the dark overlay, as the player sees them.
#include "cards/screens/RenderBattleUnitToMovieClip.h"
#include "cards/screens/RenderWeaponToMovieClip.h"
#include "core/ASArray.h"
#include "defs/CommonDefs.h"
#include "platform/engine/drawing/SceneLighting.h"
#include "render/preview/RenderModelToMovieClip.h"
#include "render/preview/Vignette.h"
#include "tests/render/Pictures.h"

using namespace ZOL;

namespace {

class PreviewTest : public Pictures {
protected:
    PreviewTest() {
        const auto settings = std::make_shared<CommonDefs>();
        settings->renderTexMaxW = settings->renderTexMaxH = 1024;
        settings->renderTexDepth = 24;
        CommonDefs::setInstance(settings);
    }
    ~PreviewTest() override { CommonDefs::setInstance(nullptr); }

    std::shared_ptr<movie::MovieClip> box(float x, float y, float width, float height, const engine::Color& color) {
        const auto clip = std::make_shared<movie::MovieClip>();
        clip->addRectangle({-width / 2, -height / 2, width, height}, color);
        clip->setPosition(x + width / 2, y + height / 2);
        stage->addChild(clip);
        return clip;
    }
};

TEST_F(PreviewTest, AUnitStandsOnItsStage) {
    const auto unit = std::make_shared<ZOLCore::UnitClass>();
    unit->models = {"BattleArmy/Units/bulwark"};
    unit->animSets[0] = QuenCore::ASArray::make({"idle"});
    unit->animSets[std::size_t(ZOLCore::UnitClass::Anim::Victory)] = QuenCore::ASArray::make({"victory"});
    const auto card = std::make_shared<ZOLCore::CardDef>();
    card->ui3dviewCameraPos = {0, 1.6f, 4.2f};
    card->ui3dviewCameraRot = {10, 180, 0};
    card->ui3dviewFOV = 40;
    const auto clip = box(140, 300, 800, 1000, engine::Color::white);
    RenderBattleUnitToMovieClip preview(RenderToTexture::factoryMovieClip(clip, clip->width(), clip->height()), unit,
                                        card, clip);
    EXPECT_EQ(clip->childCount(), 1);
    for (int i = 0; i < 10; i++) {
        preview.update();
        engine::App::runFrame(1 / 30.0);
    }
    show("unit.png");
    const float standing = brightness(270, 400);
    EXPECT_GT(standing, 0.05f);
    preview.showModels(false);
    engine::App::runFrame(1 / 30.0);
    engine::App::runFrame(1 / 30.0);
    EXPECT_EQ(brightness(270, 400), standing) << "a window opens over it, and doesn't cover it at once";
    const float width = clip->width();
    preview.detach();
    engine::App::runFrame(1 / 30.0);
    EXPECT_NEAR(clip->width(), width, 1) << "the next preview takes its size from the clip";
}

// A house that turns when nobody touches it.
struct HousePreview : RenderModelToMovieClip<std::string> {
    explicit HousePreview(const Clip& clip) : RenderModelToMovieClip(renderToTextureFactory(clip)) {}
    std::vector<std::string> getModelResourceNames() const override { return {*renderData}; }
    void setDragCameraHelper() override {
        dragCameraHelper.centerOfInterest = {0, 1.5f, 0};
        dragCameraHelper.dolly = 12;
        dragCameraHelper.fov = 35;
    }
    float longitude() const { return dragCameraHelper.longitude; }
};

TEST_F(PreviewTest, AModelTurnsByItself) {
    HousePreview preview(box(140, 300, 800, 800, {0.2f, 0.25f, 0.3f}));
    preview.setRenderData(std::make_shared<const std::string>("BattleArmy/Units/hq"));
    const float first = preview.longitude();
    for (int i = 0; i < 100; i++) preview.update(0.05f);
    EXPECT_LT(preview.longitude(), first);
    engine::App::runFrame(1 / 30.0);
    engine::App::runFrame(1 / 30.0);
    show("house.png");
    EXPECT_GT(brightness(270, 350), 0.05f);
}

TEST_F(PreviewTest, AWeaponLiesOnItsStage) {
    EXPECT_EQ(RenderWeaponToMovieClip::_doctorResourceName("rifle"), "rifle");
    const auto clip = box(90, 500, 900, 600, {0.2f, 0.25f, 0.3f});
    const auto preview =
        RenderWeaponToMovieClip::factory(clip, {{"Shooter/Weapons/rifle"}, {}, {}}, "Shooter/UI3dView/scene");
    const auto look = [&] {
        for (int i = 0; i < 3; i++) engine::App::runFrame(1 / 30.0);
        return engine::Display::picture().pixels;
    };
    const auto first = look();
    show("weapon.png");
    engine::sceneLighting().ambient = engine::Color::black;
    EXPECT_EQ(look(), first) << "the world behind has its own light";
    engine::sceneLighting() = {};
    for (int i = 0; i < 60; i++) preview->update(0.05f);
    const auto swung = look();
    EXPECT_NE(swung, first) << "it swings";
    preview->showModels(false);
    EXPECT_EQ(look(), swung);
    for (int i = 0; i < 60; i++) preview->update(0.05f);
    preview->showModels(true);
    EXPECT_NE(look(), swung);
}

TEST(WeaponOnAPage, CanBeTurnedAgainAfterAnotherOneLayOverIt) {
    ClientCore::Globals* globals = ClientCore::Globals::makeEditorGlobal();
    auto* input = globals->createSingleton<InputHandler>();
    input->Init();
    input->customGuiDelegate = [](engine::Vector2, bool) { return true; }; // the page covers everything
    {
        RenderWeaponToMovieClip::DragOrbitHelper weapon(nullptr);
        weapon.doAutoRotate = 0;
        { const RenderWeaponToMovieClip::DragOrbitHelper other(nullptr); }
        using Phase = gestures::Touch::Phase;
        gestures::Gestures::touch({0, Phase::Down, {0, 0}});
        for (const float x : {100.0f, 200.0f}) {
            gestures::Gestures::touch({0, Phase::Move, {x, 0}});
            gestures::Gestures::tick(0.1f);
        }
        weapon.update(0.1f);
        EXPECT_GT(weapon.longitude, 0);
        gestures::Gestures::touch({0, Phase::Up, {200, 0}});
    }
    globals->object()->destroyNow();
}

TEST_F(PreviewTest, OnlyTheTargetStaysBright) {
    box(0, 0, 1080, 1920, {0.8f, 0.8f, 0.8f});
    const auto button = box(340, 900, 400, 160, {1, 0.6f, 0.1f});
    const auto vignette = Vignette::create();
    stage->addChild(vignette);
    vignette->setAlpha(0.7f);
    Vignette::VignetteCut& cut = vignette->cutouts[0];
    cut.type = Vignette::CutoutType::TARGET;
    cut.targetCut = button;
    cut.vignetteCut->setVisible(true);
    vignette->cutoutCount = 1;
    for (int i = 0; i < 3; i++) engine::App::runFrame(1 / 30.0);
    show("vignette.png");
    EXPECT_LT(brightness(20, 20), 0.4f);
    EXPECT_LT(brightness(520, 940), 0.4f);
    EXPECT_GT(brightness(270, 490), 0.5f) << "the button";
    vignette->setAlpha(0);
    for (int i = 0; i < 2; i++) engine::App::runFrame(1 / 30.0);
    EXPECT_GT(brightness(20, 20), 0.7f);
}

} // namespace
