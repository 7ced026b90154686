#include "datacheck/Areas.h"
#include "datacheck/Tests.h"
#include "defs/StoreDefs.h"

namespace datacheck {

void checkStore(DataCheck& data) {
    data.read("store.jsn", [](ASObject& json) { ZOL::StoreDefs().setFromJSONObject(json); });
    data.check("store.jsn", {{"groups.*.time", {needed()}}, // never open without
                             {"groups.*.loop", {needed()}},
                             {"items.*.group", {needed(), in("store group")}},
                             {"items.*.category", {needed(), in("store category")}},
                             {"items.*.content", {needed(), in("store content")}},
                             {"items.*.itemOverride", {in("store item")}},
                             {"items.*.tests[*]", {in("store test")}},
                             {"items.*.locID", {needed(), in("text")}},
                             {"items.*.descLocID", {in("text")}},
                             {"items.*.icon", {symbol("UI/KestroComponents_shared.swf")}},
                             {"items.*.weight", {needed(), above(0)}}, // not listed without
                             {"content.*.reward", {needed()}}});
    data.check(
        "popups.jsn",
        {{"popups[*].*", {keyOneOf({"id", "screenClass", "swfResourcePath", "screenParams", "clientTests"})}},
         {"popups[*].id", {needed()}},
         {"popups[*].screenClass", {needed(), in("screen")}},
         {"popups[*].swfResourcePath", {needed(), symbol("")}},
         {"popups[*].screenParams.storeItemId", {in("store item")}},
         {"popups[*].screenParams.def.headerText|bodyText|okButtonText|dismissButtonText", {needed(), in("text")}},
         {"popups[*].screenParams.def.okButtonAction|dismissAction", {in("tutorial")}}});
}

} // namespace datacheck
