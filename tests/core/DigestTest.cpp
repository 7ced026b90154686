/*
 * Checks the digests against known values and the shape of generated identifiers. MD5 is computed
 * from a text, from its bytes and from a stream, and all three must agree.
 */
#include "core/Digest.h"

#include <gmock/gmock.h>

#include <set>

using namespace QuenCore;

TEST(Digest, MD5InLowerCaseHexadecimal) {
    const struct {
        const char *text, *digest;
    } cases[] = {
        {"", "d41d8cd98f00b204e9800998ecf8427e"},
        {"abc", "900150983cd24fb0d6963f7d28e17f72"},
        {"message digest", "f96b697d7cb7938d525a2f31aaf161d0"},
        {"é€", "d75285edbed0b771f00bbaefc623c709"},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(Util::MD5Hash(c.text), c.digest);
        EXPECT_EQ(Util::MD5Hash(bytesOf(c.text)), c.digest);
        Util::MD5Stream stream;
        // Adding one byte at a time also splits the multi-byte characters of the last case, which
        // must not change the digest.
        for (const char& letter : std::string_view(c.text)) stream.add(bytesOf({&letter, 1}));
        EXPECT_EQ(stream.finish(), c.digest);
    }
    EXPECT_EQ(Util::MD5HashBytes("abc")[0], 0x90);
}

// Test case 2 of RFC 4231.
TEST(Digest, HmacSha256) {
    EXPECT_EQ(Util::toHex(Util::hmacSha256("Jefe", "what do ya want for nothing?")),
              "5bdcc146bf60754e6a042426089575c75a003f089d2739839dec58b964ec3843");
}

TEST(Digest, GuidsAreRandomAndWellFormed) {
    std::set<std::string> seen;
    for (int i = 0; i < 1000; i++) seen.insert(Util::newGuid());
    EXPECT_EQ(seen.size(), 1000u);
    // The third group starts with the version, 4, and the fourth with 8, 9, a or b, the variant
    // bits.
    EXPECT_THAT(seen, testing::Each(testing::MatchesRegex(
                          "[0-9a-f]{8}-[0-9a-f]{4}-4[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}")));
}
