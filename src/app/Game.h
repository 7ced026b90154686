// The running game: makes the managers, decides how the player gets in, and gives everybody their turn in each frame.
// When the scene is loaded anew, a new Game starts over; what is static stays.
#pragma once

#include "client/Globals.h"
#include "client/Shell.h"
#include "client/VexoSingleton.h"
#include "core/ASObject.h"
#include "core/Joint.h"
#include "core/Namespaces.h"

#include <functional>
#include <string>
#include <string_view>

namespace ZOL {

class Game : public ClientCore::VexoSingleton<Game> {
public:
    static constexpr int kOrder = -1000; // before all other components
    // What each mode brings: its managers, made after the game's own, and its turn in each frame, after theirs.
    inline static Joint<void(ClientCore::Globals&)> makeManagers{"Game.makeManagers"};
    inline static Joint<void(float dt)> updateModes{"Game.updateModes"};

    // Builds the scene that a game starts with; again after every reset.
    static void buildScene();
    // Starts over: a new scene, new managers, a new login. Settings and the account stay.
    static void resetGame();
    // Gives the account the state of one that the server keeps for this, then starts over.
    static void resetToPreset(const std::string& preset, bool showPopup);

    static void onFatalError(const FatalError& error);
    static void _loadError();
    static void _loginError();
    static void onExceptionLogged(std::string_view logString, std::string_view stackTrace);
    // The game can't go on without a newer version: sends the player to its page.
    static void onClientReqUpdate(const ASObject& reply);

    void _login();
    static void releaseAssets(); // what nothing uses any more, and all effects
    // Thanks the player who has reviewed the game, once.
    void checkReviewReward();

    void onStarted() override;
    void onFrame() override;
    void onLateFrame() override;
    void onPause(bool paused) override;
    void onFocus(bool focused) override;
    void onQuit() override;
    bool onMessage(std::string_view method, const std::string& text) override;

private:
    static void releaseUnused();
    static void onFirstLaunch();
    static void startSocialNetwork();
    static void initEnvVars();
    static void initEnvironment();
    static void RegisterTypeReflections();
    void createManagers();
    void decideLogin();
    void loginOnce(); // when the outside game service has answered, or hasn't for long
    void showLoadingScreen();
    bool wasAwayTooLong() const;
    void holdFights();
    static void finishCalls(); // for a moment, in which nothing else happens
    void checkSession();

    inline static int launchCount = 0; // in this process
    int updated = 0;                   // frames
    bool _hasManagers = false;
    float _loginTimeout = -1; // while the outside game service is asked who plays
    bool _launchedLogin = false;
    bool _isPlayerAway = false;
    std::int64_t _exitTime = -1; // s, server time
    float m_lastMemoryWarningTime = 0;
};

} // namespace ZOL
