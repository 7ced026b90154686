// Digests of texts and byte ranges. A text counts as its UTF-8 bytes.
#pragma once

#include "core/Bytes.h"

#include <array>
#include <memory>
#include <string>

namespace QuenCore::Util {

// 32 lower-case hexadecimal digits.
std::string MD5Hash(std::string_view text);
std::string MD5Hash(ByteView data);

std::array<std::uint8_t, 16> MD5HashBytes(std::string_view text);
std::array<std::uint8_t, 16> MD5HashBytes(ByteView data);

// The same of what arrives in pieces.
class MD5Stream {
public:
    MD5Stream();
    void add(ByteView piece);
    std::string finish();

private:
    std::shared_ptr<void> context;
};

std::array<std::uint8_t, 32> hmacSha256(std::string_view key, std::string_view text);

// Lower-case, two digits a byte.
std::string toHex(ByteView data);

// A random id that nobody can guess: "0f8b2c1e-6a3d-4b7f-9c21-5d0e8a4b6f37".
std::string newGuid();

} // namespace QuenCore::Util
