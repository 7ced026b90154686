/*
 * Reads and writes the player's choices in the device's preferences. Choosing an environment
 * rewrites the key names for account and language, so the same getter finds other values
 * afterwards; streaming and sound have fixed keys, common to all environments. Choose the
 * environment before reading or setting the language, or the unprefixed "locale" is used.
 */
#include "net/UserSettings.h"

#include "core/Culture.h"
#include "core/KVR.h"
#include "defs/CommonDefs.h"
#include "platform/engine/Device.h"
#include "platform/engine/Preferences.h"

#include <array>

namespace ZOL {

namespace Preferences = engine::Preferences;

namespace {

// By the number of the device's language; the last one is unknown.
constexpr std::array langCodes{"af", "ar", "eu", "be", "bg", "ca", "zh",    "cs",    "da",    "nl", "en",
                               "et", "fo", "fi", "fr", "de", "el", "he",    "hu",    "is",    "id", "it",
                               "ja", "ko", "lv", "lt", "no", "pl", "pt-br", "ro",    "ru",    "hr", "sk",
                               "sl", "es", "sv", "th", "tr", "uk", "vi",    "zh-cn", "zh-tw", ""};

// Null when the game has no texts in that language.
const CommonDefs::LanguageDef* translated(const CommonDefs& defs, const std::string& code) {
    const CommonDefs::LanguageDef* language = defs.supportedLanguages.find(code);
    return language && language->translate ? language : nullptr;
}

} // namespace

const std::string& UserSettings::getCurrentEnvironment() {
    // A value that isn't text leaves the environment and the keys as they were.
    const QuenCore::Value& environment = QuenCore::KVR::envVars().get("kEnvironment");
    if (environment.isText()) changeCurrentEnvironment(std::string(environment.text()));
    return _curEnvironment;
}

// For "ENV_PROD" the language is then under "ENV_PROD_locale". Values under the former keys aren't
// moved or removed.
void UserSettings::changeCurrentEnvironment(const std::string& environment) {
    _curEnvironment = environment;
    _userIDKey = environment + "_UserID";
    _loginSecret = environment + "_secret";
    _accountListKey = environment + "_userIDList";
    _localeKey = environment + "_locale";
}

std::string UserSettings::getLanguage() {
    if (Preferences::has(_localeKey)) return Preferences::getText(_localeKey);
    const int number = engine::Device::language();
    // Number 23 gives "ko"; a number outside the table gives English instead of reading past its
    // end.
    const std::string code =
        number >= 0 && number < int(langCodes.size()) ? langCodes[std::size_t(number)] : langDefault;
    if (code.empty()) return langDefault;
    const std::shared_ptr<CommonDefs> defs = CommonDefs::instance();
    // Without definitions the device's language can't be checked and is returned as it is.
    return !defs || translated(*defs, code) ? code : langDefault;
}

void UserSettings::setLanguage(const std::string& code) {
    const std::shared_ptr<CommonDefs> defs = CommonDefs::instance();
    const CommonDefs::LanguageDef* language = defs ? translated(*defs, code) : nullptr;
    // Leaving here keeps the culture and the stored choice in step: neither changes.
    if (!language) return;
    QuenCore::Culture::set(language->cultureName.str());
    Preferences::set(_localeKey, code);
}

int UserSettings::getStreaming() { return Preferences::getInt(_streamKey); }
void UserSettings::setStreaming(int value) { Preferences::set(_streamKey, value); }

// Only 1 counts as on, which is what the setters below store for true.
bool UserSettings::getSettingsValue(std::string_view key) { return Preferences::getInt(key) == 1; }
void UserSettings::setMusicPaused(bool paused) { Preferences::set("set_music_mute", int(paused)); }
void UserSettings::setSoundPaused(bool paused) { Preferences::set("set_sound_mute", int(paused)); }
void UserSettings::setVoicePaused(bool paused) { Preferences::set("set_voice_mute", int(paused)); }

} // namespace ZOL
