// Attacks on the city. The server says when one comes; the player fights it in a battle, whose result chooses among the
// outcomes that the server has prepared.
#pragma once

#include "city/activities/PersistentActivity.h"

namespace ZOL {

class DefendEventActivity : public PersistentActivity {
public:
    static constexpr const char* kKind = "defend_evt";
    enum State : std::int32_t {
        kDefendEventState_Inactive,
        kDefendEventState_Triggered, // counts down to triggerTime
        kDefendEventState_Running,
        kDefendEventState_Outcome
    };
    enum class VillagerOutcome { Killed, Hurt, Unhurt };

    void setFromJSONObject(CityContext& city, const ActivityDef& activityDef, bool mapGUID,
                           const ASObject& obj) override;
    void doResolve(std::int64_t curTimeSecs) override;
    std::int64_t getFinishTimeSecs() const override;

    std::int64_t getCountdownTime() const;     // s left
    const DefendEventDef* getEventDef() const; // null when the data don't have it
    const DefendEventOutcomeDef* getOutcomeDef() const;

    // The steps, each from the state before.
    void beginPlayDefendEvent();
    bool canBeginOutcome() const { return outcomes != nullptr; }
    bool awaitsOutcomes() const; // no longer once the server has refused: then the attack takes nothing
    void beginOutcomeDefendEvent();
    bool canFinishDefendEvent() const { return true; }
    void finishDefendEvent();
    void setNextOutcome(std::int32_t next) { outcome = next; }
    VillagerOutcome getVillagerOutcome(const Villager& villager) const;

    // Of the one that ended last.
    const DefendEventOutcomeDef* getLastOutcomeDef() const;
    ASMap<std::string, std::int32_t> getLastOutcomeResourceDrain() const; // percent
    std::int32_t getLastOutcomeVillagersNumHurt(bool dead) const;
    std::vector<std::pair<VillagerPtr, std::int32_t>> getLastOutcomeVillagersHurtMap() const;

    std::int64_t getTimeToNextDefendStart() const; // s; -1: none
    std::int64_t getTimeToNextDefendFinish() const;
    void debugTriggerEvent();

    std::int32_t state = kDefendEventState_Inactive; // startTime: of the next one, 0 while the server is asked
    std::string eventId;
    std::int64_t triggerTime = 0;
    ArrayRef outcomes; // {"res": {resource: percent}, "v": {villager: damage}}; null before the server has sent them
    std::int32_t outcome = 0;

private:
    void tell(const char* eventName, const DefendEventDef* event);
    const ASObject* outcomeData() const; // null for one that isn't there
    void applyOutcome(ASObject* resourceResponse);
    bool _isNextConditionMet() const;

    const DefendEventDef* lastEvent = nullptr;
    ObjectRef lastOutcomeData;
    std::int32_t lastOutcome = 0;
};

} // namespace ZOL
