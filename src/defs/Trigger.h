// A scripted event of a battle: one source that fires it, and targets of which it runs one. The battle derives the
// concrete sources and targets and registers them by name.
#pragma once

#include "core/ASObject.h"
#include "core/Namespaces.h"

#include <memory>
#include <string>
#include <unordered_set>
#include <vector>

namespace ZOLCore {

class BattleDefs;
class Trigger;

// Also the record of an event that the battle raises.
class TriggerSourceBase {
public:
    virtual ~TriggerSourceBase() = default;

    virtual void setFromJSONObject(const ASObject&) {}
    // The number, from 1, of the target that the event runs; 0 when the event isn't this source's.
    virtual std::int32_t checkTriggerEvent(const TriggerSourceBase&) const { return 0; }
    // Triggers that this one implies. Each takes its id from the counter.
    virtual std::vector<std::shared_ptr<Trigger>> genAutoTriggers(const BattleDefs&, const Trigger&,
                                                                  std::int32_t&) const {
        return {};
    }

    std::int32_t _type = -1;
};

class TriggerTargetBase {
public:
    virtual ~TriggerTargetBase() = default;

    virtual void setFromJSONObject(const ASObject&) {}
    // How many escorted units it adds to those named already.
    virtual std::int32_t getEscortCount(const std::unordered_set<std::string>*) const { return 0; }

    std::int32_t _type = 0;
};

using TriggerSourceClass = std::unique_ptr<TriggerSourceBase> (*)();
using TriggerTargetClass = std::unique_ptr<TriggerTargetBase> (*)();

class Trigger {
public:
    explicit Trigger(std::int32_t id) : _id(id) {}

    void setFromJSONObject(const BattleDefs& bdefs, const ASObject& o);
    std::vector<std::shared_ptr<Trigger>> genAutoTriggers(const BattleDefs& bdefs, std::int32_t& nextTriggerID) const;

    std::int32_t _id;
    std::unique_ptr<TriggerSourceBase> src;               // null when the data name an unknown kind: it never fires
    std::vector<std::unique_ptr<TriggerTargetBase>> tgts; // never empty once loaded
};

} // namespace ZOLCore
