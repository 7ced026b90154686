// What the editor draws over a map: its cells with all that was painted on them, the hints around it, and the ways of
// its patrols. Some of it can be switched on in play.
#include "battle/sim/BattleState.h"
#include "battle/units/BattleMapDef.h"
#include "battle/units/BattleWaveDef.h"
#include "battle/view/BattleVisDebug2D.h"
#include "client/Util.h"
#include "defs/BattleDefs.h"
#include "render/fx/DebugLines.h"

#include <algorithm>
#include <array>

namespace ZOL {

using engine::Color, engine::Vector3;
using ZOLBattle::BattleState, ZOLBattle::GridNode;

// ---- shapes of one cell

namespace {

using Corners = std::array<Vector3, 4>;

// Roads lie on the ground.
constexpr float kAboveGround = 0.2f;

// The corners go round the cell, so 0 and 2 lie opposite each other, as do 1 and 3.
// _renderGridCross and the colours in _renderRamp depend on this order. For x 3 and z 5 they are
// (3, 5), (3, 6), (4, 6) and (4, 5).
Corners cornersOf(float x, float h, float z) {
    h += kAboveGround;
    return {Vector3(x, h, z), Vector3(x, h, z + 1), Vector3(x + 1, h, z + 1), Vector3(x + 1, h, z)};
}

void addLine(const Vector3& from, const Vector3& to, const Color& c) { DebugLines::addLine(from, to, c, c, true); }
// Takes its ends by value and overwrites their height, so callers can leave y at 0.
void addGroundLine(Vector3 from, Vector3 to, const Color& c) {
    from.y = to.y = kAboveGround;
    addLine(from, to, c);
}

void _renderGridQuad(int x, float h, int z, const Color& c) {
    DebugLines::addFilledPoly(cornersOf(float(x), h, float(z)), std::array{c, c, c, c}, DebugLines::kTwoTriangles,
                              true);
}

// The extra 0.1 puts deploy cells at 0.3, above the terrain and zone quads at 0.2, so that they
// don't share a plane with them.
void _renderGridDeployQuad(int x, int z, const Color& c) { _renderGridQuad(x, 0.1f, z, c); }

void _renderGridCross(int x, int z, const Color& c) {
    const Corners corners = cornersOf(float(x), 0, float(z));
    addLine(corners[0], corners[2], c);
    addLine(corners[1], corners[3], c);
}

// Runs through the middles of the cell's sides, while the cross runs through its corners, so both
// can be read on one cell.
void _renderGridPlus(int x, int z, const Color& c) {
    const Vector3 middle(float(x) + 0.5f, kAboveGround, float(z) + 0.5f), across(0.5f, 0, 0), along(0, 0, 0.5f);
    addLine(middle - across, middle + across, c);
    addLine(middle + along, middle - along, c);
}

// ---- ramps

struct RampLook {
    // isAlongZ picks the axis. isLowFirst says that the low end is at the smaller coordinate of
    // that axis.
    bool isAlongZ, isLowFirst; // in which direction it rises
    // Its neighbours: below it, above it, and one at each side.
    std::array<std::pair<int, int>, 4> kRampOffsets;
};
// Indexed by ramp type, so the order matters. Type 0 rises towards greater x: its low neighbour is
// at x - 1, its high one at x + 1, and its sides are at y + 1 and y - 1. Type 1 is its mirror
// image, and types 2 and 3 do the same along the other axis.
constexpr std::array<RampLook, 4> kRampParams{{{false, true, {{{-1, 0}, {1, 0}, {0, 1}, {0, -1}}}},
                                               {false, false, {{{1, 0}, {-1, 0}, {0, -1}, {0, 1}}}},
                                               {true, true, {{{0, -1}, {0, 1}, {-1, 0}, {1, 0}}}},
                                               {true, false, {{{0, 1}, {0, -1}, {1, 0}, {-1, 0}}}}}};

// A negative result means that the cell has no ramp, which is why callers test for >= 0 before
// they use it as an index.
int rampOf(const GridNode& cell) { return GridNode::getRampType(cell.flags & GridNode::kGridFlagMask_Ramp); }

// A ramp that leads nowhere, or whose neighbours don't fit beside it.
bool isFaulty(const BattleState& state, int x, int y, int type) {
    struct Neighbour {
        int height, ramp;
        bool isBlocked;
    };
    const int h = state._terHeight(x, y);
    // Clamped to the grid, so at the edge a ramp can get its own cell as a neighbour. At the upper
    // edge that cell isn't one level higher, so the ramp counts as leading nowhere.
    const auto neighbour = [&](std::size_t i) -> Neighbour {
        const auto [dx, dy] = kRampParams[std::size_t(type)].kRampOffsets[i];
        const int nx = std::clamp(x + dx, 0, state._gridSizeX - 1), ny = std::clamp(y + dy, 0, state._gridSizeY - 1);
        const GridNode& cell = state._squadGrid(nx, ny);
        return {state._terHeight(nx, ny), rampOf(cell), (cell.flags & GridNode::kGridFlagMask_BlockedLOSUnwalk) != 0};
    };
    const Neighbour below = neighbour(0), above = neighbour(1);
    const std::array sides{neighbour(2), neighbour(3)};
    const auto continues = [&](const Neighbour& side) { return side.height == h && side.ramp == type; };
    // The low end must be at the ramp's own height or carry on the same ramp, and the high end
    // must be exactly one level up. From height 1 a neighbour of height 2 will do, but not one of
    // 1 or 3.
    const bool leadsNowhere = (below.height != h && below.ramp != type) || above.height - h != 1;
    // A ramp several cells wide is excused if a cell beside it continues it at the same height.
    if (!continues(sides[0]) && !continues(sides[1]) && leadsNowhere) return true;
    // Even a ramp that leads somewhere is faulty if an unblocked ramp of another type lies beside
    // it at the same height.
    return std::ranges::any_of(sides, [&](const Neighbour& side) {
        return side.ramp != type && side.ramp >= 0 && side.height == h && !side.isBlocked;
    });
}

// Dark where it begins, bright where it ends.
void _renderRamp(const BattleState& state, int x, int y, int type) {
    const Color low(0, 0, 0, 0.9f);
    // A faulty ramp keeps its dark end, and its bright end turns from yellow to red.
    const Color high = isFaulty(state, x, y, type) ? Color(0.8f, 0.1f, 0.1f, 1) : Color(1, 1, 0, 0.9f);
    const RampLook& look = kRampParams[std::size_t(type)];
    const Color &first = look.isLowFirst ? low : high, &last = look.isLowFirst ? high : low;
    // Matches the order of cornersOf. Corners 0 and 3 share the smaller z, and corners 0 and 1 the
    // smaller x, so `first` colours the edge with the smaller coordinate. Type 1 has isLowFirst
    // false, so it is bright at x and dark at x + 1.
    const std::array colors =
        look.isAlongZ ? std::array{first, last, last, first} : std::array{first, first, last, last};
    DebugLines::addFilledPoly(cornersOf(float(x), 0, float(y)), colors, DebugLines::kTwoTriangles, true);
}

constexpr int kAround = ZOLBattle::BattleMapDef::kAreaHintExtX; // cells around the map that can have hints

// Takes red, green and blue from 0 to 255, but alpha from 0 to 1.
constexpr Color rgb(float r, float g, float b, float a) { return {r / 255, g / 255, b / 255, a}; }

} // namespace

// ---- the whole map

void BattleVisDebug2D::renderMapGrid(const BattleState& bstate) {
    const Color usual(0.5f, 0.5f, 0.5f, 0.5f), fifth(0.7f, 0.7f, 0.7f, 0.5f);
    const auto width = float(bstate._gridSizeX), depth = float(bstate._gridSizeY);
    // Draws the parallel lines of one direction. `place` turns a line's number and a position
    // along it into a point, so one loop serves both directions.
    const auto lines = [&](int cells, float length, const auto& place) {
        for (int i = -kAround; i <= cells + kAround; i++) {
            // Also holds left of zero, as -5 % 5 is 0. These lines are brighter and reach one cell
            // further out at both ends.
            const bool isFifth = i % 5 == 0;
            const float beyond = float(kAround + (isFifth ? 1 : 0));
            addGroundLine(place(float(i), -beyond), place(float(i), length + beyond), isFifth ? fifth : usual);
        }
    };
    lines(bstate._gridSizeX, depth, [](float x, float z) { return Vector3(x, 0, z); });
    // The parameters are swapped here: the line's number is now z, and the position along it is x.
    lines(bstate._gridSizeY, width, [](float z, float x) { return Vector3(x, 0, z); });
}

void BattleVisDebug2D::_renderSquadGrid(const BattleState& bstate) {
    static constexpr std::array blockerColors{Color(1, 1, 1, 1), Color(0, 0, 1, 1), Color(0, 1, 0, 1),
                                              Color(1, 0, 0, 1)};
    static constexpr std::array kTerrain{rgb(48, 82, 122, 0.6f), rgb(72, 123, 183, 0.6f), rgb(96, 164, 244, 0.6f)};
    static constexpr std::array kZones{Color(1, 1, 1, 0.3f), Color(1, 1, 0, 0.3f), Color(0, 1, 1, 0.3f),
                                       Color(1, 0, 1, 0.3f)};
    // The editor's layers show in edit mode only. In play, the path hints are the one thing drawn
    // here, switched on by a debug layer.
    const auto shows = [this](EditLayers::Bit layer) { return _editMode && (_editVisLayers & layer); };
    const bool playHints = !_editMode && (_debugLayers & DebugLayers::PathHints);
    if (!_editMode && !playHints) return;

    const BattleDefs& defs = DataDefs::battles();
    const Color own = VexoUtil::ToColor(defs.deployColAtk), other = VexoUtil::ToColor(defs.deployColOp);
    // In battles between players the attacker's zone takes the colour of the other side's.
    const Color atkZone = bstate._syncPVP || bstate._asyncPVP ? other : own;
    // Each cell holds a set of areas as bits. Area 2 is tested with 1 << 2, so a cell with the
    // value 6 belongs to areas 1 and 2. A negative area means none is chosen and matches no cell.
    const auto isIn = [](const ZOLBattle::Grid<std::uint8_t>& areas, int x, int z, int area) {
        return area >= 0 && areas.contains(x, z) && (areas(x, z) & (1 << (area & 31)));
    };
    for (int x = 0; x < bstate._squadGrid.sizeX(); x++) {
        for (int z = 0; z < bstate._squadGrid.sizeY(); z++) {
            const int flags = bstate._squadGrid(x, z).flags;
            // Both sides' hints look alike in play, and `continue` skips the editor's layers for
            // the cell.
            if (playHints) {
                if (flags & (GridNode::kGridFlag_PathHintAtk | GridNode::kGridFlag_PathHintOp))
                    _renderGridCross(x, z, {1, 1, 0, 0.2f});
                continue;
            }
            // One is added before the cast, so a type of -1 becomes 0 instead of a huge number.
            // Type 0 then becomes 1 and takes blockerColors[0], white.
            const auto blocker =
                std::size_t(GridNode::getBlockerType(flags & GridNode::kGridFlagMask_BlockedLOSUnwalk) + 1); // 0: none
            if (shows(EditLayers::Path_Block) && blocker > 0 && blocker <= blockerColors.size())
                _renderGridCross(x, z, blockerColors[blocker - 1]);
            if (shows(EditLayers::Path_HintAtk) && (flags & GridNode::kGridFlag_PathHintAtk))
                _renderGridCross(x, z, {1, 1, 0, 0.5f});
            if (shows(EditLayers::Path_HintOp) && (flags & GridNode::kGridFlag_PathHintOp))
                _renderGridPlus(x, z, {1, 0, 1, 0.8f});
            if (shows(EditLayers::Path_DeployAtk) && (flags & GridNode::kGridFlag_DeployAtk)) {
                const bool isChosen = isIn(bstate._deployAtkAreas, x, z, _setupDeployAtkAreaID);
                // The chosen area keeps the side's red and blue but gets full green and full
                // opacity, so it stands out from its zone.
                _renderGridDeployQuad(x, z, isChosen ? Color(own.r, 1, own.b, 1) : atkZone);
            }
            if (shows(EditLayers::Path_DeployOp) && (flags & GridNode::kGridFlag_DeployOp)) {
                const bool isChosen = isIn(bstate._deployOpAreas, x, z, _setupDeployOpAreaID);
                _renderGridDeployQuad(x, z, isChosen ? Color(1, other.g, other.b, 1) : other);
            }
            const int ramp = rampOf(bstate._squadGrid(x, z));
            if (shows(EditLayers::Ramp) && ramp >= 0 && ramp < int(kRampParams.size())) _renderRamp(bstate, x, z, ramp);

            // Heights above the palette share its last colour: height 5 becomes level 3 and takes
            // kTerrain[2]. Level 0 stays unpainted.
            const auto level = std::min<std::size_t>(bstate._terHeight(x, z), kTerrain.size());
            if (shows(EditLayers::Terrain) && level > 0) _renderGridQuad(x, 0, z, kTerrain[level - 1]);
            if (shows(EditLayers::Path_Zone)) {
                const int zone = bstate.getPathZone(x, z);
                // The zone being set up is green. The others take turns with four tints, so zones
                // 1 and 5 are both yellow.
                _renderGridQuad(x, 0, z,
                                zone == _setupZone ? Color(0, 1, 0, 0.8f) : kZones[std::size_t(zone) % kZones.size()]);
            }
        }
    }
    // Drawn once after the loop, because hints also lie on cells outside the squad grid.
    if (shows(EditLayers::AreaHint)) renderAreaHints(bstate);
}

// The hints reach beyond the map, whose surroundings are hatched.
void BattleVisDebug2D::renderAreaHints(const BattleState& bstate) const {
    // Starts at negative cells, so getAreaHint is asked about the surroundings as well.
    const int extX = bstate.getAreaHintExtX(), extY = bstate.getAreaHintExtY();
    for (int z = -extY; z < bstate._gridSizeY + extY; z++) {
        for (int x = -extX; x < bstate._gridSizeX + extX; x++) {
            const int hints = bstate.getAreaHint(x, z);
            if (!hints) continue;
            const bool isChosen = _setupAreaHintID >= 0 && (hints & (1 << (_setupAreaHintID & 31)));
            _renderGridQuad(x, 0, z, isChosen ? Color(0.6f, 1, 0.97f, 1) : Color(1, 0.6f, 0.97f, 0.5f));
        }
    }
    const Color hatch(1, 0.3f, 0.3f, 0.2f);
    const auto width = float(bstate._gridSizeX + kAround), depth = float(bstate._gridSizeY + kAround);
    // Lines run only at and outside the map's edges, which leaves its inside clear. With a margin
    // of 2 and a depth of 50, z takes -2, -1 and 0, then 50, 51 and 52. The corners are crossed
    // both ways.
    for (int i = 0; i <= kAround; i++) {
        for (const int z : {i - kAround, bstate._gridSizeY + i})
            addGroundLine({-kAround, 0, float(z)}, {width, 0, float(z)}, hatch);
        for (const int x : {i - kAround, bstate._gridSizeX + i})
            addGroundLine({float(x), 0, -kAround}, {float(x), 0, depth}, hatch);
    }
}

// ---- patrols

void BattleVisDebug2D::_renderPatrols(const BattleState& bstate) const {
    const auto wave = bstate._curWaveDef;
    if (!_editMode || !(_editVisLayers & EditLayers::Patrol) || !wave) return;
    for (int i = 0; i < int(wave->_patrols.size()); i++) {
        const auto& nodes = wave->_patrols[std::size_t(i)]->_nodes;
        const bool isChosen = i == _selectedPatrolSetID;
        const Color start = isChosen ? Color(1, 1, 0, 1) : Color(0.1f, 0.1f, 0.1f, 0.8f);
        const Color end = isChosen ? Color(0, 1, 0, 1) : start;
        // Shades the chosen patrol from yellow towards green to show its direction. With four
        // nodes the fractions are 0, 0.25, 0.5 and 0.75. For other patrols both ends are equal, so
        // the colour stays even.
        const auto along = [&](std::size_t node) {
            return engine::lerp(start, end, float(node) / float(nodes.size()));
        };
        Vector3 last;
        for (std::size_t n = 0; n < nodes.size(); n++) {
            Vector3 place = VexoUtil::ToVector3(nodes[n]._pos) + Vector3(0, kAboveGround, 0);
            // A node that is being dragged is shown at its shifted place, with the height of the
            // terrain there. `last` takes over that place, so the lines on both sides of the node
            // follow it.
            if (isChosen && int(n) == _selected.movingNodeID) {
                place.x += float(_selected.movingNodeDeltaGridPos.x);
                place.z += float(_selected.movingNodeDeltaGridPos.y);
                place.y = float(bstate.getTerrainHeightWorld(int(place.x), int(place.z))) + kAboveGround;
            }
            const bool isChosenNode = isChosen && int(n) == _selected.patrolNodeID;
            DebugLines::addFilledCircle(place, 0.35f, isChosenNode ? Color(0, 0, 1, 0.8f) : Color(1, 1, 1, 0.8f), 6,
                                        engine::kPi / 4, 1, true);
            // Joins each node to the one before it. No line leads from the last node back to the
            // first.
            if (n > 0) DebugLines::addLine(last, place, along(n - 1), along(n), true);
            last = place;
        }
    }
}

} // namespace ZOL
