// Requests to the server that keeps the game's content: it takes files, and makes them part of what clients are given.
// Each is signed with a code that is never sent.
#pragma once

#include "core/Bytes.h"
#include "platform/device/WebRequest.h"

#include <memory>
#include <optional>
#include <string>
#include <string_view>

namespace ZOL {

class AdminUtils {
public:
    // From ZOL_ADMIN_SERVER (ends in "gateway/"), ZOL_ADMIN_USER and ZOL_ADMIN_CODE; none when one is missing.
    static std::optional<AdminUtils> fromEnvironment();
    AdminUtils(std::string server, std::string token, std::string code)
        : _server(std::move(server)), _token(std::move(token)), _code(std::move(code)) {}

    using Request = std::unique_ptr<device::WebRequest>; // under way
    Request uploadAssetToS3(std::string_view path, QuenCore::ByteView data, std::string_view mimeType,
                            bool overwrite) const;
    Request uploadToDump(std::string_view path, QuenCore::ByteView data, std::string_view mimeType) const;
    Request buildAssets(std::string_view env) const;
    Request buildDevAssets() const { return buildAssets("ENV_DEV"); }
    Request buildStagingAssets() const { return buildAssets("ENV_STAGING"); }

    // Who asks for it, when, and the signature of both: JSON.
    std::string getAdminSig(std::string_view method) const;

private:
    Request upload(const char* method, std::string_view path, QuenCore::ByteView data, std::string_view mimeType,
                   bool overwrite) const;
    using Fields = std::initializer_list<std::pair<const char*, std::string_view>>;
    Request send(const char* method, Fields fields) const;

    std::string _server, _token, _code;
};

} // namespace ZOL
