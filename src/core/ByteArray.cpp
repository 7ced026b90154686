/*
 * Turns values into bytes and back at a single position, which each read or write moves on. Writes
 * end in write(), which calls grow() when the storage is too short; the storage is usually larger
 * than the length, and the position may stand beyond both. For a length known only later, call
 * reserveBytes, write the content, then pass the returned place to WriteReservedInt. A read made
 * of several parts that fails midway leaves the position behind the parts already read, so a
 * caller that wants to try again must have kept the old one.
 */
#include "core/ByteArray.h"

#include "core/Log.h"
#include "core/MathUtil.h"
#include "core/Utf.h"

#include <algorithm>
#include <limits>

namespace QuenCore {

namespace {

constexpr std::size_t kSmallest = 256;
constexpr std::size_t kLargest = std::numeric_limits<std::int32_t>::max(); // lengths are 32-bit numbers

std::int32_t floorToInt(float number) { return Round::down<std::int32_t>(number); }

// The largest number of `bits` bits with a sign.
float largestOf(std::int32_t bits) { return static_cast<float>((std::uint32_t{1} << ((bits - 1) & 31)) - 1); }

} // namespace

void ByteArray::failIncomplete() { throw IncompleteBufferException(""); }
// Both buffers have already moved past the differing value by then.
void ByteArray::failCompare() { throw CompareBufferException(""); }

void ByteArray::grow(std::size_t size) {
    // The position is tested first, since the subtraction would wrap around if it were larger.
    if (position_ > kLargest || size > kLargest - position_) throw RangeError("a buffer holds 2 GB at most");
    // Doubling keeps many small writes cheap: with 256 bytes stored, 10 more at position 250 need
    // 260 and get 512.
    storage_.resize(std::min(std::max({kSmallest, position_ + size, storage_.size() * 2}), kLargest));
}

void ByteArray::seek(std::int64_t position) {
    if (position < 0) throw RangeError("position " + std::to_string(position));
    position_ = static_cast<std::size_t>(position);
}

void ByteArray::setPosition(std::int64_t position) {
    if (position > Length()) Log::Error("Buffer overrun");
    seek(position);
}

std::int32_t ByteArray::reserveBytes(std::int32_t bytes) {
    const std::int64_t reserved = Position();
    // Length() stays the same until something is written, so room reserved at the end does not
    // count yet.
    seek(reserved + bytes);
    return static_cast<std::int32_t>(reserved);
}

void ByteArray::WriteReservedInt(std::int32_t writePos, std::int32_t val) {
    const std::int64_t position = Position();
    setPosition(writePos);
    WriteInt(val);
    // Goes back with seek, as the old position may rightly lie beyond the end and needs no log
    // entry.
    seek(position);
}

std::int32_t ByteArray::ReadIntDirect(ByteView buf, std::int32_t offset) {
    std::uint32_t number = 0;
    // The size is compared before it is subtracted from, which would wrap for short buffers. Of 10
    // bytes, 6 is the last valid offset.
    if (offset < 0 || buf.size() < sizeof number || static_cast<std::size_t>(offset) > buf.size() - sizeof number)
        throw RangeError("offset " + std::to_string(offset) + " of " + std::to_string(buf.size()));
    std::memcpy(&number, buf.data() + offset, sizeof number);
    return static_cast<std::int32_t>(bigEndian(number));
}

void ByteArray::WriteFloat8(float val, float range) {
    // Zero is stored as 127, and the range ends are 0 and 254. Clamping comes after scaling, so a
    // larger val can give 255, which reads as slightly more than the range. With range 10, 5 gives
    // 190.5, is stored as 190 and reads as about 4.96.
    WriteByte(static_cast<std::uint8_t>(MathUtil::Clamp(floorToInt(val / range * 127 + 127), 0, 255)));
}

void ByteArray::WriteFloat16(float val, float range) {
    WriteShort(static_cast<std::int16_t>(floorToInt(MathUtil::Clamp(val / range, -1, 1) * 32767)));
}

void ByteArray::WriteUFloat16(float val, float range) {
    WriteUShort(static_cast<std::uint16_t>(floorToInt(MathUtil::Clamp(val / range, 0, 1) * 65535)));
}

std::int16_t ByteArray::encodeFloat(float val, float range, std::int32_t bits) {
    // 8 bits give a scale of 127, 16 give 32767. Use 2 to 16: 1 gives a scale of 0, and 17 gives
    // 65535, too much for the result. Decoding needs the same bits and range.
    return encodeFloat(val, range, largestOf(bits));
}

std::int16_t ByteArray::encodeFloat(float val, float range, float scale) {
    return static_cast<std::int16_t>(floorToInt(MathUtil::Clamp(val / range, -1, 1) * scale));
}

float ByteArray::decodeFloat(std::int16_t sval, float range, std::int32_t bits) {
    return decodeFloat(sval, range, largestOf(bits));
}

void ByteArray::WriteString(std::string_view s) {
    const auto isAscii = [](char c) { return static_cast<unsigned char>(c) < 128; };
    // A zero byte within s is written like the others, but ReadString would stop there.
    if (std::all_of(s.begin(), s.end(), isAscii)) {
        write(s.data(), s.size());
    } else {
        // Utf::next moves `at` on. An é becomes one mark, an emoji two.
        for (std::size_t at = 0; at < s.size();) {
            const char32_t character = Utf::next(s, at);
            if (character > 0xFFFF) WriteByte('?'); // two units, two marks
            WriteByte(character < 128 ? static_cast<std::uint8_t>(character) : '?');
        }
    }
    WriteByte(0);
}

std::string ByteArray::ReadString() {
    // Without a closing zero byte this runs to the end and raises IncompleteBufferException.
    std::string text;
    while (const std::uint8_t character = ReadByte()) Utf::append(text, character);
    return text;
}

void ByteArray::WriteByteArray(ByteView val) {
    // Checked before the cast, which would make a larger size negative.
    if (val.size() > kLargest) throw RangeError("a block of " + std::to_string(val.size()) + " bytes");
    WriteInt(static_cast<std::int32_t>(val.size()));
    write(val.data(), val.size());
}

void ByteArray::WriteByteArray(ByteView val, std::int32_t offset, std::int32_t count) {
    // Only the count is written and offset is not looked at. Zero reads back as an empty block; a
    // negative count makes ReadByteArray raise an OverflowError.
    if (count <= 0) return WriteInt(count);
    const auto first = static_cast<std::size_t>(offset);
    const auto size = static_cast<std::size_t>(count);
    if (offset < 0 || first > val.size() || size > val.size() - first)
        throw RangeError(std::to_string(count) + " bytes from " + std::to_string(offset) + " of " +
                         std::to_string(val.size()));
    WriteByteArray(val.subspan(first, size));
}

Bytes ByteArray::ReadByteArray() {
    const std::int32_t count = ReadInt();
    if (count < 0) throw OverflowError("a block of " + std::to_string(count) + " bytes");
    // Checked before anything is copied, but the count has been read by now: to try again, go back
    // to before it.
    checkOverrun(count);
    const auto first = storage_.begin() + static_cast<std::ptrdiff_t>(position_);
    position_ += static_cast<std::size_t>(count);
    return {first, first + count};
}

FPVec2 ByteArray::ReadFPVec2() {
    const Fix64 x = ReadFix64();
    const Fix64 y = ReadFix64();
    return {x, y};
}

FPVec3 ByteArray::ReadFPVec3() {
    const Fix64 x = ReadFix64();
    const Fix64 y = ReadFix64();
    const Fix64 z = ReadFix64();
    return {x, y, z};
}

std::string ByteArray::WriteVerifyString(ByteArray* b2, std::string_view v, bool write) {
    if (!write) return verify<&ByteArray::ReadString>(b2);
    WriteString(v);
    // Gives v unchanged, whereas verifying gives the text as read, with "?" for characters outside
    // ASCII.
    return std::string(v);
}

Bytes ByteArray::WriteVerifyByteArray(ByteArray* b2, ByteView v, bool write) {
    if (!write) return verify<&ByteArray::ReadByteArray>(b2);
    WriteByteArray(v);
    return {v.begin(), v.end()};
}

} // namespace QuenCore
