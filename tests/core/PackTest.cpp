/*
 * Checks that the packing functions of Util undo one another and refuse damaged input, for zlib,
 * raw deflate, gzip and Base64. Helpers supply data that spans several chunks and shorten packed
 * data. Two failures are kept apart: EndOfDataError for input that stops too early, FormatError
 * for input that is wrong.
 */
#include "core/Pack.h"

#include "core/Errors.h"

#include <gmock/gmock.h>

#include <string>

using namespace QuenCore;

namespace {

// Longer than one chunk of the packer, in parts repetitive and in parts not.
Bytes sample() {
    Bytes data;
    std::uint32_t state = 1;
    for (int i = 0; i < 100000; i++) {
        // The unsigned state wraps at 32 bits, which is well defined. Each 1000 bytes hold 500
        // taken from its top byte, then 500 times 'a'.
        state = state * 1103515245 + 12345;
        data.push_back(i % 1000 < 500 ? std::uint8_t(state >> 24) : 'a');
    }
    return data;
}

Bytes cut(Bytes data, size_t size) {
    data.resize(size);
    return data;
}

} // namespace

TEST(Pack, ComesBackWhole) {
    for (const Bytes& data : {Bytes{}, Bytes{7}, sample()}) {
        EXPECT_EQ(Util::inflate(Util::deflate(data, true), true), data);
        EXPECT_EQ(Util::inflate(Util::deflate(data, false), false), data);
        EXPECT_EQ(Util::inflateGZIP(Util::deflateGZIP(data)), data);
        EXPECT_EQ(Util::Base64decodeToBytes(Util::Base64encodeToString(data, true, true), true, true), data);
    }
    const Bytes packed = Util::deflate(sample(), true);
    EXPECT_EQ(packed[0], 0x78);
    EXPECT_EQ(packed[1], 0xDA);
}

TEST(Pack, ReadsSeveralGzipMembersAndIgnoresPadding) {
    Bytes file = Util::deflateGZIP(bytesOf("one "));
    const Bytes second = Util::deflateGZIP(bytesOf("two"));
    file.insert(file.end(), second.begin(), second.end());
    // Ten zero bytes now follow the second member and must not be taken for the start of a third.
    file.resize(file.size() + 10);
    EXPECT_EQ(textOf(Util::inflateGZIP(file)), "one two");

    Util::GzipStream stream;
    Bytes unpacked;
    // Single bytes split the headers and trailers between calls, so the stream has to carry its
    // state over.
    for (const std::uint8_t& byte : file) stream.push({&byte, 1}, unpacked);
    stream.finish();
    EXPECT_EQ(textOf(unpacked), "one two");
}

TEST(Pack, RefusesBrokenData) {
    const Bytes zlib = Util::deflate(sample(), true), raw = Util::deflate(sample(), false),
                gzip = Util::deflateGZIP(sample());
    EXPECT_THROW(Util::inflate({}, true), EndOfDataError);
    EXPECT_THROW(Util::inflate(cut(zlib, zlib.size() / 2), true), EndOfDataError);
    // The missing byte belongs to the checksum that ends zlib data, so the compressed content
    // itself is still complete.
    EXPECT_THROW(Util::inflate(cut(zlib, zlib.size() - 1), true), EndOfDataError);
    EXPECT_THROW(Util::inflateGZIP(cut(gzip, 15)), EndOfDataError);
    EXPECT_THROW(Util::inflate(raw, true), FormatError);
    EXPECT_THROW(Util::inflate(zlib, false), FormatError);
    EXPECT_THROW(Util::inflateGZIP(zlib), FormatError);
    Bytes changed = zlib;
    changed.back() ^= 1; // the checksum
    EXPECT_THROW(Util::inflate(changed, true), FormatError);
}

TEST(Pack, StopsAtTheLimit) {
    const Bytes bomb = Util::deflate(Bytes(10'000'000), true);
    ASSERT_LT(bomb.size(), 20'000u);
    // The limit is inclusive: one byte less than the content throws, its exact size passes.
    EXPECT_THROW(Util::inflate(bomb, true, 9'999'999), OverflowError);
    EXPECT_EQ(Util::inflate(bomb, true, 10'000'000).size(), 10'000'000u);
    Bytes members;
    const Bytes member = Util::deflateGZIP(Bytes(1000));
    for (int i = 0; i < 3; i++) members.insert(members.end(), member.begin(), member.end());
    // No member exceeds 2999 by itself, but three times 1000 does, so the limit applies to the
    // sum.
    EXPECT_THROW(Util::inflateGZIP(members, 2999), OverflowError);
}

TEST(Pack, Base64) {
    // The last row reaches the two symbols beyond letters and digits: FB EF BE is four times the
    // six bits 111110, hence "++++".
    const struct {
        const char *plain, *encoded;
    } cases[] = {{"", ""},
                 {"f", "Zg=="},
                 {"fo", "Zm8="},
                 {"foo", "Zm9v"},
                 {"foob", "Zm9vYg=="},
                 {"fooba", "Zm9vYmE="},
                 {"\xFB\xEF\xBE\xFF", "++++/w=="}};
    for (const auto& c : cases) {
        EXPECT_EQ(Util::Base64encodeToString(bytesOf(c.plain)), c.encoded);
        EXPECT_EQ(textOf(Util::Base64decodeToBytes(c.encoded)), c.plain);
    }
    for (const char* wrong : {"Z", "Zg", "Zg=", "Zg==Zg==", "Z===", "====", "Zm9v\n", "Zm 9", "Zm-_", "Zm9\xFF"}) {
        EXPECT_THROW(Util::Base64decodeToBytes(wrong), FormatError) << wrong;
    }
    // With both flags set, {} gives no bytes, while "" counts as data that ended too early.
    EXPECT_TRUE(Util::Base64decodeToBytes({}, true, true).empty());
    EXPECT_THROW(Util::Base64decodeToBytes("", true, true), EndOfDataError);
}
