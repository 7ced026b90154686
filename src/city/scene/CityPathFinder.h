// Ways for the city's walkers over its tiles: round buildings, along their walkways, never round a blocked corner.
#pragma once

#include "city/scene/CityGrid.h"

#include "core/BitFlags.h"

#include <optional>
#include <vector>

namespace ZOL {

class CityPathFinder {
public:
    static constexpr float STRAIGHT_COST = 1, DIAGONAL_COST = 1.1f;
    static constexpr float BUILDING_PATH_COST = 2, BUILDING_CORNER_COST = 1.5f, BUILDING_COST = 100;

    // After each change of the grid, before the next search.
    void init(const CityGrid& region);

    // The target first, then the tiles back to the one after the start: a walker takes them from the end. None when no
    // way leads there. With `interiorPath`, a building's walkway costs no more than open ground.
    std::optional<std::vector<Vector3>> findPath(CityGrid& region, const Vector3& startPos, const Vector3& targetPos,
                                                 bool interiorPath, std::uint8_t blockFlags);

private:
    struct Search;

    std::optional<std::vector<Vector3>> createPath(const Search& search, CityNode& start, const CityNode& end);
    void reach(const Search& search, CityNode& node, CityNode* previous, float cost);
    static float AStarHeuristic(const CityNode& node, const Vector3& target);
    static std::vector<Vector3> ExtractPath(const CityNode& end, bool includeEnd, const Vector3& target);

    // A heap: the node with the least `_f` first. A slot of -1 adds the node; another one moves it up.
    void AddOpenListNode(CityNode& node, int slot);
    CityNode* RemoveOpenListHead();
    void put(CityNode& node, int slot);

    QuenCore::BitFlags _openNodes, _setNodes; // in the heap; reached in this search
    std::vector<CityNode*> _openList;
    int _openCount = 0;
    float _closest = 0; // of the tiles reached, to the target
    CityNode* _closestNode = nullptr;
};

} // namespace ZOL
