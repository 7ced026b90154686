// Missions in the real game, started as players start it, with a server in this process. Nothing is rasterised, and a
// minute of play takes a second or two.
//     PlayedMission played;
//     played.open("sh1");
//     played.play(10);
#pragma once

#include "app/Game.h"
#include "app/Script.h"
#include "core/Errors.h"
#include "core/Json.h"
#include "localserver/HttpServer.h"
#include "platform/engine/App.h"
#include "platform/engine/Console.h"
#include "platform/engine/Files.h"
#include "platform/engine/Scene.h"
#include "platform/engine/drawing/Display.h"
#include "platform/gestures/Input.h"
#include "render/camera/GameCamera.h"
#include "shooter/defs/ShooterMissionDefs.h"
#include "shooter/hud/UIActionIcon.h"
#include "shooter/hud/UIPool.h"
#include "shooter/mission/ShooterManager.h"
#include "shooter/player/ShooterPlayer.h"
#include "shooter/targets/ActionIconGroup.h"
#include "shooter/targets/Target.h"
#include "tests/TempFolder.h"
#include "ui/ScreenManager.h"

#include <cstdlib>
#include <fstream>
#include <sstream>

namespace ZOL {

// One for the whole program. The player has arrived at the hub and knows the first lessons.
class RunningGame {
public:
    static RunningGame& instance() {
        static RunningGame game;
        return game;
    }
    ~RunningGame() { engine::Scene::clear(); }

private:
    RunningGame() {
        gateway_.setTemplate("seasoned"); // no tutorials
        const std::string address = "http://127.0.0.1:" + std::to_string(server_.port()) + "/";
        setenv("ZOL_SERVER", address.c_str(), true);
        setenv("ZOL_CONTENT", (address + "content/").c_str(), true);
        setenv("ZOL_SESSION_SECRET", kSecret, true);
        setenv("GALLIUM_NOOP", "true", false); // "false" for pictures
        engine::Console::install();
        engine::Files::setFolders(ZOL_DATA, folder_ / "phone");
        engine::Display::open({.width = 270, .height = 480, .visible = false});
        gestures::Input::start();
        engine::Scene::setBuilder(Game::buildScene);
        engine::Scene::reload();
        engine::Scene::reloadIfAsked();
        std::ofstream(folder_ / "script") << "wait LoginScreen 60\npress play_button\nwait HubScreen 240\nrun 1\n";
        if (Script(folder_ / "script").run() != 0) throw Error("the game hasn't started");
    }

    static constexpr const char* kSecret = "2F8A7A0E-6A3D-4B7F-9C21-5D0E8A4B6F37";
    const TempFolder folder_;
    localserver::ContentStore content_{ZOL_CONTENT};
    localserver::Accounts accounts_{""};
    localserver::Gateway gateway_{accounts_, content_, kSecret};
    localserver::HttpServer server_{gateway_, content_};
};

class PlayedMission {
public:
    using State = ShooterManager::State;

    PlayedMission() { RunningGame::instance(); }
    ~PlayedMission() { close(); }
    PlayedMission(const PlayedMission&) = delete;

    // Kinds that no mission of the game has yet, in the words of shooter.jsn. They may inherit from the game's own.
    static void define(std::string_view more) {
        RunningGame::instance(); // it has read the others
        std::ostringstream text;
        text << std::ifstream(ZOL_CONTENT "/shooter.jsn", std::ios::binary).rdbuf();
        const ObjectRef all = Json::decode(text.view()).as<ObjectRef>();
        all->mergeWith(Json::decode(more).object().get());
        const auto defs = std::make_shared<ShooterDefs>(*ShooterDefs::instance());
        defs->setFromJSONObject(*all);
        ShooterDefs::setInstance(defs);
    }
    // One of the game's missions, or a record as its file would have it. It runs then.
    void open(const std::string& missionID) {
        const auto campaign = std::make_shared<ShooterCampaignDef>(missionID, Text(missionID), Text());
        if (const auto def = ShooterMissionDefs::instance().getMissionDef(missionID))
            campaign->rangeType = def->weaponType;
        close();
        GameCamera::instance()->setCameraMode(GameCamera::CameraMode::Custom); // as the screen does
        mission = std::make_shared<ShooterManager>();
        mission->random.setSeed(seed);
        mission->loadMission(campaign, nullptr, true, false);
        for (int i = 0; i < 100 && mission->getCurState() != State::Ready; i++) frame();
        if (mission->getCurState() != State::Ready) throw Error(missionID + " can't be loaded");
        mission->init();
        const auto stage = std::make_shared<movie::MovieClip>();
        signs_ = std::make_unique<Signs>(mission->defs->actionIcons, stage, stage);
    }
    void open(const ObjectRef& record) {
        ShooterMissionDefs::instance().saveMissionDataLocal(std::make_shared<ShooterMissionDef>("ownMission", *record));
        open("ownMission");
    }
    void close() {
        if (mission) mission->destroy();
        mission = nullptr;
        signs_ = nullptr;
        engine::App::runFrame(kFrame);
    }

    void frame() {
        engine::App::runFrame(frameTime);
        mission->Update(SFix(frameTime));
        if (signs_) showSigns();
    }
    // False when it doesn't happen within so many seconds of the mission.
    template<class Condition>
    bool playUntil(const Condition& condition, float seconds) {
        for (float time = 0; time < seconds; time += frameTime) {
            frame();
            if (condition()) return true;
        }
        return false;
    }
    void play(float seconds) {
        playUntil([] { return false; }, seconds);
    }
    void keepPlayerAlive() const {
        ShooterPlayer& player = *mission->thisPlayer;
        player.curHealth = player.projectedHealth = player.maxHealth;
    }

    static constexpr float kFrame = 0.04f;
    float frameTime = kFrame;
    std::int64_t seed = 1; // another one gives another mission
    std::shared_ptr<ShooterManager> mission;

private:
    using Signs = SHGameComps::UIPool<SHGameComps::UIActionIcon>;

    // Of weak spots, which the screen shows otherwise: without a sign nobody can hit them.
    void showSigns() {
        for (Target* const target : mission->getTargetsFull())
            if (target->actionGroup)
                target->actionGroup->update(frameTime, [this](const ActionIconDef& def) {
                    return signs_->getFree(ShooterDefs::getUIAsset(mission->defs->actionIcons, def.graphic));
                });
        signs_->update(frameTime);
    }

    std::unique_ptr<Signs> signs_;
};

} // namespace ZOL
