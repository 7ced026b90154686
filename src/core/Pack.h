// Deflate, gzip and Base64. What is unpacked may come from anywhere: broken data raises FormatError, data that ends too
// early EndOfDataError, and data that would grow beyond `limit` bytes OverflowError, long before memory runs out.
#pragma once

#include "core/Bytes.h"

#include <memory>
#include <string>

namespace QuenCore::Util {

inline constexpr size_t kMaxUnpacked = std::size_t(64) << 20;

// At best compression. With `header` a zlib stream, else raw deflate data: inflate must be told the same.
Bytes deflate(ByteView data, bool header);
Bytes inflate(ByteView data, bool header, std::size_t limit = kMaxUnpacked);

Bytes deflateGZIP(ByteView data);
Bytes inflateGZIP(ByteView data, std::size_t limit = kMaxUnpacked);

// Gzip data that arrives in pieces.
class GzipStream {
public:
    explicit GzipStream(std::size_t limit = kMaxUnpacked);
    ~GzipStream();

    // Appends what the piece unpacks to.
    void push(ByteView piece, Bytes& unpacked);
    // EndOfDataError when more should have come.
    void finish() const;

private:
    class Unpacker;
    friend Bytes inflate(ByteView, bool, std::size_t);

    std::unique_ptr<Unpacker> unpacker;
};

// Standard alphabet, "=" at the end, no line breaks. `compress` deflates the data first.
std::string Base64encodeToString(ByteView data, bool compress = false, bool header = false);
// `decompress` inflates what was decoded. No text (null) gives no bytes.
Bytes Base64decodeToBytes(std::string_view text, bool decompress = false, bool header = false);

} // namespace QuenCore::Util
