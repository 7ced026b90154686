// Local files, read piece by piece.
#pragma once

#include "core/Bytes.h"
#include "core/FunctionRef.h"

#include <string>

namespace device {

// Hands each piece to `take`. The error for a missing file has "can't open file" in its text.
void readFile(const std::string& path, QuenCore::FunctionRef<void(QuenCore::ByteView piece)> take);

} // namespace device
