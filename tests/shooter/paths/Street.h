// The ground of the real street, and the street itself.
#pragma once

#include "core/Chance.h"
#include "platform/engine/Files.h"
#include "platform/engine/resources/Resources.h"
#include "platform/engine/resources/Template.h"
#include "platform/navigation/NavSystem.h"
#include "platform/navigation/TriangleGraph.h"
#include "render/Components.h"
#include "tests/TempFolder.h"
#include "tests/platform/engine/SceneFixture.h"

namespace ZOL {

class Street : public engine::EmptyScene {
protected:
    Street() {
        registerRenderComponents();
        engine::Files::setFolders(ZOL_DATA, folder_ / "own");
        EXPECT_TRUE(system.load(engine::Files::read(ZOL_DATA "/nav/street.glb")));
        ground = system.firstGraph<navigation::TriangleGraph>();
    }

    // Somewhere on it, each piece alike.
    engine::Vector3 anywhere() {
        std::vector<navigation::TriangleNode*> triangles;
        ground->GetNodes([&](navigation::NavNode& node) {
            triangles.push_back(node.triangle());
            return true;
        });
        const auto& triangle = *triangles[size_t(chance.integer(0, int(triangles.size())))];
        float a = chance.real(), b = chance.real();
        if (a + b > 1) a = 1 - a, b = 1 - b;
        const engine::Vector3 corner = triangle.corner(0);
        return corner + (triangle.corner(1) - corner) * a + (triangle.corner(2) - corner) * b;
    }

    // How far beside the ground a place lies.
    float offGround(engine::Vector3 place) const {
        for (int i = 0; i < 3; i++) place.y = system.GetNearest(place).point.y; // its height doesn't count
        const engine::Vector3 nearest = system.GetNearest(place).point;
        return std::hypot(nearest.x - place.x, nearest.z - place.z);
    }

    navigation::NavSystem system;
    navigation::TriangleGraph* ground = nullptr;
    QuenCore::Chance chance;

private:
    TempFolder folder_;
};

} // namespace ZOL
