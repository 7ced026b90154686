#include "platform/device/Downloader.h"

#include "core/Json.h"

#include <atomic>

using QuenCore::ASObject;
using QuenCore::Json::encode;

namespace device {
namespace {

bool isGzipUrl(std::string_view url) { return url.substr(0, url.find('?')).ends_with(".gzip"); }

} // namespace

Downloader::~Downloader() {
    for (const auto& [id, transfer] : transfers) transfer->abort();
}

int Downloader::createInternalLoader(Download download) {
    static std::atomic<int> nextId = 0; // late messages must not reach another download
    const int id = nextId++;

    const auto post = [postMessage = mainThread.postMessage](const char* method, const QuenCore::ObjectRef& message) {
        postMessage(kReceiver, method, encode(message));
    };
    const auto onResponse = [=] { post("didReceiveResponse", ASObject::make({{"id", id}})); };
    const auto onDone = [=](const TransferResult& result) {
        if (result.error.empty()) {
            post("didComplete", ASObject::make({{"id", id}, {"size", result.size}}));
        } else {
            post("didReceiveError", ASObject::make({{"id", id}, {"error", result.error}}));
        }
    };

    const bool isPacked = isGzipUrl(download.url);
    transfers[id] = Transfer::start({
        .url = std::move(download.url),
        .body = std::move(download.body),
        .headers = std::move(download.headers),
        .timeout = download.timeout,
        .lane = download.background ? Lane::Background : Lane::Foreground,
        .file = std::move(download.cachePath),
        .keepBytes = !download.serializeOnly,
        .unpackGzip = isPacked,
        .onResponse = onResponse,
        .onDone = onDone,
    });
    return id;
}

void Downloader::destroyInternalLoader(int id) {
    const auto found = transfers.find(id);
    if (found == transfers.end()) return;
    found->second->abort();
    transfers.erase(found);
}

const QuenCore::Bytes* Downloader::getInternalLoaderBytes(int id) const {
    const auto found = transfers.find(id);
    if (found == transfers.end()) return nullptr;
    const Transfer& transfer = *found->second;
    const bool hasBytes = transfer.isDone() && transfer.result().error.empty() && transfer.request.keepBytes;
    return hasBytes ? &transfer.result().bytes : nullptr;
}

} // namespace device
