// Login secrets, session ids and tokens never reach a log line, a report or a popup.
#pragma once

#include <string>
#include <string_view>

namespace QuenCore {

// The text with the value of every secret key replaced by "***". It knows the keys of the server's protocol
// ("loginSecret", "sessionID", "token" ...) in JSON, in JSON inside JSON, in request bodies and URLs. Pass whole
// replies and requests through it before they are logged, and cut them only afterwards.
std::string maskSecrets(std::string_view text);

} // namespace QuenCore
