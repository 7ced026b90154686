#include "datacheck/Areas.h"
#include "datacheck/DataCheck.h"
#include "defs/DataDefs.h"

namespace datacheck {

std::vector<std::string> faultsIn(const std::string& content, const std::string& resources) {
    DataCheck data(content, resources);
    data.set = std::make_shared<ZOLCore::DataSet>();
    for (const std::string& file : data.filesIn("")) data.file(file);
    for (const auto& check :
         {checkSettings, checkUnits, checkBattles, checkBattleMaps, checkStore, checkNewPlayers, checkTexts})
        check(data);
    return data.faults;
}

} // namespace datacheck
