// What screens say about cards, held against what the cards then do on the field: with the game's own data, so that a
// new card is held to its words too.
#include "cards/gear/GadgetEquipDocument.h"
#include "core/NumberText.h"
#include "player/BattleCards.h"
#include "player/UserManager.h"
#include "tests/battle/CardField.h"
#include "tests/client/ManagersFixture.h"
#include "ui/CardStatRows.h"
#include "ui/LocaleManager.h"

using namespace ZOL;
using namespace ZOLBattle;

namespace {

using Id = ZOLCore::UnitClassIdentifier;

double numberOf(const CardStatManager::CardStat& stat) { return static_cast<double>(stat.rawVal.as<Fix64>()); }

class CardPromises : public WithManagers {
protected:
    CardPromises() {
        for (const auto& [type, evolutions] : data->unitDefs->evolutions)
            for (const ObjectRef& evolution : *evolutions) evolution->put("critChance", 0); // luck aside
        DataDefs::reset();
        const DataSetRef shown = DataDefs::data();
        shown->unitDefs = data->unitDefs;
        shown->cardDefs = data->cardDefs;
        shown->battleDefs = data->battleDefs;
        globals->createSingleton<LocaleManager>()->init(gamedata::json("locale/en/cards.jsn"));
        UserManager::user = std::make_shared<User>();
        UserManager::user->battleCards = std::make_shared<BattleCards>();
    }
    ~CardPromises() override {
        UserManager::user = nullptr;
        DataDefs::reset();
    }

    // To three foes who stand together. Who has no weapon strikes once.
    double damageBy(const Id& card, std::uint32_t category = UnitClass::kCatFlag_Ground) const {
        constexpr int kFrames = 60 * 40; // longer than anything lives that falls apart
        const auto unit = data->unitDefs->getUnitDef(card, *data);
        const bool strikesOnce = !unit->moduleTypes[UnitClass::kModule_Attack];
        if (!(unit->prefFlags & category)) category = UnitClass::kCatFlag_Structure;
        CardField field(data);
        for (const int x : {8, 9, 10}) field.addFoe(x, strikesOnce ? 28 : 30, category);
        field.play(card);
        Fix64 sum;
        for (int i = 0; i < kFrames && (!strikesOnce || sum == Fix64::Zero); ++i) {
            field.sim.updateSim(1);
            sum = Fix64::Zero;
            for (const Fix64 damage : field.damages()) sum += damage;
        }
        return static_cast<double>(sum);
    }
    double healthOf(const Id& card) const { return static_cast<double>(CardField(data).play(card).front()->_health); }

    DataSetRef data = gamebattle::data();
};

} // namespace

TEST_F(CardPromises, EachStepBringsAtLeastWhatItShows) {
    for (const std::string& type : data->unitDefs->getCardTypes()) {
        std::vector<std::pair<Id, Id>> steps = {{Id(type), Id(type, 0, 0, 4)}};
        const auto& evolutions = *data->unitDefs->getUnitEvolutions(type);
        for (std::int32_t evolution = 0, level = 0; evolution < std::ssize(evolutions); ++evolution) {
            const std::int32_t highest = evolutions[static_cast<std::size_t>(evolution)].maxLevel;
            if (evolution > 0) steps.emplace_back(Id(type, evolution - 1, level), Id(type, evolution, level));
            steps.emplace_back(Id(type, evolution, level), Id(type, evolution, highest));
            level = highest;
        }
        for (const auto& [before, after] : steps) {
            const auto rows = CardStatManager::getStats(before), newRows = CardStatManager::getStats(after);
            for (std::size_t i = 0; i < rows.size(); ++i) {
                const bool isHealth = rows[i].icon == "Icon_CA_UnitStat_HP";
                if (!isHealth && rows[i].icon != "Icon_CA_UnitStat_Damage") continue;
                const double shown = numberOf(newRows[i]) / numberOf(rows[i]);
                const double real = isHealth ? healthOf(after) / healthOf(before) : damageBy(after) / damageBy(before);
                const std::string step = before.ToString() + " to " + after.ToString() + ": " + rows[i].name;
                EXPECT_GE(shown, 1) << step;
                EXPECT_GE(real, 0.98 * shown) << step;
            }
        }
    }
}

TEST_F(CardPromises, EachPieceOfGearBringsWhatItsPageSays) {
    const auto number = [](std::string text) {
        std::erase_if(text, [](char c) { return c == '+' || c == '%'; });
        return NumberText::parse<double>(text);
    };
    for (const std::string& type : data->unitDefs->getCardTypes()) {
        for (const Value& name : *data->unitDefs->getUnitControlDef(type)->components) {
            const auto card =
                UserManager::cards().userCards.put(type, std::make_shared<CardData>(type, *ASObject::make()));
            const std::string component = name.ToString();
            for (std::int32_t level = 0; data->unitDefs->getUnitComponentDef(component, level + 1); ++level) {
                card->setComponentLevel(component, level);
                const Id before = card->identifier();
                const auto page = GadgetEquipDocumentUnit::factory(card->def(), component, GearSlot::Status::GET, "");
                const auto stats = page->getInfoData()->stats;
                card->setComponentLevel(component, level + 1);
                const Id after = card->identifier();
                EXPECT_FALSE(stats.empty()) << component;
                for (const InfoStatData& stat : stats) {
                    const double present = 100 + number(stat.value);
                    const double real = stat.text == LocaleManager::text("comp_stat_health")
                                            ? healthOf(after) / healthOf(before)
                                            : damageBy(after) / damageBy(before);
                    EXPECT_NEAR(real, (present + number(stat.valueNew)) / present, 0.005)
                        << type << ' ' << component << level + 1 << ": " << stat.value << ' ' << stat.valueNew;
                }
            }
        }
    }
}

TEST_F(CardPromises, TheyHitWhomTheyName) {
    for (const std::string& type : data->unitDefs->getCardTypes()) {
        if (!data->unitDefs->getUnitControlDef(type)->displayStats->contains("unit_stat_targets")) continue;
        const std::string targets = CardStatManager::targets(Id(type)).value;
        EXPECT_EQ(damageBy(Id(type), UnitClass::kCatFlag_Air) > 0, targets.find("air") != targets.npos)
            << type << ": " << targets;
    }
}

// "YOUR HALL GROWS" shows these two.
TEST_F(CardPromises, HallAndTowersGrowAsShown) {
    BattleDef field;
    field.decodeJSON(R"({"rseed":1,"waves":[{"gX":18,"gY":60,"map":{"x":18,"y":60},"squads":[
        {"sid":1,"f":1,"posX":9,"posY":3,"utypeCnts":[{"i":{"t":"hq"},"c":1}]},
        {"sid":2,"f":1,"posX":9,"posY":9,"utypeCnts":[{"i":{"t":"tower"},"c":1}]}]}]})");
    const auto& levels = *data->unitDefs->getUnitLevels("hall");
    for (std::int32_t level = 0; level < std::ssize(levels); ++level) {
        BattleRunParams params = gamebattle::params(*data, "duel", 7, BotType::None);
        params._battlePlayers[0]._vehicleXP = levels[static_cast<std::size_t>(level)].xp;
        BattleSim sim(data);
        gamebattle::start(sim, field, nullptr, params);
        for (const auto& unit : sim.getCurState()._unitFactory->getUnits()) {
            const Id shown(unit->_unitClass->id.baseType == "hq" ? "hall" : "deftower", 0, level);
            EXPECT_EQ(unit->_health, CardStatManager::health(shown).rawVal.as<Fix64>()) << shown.ToString();
            EXPECT_EQ(unit->_unitClass->dps, CardStatManager::dps(shown).rawVal.as<Fix64>()) << shown.ToString();
        }
    }
}
