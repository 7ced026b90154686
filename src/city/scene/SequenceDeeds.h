// The steps of a scene that change who plays in it, what becomes of them, and what is seen and heard.
#pragma once

#include "city/scene/CitySequenceAction.h"
#include "platform/engine/Maths.h"

namespace ZOL {

// ---- who plays

class CitySequenceActionSpawnUnit : public CitySequenceAction {
public:
    void trigger(CitySequenceOwner& owner, CitySequenceInstance& instance) const override;
    void finishSequence(CitySequenceOwner& owner, CitySequenceInstance& instance) const override;
    bool isTemporary() const { return spawnType == "Temporary"; } // it goes with the scene

    std::string unitType, spawnType;
    std::string spawnPoint; // of the owner's target; empty: beside the first one
    std::int32_t spawnIndex = 0;
    ObjectRef createData; // of a villager

    REFLECTED_VIRTUAL(CitySequenceActionSpawnUnit);

protected:
    void placeAtPoint(const CitySequenceOwner& owner, DynamicUnit& unit) const;
};

class CitySequenceActionSpawnVillager : public CitySequenceActionSpawnUnit {
public:
    void trigger(CitySequenceOwner& owner, CitySequenceInstance& instance) const override;
    void deserialised();
    REFLECTED_VIRTUAL(CitySequenceActionSpawnVillager);
};

class CitySequenceActionDestroyUnit : public CitySequenceAction {
public:
    void trigger(CitySequenceOwner& owner, CitySequenceInstance& instance) const override;
    REFLECTED_VIRTUAL(CitySequenceActionDestroyUnit);
};

// Waits, for its duration at most, until somebody of that kind can join in.
class CitySequenceActionJoinUnit : public CitySequenceAction {
public:
    bool update(CitySequenceOwner& owner, CitySequenceInstance& instance, float timeDelta) const override;

    std::string unitType;

    REFLECTED_VIRTUAL(CitySequenceActionJoinUnit);
};

// Its people go over to the scene that has waited longest for somebody to join.
class CitySequenceActionLeaveForWaitingSequence : public CitySequenceAction {
public:
    void trigger(CitySequenceOwner& owner, CitySequenceInstance& instance) const override;
    REFLECTED_VIRTUAL(CitySequenceActionLeaveForWaitingSequence);
};

class CitySequenceActionHurtVillager : public CitySequenceAction {
public:
    void trigger(CitySequenceOwner& owner, CitySequenceInstance& instance) const override;

    std::int32_t damage = 0, minHealth = 0; // that is left to him

    REFLECTED_VIRTUAL(CitySequenceActionHurtVillager);
};

class CitySequenceActionGetZombieReward : public CitySequenceAction {
public:
    void trigger(CitySequenceOwner& owner, CitySequenceInstance& instance) const override;
    REFLECTED_VIRTUAL(CitySequenceActionGetZombieReward);
};

// Tells whoever plays the scene on a screen that its results may be shown.
class CitySequenceActionTriggerResults : public CitySequenceAction {
public:
    void trigger(CitySequenceOwner& owner, CitySequenceInstance& instance) const override;
    REFLECTED_VIRTUAL(CitySequenceActionTriggerResults);
};

class CitySequenceActionSetProp : public CitySequenceAction {
public:
    void trigger(CitySequenceOwner& owner, CitySequenceInstance& instance) const override;

    std::string prop;
    std::string itemType; // the prop of what a villager wears of that type instead

    REFLECTED_VIRTUAL(CitySequenceActionSetProp);
};

class CitySequenceActionSetToolItemProp : public CitySequenceActionSetProp {
public:
    CitySequenceActionSetToolItemProp() { itemType = Villager::kItemType_Tool; }
    REFLECTED_VIRTUAL(CitySequenceActionSetToolItemProp);
};

// ---- buildings and the gate

class CitySequenceActionOpenBuilding : public CitySequenceAction {
public:
    void trigger(CitySequenceOwner& owner, CitySequenceInstance& instance) const override;
    REFLECTED_VIRTUAL(CitySequenceActionOpenBuilding);
};

class CitySequenceActionCloseBuilding : public CitySequenceAction {
public:
    void trigger(CitySequenceOwner& owner, CitySequenceInstance& instance) const override;
    REFLECTED_VIRTUAL(CitySequenceActionCloseBuilding);
};

class CitySequenceActionWaitForGate : public CitySequenceAction {
public:
    bool update(CitySequenceOwner& owner, CitySequenceInstance& instance, float timeDelta) const override;
    REFLECTED_VIRTUAL(CitySequenceActionWaitForGate);
};

class CitySequenceActionEnterCity : public CitySequenceAction {
public:
    void trigger(CitySequenceOwner& owner, CitySequenceInstance& instance) const override;
    REFLECTED_VIRTUAL(CitySequenceActionEnterCity);
};

class CitySequenceActionLeaveCity : public CitySequenceAction {
public:
    void trigger(CitySequenceOwner& owner, CitySequenceInstance& instance) const override;
    REFLECTED_VIRTUAL(CitySequenceActionLeaveCity);
};

class CitySequenceActionSetInsideGate : public CitySequenceAction {
public:
    void trigger(CitySequenceOwner& owner, CitySequenceInstance& instance) const override;
    REFLECTED_VIRTUAL(CitySequenceActionSetInsideGate);
};

class CitySequenceActionSetOutsideGate : public CitySequenceAction {
public:
    void trigger(CitySequenceOwner& owner, CitySequenceInstance& instance) const override;
    REFLECTED_VIRTUAL(CitySequenceActionSetOutsideGate);
};

// ---- what is seen and heard

class CitySequenceActionPlayAnim : public CitySequenceAction {
public:
    void trigger(CitySequenceOwner& owner, CitySequenceInstance& instance) const override;
    bool update(CitySequenceOwner& owner, CitySequenceInstance& instance, float timeDelta) const override;

    std::string anim;
    std::string wait;                            // "WaitForAnim": its duration begins at the animation's end
    std::string wrapMode;                        // "Loop"
    std::vector<std::string> animList, skipList; // what follows it; whoever plays one of these goes on with it
    float animSpeed = 0;                         // 0: as usual

    REFLECTED_VIRTUAL(CitySequenceActionPlayAnim);

private:
    bool goesOn(const DynamicUnit& unit) const; // with what it plays
    float speed(const CitySequenceOwner& owner) const;
};

// A sound at one moment of an animation, as long as the scene lasts.
class CitySequenceActionAddSoundEvent : public CitySequenceAction {
public:
    void trigger(CitySequenceOwner& owner, CitySequenceInstance& instance) const override;

    std::string anim, sound;
    std::string genderedSound; // "Male" or "Female" follows
    float time = 0;

    REFLECTED_VIRTUAL(CitySequenceActionAddSoundEvent);
};

class CitySequenceActionPlaySound : public CitySequenceAction {
public:
    void trigger(CitySequenceOwner& owner, CitySequenceInstance& instance) const override;

    std::string sound;

    REFLECTED_VIRTUAL(CitySequenceActionPlaySound);
};

class CitySequenceActionPlayGenderedSound : public CitySequenceAction {
public:
    void trigger(CitySequenceOwner& owner, CitySequenceInstance& instance) const override;

    std::string sound;

    REFLECTED_VIRTUAL(CitySequenceActionPlayGenderedSound);
};

class CitySequenceActionPlayEmoji : public CitySequenceAction {
public:
    void trigger(CitySequenceOwner& owner, CitySequenceInstance& instance) const override;

    std::string type; // "response": to what the other one has shown

    REFLECTED_VIRTUAL(CitySequenceActionPlayEmoji);
};

class CitySequenceActionStartEffect : public CitySequenceAction {
public:
    void preloadResources() const override;
    void unloadResources() const override;
    void trigger(CitySequenceOwner& owner, CitySequenceInstance& instance) const override;

    std::string effect;
    std::string target; // "unit": on people; empty: on the place; else one of its points
    std::string bone;   // of people
    Vec3 offset, rot;   // degrees
    Vec3 destOffset;    // of effects that travel to the other one

    REFLECTED_VIRTUAL(CitySequenceActionStartEffect);
};

class CitySequenceActionStopEffect : public CitySequenceAction {
public:
    void trigger(CitySequenceOwner& owner, CitySequenceInstance& instance) const override;

    std::string effect, target;

    REFLECTED_VIRTUAL(CitySequenceActionStopEffect);
};

class CitySequenceActionPlayShaderColorAnimation : public CitySequenceAction {
public:
    void trigger(CitySequenceOwner& owner, CitySequenceInstance& instance) const override;

    std::string propertyName;
    float length = 0; // s
    ColorRGBA fromColor, toColor;

    REFLECTED_VIRTUAL(CitySequenceActionPlayShaderColorAnimation);
};

} // namespace ZOL
