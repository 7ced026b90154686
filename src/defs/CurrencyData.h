// The player's balances, in which the four energies refill by themselves as time passes. Times are whole seconds since
// 1970; callers pass the server-corrected time of the frame.
#pragma once

#include "defs/CurrencySet.h"

namespace ZOLCore {

// How fast each energy regenerates; the same for all players.
class CurrencyDef {
public:
    struct Energy {
        std::int64_t recoverySeconds = 0; // for one unit; 0: never

        REFLECTED(Energy);
    };

    static CurrencyDef createFromObject(const ASObject& object, CurrencyDef target);
    static CurrencyDef createFromObject(const ASObject& object) { return createFromObject(object, CurrencyDef()); }

    Energy caEEnergy, caPEnergy, sEEnergy, sPEnergy;

    REFLECTED(CurrencyDef);
};

class CurrencyData {
public:
    using CurrencyType = CurrencySet::CurrencyType;

    // One energy regenerates since `time`, the start of the running period. 0: it doesn't, being full or never started.
    struct Energy {
        std::int64_t time = 0;

        // Adds the units that are due at `now` to the set; `balances` holds the maximum.
        std::int64_t getEnergy(CurrencySet& set, CurrencyType type, const CurrencyDef::Energy& rule, std::int64_t now,
                               const CurrencySet& balances);
        void setEnergy(std::int64_t amount, CurrencySet& set, CurrencyType type, const CurrencyDef::Energy& rule,
                       std::int64_t now, const CurrencySet& balances);
        // Counts whole periods: what has passed of the running one isn't deducted. Negative above the maximum.
        std::int64_t secsToMax(CurrencySet& set, CurrencyType type, const CurrencyDef::Energy& rule, std::int64_t now,
                               const CurrencySet& balances);
    };

    std::int64_t caEEnergyTime() const { return caEEnergy.time; }
    std::int64_t caPEnergyTime() const { return caPEnergy.time; }
    std::int64_t sEEnergyTime() const { return sEEnergy.time; }
    std::int64_t sPEnergyTime() const { return sPEnergy.time; }

    // The JSON form is that of the balances with the four stamps beside them. Null changes nothing.
    static CurrencyData createFromObject(const ASObject* object, CurrencyData target);
    static CurrencyData createFromObject(const ASObject* object) { return createFromObject(object, CurrencyData()); }
    static ObjectRef toDataObject(const CurrencyData& data);
    ObjectRef toJSONObject() const { return toDataObject(*this); }
    void reflectJson(const ASObject& object) { *this = createFromObject(&object); }
    CurrencyData& reflectObject(const ASObject* object) { return *this = createFromObject(object, *this); }
    static CurrencyData clone(const CurrencyData& data) { return data; }

    // Brings the energies up to `now` first, which changes this record.
    CurrencySet getCurrencySet(const CurrencyDef& rules, std::int64_t now);
    // The balances without the energies.
    CurrencySet getStaticCurrencySet() const;
    void setCurrencySet(const CurrencySet& set, const CurrencyDef& rules, std::int64_t now);
    static CurrencyData add(const CurrencyData& data, const CurrencySet& set, const CurrencyDef& rules,
                            std::int64_t now);
    static CurrencyData subtract(const CurrencyData& data, const CurrencySet& set, const CurrencyDef& rules,
                                 std::int64_t now);
    bool anyLessThanZero(const CurrencyDef& rules, std::int64_t now);
    // −1 for a type that is no energy.
    std::int64_t secsToMax(CurrencyType type, CurrencySet balances, const CurrencyDef& rules, std::int64_t now);

    CurrencySet cur; // energies as of their last update
    Energy caEEnergy, caPEnergy, sEEnergy, sPEnergy;

    REFLECTED(CurrencyData);
};

// What belongs to each of the four energies.
struct EnergyKind {
    CurrencySet::CurrencyType type, max;
    CurrencyData::Energy CurrencyData::*state;
    CurrencyDef::Energy CurrencyDef::*rule;
    const char* timeName; // the stamp's key in JSON

    static const std::array<EnergyKind, 4> all;
    static const EnergyKind* find(CurrencySet::CurrencyType type);
};

} // namespace ZOLCore
