#include "city/activities/ActionActivities.h"
#include "city/activities/ActivityKinds.h"
#include "city/state/CityNeeds.h"
#include "net/ServerClock.h"

namespace ZOL {

CityActionResult CityContext::isResearchUnlocked(const ResearchDef& researchDef) const {
    return unmetNeed(*this, researchDef);
}

CityActionResult CityContext::canBeginResearch(const ResearchDef& researchDef, const SGuid& unitGUID) const {
    if (const CityActionResult result = isResearchUnlocked(researchDef); result != CityActionResult::Ok) return result;
    if (hasResearch(researchDef.id)) return CityActionResult::AlreadyResearched;
    const CityUnitPtr unit = cityDef.getUnit(unitGUID);
    if (!unit || !unit->unitType || !unit->unitType->hasSubType(CityUnitDef::kType_Research))
        return CityActionResult::InvalidUnit;
    if (findActivityForUnit<ResearchActivity>(unitGUID)) return CityActionResult::UnitBusy;
    return CityActionResult::Ok;
}

std::int32_t CityContext::countOpenResearch() const {
    std::int32_t count = 0;
    for (const auto& [id, unit] : cityDef.units)
        for (const auto& [name, def] : cityDefs().researchDefs)
            count += canBeginResearch(def, id) == CityActionResult::Ok && canAffordCostSet(def.cost);
    return count;
}

PromisePtr CityContext::beginResearch(const ResearchDef& researchDef, const SGuid& unitGUID) {
    const auto refuse = [=, this, &researchDef] { return refusal(canBeginResearch(researchDef, unitGUID)); };
    return buy(researchDef.cost, refuse, [=, this, &researchDef] {
        const std::int64_t now = ServerClock::getOffsetNowFrame();
        std::vector<SGuid> guids;
        if (researchDef.time <= 0) {
            researchComplete(researchDef);
        } else if (const auto activity = createLocalActivity<ResearchActivity>(*this, &guids, unitGUID,
                                                                               cityDef.getUnit(unitGUID)->unitType)) {
            activity->researchDef = &researchDef;
            activity->startTime = now;
            dispatchEvent(ResearchEvent(CityEvent::RESEARCH_STARTED, researchDef));
            dispatchEvent(ActivityEvent(CityEvent::ACTIVITY_UPDATED, activity));
        }
        send({"activities/beginResearch", "Begin research success: ", "Begin research fail: ", true},
             {{"research", researchDef.id}, {"unit", Value::box(unitGUID)}, {"time", now}}, guids);
        return true;
    });
}

void CityContext::researchComplete(const ResearchDef& researchDef) {
    research.put(researchDef.id, 1);
    dispatchEvent(ResearchEvent(CityEvent::RESEARCH_COMPLETE, researchDef));
}

void CityContext::debugCompleteAllResearch() {
    for (const auto& [id, def] : cityDefs().researchDefs) {
        if (hasResearch(id)) continue;
        Log::Info("Debug completing research " + id);
        researchComplete(def);
    }
    gatewayCall("debug/cityCompleteResearch");
}

} // namespace ZOL
