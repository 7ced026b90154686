#include "datacheck/Areas.h"
#include "datacheck/Tests.h"
#include "defs/InventoryDefs.h"

namespace datacheck {

void checkInventory(DataCheck& data) {
    data.read("inventory.jsn", [](ASObject& json) { ZOL::InventoryDefs().setFromJSONObject(json); });
    data.check("inventory.jsn", {{"items.*.type", {needed()}},
                                 {"items.*.name", {needed(), in("text")}},
                                 {"items.*.desc", {in("text")}},
                                 {"items.*.icon", {needed(), symbol("UI/ComponentsGlobal.swf")}},
                                 {"items.*.dnaIcon", {symbol("UI/KestroComponents_shared.swf")}},
                                 {"items.*.rarity", {between(0, 4)}}});
}

} // namespace datacheck
