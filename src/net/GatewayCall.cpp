#include "net/GatewayCall.h"

#include "client/QuilletLoader.h"
#include "client/Shell.h"
#include "core/Date.h"
#include "core/Errors.h"
#include "core/Json.h"
#include "core/KVR.h"
#include "core/Log.h"
#include "core/Secrets.h"
#include "core/Strings.h"
#include "core/Util.h"
#include "net/Gateway.h"
#include "net/ServerKeys.h"

#include <algorithm>

namespace ZOL {

namespace {

const Value kNone{};

// s. Where another player is waited for, the server answers after 25 at the latest.
constexpr double kLongestSilence = 30;

// A reply that can't be read may hold secrets in a form that isn't recognised: only its beginning is told.
std::string startOf(const std::string& text) {
    constexpr std::size_t kShown = 40;
    return std::to_string(text.size()) + " bytes, " + maskSecrets(text).substr(0, kShown);
}

std::string sessionErrorText(std::string_view code) {
    return Shell::text(code == Server::kSession_ErrorTOCUpdate ? "client_data_changed" : "session_invalid");
}

// Others speak in the server's place, too: a network that wants the player to sign in, a web server before the game's.
// Nor is half an answer one.
bool isAnswer(ByteView reply) {
    constexpr std::string_view kOwn[] = {R"("results")", R"("serverTime")", R"("session_error")", R"("maintain")"};
    const std::string_view text = Strings::trim(textOf(reply));
    return text.starts_with('{') && text.ends_with('}') &&
           std::ranges::any_of(kOwn, [text](std::string_view key) { return text.find(key) != text.npos; });
}

// Its listeners keep the call, which keeps the loader.
void finish(ClientCore::Loader& loader) {
    loader.Loaded.clear();
    loader.Error.clear();
    loader.dispose();
}

} // namespace

GatewayCall::GatewayCall(std::string command, CallArgs args)
    : createTime(Date::currentTimeMillis()), command(std::move(command)), args(std::move(args)) {}

const Value& GatewayCall::getArg(std::size_t index) const { return index < args.size() ? args[index].second : kNone; }

void GatewayCall::setArg(std::size_t index, Value value) {
    if (index < args.size()) args[index].second = std::move(value);
}

const Value& GatewayCall::getArgSlow(std::string_view name) const {
    const auto found = std::ranges::find(args, name, [](const auto& arg) { return std::string_view(arg.first); });
    return found == args.end() ? kNone : found->second;
}

void GatewayCall::begin() {
    const auto own = std::make_shared<ClientCore::QuilletLoader>();
    own->timeOut = kLongestSilence;
    own->isExpected = isAnswer;
    loader = own;
    // The request keeps its call until it has ended.
    loader->Loaded.add([self = shared_from_this()](ClientCore::Loader& loader) {
        self->complete(serverResultToObject(loader.asText().value_or(""), self->command == "batch"));
    });
    loader->Error.add([self = shared_from_this()](ClientCore::Loader&) { self->complete({}); });
    if (body.empty()) body = buildPostData(args);
    loader->startLoad(std::string(KVR::envVars().get("kUrlBase").text()) + "gateway/" + command, body,
                      sessionCookie.empty() ? device::Headers() : ClientCore::Loader::buildCookieHeader(sessionCookie),
                      false);
}

void GatewayCall::complete(const Reply& reply) {
    const GatewayCallPtr kept = shared_from_this();
    const ClientCore::LoaderPtr own = loader;
    if (Gateway* gateway = Gateway::instance()) {
        if (reply.result.isNull() || reply.hadError)
            gateway->OnLoadFailed(*this, reply);
        else
            gateway->OnLoaded(*this, reply.result);
    }
    finish(*own);
}

void GatewayCall::cancelResponse() {
    flushed = true;
    if (!loader) return;
    loader->disableRetries();
    finish(*loader);
}

GatewayCall::Reply GatewayCall::serverResultToObject(const std::string& text, bool isBatchCommand) {
    Value reply;
    try {
        reply = Json::decode(text);
    } catch (const Error& error) {
        return {.fault = "Failed to decode Json result from server: " + std::string(error.what()) +
                         " src: " + startOf(text)};
    }
    if (reply.isNull() || isBatchCommand) return {reply};
    Reply data = _getServerResultData(reply);
    if (data.result.isNull() && !data.hadError) Log::Error("Server call error: " + maskSecrets(text));
    return data;
}

GatewayCall::Reply GatewayCall::_getServerResultData(const Value& result) {
    if (!result.isObject()) return {};
    const ASObject& object = *result.object();
    if (!object.hasOwnProperty("error")) return {object.get("data")};

    const std::string error = object.get("error").ToString();
    if (object.hasOwnProperty("session_error")) {
        if (error == Server::kSession_ErrorSessionInvalid) {
            if (Gateway* gateway = Gateway::instance()) gateway->discardAllCalls();
            Shell::resetGame();
        } else {
            Shell::onFatalError({.message = sessionErrorText(error), .showRestart = true});
        }
    } else if (object.hasOwnProperty("maintain")) {
        Shell::onFatalError({.message = error, .showRestart = true});
    } else {
        Log::Error("Server call error: " + error);
        Shell::onFatalError({"Server call error: " + error});
    }
    return {{}, true};
}

std::string GatewayCall::buildPostString(const CallArgs& args) {
    std::string form;
    for (const auto& [name, value] : args) {
        form += Strings::escapeData(name);
        form += '=';
        form += Strings::escapeData(value.isText() ? value.text() : std::string_view(Gateway::_objToString(value)));
        form += '&';
    }
    form += "session=";
    form += Strings::escapeData(Gateway::buildSessionObj());
    return form;
}

Bytes GatewayCall::buildPostData(const CallArgs& args) { return Util::StringToByteArray(buildPostString(args)); }

} // namespace ZOL
