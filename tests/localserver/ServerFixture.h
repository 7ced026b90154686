// A server without a network, and a client's requests to it.
#pragma once

#include "core/ASArray.h"
#include "core/Date.h"
#include "core/Digest.h"
#include "localserver/Definitions.h"
#include "localserver/Gateway.h"
#include "tests/localserver/Requests.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

class ServerTest : public testing::Test {
protected:
    using ObjectRef = QuenCore::ObjectRef;
    using ASObject = QuenCore::ASObject;
    static constexpr const char* kSecret = "2f8a7a0e-6a3d-4b7f-9c21-5d0e8a4b6f37";

    ServerTest() {
        std::filesystem::create_directories(folder / "resets");
        std::ofstream(folder / "resets/default.jsn")
            << R"({"userDetails":{"caSoftC":5},"battleStore":{"deck0":[]},"cookies":{},"cityData":{"vmx":0}})";
        content = std::make_unique<localserver::ContentStore>(folder);
        gateway = std::make_unique<localserver::Gateway>(accounts, *content, kSecret);
    }
    ~ServerTest() override { std::filesystem::remove_all(folder); }

    // The request as a client makes it. Times must differ, or two equal calls make one body.
    std::string body(const std::string& fields, const std::string& secret = kSecret) {
        return requestBody(fields, {user, session, secret}, QuenCore::Date::currentTimeMillis() + ++requests);
    }
    ObjectRef send(const std::string& command, const std::string& request) {
        return QuenCore::Json::decode(gateway->answer(command, request)).as<ObjectRef>();
    }
    // A batch of calls, written as JSON.
    ObjectRef batch(const std::string& calls, const std::string& more = "") {
        return send("batch", body("calls=" + QuenCore::Strings::escapeData(calls) + "&" + more));
    }
    ObjectRef login(const std::string& id, const std::string& proof = "", std::int64_t value = 0) {
        return send("batch", loginBody(id, proof, value, {user, session, kSecret},
                                       QuenCore::Date::currentTimeMillis() + ++requests));
    }
    static const ASObject& data(const ObjectRef& reply, std::int32_t call = 0) {
        return *reply->get("results").array()->get(call).object()->get("data").object();
    }
    // A new account, signed in.
    void signIn() {
        const ObjectRef reply = login("");
        user = data(reply).get("userID").ToString();
        session = data(reply).get("sessionID").ToString();
        loginSecret = data(reply).get("user").object()->get("loginSecret").ToString();
    }

    std::filesystem::path folder = std::filesystem::temp_directory_path() / QuenCore::Util::newGuid();
    localserver::Accounts accounts{""};
    std::unique_ptr<localserver::ContentStore> content;
    std::unique_ptr<localserver::Gateway> gateway;
    std::string user, session, loginSecret;
    std::int64_t requests = 0;
};

// With the game's own data, and a player signed in.
class GameServerTest : public ServerTest {
protected:
    using ASArray = QuenCore::ASArray;
    using Value = QuenCore::Value;

    GameServerTest() {
        content = std::make_unique<localserver::ContentStore>(ZOL_SOURCE_DIR "/assets/data");
        gateway = std::make_unique<localserver::Gateway>(accounts, *content, kSecret);
        signIn();
    }

    // What the server gives for one command.
    ObjectRef call(const std::string& method, const ObjectRef& arguments, const char* endpoint = "battle") {
        const ObjectRef reply = send("batch", request(method, arguments, endpoint));
        return reply->get("results").array()->get(0).object()->get("data").as<ObjectRef>();
    }
    std::string request(const std::string& method, const ObjectRef& arguments, const char* endpoint = "battle") {
        ObjectRef params = ASObject::make({{"userID", ASArray::make({user})}});
        for (const auto& [name, value] : *arguments)
            params->put(name, ASArray::make({value.isText() ? value : Value(QuenCore::Json::encode(value))}));
        const ObjectRef one = ASObject::make({{"endpoint", endpoint}, {"method", method}, {"params", params}});
        return body("calls=" + QuenCore::Strings::escapeData(QuenCore::Json::encode(ASArray::make({one}))) + "&");
    }
    // As a wrong request.
    bool isRefused(const std::string& method, const ObjectRef& arguments, const char* endpoint = "battle") {
        const ObjectRef reply = send("batch", request(method, arguments, endpoint));
        return reply->get("results").array()->get(0).object()->hasOwnProperty("error");
    }
    std::int64_t owned(const char* currency) { return accounts.section(user, "userDetails")->getLong(currency, 0); }
    void give(const char* currency, std::int64_t amount) {
        const ObjectRef details = accounts.section(user, "userDetails");
        details->put(currency, amount);
        accounts.store(user, "userDetails", details);
    }

    const localserver::Definitions definitions{localserver::ContentStore(ZOL_SOURCE_DIR "/assets/data")};
};
