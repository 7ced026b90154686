/*
 * Wraps OpenSSL's digests and random bytes, and writes the results as hexadecimal text. The
 * one-call functions take the whole input; MD5Stream keeps an OpenSSL context between calls and
 * wants its pieces in order, then one finish.
 */
#include "core/Digest.h"

#include "core/Errors.h"

#include <openssl/evp.h>
#include <openssl/hmac.h>
#include <openssl/rand.h>

namespace QuenCore::Util {

std::array<std::uint8_t, 16> MD5HashBytes(ByteView data) {
    std::array<std::uint8_t, 16> digest;
    if (!EVP_Digest(data.data(), data.size(), digest.data(), nullptr, EVP_md5(), nullptr)) throw Error("MD5 failed");
    return digest;
}

std::array<std::uint8_t, 16> MD5HashBytes(std::string_view text) { return MD5HashBytes(bytesOf(text)); }
std::string MD5Hash(ByteView data) { return toHex(MD5HashBytes(data)); }
std::string MD5Hash(std::string_view text) { return toHex(MD5HashBytes(text)); }

// The pointer is untyped so that the header needs no OpenSSL, hence the casts and the deleter.
// Copies of a stream share one context, so a piece added to one counts for both.
MD5Stream::MD5Stream() : context(EVP_MD_CTX_new(), [](void* opened) { EVP_MD_CTX_free((EVP_MD_CTX*)opened); }) {
    if (!EVP_DigestInit_ex((EVP_MD_CTX*)context.get(), EVP_md5(), nullptr)) throw Error("MD5 failed");
}

void MD5Stream::add(ByteView piece) { EVP_DigestUpdate((EVP_MD_CTX*)context.get(), piece.data(), piece.size()); }

std::string MD5Stream::finish() {
    std::array<std::uint8_t, 16> digest;
    // This closes the context: nothing can be added afterwards.
    EVP_DigestFinal_ex((EVP_MD_CTX*)context.get(), digest.data(), nullptr);
    return toHex(digest);
}

std::array<std::uint8_t, 32> hmacSha256(std::string_view key, std::string_view text) {
    std::array<std::uint8_t, 32> digest;
    const ByteView data = bytesOf(text);
    if (!HMAC(EVP_sha256(), key.data(), int(key.size()), data.data(), data.size(), digest.data(), nullptr)) {
        throw Error("HMAC failed");
    }
    return digest;
}

std::string toHex(ByteView data) {
    std::string hex;
    hex.reserve(data.size() * 2);
    for (std::uint8_t byte : data) {
        // The high half comes first: 0xAF becomes "af".
        hex += "0123456789abcdef"[byte >> 4];
        hex += "0123456789abcdef"[byte & 15];
    }
    return hex;
}

std::string newGuid() {
    std::array<std::uint8_t, 16> random;
    if (RAND_bytes(random.data(), int(random.size())) != 1) throw Error("no random bytes");
    random[6] = (random[6] & 0x0F) | 0x40; // version 4: random
    // Sets the top two bits to 10, the variant, so this digit is 8, 9, a or b.
    random[8] = (random[8] & 0x3F) | 0x80;
    std::string guid = toHex(random);
    // Positions in the finished text: going upwards, each counts the hyphens already inserted.
    for (size_t hyphen : {8, 13, 18, 23}) guid.insert(hyphen, 1, '-');
    return guid;
}

} // namespace QuenCore::Util
