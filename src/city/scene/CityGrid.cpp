#include "city/scene/CityGrid.h"

#include "core/Chance.h"
#include "core/Errors.h"
#include "core/NumberText.h"
#include "core/Round.h"

#include <algorithm>
#include <deque>

namespace ZOL {

using namespace QuenCore;
using namespace CityGridFlags;

namespace {

constexpr int kMostTiles = 32767;

int tileOf(float position) { return Round::halvesToEven<int>(position - 0.5f); }

float squaredDistance(const Vector3& a, const Vector3& b) {
    const Vector3 d = a - b;
    return d.x * d.x + d.y * d.y + d.z * d.z;
}

} // namespace

std::string CityNode::ToString() const {
    std::string text = "(" + NumberText::general(worldPos.x) + ", " + NumberText::general(worldPos.z) + ")";
    constexpr std::pair<std::uint8_t, const char*> kLabels[] = {
        {Blocked, "[Blocked]"}, {Building, "[Building]"},       {Path, "[Path]"},          {GatePath, "[GatePath]"},
        {Spawn, "[Spawn]"},     {ZombieSpawn, "[ZombieSpawn]"}, {KeepClear, "[KeepClear]"}};
    for (const auto& [flag, label] : kLabels)
        if (flags & flag) text += label;
    return text;
}

void CityGrid::setGrid(std::shared_ptr<const GridData> grid) {
    if (grid->data.size() > kMostTiles) throw FormatError("A city grid has more than 32,767 tiles");
    source = std::move(grid);
    xMin = source->x;
    zMin = source->z;
    width = source->width;
    length = source->length;
    xMax = xMin + width;
    zMax = zMin + length;
    for (auto* list : {&exits, &paths, &spawns, &zombieSpawns, &zombieMoves}) list->clear();
    nodes.assign(source->data.size(), {});
    for (int id = 0; id < int(nodes.size()); ++id) {
        CityNode& node = nodes[std::size_t(id)];
        node.id = std::int16_t(id);
        node.x = std::int16_t(id % width);
        node.z = std::int16_t(id / width);
        node.worldPos = {float(node.x + xMin) + 0.5f, 0, float(node.z + zMin) + 0.5f};
        node.srcFlags = node.flags = source->data[std::size_t(id)];
        if (node.blocks(Path)) paths.push_back(&node);
        if (node.blocks(Spawn)) spawns.push_back(&node);
        if (node.blocks(ZombieSpawn)) zombieSpawns.push_back(&node);
        if (node.blocks(ZombieMove)) zombieMoves.push_back(&node);
    }
}

void CityGrid::markUnit(const CityFootprint& footprint, bool incr, std::uint8_t flags) {
    for (int z = std::max(footprint.z, zMin); z < std::min(footprint.z + footprint.length, zMax); ++z) {
        for (int x = std::max(footprint.x, xMin); x < std::min(footprint.x + footprint.width, xMax); ++x) {
            CityNode& node = *getNode(x - xMin, z - zMin);
            if (incr) {
                if (node.refs++ > 0) continue;
                node.flags = node.srcFlags | flags;
                if (footprint.customGrid) node.flags |= footprint.customGrid->getData(x - footprint.x, z - footprint.z);
            } else if (--node.refs == 0) {
                node.flags = node.srcFlags | flags;
            }
        }
    }
}

void CityGrid::markExitTile(const Vector3& position) {
    CityNode* tile = getClosestValidTile(position, BlockPathing);
    if (tile && !std::ranges::count(exits, tile)) exits.push_back(tile);
}

CityNode* CityGrid::getNode(int x, int z) {
    if (x < 0 || z < 0 || x >= width || z >= length) return nullptr;
    return &nodes[std::size_t(x + z * width)];
}

CityNode* CityGrid::getWorldPosNode(const Vector3& position) {
    return getNode(tileOf(position.x) - xMin, tileOf(position.z) - zMin);
}

std::uint8_t CityGrid::getWorldPosNodeFlags(const Vector3& position, std::uint8_t defaultFlags) {
    const CityNode* node = getWorldPosNode(position);
    return node ? node->flags : defaultFlags;
}

bool CityGrid::outOfBounds(const Vector3& position) const {
    return position.x < float(xMin) || position.z < float(zMin) || position.x >= float(xMax) ||
           position.z >= float(zMax);
}

bool CityGrid::areaIsEmpty(int x1, int z1, int x2, int z2) {
    if (!getNode(x1 - xMin, z1 - zMin) || !getNode(x2 - 1 - xMin, z2 - 1 - zMin)) return false;
    for (int z = z1; z < z2; ++z)
        for (int x = x1; x < x2; ++x)
            if (getNode(x - xMin, z - zMin)->flags != None) return false;
    return true;
}

std::optional<CityGrid::Tile> CityGrid::findClosestValidPosition(const CityFootprint& footprint, int radius,
                                                                 const std::function<bool(Tile)>& suits) {
    int x1 = footprint.x, z1 = footprint.z, x2 = x1 + footprint.width, z2 = z1 + footprint.length;
    for (int ring = 1; ring <= radius; ++ring) {
        for (int z = z1 - 1; z < z2 + 1; ++z) {
            for (int x = x1 - 1; x < x2 + 1; ++x) {
                const bool isTried = ring > 1 && x >= x1 && x < x2 && z >= z1 && z < z2; // with a smaller ring
                if (!isTried && areaIsEmpty(x, z, x + footprint.width, z + footprint.length) && suits({x, z}))
                    return Tile{x, z};
            }
        }
        --x1, --z1, ++x2, ++z2;
    }
    return {};
}

template<class Visit>
void CityGrid::visitNeighbours(int id, const Visit& visit) {
    for (const int next : {id - 1, id + 1, id - width, id + width})
        if (next >= 0 && next < int(nodes.size())) visit(nodes[std::size_t(next)]);
}

CityNode* CityGrid::getClosestValidTile(const Vector3& position, std::uint8_t blockFlags) {
    if (nodes.empty()) return nullptr;
    CityNode* first = getNode(std::clamp(tileOf(position.x) - xMin, 0, width - 1),
                              std::clamp(tileOf(position.z) - zMin, 0, length - 1));
    if (!first->blocks(blockFlags)) return first;
    std::vector<bool> seen(nodes.size());
    std::deque<CityNode*> queue{first};
    seen[std::size_t(first->id)] = true;
    while (!queue.empty()) {
        CityNode* node = queue.front();
        queue.pop_front();
        if (!node->blocks(blockFlags)) return node;
        visitNeighbours(node->id, [&](CityNode& next) {
            if (seen[std::size_t(next.id)]) return;
            seen[std::size_t(next.id)] = true;
            queue.push_back(&next);
        });
    }
    return nullptr;
}

CityNode* CityGrid::getClosestExitTile(const Vector3& position) const {
    const auto closest = std::ranges::min_element(
        exits, {}, [&](const CityNode* exit) { return squaredDistance(exit->worldPos, position); });
    return closest == exits.end() ? nullptr : *closest;
}

CityNode* CityGrid::getRandomConnectedTile(const Vector3& position, std::uint8_t blockFlags, int maxSteps) {
    CityNode* node = getClosestValidTile(position, blockFlags);
    if (!node) return nullptr;
    std::vector<bool> visited(nodes.size());
    for (int steps = Chance::shared().integer(0, maxSteps); steps > 0; --steps) {
        visited[std::size_t(node->id)] = true;
        std::vector<CityNode*> choices;
        visitNeighbours(node->id, [&](CityNode& next) {
            if (!visited[std::size_t(next.id)] && !next.blocks(blockFlags)) choices.push_back(&next);
        });
        if (choices.empty()) break;
        node = draw(choices);
    }
    return node;
}

CityNode* CityGrid::getRandomValidTile() {
    const int column = Chance::shared().integer(0, width), row = Chance::shared().integer(0, length);
    return getClosestValidTile({float(xMin + column), 0, float(zMin + row)}, BlockPathing);
}

CityNode* CityGrid::draw(const std::vector<CityNode*>& tiles) {
    return tiles.empty() ? nullptr : tiles[std::size_t(Chance::shared().integer(0, int(tiles.size())))];
}

float CityGrid::getDistanceToVisBounds(const Vector3& position) const {
    const GridData& grid = *source;
    const auto outside = [](float at, int start, int size) {
        return std::max({at - float(start + size), float(start) - at, 0.0f});
    };
    return outside(position.x, grid.visX, grid.visWidth) + outside(position.z, grid.visZ, grid.visLength);
}

} // namespace ZOL
