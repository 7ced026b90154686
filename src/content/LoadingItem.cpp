/*
 * Runs one download from its request to its outcome and passes the loader's events on to the bulk
 * loader. load() sends the request; complete() then keeps the content and reports Loaded, while
 * fail() retries until the tries are used up and only then reports Error. Listeners are called
 * last, when status and content are already in place.
 */
#include "content/LoadingItem.h"

#include "client/QuilletLoader.h"
#include "client/VexoLoader.h"
#include "core/Chance.h"
#include "platform/engine/Clock.h"

namespace ClientCore {

namespace {

// "//host/a.bin" gives "host": the search starts behind the slashes, at 2, and ends at the next
// one, at 6. Without "//" it starts at 0; without a later slash the rest of the text is taken.
std::string hostOf(const std::string& url) {
    const std::size_t slashes = url.find("//");
    const std::size_t start = slashes == url.npos ? 0 : slashes + 2;
    return url.substr(start, url.find('/', start) - start);
}

} // namespace

LoadingItem::LoadingItem(const FileEntry& file, std::string type, std::string uniqueId)
    : url(file.url), type(std::move(type)), hostName(hostOf(file.url)), props(file.props), post(file.post),
      uniqueId_(std::move(uniqueId)) {
    if (props.internal)
        loader = std::make_shared<QuilletLoader>(true, props.releaseOnLoad);
    else
        loader = std::make_shared<VexoLoader>();
    // The loader keeps no item alive: that is its bulk loader's.
    loader->Loaded.add([this](Loader&) { complete(); });
    loader->Error.add([this](Loader&) { fail(); });
    loader->Progress.add([this](Loader& from) { setProgress(from.progress()); });
}

void LoadingItem::load() {
    // Makes the URL unique: "a.bin?v=2" goes on with "&BulkLoaderNoCache=", "a.bin" with "?". The
    // member itself changes, so the item's url afterwards includes this.
    if (props.preventCache) {
        url += url.find('?') == url.npos ? '?' : '&';
        url += "BulkLoaderNoCache=" + uniqueId_ + '_' +
               std::to_string(QuenCore::Chance::shared().integer(0, std::numeric_limits<int>::max()));
    }
    isLoading = true;
    startTime = engine::Clock::realTime();
    if (const auto quillet = std::dynamic_pointer_cast<QuilletLoader>(loader))
        quillet->setBackgroundMode(backgroundCPU);
    // Set before the request goes out, so that an outcome reported from within startLoad isn't
    // overwritten.
    status = Status::Started;
    loader->startLoad(url, post, {}, props.localCache, props.verify);
}

void LoadingItem::stop() {
    if (isLoaded()) return;
    status = Status::Stopped;
}

// Pointers from text() and bytes() end here. The loader's listeners hold a bare this, so they have
// to go before the item does.
void LoadingItem::destroy() {
    _text.reset();
    _bytes.reset();
    loader->Loaded.clear();
    loader->Error.clear();
    loader->Progress.clear();
    loader->dispose();
}

void LoadingItem::setProgress(float part) {
    // Listeners get the difference, so they can add it up: from 0.25 to 0.75 at weight 2 reports
    // 1. If a retry starts lower, the difference is negative and the sum still fits.
    const float grown = part - percentLoaded;
    percentLoaded = part;
    Progress(*this, grown * float(props.weight));
}

void LoadingItem::complete() {
    // A listener may drop the last other reference to this item while it is being told.
    const LoadingItemPtr kept = shared_from_this();
    if (!props.releaseOnLoad) {
        if (type == "text")
            _text = loader->asText();
        else if (const QuenCore::Bytes* content = loader->bytes())
            _bytes = *content;
    }
    totalTime = engine::Clock::realTime() - startTime;
    bytesTotal = bytesLoaded = loader->bytesLoaded();
    status = Status::Finished;
    setProgress(1);
    Loaded(*this);
}

void LoadingItem::fail() {
    const LoadingItemPtr kept = shared_from_this();
    // With maxTries 3, the first and second failures retry and the third is reported. The clock
    // starts again, so totalTime covers only the last try.
    if (++numTries < props.maxTries) {
        startTime = engine::Clock::realTime();
        loader->retry();
        return;
    }
    status = Status::Error;
    isLoading = false;
    Error(*this);
}

std::string LoadingItem::ToString() const {
    // In the order of Status; a queued item shows an empty status.
    constexpr const char* kNames[] = {"", "started", "stopped", "finished", "error"};
    return "LoadingItem url: " + url + ", type:" + type + ", status: " + kNames[int(status)];
}

} // namespace ClientCore
