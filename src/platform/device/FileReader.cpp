#include "platform/device/FileReader.h"

#include "core/Errors.h"

#include <cerrno>
#include <cstdio>
#include <cstring>
#include <memory>

namespace device {

void readFile(const std::string& path, QuenCore::FunctionRef<void(QuenCore::ByteView)> take) {
    const std::unique_ptr<std::FILE, int (*)(std::FILE*)> file(std::fopen(path.c_str(), "rb"), std::fclose);
    if (!file) throw QuenCore::Error("can't open file " + path + ": " + std::strerror(errno));
    QuenCore::Bytes piece(65536);
    while (const size_t size = std::fread(piece.data(), 1, piece.size(), file.get())) take({piece.data(), size});
    if (std::ferror(file.get())) throw QuenCore::Error("can't read file " + path);
}

} // namespace device
