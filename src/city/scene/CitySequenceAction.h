// One step of a scene. Each is shared by all that play it: what belongs to a single one lies in its
// CitySequenceInstance.
//
// A new step: derive from CitySequenceAction, describe its fields, and give it a line in CitySequenceActionNames.cpp.
#pragma once

#include "city/scene/CitySequence.h"

namespace ZOL {

class CitySequenceAction : public QuenCore::reflect::Polymorphic {
public:
    virtual void preloadResources() const {}
    virtual void unloadResources() const {}
    virtual bool canStartSequence(const CitySequenceOwner&, const CitySequenceDef&) const { return true; }
    virtual void startSequence(CitySequenceOwner&, CitySequenceInstance&) const {}
    virtual void finishSequence(CitySequenceOwner&, CitySequenceInstance&) const {}
    virtual void trigger(CitySequenceOwner&, CitySequenceInstance&) const {}
    // True when it is done. Here: after its duration.
    virtual bool update(CitySequenceOwner& owner, CitySequenceInstance& instance, float timeDelta) const;

    std::int32_t unitNum = 0;               // for whom of the scene it is; -1: for all
    float durationMin = 0, durationMax = 0; // s
    std::vector<CitySequenceCondition> conditions;

    REFLECTED_VIRTUAL(CitySequenceAction);

protected:
    std::vector<DynamicUnit*> units(const CitySequenceInstance& instance) const;
    // The same without a list, for what is done every frame; `use` may not change who plays.
    template<class Use>
    void eachUnit(const CitySequenceInstance& instance, const Use& use) const {
        for (int i = 0; i < int(instance.units.size()); ++i)
            if (DynamicUnit* unit = instance.unit(i); unit && (unitNum == -1 || unitNum == i)) use(*unit);
    }
};

void registerSequenceActions(); // once, before the data are read

namespace CitySequenceActionUtil {
DynamicUnit::PathType getPathType(std::string_view type); // inside a building, unless it says otherwise
Vector3 getRandomPointInArea(const BuildingPoint& pt);
} // namespace CitySequenceActionUtil

} // namespace ZOL
