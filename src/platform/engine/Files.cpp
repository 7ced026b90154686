/*
 * Reads, writes and lists files with std::filesystem and C streams, and turns most failures into
 * an IOError through fail(). A read hands the file on in pieces; the overload that returns the
 * content gathers them. A write goes through FileWriter, which fills a temporary file beside the
 * target until finish() renames it, after which nothing more may be written. The two folder paths
 * are plain globals without a lock, so setFolders() has to run before other threads ask for them.
 */
#include "platform/engine/Files.h"

#include "core/Errors.h"

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <chrono>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <system_error>

#include <unistd.h>

namespace engine {

namespace fs = std::filesystem;

namespace {

constexpr const char* kUnfinished = ".part";

std::string dataPath = ".";
std::string persistentPath = ".";

[[noreturn]] void fail(const std::string& what, const std::string& path, int code) {
    const char* reason = code == ENOSPC || code == EDQUOT ? "Disk full" : std::strerror(code);
    throw QuenCore::IOError(what + " " + path + ": " + reason);
}

// The root "/" stays as it is, while "/data//" becomes "/data".
std::string withoutSlash(std::string path) {
    while (path.size() > 1 && path.ends_with('/')) path.pop_back();
    return path;
}

} // namespace

namespace Files {

const std::string& dataFolder() { return dataPath; }
const std::string& persistentFolder() { return persistentPath; }

std::string documentsFolder() {
    const char* home = std::getenv("HOME");
    const std::string folder = withoutSlash(home ? home : ".");
    return isFolder(folder + "/Documents") ? folder + "/Documents" : folder;
}

void setFolders(std::string data, std::string persistent) {
    dataPath = withoutSlash(std::move(data));
    persistentPath = withoutSlash(std::move(persistent));
    // Only a folder made here gets its permissions set; one that was there already keeps those it
    // has.
    if (!isFolder(persistentPath)) {
        makeFolder(persistentPath);
        fs::permissions(persistentPath, fs::perms::owner_all);
    }
}

bool exists(const std::string& path) {
    std::error_code error;
    return fs::is_regular_file(path, error);
}

bool isFolder(const std::string& path) {
    std::error_code error;
    return fs::is_directory(path, error);
}

std::vector<std::string> list(const std::string& folder) {
    std::vector<std::string> names;
    std::error_code error;
    // An error, such as a missing folder, ends the loop and leaves the names found so far.
    for (fs::directory_iterator entry(folder, error), end; !error && entry != end; entry.increment(error)) {
        names.push_back(entry->path().filename());
    }
    std::ranges::sort(names);
    return names;
}

void read(const std::string& path, QuenCore::FunctionRef<void(QuenCore::ByteView)> take) {
    const std::unique_ptr<std::FILE, int (*)(std::FILE*)> file(std::fopen(path.c_str(), "rb"), std::fclose);
    if (!file) fail("can't open file", path, errno);
    QuenCore::Bytes piece(65536);
    while (const size_t size = std::fread(piece.data(), 1, piece.size(), file.get())) take({piece.data(), size});
    // fread returns 0 at the end as well as on an error, and only ferror tells them apart. An
    // empty file gets here without a call of `take`.
    if (std::ferror(file.get())) fail("can't read file", path, errno);
}

QuenCore::Bytes read(const std::string& path) {
    QuenCore::Bytes content;
    std::error_code error;
    // The size only saves reallocations. When it can't be had, the read goes on without it, and a
    // file that won't open is reported there.
    if (const auto size = fs::file_size(path, error); !error) content.reserve(size);
    read(path, [&](QuenCore::ByteView piece) { content.insert(content.end(), piece.begin(), piece.end()); });
    return content;
}

std::string readText(const std::string& path) { return std::string(QuenCore::textOf(read(path))); }

void write(const std::string& path, QuenCore::ByteView content) {
    FileWriter writer(path);
    writer.write(content);
    writer.finish();
}

void makeFolder(const std::string& path) {
    std::error_code error;
    fs::create_directories(path, error);
    if (error) fail("can't make folder", path, error.value());
}

void remove(const std::string& path) {
    std::error_code error;
    if (!isFolder(path)) fs::remove(path, error);
    if (error) fail("can't remove", path, error.value());
}

void removeUnfinished(const std::string& folder) {
    const auto anHourAgo = fs::file_time_type::clock::now() - std::chrono::hours(1);
    for (const std::string& name : list(folder)) {
        const fs::path path = fs::path(folder) / name;
        std::error_code error;
        const bool isUnfinished = name.ends_with(kUnfinished) && exists(path.string());
        // When last_write_time fails it gives the earliest time there is, which would count as
        // old; that is why `error` is looked at after the comparison.
        if (isUnfinished && fs::last_write_time(path, error) < anHourAgo && !error)
            fs::remove(path, error); // else it stays until the next time
    }
}

} // namespace Files

FileWriter::FileWriter(std::string path) : path_(std::move(path)) {
    static std::atomic<unsigned> count = 0; // two writers may end in the same file
    std::error_code error;
    fs::create_directories(fs::path(path_).parent_path(), error);
    // A bare name such as "save.dat" has an empty parent path, so an error from making that folder
    // doesn't count.
    if (error && fs::path(path_).has_parent_path()) fail("can't write", path_, error.value());
    // In the target's own folder, so that the rename needn't cross file systems: "save.dat" may
    // first be "save.dat.0.part".
    unfinished_ = path_ + "." + std::to_string(count++) + kUnfinished;
    file_.reset(std::fopen(unfinished_.c_str(), "wb"));
    if (!file_) fail("can't write", std::exchange(unfinished_, {}), errno);
}

FileWriter::~FileWriter() {
    file_.reset();
    if (!unfinished_.empty()) std::remove(unfinished_.c_str());
}

void FileWriter::write(QuenCore::ByteView piece) {
    if (piece.empty()) return; // it may have no address
    if (std::fwrite(piece.data(), 1, piece.size(), file_.get()) != piece.size()) fail("can't write", path_, errno);
}

void FileWriter::finish() {
    // On the disk before it replaces another one: after a power cut there may be an empty file otherwise.
    if (std::fflush(file_.get()) != 0 || fsync(fileno(file_.get())) != 0) fail("can't write", path_, errno);
    // release() gives up ownership first, as the stream is gone even when fclose fails and the
    // destructor must not close it again.
    if (std::fclose(file_.release()) != 0) fail("can't write", path_, errno);
    if (std::rename(unfinished_.c_str(), path_.c_str()) != 0) fail("can't write", path_, errno);
    // Only after the rename: when a step above throws, the name is still set and the destructor
    // removes the temporary file.
    unfinished_.clear();
}

} // namespace engine
