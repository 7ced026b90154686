// The game's own data with some values exchanged: each file is read or refused, and what was read can be used.
// Each change goes down from the root, one byte for each step; the next byte says what is put there.
#include "battle/sim/BattleUtils.h"
#include "core/Errors.h"
#include "defs/BattleScenario.h"
#include "defs/CardDef.h"
#include "defs/CommonDefs.h"
#include "defs/RBandDef.h"
#include "defs/UnitClass.h"
#include "tests/defs/GameData.h"

#include <span>

using namespace ZOLCore;
using QuenCore::Value;

namespace {

class Changes {
public:
    explicit Changes(std::span<const std::uint8_t> bytes) : rest_(bytes) {}

    void applyTo(const ObjectRef& root) {
        while (!rest_.empty()) change(Value(root));
    }

private:
    std::uint8_t next() {
        if (rest_.empty()) return 0;
        const std::uint8_t byte = rest_.front();
        rest_ = rest_.subspan(1);
        return byte;
    }

    void change(const Value& parent) {
        const std::uint8_t step = next();
        if (parent.isObject() && parent.object()->size() > 0) {
            const auto keys = parent.object()->keys();
            const std::string_view key = keys[step % keys.size()];
            const Value child = parent.object()->get(key);
            if (isContainer(child) && step < 250) return change(child);
            const std::uint8_t kind = next();
            if (kind % 32 == 0)
                parent.object()->delete_(key);
            else
                parent.object()->put(key, instead(kind));
        } else if (parent.isArray() && parent.array()->length() > 0) {
            const std::int32_t at = step % parent.array()->length();
            const Value child = parent.array()->get(at);
            if (isContainer(child) && step < 250) return change(child);
            parent.array()->put(at, instead(next()));
        }
    }

    static bool isContainer(const Value& value) { return value.isObject() || value.isArray(); }

    static Value instead(std::uint8_t kind) {
        switch (kind % 20) {
        case 0: return {};
        case 1: return true;
        case 2: return 0;
        case 3: return -1;
        case 4: return 1;
        case 5: return 100;
        case 6: return 0x7FFFFFFF;
        case 7: return std::int64_t{1} << 62;
        case 8: return 0.0001f;
        case 9: return -0.5f;
        case 10: return 3e9f;
        case 11: return 3e38f;
        case 12: return "";
        case 13: return "roamer";
        case 14: return "7";
        case 15: return ASObject::make();
        case 16: return ASObject::make({{"percentage", ASObject::make({{"health", 1e30f}})}});
        case 17: return ASArray::make();
        case 18: return ASArray::make({Value()});
        default: return ASArray::make({"roamer", 5, -1});
        }
    }

    std::span<const std::uint8_t> rest_;
};

void useUnits(const ASObject& json) {
    DataSet set;
    set.unitDefs = std::make_shared<UnitDefs>();
    set.cardDefs = std::make_shared<CardDefs>();
    set.itemDefs = std::make_shared<BattleItemDefs>();
    ZOLBattle::BattleUtils::registerUnitModules(*set.unitDefs);
    set.unitDefs->setFromJSONObject(json);
    set.cardDefs->setFromJSONObject(json);
    set.itemDefs->setFromJSONObject(json);
    for (const auto& [type, control] : set.unitDefs->controls) {
        for (const std::int32_t row : {0, 1, 2}) {
            try {
                const UnitClassIdentifier id(QuenCore::Text(type), row, row, row);
                set.unitDefs->getUnitDef(id, set);
                if (const auto card = set.unitDefs->getCardDef(id, set)) card->getSpawnUnitId();
            } catch (const QuenCore::Error&) {
            } catch (const std::out_of_range&) { // a card without a troop
            }
        }
        set.unitDefs->calcUnitLevel(type, 300, 1);
    }
}

void useBattles(const ASObject& json) {
    BattleDefs defs;
    ZOLBattle::BattleUtils::registerBattleTriggers(defs);
    defs.setFromJSONObject(json);
    defs.buildRBandModList(Fix64::Half);
    for (const auto& [id, scenario] : defs.battleScenarios) scenario->buildTriggerSrcMap();
}

void useSettings(ASObject& json) {
    ZOL::CommonDefs defs;
    defs.setFromJSONObject(json);
    defs.getMarketCampaignFromID("launch");
    for (const std::int64_t amount : {0, 100, 1'000'000}) defs.softToHardCurrency(amount, defs.curRangesCity.get());
    for (const auto& [id, reward] : defs.rewardDefs) ZOL::RewardSet::multiply(*reward, 3);
    ZOL::TeamLevel::getTeamLevel(300, defs.teamLevels);
}

} // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    static const ObjectRef files[] = {gamedata::json("zo_units.jsn"), gamedata::json("zo_battle.jsn"),
                                      gamedata::json("common.jsn")};
    if (size == 0) return 0;
    const std::size_t file = data[0] % std::size(files);
    const ObjectRef json = files[file]->copyDeep();
    Changes({data + 1, size - 1}).applyTo(json);
    try {
        file == 0 ? useUnits(*json) : file == 1 ? useBattles(*json) : useSettings(*json);
    } catch (const QuenCore::Error&) {
    }
    return 0;
}
