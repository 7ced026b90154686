#include "city/scene/CityPathFinder.h"

#include <gmock/gmock.h>

using namespace ZOL;
using namespace CityGridFlags;
using testing::ElementsAre;

namespace {

// One letter a tile: "#" blocked, "b" building, "w" a walkway through one, "p" road, "z" where zombies roam.
std::shared_ptr<GridData> gridOf(std::initializer_list<std::string_view> rows, int x = 0, int z = 0) {
    const auto grid = std::make_shared<GridData>();
    grid->x = std::int16_t(x);
    grid->z = std::int16_t(z);
    grid->width = std::uint16_t(rows.begin()->size());
    grid->length = std::uint16_t(rows.size());
    for (const std::string_view row : rows)
        for (const char tile : row)
            grid->data.push_back(tile == '#'   ? Blocked
                                 : tile == 'b' ? Building
                                 : tile == 'w' ? Building | Path
                                 : tile == 'p' ? Path
                                 : tile == 'z' ? ZombieMove
                                               : None);
    return grid;
}

struct Ways {
    explicit Ways(std::initializer_list<std::string_view> rows) {
        grid.setGrid(gridOf(rows));
        finder.init(grid);
    }
    // The tiles from start to target, as "xz"; "none" without a way.
    std::string between(Vector3 start, Vector3 target, bool interior = false) {
        const auto path = finder.findPath(grid, start, target, interior, BlockPathing);
        if (!path) return "none";
        std::string text;
        for (auto point = path->rbegin(); point != path->rend(); ++point)
            text += std::to_string(int(point->x)) + std::to_string(int(point->z)) + " ";
        return text;
    }
    CityGrid grid;
    CityPathFinder finder;
};

} // namespace

TEST(CityGrid, FilesOfAllVersionsAreRead) {
    GridData grid = *gridOf({"p#..", "..zb", "...."}, -5, 7);
    grid.visX = -4;
    grid.visZ = 8;
    grid.visWidth = 3;
    grid.visLength = 2;
    const QuenCore::Bytes file = GridUtility::encodeGrid(grid);
    EXPECT_EQ(file.size(), 29u);
    EXPECT_EQ(GridUtility::decodeGrid(file), grid);

    const std::uint8_t version0[] = {0, 2, 0, 1, 0, 4, 5}, version1[] = {1, 3, 0, 4, 0, 3, 0, 1, 0, 0, 1, 7};
    const GridData oldest = GridUtility::decodeGrid(version0), old = GridUtility::decodeGrid(version1);
    EXPECT_THAT(oldest.data, ElementsAre(4, 5));
    EXPECT_EQ(oldest.visWidth, 0);
    EXPECT_THAT(old.data, ElementsAre(Blocked, None, None));
    EXPECT_EQ(old.x, 3);
    EXPECT_EQ(old.getData(3, 0), All);
    EXPECT_EQ(old.getData(-1, 0), All);

    for (std::size_t size = 0; size < file.size(); ++size)
        EXPECT_ANY_THROW(GridUtility::decodeGrid(QuenCore::ByteView(file).first(size))) << size;
    const std::uint8_t huge[] = {3, 0, 0, 0, 0, 255, 255, 255, 255, 0};
    EXPECT_ANY_THROW(GridUtility::decodeGrid(huge));
}

TEST(CityGrid, TilesKeepTheFlagsOfTheFirstBuildingOnThem) {
    CityGrid grid;
    grid.setGrid(gridOf({"....", ".p..", "...."}, 10, 20));
    const GridData inside = *gridOf({"w."});
    const CityFootprint house{11, 20, 2, 2}, hut{12, 21, 5, 5, &inside};
    grid.markUnit(house, true, Building);
    grid.markUnit(hut, true, Building); // sticks out of the grid
    EXPECT_EQ(grid.getNode(1, 1)->flags, Building | Path);
    EXPECT_EQ(grid.getNode(2, 1)->refs, 2);
    EXPECT_EQ(grid.getNode(2, 1)->flags, Building);
    EXPECT_EQ(grid.getNode(3, 2)->flags, All); // outside the hut's own plan
    grid.markUnit(house, false, None);
    EXPECT_EQ(grid.getNode(2, 1)->flags, Building);
    EXPECT_EQ(grid.getNode(1, 1)->flags, Path);
    grid.markUnit(hut, false, None);
    EXPECT_EQ(grid.getNode(2, 1)->flags, None);

    EXPECT_TRUE(grid.areaIsEmpty(12, 20, 14, 23));
    EXPECT_FALSE(grid.areaIsEmpty(11, 20, 13, 22)); // the road
    EXPECT_FALSE(grid.areaIsEmpty(12, 20, 15, 21)); // beyond the edge
}

TEST(CityGrid, FindsTheNearestPlaces) {
    CityGrid grid;
    grid.setGrid(gridOf({"###.", "##..", "#..z", "...."}));
    EXPECT_EQ(grid.getClosestValidTile({-50, 0, -50}, BlockPathing)->id, 3); // along the row first
    EXPECT_EQ(grid.getClosestExitTile({0, 0, 0}), nullptr);
    grid.markExitTile({3.5f, 0, 0.5f});
    grid.markExitTile({0.5f, 0, 3.5f});
    grid.markExitTile({0.5f, 0, 3.5f});
    EXPECT_EQ(grid.exits.size(), 2u);
    EXPECT_EQ(grid.getClosestExitTile({2, 0, 2}), grid.exits[0]); // both are as far

    const auto room = grid.findClosestValidPosition({0, 0, 2, 1}, 3);
    ASSERT_TRUE(room);
    EXPECT_EQ(room->x * 10 + room->z, 21);
    EXPECT_FALSE(grid.findClosestValidPosition({0, 0, 2, 1}, 0));
    const auto nextTile = grid.findClosestValidPosition({1, 1, 2, 1}, 1);
    ASSERT_TRUE(nextTile);
    EXPECT_EQ(nextTile->x * 10 + nextTile->z, 21);
    EXPECT_EQ(grid.getRandomConnectedTile({3.5f, 0, 0.5f}, BlockPathing, 1)->id, 3);
    EXPECT_EQ(grid.getRandomZombieMove()->id, 11);
    EXPECT_EQ(grid.getRandomSpawn(), nullptr);
}

TEST(CityPathFinder, GoesRoundBuildingsAndCorners) {
    Ways open({".....", ".....", "....."});
    EXPECT_EQ(open.between({0.5f, 0, 0.5f}, {0.7f, 0, 0.7f}), "00 ");
    EXPECT_EQ(open.between({0.5f, 0, 0.5f}, {1.5f, 0, 0.5f}), "10 ");
    EXPECT_EQ(open.between({0.5f, 0, 1.5f}, {4.5f, 0, 1.5f}), "12 22 32 41 ");

    Ways corner({".#", ".."});
    EXPECT_EQ(corner.between({0.5f, 0, 0.5f}, {1.5f, 0, 1.5f}), "01 11 ");

    Ways house({".b.", ".b.", ".b.", "..."});
    EXPECT_EQ(house.between({0.5f, 0, 0.5f}, {2.5f, 0, 0.5f}), "01 02 13 22 21 20 ");
    Ways walkway({".w.", ".b.", ".b.", "..."});
    EXPECT_EQ(walkway.between({0.5f, 0, 0.5f}, {2.5f, 0, 0.5f}), "10 20 ");

    // Nobody gets in: he goes to the nearest tile, then straight on.
    Ways pocket({".....", "..###", "..#.#", "..###"});
    EXPECT_EQ(pocket.between({0.5f, 0, 0.5f}, {3.5f, 0, 2.5f}), "11 12 32 ");
}
