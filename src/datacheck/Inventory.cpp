#include "datacheck/Areas.h"
#include "datacheck/Tests.h"
#include "defs/InventoryDefs.h"

namespace datacheck {

namespace {

// What a price asks for must come from somewhere: a reward of any file.
void checkSources(DataCheck& data) {
    struct Price {
        std::string file, path;
    };
    std::map<std::string, Price> wanted;
    std::set<std::string> given;
    for (const std::string& file : data.filesIn("")) {
        DataCheck::eachObject(data.file(file), [&](const ObjectRef& object, const std::string& path) {
            if (!path.ends_with(".items")) return;
            const bool isPrice = path.ends_with("ost.items");
            for (const auto& [item, count] : *object) {
                if (!isPrice)
                    given.emplace(item);
                else
                    wanted.try_emplace(std::string(item), Price{file, path});
            }
        });
    }
    for (const auto& [item, price] : wanted)
        if (!given.empty() && !given.contains(item)) data.fault(price.file, price.path, "no reward gives " + item);
}

} // namespace

void checkInventory(DataCheck& data) {
    data.read("inventory.jsn", [](ASObject& json) { ZOL::InventoryDefs().setFromJSONObject(json); });
    data.check("inventory.jsn", {{"items.*.type", {needed()}},
                                 {"items.*.name", {needed(), in("text")}},
                                 {"items.*.desc", {in("text")}},
                                 {"items.*.icon", {needed(), symbol("UI/ComponentsGlobal.swf")}},
                                 {"items.*.dnaIcon", {symbol("UI/KestroComponents_shared.swf")}},
                                 {"items.*.rarity", {between(0, 4)}}});
    checkSources(data);
}

} // namespace datacheck
