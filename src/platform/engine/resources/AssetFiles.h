// Where the files of assets lie: in a folder, together in a ZIP archive, or in memory. Reading is for any thread.
#pragma once

#include "core/Bytes.h"

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <vector>

namespace engine {

class AssetFiles {
public:
    virtual ~AssetFiles() = default;

    virtual std::vector<std::string> paths() const = 0;              // of all files, with "/" between folders; sorted
    virtual QuenCore::Bytes read(const std::string& path) const = 0; // an Error when it is missing or broken
};

class FolderFiles : public AssetFiles {
public:
    explicit FolderFiles(std::string folder) : folder_(std::move(folder)) {}

    std::vector<std::string> paths() const override;
    QuenCore::Bytes read(const std::string& path) const override;

private:
    std::string folder_;
};

// A single file whose content is there already.
class MemoryFiles : public AssetFiles {
public:
    MemoryFiles(std::string path, QuenCore::Bytes content) : path_(std::move(path)), content_(std::move(content)) {}

    std::vector<std::string> paths() const override { return {path_}; }
    QuenCore::Bytes read(const std::string& path) const override;

private:
    std::string path_;
    QuenCore::Bytes content_;
};

// Comes from the network: nothing that it says of itself is believed.
class ArchiveFiles : public AssetFiles {
public:
    explicit ArchiveFiles(const std::string& file); // an Error when it can't be read as an archive
    ~ArchiveFiles() override;

    std::vector<std::string> paths() const override;
    QuenCore::Bytes read(const std::string& path) const override;

private:
    struct Entry {
        std::uint64_t header = 0; // where its own header begins
        std::uint32_t packedSize = 0, size = 0, checksum = 0;
        bool isPacked = false;
    };

    void readDirectory();
    QuenCore::Bytes readAt(std::uint64_t offset, std::uint64_t size) const;

    int file_;
    std::uint64_t fileSize_ = 0;
    std::map<std::string, Entry> entries_;
};

} // namespace engine
