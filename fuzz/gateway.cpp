// Whatever calls a client sends, signed as they should be: the server answers each, and goes on.
//   [{"endpoint": "city", "method": "moveBuilding", "params": {"x": ["3"]}}, …]
#include "localserver/Gateway.h"
#include "core/Date.h"
#include "core/Log.h"
#include "tests/localserver/Requests.h"

#include <cstdlib>
#include <memory>

using namespace QuenCore;
using namespace localserver;

namespace {

constexpr const char* kSecret = "secret";

class Fuzzed {
public:
    // The account is a new one each time.
    void answer(std::string_view calls) {
        const ObjectRef login = send("", {"", "", kSecret});
        const ASObject& player = *login->get("results").array()->get(0).object()->get("data").object();
        const Sender sender{player.get("userID").ToString(), player.get("sessionID").ToString(), kSecret};
        const std::string batch = "calls=" + Strings::escapeData(calls) + "&";
        const std::string reply = gateway_.answer("batch", requestBody(batch, sender, now()));
        if (!Json::decode(reply).isObject()) std::abort();
    }

private:
    static std::int64_t now() {
        static std::int64_t requests = 0; // no two alike
        return Date::currentTimeMillis() + ++requests % 60'000;
    }
    ObjectRef send(const std::string& id, const Sender& sender) {
        return Json::decode(gateway_.answer("batch", loginBody(id, "", 0, sender, now()))).as<ObjectRef>();
    }

    Accounts accounts_{""};
    ContentStore content_{ZOL_SOURCE_DIR "/assets/data"};
    Gateway gateway_{accounts_, content_, kSecret};
};

} // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* bytes, std::size_t size) {
    constexpr int kInputs = 1000; // then it would remember too much
    static int inputs = 0;
    static std::unique_ptr<Fuzzed> server;
    if (inputs++ % kInputs == 0) {
        Log::setLogger({}, {}, {});
        server = std::make_unique<Fuzzed>();
    }
    server->answer({reinterpret_cast<const char*>(bytes), size});
    return 0;
}
