// What lessons do in a mission of the shooter: they hold it, its targets or the player, and show him whom to look at.
#include "core/Log.h"
#include "defs/TutorialInterests.h"
#include "platform/engine/Scene.h"
#include "player/ConditionChecks.h"
#include "render/camera/GameCamera.h"
#include "shooter/hud/AlertSystem.h"
#include "shooter/level/SProp.h"
#include "shooter/mission/ShootEvent.h"
#include "shooter/model/ShooterModel.h"
#include "shooter/play/ShooterScreen.h"
#include "shooter/targets/MovementSlots.h"
#include "shooter/targets/TargetUtils.h"
#include "tutorials/FocusSteps.h"
#include "tutorials/GameSteps.h"
#include "tutorials/TutorialScreen.h"
#include "tutorials/model/TutorialManager.h"
#include "ui/ScreenManager.h"

#include <cmath>

namespace ZOL {

using engine::Vector3;

namespace {

// Null unless a mission is loaded.
ShooterScreen* screen() {
    auto* open = ScreenManager::instance()->getFirstScreen<ShooterScreen>();
    return open && open->mission() ? open : nullptr;
}
// Null before he is there.
ShooterPlayer* playerOf(const ShooterScreen* mission) { return mission ? mission->mission()->thisPlayer : nullptr; }

TargetUtils::Focus focusOf(const ShooterScreen& mission, const std::string& def, std::int32_t id) {
    return TargetUtils::getFocusTarget(*mission.mission(), def.empty() ? Text() : Text(def), id);
}

} // namespace

// Does nothing without a mission and its player.
class ShooterCommand : public TutorialCommand {
public:
    void execute(StateData& data) final {
        ShooterScreen* mission = screen();
        if (ShooterPlayer* player = playerOf(mission)) run(data, *mission, *mission->mission(), *player);
    }

protected:
    virtual void run(StateData& data, ShooterScreen& screen, ShooterManager& mission, ShooterPlayer& player) = 0;
    // Calls it with the key's value, if the step has it.
    template<class Set>
    void setFlag(const char* key, const Set& set) const {
        if (has(key)) set(flag(key));
    }
    void setFlag(const char* key, bool& what) const {
        if (has(key)) what = flag(key);
    }
};

// A TUTORIAL_STEP that is one of these.
#define SHOOTER_STEP(Class, name)                                                                                      \
    class Class : public ShooterCommand {                                                                              \
        void run(StateData&, ShooterScreen&, ShooterManager&, ShooterPlayer&) override;                                \
                                                                                                                       \
    public:                                                                                                            \
        REFLECTED_VIRTUAL(Class);                                                                                      \
    };                                                                                                                 \
    TUTORIAL_COMMAND(Class, name);                                                                                     \
    void Class::run([[maybe_unused]] StateData& data, [[maybe_unused]] ShooterScreen& screen,                          \
                    [[maybe_unused]] ShooterManager& mission, [[maybe_unused]] ShooterPlayer& player)

// ---- the mission

SHOOTER_STEP(ShootPauseShooterCommand, "sPauseShooter") {
    setFlag("pause", [&](bool pause) { screen.hold(pause); });
    setFlag("pauseControlActive", screen.pauseControlActive);
}

SHOOTER_STEP(ShootManagerEditCommand, "sManagerEdit") {
    setFlag("targetLogic", [&](bool on) { mission.enableTargetLogic(on); });
    setFlag("eventListen", [&](bool on) { mission.enableTutorialEvents(on); });
    setFlag("objectiveFreeze", [&](bool on) { mission.disableObjectives(on); });
    setFlag("gameCamFreeze", [&](bool on) { mission.disableGameCamera(on); });
}

SHOOTER_STEP(ShootSetTimeScaleCommand, "sSetTimeScale") {
    if (has("scale")) mission.forceTimeScale(SFix::Parse(createData->get("scale")));
    if (has("weaponScale")) mission.forceWeaponTimeScale(SFix::Parse(createData->get("weaponScale")));
}

SHOOTER_STEP(ShootWinCommand, "sWin") { mission.cheatForceFinishWin(); }

// ---- the player

SHOOTER_STEP(ShootKillPlayerCommand, "sKillPlayer") { player.Kill(); }

SHOOTER_STEP(ShootFreezePlayer, "sFreezePlayer") {
    setFlag("view", player.viewFreeze);
    setFlag("control", player.controlFreeze);
    setFlag("shoot", player.shootFreeze);
    setFlag("ability", player.abilityFreeze);
    setFlag("zoom", player.zoomFreeze);
    screen.updateZoomControl();
}

SHOOTER_STEP(ShootPowerupPlayer, "sPowerupPlayer") {
    setFlag("ability", player.powerAbilityEndless);
    setFlag("ammo", player.powerAmmoInfinite);
    setFlag("noCriticals", player.powerNoCriticals);
    setFlag("allCriticals", player.powerAllCriticals);
    setFlag("invincible", player.powerInvincible);
    setFlag("viewCamWorldOffset", player.powerViewCamWorldOffset);
}

SHOOTER_STEP(ShootPlayerWeaponEdit, "sPlayerWeaponEdit") {
    if (!has("zoom") || !player.getActiveWeapon()) return;
    player.getActiveWeapon()->SetZoomByPercentage(number("zoom"));
    screen.matchSliderToZoom();
}

// Where he can look: around a target, or at angles of the step's own. "reset" gives back what the objective allows.
class ShootPlayerRestrictions : public ShooterCommand {
public:
    std::string focusDef;
    std::int32_t focusId = 0;
    float angleX = 0, angleY = 0, sizeX = 0, sizeY = 0;
    bool reset = false;
    REFLECTED_VIRTUAL(ShootPlayerRestrictions);

private:
    void run(StateData&, ShooterScreen& screen, ShooterManager&, ShooterPlayer& player) override {
        if (!focusDef.empty() || focusId != -1) {
            if (Target* target = focusOf(screen, focusDef, focusId).target) player.setDynamicViewRestriction(target);
        } else {
            player.forceCustomViewRestriction(angleX, angleY, sizeX, sizeY);
        }
        if (reset) player.restoreViewRestrictions();
    }
};
TUTORIAL_COMMAND(ShootPlayerRestrictions, "sPlayerRestrictions", FIELD(focusDef), FIELD(focusId), FIELD(angleX),
                 FIELD(angleY), FIELD(sizeX), FIELD(sizeY), FIELD(reset));

// Pulls his view there.
class ShootPlayerRotateCommand : public ShooterCommand {
public:
    std::string focusDef;
    std::int32_t focusId = -1;
    Vector3 focusDir;
    REFLECTED_VIRTUAL(ShootPlayerRotateCommand);

private:
    void run(StateData&, ShooterScreen& screen, ShooterManager&, ShooterPlayer& player) override {
        if (focusDef.empty() && focusId == -1) return player.pullView(focusDir);
        const TargetUtils::Focus focus = focusOf(screen, focusDef, focusId);
        if (focus.target) return player.pullView((focus.pos - player.headPos).normalized());
        Log::Error("Couldn't find specified target to focus on");
        TutorialManager::sendInterest(TutorialInterests::kShooterPlayerPullFinished, nullptr);
    }
};
TUTORIAL_COMMAND(ShootPlayerRotateCommand, "sPlayerRotate", FIELD(focusDef), FIELD(focusId), FIELD(focusDir));

// ---- the camera

class ShootCameraControl : public ShooterCommand {
public:
    std::string focusDef;
    std::int32_t focusId = -1;
    REFLECTED_VIRTUAL(ShootCameraControl);

private:
    void run(StateData&, ShooterScreen& screen, ShooterManager&, ShooterPlayer& player) override {
        GameCamera& camera = *GameCamera::instance();
        using Mode = GameCamera::CameraMode;
        if (has("matchLookDirection")) player.setRotation(camera.object()->localRotation().toEuler());
        if (has("camMode")) camera.setCameraMode(EnumTable::parseOr(text("camMode"), Mode::None));
        if (has("transitionTime")) camera.setTransitionTimer(number("transitionTime"));
        if (has("lookAtDist")) camera.setViewDistance(number("lookAtDist"));
        if (!focusDef.empty() || focusId != -1) camera.setFocusPosition(focusOf(screen, focusDef, focusId).pos);
    }
};
TUTORIAL_COMMAND(ShootCameraControl, "sCameraControl", FIELD(focusDef), FIELD(focusId));

// Turns the player at once.
class ShootCameraLookAt : public ShooterCommand {
public:
    std::string focusDef;
    std::int32_t focusId = -1;
    REFLECTED_VIRTUAL(ShootCameraLookAt);

private:
    void run(StateData&, ShooterScreen& screen, ShooterManager&, ShooterPlayer& player) override {
        if (focusDef.empty() && focusId == -1) return;
        const Vector3 way = focusOf(screen, focusDef, focusId).pos - player.headPos;
        const Vector3 angles = FromQ2(engine::Quaternion::fromTo({0, 0, 1}, way));
        player.setRotation({angles.x, angles.y, 0});
    }

    static Vector3 FromQ2(const engine::Quaternion& q) {
        constexpr float kHalfPi = 1.5707964f, kDegrees = 57.29578f, kPole = 0.4995f;
        const float unit = q.w * q.w + (q.z * q.z + (q.x * q.x + q.y * q.y)), test = q.x * q.w - q.y * q.z;
        const auto atan = [](float y, float x) { return float(std::atan2(double(y), double(x))); };
        if (std::abs(test) > kPole * unit) {
            const float side = test > 0 ? 1.0f : -1.0f;
            return NormalizeAngles(Vector3{side * kHalfPi, side * 2 * std::atan2(q.y, q.x), 0} * kDegrees);
        }
        const float a = q.w, b = q.z, c = q.x, d = q.y;
        return NormalizeAngles(Vector3{float(std::asin(double(2 * (a * c - d * b)))),
                                       atan(2 * a * d + 2 * b * c, 1 - 2 * (d * d + c * c)),
                                       atan(2 * a * b + 2 * c * d, 1 - 2 * (b * b + c * c))} *
                               kDegrees);
    }
    static Vector3 NormalizeAngles(const Vector3& angles) {
        return {NormalizeAngle(angles.x), NormalizeAngle(angles.y), NormalizeAngle(angles.z)};
    }
    static float NormalizeAngle(float angle) {
        while (angle > 360) angle -= 360;
        while (angle < 0) angle += 360;
        return angle;
    }
};
TUTORIAL_COMMAND(ShootCameraLookAt, "sCameraLookAt", FIELD(focusDef), FIELD(focusId));

// ---- targets

class ShootFocusOnTargetCommand : public ShooterCommand {
public:
    std::string def;
    std::int32_t logicID = -1;
    REFLECTED_VIRTUAL(ShootFocusOnTargetCommand);

private:
    void run(StateData& data, ShooterScreen& screen, ShooterManager&, ShooterPlayer&) override {
        TutorialScreen* overlay = TutorialScreen::instance();
        if (!overlay) return;
        if (flag("clear")) overlay->setWorldCut(nullptr, true, 0);
        const Target* target = focusOf(screen, def, logicID).target;
        if (!target) return;
        const float half = target->targetDef->height / 2, radius = target->targetDef->radius + number("extentX");
        const Vector3 middle = target->interpPos + Vector3{0, half, 0};
        const Vignette::WorldCut cut{middle, {radius, half + number("extentY"), radius}};
        overlay->setWorldCut(&cut, flag("removeExistingWorldCuts", true), 0);
        if (!flag("showArrow")) return;
        const std::string key = text("arrowID", "targetFocus");
        overlay->addWorldArrow(std::make_shared<movie::MovieClip>(text("asset", "UI/Popup.swf:FocusArrow")), key,
                               middle, number("xOffset"), number("yOffset"), number("rotation"));
        if (flag("manual") || !data.state) return;
        const auto removal = std::make_shared<RemoveFocusCommand>();
        removal->createData->put("target", key);
        data.state->cleanupCommands.push_back(removal);
    }
};
TUTORIAL_COMMAND(ShootFocusOnTargetCommand, "sFocusOnTarget", FIELD(def), FIELD(logicID));

// Whether somebody has got hold of the player, or of a target.
SHOOTER_STEP(ShootCheckSlotsCommand, "sCheckSlots") {
    if (!has("player") && !has("id") && !has("logicID")) {
        Log::Error("sCheckSlots command didn't specify a Target");
        return TutorialManager::sendInterest(TutorialInterests::kShooterSlotCheckFail, nullptr);
    }
    const BaseTarget* held = flag("player") ? &player
                             : has("id")
                                 ? static_cast<const BaseTarget*>(mission.getTargetByDefId(text("id")))
                                 : mission.getTargetByID(ShooterID::Factory::Deserialize(createData->get("logicID")));
    const auto slot = flag("pin") ? MoveSlotType::Pin : flag("melee") ? MoveSlotType::Melee : MoveSlotType::All;
    const bool isHeld = held && held->moveSlots && held->moveSlots->isSlotOccupied(slot);
    TutorialManager::sendInterest(isHeld ? TutorialInterests::kShooterSlotCheckPass
                                         : TutorialInterests::kShooterSlotCheckFail,
                                  has("data") ? ASObject::make({{"target", createData->get("data")}}) : nullptr);
}

// ---- models

class ShootPlayAnimCommand : public ShooterCommand {
    void run(StateData&, ShooterScreen&, ShooterManager& mission, ShooterPlayer&) override {
        const std::string anim = text("anim");
        if (has("loose")) {
            for (const auto& model : mission.looseModels)
                if (model->resourceName == text("loose")) return play(*model, anim);
            return Log::Error("Failed to find loose model " + text("loose"));
        }
        if (has("propName")) {
            for (SProp* prop : mission.getProps())
                if (prop->model && prop->model->resourceName == text("propName")) return play(*prop->model, anim);
            return Log::Error("Failed to find prop with model " + text("propName"));
        }
        if (!has("id") && !has("logicID")) return Log::Error("sPlayAnim command didn't specify a Target");
        Target* target = has("id") ? mission.getTargetByDefId(text("id"))
                                   : mission.getTargetByID(ShooterID::Factory::Deserialize(createData->get("logicID")));
        if (!target) return Log::Error("sPlayAnim command couldn't find the specified Target");
        if (has("animPool")) return target->playAnimFromPool(text("animPool"));
        if (has("anim")) return target->playAnim(anim);
        Log::Error("sPlayAnim didn't have an anim or anim pool specified");
    }
    static void play(ShooterModel& model, const std::string& anim) { model.playAnimCrossFade(anim, ""); }

public:
    REFLECTED_VIRTUAL(ShootPlayAnimCommand);
};
TUTORIAL_COMMAND(ShootPlayAnimCommand, "sPlayAnim");

// Something of the level becomes a model that "sPlayAnim" finds.
class ShootConvertToModel : public ShooterCommand {
public:
    std::string path;
    REFLECTED_VIRTUAL(ShootConvertToModel);

private:
    void run(StateData&, ShooterScreen&, ShooterManager& mission, ShooterPlayer&) override {
        engine::SceneObject* object = engine::Scene::find(path);
        if (!object) return Log::Error("Failed to find asset at path " + path);
        const auto model = std::make_shared<ShooterModel>();
        model->createWithModel(object);
        mission.looseModels.push_back(model);
    }
};
TUTORIAL_COMMAND(ShootConvertToModel, "sConvertToModel", FIELD(path));

// ---- alerts

SHOOTER_STEP(ShootToggleAlertSystem, "sToggleAlertSystem") {
    SHGameComps::AlertSystem* alerts = screen.alertSystem();
    if (!alerts) return;
    setFlag("visible", [&](bool on) { alerts->setVisible(on); });
    setFlag("enabled", [&](bool on) { alerts->setLogicEnabled(on); });
}

SHOOTER_STEP(ShootSetAlertSystemMessage, "sSetAlertSystemMessage") {
    using Icon = SHGameComps::AlertSystemIconType;
    if (screen.alertSystem())
        screen.alertSystem()->setAlertMessage(EnumTable::parseOr(text("type"), Icon::PreGameAlert), text("message"),
                                              number("duration"));
}

class ShootingLogTutorialCommand : public LogTutorialCommand {
public:
    void execute(StateData& data) override {
        loop = "sh";
        LogTutorialCommand::execute(data);
    }
    REFLECTED_VIRTUAL(ShootingLogTutorialCommand);
};
TUTORIAL_COMMAND_OF(ShootingLogTutorialCommand, LogTutorialCommand, "shooterLogTutorial");

// ---- what lessons wait for. Without a mission none of them answers.

class ShootLookAtListener : public TutorialListener {
public:
    std::string_view checkCondition(std::string_view eventName, ASObject*) override {
        if (eventName != e || !screen()) return "";
        const Target* seen = screen()->mission()->lookAtTarget;
        if (!seen || target.empty()) return !seen && target.empty() ? std::string_view(a) : "";
        return compare(eventName, seen->targetDef->id.str());
    }
    REFLECTED_VIRTUAL(ShootLookAtListener);
};
TUTORIAL_LISTENER(ShootLookAtListener, "sLookAt");

class ShooterZoomListener : public TutorialListener {
public:
    float zoom = 0; // a share
    bool less = false;

    std::string_view checkCondition(std::string_view eventName, ASObject*) override {
        const ShooterPlayer* player = eventName == e ? playerOf(screen()) : nullptr;
        if (!player) return "";
        const float now = player->getZoomPercentage();
        return (less ? now <= zoom : now >= zoom) ? std::string_view(a) : "";
    }
    REFLECTED_VIRTUAL(ShooterZoomListener);
};
TUTORIAL_LISTENER(ShooterZoomListener, "sZoom", FIELD(zoom), FIELD(less));

class ShooterAbilityListener : public TutorialListener {
public:
    bool active = false;

    std::string_view checkCondition(std::string_view eventName, ASObject*) override {
        const ShooterPlayer* player = eventName == e ? playerOf(screen()) : nullptr;
        return player && player->IsAbilityActive() == active ? std::string_view(a) : "";
    }
    REFLECTED_VIRTUAL(ShooterAbilityListener);
};
TUTORIAL_LISTENER(ShooterAbilityListener, "sAbility", FIELD(active));

class ShooterRotateListener : public TutorialListener {
public:
    float rotation = 0; // degrees, all that he has turned

    std::string_view checkCondition(std::string_view eventName, ASObject*) override {
        const ShooterPlayer* player = eventName == e ? playerOf(screen()) : nullptr;
        return player && player->getTotalRotation() >= rotation ? std::string_view(a) : "";
    }
    REFLECTED_VIRTUAL(ShooterRotateListener);
};
TUTORIAL_LISTENER(ShooterRotateListener, "sRotate", FIELD(rotation));

class ShooterEventListener : public TutorialListener {
public:
    Value eventType; // a name in any case, or a number

    std::string_view checkCondition(std::string_view eventName, ASObject* data) override {
        if (eventName != e || !data) return "";
        if (parsedType == -1) parsedType = std::int32_t(EnumTable::parseOr(eventType.ToString(), ShootEventType::None));
        const Value& event = data->get("event");
        const auto told = event.is<ShootEventRef>() ? event.as<ShootEventRef>() : nullptr;
        return told && std::int32_t(told->eventType) == parsedType ? std::string_view(a) : "";
    }
    REFLECTED_VIRTUAL(ShooterEventListener);

private:
    std::int32_t parsedType = -1;
};
TUTORIAL_LISTENER(ShooterEventListener, "sEvent", FIELD(eventType));

// ---- and ask

void ShooterScreen::addTutorialChecks() {
    ConditionChecks::addChecks({{"tapsToShoot", [](ASObject&, std::string_view, std::int32_t, std::string_view) {
                                     return screen() && screen()->tapsToShoot();
                                 }}});
}

} // namespace ZOL
