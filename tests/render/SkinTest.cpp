// Figures hand their bones to their materials, and say why when they can't.
#include "render/model/GPUSkinRenderer.h"
#include "tests/render/World.h"

using namespace ZOL;
using namespace engine;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

class SkinTest : public World {
protected:
    static GPUSkinRenderer* make(size_t bones, size_t bindPoses) {
        SceneObject* figure = SceneObject::create("figure");
        const auto mesh = create<Mesh>();
        mesh->name = "skin";
        mesh->setBindPoses(std::vector<Matrix>(bindPoses));
        figure->add<MeshHolder>()->mesh = mesh;
        figure->add<MeshRenderer>()->setMaterial(create<Material>(Shader::find("Unit")));
        auto* skin = figure->add<GPUSkinRenderer>();
        for (size_t i = 0; i < bones; i++) skin->bones.emplace_back(SceneObject::create("bone", figure));
        return skin;
    }
    static Vector4 place(const GPUSkinRenderer& skin) { return skin.mat()->vectors(Property::BonePlaces)[0]; }
};

} // namespace

TEST_F(SkinTest, NeedsFewEnoughBonesThatFitItsMesh) {
    const struct {
        size_t bones, bindPoses;
        const char* error;
    } cases[] = {{31, 31, nullptr},
                 {32, 32, "has more bones than supported"},
                 {20, 19, "19 found, 20 expected"},
                 {20, 0, "invalid number of bind poses, null"}};
    for (const auto& [bones, bindPoses, error] : cases) {
        LogLines log;
        const GPUSkinRenderer* skin = make(bones, bindPoses);
        frame(0);
        if (error)
            EXPECT_THAT(log.errors, ElementsAre(HasSubstr(error)));
        else
            EXPECT_THAT(log.errors, IsEmpty());
        EXPECT_EQ(skin->mat()->vectors(Property::BonePlaces).size(), error ? 0 : bones);
    }
}

TEST_F(SkinTest, PlacesBonesInTheWorldOrInTheFigure) {
    for (const bool isLocal : {false, true}) {
        GPUSkinRenderer* skin = make(1, 1);
        skin->localBoneCalculation = isLocal;
        skin->bones[0]->setLocalPosition({0, 1, 0});
        skin->object()->setPosition({5, 0, 0});
        skin->updateSkin();
        EXPECT_EQ(place(*skin), isLocal ? Vector4(0, 1, 0, 1) : Vector4(5, 1, 0, 1));
    }
}

TEST_F(SkinTest, ChangesTheLooksOfItsOwnMaterialAlone) {
    GPUSkinRenderer *skin = make(1, 1), *other = make(1, 1);
    other->object()->get<MeshRenderer>()->setMaterial(skin->object()->get<MeshRenderer>()->material());
    skin->setColorTint({0.5f, 0.5f, 0.5f}, true);
    EXPECT_EQ(skin->mat()->color("_dirColor2"), Color(0.65f, 0.65f, 0.65f, 1.3f));
    EXPECT_EQ(skin->mat()->color("_metalTint"), Color(0.5f, 0.5f, 0.5f));
    skin->enableTransparency(true);
    EXPECT_TRUE(skin->mat()->keyword("TRANSPARENT"));
    EXPECT_EQ(skin->mat()->drawnQueue(), 3000);
    skin->enableTransparency(false);
    EXPECT_EQ(skin->mat()->queue, -1);
    EXPECT_NE(other->mat()->color("_dirColor"), skin->mat()->color("_dirColor"));
}
