/*
 * Gives tutorials their steps for the game around them: pausing and speed, loading, sound,
 * reports, debug messages, screenshots and web links. Each step reads its parameters from the
 * tutorial's data, either through declared fields or by key, and passes them on to the manager
 * concerned. The steps share no state with each other. A missing parameter mostly turns a step
 * into a no-op, while a link that is absent or not allowed is logged as an error.
 */
#include "tutorials/GameSteps.h"

#include "client/Devices.h"
#include "content/BulkLoader.h"
#include "content/LoadProxy.h"
#include "core/Log.h"
#include "platform/engine/Clock.h"
#include "player/AnalyticsManager.h"
#include "player/StatTracker.h"
#include "render/GameAudioManager.h"
#include "render/camera/GameCamera.h"
#include "tutorials/TutorialLinks.h"
#include "tutorials/model/TutorialManager.h"
#include "ui/ScreenManager.h"
#include "ui/UIUtil.h"

namespace ZOL {

// ---- the game's course

TUTORIAL_STEP(PauseGameCommand, "pauseGame") { TutorialLinks::doPause(flag("pause")); }

TUTORIAL_STEP(SetTimeScaleCommand, "setTimeScale") {
    // Without "scale" the speed stays as it is, instead of being set to whatever number() returns
    // for a missing key.
    if (has("scale")) engine::Clock::setTimeScale(number("scale"));
}

// Waits for the files that were still coming in the background.
TUTORIAL_STEP(CheckAssetsLoadedCommand, "checkAssetsLoaded") {
    // Recorded before the early return, so the check is counted whether or not files are still
    // missing.
    StatTracker::recordLoadCheck("secondLoad");
    if (LoadProxy::instance()->allAssetsLoaded()) return;
    // The loader may be absent; the loading screen is put up regardless, as the two tests are
    // independent.
    if (const BulkLoaderPtr loader = BulkLoader::getLoader("assets")) loader->backgroundCPU = false;
    if (const ScreenPtr loading =
            UIUtil::reflectScreenSlow("LoadingScreen", "UI/LoadingScreen.swf:LoadingScreen", true))
        ScreenManager::instance()->addScreenAtRoot(loading);
}

// ---- sound

class PlayMusicCommand : public TutorialCommand {
public:
    std::string soundID;

    void execute(StateData&) override {
        // An empty id leaves the current music alone; stopping it is a step of its own.
        if (!soundID.empty()) GameAudioManager::instance()->playMusic(soundID, number("volume", 1));
    }
    REFLECTED_VIRTUAL(PlayMusicCommand);
};
TUTORIAL_COMMAND(PlayMusicCommand, "playMusic", FIELD(soundID));

TUTORIAL_STEP(StopMusicCommand, "stopMusic") { GameAudioManager::instance()->stopMusic(); }

class PlaySoundCommand : public TutorialCommand {
public:
    std::string soundID;

    void execute(StateData&) override {
        if (!soundID.empty()) GameAudioManager::instance()->playSoundEvent(soundID);
    }
    REFLECTED_VIRTUAL(PlaySoundCommand);
};
TUTORIAL_COMMAND(PlaySoundCommand, "playSound", FIELD(soundID));

// ---- reports

TUTORIAL_COMMAND(LogTutorialCommand, "logTutorial", FIELD(section), FIELD(step), FIELD(isFinal), FIELD(loop));

void LogTutorialCommand::execute(StateData& data) {
    if (const Tutorial* tutorial = data.tutorial) {
        tutorial->flags->put(TutorialManager::kManualAnalytics, true);
        // Values from the data win, and gaps are filled from the tutorial. For a tutorial "intro"
        // in state 3, an empty step becomes "intro_3" and a negative section becomes 3.
        if (step.empty()) step = tutorial->id + "_" + std::to_string(tutorial->curState);
        if (section < 0) section = float(tutorial->curState);
    }
    // Reached with an empty step just when there is no tutorial to derive one from; the section
    // then goes out as it is.
    if (step.empty()) step = "undefined";
    if (loop.empty()) loop = ScreenManager::instance()->guessLoop();
    doLog(section, step, isFinal, loop);
}

void LogTutorialCommand::doLog(float section, const std::string& step, bool isFinal, const std::string& loop) {
    AnalyticsManager::sendEvent(
        "tutorial_completion",
        ASObject::make({{"section", section}, {"step", step}, {"is_final", isFinal}, {"loop", loop}}));
    // A final step thus sends two reports, the ordinary one above and the completion.
    if (isFinal) AnalyticsManager::sendTutorialComplete(loop);
}

TUTORIAL_STEP(AnalyticsCommand, "analytics") {
    const ObjectRef params = object("params");
    // The event goes out with an empty object, not a null one, when the data give no "params".
    if (has("event")) AnalyticsManager::sendEvent(text("event"), params ? params : ASObject::make());
}

class PrintDebugCommand : public TutorialCommand {
public:
    std::string msg;
    bool error = false;

    void execute(StateData&) override {
        if (!msg.empty()) error ? Log::Error(msg) : Log::Info(msg);
    }
    REFLECTED_VIRTUAL(PrintDebugCommand);
};
TUTORIAL_COMMAND(PrintDebugCommand, "debugMsg", FIELD(msg), FIELD(error));

TUTORIAL_STEP(TakeScreenshotCommand, "screenshot") {
    // Only raises a flag on the camera, which is left to take the picture; without a camera the
    // step does nothing.
    if (GameCamera* camera = GameCamera::instance()) camera->captureScreenshotThisFrame = true;
}

// Data come from outside: they open web pages, no other apps and no files.
TUTORIAL_STEP(OpenLinkCommand, "openLink") {
    const std::string link = text("link");
    if (link.empty()) return Log::Error("No link defined to open!");
    for (const char* scheme : {"https://", "http://", "market://"})
        if (link.starts_with(scheme)) return ClientCore::bridge().openUrl(link);
    Log::Error("a tutorial may not open " + link);
}

} // namespace ZOL
