// The map behind a campaign's missions: a road as a 3D model, and the missions' icons of the movie on its places.
//
// A model has "Translate/Locators/Missions", ".../Quests" and ".../Landmarks", whose children are the places in their
// order, and "Translate/Road_Bright", whose children light the road piece by piece.
#pragma once

#include "platform/engine/Ref.h"
#include "platform/engine/SceneObject.h"
#include "platform/movie/MovieClip.h"
#include "ui/UICamera.h"

#include <memory>
#include <string>
#include <vector>

namespace ZOL {

class MapCommon {
public:
    using Clip = std::shared_ptr<movie::MovieClip>;
    using Clips = std::vector<Clip>;

    static constexpr const char *kOverkey = "over", *kUnderkey = "under";

    MapCommon(const Clip& movieClip, const std::string& mapName);
    ~MapCommon() { detach(); }
    MapCommon(const MapCommon&) = delete;

    void UpdateTrack(const std::string& resourceName);
    void detach();

    // Without a model nothing is placed.
    void clearIcons();
    // The road is lit up to the current mission; −1: not at all.
    void setMissionIcons(const Clips& missionIcons, const Clip& currentMarker, int currentMission, bool allComplete,
                         int segmentsPerMission);
    void SetQuestIconns(const Clips& questIcons);
    void SetMapLandMarks(const Clips& landmarkIcons);
    void OrderIconsByHeight(); // the lower ones lie on top, and the current mission above all
    void placeIcon(const Clip& clip, movie::Point screenPos);

    class Land;
    class MapObject {
    public:
        static constexpr const char *kpath_defaultResourcePath = "MapCommon/CA_chapter_1",
                                    *kpath_locatorMission = "Translate/Locators/Missions",
                                    *kpath_locatorQuest = "Translate/Locators/Quests",
                                    *kpath_locatorLandmark = "Translate/Locators/Landmarks",
                                    *kpath_roadSegments = "Translate/Road_Bright";

        // Null when there is no such model and no default one, or it lacks missions or road.
        static std::unique_ptr<MapObject> factory(const std::string& resourceName, engine::Camera* renderCam,
                                                  float expectedScreenRatio);
        ~MapObject();
        MapObject(const MapObject&) = delete;

        // Shares of the map, y upwards.
        movie::Point GetSwfPos_MissionIcons(int index, int segmentsPerMission) const;
        movie::Point GetSwfPos_Quests(int index) const;
        movie::Point GetSwfPos_Landmarks(int index, bool& onTop) const;
        void SetRoadFill(int index, bool allComplete, int segmentsPerMission);
        engine::SceneObject* object() const { return _mapRef.get(); }

        // The map is laid out for a screen of that width to height; a wider one shows more at its sides.
        static movie::Point WorldToSWFViewport(const engine::SceneObject& place, const engine::Camera& camera,
                                               float expectedScreenRatio);

    private:
        MapObject(engine::SceneObject* map, engine::Camera* renderCam, float expectedScreenRatio);
        static const engine::SceneObject& GetLocatorTransform(const engine::SceneObject& locatorParent, int index);
        movie::Point positionOf(const engine::SceneObject* locatorParent, int index) const;

        engine::Ref<engine::SceneObject> _mapRef, _locatorsParent_Missions, _locatorsParent_Quests,
            _locatorsParent_Landmarks, _segmentsParent;
        engine::Ref<engine::Camera> _uiCam;
        const float _expectedScreenRatio; // width to height of the movie's map
    };

private:
    void placeMission(const Clip& icon, movie::Point place);

    Clip _iconParent, _currentIcon;
    std::unique_ptr<UIOrthCamera> _UIOrthCamera;
    std::unique_ptr<MapObject> _currentMap;
    std::shared_ptr<Land> _land;
    float _uiScreenWidth = 0, _uiScreenHeight = 0;
};

} // namespace ZOL
