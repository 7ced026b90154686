// Marks rectangles of the ground, each in its own colour. It can mark all buildings that take villagers:
//     plane.setMaterial(material);
//     plane.init();
//     plane.updateStateAssign(city);
//     plane.buildMesh();
//     plane.fadeIn();              // later fadeOutDispose()
#pragma once

#include "city/scene/BuildingUnit.h"
#include "city/scene/GroundPlane.h"

#include <vector>

namespace ZOL {

class City;

class CityDynamicPlane : public GroundPlane {
public:
    explicit CityDynamicPlane(const std::string& name) : GroundPlane(name) {}

    void setPosition(const Vector3& position) { _planeObj->setPosition(position); }
    void setMaterial(const engine::Material& material); // in the areas' own colours

    void init();                        // without any areas
    void updateStateAssign(City& city); // their footprints are hidden until it fades out
    void markUnit(const CityUnit& unit, const engine::Color& color);
    void buildMesh();

    void fadeOut();
    void fadeOutDispose();
    void restoreFootprints();

private:
    struct MarkedArea {
        int x, z, width, length; // in tiles, from the lowest corner
        engine::Color color;
    };

    std::vector<engine::Ref<BuildingUnit>> _hiddenFootprints;
    std::vector<MarkedArea> _areas;
};

} // namespace ZOL
