// The check of a whole cache at each start: as fast as the digests of plain threads, while frames go on.
#include "bench/Bench.h"
#include "client/FileCache.h"
#include "content/BulkLoader.h"
#include "core/Digest.h"
#include "core/Log.h"
#include "platform/engine/Files.h"
#include "tests/client/FakeServer.h"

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
// With 2,000 files this makes 100 MB to read and digest in each pass.
constexpr std::size_t kSize = 50'000; // about what the average file has

// Used for whole passes, whose work is spread over several threads: what counts there is how long
// one waits, not what a single thread does.
double wallTime() { return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count(); }

} // namespace

// What a first start does with each file, beside the transfer itself.
BENCH(downloads) {
    FakeServer server;
    server.answer = [](const std::string&) { return Bytes(100); };
    double queuing = 1e9, longest = 1e9; // the best of some rounds: other work on the machine counts little
    for (int round = 0; round < 5; round++) {
        server.startGame();
        server.runFrame();
        const BulkLoaderPtr loader = BulkLoader::create("bench");
        bool isDone = false;
        // The handler refers to a variable of this round, and the loop below runs frames until it
        // is set.
        loader->Loaded.add([&](BulkLoader&) { isDone = true; });
        double start = now();
        for (int i = 0; i < kFiles; i++) {
            const std::string path = "assets/resources/textures/units/" + std::to_string(i);
            loader->add({"http://server/" + path, {.id = path, .localCache = false}});
        }
        loader->start();
        queuing = std::min(queuing, now() - start);
        double slowest = 0;
        while (!isDone) {
            start = now();
            server.runFrame();
            // The worst frame of a round counts, and of the rounds the one whose worst frame is
            // shortest: with 4, 3 and 5 ms the figure is 3.
            slowest = std::max(slowest, now() - start);
        }
        longest = std::min(longest, slowest);
        loader->clear();
    }
    figure("queue 2,000 downloads", queuing * 1e3, "ms", atMost(16));
    figure("longest frame while they arrive", longest * 1e3, "ms", atMost(3));
}

BENCH(cache) {
    QuenCore::Log::setLogger({}, {}, {});
    // A new name for each run, so no files of an earlier one are found. The folder is removed at
    // the end.
    const std::string folder = std::filesystem::temp_directory_path() / QuenCore::Util::newGuid();
    FileCache::setPaths(folder, folder);
    FileCache::initCacheDir();
    std::vector<FileEntry> files;
    for (int i = 0; i < kFiles; i++) {
        // The low byte of the number fills the file and the high byte stands at its front. Files 1
        // and 257 are both filled with 1 but begin with 0 and 1, so no two files share their
        // content.
        Bytes content(kSize, std::uint8_t(i));
        content[0] = std::uint8_t(i >> 8);
        const std::string url = "http://server/" + std::to_string(i) + ".bin";
        FileCache::addCachedFile(url, content);
        files.push_back({url, {.verify = QuenCore::Util::MD5Hash(content)}});
    }

    double plain = 1e9, ours = 1e9, longest = 0;
    for (int round = 0; round < 5; round++) {
        double start = wallTime();
        {
            // Each thread takes the next number until none is left, so a file is read once in a
            // round and no thread waits for another's share.
            std::atomic<int> next = 0;
            // Leaving this block joins the threads, so the time taken below covers all files. They
            // are declared after the counter and therefore end before it does.
            std::vector<std::jthread> threads;
            for (int i = 0; i < kThreads; i++)
                threads.emplace_back([&] {
                    for (int file = next++; file < kFiles; file = next++)
                        keep(QuenCore::Util::MD5Hash(
                            engine::Files::read(FileCache::getCacheFilePathName(files[std::size_t(file)].url)->path)));
                });
        }
        plain = std::min(plain, wallTime() - start);

        bool isDone = false;
        // The list is moved into the call, and later rounds need it again. The copy is made before
        // the clock starts.
        std::vector<FileEntry> asked = files;
        start = wallTime();
        double begin = now();
        FileCache::hasCachedFiles(std::move(asked))->done([&](const std::vector<FileEntry>& missing) {
            // A missing file would make the check look quicker than it is, so the bench ends
            // there.
            if (!missing.empty()) std::abort();
            isDone = true;
        });
        while (!isDone) {
            // Measures from the last begin to here: first the call that starts the check, then
            // each updateBackground(). The sleep lies outside, as begin is set after it.
            longest = std::max(longest, now() - begin);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            begin = now();
            FileCache::updateBackground();
        }
        ours = std::min(ours, wallTime() - start);
        // The update that reported the end left the loop before it could be measured there.
        longest = std::max(longest, now() - begin);
    }
    // The aim depends on the machine: if plain threads need 100 ms, the check may take 1.4 * 100 +
    // 5 = 145 ms.
    figure("check 2,000 cached files", ours * 1e3, "ms", atMost(1.4 * plain * 1e3 + 5), plain * 1e3);
    figure("longest frame meanwhile", longest * 1e3, "ms", atMost(5));
    std::filesystem::remove_all(folder);
}
