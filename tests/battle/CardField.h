// A field for one card of the game data at a time.
#pragma once

#include "battle/sim/BattleUnitFactory.h"
#include "tests/battle/Field.h"
#include "tests/battle/GameBattle.h"

namespace ZOLBattle {

// An empty field whose halls stand too far away to take part.
class CardField {
public:
    explicit CardField(DataSetRef gameData) : data(std::move(gameData)) {
        BattleDef def;
        def.decodeJSON(R"({"rseed":1,"waves":[{"gX":18,"gY":60,"map":{"x":18,"y":60},"squads":[
            {"sid":1,"f":1,"posX":9,"posY":3,"utypeCnts":[{"i":{"t":"hq"},"c":1}]},
            {"sid":2,"f":2,"posX":9,"posY":56,"utypeCnts":[{"i":{"t":"hq"},"c":1}]}]}]})");
        BattleRunParams params = gamebattle::params(*data, "", 7, BotType::None);
        params._recordStats = true;
        gamebattle::start(sim, def, nullptr, params);
    }

    BattleState& state() { return sim.getCurState(); }
    std::vector<BattleUnit*> play(const char* card, int x = 9, int y = 28) {
        return play(UnitClassIdentifier(card), x, y);
    }
    std::vector<BattleUnit*> play(const UnitClassIdentifier& card, int x = 9, int y = 28) {
        const std::size_t before = units().size();
        const auto def = data->unitDefs->getCardDef(card, *data);
        state().placeCard(-1, def, -1, 0, true, {Fix64(x) + Fix64::Half, Fix64(y) + Fix64::Half}, Fix64::Zero, false);
        std::vector<BattleUnit*> placed;
        for (std::size_t i = before; i < units().size(); ++i) placed.push_back(units()[i].get());
        return placed;
    }
    BattleUnit& add(const char* type, std::uint32_t side, int x, int y, int evolution = 0) {
        const auto uc = data->unitDefs->getUnitDef(UnitClassIdentifier(type, evolution), *data);
        return state()._unitFactory->spawnUnit(state(), uc, -1, -1, 0, -1, side, x, y, false, {}, true, {}, false, {});
    }
    void addWallAcross(int y) {
        for (int x = 0; x < 18; ++x) walls.push_back(&add("wall", BattleUnit::Flag_Opponent, x, y));
    }
    bool areWallsWhole() const {
        return std::ranges::all_of(walls, [](const BattleUnit* wall) { return wall->_health == wall->_curMaxHealth; });
    }
    BattleUnit& addFoe(int x, int y, std::uint32_t category = UnitClass::kCatFlag_Ground) {
        auto foe = category == UnitClass::kCatFlag_Structure ? building(1, 1) : soldier("roamer");
        foe->fpHealth = Fix64(100000);
        foe->catFlags = category;
        return state()._unitFactory->spawnUnit(state(), foe, -1, -1, 0, -1, BattleUnit::Flag_Opponent, x, y, false, {},
                                               true, {}, false, {});
    }
    const std::vector<std::unique_ptr<BattleUnit>>& units() { return state()._unitFactory->getUnits(); }
    // Of each unit so far, by the statistics.
    std::vector<Fix64> damages() {
        std::vector<Fix64> all;
        for (const auto& [id, record] : *state()._stats.getCachedStat(BattleStats::StatType::UnitStats))
            all.push_back(record.object()->get("dg").as<Fix64>());
        return all;
    }
    void run(Fix64 seconds) {
        for (auto frames = static_cast<int>(seconds * BattleDefs::kRFrameTime); frames > 0; --frames) sim.updateSim(1);
    }

    DataSetRef data;
    BattleSim sim{data};
    std::vector<const BattleUnit*> walls;
};

} // namespace ZOLBattle
