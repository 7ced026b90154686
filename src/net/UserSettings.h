// What this device keeps for the player: which server environment is used, the account in it, language and sound.
// Works before login.
#pragma once

#include <string>
#include <string_view>

namespace ZOL {

class UserSettings {
public:
    static constexpr const char *langEnglish = "en", *langDefault = "en", *langKorean = "ko";
    static constexpr const char* kNotificationKey = "notif";

    // The environment that "kEnvironment" names, from now on in use.
    static const std::string& getCurrentEnvironment();
    // Each environment has an account and a language of its own.
    static void changeCurrentEnvironment(const std::string& environment);

    // The chosen language, else the device's if there are texts for it, else English.
    static std::string getLanguage();
    // Nothing happens for a language without texts.
    static void setLanguage(const std::string& code);

    static int getStreaming();
    static void setStreaming(int value);
    static bool getSettingsValue(std::string_view key);
    static bool getMusicPaused() { return getSettingsValue("set_music_mute"); }
    static bool getSoundPaused() { return getSettingsValue("set_sound_mute"); }
    static bool getVoicePaused() { return getSettingsValue("set_voice_mute"); }
    static void setMusicPaused(bool paused);
    static void setSoundPaused(bool paused);
    static void setVoicePaused(bool paused);

protected:
    // Keys of the preferences.
    inline static std::string _curEnvironment = "ENV_PROD", _userIDKey = "UserID", _loginSecret = "secret",
                              _accountListKey = "userIDList", _localeKey = "locale";
    static constexpr const char *_facebookKey = "fbId", *_googleKey = "googleId", *_streamKey = "stream";
};

} // namespace ZOL
