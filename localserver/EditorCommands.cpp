// What the editor of battles asks for.
#include "battle/sim/BattleDef.h"
#include "core/Errors.h"
#include "localserver/Commands.h"

#include <algorithm>

namespace localserver {

using namespace QuenCore;

namespace {

// All names, and some of the maps themselves: the first ones, the one that is asked for, and those that nobody has
// published as they are now. The client looks for the others in the content.
Value getBattlePresets(Call& call) {
    BattleMaps& maps = call.server.maps;
    const std::int64_t preloadCount = call.number("preloadCount");
    const ArrayRef names = ASArray::make();
    const ObjectRef presets = ASObject::make();
    for (const std::string& name : maps.names()) {
        names->push(name);
        if (names->length() <= preloadCount || name == call.text("forceLoadID") || !maps.isContent(name))
            presets->put(name, maps.read(name).value_or(""));
    }
    return ASObject::make({{"ret", "ok"}, {"presetList", names}, {"presets", presets}});
}

Value saveBattlePreset(Call& call) {
    const std::string& map = call.text("presetData");
    try {
        ZOLBattle::BattleDef().decodeJSON(map);
    } catch (const Error& error) {
        throw BadRequest{"no battle map: " + error.text()};
    }
    call.server.maps.save(call.name("presetName"), map);
    return ok();
}

Value deleteBattlePreset(Call& call) {
    call.server.maps.remove(call.name("presetName"));
    return ok();
}

Value pushBattleMapsToAssets(Call& call) {
    call.server.maps.publish();
    return ASObject::make({{"ret", "ok"}, {"tocPath", kTocPath}, {"toc", call.server.content.tableName()}});
}

} // namespace

const std::vector<Command> editorCommands = {
    {"battle/editorgetbattlepresets", true, getBattlePresets},
    {"battle/debugsavebattlepreset", true, saveBattlePreset},
    {"battle/debugdelbattlepreset", true, deleteBattlePreset},
    {"battle/editorpushbattlemapstoassets", true, pushBattleMapsToAssets},
};

} // namespace localserver
