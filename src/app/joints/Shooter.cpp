#include "app/joints/Joints.h"
#include "client/FileCache.h"
#include "content/LoadProxy.h"
#include "hub/HubScreen.h"
#include "platform/engine/physics/Physics.h"
#include "shooter/campaign/PostCombatModalScreenSH.h"
#include "shooter/campaign/ShooterHubScreen.h"
#include "shooter/defs/ShooterArmorDefs.h"
#include "shooter/defs/ShooterDefs.h"
#include "shooter/defs/ShooterMissionDefs.h"
#include "shooter/mission/ShooterManager.h"
#include "shooter/play/ShooterScreen.h"
#include "shooter/targets/Target.h"
#include "tutorials/TutorialLinks.h"
#include "ui/IconHelper.h"
#include "ui/ScreenManager.h"
#include "ui/WorldPopupScreen.h"

namespace ZOL::Joints {

namespace {

void readGameData() {
    const auto defs = std::make_shared<std::shared_ptr<ShooterDefs>>(); // its weapons have a file of their own
    LoadProxy::reader("shooter").add([defs](const ObjectRef& data) {
        *defs = std::make_shared<ShooterDefs>();
        (*defs)->setFromJSONObject(*data);
    });
    LoadProxy::reader("weapons").add([defs](const ObjectRef& data) {
        (*defs)->initWeapons(*data);
        ShooterDefs::setInstance(*defs);
        ShooterMissionDefs::instance().init((*defs)->missions);
    });
    LoadProxy::reader("armor").add([](const ObjectRef& data) {
        const auto armor = std::make_shared<ShooterArmorDefs>();
        armor->initArmor(*data);
        ShooterArmorDefs::setInstance(armor);
    });
}

// The first one of that kind, or the one with that id.
WorldPopupScreen::Place followTarget(const std::string& definition, const std::string& id) {
    const auto mission = ShooterManager::running.lock();
    if (!mission) return {};
    const Target* target = definition.empty() ? nullptr : mission->getFirstTargetByType(definition);
    if (!target && !id.empty()) target = mission->getTargetByID(ShooterID(ShooterID::Factory::GetIntValue(id)));
    if (!target) return {};
    return [owner = std::weak_ptr(mission), target] {
        const auto now = ShooterManager::running.lock(); // targets end with their mission
        return now && now == owner.lock() ? engine::Vector3(target->getHeadPosition()) : engine::Vector3();
    };
}

template<class Gear>
IconHelper::Look lookOf(const std::shared_ptr<const Gear>& gear) {
    return gear ? IconHelper::Look{gear->rewardIcon.str(), gear->name.str()} : IconHelper::Look();
}

} // namespace

void fillShooter() {
    readGameData();
    ShooterMissionDefs::readDownloaded = [](const std::string& path) -> std::optional<std::string> {
        const std::string url = LoadProxy::instance()->makeUrl("kUrlCDN", path);
        if (!ClientCore::FileCache::hasCachedFile(url)) return std::nullopt;
        const auto bytes = ClientCore::FileCache::getCachedFile(url);
        return bytes ? std::optional(std::string(textOf(*bytes))) : std::nullopt;
    };
    ShooterObjectiveDef::isSightBlocked = [](Vec3 from, Vec3 to) {
        const engine::Vector3 start{from.x, from.y, from.z}, way = engine::Vector3{to.x, to.y, to.z} - start;
        return way.length() > 0 && engine::Physics::hitsAnything({start, way}, way.length());
    };
    HubScreen::openShooter = [](const HubScreen::Opening& opening) {
        using Sub = HubScreen::TabSubState;
        return ShooterHubScreen::factory(opening.subState == Sub::Shooter_Campaign    ? "map"
                                         : opening.subState == Sub::Shooter_Inventory ? "gear"
                                         : opening.subState == Sub::Shooter_Debug     ? "debug"
                                                                                      : "",
                                         opening.data);
    };
    ShooterScreen::showResults = [](ShooterScreen& finished) {
        ScreenManager::instance()->addScreenAtRoot(PostCombatModalScreenSH::factory(finished));
    };
    ShooterScreen::addTutorialChecks();
    WorldPopupScreen::followTarget = followTarget;
    TutorialLinks::doPause.add([](bool pause) {
        const auto mission = ShooterManager::running.lock();
        if (mission) pause ? mission->pauseWhenReady() : mission->resume();
    });
    ShooterManager::isStoryShown = [] {
        return ScreenManager::instance()->getScreenByTypeName("NarrativePopupScreen") != nullptr;
    };
    IconHelper::lookOfWeapon = [](std::string_view id) { return lookOf(ShooterDefs::instance()->getWeaponDef(id)); };
    IconHelper::lookOfArmor = [](std::string_view id) { return lookOf(ShooterArmorDefs::instance()->getDef(id)); };
}

} // namespace ZOL::Joints
