// Tells whether a cached file is there and whole. Any thread may ask.
#pragma once

#include <string>

namespace device {

enum class FileCheck { Good = 0, NoFile = 1, WrongDigest = 2 };

// `md5` has 32 lower-case hexadecimal digits; when it is empty, it is enough that the file exists.
FileCheck verifyFile(const std::string& path, const std::string& md5);

} // namespace device
