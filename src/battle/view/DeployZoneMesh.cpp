/*
 * Builds the mesh that shows one side's deploy zone just above the ground. _updateDeployZone hands
 * the grids to a Builder, which visits each cell flagged for that side and appends its top, the
 * walls up to higher neighbours, the sides of ramps and small corner pieces to two parallel lists.
 * Those lists then replace the geometry of the mesh that DeployZoneMesh holds in the scene.
 * Visibility and alpha change separately, without a rebuild, and the object stays hidden until
 * setVisible(true).
 */
#include "battle/view/DeployZoneMesh.h"

#include <algorithm>
#include <array>
#include <vector>

namespace ZOL {

using namespace engine;
using ZOLBattle::Grid, ZOLBattle::GridNode;

namespace {

// Where the zone ends at a tile. The texture has a picture for each combination, four in a row.
enum Edge : int { kN = 1, kW = 2, kS = 4, kE = 8 };
using Uvs = std::array<Vector2, 6>;

// Edges must be 0 to 15; the remainder picks the column and the quotient the row, counted down
// from the top of the texture. For kW + kS = 6 that is column 2, row 1: a shift of (0.28125,
// −0.140625), so u runs from 0.28125 to 0.40625 and v from 0.734375 to 0.859375.
Uvs genUVBlockInfo(int edges) {
    constexpr float kUVBlk = 0.125f, kUVBP = 0.015625f; // a picture, and the gap between two
    constexpr Uvs kFirst{{{0, 1 - kUVBlk}, {0, 1}, {kUVBlk, 1 - kUVBlk}, {kUVBlk, 1}, {kUVBlk, 1 - kUVBlk}, {0, 1}}};
    const Vector2 shift{float(edges % 4) * (kUVBlk + kUVBP), -float(edges / 4) * (kUVBlk + kUVBP)};
    Uvs uvs = kFirst;
    for (Vector2& uv : uvs) uv += shift;
    return uvs;
}

class Builder {
public:
    // Keeps references and a span, so the grids and heights must outlive the builder. A ramp rises
    // by heights[1], or by 1 if there are fewer than two heights.
    Builder(const Grid<GridNode>& cells, const Grid<std::uint8_t>& levels, std::span<const float> heights, int side)
        : cells_(cells), levels_(levels), heights_(heights), side_(side), rise_(heights.size() < 2 ? 1 : heights[1]) {}

    void build() {
        for (int z = 0; z < cells_.sizeY(); z++)
            for (int x = 0; x < cells_.sizeX(); x++)
                if (isIn(x, z)) addCell(x, z);
    }

    // Each three entries make a triangle of their own, and uvs runs in step with them; addVertex
    // is what keeps the two equally long.
    std::vector<Vector3> vertices;
    std::vector<Vector2> uvs;

private:
    bool isIn(int x, int z) const { return cells_.contains(x, z) && (cells_(x, z).flags & side_); }
    // Beyond the field the ground goes on.
    int level(int x, int z) const {
        // A border cell therefore sees its own level outside the field, so neither a step nor a
        // front wall arises there.
        return levels_(std::clamp(x, 0, cells_.sizeX() - 1), std::clamp(z, 0, cells_.sizeY() - 1));
    }
    float top(int x, int z) const {
        constexpr float kAboveGround = 0.05f;
        if (heights_.empty()) return kAboveGround;
        // Levels beyond the table take its last height: with heights {0, 0.5}, level 3 gives 0.5 +
        // 0.05 = 0.55.
        return heights_[std::min(std::size_t(level(x, z)), heights_.size() - 1)] + kAboveGround;
    }
    int ramp(int x, int z) const {
        return cells_.contains(x, z) ? cells_(x, z).flags & GridNode::kGridFlagMask_Ramp : 0;
    }

    void addCell(int x, int z);
    void addTop(int x, int z, float height, int edges);
    void addSteps(int x, int z, bool south);
    void addRampSides(int x, int z, float low);
    void addInnerCorners(int x, int z, float height);
    void addVertex(const Vector3& vertex, Vector2 uv) {
        vertices.push_back(vertex);
        uvs.push_back(uv);
    }
    void _addWall(const Vector3& a, const Vector3& b, float h, int edges);
    void _addRampWall(const Vector3& a, const Vector3& b, const Vector3& c);
    void _addCorner(int x, int z, int dx, int dz, float height, int raised = -1, float raise = 0);

    const Grid<GridNode>& cells_;
    const Grid<std::uint8_t>& levels_;
    std::span<const float> heights_;
    int side_;
    float rise_; // of a ramp
};

void Builder::addCell(int x, int z) {
    const bool north = isIn(x, z + 1), south = isIn(x, z - 1), west = isIn(x - 1, z), east = isIn(x + 1, z);
    const float height = top(x, z);
    // A front wall runs from a raised cell down to level 0 on the south side, where the zone ends
    // and no ramp leads up. The top then leaves out its southern edge, since the outline is drawn
    // at the wall's foot instead.
    const bool hasFront = !south && level(x, z) != 0 && level(x, z - 1) == 0 && !ramp(x, z - 1);

    addTop(x, z, height, (north ? 0 : kN) + (west ? 0 : kW) + (east ? 0 : kE) + (south || hasFront ? 0 : kS));
    addSteps(x, z, south);
    int front = kS + (west ? 0 : kW) + (east ? 0 : kE);
    if (hasFront) {
        // A ramp that climbs north beside the wall's foot closes the outline on that side, even
        // where the zone goes on at the top.
        if (ramp(x - 1, z - 1) == GridNode::kGridFlag_RampPosY) front |= kW;
        if (ramp(x + 1, z - 1) == GridNode::kGridFlag_RampPosY) front |= kE;
        const auto left = float(x), right = float(x + 1), edge = float(z);
        _addWall({right, 0, edge}, {left, 0, edge}, height, front);
    }
    addRampSides(x, z, height);
    addInnerCorners(x, z, height);
    if (hasFront && (front & kW))
        _addCorner(x, z, -1, -1, height);
    else if (hasFront && (front & kE))
        _addCorner(x, z, 1, -1, height);
}

void Builder::addTop(int x, int z, float height, int edges) {
    // The same order of corners as in kFirst, so tile[i] belongs to kCorners[i]; change both
    // together.
    constexpr std::array<std::array<int, 2>, 6> kCorners{{{0, 0}, {0, 1}, {1, 0}, {1, 1}, {1, 0}, {0, 1}}};
    const Uvs tile = genUVBlockInfo(edges);
    const int direction = ramp(x, z);
    for (std::size_t i = 0; i < kCorners.size(); i++) {
        const auto [cx, cz] = kCorners[i];
        // Lifts the two corners on the ramp's high side. A RampPosX cell at x = 2 on level 0, with
        // heights {0, 0.5}, has y = 0.05 at x = 2 and 0.55 at x = 3.
        const bool isHigh = (direction == GridNode::kGridFlag_RampPosX && cx == 1) ||
                            (direction == GridNode::kGridFlag_RampNegX && cx == 0) ||
                            (direction == GridNode::kGridFlag_RampPosY && cz == 1) ||
                            (direction == GridNode::kGridFlag_RampNegY && cz == 0);
        addVertex({float(x + cx), height + (isHigh ? rise_ : 0), float(z + cz)}, tile[i]);
    }
}

// Up to neighbours that stand higher.
void Builder::addSteps(int x, int z, bool south) {
    const float height = top(x, z);
    const Vector3 sw{float(x), height, float(z)}, se{float(x + 1), height, float(z)};
    const Vector3 nw{float(x), height, float(z + 1)}, ne{float(x + 1), height, float(z + 1)};
    // Compares levels only, so the wall is drawn even if the higher neighbour is outside the zone.
    // The lower cell draws it, which keeps two neighbours from both adding the same one.
    const auto isHigher = [&](int nx, int nz) { return level(nx, nz) > level(x, z); };
    // The wall's kW end lies at its southern corner, so the edge is left out if the zone goes on
    // to the south or southwest. The eastern wall mirrors this with kE.
    if (isHigher(x - 1, z)) _addWall(nw, sw, top(x - 1, z), south || isIn(x - 1, z - 1) ? 0 : kW);
    if (isHigher(x + 1, z)) _addWall(se, ne, top(x + 1, z), south || isIn(x + 1, z - 1) ? 0 : kE);
    if (isHigher(x, z - 1)) _addWall(sw, se, top(x, z - 1), 0);
    if (isHigher(x, z + 1))
        _addWall(ne, nw, top(x, z + 1), (isIn(x + 1, z + 1) ? 0 : kE) + (isIn(x - 1, z + 1) ? 0 : kW));
}

// The open sides of a ramp, except between two of the same kind.
void Builder::addRampSides(int x, int z, float low) {
    const int direction = ramp(x, z);
    if (!direction) return;
    const Vector3 sw{float(x), low, float(z)}, se{float(x + 1), low, float(z)};
    const Vector3 nw{float(x), low, float(z + 1)}, ne{float(x + 1), low, float(z + 1)};
    const auto raised = [this](Vector3 corner) {
        corner.y += rise_;
        return corner;
    };
    const bool alongX = direction == GridNode::kGridFlag_RampPosX || direction == GridNode::kGridFlag_RampNegX;
    if (alongX) {
        const bool east = direction == GridNode::kGridFlag_RampPosX;
        // Each side is a triangle: two corners along the foot and the third above the foot's high
        // end. Swapping the first two would turn its face inwards.
        if (ramp(x, z - 1) != direction) _addRampWall(se, sw, raised(east ? se : sw));
        if (ramp(x, z + 1) != direction) _addRampWall(nw, ne, raised(east ? ne : nw));
    } else {
        const bool north = direction == GridNode::kGridFlag_RampPosY;
        if (ramp(x - 1, z) != direction) _addRampWall(sw, nw, raised(north ? nw : sw));
        if (ramp(x + 1, z) != direction) _addRampWall(ne, se, raised(north ? ne : se));
    }
}

void Builder::addInnerCorners(int x, int z, float height) {
    // Tile edges know only the four direct neighbours. With (0, 0), (1, 0) and (0, 1) in the zone
    // and (1, 1) out, no tile marks the point where the outline turns, so cell (0, 0) adds a
    // corner piece there.
    for (const auto& [dx, dz] : {std::array{1, 1}, {-1, 1}, {-1, -1}, {1, -1}}) {
        const int cx = x + dx, cz = z + dz;
        if (!cells_.contains(cx, cz) || !isIn(cx, z) || !isIn(x, cz) || isIn(cx, cz)) continue;
        if (dz < 0 && level(cx, z) != 0 && level(cx, cz) == 0) { // it leans against a front wall
            // One level of difference gives 2 * 0.0625 − 0.05 = 0.075. The subtraction cancels the
            // 0.05 that top() has already added, so the vertex ends 0.125 above the ground.
            const float raise = float(level(cx, z) - level(cx, cz) + 1) * 0.0625f - 0.05f;
            // Index 1 or 2 is whichever of the places in _addCorner lies along z, as their order
            // depends on dx.
            _addCorner(x, z, dx, dz, top(x, cz), dx < 0 ? 1 : 2, raise);
        } else {
            // The lowest of the three cells carries the corner.
            _addCorner(x, z, dx, dz, std::min({height, top(cx, z), top(x, cz)}));
        }
    }
}

// Seen from the side it faces, b is the left end and a the right, so kW falls at b and kE at a. h
// is the absolute height of the upper rim, not the wall's length.
void Builder::_addWall(const Vector3& a, const Vector3& b, float h, int edges) {
    const Vector3 highA{a.x, h, a.z}, highB{b.x, h, b.z};
    const Uvs tile = genUVBlockInfo(edges);
    const std::array corners{b, highB, a, highA, a, highB};
    for (std::size_t i = 0; i < corners.size(); i++) addVertex(corners[i], tile[i]);
}

void Builder::_addRampWall(const Vector3& a, const Vector3& b, const Vector3& c) {
    const Uvs tile = genUVBlockInfo(0);
    addVertex(a, tile[0]);
    addVertex(b, tile[1]);
    addVertex(c, tile[2]);
}

// A little triangle in the cell's corner towards (dx, dz).
void Builder::_addCorner(int x, int z, int dx, int dz, float height, int raised, float raise) {
    // Both are a sixteenth, of a cell and of a picture (0.125 / 16 = 0.0078125), so the outline is
    // as thick here as on the tiles.
    constexpr float kCornerSize = 0.0625f, kCornerUVSize = 0.0078125f;
    const Vector2 corner{dx > 0 ? 1.0f : 0.0f, dz > 0 ? 1.0f : 0.0f};
    const Vector2 alongX{corner.x - float(dx) * kCornerSize, corner.y};
    const Vector2 alongZ{corner.x, corner.y - float(dz) * kCornerSize};
    // The mirrored corners need the other order to keep the same winding: for (1, 1) it goes on
    // along z first, for (1, −1) along x.
    const bool zFirst = dx == dz; // clockwise from above
    const std::array places{corner, zFirst ? alongZ : alongX, zFirst ? alongX : alongZ};

    // The picture with all four edges, from its lower left corner, where two edges meet.
    const Vector2 uv = genUVBlockInfo(kN + kW + kS + kE).front();
    const std::array texture{uv, uv + Vector2(0, kCornerUVSize), uv + Vector2(kCornerUVSize, 0)};
    for (int k = 0; k < 3; k++) {
        const Vector2 place = places[std::size_t(k)];
        // A raised vertex moves to the cell's southern border, so raised makes sense only with dz
        // < 0; with −1 no k matches and the triangle stays flat.
        const Vector3 vertex{float(x) + place.x, height, float(z) + place.y};
        // The raised one stands on the wall.
        addVertex(k == raised ? Vector3(vertex.x, height + raise, float(z)) : vertex, texture[std::size_t(k)]);
    }
}

} // namespace

// ---- the mesh in the scene

DeployZoneMesh::DeployZoneMesh(int gridX, int gridY, const std::string& objName, const std::string& meshName,
                               const std::string& matName, bool isAttacker)
    : _gridX(gridX), _gridY(gridY), _go(SceneObject::create(objName)), _mesh(create<Mesh>()),
      _matRes(ResourceManager::instance()->loadResource(matName)), _meshTint(isAttacker ? kAtkColor : kOpColor) {
    _mesh->name = meshName;
    _mesh->changesOften = true;
    _go->add<MeshHolder>()->mesh = _mesh;
    auto* drawn = _go->add<MeshRenderer>();
    drawn->castsShadows = drawn->receivesShadows = false;
    if (const auto shared = _matRes ? _matRes->peek<Material>() : nullptr) {
        // A copy of its own, so that the queue and the tint don't change the shared material or
        // the other side's zone. If the material can't be had, _mat stays empty and setAlpha only
        // stores the value.
        _mat = create<Material>(*shared);
        _mat->queue = kRenderQueue_DeployZone;
        drawn->setMaterial(_mat);
    }
    setAlpha(_meshTint.a);
    setVisible(false);
}

DeployZoneMesh::~DeployZoneMesh() {
    if (_go) _go->destroy();
    // Gives back what the constructor loaded, as long as there is still a manager to take it.
    if (ResourceManager* resources = ResourceManager::instance()) resources->unloadResource(_matRes);
}

void DeployZoneMesh::_updateDeployZone(const Grid<GridNode>& squadGrid, const Grid<std::uint8_t>& terHeight,
                                       std::span<const float> visTerHeightDist, bool isAttacker) {
    Builder zone(squadGrid, terHeight, visTerHeightDist,
                 isAttacker ? GridNode::kGridFlag_DeployAtk : GridNode::kGridFlag_DeployOp);
    zone.build();
    std::vector<std::uint32_t> corners(zone.vertices.size());
    // No vertex is shared between triangles, so the indices simply count up.
    for (std::size_t i = 0; i < corners.size(); i++) corners[i] = std::uint32_t(i);
    // Cleared first, since the old triangles could point past the end of a shorter vertex list. A
    // side without cells leaves the mesh empty.
    _mesh->clear();
    _mesh->setVertices(zone.vertices);
    _mesh->setUv(zone.uvs);
    _mesh->setTriangles(corners);
}

void DeployZoneMesh::setVisible(bool show) {
    if (_go) _go->setActive(show);
}

void DeployZoneMesh::setAlpha(float alpha) {
    _meshTint.a = alpha;
    if (_mat) _mat->setColor("_tintColor", _meshTint);
}

} // namespace ZOL
