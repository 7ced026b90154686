// One battle mission: its map, its kind, the computer's side, its scripted triggers and waves.
#pragma once

#include "core/ASMap.h"
#include "core/Fix64.h"
#include "core/Text.h"
#include "defs/Trigger.h"

#include <map>
#include <memory>
#include <string>
#include <unordered_set>
#include <vector>

namespace QuenCore {
class ByteArray;
}

namespace ZOLCore {

class BattleScenario {
public:
    enum class MissionType : std::int32_t { None = 0, Destroy = 1, Waves = 2, Escort = 3, FirstKill = 4, PVP = 5 };

    // Waves that the computer player deploys one after the other, each in several sets. Delays in tenths of a second.
    class MissionWaveDef {
    public:
        void setFromJSONObject(const ASObject& o);
        MissionWaveDef clone() const { return *this; }
        // `v` is not read in verify mode.
        static void WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const MissionWaveDef* v, bool write);

        std::vector<std::int32_t> numberOfUnits; // of each wave
        std::int32_t delayMin = 0, delayMax = 0; // between waves
        std::vector<std::string> waveUnits;
        bool selectRandom = true;
        std::int32_t deployMin = 0, deployMax = 0; // between the sets of a wave; always equal
        std::int32_t safeDelay = 0;
        Fix64 safeSubDelay;
    };

    class MissionStrategySet {
    public:
        void setFromJSONObject(const ASObject& o);

        std::vector<std::string> _strategy_id; // names of strategies
        std::int32_t _pathZone = -1, _areaHint = -1;
    };

    void setFromJSONObject(const BattleDefs& bdefs, std::string_view id, const ASObject& o);

    // By the source's kind. Triggers without a source never fire and are left out.
    std::map<std::int32_t, std::vector<std::shared_ptr<const Trigger>>> buildTriggerSrcMap() const;
    bool shouldShowWaveUI() const { return missionType == MissionType::Waves && waveMap.size() > 1; }

    std::int32_t _nextTriggerID = 1;
    std::string id;
    bool enabled = false;
    Text map;
    std::vector<std::string> visualMap; // alternatives; empty for none
    bool randVisMap = false;
    Text name, desc;
    MissionType missionType = MissionType::None;
    Text aiDeck, btlMode, btree; // of the computer's side; ids
    std::vector<std::int32_t> phaseCardsDeploy;
    std::int32_t phaseTime = 0;
    std::map<std::string, std::vector<std::int32_t>> phaseCardsDeployDev; // variants of the two
    std::map<std::string, std::int32_t> phaseTimeDev;
    ASMap<std::string, MissionStrategySet> strategyMap;
    ASMap<std::string, MissionWaveDef> waveMap;
    ASMap<std::string, ObjectRef> btNodeMods; // changed parameters of tree nodes, by node name
    bool disableUnitDeployZones = false;
    std::vector<std::shared_ptr<Trigger>> triggers; // in the order in which they got their ids
    std::int32_t escortsTotal = 0;
    std::vector<std::string> escortUnits;
    std::unordered_set<std::string> escortUnitsMap;
    Fix64 escortMass;
    std::int32_t escortAliveReq = 0; // with fewer of them it is lost at once, also before they have come
    std::int32_t escortAliveEnd = 0; // so many must get through
    std::vector<std::string> missionObjectives;
    std::int64_t randomSeed = -1; // −1: none

private:
    void readEscorts(const ASObject& o);
    void readTriggers(const BattleDefs& bdefs, const ASObject& o);
    void readPhaseVariants(const ASObject& o);
    // The value under the key as a list or object; null, with a word in the log, when it is null.
    const Value* section(const ASObject& o, const char* key) const;
};

} // namespace ZOLCore
