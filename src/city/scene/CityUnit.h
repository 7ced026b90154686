// Whatever stands or walks in the city's scene: buildings, people, zombies. City makes them from a definition, updates
// them every frame and tells them what has happened to them; a unit that is destroyed tests as gone.
//
// Places are counted in tiles (localPosition); the scene is drawn at the scale of its distance (worldPosition).
#pragma once

#include "city/activities/Activity.h"
#include "city/defs/CityUnitDef.h"
#include "city/state/UserCityDef.h"
#include "content/ResourceManager.h"
#include "platform/engine/drawing/Renderer.h"
#include "platform/engine/physics/Collider.h"
#include "render/GameAudioManager.h"
#include "render/model/AnimEvent.h"

#include <map>
#include <string>
#include <vector>

namespace ZOL {

using engine::Quaternion;
using engine::Vector3;

class City;
class Villager;

// What a unit is made with.
struct CityUnitData {
    CityUnitPtr cityDef; // its entry in the layout, if it has one
    std::vector<ActivityPtr> activities;
    VillagerPtr villager;
    ActivityPtr activity;
    bool special = false; // a screen moves it, not the city
};

class CityUnit : public engine::Referable, public IAnimEventHandler {
public:
    enum Group : int {
        kUnitGroup_None,
        kUnitGroup_Building,
        kUnitGroup_Villager,
        kUnitGroup_Npc,
        kUnitGroup_Temp,
        kUnitGroup_Sequence
    };

    // ---- its life, in this order. City sets the first fields before, places it between the first two, and keeps it
    // updated until it has finished its destruction.
    virtual void onCreate(const CityUnitData& createData);
    virtual void onPostCreate(const CityUnitData& createData);
    virtual void onAttached() { temporary = false; } // now it belongs to the layout
    virtual void onUpdate(float /*dt*/) {}
    virtual void startDestroy();
    virtual void finishDestroy();
    virtual void destroy(bool instant);

    // ---- place
    virtual void setPosition(int gridX, int gridZ);
    virtual void setPosition(const Vector3& position);
    virtual void setRotation(const Quaternion& rotation);
    virtual void setScale(const Vector3& scale);
    virtual void updateTransform();

    // ---- model
    virtual std::string getModelPath(); // empty: none
    virtual void initUnitModels();
    virtual void postInitUnitModels();
    virtual void destroyUnitModels();

    // ---- shown or not
    virtual void onRegionChanged(int regionIdx);
    virtual void onDisable();
    virtual void onEnable();
    virtual bool isHidden() const { return false; }

    // ---- under the finger
    virtual void makeSelectable() { selectable = true; }
    virtual void makeUnselectable() { selectable = false; }
    virtual bool isSelectable() const { return selectable; }
    virtual bool onPreSelect() { return false; } // true: the tap is used up
    virtual void onSelected();
    virtual void onDeselected();
    virtual void setSelectedShader(bool /*enabled*/) {}
    virtual void setAdditiveColour(const engine::Color& /*colour*/) {}
    virtual void tryFocusCamera();
    virtual void focusCamera();
    virtual void beginMove() {}
    virtual void onMovePosition() {}
    virtual void endMove() {}
    virtual bool placementSnap() const { return true; } // moves tile by tile

    // ---- what the city tells it
    virtual void onUnitBuilt() {}
    virtual void onActivityUpdated(const ActivityPtr&) {}
    virtual void onActivityComplete(const ActivityPtr&) {}
    virtual void onActivityTaskStarted(const ActivityPtr&) {}
    virtual void villagersChanged() {}

    // ---- sounds
    void playAmbientSFX();
    void stopAmbientSFX();
    void playActivitySFX();
    void stopActivitySFX();
    void playDestroySFX();

    virtual Group getUnitGroup() const { return kUnitGroup_None; }
    bool isBuilding() const { return getUnitGroup() == kUnitGroup_Building; }
    bool isVillager() const { return getUnitGroup() == kUnitGroup_Villager; }
    bool isNpc() const { return getUnitGroup() == kUnitGroup_Npc; }
    float getCollisionRadius() const;
    virtual std::string ToString() const;

    void triggerEvent(const AnimEvent& curEvent) override; // of its clips: effects

    City* city = nullptr;
    const CityUnitDef* unitDef = nullptr;
    CityUnitPtr cityDef;
    SGuid unitGUID; // none: only who has made it knows it
    int region = 0;
    int x = 0, z = 0; // its tile; of a building the lowest one
    int variation = 0;
    bool selected = false;
    bool temporary = false; // not part of the layout
    bool enabled = true, selectable = true;
    bool preview = false; // being placed
    bool destroying = false;
    engine::Ref<engine::SceneObject> unitObj;   // named like its kind
    engine::Ref<engine::SceneObject> transform; // what moves: unitObj, or a figure's own object
    Vector3 localPosition, localScale = Vector3::one, worldPosition;
    Quaternion localRotation;
    engine::Ref<engine::SceneObject> unitModels;
    std::vector<engine::Ref<engine::Renderer>> unitRenderers; // its drop shadow aside
    engine::Ref<engine::BoxCollider> unitCollider;
    Vector3 colliderSize;
    int modelVariationIndex = -1; // any

protected:
    friend class City;

    void _findUnitRenderers();
    void _findGPUSkinRenderer();
    // On all materials of the model.
    engine::ShaderPtr _setModelShader(const std::string& shaderName); // gives the one before
    engine::ShaderPtr _setModelShader(const engine::ShaderPtr& shader);
    void _setModelShaderProps(const ObjectRef& props);
    void _setModelShaderColor(std::string_view name, const engine::Color& color);
    template<class Use>
    void eachMaterial(const Use& use) {
        for (const auto& renderer : unitRenderers)
            if (renderer)
                for (const engine::MaterialPtr& material : renderer->ownMaterials())
                    if (material) use(*material);
    }
    static std::string randomModel(const std::vector<std::string>& models); // empty: there is none

    std::string modelPath;

private:
    SoundPlaybackNodePtr _ambientSound, _activitySound;
    std::map<std::string, ResourcePtr> _loadedShaders;
};
using CityUnitRef = engine::Ref<CityUnit>;

// Without a place, or at the object that makes it. Empty names play nothing.
SoundPlaybackNodePtr playCitySound(const std::string& name, engine::SceneObject* at = nullptr);

} // namespace ZOL
