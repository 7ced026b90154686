/*
 * Finds assets by lower-case name and makes each in two halves: decode() reads and decodes the
 * file on any thread, and the function that it returns is run by finish() on the main thread,
 * which enters the asset into loaded_. load() does both at once; loadLater() hands the first half
 * to one background thread, and the second runs when isDone() is asked after isReady is set. The
 * maps have no lock and belong to the main thread: the threads meet in the job queue, the Decoded
 * record and the constant files_.
 */
#include "platform/engine/resources/AssetStore.h"

#include "core/Errors.h"
#include "core/Log.h"
#include "core/Strings.h"
#include "core/Worker.h"
#include "platform/engine/MainThread.h"
#include "platform/engine/resources/AssetDecoder.h"
#include "platform/engine/resources/Resources.h"

#include <deque>
#include <exception>
#include <mutex>

namespace engine {

namespace {

// "Units/Wolf.glb" gives "Wolf".
std::string shortName(std::string_view path) {
    path.remove_prefix(path.rfind('/') + 1);
    return std::string(path.substr(0, path.rfind('.')));
}

// What fails is told when the asset is finished, on the main thread.
FinishAsset decode(const AssetFiles& files, const std::string& path) {
    try {
        return decodeAsset(kindOf(path), shortName(path), files.read(path));
    } catch (const std::exception&) {
        // Kept and thrown again inside finish(), so a file that can't be read is logged just like
        // one that can't be finished.
        return [error = std::current_exception()](AssetStore&, const std::string&) -> Ref<Asset> {
            std::rethrow_exception(error);
        };
    }
}

// One thread that decodes what is asked for later, in that order.
class Background {
public:
    void add(std::function<void()> job) {
        {
            std::lock_guard guard(lock_);
            jobs_.push_back(std::move(job));
        }
        // Released after the push, so whoever gets past acquire() finds a job in the queue.
        waiting_.release();
    }

private:
    void run(const std::stop_token& stop) {
        while (waiting_.acquire(stop)) {
            std::function<void()> job;
            {
                std::lock_guard guard(lock_);
                job = std::move(jobs_.front());
                jobs_.pop_front();
            }
            // Run without the lock, so add() doesn't wait for a long decode.
            job();
        }
    }

    std::mutex lock_;
    std::deque<std::function<void()>> jobs_;
    QuenCore::Semaphore waiting_;
    // Last, so that what run() uses is made before it and outlives it.
    QuenCore::Worker worker_{"assets", [this](const std::stop_token& stop) { run(stop); }};
};

Background& background() {
    static Background instance;
    return instance;
}

} // namespace

bool AssetRequest::isDone() {
    if (!store_) return true;
    if (!decoded_->isReady.load(std::memory_order_acquire)) return false;
    // Moving it out marks the request as done, and the local pointer keeps the store alive through
    // finish().
    const auto store = std::move(store_);
    asset_ = store->finish(key_, decoded_->finish);
    decoded_ = nullptr;
    return true;
}

AssetStore::AssetStore(std::unique_ptr<const AssetFiles> files, Names names) : files_(std::move(files)) {
    for (const std::string& path : files_->paths()) {
        const bool keepsEnding = names == Names::Whole || kindOf(path) == AssetKind::Text;
        std::string name = keepsEnding ? path : path.substr(0, path.rfind('.'));
        std::string key = QuenCore::Strings::toLower(name);
        // With short names "Units/Wolf.glb" has the name "Units/Wolf" and the key "units/wolf", if
        // it is no text. Of files with one key the first in the order of paths() stays.
        const auto [other, isNew] = byKey_.try_emplace(std::move(key), File{std::move(name), path});
        if (!isNew) QuenCore::Log::Warn("two assets have one name, " + other->second.path + " is taken, not " + path);
    }
}

Ref<Asset> AssetStore::load(std::string_view name) {
    const auto file = byKey_.find(QuenCore::Strings::toLower(name));
    if (file == byKey_.end()) return nullptr;
    if (const auto loaded = loaded_.find(file->first); loaded != loaded_.end() && loaded->second) return loaded->second;
    return finish(file->first, decode(*files_, file->second.path));
}

std::shared_ptr<AssetRequest> AssetStore::loadLater(std::string_view name) {
    auto request = std::make_shared<AssetRequest>();
    const auto file = byKey_.find(QuenCore::Strings::toLower(name));
    if (file == byKey_.end()) return request;
    if (const auto loaded = loaded_.find(file->first); loaded != loaded_.end() && loaded->second) {
        return std::make_shared<AssetRequest>(loaded->second);
    }
    request->store_ = shared_from_this();
    request->key_ = file->first;
    request->decoded_ = std::make_shared<AssetRequest::Decoded>();
    // The job holds the files, not the store, so it can still run when request and store are gone.
    background().add([files = files_, path = file->second.path, decoded = request->decoded_]() mutable {
        decoded->finish = decode(*files, path);
        decoded->isReady.store(true, std::memory_order_release);
        // If nobody waits for it any more, it is the main thread that must free it.
        callOnMainThread([last = std::move(decoded)] {});
    });
    return request;
}

// Falls back also when this store has the file but it is broken.
Ref<Asset> AssetStore::loadFor(std::string_view name) {
    const Ref<Asset> own = load(name);
    return own ? own : Resources::load(name);
}

Ref<Asset> AssetStore::finish(const std::string& key, const FinishAsset& finish) {
    // Somebody may have loaded it at once meanwhile.
    if (const auto loaded = loaded_.find(key); loaded != loaded_.end() && loaded->second) return loaded->second;
    Ref<Asset> asset;
    // Marks the key while its asset is made. If A needs B and B needs A, the inner call for A
    // finds the mark, logs the error and returns none; only the outer call removes the mark. An A
    // that has published itself is found in loaded_ above instead.
    const bool isOutermost = unfinished_.insert(key).second;
    try {
        if (!isOutermost) throw QuenCore::FormatError("it needs itself");
        loaded_[key] = asset = finish(*this, key);
    } catch (const std::exception& error) {
        QuenCore::Log::Error("can't load " + byKey_.at(key).path + ": " + error.what());
        // Takes away also what publish() entered before the failure.
        loaded_.erase(key);
    }
    if (isOutermost) unfinished_.erase(key);
    return asset;
}

std::vector<std::string> AssetStore::names() const {
    std::vector<std::string> names;
    for (const auto& [key, file] : byKey_) names.push_back(file.name);
    return names;
}

std::vector<std::string> AssetStore::templatesIn(std::string_view folder) const {
    // The slash keeps "UnitsOld/Bear" out of "Units". Keys with one beginning lie side by side in
    // the map, so the walk can stop at the first that differs. An empty folder stands for the
    // whole store.
    const std::string start = folder.empty() ? std::string() : QuenCore::Strings::toLower(folder) + "/";
    std::vector<std::string> names;
    for (auto file = byKey_.lower_bound(start); file != byKey_.end() && file->first.starts_with(start); ++file) {
        if (kindOf(file->second.path) == AssetKind::Template) names.push_back(file->second.name);
    }
    return names;
}

void AssetStore::unload(const Asset* asset) {
    for (auto entry = loaded_.begin(); entry != loaded_.end(); ++entry) {
        if (entry->second.get() != asset) continue;
        // Keeps the asset alive for destroy() once its entry is gone.
        const Ref<Asset> last = std::move(entry->second);
        loaded_.erase(entry);
        last->destroy();
        return;
    }
}

void AssetStore::unloadUnused() {
    // Again, as the last material may have been the only one to use a texture.
    while (std::erase_if(loaded_, [](const auto& entry) { return !entry.second || entry.second.isOnly(); })) {
    }
}

void AssetStore::unloadAll() {
    // The map is emptied first, so it isn't changed under the loop if destroy() leads back to the
    // store.
    for (const auto& [key, asset] : std::exchange(loaded_, {})) {
        if (asset) asset->destroy();
    }
}

} // namespace engine
