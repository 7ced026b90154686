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
    void begin(ZOLBattle::BattleState& state, const ZOLBattle::SlotCard& slotCard, const DeployPlace& place);
    void move(const ZOLBattle::BattleState& state, const DeployPlace& place); // and outlines its area
    void end();                                                               // stays until its units are there
    bool isEmpty() const { return _squad.empty(); }

    // ---- after a tap: the area for a moment
    void outline(UnitRef unit, const DeployPlace& place) { _outlines.push_back({std::move(unit), place}); }

    // ---- squads that wait for the server
    void addPending(ZOLBattle::BattleState& state, int playerIdx, const ZOLBattle::SlotCard& slotCard,
                    const DeployPlace& place);
    void confirmPending(int playerIdx, int cardInstanceID, std::int64_t frame); // in which it is really there
    void updatePending(std::int64_t curFrame);

    void update(float battleTime); // each frame; seconds at the battle's speed
    void clear();

private:
    struct Figure {
        UnitRef unit;
        engine::Vector3 offset; // from the squad's place
        std::unique_ptr<VisUnit2D> vis;
    };
    using Squad = std::vector<Figure>;
    struct Outline {
        UnitRef unit;
        DeployPlace place;
        float timeLeft = 0.5f;
    };
    struct Pending {
        Squad squad;
        engine::Vector3 point;
        float radius = 0;                   // of a circle; 0: none
        std::int64_t lastFrame = INT64_MAX; // unknown until the server has confirmed it
    };

    static Squad makeSquad(ZOLBattle::BattleState& state, const ZOLBattle::SlotCard& slotCard, const DeployPlace& place,
                           bool withAbilities, const engine::Color& tint);
    static void moveSquad(const ZOLBattle::BattleState& state, const Squad& squad, const DeployPlace& place);
    static void drawArea(const ZOLCore::UnitClass& unit, const DeployPlace& place);

    Squad _squad, _leaving;
    float _leavingTime = 0; // seconds
    std::vector<Outline> _outlines;
    std::multimap<std::pair<int, int>, Pending> _pending; // by player and card instance
};

} // namespace ZOL
