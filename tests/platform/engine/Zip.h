// An archive of texts by their names, packed or as they are: what a bundle is.
#pragma once

#include "core/Pack.h"

#include <zlib.h>

#include <string>
#include <vector>

namespace zipping {

using QuenCore::Bytes, QuenCore::bytesOf;

// Writes the lowest byte first, as the zip format wants: 0x04034B50 in 4 bytes becomes 50 4B 03
// 04. The size may be 4 at most, the width of the number.
inline void append(Bytes& to, std::uint32_t number, int size) {
    for (int i = 0; i < size; i++) to.push_back(std::uint8_t(number >> (8 * i)));
}
inline void append(Bytes& to, QuenCore::ByteView more) { to.insert(to.end(), more.begin(), more.end()); }

inline Bytes zip(const std::vector<std::pair<std::string, std::string>>& files, bool pack) {
    Bytes archive, directory;
    for (const auto& [name, text] : files) {
        const Bytes packed = pack ? QuenCore::Util::deflate(bytesOf(text), false) : Bytes(text.begin(), text.end());
        const auto checksum = std::uint32_t(crc32(0, bytesOf(text).data(), uInt(text.size())));
        // Taken before the entry is appended, since the directory has to point to the start of its
        // local header.
        const auto offset = std::uint32_t(archive.size());
        // The fields from the needed version to the length of the extra data are the same in the
        // local header and in the directory, so they are built once and written to both.
        Bytes common;
        for (const std::uint32_t part : {20u, 0u, pack ? 8u : 0u, 0u, 0u}) append(common, part, 2);
        for (const size_t part : {size_t(checksum), packed.size(), text.size()}) append(common, std::uint32_t(part), 4);
        append(common, std::uint32_t(name.size()), 2);
        append(common, 0, 2);
        append(archive, 0x04034B50, 4);
        append(archive, common);
        append(archive, bytesOf(name));
        append(archive, packed);
        append(directory, 0x02014B50, 4);
        append(directory, 20, 2);
        append(directory, common);
        // Comment length, disk number and attributes, all zero: 2 + 2 + 2 + 4 bytes.
        append(directory, Bytes(10));
        append(directory, offset, 4);
        append(directory, bytesOf(name));
    }
    const auto start = std::uint32_t(archive.size());
    append(archive, directory);
    append(archive, 0x06054B50, 4);
    append(archive, 0, 4);
    // The end record wants the count twice, for this disk and for the whole archive.
    for (int i = 0; i < 2; i++) append(archive, std::uint32_t(files.size()), 2);
    append(archive, std::uint32_t(directory.size()), 4);
    append(archive, start, 4);
    append(archive, 0, 2);
    return archive;
}

} // namespace zipping

using zipping::zip;
