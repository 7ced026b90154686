// Bundles are downloaded archives: whatever they say of themselves, their files are read or refused.
#include "core/Errors.h"
#include "platform/engine/resources/AssetFiles.h"

#include <string>
#include <sys/mman.h>
#include <unistd.h>

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    const int file = memfd_create("bundle", 0);
    if (write(file, data, size) == ssize_t(size)) {
        try {
            const engine::ArchiveFiles archive("/proc/self/fd/" + std::to_string(file));
            for (const std::string& path : archive.paths()) {
                try {
                    archive.read(path);
                } catch (const QuenCore::Error&) {
                }
            }
        } catch (const QuenCore::Error&) {
        }
    }
    close(file);
    return 0;
}
