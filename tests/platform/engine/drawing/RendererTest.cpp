/*
 * Puts figures, boxes, lines and queued meshes before the camera, draws them and reads the colours
 * at points of the world. Tests build a scene, mostly with put() or putFigure(), call draw() and
 * then ask at(), which shows the last picture; a later change needs another draw() to be seen.
 * Places and colours are chosen so that a wrong order, bone or side gives another colour at the
 * point asked.
 */
#include "Stage.h"

#include "platform/engine/drawing/Band.h"

using namespace engine;

namespace {

constexpr Color kRed{1, 0, 0}, kGreen{0, 1, 0}, kBlue{0, 0, 1};
// The alpha of 0 tells empty background from something black.
constexpr Color32 kRed32{255, 0, 0}, kGreen32{0, 255, 0}, kBlue32{0, 0, 255}, kNothing{0, 0, 0, 0};

} // namespace

class Renderers : public Stage {
protected:
    // A box 4 units high with one bone in its middle and one at its top, which moves the upper half.
    SkinnedRenderer* putFigure(std::string_view shader) {
        auto mesh = create<Mesh>(*Mesh::cube());
        std::vector<Vector3> places;
        std::vector<BoneWeight> weights;
        for (const Vector3& v : mesh->vertices()) {
            places.push_back({v.x * 2, v.y * 4, v.z * 2});
            // Each vertex hangs on one bone alone: the top one above the middle, the root below
            // it.
            weights.push_back({{v.y > 0 ? 1 : 0}, {1}});
        }
        mesh->setVertices(places);
        // Setting the same triangles again measures the bounds anew, as setting vertices doesn't.
        mesh->setTriangles(std::vector<std::uint32_t>(mesh->triangles().begin(), mesh->triangles().end()));
        mesh->setBoneWeights(weights);
        // Each bind pose undoes its bone's place at rest; the top bone stands at y = 2, hence -2.
        mesh->setBindPoses(std::vector<Matrix>{Matrix(), Matrix::translation({0, -2, 0})});

        SceneObject* figure = SceneObject::create("Figure");
        SceneObject* root = SceneObject::create("Root", figure);
        SceneObject* top = SceneObject::create("Top", root);
        top->setLocalPosition({0, 2, 0});
        auto* renderer = SceneObject::create("Skin", figure)->add<SkinnedRenderer>();
        renderer->mesh = mesh;
        renderer->bones = {root, top};
        renderer->setMaterial(create<Material>(Shader::find(shader)));
        renderer->material()->setMainColor(kRed);
        return renderer;
    }
};

TEST_F(Renderers, SkinsFollowTheirBones) {
    SkinnedRenderer* skin = putFigure("Skinned");
    draw();
    EXPECT_EQ(at({0, 1.9f, 0}), kRed32);
    // The upper corners go 3 to the right and the lower ones stay, so the sides slant: near the
    // top the box is now around x = 2.9.
    skin->bones[1]->setLocalPosition({3, 2, 0});
    draw();
    EXPECT_EQ(at({0, 1.9f, 0}), kNothing);
    EXPECT_EQ(at({3, 1.9f, 0}), kRed32);
    EXPECT_EQ(at({0, -1.9f, 0}), kRed32);

    // The bones alone place it; the whole figure may be scaled.
    skin->object()->setPosition({0, 0, 3});
    skin->object()->parent()->setLocalScale({0.5f, 0.5f, 0.5f});
    draw();
    // The lower end is at -1 instead of -2, as the bones shrink with the figure above them.
    EXPECT_EQ(at({0, -0.9f, 0}), kRed32);
    EXPECT_EQ(at({0, -1.9f, 0}), kNothing);
}

TEST_F(Renderers, EachOfACrowdHasItsOwnPoseAndColor) {
    SkinnedRenderer* first = putFigure("Unit");
    const SceneObject* figure = first->object()->parent();
    std::vector<SkinnedRenderer*> crowd;
    for (int i = 0; i < 40; i++) {
        SceneObject* copy = Scene::instantiate(figure);
        copy->setLocalScale({0.2f, 0.2f, 0.2f});
        copy->setLocalPosition({float(i % 8) - 3.5f, float(i / 8) * 2 - 4, 0});
        crowd.push_back(copy->getBelow<SkinnedRenderer>());
        // A move of 2.5 is 0.5 in the world at a scale of 0.2.
        crowd.back()->bones[1]->setLocalPosition({i % 3 == 0 ? 2.5f : 0, 2, 0});
        crowd.back()->ownMaterial()->setMainColor(i % 2 ? kBlue : kGreen);
        crowd.back()->ownMaterial()->setNumber("_outlineWidth", 0);
    }
    // The original stands in the middle of the crowd and would cover some of it.
    first->setEnabled(false);
    draw();
    for (int i = 0; i < 40; i++) {
        const Vector3 feet = crowd[size_t(i)]->object()->position() - Vector3{0, 0.3f, 0};
        const Color32 color = i % 2 ? kBlue32 : kGreen32;
        EXPECT_EQ(at(feet), color) << i;
        // 0.3 above its middle, a bent figure has moved aside by about 0.44 and reaches 0.2 to
        // each side, so x = 0 is empty and 0.5 is covered.
        EXPECT_EQ(at(feet + Vector3{0, 0.6f, 0}), i % 3 == 0 ? kNothing : color) << i;
        EXPECT_EQ(at(feet + Vector3{0.5f, 0.6f, 0}), i % 3 == 0 ? color : kNothing) << i;
    }
}

TEST_F(Renderers, SkinsArePackedIntoOtherStreamsToo) {
    SkinnedRenderer* skin = putFigure("Skinned");
    std::vector<Color32> packed;
    for (const BoneWeight& weight : skin->mesh->boneWeights()) {
        packed.push_back({std::uint8_t(weight.bones[0]), 255, 0, 0});
    }
    skin->mesh->setColors(std::span<const Color32>(packed));
    // With the weights gone, the bone index in the red of each colour has to lead the upper half
    // to the moved bone.
    skin->mesh->setBoneWeights({});
    skin->bones[1]->setLocalPosition({3, 2, 0});
    draw();
    EXPECT_EQ(at({3, 1.9f, 0}), kRed32);
}

TEST_F(Renderers, MaterialsBringBonesToPlainRenderers) {
    SkinnedRenderer* skin = putFigure("Skinned");
    SceneObject* object = SceneObject::create("Model");
    object->add<MeshHolder>()->mesh = skin->mesh;
    auto* renderer = object->add<MeshRenderer>();
    // The plain renderer shares the mesh, weights included, but has no bones of its own: they come
    // from the vectors.
    renderer->setMaterial(skin->material());
    skin->setEnabled(false);

    // The upper half moved to the right and turned by half a turn about y.
    renderer->material()->setVectors("bmp", std::vector<Vector4>{{0, 0, 0, 1}, {3, 0, 0, 1}});
    renderer->material()->setVectors("bmr", std::vector<Vector4>{{0, 0, 0, 1}, {0, 1, 0, 0}});
    object->setLocalPosition({-2, 0, 0}); // the renderer's own place counts too
    draw();
    EXPECT_EQ(at({-2, -1.9f, 0}), kRed32);
    EXPECT_EQ(at({1, 1.9f, 0}), kRed32);
    EXPECT_EQ(at({-2.5f, 1.9f, 0}), kNothing);
}

TEST_F(Renderers, StiffThingsCanHaveSkinnedMaterials) {
    sceneLighting().ambient = Color::black;
    // The sun shines along the view and there is no other light, so full red needs the normals
    // turned along with the box.
    putSun({0, 0, 1});
    MeshRenderer* weapon = put({1, 0, 0}, kRed, "Skinned");
    weapon->object()->setLocalRotation(Quaternion::euler(0, 90, 0));
    draw();
    EXPECT_EQ(at({1.9f, 0, 0}), kRed32);
    EXPECT_EQ(weapon->bounds().extents, Vector3(1, 1, 1));
}

TEST_F(Renderers, FiguresFadeWithoutShowingTheirInside) {
    put({0, 0, 8}, kBlue, "Flat", {9, 9, 1});
    SkinnedRenderer* skin = putFigure("Shaders/gpuskin_outline_fade");
    MeshRenderer* arm = put({0, 0, 3}, kGreen, "Flat", {1, 1, 1}); // behind, but drawn in the same queue
    skin->material()->setNumber("_opacity", 0.5f);
    draw();
    // Half red over the blue wall. Were the inner side of the back drawn too, more than half would
    // be red.
    EXPECT_THAT(at({0.8f, 0, 0}), looksLike(128, 0, 128));
    EXPECT_THAT(at({0, 0, 0}), looksLike(128, 128, 0));
    arm->setEnabled(false);
    skin->material()->setNumber("_opacity", 0);
    draw();
    EXPECT_EQ(at({0, 0, 0}), kBlue32);
}

TEST_F(Renderers, UnitsHaveADarkOutline) {
    SkinnedRenderer* skin = putFigure("Unit");
    skin->material()->setNumber("_outlineWidth", 0.5f);
    skin->material()->setColor("_outlineColor", kGreen);
    draw();
    EXPECT_EQ(at({0.8f, 0, 0}), kRed32);
    // With the side at x = 1 and a width of 0.5, 1.2 lies in the outline and 1.7 past it.
    EXPECT_EQ(at({1.2f, 0, 0}), kGreen32);
    EXPECT_EQ(at({1.7f, 0, 0}), kNothing);
}

TEST_F(Renderers, HeightLeansInTheWorld) {
    SkinnedRenderer* skin = putFigure("Skinned");
    // A point at height y is shown at half that height and moved by y along z: the top at 4 lands
    // at y = 2, z = 4.
    skin->material()->setNumber("_projShear", 1);
    skin->material()->setNumber("_projShrink", 0.5f);
    // Lifts the figure, top bone included, so that it stands on y = 0.
    skin->bones[0]->setPosition({0, 2, 0});
    camera->object()->setPose({20, 0, 0}, Quaternion::euler(0, -90, 0)); // sees z to the left... and y up
    draw();
    EXPECT_EQ(at({0, 1.9f, 4}), kRed32); // the top, from y = 4
    EXPECT_EQ(at({0, 2.5f, 4}), kNothing);
    EXPECT_EQ(at({0, 0.1f, 0}), kRed32);
    EXPECT_EQ(at({0, 1.9f, 0}), kNothing);
}

TEST_F(Renderers, SeeThroughThingsAreLaidOverEachOther) {
    constexpr const char* kGlass = "Debug/TransparentCube";
    // They aren't made in order of depth, so the sorting has to find it. Back to front: green 255,
    // half red over it (128, 128, 0), half blue over that (64, 64, 128).
    put({0, 0, 2}, {1, 0, 0, 0.5f}, kGlass);
    put({0, 0, -2}, {0, 0, 1, 0.5f}, kGlass);
    put({0, 0, 5}, kGreen, kGlass);
    draw();
    EXPECT_THAT(at({0, 0, 0}), looksLike(64, 64, 128));
}

TEST_F(Renderers, SeeThroughThingsBehindTheCameraAreInOrderToo) {
    camera->object()->setLocalPosition({0, 0, 0});
    camera->near = -30;
    // Along the view -8 is nearer than -4, so red is laid down first and blue over it. Sorting by
    // plain distance from the camera would give (128, 0, 64).
    put({0, 0, -8}, {0, 0, 1, 0.5f}, "Debug/TransparentCube");
    put({0, 0, -4}, {1, 0, 0, 0.5f}, "Debug/TransparentCube");
    draw();
    EXPECT_THAT(at({0, 0, 0}), looksLike(64, 0, 128));
}

TEST_F(Renderers, QueuesComeBeforeDistance) {
    MeshRenderer* far = put({0, 0, 4}, kRed);
    put({0, 0, -4}, kGreen);
    // Red stands behind but is drawn later, so it is added to the green: 255 in both.
    far->material()->queue = 3001;
    far->material()->setShader(Shader::find("Glow")); // seen through what stands before it
    draw();
    EXPECT_EQ(at({0, 0, 0}), Color32(255, 255, 0));
}

TEST_F(Renderers, WhoReadsMarksClearsThem) {
    const auto putMarked = [](float x, const Color& color, std::string_view marks, int queue) {
        auto shader = create<Shader>(); // like those of movies, but for the scene
        shader->traits = Shader::AlwaysSeen;
        shader->stencil = Shader::find(marks)->stencil;
        MeshRenderer* thing = put({x, 0, 0}, color);
        thing->material()->setShader(shader);
        thing->material()->queue = queue;
    };
    putMarked(-1, kRed, "Shaders/kestro-Double-Stencil-Diffuse", 3000);
    putMarked(0, kGreen, "Shaders/kestro-Double-StencilRead-Diffuse", 3001); // where there is no mark
    draw();
    EXPECT_EQ(at({-0.5f, 0, 0}), kRed32);
    EXPECT_EQ(at({0.5f, 0, 0}), kGreen32);
    // The green reader wiped the marks it met even though it wasn't drawn there, so blue, coming
    // later, finds none.
    putMarked(0, kBlue, "Shaders/kestro-Double-StencilRead-Diffuse", 3002);
    draw();
    EXPECT_EQ(at({-0.5f, 0, 0}), kBlue32);
    EXPECT_EQ(at({0.5f, 0, 0}), kBlue32);
}

TEST_F(Renderers, MirroredThingsKeepTheirFront) {
    // A scale below zero turns the triangles' running direction round; taken for the back, the
    // front would vanish or stay unlit.
    MeshRenderer* thing = put({0, 0, 0}, kRed, "Standard", {-2, 2, 2});
    thing->material()->setMainTexture(nullptr);
    putSun({0, 0, 1});
    sceneLighting().ambient = Color::black;
    draw();
    EXPECT_EQ(at({0, 0, 0}), kRed32);
}

TEST_F(Renderers, OwnMaterialsAreCopiedOnce) {
    MeshRenderer* a = put({-2, 0, 0}, kRed);
    MeshRenderer* b = put({2, 0, 0}, kRed);
    const MaterialPtr shared = a->material();
    shared->name = "Wall";
    b->setMaterial(shared);
    // The first call makes the copy and puts it into the renderer; later ones give that same copy.
    EXPECT_EQ(a->ownMaterial(), a->ownMaterial());
    EXPECT_EQ(a->material(), a->ownMaterial());
    EXPECT_EQ(a->material()->name, "Wall (Instance)");
    a->ownMaterial()->setMainColor(kGreen);
    draw();
    EXPECT_EQ(at({-2, 0, 0}), kGreen32);
    EXPECT_EQ(at({2, 0, 0}), kRed32);
}

TEST_F(Renderers, EmptySlotsAndMissingMeshesDrawNothing) {
    put({0, 0, 0}, kRed)->setMaterials({});
    put({0, 0, 0}, kRed)->setMaterials({nullptr, nullptr});
    put({0, 0, 0}, kRed)->object()->get<MeshHolder>()->mesh = nullptr;
    put({0, 0, 0}, kRed)->object()->get<MeshHolder>()->mesh = create<Mesh>();
    draw();
    EXPECT_EQ(at({0, 0, 0}), kNothing);
}

TEST_F(Renderers, ADestroyedPictureIsNone) {
    Image red(1, 1);
    red.pixels = {200, 0, 0, 255};
    const TexturePtr picture = create<Texture>(red);
    Material& material = *put({}, Color::white)->material();
    material.setMainTexture(picture);
    draw();
    EXPECT_THAT(at({}), looksLike(200, 0, 0));
    // The material still holds the picture, which must then count as none: plain white is left.
    picture->destroy();
    draw();
    EXPECT_THAT(at({}), looksLike(255, 255, 255));
    material.setMainColor({0, 1, 0});
    draw();
    EXPECT_THAT(at({}), looksLike(0, 255, 0));
}

TEST_F(Renderers, QueuedMeshesLastForOneFrame) {
    const Graphics::Queued drawing{.thing = {.toWorld = Matrix::pose({0, 0, 0}, {}, {2, 2, 2})},
                                   .mesh = Mesh::cube(),
                                   .material = create<Material>(Shader::find("Flat"))};
    Graphics::draw(drawing);
    draw();
    EXPECT_EQ(at({0, 0, 0}), Color32(255, 255, 255));
    draw();
    EXPECT_EQ(at({0, 0, 0}), kNothing);
}

TEST_F(Renderers, MeshesThatChangeAreSeenAtOnce) {
    MeshRenderer* thing = put({0, 0, 0}, kRed, "Flat", {1, 1, 1});
    auto mesh = create<Mesh>();
    thing->object()->get<MeshHolder>()->mesh = mesh;
    // Three corners give the upper left half of the square, six the whole. Triangles come last, as
    // they are checked against the vertices.
    const auto fill = [&mesh](float side, int corners) {
        mesh->setTriangles({});
        mesh->setVertices(std::vector<Vector3>{{-side, -side, 0}, {-side, side, 0}, {side, side, 0}, {side, -side, 0}});
        constexpr std::uint32_t all[] = {0, 1, 2, 0, 2, 3};
        mesh->setTriangles(std::span(all).first(size_t(corners)));
    };
    fill(4, 6);
    draw();
    EXPECT_EQ(at({3, -2, 0}), kRed32);
    fill(4, 3);
    draw();
    EXPECT_EQ(at({3, -2, 0}), kNothing);
    EXPECT_EQ(at({-3, 2, 0}), kRed32);
    fill(2, 3);
    draw();
    EXPECT_EQ(at({-3, 2, 0}), kNothing);
    // The vertices are given up here, so from now on the mesh is drawn from what has been
    // uploaded.
    mesh->upload(false);
    EXPECT_TRUE(mesh->vertices().empty());
    draw();
    EXPECT_EQ(at({-1.5f, 1, 0}), kRed32);
    thing->material()->setShader(Shader::find("XRay/Skinned"));
    draw();
    EXPECT_NE(at({-1.5f, 1, 0}), kNothing);
}

TEST_F(Renderers, LinesFaceTheCamera) {
    auto* line = SceneObject::create("Line")->add<LineRenderer>();
    line->setMaterial(create<Material>(Shader::find("Particle")));
    line->startColor = kRed;
    line->endColor = kGreen;
    line->startWidth = line->endWidth = 1;
    // The count decides how many positions are taken: one point makes no line, though two are
    // given.
    line->setCount(1);
    line->setPositions(std::vector<Vector3>{{-4, 0, 0}, {4, 0, 0}});
    draw();
    EXPECT_EQ(at({-3.9f, 0, 0}), kNothing);
    line->setCount(2);
    line->setPositions(std::vector<Vector3>{{-4, 0, 0}, {4, 0, 0}});
    draw();
    // The band is 1 wide, so 0.4 is inside and 0.6 outside; 0.1 of 8 units along, red is still
    // about 252.
    EXPECT_GT(at({-3.9f, 0.4f, 0}).r, 240);
    EXPECT_GT(at({3.9f, -0.4f, 0}).g, 240);
    EXPECT_EQ(at({0, 0.6f, 0}), kNothing);
}
