// Who lives in the settlement must be able to stand and walk at its buildings; and who plays, to touch them.
#include "platform/engine/Fields.h"
#include "platform/engine/Files.h"
#include "platform/engine/drawing/MeshRenderer.h"
#include "platform/engine/physics/Collider.h"
#include "platform/engine/resources/Resources.h"
#include "platform/engine/resources/Template.h"
#include "render/Components.h"
#include "tests/TempFolder.h"
#include "tests/platform/engine/SceneFixture.h"

#include <algorithm>

using namespace engine;

// The least of the game's component that buildings carry under this name.
class BuildingPoint : public Component {
public:
    float radius = 0;

    void visitFields(Fields& fields) override { fields("radius", radius); }
};
class BuildingObstruction : public Component {};

namespace {

class CityModels : public EmptyScene {
protected:
    CityModels() {
        ZOL::registerRenderComponents();
        ComponentType::add<BuildingPoint>();
        ComponentType::add<BuildingObstruction>();
        Files::setFolders(ZOL_DATA, folder_ / "own");
        Resources::unloadUnused(); // what was read before these types were known lacks them
    }

private:
    TempFolder folder_;
};

bool isInside(const BuildingObstruction& wall, const Vector3& place) {
    const Vector3 p = wall.object()->toLocal().point(place); // a square of side 1
    return std::abs(p.x) < 0.5f && std::abs(p.z) < 0.5f;
}

} // namespace

TEST_F(CityModels, NobodyStandsInTheWallsOfBuildings) {
    int buildings = 0;
    for (const Ref<Template>& model : Resources::templatesIn("CitySim/Units")) {
        const auto points = model->root()->getAllBelow<BuildingPoint>();
        if (points.empty()) continue;
        buildings++;
        const auto walls = model->root()->getAllBelow<BuildingObstruction>();
        EXPECT_FALSE(walls.empty()) << model->name << " lets everybody through";
        for (const BuildingPoint* point : points) {
            for (int turn = 0; turn < 360; turn += 45) { // who waits there stands around it
                const Vector3 place =
                    point->object()->position() + Quaternion::euler(0, float(turn), 0) * Vector3{0, 0, point->radius};
                for (const BuildingObstruction* wall : walls) {
                    EXPECT_FALSE(isInside(*wall, place)) << model->name << " " << point->object()->name << " " << turn;
                }
            }
        }
    }
    EXPECT_GT(buildings, 5);
}

// A wing, a tank or a hut that is touched elsewhere than it is seen.
TEST_F(CityModels, BuildingsAreTouchedWhereTheyStand) {
    int parts = 0;
    for (const Ref<Template>& model : Resources::templatesIn("CitySim/Units")) {
        if (model->root()->getAllBelow<BuildingPoint>().empty()) continue;
        const SceneObject* seen = model->root()->find("Model");
        const auto* holder = seen ? seen->get<MeshHolder>() : nullptr;
        ASSERT_TRUE(holder && holder->mesh) << model->name;
        for (const BoxCollider* box : model->root()->getAllBelow<BoxCollider>()) {
            const Vector3 middle = box->center(), size = box->size();
            const auto isItsTop = [&](const Vector3& corner) {
                constexpr float kRim = 0.05f;
                return std::abs(corner.x - middle.x) < size.x / 2 + kRim &&
                       std::abs(corner.z - middle.z) < size.z / 2 + kRim && corner.y > 0.8f * size.y;
            };
            EXPECT_TRUE(std::ranges::any_of(holder->mesh->vertices(), isItsTop))
                << model->name << " has nothing at " << middle.x << ", " << middle.z;
            parts++;
        }
    }
    EXPECT_GT(parts, 50);
}
