// The names by which data choose the steps of a scene.
#include "city/scene/SequenceDeeds.h"
#include "city/scene/SequenceWalks.h"
#include "core/Reflect.h"

namespace ZOL {

namespace {

template<class Action>
void add(const char* name) {
    QuenCore::Json::registerDynamicType<CitySequenceAction, Action>(name);
}

} // namespace

void registerSequenceActions() {
    add<CitySequenceActionWait>("None");
    add<CitySequenceActionWait>("Wait");
    add<CitySequenceActionWaitForStop>("WaitForStop");
    add<CitySequenceActionClaimPoint>("ClaimPoint");
    add<CitySequenceActionMoveToPoint>("MoveToPoint");
    add<CitySequenceActionWalkToPoint>("WalkToPoint");
    add<CitySequenceActionWalkToSharedPoint>("WalkToSharedPoint");
    add<CitySequenceActionWalkToBuildingPathSpot>("WalkToBuildingPathSpot");
    add<CitySequenceActionWalkToRoad>("WalkToRoad");
    add<CitySequenceActionWalkToSpawn>("WalkToSpawn");
    add<CitySequenceActionWalkToZombieSpawn>("WalkToZombieSpawn");
    add<CitySequenceActionWalkToFreeSpot>("WalkToFreeSpot");
    add<CitySequenceActionTurnToCamera>("TurnToCamera");
    add<CitySequenceActionTurnToUnit>("TurnToVillager");
    add<CitySequenceActionTurnToUnit>("TurnToUnit");
    add<CitySequenceActionRotateToUnit>("RotateToUnit");
    add<CitySequenceActionTurnToNearestUnitType>("TurnToNearestUnitType");
    add<CitySequenceActionRotateToNearestUnitType>("RotateToNearestUnitType");

    add<CitySequenceActionSpawnUnit>("SpawnUnit");
    add<CitySequenceActionSpawnVillager>("SpawnVillager");
    add<CitySequenceActionDestroyUnit>("DestroyUnit");
    add<CitySequenceActionJoinUnit>("JoinUnit");
    add<CitySequenceActionLeaveForWaitingSequence>("LeaveForWaitingSequence");
    add<CitySequenceActionHurtVillager>("HurtVillager");
    add<CitySequenceActionGetZombieReward>("GetZombieReward");
    add<CitySequenceActionTriggerResults>("TriggerResults");
    add<CitySequenceActionSetProp>("SetProp");
    add<CitySequenceActionSetToolItemProp>("SetToolItemProp");
    add<CitySequenceActionOpenBuilding>("OpenBuilding");
    add<CitySequenceActionCloseBuilding>("CloseBuilding");
    add<CitySequenceActionWaitForGate>("WaitForGate");
    add<CitySequenceActionEnterCity>("EnterCity");
    add<CitySequenceActionLeaveCity>("LeaveCity");
    add<CitySequenceActionSetInsideGate>("SetInsideGate");
    add<CitySequenceActionSetOutsideGate>("SetOutsideGate");
    add<CitySequenceActionPlayAnim>("PlayAnim");
    add<CitySequenceActionAddSoundEvent>("AddSoundEvent");
    add<CitySequenceActionPlaySound>("PlaySound");
    add<CitySequenceActionPlayGenderedSound>("PlayGenderedSound");
    add<CitySequenceActionPlayEmoji>("PlayEmoji");
    add<CitySequenceActionStartEffect>("StartEffect");
    add<CitySequenceActionStopEffect>("StopEffect");
    add<CitySequenceActionPlayShaderColorAnimation>("PlayShaderColorAnimation");
}

} // namespace ZOL
