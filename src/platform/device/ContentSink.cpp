/*
 * Passes received pieces on to memory, a file or both, unpacking gzip data on the way. Pieces are
 * held back until two bytes have come to decide on unpacking; after that they go through the
 * unpacker or straight to store. Call finish after the last piece, since it also settles content
 * that is shorter than two bytes.
 */
#include "platform/device/ContentSink.h"

#include "core/Errors.h"

#include <utility>

using QuenCore::Bytes;
using QuenCore::ByteView;

namespace device {
namespace {

// Content files are megabytes; more than this is no content.
constexpr size_t kMaxContent = size_t(512) << 20;

} // namespace

ContentSink::ContentSink(std::string file, bool keepBytes, bool unpackGzip)
    : keepBytes(keepBytes), isUndecided(unpackGzip) {
    if (!file.empty()) output.emplace(std::move(file));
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
    // isUndecided is already false, so this call passes the held bytes on instead of coming back
    // here.
    write(std::exchange(firstBytes, {}));
}

void ContentSink::store(ByteView content) {
    // Counts unpacked bytes, and before storing them, so a piece that crosses the limit is not
    // kept.
    total += std::int64_t(content.size());
    if (total > std::int64_t(kMaxContent)) throw QuenCore::FormatError("more than any file has");
    if (keepBytes) bytes.insert(bytes.end(), content.begin(), content.end());
    if (output) output->write(content);
}

void ContentSink::finish() {
    if (isUndecided) decideUnpacking(true);
    if (unpacker) unpacker->finish();
    if (output) output->finish();
}

} // namespace device
