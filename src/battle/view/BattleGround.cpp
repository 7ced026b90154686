// What lies on the ground of a battle: the sides' zones, shadows below units, and the models of the map.
#include "battle/sim/BattleDef.h"
#include "battle/sim/BattleState.h"
#include "battle/sim/BattleUnit.h"
#include "battle/view/BattleVisDebug2D.h"
#include "core/Convert.h"
#include "defs/BattleDefs.h"
#include "defs/BattleEnv.h"
#include "platform/engine/Clock.h"
#include "render/fx/DecalManager.h"

#include <algorithm>

namespace ZOL {

using namespace engine;
using ZOLBattle::BattleState, ZOLBattle::GridNode;

// ---- deploy zones

// Whoever places a card sees the other side's cells, where it may not deploy.
void BattleVisDebug2D::showDeployZone(bool show, bool isAttacker) {
    (isAttacker ? _showDeployZoneOp : _showDeployZoneAtk) = show;
    _setDeployZoneVisibility(isAttacker);
}

void BattleVisDebug2D::setEditMode(bool edit) {
    _editMode = edit;
    resetBlockTerrainModels();
    _setDeployZoneVisibility(true);
    _setDeployZoneVisibility(false);
}

// For a request of that side, which concerns the other side's zone. A zone that goes stays until it has faded.
void BattleVisDebug2D::_setDeployZoneVisibility(bool isAttacker) {
    Zone& zone = isAttacker ? _opZone : _atkZone;
    if (!zone.mesh) return;
    const bool isWanted =
        isAttacker ? _showDeployZoneOp : _showDeployZoneAtk || (_debugLayers & DebugLayers::AtkDeploy);
    zone.alphaTgt = isWanted && !_editMode ? 1 : 0;
    zone.mesh->setVisible(zone.alphaTgt > 0 || zone.alpha > 0);
}

void BattleVisDebug2D::_refreshDeployZone(Zone& zone, const BattleState& bstate, bool isAttacker) {
    constexpr float kFadeSpeed = 10;
    const std::int64_t frame = isAttacker ? bstate._deployZoneAtkDirtyFrame : bstate._deployZoneOpDirtyFrame;
    if (frame != zone.lastFrame) {
        if (zone.mesh && (zone.mesh->gridX() != bstate._gridSizeX || zone.mesh->gridY() != bstate._gridSizeY))
            zone.mesh = nullptr;
        if (!zone.mesh) {
            const std::string name = isAttacker ? "dzonea" : "dzoneo";
            zone.mesh =
                std::make_unique<DeployZoneMesh>(bstate._gridSizeX, bstate._gridSizeY, name, name + "m",
                                                 "BattleArmy/Materials/DeployZoneMat", isAttacker == _playsAttacker);
            zone.alpha = 0;
            zone.mesh->setAlpha(0);
        }
        zone.mesh->_updateDeployZone(bstate._squadGrid, bstate._terHeight, bstate._visTerrainHeightDist, isAttacker);
        zone.lastFrame = frame;
        _setDeployZoneVisibility(isAttacker);
        _setDeployZoneVisibility(!isAttacker);
    }
    if (zone.alpha == zone.alphaTgt || !zone.mesh) return;
    const float step = Clock::frameTime() * kFadeSpeed;
    zone.alpha += std::clamp(zone.alphaTgt - zone.alpha, -step, step);
    zone.mesh->setAlpha(zone.alpha);
    if (zone.alpha == 0) zone.mesh->setVisible(false);
}

// ---- whose is it?

// A ring below everybody who moves. Buildings are large enough to show their side's colour. Of a hidden trap it is all
// that its owner sees.
void BattleVisDebug2D::_addTeamMark(const ZOLBattle::BattleUnit& u) const {
    using ZOLBattle::BattleUnit;
    const bool isOurs = BattleUnit::isAttacker(u._flags) == _playsAttacker;
    if (u._killedFrame != 0 || BattleUnit::isNeutral(u._flags) ||
        u.checkAnyFlag(BattleUnit::Flag_PendingDeploy | BattleUnit::Flag_Defeated) ||
        (u.checkFlags(BattleUnit::Flag_Hidden) && !isOurs))
        return;
    addTeamMark(*u._unitClass, {float(u.getPos().x), float(u._baseHeight), float(u.getPos().z)}, isOurs);
}

void BattleVisDebug2D::addTeamMark(const UnitClass& c, const Vector3& ground, bool isBlue) {
    constexpr Color32 kBlue{70, 190, 255, 200}, kRed{255, 70, 50, 200};
    constexpr float kAboveGround = 0.03f, kAround = 3.4f;
    static const std::string kMark = "BattleArmy/Materials/TeamMark";
    if (c.footprintW > 0) return;
    const float size = float(c.radius) * kAround;
    DecalManager::instance()->getMesh(kMark).addFlatDecal(ground + Vector3(0, kAboveGround, 0), {size, 0, size},
                                                          isBlue ? kBlue : kRed);
}

// ---- shadows

// On level ground one flat picture, elsewhere a piece for each cell that it touches.
void BattleVisDebug2D::_addDropShadow(const BattleState& bstate, const Vector3& pos, float radius) {
    constexpr float kAboveGround = 0.02f;
    DecalMesh& shadows = DecalManager::instance()->getDropShadowMesh();
    const int gx = int(pos.x), gz = int(pos.z);
    const auto isLevel = [&] {
        for (int x = gx - 1; x <= gx + 1; x++)
            for (int z = gz - 1; z <= gz + 1; z++)
                if (bstate.getTerrainRampType(x, z) >= 0 ||
                    bstate.getTerrainHeightWorld(x, z) != bstate.getTerrainHeightWorld(gx, gz))
                    return false;
        return true;
    };
    if (isLevel()) {
        shadows.addFlatDecal(pos + Vector3(0, kAboveGround, 0), {2 * radius, 0, 2 * radius});
        return;
    }
    const float left = pos.x - radius, near = pos.z - radius;
    for (int z = gz + 1; z >= gz - 1; z--) {
        for (int x = gx + 1; x >= gx - 1; x--) {
            const float x0 = std::max(left, float(x)), x1 = std::min(pos.x + radius, float(x + 1));
            const float z0 = std::max(near, float(z)), z1 = std::min(pos.z + radius, float(z + 1));
            if (x1 <= x0 || z1 <= z0) continue;
            const auto corner = [&](float cx, float cz) {
                const auto height = float(bstate.getTerrainHeightWorldInterp(Fix64(cx), Fix64(cz), x, z));
                return Vector3(cx, height + kAboveGround, cz);
            };
            const auto uv = [&](float cx, float cz) { return Vector2(cx - left, cz - near) / (2 * radius); };
            constexpr Color32 kWhite{255, 255, 255};
            shadows.addQuad({corner(x0, z0), corner(x0, z1), corner(x1, z0), corner(x1, z1)},
                            {uv(x0, z0), uv(x0, z1), uv(x1, z0), uv(x1, z1)}, {kWhite, kWhite, kWhite, kWhite});
        }
    }
}

// ---- models of the map

void BattleVisDebug2D::_destroyModelList(Models& models) {
    for (const auto& model : models) model->destroy();
    models.clear();
}

void BattleVisDebug2D::resetBlockTerrainModels() {
    _destroyModelList(_blockers);
    _destroyModelList(_dbgTerrain);
}

// Environments may bring their own.
void BattleVisDebug2D::rebuildMapModels(BattleState& bstate) {
    const auto env = DataDefs::data()->battleDefs->battleEnvsMap[bstate.getVisualMapEnvID()];
    createDebugBlockers({bstate._squadGrid, bstate._terHeight, bstate._visTerHeightScale}, bstate._visRandom,
                        !env || !env->noBlockModels, !env || !env->noTerrainModels, _blockers, _dbgTerrain);
}

// One of the models for a type; the last row also serves higher types.
static const ASArray* rowOf(const ArrayRef& table, int type) {
    return table && table->length() ? table->get(std::min(type, table->length() - 1)).array() : nullptr;
}

static void addModel(BattleVisDebug2D::Models& models, std::string_view name, const Vector3& place, float height,
                     const Quaternion* rotation = nullptr) {
    std::unique_ptr<Model> model = loadVisModel(std::string(name));
    if (!model) return;
    model->setLocalPosition(place);
    model->setScale({1, height, 1});
    if (rotation) model->setRotation(*rotation);
    model->getModel()->isStatic = true;
    models.push_back(std::move(model));
}

void BattleVisDebug2D::createDebugBlockers(const MapLayers& map, ZOLBattle::BattleRandom& visRand,
                                           bool createBlockModels, bool createTerrainModels, Models& blockers,
                                           Models& dbgTerrain) {
    constexpr float kJitter = 0.2f;
    constexpr std::array kRampDirections{Vector3(-1, 0, 0), Vector3(1, 0, 0), Vector3(0, 0, -1), Vector3(0, 0, 1)};
    const BattleDefs& defs = DataDefs::battles();
    const auto eachCell = [&map](const auto& visit) {
        for (int z = 0; z < map.squadGrid.sizeY(); z++)
            for (int x = 0; x < map.squadGrid.sizeX(); x++) visit(x, z, map.squadGrid(x, z).flags, map.terHeight(x, z));
    };

    _destroyModelList(blockers);
    if (createBlockModels) {
        eachCell([&](int x, int z, int flags, int level) {
            const int blocked = flags & GridNode::kGridFlagMask_BlockedLOSUnwalk;
            if (!blocked || (flags & GridNode::kGridFlagMask_UnitID)) return;
            const float offsetX = (visRand.nextFloat() - 0.5f) * kJitter;
            const float offsetZ = (visRand.nextFloat() - 0.5f) * kJitter;
            const int type = GridNode::getBlockerType(blocked);
            const ASArray *names = rowOf(defs.testBlockModel, type), *turns = rowOf(defs.testBlockRandRot, type);
            if (!names || !names->length()) return;
            const int choice = visRand.nextInt(names->length());
            const Quaternion turn = Quaternion::euler(0, visRand.nextFloat() * 360, 0);
            const Vector3 place{float(x) + 0.5f + offsetX, float(level) * map.terHeightScale,
                                float(z) + 0.5f + offsetZ};
            const bool isTurned = turns && choice < turns->length() && Convert::toBool(turns->get(choice));
            addModel(blockers, names->get(choice).text(), place, defs.dbgBlockHeightScale, isTurned ? &turn : nullptr);
        });
    }

    _destroyModelList(dbgTerrain);
    if (!createTerrainModels) return;
    eachCell([&](int x, int z, int flags, int level) {
        const Vector3 place{float(x) + 0.5f, 0, float(z) + 0.5f};
        const ASArray* names = level ? rowOf(defs.testTerrainModel, level - 1) : nullptr;
        if (names && names->length())
            addModel(dbgTerrain, names->get(visRand.nextInt(names->length())).text(), place, map.terHeightScale);
        const int ramp = GridNode::getRampType(flags & GridNode::kGridFlagMask_Ramp);
        if (ramp < 0 || ramp > GridNode::kMaxRampDir) return;
        const Vector3 onTop{place.x, float(level) * map.terHeightScale, place.z};
        const Quaternion turn = Quaternion::look(kRampDirections[std::size_t(ramp)]);
        addModel(dbgTerrain, defs.dbgTerrainRampModel, onTop, defs.dbgTerrainRampHeightScale, &turn);
    });
}

} // namespace ZOL
