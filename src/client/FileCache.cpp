#include "client/FileCache.h"

#include "core/Errors.h"
#include "core/Log.h"
#include "core/Worker.h"
#include "platform/device/FileCheck.h"
#include "platform/engine/Files.h"

#include <array>
#include <atomic>
#include <deque>
#include <mutex>
#include <vector>

namespace ClientCore::FileCache {

using namespace QuenCore;

std::string kDataPath, kPersistDataPath, kCachedDataPath;
bool _cachingEnabled = true;
ObjectRef _localCacheList = ASObject::make();

namespace {

// Checks files on threads of its own.
class Checker {
public:
    static constexpr int NumWorkers = 6;

    struct Item {
        std::optional<Place> place;
        std::string md5;
        int index; // in the list that was asked about
    };

    Checker() {
        for (int i = 0; i < NumWorkers; i++)
            workers_[i].start("file check", [this](std::stop_token stop) { work(stop); });
    }
    ~Checker() {
        for (Worker& worker : workers_) worker.requestStop();
    }

    void start(std::vector<Item> items) {
        {
            const std::lock_guard lock(mutex_);
            remaining_ = int(items.size());
            waiting_.assign(std::make_move_iterator(items.begin()), std::make_move_iterator(items.end()));
        }
        semaphore_.release(NumWorkers);
    }

    // The indexes of missing and damaged files, once all are checked.
    std::optional<std::vector<int>> finished() {
        const std::lock_guard lock(mutex_);
        if (remaining_ != 0) return std::nullopt;
        return std::exchange(failed_, {});
    }

private:
    void work(const std::stop_token& stop) {
        while (semaphore_.acquire(stop)) {
            while (const std::optional<Item> item = next(stop)) {
                const bool isGood = isValid(*item);
                const std::lock_guard lock(mutex_);
                if (!isGood) failed_.push_back(item->index);
                remaining_--;
            }
        }
    }

    std::optional<Item> next(const std::stop_token& stop) {
        const std::lock_guard lock(mutex_);
        if (waiting_.empty() || stop.stop_requested()) return std::nullopt;
        Item item = std::move(waiting_.front());
        waiting_.pop_front();
        return item;
    }

    static bool isValid(const Item& item) {
        try {
            return item.place &&
                   (item.place->isLocal || device::verifyFile(item.place->path, item.md5) == device::FileCheck::Good);
        } catch (const std::exception&) {
            return false;
        }
    }

    std::mutex mutex_; // for the next three
    std::deque<Item> waiting_;
    std::vector<int> failed_;
    int remaining_ = 0;
    Semaphore semaphore_;
    std::array<Worker, NumWorkers> workers_; // last: they end before the rest goes
};

std::unique_ptr<Checker> checker;

struct Check {
    std::vector<FileEntry> files;
    DeferredPtr result;
};
std::optional<Check> pendingCheck;

// Writes files one after the other, as long as there are any.
class FileSerializor {
public:
    void addJob(std::string path, Bytes data) {
        const std::lock_guard lock(mutex_);
        jobs_.push_back({std::move(path), std::move(data)});
        if (!isWriting_) worker_.start("file writer", [this](std::stop_token) { write(); });
        isWriting_ = true;
    }

private:
    struct SerializeJob {
        std::string path;
        Bytes data;
    };

    void write() {
        while (true) {
            std::deque<SerializeJob> jobs;
            {
                const std::lock_guard lock(mutex_);
                jobs.swap(jobs_);
                isWriting_ = !jobs.empty();
                if (!isWriting_) return;
            }
            for (const SerializeJob& job : jobs) writeCacheFile(job.path, job.data);
        }
    }

    std::mutex mutex_;
    std::deque<SerializeJob> jobs_;
    bool isWriting_ = false;
    Worker worker_;
};

std::optional<Bytes> readFile(const std::string& path, const std::string& remark) {
    if (!engine::Files::exists(path)) return std::nullopt;
    try {
        return engine::Files::read(path);
    } catch (const std::exception& error) {
        Log::Warn("Failed to read cached file: " + path + remark + " : " + error.what());
        return std::nullopt;
    }
}

} // namespace

void setPaths(std::string data, std::string persistent) {
    kDataPath = std::move(data);
    kPersistDataPath = std::move(persistent);
    kCachedDataPath = kPersistDataPath + "/cache/";
}

void initCacheDir() {
    engine::Files::makeFolder(kCachedDataPath);
    engine::Files::removeUnfinished(kCachedDataPath); // of a game that was stopped while it loaded
    stopChecking();
    checker = std::make_unique<Checker>();
}

void stopChecking() {
    checker.reset(); // waits for its threads
    pendingCheck.reset();
}

std::optional<std::string> _getCacheFileKey(std::string_view url) {
    const std::size_t slash = url.rfind('/');
    if (!_cachingEnabled || url.find('?') != url.npos || slash == url.npos) return std::nullopt;
    std::string_view key = url.substr(slash + 1);
    key = key.substr(0, key.find(".gzip"));
    // A null would cut the name short on the disk.
    if (key.empty() || key == "." || key == ".." || key.find('\0') != key.npos) return std::nullopt;
    return std::string(key);
}

std::optional<Place> getCacheFilePathName(std::string_view url) {
    const std::optional<std::string> key = _getCacheFileKey(url);
    if (!key) return std::nullopt;
    if (_localCacheList->hasOwnProperty(*key)) return Place{kDataPath + "/Raw/local_assets/" + *key, true};
    return Place{getCacheFilePathNameForKey(*key)};
}

std::string getCacheFilePathNameForKey(std::string_view key) { return kCachedDataPath + std::string(key); }

bool hasCachedFile(std::string_view url, const std::string& verifyHash) {
    const std::optional<Place> place = getCacheFilePathName(url);
    return place && (place->isLocal || hasCachedFileKey(place->path, verifyHash));
}

bool hasCachedFileKey(const std::string& path, const std::string& verifyHash) {
    return device::verifyFile(path, verifyHash) == device::FileCheck::Good;
}

PromisePtr hasCachedFiles(std::vector<FileEntry> files) {
    if (pendingCheck) throw InvalidOperationError("Async cache check already in progress");
    if (!checker) throw InvalidOperationError("the file cache hasn't been started");
    std::vector<Checker::Item> items;
    for (const FileEntry& file : files)
        items.push_back({getCacheFilePathName(file.url), file.props.verify, int(items.size())});
    pendingCheck = Check{std::move(files), Deferred::create()};
    checker->start(std::move(items));
    return pendingCheck->result;
}

void updateBackground() {
    if (!pendingCheck) return;
    const std::optional<std::vector<int>> failed = checker->finished();
    if (!failed) return;
    const Check check = *std::exchange(pendingCheck, std::nullopt);
    std::vector<FileEntry> missing;
    for (const int index : *failed) missing.push_back(check.files[std::size_t(index)]);
    check.result->resolve(missing);
}

std::optional<Bytes> getCachedFile(std::string_view url) {
    const std::optional<Place> place = getCacheFilePathName(url);
    return place ? readFile(place->path, place->isLocal ? " local: True" : " local: False") : std::nullopt;
}

std::optional<Bytes> getCachedFileKey(const std::string& path) {
    Log::Info("Reading cached file: " + path);
    return readFile(path, "");
}

void addCachedFile(std::string_view url, ByteView data) {
    if (const std::optional<Place> place = getCacheFilePathName(url)) writeCacheFile(place->path, data);
}

void addThreadedCachedFile(std::string_view url, Bytes data) {
    static FileSerializor serializor;
    if (std::optional<Place> place = getCacheFilePathName(url))
        serializor.addJob(std::move(place->path), std::move(data));
}

void writeCacheFile(const std::string& path, ByteView data) {
    Log::Info("Writing cached file: " + path);
    try {
        engine::Files::write(path, data);
    } catch (const std::exception& error) {
        Log::Warn("Failed to write cached file: " + path + " : " + error.what());
    }
}

void removeCachedFile(std::string_view url) {
    const std::optional<Place> place = getCacheFilePathName(url);
    if (place && !place->isLocal) engine::Files::remove(place->path);
}

} // namespace ClientCore::FileCache
