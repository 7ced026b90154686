/*
 * Loads small models, pictures and materials by name, at once or in the background, from a
 * temporary folder or a zipped bundle. The fixture writes its files before it calls
 * Files::setFolders, which looks up what there is; a test that adds files calls it again. Results
 * are judged by identity, since loads of one name share an object until it is unloaded, and by the
 * log, which takeLog empties so that later checks count new messages.
 */
#include "platform/engine/resources/Resources.h"
#include "core/Errors.h"
#include "platform/engine/Files.h"
#include "platform/engine/drawing/MeshRenderer.h"
#include "platform/engine/resources/AssetBundle.h"
#include "platform/engine/resources/Template.h"
#include "platform/engine/resources/TextAsset.h"
#include "tests/TempFolder.h"
#include "tests/WaitUntil.h"
#include "tests/platform/engine/GltfWriter.h"
#include "tests/platform/engine/SceneFixture.h"
#include "tests/platform/engine/Zip.h"

using namespace engine;
using QuenCore::Bytes;
using QuenCore::bytesOf;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

// The inside of a glTF object, without its braces. The node is called "a", yet the loaded root is
// called "Wolf": the name of the file wins.
const char* const kModel = R"("nodes": [{"name": "a"}], "scenes": [{"nodes": [0]}])";

class ResourcesTest : public EmptyScene {
protected:
    ResourcesTest() {
        const Bytes picture = writePng(Image(4, 2));
        Files::write(folder / "resources/Units/Wolf.gltf", bytesOf(GltfWriter().file(kModel)));
        // Just the last ending is cut off, so this one is called "Brown.glb". It lies a folder
        // deeper, to show that a search of Units goes down.
        Files::write(folder / "resources/Units/Bears/Brown.glb.gltf", bytesOf(GltfWriter().file(kModel)));
        // Begins with the same letters as Units but is another folder, so templatesIn("Units")
        // must leave it out.
        Files::write(folder / "resources/Units2/Cat.gltf", bytesOf(GltfWriter().file(kModel)));
        Files::write(folder / "resources/Textures/fur.png", picture);
        // The signature and header chunk of a PNG take 33 bytes, so 30 end within the header's
        // checksum: the file is found but can't be decoded.
        Files::write(folder / "resources/Textures/broken.png", Bytes(picture.begin(), picture.begin() + 30));
        Files::write(folder / "resources/buildinfo.jsn", bytesOf(R"({"version": 5})"));
        Files::write(
            folder / "resources/Fur.material",
            bytesOf(R"({"shader": "Scenery", "queue": 7, "keywords": ["TRANSPARENT"], "tags": {"tx": "_MainTex,fur"},
                                 "values": {"_Color": [1, 0, 0, 0.5], "_MainTex": "textures/FUR", "_lineSize": 5}})"));
        Files::setFolders(folder / "", folder / "own");
    }

    TempFolder folder;
};

TEST_F(ResourcesTest, AreFoundByNameAndKind) {
    const Ref<Asset> wolf = Resources::load("Units/Wolf");
    ASSERT_TRUE(wolf);
    // Case doesn't count, and the second load hands out the object of the first.
    EXPECT_EQ(Resources::load("units/wolf"), wolf);
    EXPECT_EQ(wolf->name, "Wolf");
    EXPECT_EQ(Resources::as<Template>(wolf)->root()->name, "Wolf");
    EXPECT_THROW(Resources::load<Texture>("Units/Wolf"), QuenCore::CastError);
    EXPECT_EQ(Resources::load<TextAsset>("buildinfo.jsn")->text(), R"({"version": 5})");
    EXPECT_FALSE(Resources::load("buildinfo"));
    EXPECT_EQ(Resources::load<Shader>("Standard"), Shader::find("Standard"));

    const auto fur = Resources::load<Material>("Fur");
    EXPECT_EQ(fur->shader(), Shader::find("Scenery"));
    EXPECT_EQ(fur->queue, 7);
    EXPECT_EQ(fur->tags["tx"], "_MainTex,fur");
    EXPECT_TRUE(fur->keyword("TRANSPARENT"));
    EXPECT_EQ(fur->mainColor(), Color(1, 0, 0, 0.5f));
    EXPECT_EQ(fur->mainTexture(), Resources::load("Textures/fur"));
    EXPECT_EQ(fur->mainTexture()->width(), 4);

    std::vector<std::string> names;
    for (const Ref<Template>& found : Resources::templatesIn("Units")) names.push_back(found->name);
    EXPECT_THAT(names, ElementsAre("Brown.glb", "Wolf"));
    EXPECT_THAT(takeLog(), IsEmpty());

    EXPECT_FALSE(Resources::load("Units/Nobody"));
    EXPECT_FALSE(Resources::load(""));
    // Followed as a path this would lead to Fur.material, but a name that climbs out of the folder
    // finds nothing.
    EXPECT_FALSE(Resources::load("../resources/Fur"));
    // With nothing to load the request is done from the start, so a caller that waits doesn't
    // hang.
    EXPECT_TRUE(Resources::loadLater("Units/Nobody")->isDone());
    EXPECT_THAT(takeLog(), IsEmpty()) << "what is missing is no error";
    // A file that is there but can't be read also gives null, but unlike a missing one it leaves a
    // message.
    EXPECT_FALSE(Resources::load("Textures/broken"));
    EXPECT_EQ(takeLog().size(), 1u);
}

TEST_F(ResourcesTest, ModelsSharePicturesBesideThem) {
    // The uri counts from the model's own folder: from resources/Animals it leads to
    // resources/Textures/fur.png, which Resources knows as "Textures/fur".
    const char* const model = R"("nodes": [{"name": "a", "mesh": 0}], "scenes": [{"nodes": [0]}],
        "meshes": [{"primitives": [{"attributes": {"POSITION": 0}, "material": 0}]}],
        "materials": [{"pbrMetallicRoughness": {"baseColorTexture": {"index": 0}}}],
        "textures": [{"source": 0}], "images": [{"uri": "../Textures/fur.png"}])";
    GltfWriter writer;
    writer.floats("VEC3", {0, 0, 0, 1, 0, 0, 0, 1, 0});
    for (const char* name : {"Fox", "Hare"}) {
        Files::write(folder / ("resources/Animals/" + std::string(name) + ".gltf"), bytesOf(writer.file(model)));
    }
    Files::setFolders(folder / "", folder / "own"); // looks again what there is
    for (const char* name : {"Animals/Fox", "Animals/Hare"}) {
        const auto loaded = Resources::load<Template>(name);
        ASSERT_TRUE(loaded);
        EXPECT_EQ(loaded->root()->get<MeshRenderer>()->material()->mainTexture(), Resources::load("Textures/fur"));
    }
    EXPECT_THAT(takeLog(), IsEmpty());
}

TEST_F(ResourcesTest, ThereMayBeNone) {
    Files::setFolders(folder / "nowhere", folder / "own");
    EXPECT_FALSE(Resources::load("Units/Wolf"));
    EXPECT_THAT(Resources::templatesIn(""), IsEmpty());
    EXPECT_TRUE(Resources::loadLater("Units/Wolf")->isDone());
    Resources::unloadUnused();
    EXPECT_THAT(takeLog(), IsEmpty());
}

// Loop needs Back and Back needs Loop. Loading must end with a message, and the circle must not
// keep Fur from loading afterwards.
TEST_F(ResourcesTest, CantNeedThemselves) {
    Files::write(folder / "resources/Loop.material", bytesOf(R"({"values": {"_MainTex": "Back"}})"));
    Files::write(folder / "resources/Back.material", bytesOf(R"({"values": {"_MainTex": "Loop"}})"));
    Files::setFolders(folder / ".", folder / "own");
    Resources::load("Loop");
    EXPECT_THAT(takeLog(), testing::Contains(HasSubstr("it needs itself")));
    EXPECT_TRUE(Resources::load("Fur"));
}

// No frame is run here: polling isDone has to be enough for a request to finish.
TEST_F(ResourcesTest, LoadInTheBackgroundWithoutFrames) {
    const auto wolf = Resources::loadLater("Units/Wolf");
    const auto again = Resources::loadLater("Units/Wolf");
    const auto given = Resources::loadLater("Units2/Cat"); // nobody asks for it any more
    const auto broken = Resources::loadLater("Textures/broken");
    EXPECT_FALSE(wolf->asset());
    ASSERT_TRUE(waitUntil([&] { return wolf->isDone() && again->isDone() && broken->isDone(); }));
    EXPECT_TRUE(wolf->asset());
    EXPECT_EQ(wolf->asset(), again->asset());
    EXPECT_EQ(wolf->asset(), Resources::load("Units/Wolf"));
    EXPECT_FALSE(broken->asset());
    EXPECT_EQ(takeLog().size(), 1u);
    EXPECT_TRUE(Resources::loadLater("Units/Wolf")->isDone()) << "it is there already";
}

TEST_F(ResourcesTest, AreUnloaded) {
    Ref<Asset> fur = Resources::load("Fur"), wolf = Resources::load("Units/Wolf");
    // A plain pointer, kept to compare: it is the material that must keep its texture through
    // unloadUnused.
    const Texture* texture = Resources::as<Material>(fur)->mainTexture();
    Resources::unloadUnused();
    EXPECT_EQ(Resources::load("Textures/fur").get(), texture) << "the material uses it";

    const Ref<SceneObject> copy = Scene::instantiate(Resources::as<Template>(wolf)->root());
    // This Ref points into the template without keeping it alive, and turns null once the template
    // goes.
    const Ref<SceneObject> inside = Resources::as<Template>(wolf)->root();
    wolf = nullptr;
    Resources::unloadUnused();
    EXPECT_TRUE(copy && !inside) << "copies outlive their template";

    // Unlike unloadUnused, this takes the asset away although fur still refers to it.
    Resources::unload(fur);
    EXPECT_FALSE(fur);
    EXPECT_TRUE(Resources::load("Fur")) << "made anew";
    Resources::unload(Shader::find("Standard"));
    EXPECT_TRUE(Shader::find("Standard"));
}

// --- Bundles

TEST_F(ResourcesTest, BundlesHoldTheSameFiles) {
    const std::string file = folder / "bundle";
    const std::string material = R"({"values": {"_MainTex": "Textures/fur"}})";
    Files::write(file, zip({{"assets/resourcesbundled/Units/Wolf.kitpart", GltfWriter().file(kModel)},
                            {"own.material", material}},
                           true));
    auto bundle = AssetBundle::open(file);
    ASSERT_TRUE(bundle);
    EXPECT_THAT(bundle->names(), ElementsAre("assets/resourcesbundled/Units/Wolf.kitpart", "own.material"));
    const Ref<Asset> wolf = bundle->load("Assets/ResourcesBundled/units/wolf.kitpart");
    ASSERT_TRUE(wolf);
    // A bundle has assets of its own: its Wolf is another object than the one from the resources
    // folder, though both come from the same model.
    EXPECT_NE(wolf, Resources::load("Units/Wolf"));
    const auto request = bundle->loadLater("own.material");
    ASSERT_TRUE(waitUntil([&] { return request->isDone(); }));
    EXPECT_EQ(Resources::as<Material>(request->asset())->mainTexture(), Resources::load("Textures/fur"))
        << "packaged resources serve bundles";

    // Letting go of a bundle leaves its assets alone, while unloadAll destroys them. The first
    // wolf came from the earlier opening, so it survives the unloadAll of the second.
    bundle = nullptr;
    EXPECT_TRUE(wolf);
    bundle = AssetBundle::open(file);
    const Ref<Asset> second = bundle->load(bundle->names()[0]);
    bundle->unloadAll();
    EXPECT_TRUE(wolf && !second);

    EXPECT_FALSE(AssetBundle::open(folder / "nowhere"));
    EXPECT_THAT(takeLog(), IsEmpty());
}

// One byte after the other is another one, and the file ends at any place: nothing but the right content comes out.
TEST_F(ResourcesTest, BrokenBundlesAreRefused) {
    for (const bool pack : {false, true}) {
        const Bytes good = zip({{"a.txt", "the content of the file"}}, pack);
        const std::string file = folder / "bundle";
        // The first half of the rounds changes byte i, the second cuts the file to i - size bytes.
        // With 100 bytes, round 100 leaves an empty file and round 199 leaves 99 bytes.
        for (size_t i = 0; i < good.size() * 2; i++) {
            Bytes broken = good;
            if (i < good.size()) {
                // Neither mask is zero, so the byte does change: 0xFF flips its eight bits, 0x81
                // the highest and the lowest.
                broken[i] ^= std::uint8_t(i % 2 ? 0xFF : 0x81);
            } else {
                broken.resize(i - good.size());
            }
            Files::write(file, broken);
            const auto bundle = AssetBundle::open(file);
            const Ref<Asset> text = bundle ? bundle->load("a.txt") : nullptr;
            const std::string_view content = "the content of the file";
            // Both open and load may refuse; a text that does come out must be whole.
            EXPECT_TRUE(!text || Resources::as<TextAsset>(text)->text() == content) << i;
            EXPECT_LE(takeLog().size(), 1u) << i;
        }
    }
}

} // namespace
