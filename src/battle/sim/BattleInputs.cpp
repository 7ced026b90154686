#include "battle/sim/BattleInputs.h"

#include "battle/sim/BattleSim.h"

namespace ZOLBattle {

BattleInputs::BattleInputs(const BattleSim& sim)
    : battleDef(sim._battleDef->clone()), battleData(sim._battleData ? sim._battleData->clone() : nullptr),
      runParams(sim._runParams.clone()), userActions(BattleActionFrame::cloneFrames(*sim._userPlayerActions)),
      localActions(BattleActionFrame::cloneFrames(sim._localActions)) {
    runParams._pauseOnWaveChange = false;
    runParams._verify = true;
    runParams._dbgReplayRecord = false;
}

void BattleInputs::start(BattleSim& sim) const {
    sim.setBattleDef(*battleDef, battleData.get());
    sim.startBattle(runParams, &userActions, &localActions);
}

ObjectRef BattleInputs::encode() const {
    return ASObject::make({{"battleDef", battleDef->encodeJSON()},
                           {"battleData", battleData ? Value(battleData->encodeJSON(false)) : Value()},
                           {"battleParams", runParams.serialize()},
                           {"userActions", BattleActionFrame::encodeList(userActions)},
                           {"localActions", BattleActionFrame::encodeList(localActions)}});
}

void BattleInputs::decode(const ASObject& o, DataSet& dataSet) {
    const auto actions = [&](std::string_view key) {
        const ASArray* list = o.get(key).array();
        if (!list) throw KeyNotFoundError("no \"" + std::string(key) + "\"");
        return BattleActionFrame::decodeList(*list, dataSet);
    };
    auto def = std::make_shared<BattleDef>();
    def->decodeJSON(o.get("battleDef").as<std::string>());
    battleDef = std::move(def);
    battleData = nullptr;
    if (const ASObject* encoded = o.get("battleData").object()) {
        auto data = std::make_shared<BattleData>();
        data->_battleDefID = encoded->get("defID").as<std::string>();
        if (const ASObject* trees = encoded->get("btree").object()) {
            for (const auto& [id, tree] : *trees) data->_btreeDataMap.put(std::string(id), tree.as<std::string>());
        }
        battleData = std::move(data);
    }
    const ASObject* params = o.get("battleParams").object();
    if (!params) throw KeyNotFoundError("no \"battleParams\"");
    runParams.deserialize(*params);
    userActions = actions("userActions");
    localActions = actions("localActions");
}

} // namespace ZOLBattle
