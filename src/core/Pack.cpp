/*
 * Packs and unpacks deflate data through zlib, and turns bytes into Base64 and back. Both
 * directions work in chunks of output on the stack, with feed handing zlib the input part by part.
 * All unpacking runs through GzipStream::Unpacker, which keeps its state between pieces: push as
 * often as there is data, then finish, which alone notices that the end is missing. The Base64
 * functions can deflate before encoding and inflate after decoding.
 */
#include "core/Pack.h"

#include "core/Errors.h"

#include <algorithm>
#include <array>
#include <memory>
#include <new>
#include <zlib.h>

namespace QuenCore::Util {
namespace {

constexpr size_t kChunk = 16384;

// What zlib expects around the deflate data, as its "window bits".
enum Wrapping { kZlib = MAX_WBITS, kRaw = -MAX_WBITS, kGzip = MAX_WBITS + 16 };

// zlib counts input in 32 bits: hands it the next part of `rest` when it has used up the last one.
void feed(z_stream& stream, ByteView& rest) {
    // Input that zlib hasn't used yet must stay where it is. An empty `rest` afterwards means that
    // zlib has been given everything, which pack relies on.
    if (stream.avail_in > 0) return;
    const size_t size = std::min(rest.size(), size_t(1) << 30);
    stream.next_in = const_cast<Bytef*>(rest.data());
    stream.avail_in = uInt(size);
    rest = rest.subspan(size);
}

Bytes pack(ByteView rest, int level, Wrapping wrapping) {
    z_stream stream{};
    if (deflateInit2(&stream, level, Z_DEFLATED, wrapping, 8, Z_DEFAULT_STRATEGY) != Z_OK) throw std::bad_alloc();
    // Frees zlib's state on every way out, also when `packed` can't grow.
    const std::unique_ptr<z_stream, int (*)(z_stream*)> ended(&stream, deflateEnd);
    Bytes packed;
    int state = Z_OK;
    while (state != Z_STREAM_END) {
        std::array<Bytef, kChunk> chunk;
        feed(stream, rest);
        stream.next_out = chunk.data();
        stream.avail_out = uInt(chunk.size());
        // Z_FINISH comes with the last part and stays for all later rounds, since `rest` remains
        // empty. Empty data gets it at once and still gives a complete stream.
        state = ::deflate(&stream, rest.empty() ? Z_FINISH : Z_NO_FLUSH);
        packed.insert(packed.end(), chunk.data(), stream.next_out);
    }
    return packed;
}

constexpr char kAlphabet[] = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

constexpr std::array<std::int8_t, 256> kSixBits = [] {
    std::array<std::int8_t, 256> values{};
    values.fill(-1);
    for (int i = 0; i < 64; i++) values[std::uint8_t(kAlphabet[i])] = std::int8_t(i);
    return values;
}();

Bytes decodeBase64(std::string_view text) {
    if (text.size() % 4 != 0) throw FormatError("Base64 text of " + std::to_string(text.size()) + " characters");
    const size_t fill = text.ends_with("==") ? 2 : text.ends_with("=") ? 1 : 0;
    Bytes bytes;
    bytes.reserve(text.size() / 4 * 3);
    std::uint32_t bits = 0;
    for (size_t i = 0; i < text.size() - fill; i++) {
        const int six = kSixBits[std::uint8_t(text[i])];
        if (six < 0) throw FormatError("no Base64 text: character " + std::to_string(i));
        // Older bits simply fall off the top. "TW" is 19 and 22, so bits is 19 * 64 + 22 = 1238,
        // and shifted right by 4 that is 77, "M". The shifts for the second, third and fourth
        // character are 4, 2 and 0.
        bits = bits << 6 | std::uint32_t(six);
        // Of each four characters, the last three complete a byte.
        if (i % 4 != 0) bytes.push_back(std::uint8_t(bits >> (6 - i % 4 * 2)));
    }
    return bytes;
}

} // namespace

class GzipStream::Unpacker {
public:
    Unpacker(Wrapping wrapping, size_t limit) : isGzip(wrapping == kGzip), limit(limit) {
        if (inflateInit2(&stream, wrapping) != Z_OK) throw std::bad_alloc();
    }
    ~Unpacker() { inflateEnd(&stream); }
    // A copy would share zlib's state and end it twice.
    Unpacker(const Unpacker&) = delete;

    void push(ByteView rest, Bytes& unpacked) {
        feed(stream, rest);
        // The order matters: isAtEnd looks at the next input byte, so there must be one. When a
        // member ends exactly with a piece, the first byte of the next piece decides what follows.
        while (stream.avail_in > 0 && !isAtEnd()) {
            unpackChunk(unpacked);
            feed(stream, rest);
        }
        // Drops padding. zlib must not keep pointing into the caller's piece, and feed would
        // ignore the next piece while input is left.
        stream.avail_in = 0;
    }

    void finish() const {
        if (!ended) throw EndOfDataError("packed data ends too early");
    }

private:
    // A gzip file may hold several members one after the other; what follows the last one is padding.
    bool isAtEnd() {
        if (!ended) return false;
        // 0x1F is the first byte of a gzip header. Once anything else has followed a member,
        // isPadded makes all later input padding too, even a 0x1F.
        if (!isGzip || isPadded || stream.next_in[0] != 0x1F) return isPadded = true;
        inflateReset(&stream);
        // From here on finish demands the end of the new member as well. `total` isn't reset, so
        // the limit holds for all members together.
        return ended = false;
    }

    // Until the input is used up or the stream ends.
    void unpackChunk(Bytes& unpacked) {
        std::array<Bytef, kChunk> chunk;
        do {
            stream.next_out = chunk.data();
            stream.avail_out = uInt(chunk.size());
            const int state = ::inflate(&stream, Z_NO_FLUSH);
            if (state == Z_MEM_ERROR) throw std::bad_alloc();
            // Z_BUF_ERROR only says that no progress was possible, as when the last chunk was
            // filled exactly and the input is used up.
            if (state != Z_OK && state != Z_STREAM_END && state != Z_BUF_ERROR) {
                throw FormatError(std::string("broken packed data: ") +
                                  (stream.msg ? stream.msg : "unknown dictionary"));
            }
            ended = state == Z_STREAM_END;
            total += size_t(stream.next_out - chunk.data());
            // Checked before the chunk is appended, so `unpacked` never receives more than `limit`
            // bytes from this stream. Exactly `limit` is allowed.
            if (total > limit) {
                throw OverflowError("packed data unpacks to more than " + std::to_string(limit) + " bytes");
            }
            unpacked.insert(unpacked.end(), chunk.data(), stream.next_out);
        } while (stream.avail_out == 0 && !ended);
    }

    const bool isGzip;
    const size_t limit;
    size_t total = 0;
    bool ended = false, isPadded = false;
    z_stream stream{};
};

GzipStream::GzipStream(size_t limit) : unpacker(std::make_unique<Unpacker>(kGzip, limit)) {}
// Defined here because the unique_ptr can only delete Unpacker where its definition is known.
GzipStream::~GzipStream() = default;
void GzipStream::push(ByteView piece, Bytes& unpacked) { unpacker->push(piece, unpacked); }
void GzipStream::finish() const { unpacker->finish(); }

Bytes deflate(ByteView data, bool header) { return pack(data, Z_BEST_COMPRESSION, header ? kZlib : kRaw); }

Bytes inflate(ByteView data, bool header, size_t limit) {
    Bytes unpacked;
    GzipStream::Unpacker unpacker(header ? kZlib : kRaw, limit);
    unpacker.push(data, unpacked);
    unpacker.finish();
    return unpacked;
}

Bytes deflateGZIP(ByteView data) { return pack(data, Z_DEFAULT_COMPRESSION, kGzip); }

Bytes inflateGZIP(ByteView data, size_t limit) {
    Bytes unpacked;
    GzipStream stream(limit);
    stream.push(data, unpacked);
    stream.finish();
    return unpacked;
}

std::string Base64encodeToString(ByteView data, bool compress, bool header) {
    if (compress) return Base64encodeToString(deflate(data, header));
    std::string text;
    text.reserve((data.size() + 2) / 3 * 4);
    for (size_t i = 0; i < data.size(); i += 3) {
        const size_t count = std::min<size_t>(data.size() - i, 3);
        std::uint32_t bits = 0;
        for (size_t k = 0; k < 3; k++) bits = bits << 8 | (k < count ? data[i + k] : 0);
        // `count` bytes fill count + 1 characters, the rest is "=". The single byte "M" (77) gives
        // 77 << 16, whose top six bits are 19, "T", and the next six 16, "Q": "TQ==".
        for (size_t k = 0; k < 4; k++) text += k <= count ? kAlphabet[bits >> (18 - 6 * k) & 63] : '=';
    }
    return text;
}

Bytes Base64decodeToBytes(std::string_view text, bool decompress, bool header) {
    // Null gives no bytes even with `decompress`; empty text that isn't null would go on to
    // inflate, which raises EndOfDataError for no data.
    if (!text.data()) return {};
    Bytes bytes = decodeBase64(text);
    return decompress ? inflate(bytes, header) : bytes;
}

} // namespace QuenCore::Util
