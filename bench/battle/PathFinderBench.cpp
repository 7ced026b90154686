// A walker's way to a structure. Its cells are blocked, so the search visits the whole field.
#include "battle/units/PathFinder.h"
#include "bench/Bench.h"
#include "tests/battle/Field.h"

using namespace ZOLBattle;

BENCH(paths) {
    Field field(20, 30);
    BattleState& state = field.state;
    state._pathFinder->init(state);
    // Two groups of three cells get the flag, 3 to 5 and 11 to 13, so in row 12 the five cells
    // from 6 to 10 between them keep the flags they had.
    for (const int x : {3, 4, 5, 11, 12, 13}) state._squadGrid(x, 12).flags = GridNode::kGridFlag_LOS1;
    const BattleUnit& target = field.add(building(3, 3), Field::kOpponent, 10, 26);
    PathFinder::Route route;
    std::vector<std::int32_t> walls;
    // Only the jump differs between the searches. The route and the list of walls are captured by
    // reference, so all runs write to the same two objects.
    const auto search = [&](std::int32_t jump) {
        return state._pathFinder->findPath(state, FPVec3(9.5f, 0, 2.5f), target._pos, Field::kAttacker, false, jump,
                                           false, route, walls);
    };
    const auto [walk, jump, changed] = bench::seconds([&] { search(0); }, [&] { search(3); },
                                                      [&] {
                                                          // The exclusive or flips the flag, so each run finds
                                                          // a grid unlike that of the run before: set,
                                                          // cleared, set again.
                                                          state._squadGrid(0, 29).flags ^= GridNode::kGridFlag_LOS1;
                                                          search(0);
                                                      });
    bench::figure("a route on 20 x 30 cells", walk * 1e6, "us", bench::atMost(43));
    bench::figure("the same for a unit that jumps", jump * 1e6, "us");
    bench::figure("the same after a change of the grid", changed * 1e6, "us", bench::atMost(90));
}
