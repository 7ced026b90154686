#include "content/BulkLoader.h"

#include "client/Devices.h"
#include "core/Log.h"
#include "core/Strings.h"
#include "platform/engine/Clock.h"

#include <algorithm>

namespace ClientCore {

namespace {

using Status = LoadingItem::Status;

std::vector<BulkLoaderPtr>& loaders() { // in the order in which they were made
    downloader();                       // made first, it lasts until the last of them is gone
    static std::vector<BulkLoaderPtr> loaders;
    return loaders;
}

struct Type {
    std::string name;
    std::vector<std::string> extensions;
};
std::vector<Type> types{{"image", {"jpg", "jpeg", "gif", "png", "pvr", "dds", "webp"}},
                        {"sound", {"mp3", "f4a", "f4b"}},
                        {"video", {"flv", "f4v", "f4p", "mp4"}},
                        {"xml", {"xml"}},
                        {"movieclip", {"swf"}},
                        {"binary", {"gzip"}}};

} // namespace

BulkLoaderPtr BulkLoader::create(const std::string& name) {
    if (BulkLoaderPtr loader = getLoader(name)) return loader;
    loaders().push_back(BulkLoaderPtr(new BulkLoader(name)));
    return loaders().back();
}

BulkLoaderPtr BulkLoader::getLoader(const std::string& name) {
    const auto found = std::ranges::find(loaders(), name, [](const auto& loader) { return loader->_name; });
    return found == loaders().end() ? nullptr : *found;
}

BulkLoaderPtr BulkLoader::whichLoaderHasItem(std::string_view key) {
    for (const BulkLoaderPtr& loader : loaders()) {
        const LoadingItemPtr item = loader->get(key);
        if (item && item->isLoaded()) return loader;
    }
    return nullptr;
}

void BulkLoader::removeAllLoaders() {
    for (const BulkLoaderPtr& loader : std::exchange(loaders(), {})) loader->removeAll();
}

void BulkLoader::pauseAllLoaders() {
    for (const BulkLoaderPtr& loader : loaders()) loader->pauseAll();
}

std::string BulkLoader::guessType(std::string_view url) {
    url = url.substr(0, url.find('?'));
    url = url.substr(0, url.find(".gzip"));
    url = url.substr(url.rfind('/') + 1);
    const std::string extension = QuenCore::Strings::toLower(url.substr(url.rfind('.') + 1));
    for (const Type& type : types)
        if (extension == type.name || std::ranges::find(type.extensions, extension) != type.extensions.end())
            return type.name;
    return "text";
}

bool BulkLoader::registerNewType(std::string_view extension, std::string_view type) {
    if (extension.starts_with('.')) extension.remove_prefix(1);
    const std::string name = QuenCore::Strings::toLower(type);
    auto known = std::ranges::find(types, name, &Type::name);
    if (known == types.end()) known = types.insert(known, {name, {}});
    if (std::ranges::find(known->extensions, extension) != known->extensions.end()) return false;
    known->extensions.emplace_back(extension);
    return true;
}

// ---- items

LoadingItemPtr BulkLoader::add(FileEntry file) {
    if (!file.props.id.empty() && _keys.contains(file.props.id)) {
        if (const LoadingItemPtr former = get(file.props.id)) {
            if (former->props.localCache) {
                QuenCore::Log::Info("[BulkLoader] Add received an already added id: " + file.props.id +
                                    ", not adding a new item");
                return former;
            }
            drop(former);
        }
    }
    _additionIndex++;
    const std::string type = file.props.type.empty() ? guessType(file.url) : file.props.type;
    const auto item = std::make_shared<LoadingItem>(file, type, _name + '_' + std::to_string(_additionIndex));
    item->addedTime = engine::Clock::realTime();
    route(*item);
    _items.push_back(item);
    _keys.insert(item->id());
    _keys.insert(item->url);
    _itemsTotal++;
    _totalWeight += item->props.weight;
    _isFinished = false;
    if (!_isPaused) loadNext();
    return item;
}

void BulkLoader::route(LoadingItem& item) {
    item.Loaded.add([this](LoadingItem& item) {
        const BulkLoaderPtr kept = shared_from_this();
        _bytesLoaded += item.bytesLoaded;
        _itemsLoaded++;
        if (item.props.releaseOnLoad) drop(item.shared_from_this());
        loadNext();
        finishIfAllLoaded();
    });
    item.Error.add([this](LoadingItem&) {
        const BulkLoaderPtr kept = shared_from_this();
        loadNext();
        Error(*this);
    });
    item.Progress.add([this](LoadingItem&, float grown) {
        _weightOfItemsLoaded += grown;
        Progress(*this);
    });
}

LoadingItemPtr BulkLoader::get(std::string_view key) const {
    const auto found =
        std::ranges::find_if(_items, [key](const auto& item) { return item->id() == key || item->url == key; });
    return found == _items.end() ? nullptr : *found;
}

void BulkLoader::drop(LoadingItemPtr item) {
    std::erase(_items, item);
    item->isLoading = false;
    item->destroy();
}

bool BulkLoader::remove(std::string_view key) {
    const LoadingItemPtr item = get(key);
    if (!item) return false;
    drop(item);
    Progress(*this);
    finishIfAllLoaded();
    return true;
}

void BulkLoader::removeAll() {
    while (!_items.empty()) drop(_items.front());
}

void BulkLoader::removeFailedItems() {
    for (const LoadingItemPtr& item : std::vector(_items)) {
        if (item->status != Status::Error) continue;
        _itemsTotal--;
        _totalWeight -= item->props.weight;
        _weightOfItemsLoaded -= item->percentLoaded * float(item->props.weight);
        drop(item);
    }
}

void BulkLoader::clear() {
    const BulkLoaderPtr kept = shared_from_this();
    removeAll();
    std::erase(loaders(), kept);
}

std::vector<std::string> BulkLoader::failedItems() const {
    std::vector<std::string> failed;
    for (const LoadingItemPtr& item : _items)
        if (item->status == Status::Error) failed.push_back(item->url);
    return failed;
}

std::string BulkLoader::storageError() const {
    const auto failed = std::ranges::find_if(_items, [](const LoadingItemPtr& item) {
        return item->status == Status::Error && item->error().starts_with("can't write");
    });
    return failed == _items.end() ? "" : (*failed)->error();
}

template<class Content>
std::optional<Content> BulkLoader::take(std::string_view key, bool clearMemory,
                                        const Content* (LoadingItem::*content)() const) {
    const LoadingItemPtr item = get(key);
    const Content* found = item && item->isLoaded() ? (*item.*content)() : nullptr;
    if (!found) return {};
    std::optional<Content> taken = *found;
    if (clearMemory) {
        drop(item);
        loadNext();
    }
    return taken;
}

std::optional<std::string> BulkLoader::getText(std::string_view key, bool clearMemory) {
    return take(key, clearMemory, &LoadingItem::text);
}

std::optional<QuenCore::Bytes> BulkLoader::getContent(std::string_view key, bool clearMemory) {
    return take(key, clearMemory, &LoadingItem::bytes);
}

// What isn't there any more has been loaded.
float BulkLoader::getProgressRatioForItems(const std::vector<std::string>& keys) const {
    float sum = 0;
    for (const std::string& key : keys) {
        const LoadingItemPtr item = get(key);
        sum += item && !item->isLoaded() ? item->percentLoaded : 1;
    }
    return keys.empty() ? 1 : sum / float(keys.size());
}

float BulkLoader::speedAvg() const {
    double bytes = 0, time = 0;
    for (const LoadingItemPtr& item : _items)
        if (item->isLoaded()) bytes += double(item->bytesLoaded), time += item->totalTime;
    return time > 0 ? float(bytes / 1024 / time) : 0;
}

float BulkLoader::avgLatency() const {
    double time = 0;
    for (const LoadingItemPtr& item : _items) time += item->isLoaded() ? item->totalTime : 0;
    const auto loaded = std::ranges::count_if(_items, &LoadingItem::isLoaded);
    return loaded > 0 ? float(time / double(loaded)) : 0;
}

void BulkLoader::resetStats() { _itemsTotal = _itemsLoaded = 0, _bytesLoaded = 0; }

// ---- running

void BulkLoader::start() {
    _isPaused = false;
    _isRunning = true;
    loadNext();
}

namespace {

bool isOpen(const LoadingItemPtr& item) { return item->isLoading && item->status == Status::Started; }

} // namespace

bool BulkLoader::isFull() const { return std::ranges::count_if(_items, isOpen) >= DEFAULT_NUM_CONNECTIONS; }

bool BulkLoader::canOpen(const LoadingItem& item) const {
    const auto isOnHost = [&](const LoadingItemPtr& other) {
        return isOpen(other) && other->hostName == item.hostName;
    };
    return std::ranges::count_if(_items, isOnHost) < maxConnectionsPerHost;
}

void BulkLoader::loadNext() {
    // What comes from the cache is there at once: its end mustn't start the next item from within.
    if (_isScheduling || _isFinished || _isPaused) return;
    _isScheduling = true;
    while (!isFull()) {
        const auto next = std::ranges::find_if(
            _items, [this](const auto& item) { return item->status == Status::Queued && canOpen(*item); });
        if (next == _items.end()) break;
        const LoadingItemPtr item = *next;
        item->backgroundCPU = backgroundCPU;
        item->load();
    }
    _isScheduling = false;
    finishIfAllLoaded();
}

void BulkLoader::finishIfAllLoaded() {
    if (_isScheduling || _isFinished || !std::ranges::all_of(_items, &LoadingItem::isLoaded)) return;
    _isRunning = false;
    _isFinished = true;
    Loaded(*this);
}

void BulkLoader::pauseAll() {
    for (const LoadingItemPtr& item : _items) item->stop();
    _isRunning = false;
    _isPaused = true;
}

void BulkLoader::resumeAll() {
    for (const LoadingItemPtr& item : _items)
        if (item->status == Status::Stopped) item->status = item->isLoading ? Status::Started : Status::Queued;
    start();
}

bool BulkLoader::pause(std::string_view key, bool loadsNext) {
    const LoadingItemPtr item = get(key);
    if (!item) return false;
    item->stop();
    if (loadsNext) loadNext();
    return true;
}

bool BulkLoader::resume(std::string_view key) {
    const LoadingItemPtr item = get(key);
    _isPaused = false;
    if (!item || item->status != Status::Stopped) return false;
    item->status = item->isLoading ? Status::Started : Status::Queued;
    loadNext();
    return true;
}

bool BulkLoader::changeItemPriority(std::string_view key, int priority) {
    const LoadingItemPtr item = get(key);
    if (item) item->priority = priority;
    return item != nullptr;
}

bool BulkLoader::loadNow(std::string_view key) {
    const LoadingItemPtr item = get(key);
    if (!item) return false;
    if (item->status == Status::Finished || item->status == Status::Started) return true;
    if (isFull() || !canOpen(*item)) {
        const auto open = std::ranges::find(_items, Status::Started, &LoadingItem::status);
        (*open)->stop();
        (*open)->status = Status::Queued;
    }
    item->load();
    return true;
}

bool BulkLoader::reload(std::string_view key) {
    const LoadingItemPtr former = get(key);
    if (!former) return false;
    if (former->isLoaded()) _itemsLoaded--;
    drop(former);
    _itemsTotal--;
    const LoadingItemPtr item = add({former->url, former->props, former->post});
    return loadNow(item->url);
}

} // namespace ClientCore
