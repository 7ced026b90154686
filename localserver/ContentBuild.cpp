#include "localserver/ContentBuild.h"

#include "core/Date.h"
#include "core/Digest.h"
#include "core/Errors.h"
#include "core/Json.h"
#include "core/Pack.h"
#include "localserver/Commands.h"

#include <algorithm>
#include <cstdlib>
#include <fstream>
#include <sstream>

namespace localserver {

using namespace QuenCore;
namespace fs = std::filesystem;

namespace {

constexpr std::string_view kStoryFolder = "narrative/";

// Nothing that could lead elsewhere.
bool isStory(std::string_view path) {
    if (!path.starts_with(kStoryFolder) || !path.ends_with(".jsn")) return false;
    const std::string_view name = path.substr(kStoryFolder.size());
    const auto isPlain = [](char c) {
        const auto byte = static_cast<unsigned char>(c); // letters that aren't English have several
        return std::isalnum(byte) || byte >= 0x80 || c == '_' || c == '-' || c == '.' || c == ' ';
    };
    return name.size() <= 128 && name[0] != '.' && std::ranges::all_of(name, isPlain);
}

} // namespace

ContentBuild::ContentBuild(ContentStore& content, fs::path folder, std::string user, std::string code)
    : content_(content), uploads_(folder / "uploads"), unfinished_(folder / "unfinished"), built_(folder / "stories"),
      user_(std::move(user)), code_(std::move(code)) {
    fs::create_directories(uploads_);
    fs::create_directories(built_);
    publish();
}

ContentBuild::Answer ContentBuild::answer(const std::string& method, const std::string& body) {
    const std::lock_guard lock(mutex_);
    const auto form = parseForm(body);
    if (!form || !form->contains("signedReq")) return {400, "malformed request"};
    if (!isSigned(method, form->at("signedReq"))) return {403, "the signature is wrong, or too old"};
    if (method == "uploadAsset") return upload(*form);
    if (method == "buildAssets") return build();
    return {404, "there is no " + method};
}

bool ContentBuild::isSigned(const std::string& method, const std::string& request) const {
    const Value json = parseJsonAsLists(request).value_or(Value());
    const std::string time = Json::entry(json, "time").ToString();
    const auto expected = Util::hmacSha256(code_, time + "ContentBuildEndpoint" + method);
    if (Json::entry(json, "token").ToString() != user_ ||
        !equalInConstantTime(Json::entry(json, "sig").ToString(), Util::Base64encodeToString(expected)))
        return false;
    const std::int64_t age = Date::currentTimeMillis() - std::atoll(time.c_str());
    return std::abs(age) < kClockTolerance;
}

ContentBuild::Answer ContentBuild::upload(const Form& form) {
    const auto field = [&form](const char* name) {
        const auto found = form.find(name);
        return found == form.end() ? std::string() : found->second;
    };
    const std::string path = field("path");
    if (!isStory(path)) return {400, "only files \"narrative/NAME.jsn\" are taken"};
    const fs::path name = path.substr(kStoryFolder.size());
    if (field("overwrite") != "True" && (content_.has(path) || fs::exists(uploads_ / name)))
        return {409, path + " is there already"};
    try {
        const Bytes bytes = Util::Base64decodeToBytes(field("bytes"), true, true);
        if (!parseJson(textOf(bytes))) return {400, path + " is no JSON"};
        // Beside what the next build takes, until it is whole.
        std::ofstream file(unfinished_, std::ios::binary);
        file.write(reinterpret_cast<const char*>(bytes.data()), std::streamsize(bytes.size()));
        file.close();
        if (!file) return {500, path + " can't be written"};
        fs::rename(unfinished_, uploads_ / name);
    } catch (const Error& error) {
        return {400, error.text()};
    }
    return {200, path + " waits for the next build"};
}

ContentBuild::Answer ContentBuild::build() {
    int count = 0;
    for (const auto& file : fs::directory_iterator(uploads_)) {
        fs::rename(file.path(), built_ / file.path().filename());
        count++;
    }
    publish();
    return {200, "new files in the content: " + std::to_string(count)};
}

void ContentBuild::publish() {
    for (const auto& entry : fs::directory_iterator(built_)) {
        std::ostringstream text;
        text << std::ifstream(entry.path(), std::ios::binary).rdbuf();
        content_.publish(std::string(kStoryFolder) + entry.path().filename().string(), text.str());
    }
}

} // namespace localserver
