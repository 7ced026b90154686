// One download of a bulk loader, with what came of it.
#pragma once

#include "client/FileEntry.h"
#include "client/Loader.h"

namespace ClientCore {

class LoadingItem;
using LoadingItemPtr = std::shared_ptr<LoadingItem>;

class LoadingItem : public std::enable_shared_from_this<LoadingItem> {
public:
    enum class Status { Queued, Started, Stopped, Finished, Error };

    LoadingItem(const FileEntry& file, std::string type, std::string uniqueId);
    ~LoadingItem() { destroy(); }

    void load();
    void stop();    // back into the queue only by resuming; what is on its way may still arrive
    void destroy(); // drops the content

    QuenCore::Listeners<LoadingItem&> Loaded, Error;
    // By how much its weighted progress has grown.
    QuenCore::Listeners<LoadingItem&, float> Progress;

    // Once loaded. Text for the type "text".
    const std::string* text() const { return _text ? &*_text : nullptr; }
    const QuenCore::Bytes* bytes() const { return _bytes ? &*_bytes : nullptr; }

    const std::string& id() const { return props.id; }
    bool isLoaded() const { return status == Status::Finished; }
    const std::string& error() const { return loader->lastError(); }
    std::string ToString() const;

    std::string url;
    const std::string type, hostName;
    const LoadOptions props;
    const std::optional<QuenCore::Bytes> post;
    Status status = Status::Queued;
    bool isLoading = false; // its request is on its way, also while it is stopped
    bool backgroundCPU = false;
    int numTries = 0;
    int priority = props.priority;
    std::int64_t bytesTotal = -1, bytesLoaded = 0;
    float percentLoaded = 0;
    double addedTime = 0, startTime = 0, totalTime = 0; // s since the game's start

private:
    void setProgress(float part);
    void complete();
    void fail();

    const std::string uniqueId_;
    LoaderPtr loader;
    std::optional<std::string> _text;
    std::optional<QuenCore::Bytes> _bytes;
};

} // namespace ClientCore
