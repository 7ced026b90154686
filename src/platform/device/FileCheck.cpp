#include "platform/device/FileCheck.h"

#include "core/Digest.h"
#include "core/Errors.h"
#include "platform/device/FileReader.h"

#include <filesystem>

namespace device {

FileCheck verifyFile(const std::string& path, const std::string& md5) {
    std::error_code error;
    if (!std::filesystem::is_regular_file(path, error)) return FileCheck::NoFile;
    if (md5.empty()) return FileCheck::Good;

    QuenCore::Util::MD5Stream digest;
    try {
        readFile(path, [&](QuenCore::ByteView piece) { digest.add(piece); });
    } catch (const QuenCore::Error&) {
        return FileCheck::WrongDigest; // it is there, but nobody can use it
    }
    return digest.finish() == md5 ? FileCheck::Good : FileCheck::WrongDigest;
}

} // namespace device
