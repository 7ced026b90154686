// Takes stories from whoever makes them, and puts them into the game's content: what is uploaded waits for the next
// build, which players get with their next login. Requests are signed with a code that both sides know.
#pragma once

#include "localserver/ContentStore.h"
#include "localserver/Form.h"

#include <filesystem>
#include <mutex>
#include <string>

namespace localserver {

class ContentBuild {
public:
    // What was built before is content again. `folder` is the server's own.
    ContentBuild(ContentStore& content, std::filesystem::path folder, std::string user, std::string code);

    struct Answer {
        int status; // as of HTTP
        std::string text;
    };
    Answer answer(const std::string& method, const std::string& body); // "uploadAsset" or "buildAssets"

private:
    bool isSigned(const std::string& method, const std::string& request) const;
    Answer upload(const Form& form);
    Answer build();
    void publish();

    std::mutex mutex_;
    ContentStore& content_;
    const std::filesystem::path uploads_, unfinished_, built_;
    const std::string user_, code_;
};

} // namespace localserver
