// The check of a whole cache at each start: as fast as the digests of plain threads, while frames go on.
#include "bench/Bench.h"
#include "client/FileCache.h"
#include "core/Digest.h"
#include "core/Log.h"
#include "platform/engine/Files.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <filesystem>
#include <thread>

using namespace bench;
using namespace ClientCore;
using QuenCore::Bytes;

namespace {

constexpr int kFiles = 2000, kThreads = 6;
constexpr std::size_t kSize = 50'000; // about what the average file has

double clock() { return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count(); }

} // namespace

BENCH(cache) {
    QuenCore::Log::setLogger({}, {}, {});
    const std::string folder = std::filesystem::temp_directory_path() / QuenCore::Util::newGuid();
    FileCache::setPaths(folder, folder);
    FileCache::initCacheDir();
    std::vector<FileEntry> files;
    for (int i = 0; i < kFiles; i++) {
        Bytes content(kSize, std::uint8_t(i));
        content[0] = std::uint8_t(i >> 8);
        const std::string url = "http://server/" + std::to_string(i) + ".bin";
        FileCache::addCachedFile(url, content);
        files.push_back({url, {.verify = QuenCore::Util::MD5Hash(content)}});
    }

    double plain = 1e9, ours = 1e9, longest = 0;
    for (int round = 0; round < 5; round++) {
        double start = clock();
        {
            std::atomic<int> next = 0;
            std::vector<std::jthread> threads;
            for (int i = 0; i < kThreads; i++)
                threads.emplace_back([&] {
                    for (int file = next++; file < kFiles; file = next++)
                        keep(QuenCore::Util::MD5Hash(
                            engine::Files::read(FileCache::getCacheFilePathName(files[std::size_t(file)].url)->path)));
                });
        }
        plain = std::min(plain, clock() - start);

        bool isDone = false;
        start = clock();
        double begin = now();
        FileCache::hasCachedFiles(files)->done([&](const std::vector<FileEntry>& missing) {
            if (!missing.empty()) std::abort();
            isDone = true;
        });
        while (!isDone) {
            longest = std::max(longest, now() - begin);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            begin = now();
            FileCache::updateBackground();
        }
        ours = std::min(ours, clock() - start);
        longest = std::max(longest, now() - begin);
    }
    figure("check 2,000 cached files", ours * 1e3, "ms", atMost(1.2 * plain * 1e3 + 2), plain * 1e3);
    figure("longest frame meanwhile", longest * 1e3, "ms", atMost(5));
    std::filesystem::remove_all(folder);
}
