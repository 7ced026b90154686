#include "city/scene/CityDynamicPlane.h"

#include "city/scene/City.h"
#include "core/Log.h"

namespace ZOL {

void CityDynamicPlane::setMaterial(const engine::Material& material) {
    GroundPlane::setMaterial(material);
    _baseColor = engine::Color::white;
}

void CityDynamicPlane::init() {
    dispose();
    _areas.clear();
    _planeObj->setActive(true);
}

void CityDynamicPlane::updateStateAssign(City& city) {
    constexpr engine::Color kGreen{0, 1, 0, 1};
    for (const auto& building : city.buildings) {
        if (!building || building->unitDef->maxVillagers <= 0) continue;
        markUnit(*building, kGreen);
        if (building->hideFootprint()) _hiddenFootprints.push_back(building);
    }
}

void CityDynamicPlane::markUnit(const CityUnit& unit, const engine::Color& color) {
    if (unit.unitDef) _areas.push_back({unit.x, unit.z, unit.unitDef->gridWidth, unit.unitDef->gridLength, color});
}

void CityDynamicPlane::buildMesh() {
    if (!_mesh) {
        QuenCore::Log::Info("Attempting to build village plane before initialisation");
        return;
    }
    std::vector<Vector3> vertices;
    std::vector<engine::Vector2> uvs;
    std::vector<engine::Color> colors;
    std::vector<std::uint32_t> indices;
    for (const MarkedArea& area : _areas) {
        const auto first = std::uint32_t(vertices.size()), row = std::uint32_t(area.width + 1);
        for (int z = 0; z <= area.length; ++z) {
            for (int x = 0; x <= area.width; ++x) {
                vertices.push_back({float(area.x + x), 0, float(area.z + z)});
                uvs.push_back({float(x), float(z)});
                colors.push_back(area.color);
                if (z == area.length || x == area.width) continue;
                const std::uint32_t low = first + std::uint32_t(z) * row + std::uint32_t(x), high = low + row;
                indices.insert(indices.end(), {high, high + 1, low, low, high + 1, low + 1});
            }
        }
    }
    _mesh->setVertices(vertices);
    _mesh->setUv(uvs);
    _mesh->setColors(colors);
    _mesh->setTriangles(indices);
    _mesh->upload(true);
}

// ---- footprints

void CityDynamicPlane::fadeOut() {
    GroundPlane::fadeOut();
    restoreFootprints();
}

void CityDynamicPlane::fadeOutDispose() {
    GroundPlane::fadeOutDispose();
    restoreFootprints();
}

void CityDynamicPlane::restoreFootprints() {
    for (const auto& building : _hiddenFootprints)
        if (building) building->showFootprint();
    _hiddenFootprints.clear();
}

} // namespace ZOL
