/*
 * Keeps a battlefield as byte layers of one row-major shape, reads and writes their stored form
 * and carries out the editor's changes. A cell's flags are split over two layers, so an operation
 * on flags has to treat both. The area hints may have a margin around the grid and therefore their
 * own width. Since the layers don't know their width, each change of size must move the cells
 * while the old width is still known.
 */
#include "battle/units/BattleMapDef.h"

#include "battle/units/GridNode.h"
#include "core/BitFlags.h"
#include "core/Convert.h"
#include "core/Errors.h"
#include "core/Pack.h"

#include <algorithm>

namespace ZOLBattle {

// Painting or clearing any flag of this group clears the whole group, which keeps a cell from
// being blocker and ramp at once.
static constexpr std::int32_t kBlockerOrRamp = GridNode::kGridFlagMask_BlockedLOSUnwalk | GridNode::kGridFlagMask_Ramp;

// The two bytes of a cell's stored flags.
static std::uint8_t lowByte(std::int32_t flag) {
    // The cast drops everything above the byte. Flags below the shift aren't stored at all.
    return static_cast<std::uint8_t>(flag >> GridNode::kSaveFlagBitShift);
}
static std::uint8_t highByte(std::int32_t flag) {
    return static_cast<std::uint8_t>(flag >> (GridNode::kSaveFlagBitShift + BattleMapDef::kGridFlags2Shift));
}

// Copies what fits of a layer of `width` into a new, empty one, at the given column and row.
static BattleMapDef::Layer placed(const BattleMapDef::Layer& layer, std::int32_t width, std::int32_t newW,
                                  std::int32_t newH, std::int32_t atX = 0, std::int32_t atY = 0) {
    // Cells that nothing is copied to stay 0.
    BattleMapDef::Layer result(static_cast<std::size_t>(newW) * static_cast<std::size_t>(newH));
    // The height comes from the layer's size: 12 cells of width 4 are 3 rows. Placed into 6 x 2,
    // the first 2 rows keep their 4 cells and get two zeros behind them. A width of 0 copies
    // nothing.
    const std::int32_t height = width > 0 ? static_cast<std::int32_t>(layer.size()) / width : 0;
    for (std::int32_t y = 0; y < std::min(height, newH - atY); ++y)
        std::copy_n(layer.begin() + y * width, std::min(width, newW - atX), result.begin() + (y + atY) * newW + atX);
    return result;
}

void BattleMapDef::checkGridSize(std::int32_t w, std::int32_t h) {
    // The sides are checked before the product, which therefore can't overflow. 256 x 128 is just
    // allowed with 32,768 cells, 256 x 129 is not.
    if (w < 1 || h < 1 || w > kMaxSide || h > kMaxSide || w * h > kMaxCells)
        throw RangeError("a battlefield of " + std::to_string(w) + " x " + std::to_string(h));
}

Fix64 BattleMapDef::checkCoordinate(Fix64 value) {
    // Both ends are allowed: -256 and 256 pass.
    if (Fix64::Abs(value) > Fix64(kMaxSide)) throw RangeError("a place at " + value.ToString() + " cells");
    return value;
}

// ---- the stored form: each layer is a zlib stream in Base64

static BattleMapDef::Layer decodeLayer(const ASObject& o, const char* key, std::size_t cells) {
    const Value* stored = o.find(key);
    // A layer that isn't stored is all zeros, not an error.
    if (!stored) return BattleMapDef::Layer(cells);
    static constexpr std::size_t kMaxLayer = std::size_t{1} << 20; // the largest with its margins has 590,000 cells
    const BattleMapDef::Layer layer = Util::inflate(Util::Base64decodeToBytes(stored->text()), true, kMaxLayer);
    // A shorter layer would leave cells of the grid without a byte, and later accesses by index
    // would run past its end.
    if (layer.size() < cells)
        throw FormatError("map layer \"" + std::string(key) + "\" has " + std::to_string(layer.size()) + " of " +
                          std::to_string(cells) + " cells");
    return layer;
}

// Older maps have one bit per cell for each of three flags.
static BattleMapDef::Layer decodeFlags(const ASObject& o, std::size_t cells) {
    // The byte form wins where it is stored, and the old bit lists are then not looked at.
    if (o.hasOwnProperty("gflags")) return decodeLayer(o, "gflags", cells);
    BattleMapDef::Layer flags(cells);
    const auto add = [&](const char* key, std::int32_t flag) {
        const ASArray* words = o.get(key).array();
        if (!words) return;
        const BitFlags bits(*words);
        for (std::size_t i = 0; i < cells; ++i) {
            // The flags are added with OR, so one cell can get all three. A missing list leaves
            // its flag unset everywhere.
            if (bits.getBit(static_cast<std::int32_t>(i))) flags[i] |= lowByte(flag);
        }
    };
    add("unwalk", GridNode::kGridFlag_Unwalkable);
    add("pathhint", GridNode::kGridFlag_PathHintAtk);
    add("pathhintop", GridNode::kGridFlag_PathHintOp);
    return flags;
}

// Also reads the margins. With every value at most 256, the hint layer is at most 768 x 768 =
// 589,824 cells, which stays below the limit in decodeLayer.
static std::int32_t readSize(const ASObject& o, const char* key) {
    const std::int32_t size = Convert::toInt32(o.get(key));
    if (size < 0 || size > BattleMapDef::kMaxSide)
        throw RangeError("map size \"" + std::string(key) + "\" " + std::to_string(size));
    return size;
}

void BattleMapDef::decodeObj(const ASObject& o) {
    // The sizes must be read before the layers, because cells() is reckoned from them. An
    // exception further down leaves the fields read so far already replaced.
    _mapW = readSize(o, "x");
    _mapH = readSize(o, "y");
    _gridFlags = decodeFlags(o, cells());
    _gridFlags2 = decodeLayer(o, "gflags2", cells());
    _pathZones = decodeLayer(o, "pzone", cells());
    _terHeight = decodeLayer(o, "theight", cells());
    _deployAreasAtk = decodeLayer(o, "dpyatk", cells());
    _deployAreasOp = decodeLayer(o, "dpyop", cells());
    _areaHintExtX = readSize(o, "ahintExtX");
    _areaHintExtY = readSize(o, "ahintExtY");
    // Needs both margins first: a 40 x 30 grid with margins of 8 has 56 x 46 = 2576 hint cells.
    _areaHints = decodeLayer(o, "ahint", static_cast<std::size_t>(hintsW()) * static_cast<std::size_t>(hintsH()));
    _mapEnvID = o.get("mapEnvID").as<Text>();
}

// Writes flags in the byte form only, so an older map changes its form once it is stored again.
ObjectRef BattleMapDef::encodeObj() const {
    const auto encode = [](const Layer& layer) { return Util::Base64encodeToString(layer, true, true); };
    const ObjectRef o = ASObject::make({{"x", _mapW},
                                        {"y", _mapH},
                                        {"gflags", encode(_gridFlags)},
                                        {"gflags2", encode(_gridFlags2)},
                                        {"pzone", encode(_pathZones)},
                                        {"theight", encode(_terHeight)},
                                        {"dpyatk", encode(_deployAreasAtk)},
                                        {"dpyop", encode(_deployAreasOp)},
                                        {"ahintExtX", _areaHintExtX},
                                        {"ahintExtY", _areaHintExtY},
                                        {"ahint", encode(_areaHints)}});
    if (!_mapEnvID.isNull()) o->put("mapEnvID", _mapEnvID);
    return o;
}

// ---- the editor's operations

void BattleMapDef::setGridSize(std::int32_t w, std::int32_t h) {
    for (Layer* layer : {&_gridFlags, &_gridFlags2, &_pathZones, &_terHeight, &_deployAreasAtk, &_deployAreasOp})
        *layer = placed(*layer, _mapW, w, h);
    // Taken before `_mapW` changes, since hintsW() reads it. The margins stay as they are, so each
    // hint that still fits keeps its coordinates.
    const std::int32_t oldHintsW = hintsW();
    _mapW = w;
    _mapH = h;
    _areaHints = placed(_areaHints, oldHintsW, hintsW(), hintsH());
}

void BattleMapDef::setGridFlag(std::int32_t idx, std::int32_t flag) {
    // Clears the old blocker or ramp from both bytes before the new flag is added. A bad index
    // throws from at(), a negative one too, as it becomes a huge unsigned number.
    if (flag & kBlockerOrRamp) clearGridFlag(idx, flag);
    _gridFlags.at(static_cast<std::size_t>(idx)) |= lowByte(flag);
    _gridFlags2.at(static_cast<std::size_t>(idx)) |= highByte(flag);
}

void BattleMapDef::clearGridFlag(std::int32_t idx, std::int32_t flag) {
    // One flag of the group widens the mask to the whole group, and then just the group is
    // cleared, whatever else `flag` holds.
    const std::int32_t kept = ~(flag & kBlockerOrRamp ? kBlockerOrRamp : flag);
    _gridFlags.at(static_cast<std::size_t>(idx)) &= lowByte(kept);
    _gridFlags2.at(static_cast<std::size_t>(idx)) &= highByte(kept);
}

void BattleMapDef::clearPathZone(std::int32_t zone) {
    for (std::uint8_t& cell : _pathZones) {
        if (cell == zone) cell = 0;
    }
}

std::int32_t BattleMapDef::calcCurMaxZone() const {
    return _pathZones.empty() ? 0 : *std::ranges::max_element(_pathZones);
}

std::vector<std::int32_t> BattleMapDef::calcZoneList() const {
    std::vector<std::int32_t> zones;
    for (const std::uint8_t zone : _pathZones) {
        // Zone 0 is listed like the others: cells 0 3 3 1 0 give 0, 3, 1.
        if (std::ranges::find(zones, zone) == zones.end()) zones.push_back(zone);
    }
    return zones;
}

void BattleMapDef::reorderPathZones(const std::map<std::int32_t, std::int32_t>& reorderMap) {
    for (std::uint8_t& cell : _pathZones) {
        // Each cell is looked up once by its old number, so two zones can swap: 1 to 2 and 2 to 1
        // don't run together.
        const auto zone = reorderMap.find(cell);
        cell = zone == reorderMap.end() ? std::uint8_t{0} : static_cast<std::uint8_t>(zone->second);
    }
}

void BattleMapDef::rotate180() {
    for (Layer* layer :
         {&_gridFlags, &_gridFlags2, &_pathZones, &_terHeight, &_deployAreasAtk, &_deployAreasOp, &_areaHints})
        std::ranges::reverse(*layer);
    // Moving a cell doesn't turn its ramp, so 1 and 2 change places, and 3 and 4. Flags of 0x0A
    // hold ramp 2 and become 0x09.
    static constexpr std::uint8_t kTurnedRamps[] = {0, 2, 1, 4, 3, 5, 6, 7};
    static constexpr std::uint8_t kRamp = 7; // the lowest bits of the second flag byte
    for (std::uint8_t& flags : _gridFlags2)
        flags = static_cast<std::uint8_t>((flags & ~kRamp) | kTurnedRamps[flags & kRamp]);
}

void BattleMapDef::_extendAreaHints() {
    // With a margin already there, the old width below would be wrong and the hints would move a
    // second time.
    if (_areaHintExtX != 0) return;
    _areaHints =
        placed(_areaHints, _mapW, _mapW + 2 * kAreaHintExtX, _mapH + 2 * kAreaHintExtY, kAreaHintExtX, kAreaHintExtY);
    _areaHintExtX = kAreaHintExtX;
    _areaHintExtY = kAreaHintExtY;
}

bool BattleMapDef::_updateAreaHint(bool set, std::int32_t x, std::int32_t y, std::int32_t areaHintID) {
    if (areaHintID < 0) return false;
    const auto within = [&](std::int32_t extX, std::int32_t extY) {
        return x >= -extX && y >= -extY && x < _mapW + extX && y < _mapH + extY;
    };
    // The margin is added only when the cell lies in it, so a place too far out is refused below
    // without growing the layer.
    if (_areaHintExtX == 0 && _areaHintExtY == 0 && !within(0, 0) && within(kAreaHintExtX, kAreaHintExtY))
        _extendAreaHints();
    if (!within(_areaHintExtX, _areaHintExtY)) return false;
    // Cell (-1, 0) of a map 40 wide with margins of 8 is at 7 + 8 * 56 = 455.
    std::uint8_t& cell = _areaHints.at(static_cast<std::size_t>(x + _areaHintExtX + (y + _areaHintExtY) * hintsW()));
    const auto bit = static_cast<std::uint8_t>(1 << (areaHintID & 31));
    cell = static_cast<std::uint8_t>(set ? cell | bit : cell & ~bit);
    return true;
}

} // namespace ZOLBattle
