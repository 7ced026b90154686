// A carpet of tiles on the ground that fades in and out: the free ones while something is moved, or the rim of what is
// moved.
#pragma once

#include "city/scene/CityGrid.h"
#include "city/scene/GroundPlane.h"

#include <vector>

namespace ZOL {

class CityPlane : public GroundPlane {
public:
    static constexpr float HEIGHT_OFFSET = 0.05f;

    explicit CityPlane(const std::string& name);

    void setBaseColor(const engine::Color& color); // its alpha is the fade's
    void setSelection(const engine::Vector4& selection) { _material->setVector("_Selection", selection); }
    void setPosition(const Vector3& position);

    void init(CityGrid& region); // its visible part: the free tiles
    // A piece of that size; with an outline, its rim is apart from the rest.
    void init(int width, int length, bool outline);
    // With a piece of its own size, `defaultOn` shows the rim, otherwise the rest. As often as tiles change.
    void buildMesh(bool defaultOn);

    void dispose() override;

    bool centered = false; // on its object, instead of beginning there

private:
    bool isShown(int column, int row, bool defaultOn) const;
    void makeVertices();

    int xMin = 0, zMin = 0, width = 0, length = 0;
    int sourceOffsetX = 0, sourceOffsetZ = 0; // where its first tile lies in the region
    CityGrid* _region = nullptr;
    std::vector<std::uint8_t> _states; // of a piece of its own size
    std::vector<std::uint32_t> _indices;
};

} // namespace ZOL
