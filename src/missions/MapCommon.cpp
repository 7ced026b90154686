#include "missions/MapCommon.h"

#include "client/RenderTextureUtil.h"
#include "content/ResourceManager.h"
#include "core/Log.h"
#include "platform/engine/drawing/Display.h"
#include "platform/engine/drawing/SceneLighting.h"
#include "platform/movie/draw/Painter.h"
#include "render/camera/CameraManager.h"
#include "ui/UIUtil.h"

#include <algorithm>

namespace ZOL {

using engine::SceneObject;
using movie::MovieClip;
using movie::Point;
namespace Log = QuenCore::Log;

// ---- the model

std::unique_ptr<MapCommon::MapObject>
MapCommon::MapObject::factory(const std::string& resourceName, engine::Camera* renderCam, float expectedScreenRatio) {
    ResourceManager& resources = *ResourceManager::instance();
    SceneObject* map = resources.tempLoadGameObject(resourceName);
    if (!map) {
        Log::Warn("no map resource (" + resourceName + ") found, using default map");
        map = resources.tempLoadGameObject(kpath_defaultResourcePath);
    }
    if (!map) return nullptr;
    std::unique_ptr<MapObject> made(new MapObject(map, renderCam, expectedScreenRatio));
    return made->_locatorsParent_Missions && made->_segmentsParent ? std::move(made) : nullptr;
}

MapCommon::MapObject::MapObject(SceneObject* map, engine::Camera* renderCam, float expectedScreenRatio)
    : _mapRef(map), _locatorsParent_Missions(map->find(kpath_locatorMission)),
      _locatorsParent_Quests(map->find(kpath_locatorQuest)),
      _locatorsParent_Landmarks(map->find(kpath_locatorLandmark)), _segmentsParent(map->find(kpath_roadSegments)),
      _uiCam(renderCam), _expectedScreenRatio(expectedScreenRatio) {
    map->setPosition({});
}

MapCommon::MapObject::~MapObject() {
    if (_mapRef) ResourceManager::instance()->destroyGameObject(*_mapRef);
}

const SceneObject& MapCommon::MapObject::GetLocatorTransform(const SceneObject& locatorParent, int index) {
    if (const SceneObject* locator = locatorParent.child(index)) return *locator;
    Log::Warn("requested locator index is greater than given locators children");
    return locatorParent;
}

Point MapCommon::MapObject::WorldToSWFViewport(const SceneObject& place, const engine::Camera& camera,
                                               float expectedScreenRatio) {
    const engine::Vector3 seen = camera.worldToViewport(place.position());
    return {(seen.x - 0.5f) * (camera.aspect() / expectedScreenRatio) + 0.5f, seen.y};
}

Point MapCommon::MapObject::positionOf(const SceneObject* locatorParent, int index) const {
    if (!locatorParent || !_uiCam) return {};
    return WorldToSWFViewport(GetLocatorTransform(*locatorParent, index), *_uiCam, _expectedScreenRatio);
}

Point MapCommon::MapObject::GetSwfPos_MissionIcons(int index, int segmentsPerMission) const {
    return positionOf(_locatorsParent_Missions, index * segmentsPerMission);
}

Point MapCommon::MapObject::GetSwfPos_Quests(int index) const { return positionOf(_locatorsParent_Quests, index); }

Point MapCommon::MapObject::GetSwfPos_Landmarks(int index, bool& onTop) const {
    const SceneObject* parent = _locatorsParent_Landmarks;
    onTop = parent && GetLocatorTransform(*parent, index).name.find(kOverkey) != std::string::npos;
    return positionOf(parent, index);
}

void MapCommon::MapObject::SetRoadFill(int index, bool allComplete, int segmentsPerMission) {
    for (int k = 0; _segmentsParent && k < _segmentsParent->childCount(); k++)
        _segmentsParent->child(k)->setActive(allComplete || k <= index * segmentsPerMission);
}

// ---- what is seen of it

// The model as the window's lowest picture, which is taken once: nothing in it moves.
class MapCommon::Land : public movie::DisplayObject {
public:
    explicit Land(engine::Camera* camera) : _camera(camera) {}

    // Again whenever something in it has changed.
    void show(const MapObject* map) {
        _map = map ? map->object() : nullptr;
        _isNew = true;
    }

protected:
    void draw(movie::Painter& painter) override {
        // Pictures fade out over the last pixel: half of it lies outside, so that they begin with the window.
        const movie::Rect pixels{-0.5f, -0.5f, float(engine::Display::width()) + 1,
                                 float(engine::Display::height()) + 1};
        const movie::Rect window = painter.matrix().inverse().apply(pixels);
        if (std::exchange(_window, window) != window) _isNew = _ground.stale = _cache.stale = true;
        if (std::exchange(_isNew, false) && _map && _camera) {
            // Ambient light holds for all worlds: this may be that of a city or a hunt.
            const auto light = std::exchange(engine::sceneLighting().ambient, engine::Color::white);
            _picture = RenderTextureUtil::drawStill(*_map, *_camera);
            engine::sceneLighting().ambient = light;
        }
        // Below a plain colour no world is drawn.
        painter.figure(_ground, {.box = window, .fill = movie::Fill(engine::Color::black)});
        if (_map) painter.picture(_cache, _picture, window, {0, 0, 1, 1}, false);
    }

    // No part of the screen's size, and nothing to press.
    movie::Extent measure() const override { return {}; }
    movie::DisplayObject* pick(Point) override { return nullptr; }
    bool covers(Point) const override { return false; }
    void addToMask(const movie::Matrix&, movie::MaskOutline&) const override {}

private:
    engine::Ref<engine::Camera> _camera;
    engine::Ref<SceneObject> _map;
    engine::RenderTexturePtr _picture;
    movie::Rect _window;
    movie::MeshCache _ground, _cache;
    bool _isNew = false;
};

// ---- the map

MapCommon::MapCommon(const Clip& movieClip, const std::string& mapName)
    : _iconParent(UIUtil::findUIElem<MovieClip>(movieClip, "map/contents")) {
    if (const auto area = UIUtil::findUIElem(movieClip, "map/scroll_collider")) {
        _uiScreenWidth = area->width();
        _uiScreenHeight = area->height();
    }
    if (const auto background = UIUtil::findUIElem(movieClip, "bg")) background->mouseEnabled = false;
    constexpr float kFar = 10, kHalfHeight = 5, kAspectOfScreen = 0;
    _UIOrthCamera = std::make_unique<UIOrthCamera>(
        kFar, kHalfHeight, kAspectOfScreen, engine::Color::black,
        [](engine::Camera& camera) { CameraManager::instance()->removeCamera(&camera); });
    CameraManager::instance()->pushCamera(_UIOrthCamera->camera());
    _land = std::make_shared<Land>(_UIOrthCamera->camera());
    movieClip->addChildAt(_land, 0);
    UpdateTrack(mapName);
}

void MapCommon::UpdateTrack(const std::string& resourceName) {
    _currentMap.reset();
    const float ratio = _uiScreenHeight > 0 ? _uiScreenWidth / _uiScreenHeight : 1;
    _currentMap = MapObject::factory(resourceName, _UIOrthCamera->camera(), ratio);
    _land->show(_currentMap.get());
}

void MapCommon::detach() {
    _land->detach();
    _UIOrthCamera.reset();
    _currentMap.reset();
}

void MapCommon::clearIcons() {
    if (_iconParent) _iconParent->removeAllChildren();
    _currentIcon = nullptr;
}

void MapCommon::placeIcon(const Clip& clip, Point screenPos) {
    if (!_iconParent || !clip) return;
    _iconParent->addChild(clip);
    clip->setPosition(screenPos.x * _uiScreenWidth, (1 - screenPos.y) * _uiScreenHeight);
}

// All of a mission stays on the screen; tall phones don't show the map's sides. Its name is wider than its sign, so
// it stands aside where it must.
void MapCommon::placeMission(const Clip& icon, Point place) {
    placeIcon(icon, place);
    if (!icon || !_iconParent || !_iconParent->stage()) return;
    const float window = UIUtil::getGlobalScreenSize(_iconParent->stage()).x;
    const float left = _iconParent->globalToLocal({0, 0}).x, right = _iconParent->globalToLocal({window, 0}).x;
    const auto inside = [&](float x, float half) { return std::min(std::max(x, left + half), right - half); };
    if (const auto number = UIUtil::findUIElem(icon, "content/levelnum_txt")) // at its left edge
        icon->setX(inside(icon->x(), -number->x()));
    const auto name = UIUtil::findUIElem(icon, "content/levelname_txt"),
               ground = UIUtil::findUIElem(icon, "content/name_ground");
    if (!name || !ground) return;
    const float aside = inside(icon->x(), ground->width() / 2) - icon->x();
    for (const auto& part : {name, ground, UIUtil::findUIElem(icon, "content/txt_elite")}) // below: what today has left
        if (part) part->setX(part->x() + aside);
}

void MapCommon::setMissionIcons(const Clips& missionIcons, const Clip& currentMarker, int currentMission,
                                bool allComplete, int segmentsPerMission) {
    if (!_currentMap) return;
    for (std::size_t i = 0; i < missionIcons.size(); i++)
        placeMission(missionIcons[i], _currentMap->GetSwfPos_MissionIcons(int(i), segmentsPerMission));
    if (currentMission >= 0 && currentMission < std::ssize(missionIcons))
        _currentIcon = missionIcons[std::size_t(currentMission)];
    if (_currentIcon && currentMarker) {
        constexpr float kAboveIcon = 19; // so the icon lies on top
        _iconParent->addChild(currentMarker);
        currentMarker->setPosition(_currentIcon->x(), _currentIcon->y() - kAboveIcon);
    }
    _currentMap->SetRoadFill(currentMission, allComplete, segmentsPerMission);
    _land->show(_currentMap.get());
}

void MapCommon::SetQuestIconns(const Clips& questIcons) {
    constexpr float kAboveRoad = 0.02f; // the time left stands above the icons on the road
    for (std::size_t i = 0; _currentMap && i < questIcons.size(); i++) {
        const Point place = _currentMap->GetSwfPos_Quests(int(i));
        placeMission(questIcons[i], {place.x, place.y + kAboveRoad});
    }
}

void MapCommon::SetMapLandMarks(const Clips& landmarkIcons) {
    for (std::size_t i = 0; _currentMap && i < landmarkIcons.size(); i++) {
        bool onTop = false;
        const Point place = _currentMap->GetSwfPos_Landmarks(int(i), onTop);
        landmarkIcons[i]->name = onTop ? kOverkey : kUnderkey;
        placeIcon(landmarkIcons[i], place);
    }
}

void MapCommon::OrderIconsByHeight() {
    if (!_iconParent) return;
    std::vector<std::shared_ptr<movie::DisplayObject>> icons;
    for (int i = 0; i < _iconParent->childCount(); i++) icons.push_back(_iconParent->childAt(i));
    std::ranges::stable_sort(icons, {}, [](const auto& icon) { return icon->y(); });
    for (const auto& icon : icons) _iconParent->addChild(icon);
    if (_currentIcon) _iconParent->addChild(_currentIcon); // its name is the largest
}

} // namespace ZOL
