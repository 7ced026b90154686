#include "platform/device/FileCheck.h"

#include "core/Digest.h"

#include <cstdio>
#include <filesystem>
#include <memory>
#include <vector>

namespace device {

FileCheck verifyFile(const std::string& path, const std::string& md5) {
    std::error_code error;
    if (!std::filesystem::is_regular_file(path, error)) return FileCheck::NoFile;
    if (md5.empty()) return FileCheck::Good;

    const std::unique_ptr<std::FILE, int (*)(std::FILE*)> file(std::fopen(path.c_str(), "rb"), std::fclose);
    if (!file) return FileCheck::NoFile;
    QuenCore::Util::MD5Stream digest;
    QuenCore::Bytes piece(65536);
    while (const size_t size = std::fread(piece.data(), 1, piece.size(), file.get())) digest.add({piece.data(), size});
    return !std::ferror(file.get()) && digest.finish() == md5 ? FileCheck::Good : FileCheck::WrongDigest;
}

} // namespace device
