/*
 * Gives asset files as bytes from a folder on disk, a ZIP archive or a single piece of memory. An
 * archive's directory is read once, in the constructor, into a map from path to entry; read() then
 * looks up the entry, fetches the packed bytes with readAt(), unpacks them and checks size and
 * checksum. Offsets and lengths that come from an archive are compared with what is really there
 * before bytes are touched. After construction nothing in an archive object changes, and pread()
 * uses no shared file position, so reads need no lock.
 */
#include "platform/engine/resources/AssetFiles.h"

#include "core/Errors.h"
#include "core/Pack.h"
#include "platform/engine/Files.h"

#include <zlib.h>

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <fcntl.h>
#include <filesystem>
#include <sys/stat.h>
#include <unistd.h>

namespace engine {

using QuenCore::Bytes;
using QuenCore::FormatError;

// --- Folder

std::vector<std::string> FolderFiles::paths() const {
    namespace fs = std::filesystem;
    std::vector<std::string> paths;
    // With an error code in place of exceptions, a missing folder gives an empty list.
    std::error_code error;
    for (fs::recursive_directory_iterator entry(folder_, error), end; !error && entry != end; entry.increment(error)) {
        if (entry->is_regular_file(error)) paths.push_back(entry->path().lexically_relative(folder_).generic_string());
    }
    // The file system lists in no fixed order.
    std::ranges::sort(paths);
    return paths;
}

Bytes FolderFiles::read(const std::string& path) const { return Files::read(folder_ + "/" + path); }

// --- Memory

Bytes MemoryFiles::read(const std::string& path) const {
    if (path != path_) throw QuenCore::KeyNotFoundError("there is no " + path);
    return content_;
}

// --- Archive

namespace {

constexpr std::uint32_t kEndMark = 0x06054B50, kDirectoryMark = 0x02014B50, kFileMark = 0x04034B50;
constexpr size_t kEndSize = 22, kDirectoryEntrySize = 46, kFileHeaderSize = 30;
constexpr size_t kLongestComment = 0xFFFF;
constexpr std::uint32_t kLargestFile = 256 << 20;

// Reads a little-endian number from its last byte down: 50 4B 01 02 gives 0x02014B50, which is
// kDirectoryMark. Throws when it would go past the end, so callers need no check of their own.
std::uint32_t number(const Bytes& bytes, size_t at, int size) {
    if (at + size_t(size) > bytes.size()) throw FormatError("the archive's directory is cut off");
    std::uint32_t value = 0;
    for (int i = size; i-- > 0;) value = value << 8 | bytes[at + size_t(i)];
    return value;
}

} // namespace

ArchiveFiles::ArchiveFiles(const std::string& file) : file_(open(file.c_str(), O_RDONLY | O_CLOEXEC)) {
    if (file_ < 0) throw QuenCore::IOError("can't open file " + file + ": " + std::strerror(errno));
    // A constructor that throws gets no destructor call, so the file must be closed here.
    try {
        readDirectory();
    } catch (...) {
        close(file_);
        throw;
    }
}

ArchiveFiles::~ArchiveFiles() { close(file_); }

void ArchiveFiles::readDirectory() {
    struct stat state {};
    fstat(file_, &state);
    fileSize_ = std::uint64_t(state.st_size);

    // The end record is the last thing but for a comment.
    const std::uint64_t tailSize = std::min<std::uint64_t>(fileSize_, kEndSize + kLongestComment);
    const Bytes tail = readAt(fileSize_ - tailSize, tailSize);
    if (tail.size() < kEndSize) throw FormatError("no archive");
    // Searches backwards from the last place where a whole end record fits, one byte at a time,
    // until the mark turns up.
    size_t end = tail.size() - kEndSize;
    while (number(tail, end, 4) != kEndMark) {
        if (end-- == 0) throw FormatError("no archive");
    }

    const std::uint32_t count = number(tail, end + 10, 2);
    const Bytes directory = readAt(number(tail, end + 16, 4), number(tail, end + 12, 4));
    for (size_t at = 0, i = 0; i < count; i++) {
        if (number(directory, at, 4) != kDirectoryMark) throw FormatError("the archive's directory is broken");
        const std::uint32_t flags = number(directory, at + 8, 2), method = number(directory, at + 10, 2);
        const size_t nameSize = number(directory, at + 28, 2);
        // The fixed part is followed by the name, extra data and a comment: a name of 8 bytes and
        // nothing else puts the next entry at + 54. This must be checked before the name is cut
        // out.
        const size_t next =
            at + kDirectoryEntrySize + nameSize + number(directory, at + 30, 2) + number(directory, at + 32, 2);
        if (next > directory.size()) throw FormatError("the archive's directory is cut off");
        const auto name = directory.begin() + std::ptrdiff_t(at + kDirectoryEntrySize);
        const std::string path(name, name + std::ptrdiff_t(nameSize));
        const Entry entry{.header = number(directory, at + 42, 4),
                          .packedSize = number(directory, at + 20, 4),
                          .size = number(directory, at + 24, 4),
                          .checksum = number(directory, at + 16, 4),
                          .isPacked = method == 8};
        const bool isEncrypted = flags & 1;
        if (isEncrypted || (method != 0 && method != 8) || entry.size > kLargestFile) {
            throw FormatError("the archive has a file that can't be read: " + path);
        }
        // Names with a final slash are folders. Of two entries with one path the first stays, as
        // emplace() doesn't replace.
        if (!path.empty() && path.back() != '/') entries_.emplace(path, entry);
        at = next;
    }
}

Bytes ArchiveFiles::readAt(std::uint64_t offset, std::uint64_t size) const {
    // Compared by subtraction, as offset + size could overflow.
    if (offset > fileSize_ || size > fileSize_ - offset) throw FormatError("the archive is cut off");
    Bytes bytes(size);
    for (size_t done = 0; done < size;) {
        // It may give less than was asked for, so the loop goes on until all is there.
        const ssize_t got = pread(file_, bytes.data() + done, size - done, off_t(offset + done));
        if (got <= 0) throw QuenCore::IOError("can't read the archive");
        done += size_t(got);
    }
    return bytes;
}

std::vector<std::string> ArchiveFiles::paths() const {
    std::vector<std::string> paths;
    for (const auto& [path, entry] : entries_) paths.push_back(path);
    return paths;
}

Bytes ArchiveFiles::read(const std::string& path) const {
    const auto found = entries_.find(path);
    if (found == entries_.end()) throw QuenCore::KeyNotFoundError("the archive has no " + path);
    const Entry& entry = found->second;
    const Bytes header = readAt(entry.header, kFileHeaderSize);
    if (number(header, 0, 4) != kFileMark) throw FormatError("the archive is broken at " + path);
    // The file's own header has its own lengths of name and extra data, and these may differ from
    // the directory's, so the start of the content is worked out from here.
    const std::uint64_t content = entry.header + kFileHeaderSize + number(header, 26, 2) + number(header, 28, 2);
    Bytes bytes = readAt(content, entry.packedSize);
    if (entry.isPacked) bytes = QuenCore::Util::inflate(bytes, false, entry.size);
    // The size is compared first, so the cast to uInt sees no more than kLargestFile.
    if (bytes.size() != entry.size || crc32(0, bytes.data(), uInt(bytes.size())) != entry.checksum) {
        throw FormatError("the archive is broken at " + path);
    }
    return bytes;
}

} // namespace engine
