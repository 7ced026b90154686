#include "platform/device/FileCheck.h"

#include "core/Digest.h"
#include "core/Errors.h"
#include "platform/engine/Files.h"

namespace device {

FileCheck verifyFile(const std::string& path, const std::string& md5) {
    if (!engine::Files::exists(path)) return FileCheck::NoFile;
    if (md5.empty()) return FileCheck::Good;

    QuenCore::Util::MD5Stream digest;
    try {
        engine::Files::read(path, [&](QuenCore::ByteView piece) { digest.add(piece); });
    } catch (const QuenCore::Error&) {
        return FileCheck::WrongDigest; // it is there, but nobody can use it
    }
    return digest.finish() == md5 ? FileCheck::Good : FileCheck::WrongDigest;
}

} // namespace device
