// Requests as a client signs them.
#pragma once

#include "core/ASObject.h"
#include "core/Digest.h"
#include "core/Json.h"
#include "core/Strings.h"

#include <cstdint>
#include <string>

struct Sender {
    std::string user, session, secret; // the secret signs all requests
};

// `fields` are the arguments as "name=value&". Two equal requests need different times.
inline std::string requestBody(const std::string& fields, const Sender& sender, std::int64_t time) {
    using QuenCore::ASObject;
    const std::string token =
        QuenCore::Util::MD5Hash(sender.user + sender.session + "toc" + std::to_string(time) + "path" + sender.secret);
    const QuenCore::ObjectRef object = ASObject::make({{"userID", sender.user},
                                                       {"session", sender.session},
                                                       {"toc", "toc"},
                                                       {"time", time},
                                                       {"tocpath", "path"},
                                                       {"token", token}});
    return fields + "session=" + QuenCore::Strings::escapeData(QuenCore::Json::encode(object));
}

// A batch with a login of this account. `proof` is the digest of id, the account's secret and `value`.
inline std::string loginBody(const std::string& id, const std::string& proof, std::int64_t value, const Sender& sender,
                             std::int64_t time) {
    const std::string calls = R"([{"endpoint":"user","method":"login","params":{"userID":[")" + id +
                              R"("],"loginHash":[")" + proof + R"("],"loginValue":[")" + std::to_string(value) +
                              "\"]}}]";
    return requestBody("calls=" + QuenCore::Strings::escapeData(calls) + "&", sender, time);
}
