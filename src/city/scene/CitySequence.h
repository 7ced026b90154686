// Small scenes that people of the city play by themselves: somebody hammers, two chat, a scavenger leaves. Data tell
// them (city.jsn, "sequenceDefs"); whoever owns a place or a building starts them by category and updates them.
//     owner.playSequence("UnassignedWorker", villager);
#pragma once

#include "city/scene/CitySequenceCondition.h"
#include "city/scene/DynamicUnit.h"
#include "core/Reflected.h"

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace ZOL {

class BuildingUnit;
class CitySequenceAction;
class CitySequenceOwner;

class CitySequenceDef {
public:
    enum Flags : std::uint32_t {
        None = 0,
        Uninterruptible = 1, // a stop is only noted; its people aren't taken away
        AvoidRepeat = 2,     // not twice in a row if there is another
        CanSteal = 4,        // its people may be called into another scene
        HoldPose = 8,        // they stay as they are at its end
        MustBeAssigned = 16  // it ends when somebody leaves the building
    };

    bool has(Flags flag) const { return flags & flag; }
    const std::string& ToString() const { return name; }
    void deserialised();

    std::string name, category;
    std::string building; // a kind of building, "any" or "none"; empty: everywhere
    std::uint32_t flags = None;
    std::int32_t requiredUnits = 0;
    float chance = 0;            // weight among its category; 0: only by name
    std::int32_t maxPlaying = 0; // by one owner; 0: any number
    std::string copyActions;     // another scene, whose actions it plays
    std::vector<CitySequenceCondition> conditions;
    std::vector<std::shared_ptr<CitySequenceAction>> actions;
    ObjectRef flagObj;

    REFLECTED(CitySequenceDef);
};

// All scenes, in the data's order.
class CitySequences {
public:
    static void setFromJSONObject(const ASObject& city);
    static const std::vector<std::shared_ptr<CitySequenceDef>>& all() { return _all; }

private:
    static inline std::vector<std::shared_ptr<CitySequenceDef>> _all;
};

// One that plays.
class CitySequenceInstance {
public:
    std::string ToString() const { return def ? def->name : "CitySequenceInstance"; }
    DynamicUnit* unit(int index) const; // null when there is none
    void bind(DynamicUnit& unit);
    void unbind(const DynamicUnit& unit);

    CitySequenceOwner* owner = nullptr;
    std::shared_ptr<const CitySequenceDef> def;
    std::vector<engine::Ref<DynamicUnit>> units; // the first is the one that it was started on
    int currentAction = -1;
    float currentDurationLeft = 0; // s
    bool requestStop = false;      // somebody wants it to end, but it can't be interrupted
    int openRequests = 0;          // of its building, as long as it plays
};

class CitySequenceOwner {
public:
    // The target has the points and people of its scenes; none for those of the whole city.
    CitySequenceOwner(City& city, CitySequenceTarget* target);
    ~CitySequenceOwner();
    CitySequenceOwner(const CitySequenceOwner&) = delete;

    // One of a category by chance, or a certain one. False when none can start now.
    bool playSequence(std::string_view category, DynamicUnit* unit);
    bool playNamedSequence(std::string_view name, DynamicUnit* unit);
    bool stopSequence(CitySequenceInstance* instance, bool forceStop);
    void stopAllSequences(std::string_view category, bool forceStop); // an empty category: all
    void update(float timeDelta);

    BuildingPoint* findPoint(std::string_view name, int index) const;
    const std::vector<std::unique_ptr<CitySequenceInstance>>& getPlayingInstances() const { return _instances; }
    City& city() const { return _city; }
    BuildingUnit* building() const { return _building; }
    CitySequenceTarget* target() const { return _target; }

    float walkSpeedMultiplier = 1, animSpeedMultiplier = 1;
    std::function<void()> onTriggerResults;
    std::function<void(DynamicUnit& unit, bool temporary)> onCreateUnit;

private:
    using DefPtr = std::shared_ptr<const CitySequenceDef>;

    bool isFree(std::string_view what, const DynamicUnit* unit) const;
    bool _checkSequenceConditions(const CitySequenceDef& def, std::string_view category, DynamicUnit* unit,
                                  bool avoidLast) const;
    bool fitsBuilding(const CitySequenceDef& def) const;
    // People who may be called into a scene with this one.
    std::vector<VillagerUnit*> stealable(const DynamicUnit* primary) const;
    static bool _canStealVillagerForSequence(const VillagerUnit& primary, const VillagerUnit& candidate);
    void start(const DefPtr& def, DynamicUnit* unit);
    bool step(CitySequenceInstance& instance, float timeDelta); // false: it is through
    bool advance(CitySequenceInstance& instance);
    void _finishSequence(CitySequenceInstance& instance);
    void release(std::size_t index);
    int _getInstanceCount(const CitySequenceDef& def) const;

    City& _city;
    BuildingUnit* _building;
    CitySequenceTarget* _target;
    std::vector<std::unique_ptr<CitySequenceInstance>> _instances, _freelist;
    std::size_t _updating = 0; // place of the one being updated, moved when others go
    DefPtr _lastPlayedSequence;
};

// A choice among weighted ones, in one pass and without a list.
template<class T>
class RandomChoice {
public:
    explicit RandomChoice(T none) : chosen_(std::move(none)) {}
    void offer(const T& item, float weight);
    const T& chosen() const { return chosen_; }
    bool isMade() const { return total_ > 0; }

private:
    T chosen_;
    float total_ = 0;
};

} // namespace ZOL

#include "core/Chance.h"

template<class T>
void ZOL::RandomChoice<T>::offer(const T& item, float weight) {
    if (!(weight > 0)) return;
    if (QuenCore::Chance::shared().real(0, total_ + weight) >= total_) chosen_ = item;
    total_ += weight;
}
