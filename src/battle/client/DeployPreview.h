// What isn't in the battle yet and is shown on the field all the same: the squad that a dragged card would place, the
// area that a unit would cover, and, live against a player, squads that wait for the server.
#pragma once

#include "battle/sim/CardDeck.h"
#include "battle/view/VisUnit2D.h"
#include "defs/UnitClass.h"
#include "platform/engine/Maths.h"

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <vector>

namespace ZOLBattle {
class BattleSim;
class BattleState;
} // namespace ZOLBattle

namespace ZOL {

// The unit that a card places first; null for none.
ZOLCore::UnitClassRef spawnedUnit(const ZOLBattle::SlotCard* slotCard);

// Where a squad is to stand, and whose it is.
struct DeployPlace {
    engine::Vector3 point;
    bool isAttacker = true;
    std::optional<engine::Vector3> parent; // of an ability: where its unit stands, from which it is aimed
};

class DeployPreview {
public:
    using UnitRef = ZOLCore::UnitClassRef;

    // ---- the squad under the finger
    void _createPreviewUnit(ZOLBattle::BattleState& state, const ZOLBattle::SlotCard& slotCard,
                            const DeployPlace& place);
    void _updatePreviewUnit(const ZOLBattle::BattleState& state, const DeployPlace& place); // and outlines its area
    void _destroyPreviewUnits(); // stays until its units are there
    bool isEmpty() const { return _previewUnits.empty(); }

    // ---- after a tap: the area for a moment
    void outline(UnitRef unit, const DeployPlace& place) { _previewAOE.push_back({std::move(unit), place}); }

    // ---- squads that wait for the server
    void _addServerPendingVisUnit(ZOLBattle::BattleState& state, int playerIdx, const ZOLBattle::SlotCard& slotCard,
                                  const DeployPlace& place);
    void clearPendingServerVisUnit(int playerIdx, int cardInstanceID,
                                   std::int64_t frame); // in which it is really there
    void updatePendingServerVisUnits(std::int64_t curFrame);

    // ---- each frame
    void _updateDyingPreviewUnits();
    void _updatePreviewAOE(float battleTime); // seconds at the battle's speed
    void clear();

private:
    struct PreviewUnit {
        UnitRef unitClass;
        engine::Vector3 offset; // from the squad's place
        std::unique_ptr<VisUnit2D> vis;
    };
    using Squad = std::vector<PreviewUnit>;
    struct PreviewAOE {
        UnitRef _unitClass;
        DeployPlace place;
        float _previewTime = 0.5f;
    };
    struct PendingServerVisUnit {
        Squad previewUnits;
        engine::Vector3 previewCirclePos;
        float radius = 0;                     // of a circle; 0: none
        std::int64_t removeFrame = INT64_MAX; // unknown until the server has confirmed it
    };

    static Squad _createPreviewUnits(ZOLBattle::BattleState& state, const ZOLBattle::SlotCard& slotCard,
                                     const DeployPlace& place, bool createAbilityModels, const engine::Color& tint);
    static void _updatePreviewUnitList(const ZOLBattle::BattleState& state, const Squad& squad,
                                       const DeployPlace& place);
    static void renderAOE(const ZOLCore::UnitClass& unit, const DeployPlace& place);

    Squad _previewUnits, _dyingPreviewUnits;
    float _destroyTimer = 0; // seconds
    std::vector<PreviewAOE> _previewAOE;
    std::multimap<std::pair<int, int>, PendingServerVisUnit> _pendingServerVisUnits; // by player and card instance
};

} // namespace ZOL
