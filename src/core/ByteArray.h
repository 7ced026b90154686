// The system's binary buffer: a growable run of bytes with one position for reading and writing. Numbers are
// big-endian, texts are ASCII with a zero byte at the end, and nothing stands between the values.
//
// WriteVerify...(b2, v, write) serve records that write themselves and are compared with the same code. With `write`
// the value is written here and returned, and b2 is not used. Otherwise v is not used: one value is read from here and
// one from b2, and when they differ a CompareBufferException is raised; else it is returned, so that counts read this
// way drive the caller's loops.
#pragma once

#include "core/Bytes.h"
#include "core/Errors.h"
#include "core/FPVec3.h"

#include <algorithm>
#include <bit>
#include <cstring>

namespace QuenCore {

// A read that needs more bytes than remain. Readers of incoming data catch it, set the position back and wait for more.
QUEN_ERROR(IncompleteBufferException, Error);
QUEN_ERROR(CompareBufferException, Error);

class ByteArray {
public:
    ByteArray() = default;

    // Writes the data at the position, which then stands behind it: set it to 0 to read.
    void setFrom(ByteView data) { write(data.data(), data.size()); }
    Bytes toArray() const { return {storage_.begin(), storage_.begin() + static_cast<std::ptrdiff_t>(length_)}; }
    // Without copying; what lies beyond Length() has no meaning. Valid until the next write.
    ByteView getRawBuffer() const { return storage_; }

    std::int64_t Position() const { return static_cast<std::int64_t>(position_); }
    // May lie beyond the end (which is logged): a later write fills the gap with zeros.
    void setPosition(std::int64_t position);
    std::int64_t Length() const { return static_cast<std::int64_t>(length_); }
    std::int64_t UnreadLen() const { return Length() - Position(); }
    void checkOverrun(std::int32_t len) const {
        if (UnreadLen() < len) failIncomplete();
    }

    // Leaves room for a number that is known later, such as the length of what follows. Gives its place.
    std::int32_t reserveBytes(std::int32_t bytes);
    void WriteReservedInt(std::int32_t writePos, std::int32_t val);
    static std::int32_t ReadIntDirect(ByteView buf, std::int32_t offset);

    void WriteByte(std::uint8_t val) { writeNumber(val); }
    void WriteBool(bool val) { writeNumber(std::uint8_t{val}); }
    void WriteShort(std::int16_t val) { writeNumber(static_cast<std::uint16_t>(val)); }
    void WriteUShort(std::uint16_t val) { writeNumber(val); }
    void WriteInt(std::int32_t val) { writeNumber(static_cast<std::uint32_t>(val)); }
    void WriteUInt(std::uint32_t val) { writeNumber(val); }
    void WriteLong(std::int64_t val) { writeNumber(static_cast<std::uint64_t>(val)); }
    void WriteULong(std::uint64_t val) { writeNumber(val); }
    void WriteFloat(float val) { writeNumber(std::bit_cast<std::uint32_t>(val)); }
    // Quantised: val is cut down to a part of the range.
    void WriteFloat8(float val, float range);
    void WriteFloat16(float val, float range);
    void WriteUFloat16(float val, float range);
    // Characters outside ASCII become "?".
    void WriteString(std::string_view s);
    // The count as an int, then so many bytes.
    void WriteByteArray(ByteView val);
    void WriteByteArray(ByteView val, std::int32_t offset, std::int32_t count);
    void WriteFix64(Fix64 val) { WriteLong(val.RawValue()); }
    void WriteFPVec2(const FPVec2& val) { WriteFix64(val.x), WriteFix64(val.y); }
    void WriteFPVec3(const FPVec3& val) { WriteFix64(val.x), WriteFix64(val.y), WriteFix64(val.z); }

    std::uint8_t ReadByte() { return readNumber<std::uint8_t>(); }
    bool ReadBool() { return ReadByte() != 0; }
    std::int16_t ReadShort() { return static_cast<std::int16_t>(ReadUShort()); }
    std::uint16_t ReadUShort() { return readNumber<std::uint16_t>(); }
    std::int32_t ReadInt() { return static_cast<std::int32_t>(ReadUInt()); }
    std::uint32_t ReadUInt() { return readNumber<std::uint32_t>(); }
    std::int64_t ReadLong() { return static_cast<std::int64_t>(ReadULong()); }
    std::uint64_t ReadULong() { return readNumber<std::uint64_t>(); }
    float ReadFloat() { return std::bit_cast<float>(ReadUInt()); }
    float ReadFloat8(float range) { return static_cast<float>(ReadByte() - 127) / 127 * range; }
    float ReadFloat16(float range) { return static_cast<float>(ReadShort()) / 32767 * range; }
    float ReadUFloat16(float range) { return static_cast<float>(ReadUShort()) / 65535 * range; }
    // Bytes above 127 become the characters with these codes.
    std::string ReadString();
    Bytes ReadByteArray();
    Fix64 ReadFix64() { return Fix64::FromRaw(ReadLong()); }
    FPVec2 ReadFPVec2();
    FPVec3 ReadFPVec3();

    // The part of the range as a 16-bit number, in `bits` bits or in steps of 1 / scale.
    static std::int16_t encodeFloat(float val, float range, std::int32_t bits);
    static std::int16_t encodeFloat(float val, float range, float scale);
    static float decodeFloat(std::int16_t sval, float range, std::int32_t bits);
    static float decodeFloat(std::int16_t sval, float range, float scale) {
        return static_cast<float>(sval) / scale * range;
    }

    std::uint8_t WriteVerifyByte(ByteArray* b2, std::uint8_t v, bool write) {
        return writeVerify<&ByteArray::WriteByte, &ByteArray::ReadByte>(b2, v, write);
    }
    bool WriteVerifyBool(ByteArray* b2, bool v, bool write) {
        return writeVerify<&ByteArray::WriteBool, &ByteArray::ReadBool>(b2, v, write);
    }
    std::int16_t WriteVerifyShort(ByteArray* b2, std::int16_t v, bool write) {
        return writeVerify<&ByteArray::WriteShort, &ByteArray::ReadShort>(b2, v, write);
    }
    std::uint16_t WriteVerifyUShort(ByteArray* b2, std::uint16_t v, bool write) {
        return writeVerify<&ByteArray::WriteUShort, &ByteArray::ReadUShort>(b2, v, write);
    }
    std::int32_t WriteVerifyInt(ByteArray* b2, std::int32_t v, bool write) {
        return writeVerify<&ByteArray::WriteInt, &ByteArray::ReadInt>(b2, v, write);
    }
    std::uint32_t WriteVerifyUInt(ByteArray* b2, std::uint32_t v, bool write) {
        return writeVerify<&ByteArray::WriteUInt, &ByteArray::ReadUInt>(b2, v, write);
    }
    std::int64_t WriteVerifyLong(ByteArray* b2, std::int64_t v, bool write) {
        return writeVerify<&ByteArray::WriteLong, &ByteArray::ReadLong>(b2, v, write);
    }
    std::uint64_t WriteVerifyULong(ByteArray* b2, std::uint64_t v, bool write) {
        return writeVerify<&ByteArray::WriteULong, &ByteArray::ReadULong>(b2, v, write);
    }
    // Compared as a number: 0 equals -0, and not-a-number differs from itself.
    float WriteVerifyFloat(ByteArray* b2, float v, bool write) {
        return writeVerify<&ByteArray::WriteFloat, &ByteArray::ReadFloat>(b2, v, write);
    }
    float WriteVerifyFloat8(ByteArray* b2, float v, float range, bool write) {
        return writeVerify<&ByteArray::WriteFloat8, &ByteArray::ReadFloat8>(b2, v, write, range);
    }
    float WriteVerifyFloat16(ByteArray* b2, float v, float range, bool write) {
        return writeVerify<&ByteArray::WriteFloat16, &ByteArray::ReadFloat16>(b2, v, write, range);
    }
    float WriteVerifyUFloat16(ByteArray* b2, float v, float range, bool write) {
        return writeVerify<&ByteArray::WriteUFloat16, &ByteArray::ReadUFloat16>(b2, v, write, range);
    }
    std::string WriteVerifyString(ByteArray* b2, std::string_view v, bool write);
    Bytes WriteVerifyByteArray(ByteArray* b2, ByteView v, bool write);
    Fix64 WriteVerifyFix64(ByteArray* b2, Fix64 v, bool write) {
        return writeVerify<&ByteArray::WriteFix64, &ByteArray::ReadFix64>(b2, v, write);
    }
    FPVec2 WriteVerifyFPVec2(ByteArray* b2, const FPVec2& v, bool write) {
        return writeVerify<&ByteArray::WriteFPVec2, &ByteArray::ReadFPVec2>(b2, v, write);
    }
    FPVec3 WriteVerifyFPVec3(ByteArray* b2, const FPVec3& v, bool write) {
        return writeVerify<&ByteArray::WriteFPVec3, &ByteArray::ReadFPVec3>(b2, v, write);
    }

private:
    template<class Number>
    static Number bigEndian(Number number) {
        if constexpr (std::endian::native == std::endian::big || sizeof(Number) == 1)
            return number;
        else if constexpr (sizeof(Number) == 2)
            return __builtin_bswap16(number);
        else if constexpr (sizeof(Number) == 4)
            return __builtin_bswap32(number);
        else
            return __builtin_bswap64(number);
    }

    template<class Number>
    void writeNumber(Number number) {
        number = bigEndian(number);
        write(&number, sizeof number);
    }
    void write(const void* data, std::size_t size) {
        if (size > storage_.size() - std::min(position_, storage_.size())) grow(size);
        if (size > 0) std::memcpy(storage_.data() + position_, data, size);
        position_ += size;
        length_ = std::max(length_, position_);
    }
    void grow(std::size_t size);
    void seek(std::int64_t position);

    template<class Number>
    Number readNumber() {
        checkOverrun(sizeof(Number));
        Number number;
        std::memcpy(&number, storage_.data() + position_, sizeof number);
        position_ += sizeof number;
        return bigEndian(number);
    }

    template<auto Write, auto Read, class T, class... Range>
    T writeVerify(ByteArray* b2, const T& v, bool write, Range... range) {
        if (!write) return verify<Read>(b2, range...);
        (this->*Write)(v, range...);
        return v;
    }
    template<auto Read, class... Range>
    auto verify(ByteArray* b2, Range... range) {
        const auto first = (this->*Read)(range...);
        const auto second = (b2->*Read)(range...);
        if (first != second) failCompare();
        return first;
    }
    [[noreturn]] static void failIncomplete();
    [[noreturn]] static void failCompare();

    Bytes storage_; // zeros beyond length_
    std::size_t length_ = 0;
    std::size_t position_ = 0;
};

} // namespace QuenCore
