// Whatever the buffer holds: each read gives a value or an error that leaves the buffer usable, and what was read and
// written again compares equal. The first half of the input chooses what to read, the second is the content.
#include "core/ByteArray.h"

#include <cstdlib>

using namespace QuenCore;

namespace {

// Reads one value, writes it to a buffer of its own and compares the two.
template<auto Read, auto Write, auto Verify, class T>
void roundTrip(ByteArray& buffer, const T& unused) {
    const std::int64_t start = buffer.Position();
    const T value = (buffer.*Read)();
    ByteArray copy;
    (copy.*Write)(value);
    if (copy.Length() != buffer.Position() - start) std::abort();
    copy.setPosition(0);
    buffer.setPosition(start);
    if ((buffer.*Verify)(&copy, unused, false) != value) std::abort();
}

bool isPlain(std::string_view text) {
    return std::all_of(text.begin(), text.end(), [](char c) { return static_cast<unsigned char>(c) < 128; });
}

void step(ByteArray& buffer, std::uint8_t choice) {
    using B = ByteArray;
    const std::int64_t start = buffer.Position();
    switch (choice % 16) {
    case 0: return roundTrip<&B::ReadByte, &B::WriteByte, &B::WriteVerifyByte>(buffer, std::uint8_t{});
    case 1: return roundTrip<&B::ReadShort, &B::WriteShort, &B::WriteVerifyShort>(buffer, std::int16_t{});
    case 2: return roundTrip<&B::ReadInt, &B::WriteInt, &B::WriteVerifyInt>(buffer, std::int32_t{});
    case 3: return roundTrip<&B::ReadLong, &B::WriteLong, &B::WriteVerifyLong>(buffer, std::int64_t{});
    case 4: return roundTrip<&B::ReadFPVec2, &B::WriteFPVec2, &B::WriteVerifyFPVec2>(buffer, FPVec2());
    case 5: return roundTrip<&B::ReadFPVec3, &B::WriteFPVec3, &B::WriteVerifyFPVec3>(buffer, FPVec3());
    case 6: {
        const std::string text = buffer.ReadString();
        buffer.setPosition(start);
        if (!isPlain(text)) return buffer.setPosition(start + 1);
        return roundTrip<&B::ReadString, &B::WriteString, &B::WriteVerifyString>(buffer, std::string());
    }
    case 7: {
        const Bytes block = buffer.ReadByteArray();
        ByteArray copy;
        copy.WriteByteArray(block);
        copy.setPosition(0);
        buffer.setPosition(start);
        if (buffer.WriteVerifyByteArray(&copy, {}, false) != block) std::abort();
        return;
    }
    case 8: buffer.WriteFloat8(buffer.ReadFloat(), buffer.ReadFloat()); return;
    case 9: buffer.WriteFloat16(buffer.ReadFloat(), buffer.ReadFloat()); return;
    case 10: buffer.WriteUFloat16(buffer.ReadFloat(), buffer.ReadFloat()); return;
    case 11: ByteArray::encodeFloat(buffer.ReadFloat(), buffer.ReadFloat(), buffer.ReadInt()); return;
    case 12: buffer.WriteReservedInt(buffer.reserveBytes(4), choice); return;
    case 13: buffer.setPosition(choice * 16); return;
    case 14: ByteArray::ReadIntDirect(buffer.getRawBuffer(), buffer.ReadInt()); return;
    default: buffer.setPosition(buffer.ReadInt() % 10000); return; // a gap is filled with as many zeros
    }
}

} // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    const ByteView input(data, size);
    ByteArray buffer;
    buffer.setFrom(input.subspan(size / 2));
    buffer.setPosition(0);
    for (const std::uint8_t choice : input.first(size / 2)) {
        const std::int64_t length = buffer.Length();
        try {
            step(buffer, choice);
        } catch (const IncompleteBufferException&) {
            buffer.setPosition(0);
        } catch (const OverflowError&) { // a block of negative length
        } catch (const RangeError&) {    // a position that no buffer has
        }
        if (buffer.Length() < length || buffer.Position() < 0) std::abort();
    }
    return 0;
}
