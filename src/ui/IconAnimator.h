// Shows what the player collects: some icons burst out of the place, then fly to the bar of that resource, which counts
// up as they land.
//     IconAnimator::instance()->spawnCollectionIcon({.resourceType = "cSoftC", .resourceAmount = 100, .screenPos = p});
#pragma once

#include "client/VexoSingleton.h"
#include "defs/CurrencySet.h"
#include "platform/engine/Maths.h"
#include "platform/movie/Geometry.h"
#include "ui/ZOLIcon.h"

#include <cstdint>
#include <functional>
#include <list>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace ZOL {

class IconAnimator : public ClientCore::VexoSingleton<IconAnimator> {
public:
    // How it looks. The city's data bring their own.
    struct Effect {
        struct Sway { // a bend in the way: when (0 to 1), and how far aside
            float minTime, maxTime, minDist, maxDist;
        };
        struct Stretch { // slopes of the movement and sizes at its start and end
            float startRate, endRate, startScale, endScale;
        };
        int minNum = 4, maxNum = 7;                                                                          // icons
        float scatterTimeFirst = 0.25f, scatterTimeNext = 0.03f, mainTimeFirst = 0.5f, mainTimeNext = 0.06f; // s
        float scatterDist = 110;
        float scatterSpread = 30; // least angle between two, in degrees
        Stretch scatter{2, 0, 0.4f, 1}, main{0, 2, 1, 0.7f};
        std::vector<Sway> sway{{0, 0, 0, 0}, {0.4f, 0.6f, 20, 70}, {1, 1, 0, 0}};
    };
    static Effect effect;

    struct ResourceCollectedIcon {
        std::string resourceType;
        std::int64_t resourceAmount = 0; // this icon's share
        std::shared_ptr<ZOLIcon> icon;

    private:
        friend class IconAnimator;
        struct Bend {
            float time, amount;
        };
        float scatterDuration = 0, mainDuration = 0, time = 0; // s
        float scatterAngle = 0;
        movie::Point startPos, scatterPos, destPos, swayDir; // in the top HUD's units
        std::vector<Bend> sway;
        std::function<void(const ResourceCollectedIcon&)> onAnimComplete;
    };

    struct Collection {
        std::string resourceType; // a bar of the top HUD in any case, or what registerResourceDisplay knows
        std::int64_t resourceAmount = 0;
        std::optional<engine::Vector3> worldPos = {}; // where they come from: in the world,
        engine::Vector2 screenPos = {};               // or on the screen, in pixels from the lower left corner
        movie::Point offset = {}; // from there: where a building's icon stands, in the top HUD's units
        std::function<void(const ResourceCollectedIcon&)> onAnimComplete = {};
        std::function<std::shared_ptr<ZOLIcon>(const std::string& resourceType)> createFunc = {}; // without: currencies
        bool compensateHudText = true; // the bar shows the old amount until they land
    };
    // Nothing happens when that resource is shown nowhere.
    void spawnCollectionIcon(const Collection& collection);
    void flyToBars(const CurrencySet& earned, engine::Vector2 screenPos); // each of them
    // For resources that the top HUD doesn't have.
    void registerResourceDisplay(const std::string& resourceType, std::shared_ptr<movie::MovieClip> movieClip);

    void update2DIconMovement(float timeDelta); // every frame, by the top HUD

private:
    using Icons = std::list<ResourceCollectedIcon>;

    std::shared_ptr<movie::MovieClip> targetOf(const std::string& resourceType) const;
    static std::shared_ptr<ZOLIcon> _createIcon(const std::string& resourceType);
    static float pickAngle(const std::vector<float>& taken);
    static std::vector<ResourceCollectedIcon::Bend> pickSway();
    static void move(ResourceCollectedIcon& record);
    static float swayAt(const ResourceCollectedIcon& record, float way);
    void land(ResourceCollectedIcon& record);
    void dropStale();

    Icons _activeIcons; // in the order in which they came
    std::map<std::string, std::shared_ptr<movie::MovieClip>> _resourceDisplay;
    std::weak_ptr<movie::MovieClip> _hud; // in which they fly
    static bool _compensateHudText;       // of the latest collection, for all in flight
};

} // namespace ZOL
