/*
 * Runs the data checks one after another over one DataCheck and returns the faults they gathered.
 * They share its set, where later checks look up what earlier ones stored, so the order of the
 * list matters.
 */
#include "datacheck/Areas.h"
#include "datacheck/DataCheck.h"
#include "defs/DataDefs.h"

namespace datacheck {

std::vector<std::string> faultsIn(const std::string& content, const std::string& resources) {
    DataCheck data(content, resources);
    data.set = std::make_shared<ZOLCore::DataSet>();
    for (const std::string& file : data.filesIn("")) data.file(file);
    for (const auto& check : {checkSettings, checkUnits, checkBattles, checkTrees, checkBattleMaps, checkInventory,
                              checkStore, checkShooter, checkGear, checkCity, checkQuests, checkNewPlayers,
                              checkTutorials, checkTexts, checkEconomy, checkForgotten}) {
        // A check that throws does not keep the next ones from running.
        try {
            check(data);
        } catch (const std::exception& error) {
            // Mostly for the lack of something that has been named already.
            if (data.faults.empty()) data.fault("the check stopped", "", error.what());
        }
    }
    return data.faults;
}

} // namespace datacheck
