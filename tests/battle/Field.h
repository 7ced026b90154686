// A flat battlefield without a driver, and unit classes made by hand: what tests of units need.
#pragma once

#include "battle/sim/BattleItemFactory.h"
#include "battle/sim/BattleState.h"
#include "battle/sim/BattleUnitFactory.h"
#include "battle/sim/UnitHash.h"
#include "battle/units/ProjectileFactory.h"
#include "core/ByteArray.h"
#include "defs/BattleItemDefs.h"
#include "defs/UnitDefs.h"

namespace ZOLBattle {

// The least that a BattleState needs here: empty unit definitions and a single item. Asking for an
// item other than "scrap" finds no definition.
inline DataSetRef plainData() {
    auto data = std::make_shared<DataSet>();
    data->unitDefs = std::make_shared<UnitDefs>();
    data->unitDefs->unitCommon = std::make_unique<UnitCommon>();
    data->itemDefs = std::make_shared<BattleItemDefs>();
    auto scrap = std::make_shared<BattleItemDef>();
    scrap->_id = "scrap";
    scrap->_type = BattleItemDef::IType::Scrap;
    scrap->_lifeTime = Fix64(10);
    // The key has to match the scrapDropTypeID that soldier() sets.
    data->itemDefs->itemDefsMap.put("scrap", scrap);
    return data;
}

// Someone who walks, with a health of 100.
inline std::shared_ptr<UnitClass> soldier(const char* type = "soldier") {
    auto uc = std::make_shared<UnitClass>();
    uc->id = UnitClassIdentifier(type);
    uc->fpHealth = Fix64(100);
    uc->radius = Fix64::Half;
    uc->armor = uc->critMult = uc->debuffMultMod = uc->debuffTimeMod = Fix64::One;
    uc->catFlags = UnitClass::kCatFlag_Ground;
    uc->dynamicUnit = true;
    // One attack has to exist, since fighter() writes to attacks[0].
    uc->attacks.resize(1);
    uc->scrapDropTypeID = "scrap";
    return uc;
}

// A soldier with other traits, so health, attack and scrap stay those of soldier(). The radius
// comes from the width alone: 3 by 1 gives 1.5.
inline std::shared_ptr<UnitClass> building(std::int32_t width, std::int32_t depth) {
    auto uc = soldier("building");
    uc->catFlags = UnitClass::kCatFlag_Structure;
    uc->gridBlockable = true;
    uc->dynamicUnit = false;
    uc->footprintW = width;
    uc->footprintH = depth;
    uc->radius = Fix64(width) * Fix64::Half;
    return uc;
}

class Field {
public:
    static constexpr std::uint32_t kAttacker = BattleUnit::Flag_Attacker;
    static constexpr std::uint32_t kOpponent = BattleUnit::Flag_Opponent;
    static constexpr std::uint32_t kNeutral = BattleUnit::Flag_Neutral;

    explicit Field(std::int32_t sizeX = 20, std::int32_t sizeY = 30) : state(plainData()) {
        state._gridSizeX = sizeX;
        state._gridSizeY = sizeY;
        state._fpGridSizeX = Fix64(sizeX);
        state._fpGridSizeY = Fix64(sizeY);
        state._squadGrid.reset(sizeX, sizeY);
        // Cells of these layers are looked up by the same x and y as the squad grid, so they need
        // its size.
        for (auto* layer : {&state._pathZones, &state._terHeight, &state._deployAtkAreas, &state._deployOpAreas})
            layer->reset(sizeX, sizeY);
        // Height level i lies i units high, so levels run from 0 to 3 and a test can read a level
        // as a height.
        for (std::size_t i = 0; i < 4; ++i) state._terrainHeightDist[i] = Fix64(i);
        state._elevationBonusAtkMult = Fix64(2);
        state._maxAttackHeight = 1;
        state._curFrame = 0;
        // A fixed seed, so that each run of a test draws the same numbers.
        state._random.init(7);
        factory.init(state);
        state._itemFactory->init(state);
    }

    BattleUnit& add(const std::shared_ptr<const UnitClass>& uc, std::uint32_t side, std::int32_t x, std::int32_t z,
                    const char* name = nullptr) {
        // A string_view must not be built from a null pointer, hence the empty one when no name is
        // given.
        return factory.spawnUnit(state, uc, -1, -1, 0, -1, side, x, z, false, name ? name : std::string_view(), true,
                                 {}, false, {});
    }
    // Damage without an attacking unit, dealt in the opponent's name whichever side the unit is
    // on.
    void hit(BattleUnit& u, Fix64 dmg) { u.doDamage(state, nullptr, 0, kOpponent, dmg, false, nullptr, false); }
    // The counter moves last, so events, units and projectiles of one round see the same
    // _curFrame. Items are not advanced here: a test that needs them to age calls their doFrame()
    // itself.
    void frames(int count) {
        for (; count > 0; --count) {
            state._events.advanceNextUnitEvents();
            factory.doFrame(state);
            state._projFactory->doFrame(state);
            factory.postFrame(state);
            state._curFrame++;
        }
    }

    BattleState state;
    // Declared after state, because it is bound to a factory that state must already hold.
    BattleUnitFactory& factory = *state._unitFactory;
};

// Rewound to 0 after writing, so a caller can read the record back from its start or compare it
// with another.
template<class Record>
ByteArray streamOf(const Record& record) {
    ByteArray bytes;
    Record::WriteVerifyBytes(bytes, nullptr, &record, true);
    bytes.setPosition(0);
    return bytes;
}

} // namespace ZOLBattle
