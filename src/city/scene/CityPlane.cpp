#include "city/scene/CityPlane.h"

#include "core/Log.h"

namespace ZOL {

CityPlane::CityPlane(const std::string& name) : GroundPlane(name) {
    _planeObj->setLocalPosition({0, HEIGHT_OFFSET, 0});
}

void CityPlane::setBaseColor(const engine::Color& color) {
    _baseColor = color;
    showColor();
}

void CityPlane::setPosition(const Vector3& position) {
    _planeObj->setPosition(position + Vector3{0, HEIGHT_OFFSET, 0});
}

// ---- its tiles

void CityPlane::init(CityGrid& region) {
    dispose();
    const GridData& grid = *region.source;
    xMin = grid.visX;
    zMin = grid.visZ;
    width = grid.visWidth;
    length = grid.visLength;
    sourceOffsetX = grid.visX - grid.x;
    sourceOffsetZ = grid.visZ - grid.z;
    _region = &region;
    _planeObj->setActive(true);
}

void CityPlane::init(int newWidth, int newLength, bool outline) {
    dispose();
    xMin = zMin = sourceOffsetX = sourceOffsetZ = 0;
    width = newWidth;
    length = newLength;
    _states.assign(std::size_t(width * length), 0);
    if (outline)
        for (int row = 1; row < length - 1; ++row)
            for (int column = 1; column < width - 1; ++column) _states[std::size_t(row * width + column)] = 1;
    _planeObj->setActive(true);
}

bool CityPlane::isShown(int column, int row, bool defaultOn) const {
    if (_region) {
        const CityNode* node = _region->getNode(column + sourceOffsetX, row + sourceOffsetZ);
        return node && node->flags == CityGridFlags::None;
    }
    return !_states.empty() && (_states[std::size_t(row * width + column)] == 0) == defaultOn;
}

void CityPlane::makeVertices() {
    const float x0 = float(xMin) - (centered ? float(width) * 0.5f : 0),
                z0 = float(zMin) - (centered ? float(length) * 0.5f : 0);
    std::vector<Vector3> vertices;
    std::vector<engine::Vector2> uvs;
    for (int row = 0; row <= length; ++row) {
        for (int column = 0; column <= width; ++column) {
            vertices.push_back({x0 + float(column), 0, z0 + float(row)});
            uvs.push_back({float(column), float(row)});
        }
    }
    _mesh->setVertices(vertices);
    _mesh->setUv(uvs);
    _indices.resize(std::size_t(6 * width * length));
}

void CityPlane::buildMesh(bool defaultOn) {
    if (!_mesh) {
        QuenCore::Log::Info("Attempting to build village plane before initialisation");
        return;
    }
    if (_indices.empty()) makeVertices();
    std::uint32_t* to = _indices.data();
    for (int row = 0; row < length; ++row) {
        for (int column = 0; column < width; ++column, to += 6) {
            const auto low = std::uint32_t(row * (width + 1) + column), high = low + std::uint32_t(width + 1);
            const std::uint32_t shown[] = {high, high + 1, low, low, high + 1, low + 1};
            // A hidden tile keeps its place: nothing moves, nothing is allocated.
            for (int i = 0; i < 6; ++i) to[i] = isShown(column, row, defaultOn) ? shown[i] : 0;
        }
    }
    _mesh->setTriangles(_indices);
    _mesh->upload(true);
}

void CityPlane::dispose() {
    GroundPlane::dispose();
    _region = nullptr;
    _states.clear();
    _indices.clear();
}

} // namespace ZOL
