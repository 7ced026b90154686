/*
 * Pins down the bytes a ByteArray writes and how they are read back. The helpers run a writer on
 * an empty buffer and give either its bytes or a rewound buffer that holds them. One position
 * serves both reading and writing, so a buffer just filled must go back to 0 before it is read.
 * The bytes carry no type marks, so reads must follow the order of the writes. The last test runs
 * two such buffers side by side and compares them.
 */
#include "core/ByteArray.h"

#include "core/Log.h"

#include <gtest/gtest.h>

#include <cmath>
#include <functional>
#include <limits>

using namespace QuenCore;

namespace {

Bytes written(const std::function<void(ByteArray&)>& write) {
    ByteArray buffer;
    write(buffer);
    return buffer.toArray();
}

// setFrom leaves the position behind the copied bytes, so without the rewind the first read would
// find nothing left.
ByteArray readable(ByteView data) {
    ByteArray buffer;
    buffer.setFrom(data);
    buffer.setPosition(0);
    return buffer;
}

ByteArray readable(const std::function<void(ByteArray&)>& write) { return readable(written(write)); }

} // namespace

// Numbers go out with the high byte first. Texts end in a zero byte, and the characters outside
// ASCII become one question mark for each UTF-16 unit: é gives one, 😀 gives two.
TEST(ByteArray, WireForms) {
    const struct {
        std::function<void(ByteArray&)> write;
        Bytes expected;
    } cases[] = {
        {[](auto& b) { b.WriteInt(1); }, {0, 0, 0, 1}},
        {[](auto& b) { b.WriteShort(-2); }, {0xFF, 0xFE}},
        {[](auto& b) { b.WriteLong(-1); }, Bytes(8, 0xFF)},
        {[](auto& b) { b.WriteULong(0x0102030405060708); }, {1, 2, 3, 4, 5, 6, 7, 8}},
        {[](auto& b) { b.WriteBool(true); }, {1}},
        {[](auto& b) { b.WriteFloat(1); }, {0x3F, 0x80, 0, 0}},
        {[](auto& b) { b.WriteString("ab"); }, {'a', 'b', 0}},
        {[](auto& b) { b.WriteString("é😀z"); }, {'?', '?', '?', 'z', 0}},
        {[](auto& b) { b.WriteString({}); }, {0}},
        {[](auto& b) {
             b.WriteByteArray(Bytes{7, 8, 9});
         },
         {0, 0, 0, 3, 7, 8, 9}},
        {[](auto& b) {
             // Offset 1 and count 1 pick the 8 alone, and the length in front is that count, not
             // the size of the array.
             b.WriteByteArray(Bytes{7, 8, 9}, 1, 1);
         },
         {0, 0, 0, 1, 8}},
        {[](auto& b) { b.WriteByteArray({}); }, {0, 0, 0, 0}},
        {[](auto& b) {
             // A component goes out as its raw 64 bits: One is 2^32, which leaves a 1 in the
             // fourth byte, and raw -1 is eight bytes of 255.
             b.WriteFPVec2({Fix64::One, Fix64::FromRaw(-1)});
         },
         {0, 0, 0, 1, 0, 0, 0, 0, 255, 255, 255, 255, 255, 255, 255, 255}},
    };
    for (std::size_t i = 0; i < std::size(cases); i++) EXPECT_EQ(written(cases[i].write), cases[i].expected) << i;
}

TEST(ByteArray, ReadsBackWhatWasWritten) {
    const FPVec3 vector(1.5f, -2.5f, 1e9f);
    ByteArray buffer;
    buffer.WriteByte(200);
    buffer.WriteShort(-32768);
    buffer.WriteUShort(65535);
    buffer.WriteInt(std::numeric_limits<std::int32_t>::min());
    buffer.WriteUInt(0xFFFFFFFE);
    buffer.WriteLong(std::numeric_limits<std::int64_t>::min());
    buffer.WriteFloat(-0.1f);
    buffer.WriteString("Hall");
    buffer.WriteByteArray(Bytes{1, 2});
    buffer.WriteFPVec3(vector);
    buffer.setPosition(0);
    EXPECT_EQ(buffer.ReadByte(), 200);
    EXPECT_EQ(buffer.ReadShort(), -32768);
    EXPECT_EQ(buffer.ReadUShort(), 65535);
    EXPECT_EQ(buffer.ReadInt(), std::numeric_limits<std::int32_t>::min());
    EXPECT_EQ(buffer.ReadUInt(), 0xFFFFFFFE);
    EXPECT_EQ(buffer.ReadLong(), std::numeric_limits<std::int64_t>::min());
    EXPECT_EQ(buffer.ReadFloat(), -0.1f);
    EXPECT_EQ(buffer.ReadString(), "Hall");
    EXPECT_EQ(buffer.ReadByteArray(), (Bytes{1, 2}));
    EXPECT_EQ(buffer.ReadFPVec3(), vector);
    // Nothing may be left over: the reads took exactly as many bytes as the writes made.
    EXPECT_EQ(buffer.UnreadLen(), 0);
}

TEST(ByteArray, QuantisedFloats) {
    // The value is scaled by 32767 and rounded down: 0.5 comes to 16383.5 and gives 16383, -0.5
    // comes to -16383.5 and gives -16384. Clamping to the range comes first, so -2 gives -32767,
    // not -32768.
    const auto float16 = [](float value) { return readable([=](auto& b) { b.WriteFloat16(value, 1); }).ReadShort(); };
    EXPECT_EQ(float16(0.5f), 16383);
    EXPECT_EQ(float16(-0.5f), -16384);
    EXPECT_EQ(float16(2), 32767);
    EXPECT_EQ(float16(-2), -32767);
    EXPECT_EQ(float16(std::nanf("")), 0);
    EXPECT_EQ(readable([](auto& b) { b.WriteFloat16(0.5f, 1); }).ReadFloat16(1), 16383 / 32767.0f);

    // Zero sits at code 127 and a step is 1/127 of the range, so 1 gives 254 and one code remains
    // above it. 1.02 comes to about 256.5 and is held at 255, which reads back as 128/127 of the
    // range.
    const auto float8 = [](float value) { return written([=](auto& b) { b.WriteFloat8(value, 1); }); };
    EXPECT_EQ(float8(-1), Bytes{0});
    EXPECT_EQ(float8(0), Bytes{127});
    EXPECT_EQ(float8(1), Bytes{254});
    EXPECT_EQ(float8(1.02f), Bytes{255});
    EXPECT_EQ(float8(-5), Bytes{0});
    EXPECT_EQ(readable(float8(2)).ReadFloat8(3), 128 / 127.0f * 3);

    const auto unsigned16 = [](float value) {
        return readable([=](auto& b) { b.WriteUFloat16(value, 10); }).ReadUShort();
    };
    // 5 of 10 comes to 32767.5 of 65535 and is rounded down; values outside the range stop at its
    // ends.
    EXPECT_EQ(unsigned16(5), 32767);
    EXPECT_EQ(unsigned16(11), 65535);
    EXPECT_EQ(unsigned16(-1), 0);

    // An integer as third argument is a number of bits: 12 bits put the top code at 2047, and half
    // of it below zero, -1023.5, rounds down to -1024. A float there is the top code itself.
    EXPECT_EQ(ByteArray::encodeFloat(-5, 10, 12), -1024);
    EXPECT_EQ(ByteArray::decodeFloat(2047, 10, 12), 10);
    EXPECT_EQ(ByteArray::encodeFloat(20, 10, 100.0f), 100);
    EXPECT_EQ(ByteArray::decodeFloat(50, 10, 100.0f), 5);
}

TEST(ByteArray, ReservesRoomForALength) {
    int errors = 0;
    // The callback refers to a local variable, so it must be taken out again before the test
    // returns.
    Log::setLogger({}, {}, [&](std::string_view message) { errors += message == "Buffer overrun"; });
    ByteArray buffer;
    buffer.setFrom(Bytes(10, 9));
    // The result is where the gap begins. WriteReservedInt needs it later to fill the gap, and
    // leaves the position where it was.
    EXPECT_EQ(buffer.reserveBytes(4), 10);
    EXPECT_EQ(buffer.Position(), 14);
    EXPECT_EQ(errors, 0);
    buffer.WriteByte(5);
    EXPECT_EQ(buffer.toArray(), (Bytes{9, 9, 9, 9, 9, 9, 9, 9, 9, 9, 0, 0, 0, 0, 5}));
    buffer.WriteReservedInt(10, 1);
    EXPECT_EQ(buffer.Position(), 15);
    EXPECT_EQ(ByteArray::ReadIntDirect(buffer.getRawBuffer(), 10), 1);

    // A position past the end is logged but accepted: reading there throws, while writing one byte
    // extends the buffer to 1000 + 1.
    buffer.setPosition(1000);
    EXPECT_EQ(errors, 1);
    EXPECT_THROW(buffer.ReadByte(), IncompleteBufferException);
    buffer.WriteByte(1);
    EXPECT_EQ(buffer.Length(), 1001);
    Log::setLogger({}, {}, {});
}

TEST(ByteArray, TooFewBytesAreAnErrorNotAValue) {
    ByteArray three = readable(Bytes{1, 2, 3});
    EXPECT_THROW(three.ReadInt(), IncompleteBufferException);
    // A read that fails takes none of the bytes, so the position is still 0.
    EXPECT_EQ(three.Position(), 0);
    EXPECT_THROW(three.ReadString(), IncompleteBufferException);

    // Just the length is written, with no content behind it, so a positive count promises more
    // than the buffer holds.
    const auto block = [](std::int32_t count) { return readable([=](auto& b) { b.WriteInt(count); }); };
    EXPECT_EQ(block(0).ReadByteArray(), Bytes());
    EXPECT_THROW(block(std::numeric_limits<std::int32_t>::max()).ReadByteArray(), IncompleteBufferException);
    EXPECT_THROW(block(-1).ReadByteArray(), OverflowError);

    EXPECT_THROW(three.setPosition(-1), RangeError);
    // Offset 1 and count 2 reach one past the two bytes, as do four bytes from index 1 in the next
    // check.
    EXPECT_THROW(three.WriteByteArray(Bytes{1, 2}, 1, 2), RangeError);
    EXPECT_THROW(ByteArray::ReadIntDirect(Bytes{1, 2, 3, 4}, 1), RangeError);
}

// A record as the simulation has them: one function writes it and compares two written ones.
TEST(ByteArray, VerifiesValueByValue) {
    struct Record {
        std::vector<std::int32_t> ids;
        std::string name;
        FPVec3 position;
        float angle = 0;

        // When writing, v supplies the values and b2 may be null. When comparing, v is null and
        // the values come from the two buffers, so each use of v must stay behind the test of
        // write.
        static std::int32_t WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const Record* v, bool write) {
            // When comparing, the count comes out of the buffers and drives the loop; counts that
            // differ throw here, before an id is read.
            const auto count = b1.WriteVerifyInt(b2, write ? static_cast<std::int32_t>(v->ids.size()) : 0, write);
            for (std::size_t i = 0; i < static_cast<std::size_t>(count); i++)
                b1.WriteVerifyInt(b2, write ? v->ids[i] : 0, write);
            b1.WriteVerifyString(b2, write ? v->name : "", write);
            b1.WriteVerifyFPVec3(b2, write ? v->position : FPVec3(), write);
            b1.WriteVerifyFloat(b2, write ? v->angle : 0, write);
            return count;
        }
        ByteArray bytes() const {
            return readable([this](auto& b) { WriteVerifyBytes(b, nullptr, this, true); });
        }
    };
    const Record record{{4, 5, 6}, "hall", FPVec3::One, 0};
    const auto compare = [&](const Record& other) {
        // Comparing advances both positions, so each call builds fresh, rewound buffers.
        ByteArray b1 = record.bytes();
        ByteArray b2 = other.bytes();
        return Record::WriteVerifyBytes(b1, &b2, nullptr, false);
    };
    EXPECT_EQ(compare(record), 3);
    EXPECT_EQ(compare({{4, 5, 6}, "hall", FPVec3::One, -0.0f}), 3) << "floats are compared as numbers";
    EXPECT_THROW(compare({{4, 5, 7}, "hall", FPVec3::One, 0}), CompareBufferException);
    EXPECT_THROW(compare({{4, 5}, "hall", FPVec3::One, 0}), CompareBufferException);
    EXPECT_THROW(compare({{4, 5, 6}, "gate", FPVec3::One, 0}), CompareBufferException);
    EXPECT_THROW(compare({{4, 5, 6}, "hall", FPVec3::PosX, 0}), CompareBufferException);

    ByteArray b1 = readable([](auto& b) { b.WriteFloat(std::nanf("")); });
    ByteArray b2 = b1;
    // Both buffers hold the same bytes, yet this throws, because NaN is unequal to itself.
    EXPECT_THROW(b1.WriteVerifyFloat(&b2, 0, false), CompareBufferException);
}
