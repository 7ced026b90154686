#include "platform/device/ContentSink.h"

#include "core/Errors.h"

#include <atomic>
#include <cerrno>
#include <cstring>
#include <filesystem>
#include <utility>

using QuenCore::Bytes;
using QuenCore::ByteView;

namespace device {
namespace {

// Content files are megabytes; more than this is no content.
constexpr size_t kMaxContent = size_t(512) << 20;

[[noreturn]] void fail(const std::string& file, int code) {
    const char* reason = code == ENOSPC ? "Disk full" : std::strerror(code);
    throw QuenCore::Error("can't write " + file + ": " + reason);
}

} // namespace

ContentSink::ContentSink(std::string file, bool keepBytes, bool unpackGzip)
    : file(std::move(file)), keepBytes(keepBytes), isUndecided(unpackGzip) {
    if (!this->file.empty()) openFile();
}

void ContentSink::discard() {
    output.reset();
    if (!unfinished.empty()) std::remove(std::exchange(unfinished, {}).c_str());
}

void ContentSink::openFile() {
    static std::atomic<unsigned> count = 0; // two downloads may end in the same file
    std::error_code error;
    std::filesystem::create_directories(std::filesystem::path(file).parent_path(), error);
    unfinished = file + "." + std::to_string(count++) + ".part";
    output.reset(std::fopen(unfinished.c_str(), "wb"));
    if (!output) fail(std::exchange(unfinished, {}), errno);
}

void ContentSink::write(ByteView piece) {
    if (isUndecided) {
        firstBytes.insert(firstBytes.end(), piece.begin(), piece.end());
        decideUnpacking(false);
    } else if (unpacker) {
        Bytes unpacked;
        unpacker->push(piece, unpacked);
        store(unpacked);
    } else {
        store(piece);
    }
}

void ContentSink::decideUnpacking(bool isWhole) {
    if (firstBytes.size() < 2 && !isWhole) return;
    isUndecided = false;
    if (firstBytes.size() >= 2 && firstBytes[0] == 0x1F && firstBytes[1] == 0x8B) {
        unpacker = std::make_unique<QuenCore::Util::GzipStream>(kMaxContent);
    }
    write(std::exchange(firstBytes, {}));
}

void ContentSink::store(ByteView content) {
    total += std::int64_t(content.size());
    if (keepBytes) bytes.insert(bytes.end(), content.begin(), content.end());
    if (output && std::fwrite(content.data(), 1, content.size(), output.get()) != content.size()) {
        fail(unfinished, errno);
    }
}

void ContentSink::finish() {
    if (isUndecided) decideUnpacking(true);
    if (unpacker) unpacker->finish();
    if (!output) return;
    if (std::fclose(output.release()) != 0) fail(unfinished, errno);
    if (std::rename(unfinished.c_str(), file.c_str()) != 0) fail(file, errno);
    unfinished.clear();
}

} // namespace device
