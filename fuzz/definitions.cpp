// The game's data files come from outside and lie in a cache: a damaged one is refused, with an error and no more.
#include "battle/sim/BattleUtils.h"
#include "core/Errors.h"
#include "core/Json.h"
#include "defs/BattleDefs.h"
#include "defs/BattleItemDefs.h"
#include "defs/CardDefs.h"
#include "defs/CommonDefs.h"
#include "defs/DataDefs.h"
#include "defs/UnitDefs.h"

using namespace QuenCore;

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    try {
        ZOL::DataDefs::reset();
        const ZOLCore::DataSetRef set = ZOL::DataDefs::data();
        const Value decoded = Json::decode({reinterpret_cast<const char*>(data), size});
        if (!decoded.isObject()) return 0;
        ASObject& file = *decoded.object();
        const auto read = [&file](auto&& definitions) {
            try {
                definitions->setFromJSONObject(file);
            } catch (const Error&) {
            }
        };
        read(std::make_shared<ZOL::CommonDefs>());
        const auto battle = std::make_shared<ZOLCore::BattleDefs>();
        const auto units = std::make_shared<ZOLCore::UnitDefs>();
        set->battleDefs = battle;
        set->unitDefs = units;
        ZOLBattle::BattleUtils::registerBattleTriggers(*battle);
        ZOLBattle::BattleUtils::registerUnitModules(*units);
        read(battle);
        read(units);
        read(std::make_shared<ZOLCore::CardDefs>());
        read(std::make_shared<ZOLCore::BattleItemDefs>());
    } catch (const Error&) {
    }
    return 0;
}
