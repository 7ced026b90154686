#include "tutorials/editor/AdminUtils.h"

#include "core/Date.h"
#include "core/Digest.h"
#include "core/Json.h"
#include "core/Pack.h"
#include "core/Strings.h"
#include "core/Util.h"

#include <cstdlib>

namespace ZOL {

using namespace QuenCore;

std::optional<AdminUtils> AdminUtils::fromEnvironment() {
    const auto setting = [](const char* name) {
        const char* value = std::getenv(name);
        return std::string(value ? value : "");
    };
    AdminUtils admin(setting("ZOL_ADMIN_SERVER"), setting("ZOL_ADMIN_USER"), setting("ZOL_ADMIN_CODE"));
    const bool isWhole = !admin._server.empty() && !admin._token.empty() && !admin._code.empty();
    return isWhole ? std::optional(std::move(admin)) : std::nullopt;
}

std::string AdminUtils::getAdminSig(std::string_view method) const {
    const std::int64_t time = Date::currentTimeMillis();
    const auto signature = Util::hmacSha256(_code, std::to_string(time).append("ContentBuildEndpoint").append(method));
    return Json::encode(
        ASObject::make({{"token", _token}, {"time", time}, {"sig", Util::Base64encodeToString(signature)}}));
}

AdminUtils::Request AdminUtils::send(const char* method, Fields fields) const {
    std::string body;
    for (const auto& [name, value] : fields)
        body.append(name).append("=").append(Strings::escapeData(value)).append("&");
    body.append("signedReq=").append(Strings::escapeData(getAdminSig(method)));
    return std::make_unique<device::WebRequest>(_server + "contentBuild/" + method, Util::StringToByteArray(body));
}

AdminUtils::Request AdminUtils::upload(const char* method, std::string_view path, ByteView data,
                                       std::string_view mimeType, bool overwrite) const {
    return send(method, {{"path", path},
                         {"mimeType", mimeType},
                         {"overwrite", overwrite ? "True" : "False"},
                         {"bytes", Util::Base64encodeToString(data, true, true)}});
}

AdminUtils::Request AdminUtils::uploadAssetToS3(std::string_view path, ByteView data, std::string_view mimeType,
                                                bool overwrite) const {
    return upload("uploadAsset", path, data, mimeType, overwrite);
}

AdminUtils::Request AdminUtils::uploadToDump(std::string_view path, ByteView data, std::string_view mimeType) const {
    return upload("uploadToDump", path, data, mimeType, true);
}

AdminUtils::Request AdminUtils::buildAssets(std::string_view env) const {
    return send("buildAssets", {{"environment", env}, {"importPath", "assets/"}, {"dataSet", "0"}});
}

} // namespace ZOL
