// The city's tiles: one world unit each, on the ground plane. Buildings mark what they cover.
#pragma once

#include "city/scene/GridData.h"

#include "platform/engine/Maths.h"

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace ZOL {

using engine::Vector3;

struct CityNode {
    std::int16_t id = 0;                  // its place in the grid's list
    std::uint8_t srcFlags = 0, flags = 0; // as the file has them; with what the buildings add
    std::uint8_t refs = 0;                // how many footprints cover it
    std::int16_t x = 0, z = 0;            // in the grid
    Vector3 worldPos;                     // its middle

    // Of the path finder's current search.
    float _f = 0, _g = 0, _H = 0;
    CityNode* _prevSearchNode = nullptr;
    std::int16_t _openListID = 0;

    bool blocks(std::uint8_t mask) const { return (flags & mask) != 0; }
    std::string ToString() const; // world place and flags, for the log
};

// The world tiles that a unit stands on.
struct CityFootprint {
    int x = 0, z = 0;
    int width = 1, length = 1;
    const GridData* customGrid = nullptr; // adds flags of its own: ways through the building
};

class CityGrid {
public:
    // Replaces all tiles: buildings and exits are to be marked again. At most 32,767 tiles.
    void setGrid(std::shared_ptr<const GridData> grid);

    // Adds or removes a footprint; tiles outside the grid are passed over. A tile keeps the flags of the first one.
    void markUnit(const CityFootprint& footprint, bool incr, std::uint8_t flags);
    void markExitTile(const Vector3& position); // in front of a building through which people leave

    CityNode* getNode(int x, int z);
    CityNode* getWorldPosNode(const Vector3& position);
    std::uint8_t getWorldPosNodeFlags(const Vector3& position, std::uint8_t defaultFlags);
    bool outOfBounds(const Vector3& position) const;
    // Whether all world tiles of [x1, x2) × [z1, z2) are in the grid and free.
    bool areaIsEmpty(int x1, int z1, int x2, int z2);

    struct Tile {
        int x, z;
    };
    // Where a unit finds room that suits it, at most so many tiles away.
    std::optional<Tile> findClosestValidPosition(
        const CityFootprint& footprint, int radius, const std::function<bool(Tile)>& suits = [](Tile) { return true; });
    CityNode* getClosestValidTile(const Vector3& position, std::uint8_t blockFlags);
    CityNode* getClosestExitTile(const Vector3& position) const;
    // The end of a short random walk.
    CityNode* getRandomConnectedTile(const Vector3& position, std::uint8_t blockFlags, int maxSteps);
    CityNode* getRandomValidTile();
    CityNode* getRandomPath() const { return draw(paths); }
    CityNode* getRandomSpawn() const { return draw(spawns); }
    CityNode* getRandomZombieSpawn() const { return draw(zombieSpawns); }
    CityNode* getRandomZombieMove() const { return draw(zombieMoves); }

    // How far outside the visible area; 0 inside.
    float getDistanceToVisBounds(const Vector3& position) const;

    std::shared_ptr<const GridData> source;
    std::vector<CityNode> nodes;
    int xMin = 0, zMin = 0, xMax = 0, zMax = 0; // in world tiles; the ends are outside
    int width = 0, length = 0;
    std::vector<CityNode*> exits, paths, spawns, zombieSpawns, zombieMoves;

private:
    static CityNode* draw(const std::vector<CityNode*>& tiles);
    // Left, right, below, above. The last tile of a row and the first of the next one count as neighbours.
    template<class Visit>
    void visitNeighbours(int id, const Visit& visit);
};

} // namespace ZOL
