// A villager's figure. By itself it does what he does in the city: it works, waits at the gate, strolls, goes out to
// look for things and comes back, dies and is brought back to life.
#pragma once

#include "city/activities/ScavengeActivity.h"
#include "city/scene/CityGrid.h"
#include "city/scene/DynamicUnit.h"

namespace ZOL {

class VillagerUnit : public DynamicUnit {
public:
    enum class VisualState { Normal, Infected };
    enum class ConversationType { Initiation, Response };
    enum class DragState { Normal, Success, Failure };

    void onCreate(const CityUnitData& createData) override;
    void onPostCreate(const CityUnitData& createData) override;
    void onUpdate(float dt) override;
    void onDisable() override;
    void onEnable() override;
    void makeSelectable() override;
    void makeUnselectable() override;
    void villagersChanged() override;
    bool onPreSelect() override;
    void onSelected() override;
    void onDeselected() override;
    bool isHidden() const override;
    bool placementSnap() const override { return false; }
    Group getUnitGroup() const override { return kUnitGroup_Villager; }
    std::string ToString() const override;

    // ---- where he is
    std::shared_ptr<ScavengeActivity> getScavengeActivity() const;
    bool canVisuallyCollectScavenging() const;
    bool hasWalkedToScavengeBuilding() const { return _walkedToScavengeBuilding; }
    bool isInsideGate() const { return _insideGate; }
    void setInsideGate(bool inside) { _insideGate = inside; }
    bool isOutOfCity() const { return _outOfCity; }
    void leaveCity();
    void enterCity();
    // Runs in from outside. False when he is in the city.
    bool enterCity(const Vector3& destPos, BuildingPoint* point, QueueTargetCallback callback);
    const CityNode* spawnOutOfCIty(); // the tile where he waits outside; null: none
    void onScavengeCollected(const std::shared_ptr<ScavengeActivity>& activity);
    void checkSpawnWorking(); // to his place of work, when the city opens

    // ---- what becomes of him
    void onRevive();
    void onLevelUp();
    VisualState getVisualState() const { return VisualState::Normal; }
    bool isHired() const { return !temporary; }
    bool isNearDeadBody() const;
    void toggleColliders(bool selectable);

    // ---- looks (VillagerLooks.cpp)
    void initUnitModels() override;
    void postInitUnitModels() override;
    void destroyUnitModels() override;
    void updateTransform() override;
    void beginMove() override;
    void endMove() override;
    void regenerateMesh() { initUnitModels(); }
    void cloneFrom(VillagerUnit* target); // looks like him; null: like nobody
    void cleanupClone();
    void initWorkerProperties(); // the light of those who have work
    void tintVillager(const engine::Color& dirColor);
    void tintVillager(const engine::Color& dirColor, const engine::Color& ambientColor);
    void onDragFromStart(); // a copy of him is dragged
    void onDragFromEnd();
    void setDragOutline(DragState state);
    void setResponseEmoji(const std::string& emojiName) { responseEmoji = emojiName; }
    std::string chooseEmojiEffect(ConversationType convoType) const; // empty: none
    engine::Renderer* getFirstRenderer() const;

    VillagerPtr villager; // null for a copy of nobody
    engine::Color tintColour = engine::Color::white;

private:
    void playDeathInstant();
    void _teleportToScavengeCollection();
    void live();
    void goOnTrip(const ScavengeActivity& trip);
    void findSomethingToDo();
    bool shouldStopSequence() const;
    void _enableDropShadow(bool enabled);
    template<class T>
    T* home() const; // his building, if it is of that kind

    void updateDragEffect(float dt);
    void updateInjuredEffect(bool isShown);
    std::vector<std::string> getEmojiModifiers() const;

    bool _moving = false; // dragged
    bool _deathPlayed = false, _reviving = false;
    bool _outOfCity = false, _insideGate = false;
    bool _walkedToScavengeBuilding = false;
    bool _specialBehaviour = false; // a screen moves him
    bool _playedSelectedSequence = false;
    ResourcePtr _injuredEffect;
    engine::Ref<engine::SceneObject> _shownInjury;
    bool _injuredEffectActive = false;
    engine::ShaderPtr _dragEffectOldShader;
    Vector3 _dragEffectSmoothedPos;
    float _dragEffectVelRate = 0;
    std::string responseEmoji;
};

} // namespace ZOL
