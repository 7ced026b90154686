// Plays what happened on a trip, far away from the city: a place for each thing that happened, one beside the other,
// and a camera that goes along. It draws into a clip.
//     if (!_stage->play(0, scene, [this] { showResults(); })) ...      // there is nothing to see
//     _stage->update(dt);  if (_stage->isFinished()) ...
#pragma once

#include "city/scene/CitySequence.h"
#include "city/scene/VillagerUnit.h"
#include "render/preview/RenderToTexture.h"

#include <memory>
#include <string>
#include <vector>

namespace ZOL {

class ScavengeStage {
public:
    ScavengeStage(City& city, const Villager& villager, const ScavengeLocationDef& location,
                  const std::shared_ptr<movie::MovieClip>& clip);
    ~ScavengeStage();
    ScavengeStage(const ScavengeStage&) = delete;

    // False when the scene can't be shown. `onResults`: from now on its outcome may be told.
    bool play(int place, const ScavengeEventDef::VisConfig& scene, std::function<void()> onResults);
    void playEnd(const std::string& category); // at the last place
    void update(float dt);
    bool isFinished() const; // the camera is there, and all has been played
    void speedUp();          // until the next scene
    void calmDown();         // the figures alone

private:
    struct Place {
        engine::Ref<SequenceUnit> unit;
        engine::SceneObject* scenery = nullptr;
    };

    void loadScenery(const ScavengeLocationDef& location);
    void placeVillager();
    Vector3 getEventPos(float place, const Vector3& offset = {}) const;
    void takeOver(CityUnit& unit); // it isn't the city's, which may be hidden
    void leave(Place& place);
    void stopScene();
    void placeCamera();

    City& _city;
    engine::Ref<engine::SceneObject> _root;
    engine::Ref<VillagerUnit> _villager;                   // a copy of him
    std::vector<engine::Ref<engine::SceneObject>> _models; // scenery, used in turn
    std::size_t _curModelIdx = 0;
    Place _current, _previous;
    std::unique_ptr<CitySequenceOwner> _seqOwner;
    std::vector<engine::Ref<DynamicUnit>> _createdUnits;
    std::unique_ptr<RenderToTexture> _picture;

    int _place = 0;
    Vector3 _camOffset;        // from a place; that of the first scene
    float _transitionTime = 0; // s until the camera is there, and the scene begins
    bool _isOnTheWay = false;  // he still stands at the last place
    bool _fastForward = false;
};

} // namespace ZOL
