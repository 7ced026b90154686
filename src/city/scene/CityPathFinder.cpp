#include "city/scene/CityPathFinder.h"

#include "core/Log.h"
#include "core/NumberText.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace ZOL {

using namespace QuenCore;
using namespace CityGridFlags;

struct CityPathFinder::Search {
    CityGrid& region;
    Vector3 target;
    bool interiorPath;
    std::uint8_t blockFlags;
};

namespace {

struct Link {
    int dx, dz;
    bool isDiagonal() const { return dx != 0 && dz != 0; }
};
// Of two equally good ways the one found first is kept: the order shows.
constexpr Link kLinks[] = {{-1, 0}, {1, 0}, {0, -1}, {0, 1}, {-1, 1}, {1, 1}, {-1, -1}, {1, -1}};

float costOf(const Link& link, const CityNode& node, bool interiorPath, std::uint8_t sideFlags) {
    float cost = link.isDiagonal() ? CityPathFinder::DIAGONAL_COST : CityPathFinder::STRAIGHT_COST;
    if (node.blocks(Building) && node.blocks(Path)) {
        if (!interiorPath) cost *= CityPathFinder::BUILDING_PATH_COST;
    } else if (node.blocks(Building)) {
        cost *= CityPathFinder::BUILDING_COST;
    }
    return sideFlags & Building ? cost * CityPathFinder::BUILDING_CORNER_COST : cost;
}

} // namespace

void CityPathFinder::init(const CityGrid& region) {
    const std::size_t tiles = region.nodes.size();
    _openList.assign(tiles, nullptr);
    _openNodes = _setNodes = BitFlags(std::int32_t(tiles));
}

std::optional<std::vector<Vector3>> CityPathFinder::findPath(CityGrid& region, const Vector3& startPos,
                                                             const Vector3& targetPos, bool interiorPath,
                                                             std::uint8_t blockFlags) {
    const auto tileAt = [&](const Vector3& position) {
        CityNode* exit = region.outOfBounds(position) ? region.getClosestExitTile(position) : nullptr;
        return exit ? exit : region.getClosestValidTile(position, blockFlags);
    };
    CityNode *start = tileAt(startPos), *end = tileAt(targetPos);
    if (start && end)
        if (auto path = createPath({region, targetPos, interiorPath, blockFlags}, *start, *end)) return path;
    const auto name = [](const CityNode* tile) { return tile ? tile->ToString() : "null"; };
    Log::Warn(NumberText::fillWith("Failed to find path from {0} to {1}", name(start), name(end)));
    return {};
}

std::optional<std::vector<Vector3>> CityPathFinder::createPath(const Search& search, CityNode& start,
                                                               const CityNode& end) {
    _openNodes.clearAll();
    _setNodes.clearAll();
    _openCount = 0;
    _closest = std::numeric_limits<float>::max();
    _closestNode = nullptr;
    reach(search, start, nullptr, 0);
    if (&start == &end) return ExtractPath(start, false, search.target);

    while (_openCount > 0) {
        CityNode& current = *RemoveOpenListHead();
        for (const Link& link : kLinks) {
            CityNode* next = search.region.getNode(current.x + link.dx, current.z + link.dz);
            if (!next || next->blocks(search.blockFlags)) continue;
            std::uint8_t sideFlags = 0;
            if (link.isDiagonal()) {
                sideFlags = search.region.getNode(current.x + link.dx, current.z)->flags |
                            search.region.getNode(current.x, current.z + link.dz)->flags;
                if (sideFlags & search.blockFlags) continue;
            }
            if (next == &end) {
                next->_prevSearchNode = &current;
                return ExtractPath(end, false, search.target);
            }
            const float cost = current._g + costOf(link, *next, search.interiorPath, sideFlags);
            if (!_setNodes.getBit(next->id) || cost < next->_g) reach(search, *next, &current, cost);
        }
    }
    // Not there: as near as one gets, then straight on.
    if (_closestNode) return ExtractPath(*_closestNode, true, search.target);
    return {};
}

void CityPathFinder::reach(const Search& search, CityNode& node, CityNode* previous, float cost) {
    node._prevSearchNode = previous;
    node._g = cost;
    node._H = AStarHeuristic(node, search.target);
    node._f = node._g + node._H;
    const float distance = std::hypot(node.worldPos.x - search.target.x, node.worldPos.z - search.target.z);
    if (distance < _closest) {
        _closest = distance;
        _closestNode = &node;
    }
    const bool isOpen = _openNodes.getBit(node.id);
    _openNodes.setBit(node.id);
    _setNodes.setBit(node.id);
    AddOpenListNode(node, isOpen ? node._openListID : -1);
}

// Signed, so it draws ways towards one corner a little; walkers look the same on every device with it.
float CityPathFinder::AStarHeuristic(const CityNode& node, const Vector3& target) {
    const float dx = target.x - node.worldPos.x, dz = target.z - node.worldPos.z;
    return DIAGONAL_COST * std::min(dx, dz) + (std::max(dx, dz) - std::min(dx, dz));
}

std::vector<Vector3> CityPathFinder::ExtractPath(const CityNode& end, bool includeEnd, const Vector3& target) {
    std::vector<Vector3> path{target};
    if (includeEnd) path.push_back(end.worldPos);
    for (const CityNode* node = end._prevSearchNode; node; node = node->_prevSearchNode) path.push_back(node->worldPos);
    if (path.size() > 1) path.pop_back(); // the start
    return path;
}

void CityPathFinder::put(CityNode& node, int slot) {
    _openList[std::size_t(slot)] = &node;
    node._openListID = std::int16_t(slot);
}

void CityPathFinder::AddOpenListNode(CityNode& node, int slot) {
    if (slot < 0) slot = _openCount++;
    while (slot > 0) {
        const int parent = (slot + 1) / 2 - 1;
        if (node._f > _openList[std::size_t(parent)]->_f) break;
        put(*_openList[std::size_t(parent)], slot);
        slot = parent;
    }
    put(node, slot);
}

CityNode* CityPathFinder::RemoveOpenListHead() {
    CityNode* head = _openList[0];
    _openNodes.clearBit(head->id);
    if (--_openCount == 0) return head;
    CityNode& moving = *_openList[std::size_t(_openCount)];
    for (int slot = 0;;) {
        int best = slot;
        float least = moving._f;
        for (const int child : {2 * slot + 1, 2 * slot + 2}) {
            if (child >= _openCount || least < _openList[std::size_t(child)]->_f) continue;
            best = child;
            least = _openList[std::size_t(child)]->_f;
        }
        if (best == slot) {
            put(moving, slot);
            return head;
        }
        put(*_openList[std::size_t(best)], slot);
        slot = best;
    }
}

} // namespace ZOL
