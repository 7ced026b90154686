// The requests to check or analyse one battle.
#pragma once

#include "battle/sim/BattleRunParams.h"
#include "rules/BattleResult.h"

#include <optional>

namespace ZOLBattle {

class BattleServerValidateParams {
public:
    ObjectRef serialize() const;
    void deserialize(const ASObject& o);

    Text battleGUID, userID;
    ObjectRef battleActions; // {"userActions", "localActions"}
    std::int64_t validateFrame = 0;
    Text validateData; // the verify stream at that frame
    std::int64_t battleVer = 0;
    std::int64_t clientEndFrame = 0;
    std::optional<BattleResult> clientBattleResult;
};

class BattleAnalyseParams {
public:
    static constexpr const char* kModBattle = "battle";
    static constexpr const char* kModBattleDefsRoot = "battleDefs";
    static constexpr const char* kModUnitDefsRoot = "unitDefs";
    static constexpr const char* kModCardDefsRoot = "unitDefs";
    static constexpr const char* kModItemDefsRoot = "unitDefs";

    ObjectRef serialize() const;
    void deserialize(const ASObject& o);
    ObjectRef getDataJsonMod(std::string_view modRoot, bool tryCreate);

    BattleRunParams runParams;
    Text saveFolder = "", saveFile = "";
    ObjectRef dataJsonMods = ASObject::make(); // data root → changes
    std::optional<BattleServerValidateParams> validateParams;
};

} // namespace ZOLBattle
