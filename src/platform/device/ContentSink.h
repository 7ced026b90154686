// Takes in what a server sends: unpacks it where wanted, and keeps it in memory, in a file, or both.
#pragma once

#include "core/Bytes.h"
#include "core/Pack.h"
#include "platform/engine/Files.h"

#include <memory>
#include <optional>
#include <string>

namespace device {

class ContentSink {
public:
    // Without a file name there is no file. Errors say what is wrong; a full disk has "Disk full" in its text.
    ContentSink(std::string file, bool keepBytes, bool unpackGzip);

    void write(QuenCore::ByteView piece);
    // The file appears under its name only now, whole.
    void finish();
    // Removes a file that wasn't finished.
    void discard() { output.reset(); }

    std::int64_t size() const { return total; }
    QuenCore::Bytes takeBytes() { return std::move(bytes); }

private:
    void decideUnpacking(bool isWhole);
    void store(QuenCore::ByteView content);

    const bool keepBytes;
    std::optional<engine::FileWriter> output;

    bool isUndecided; // until the first two bytes tell whether they are gzip data
    QuenCore::Bytes firstBytes;
    std::unique_ptr<QuenCore::Util::GzipStream> unpacker;

    std::int64_t total = 0;
    QuenCore::Bytes bytes;
};

} // namespace device
