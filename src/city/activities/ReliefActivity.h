// Others who ask for help: things or resources, in a few slots, within certain hours. Each full slot pays, and so does
// the whole.
#pragma once

#include "city/activities/Activity.h"
#include "core/Promise.h"

#include <optional>

namespace ZOL {

struct ReliefEvent {
    std::string name, desc;
    std::int64_t endTime = 0;
    std::vector<ReliefSlot> slots;
    std::string rewardID;

    REFLECTED(ReliefEvent);
};

class ReliefActivity : public Activity {
public:
    static constexpr const char* kKind = "relief";

    void update(std::int64_t curTimeSecs) override;
    bool pauseActivity(std::int64_t) override { return false; }
    bool resumeActivity(std::int64_t) override { return false; }
    std::int64_t getFinishTimeSecs() const override;
    void setFromJSONObject(CityContext& city, const ActivityDef& activityDef, bool mapGUID,
                           const ASObject& obj) override;
    void initLocal() override;

    // Asks for the next event, or settles the running one: when it is over, or once all its slots are full.
    DeferredPtr resolve(std::int64_t curTimeSecs);
    bool allSlotsFilled() const;
    bool isSlotFilled(std::int32_t slotIdx) const;
    bool fillSlot(std::int32_t slotIdx, std::int32_t amount, std::optional<CurrencySet>& givenCurrency);

    // Windows in which events open; times are 0 where there is none.
    EventCycle getCurrentEventCycle() const;
    EventCycle getNextEventCycle(std::int64_t curTimeSecs) const;
    std::int64_t getNextEventStart(std::int64_t curTimeSecs) const { return getNextEventCycle(curTimeSecs).time; }
    std::int64_t getTimeToNextReliefStart() const; // s; -1: none
    std::int64_t getTimeToNextReliefFinish() const;

    std::shared_ptr<ReliefEvent> evt; // null while nobody asks
    std::int32_t pendingEvtStart = 0; // requests on their way
    std::int64_t initialTime = 0;     // when the building was there
    std::int64_t startTime = 0;       // nobody asks before

private:
    void onReply(const Value& result, const std::shared_ptr<ReliefEvent>& ending, const DeferredPtr& done);
    void reward(const ASObject& reply, const std::shared_ptr<ReliefEvent>& ended);
    void call(const char* command, const char* success, CallArgs args, std::function<void(const Value&)> onSuccess);
    bool take(const ReliefSlot& slot, std::int32_t amount, std::int64_t now, ASObject* resourceResponse);
};

} // namespace ZOL
