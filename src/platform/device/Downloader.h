// Downloads that answer with messages: server calls and nearly all content. Each has an id that is never used again.
//   "didReceiveResponse" {"id"}          the answer begins to arrive
//   "didComplete" {"id", "size"}         then one of these two
//   "didReceiveError" {"id", "error"}
// Nothing is tried twice: callers count attempts.
#pragma once

#include "platform/device/MainThread.h"
#include "platform/device/Transfer.h"

#include <map>
#include <string>

namespace device {

struct Download {
    std::string url;                     // content behind a ".gzip" URL arrives unpacked
    std::optional<QuenCore::Bytes> body; // makes it a POST
    Headers headers;
    double timeout = 60;        // seconds without any progress
    std::string cachePath;      // the file is there, whole, before the completion is told
    bool serializeOnly = false; // the file alone: nothing is kept in memory
    bool background = false;
};

class Downloader {
public:
    // The object of the scene that gets the messages.
    static constexpr const char* kReceiver = "singletons";

    explicit Downloader(MainThread mainThread) : mainThread(std::move(mainThread)) {}
    ~Downloader();
    Downloader(const Downloader&) = delete;

    int createInternalLoader(Download download);
    // Aborts it; nothing is posted afterwards. Unknown ids are ignored.
    void destroyInternalLoader(int id);
    // None for an unknown, unfinished or failed download, or one that went to its file only. Valid until it is
    // destroyed.
    const QuenCore::Bytes* getInternalLoaderBytes(int id) const;

    // How many run at the same time; the rest waits in order. 4 and 1 at first.
    void setLoaderThreadCounts(int foreground, int background) { Transfer::setLaneLimits(foreground, background); }

private:
    const MainThread mainThread;
    std::map<int, std::shared_ptr<Transfer>> transfers;
};

} // namespace device
