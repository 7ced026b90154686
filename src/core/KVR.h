// The environment table: what start-up, login and content loading publish for the rest of the game.
#pragma once

#include "core/ASObject.h"

namespace QuenCore::KVR {

// One for the process, for the main thread. Keys in use: "kEnvironment", "chosenEnvironment", "kUrlBase",
// "kUrlCometBase", "kUrlCDN", "kUrlNoCDN", "kTocCDNLookup", "toc", "tocpath", "platform", "build_" + each key of
// buildinfo.jsn, and the switches of the outside SDKs. A key that nobody set reads as null. "kSessionSecret" and
// "build_secret" sign requests: never log or send them.
ASObject& envVars();

} // namespace QuenCore::KVR
