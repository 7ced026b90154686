/*
 * Checks the JSON reader, the writer and the helpers that reach, change or merge trees by path.
 * Most tests decode a text, encode the result and compare strings, so key order and the spelling
 * of numbers count too. Malformed text has to end in FormatError, a value of the wrong kind in
 * CastError. The reader's key guesses and the registered exporters outlast a single call, which is
 * why some tests depend on the order of their steps.
 */
#include "core/Json.h"

#include "core/ASMap.h"
#include "core/Errors.h"
#include "core/FPVec3.h"
#include "core/JsonWriter.h"
#include "core/Vec2.h"
#include "core/Vec3.h"

#include <gtest/gtest.h>

#include <limits>
#include <thread>

using namespace QuenCore;

TEST(Json, ReadsExactKinds) {
    // A number without fraction or exponent becomes the smallest of int32 and int64 that holds it:
    // 2147483648 is one too large for int32. Beyond int64 the result is 0, as for
    // 9223372036854775808. A fraction or exponent makes a float, so 3.0 stays apart from 3 and
    // 1e40 becomes infinity.
    const ArrayRef read = Json::decode(R"([1, -2147483648, 2147483648, -9223372036854775808, 9223372036854775808,
        99999999999999999999, -0, 3.0, 0.1, -25e-1, 1e40, 0.30000000000000004, "x", true, false, null])")
                              .array();
    const ArrayRef expected = ASArray::make({1, std::numeric_limits<std::int32_t>::min(), std::int64_t{2147483648},
                                             std::numeric_limits<std::int64_t>::min(), 0, 0, 0, 3.0f, 0.1f, -2.5f,
                                             std::numeric_limits<float>::infinity(), 0.3f, "x", true, false, nullptr});
    // Stops here on a different length, since the loop reads both arrays up to the length of the
    // first.
    ASSERT_EQ(read->length(), expected->length());
    for (std::int32_t i = 0; i < read->length(); i++) EXPECT_EQ(read->get(i), expected->get(i)) << i;
}

// To a double first, then to a float: going there directly would give the neighbour.
TEST(Json, RoundsFractionsTwice) {
    // The text lies just below the middle between the floats 0x1.000002p0 and 0x1.000004p0. As a
    // double it rounds to that middle, 0x1.000003p0, and the tie then goes to the even neighbour
    // 0x1.000004p0. Read directly as a float it would be 0x1.000002p0.
    EXPECT_EQ(Json::decode("[1.00000017881393432617187499]").array()->get(0), Value(static_cast<float>(0x1.000003p0)));
}

TEST(Json, IsLenientWhereDataFilesNeedIt) {
    // Pairs of the text read and the text written back. Empty text counts as null, a byte order
    // mark is skipped, and whatever follows the first complete value is ignored. A repeated key
    // keeps its first place but takes the last value. Half a surrogate pair and a stray byte such
    // as FF each become U+FFFD.
    const char* cases[][2] = {
        {"", "null"},
        {"\xEF\xBB\xBF{\"a\":1}", R"({"a":1})"},
        {" // nothing\n/* at all */ ", "null"},
        {"{'a' /* note */ : 'it\"s', \"b\": [ ] } rest {", R"({"a":"it\"s","b":[]})"},
        {R"({"a":1,"b":2,"a":3})", R"({"a":3,"b":2})"},
        {R"(["\u00e9\ud83d\ude00\ud83dx\/\n"])", R"(["\u00E9\uD83D\uDE00\uFFFDx/\n"])"},
        {"[\"\t\xC3\xA9\xFF\x7F\"]", R"(["\t\u00E9\uFFFD\u007F"])"},
    };
    for (const auto& [text, written] : cases) EXPECT_EQ(Json::encode(Json::decode(text)), written) << text;
}

TEST(Json, RefusesMalformedText) {
    // A bare number, string or literal is refused at the top level, although it is fine inside an
    // array. The last text is a byte order mark cut short.
    for (const char* text :
         {"1",         "\"a\"",         "true",     "{",        "[",          "[1",    "[1,",   "[1,]",  "[,]",
          "[1 2]",     "{\"a\"",        "{\"a\":",  "{\"a\":1", "{\"a\":1,}", "{a:1}", "{1:1}", "[\"a]", "['a\"]",
          "[\"\\x\"]", "[\"\\u12g4\"]", "[\"\\u12", "[\"\\",    "[-]",        "[+1]",  "[01]",  "[1.]",  "[.5]",
          "[1e]",      "[1e+]",         "[nul]",    "[NaN]",    "/",          "/* ",   "[1/2]", "]",     "\xEF\xBB"})
        EXPECT_THROW(Json::decode(text), FormatError) << text;
    // A million open levels must end in an exception; plain recursion without a limit could
    // exhaust the stack first.
    for (const char* open : {"[", "{\"a\":"}) {
        std::string deep;
        for (int i = 0; i < 1'000'000; i++) deep += open;
        EXPECT_THROW(Json::decode(deep), FormatError);
    }
}

// The reader guesses keys by those read before.
TEST(Json, KeysWithQuotesMisleadNobody) {
    Json::decode(R"({"p":1,"a\\":2})");
    EXPECT_EQ(Json::encode(Json::decode(R"({"p":1,"a\":3,\"q":4})")), R"({"p":1,"a\":3,\"q":4})");
    // Here the guess is a"b, read between single quotes. Between double quotes the same characters
    // end the key after a, so the text is malformed.
    Json::decode(R"({"p":1,'a"b':2})");
    EXPECT_THROW(Json::decode(R"({"p":1,"a"b":2})"), FormatError);
}

// What one thread reads for the first time, the other meets as a guess.
TEST(Json, TwoThreadsMayReadTheSameNewKeys) {
    // Both threads run through the same 2000 keys. The second and third reading of each text come
    // after its keys have been seen, so new and guessed keys are both covered.
    const auto read = [] {
        for (int i = 0; i < 1000; i++) {
            const std::string key = "\"new" + std::to_string(i), text = "{" + key + "a\":1," + key + "b\":2}";
            for (int again = 0; again < 3; again++) ASSERT_EQ(Json::encode(Json::decode(text)), text);
        }
    };
    std::thread other(read);
    read();
    other.join();
}

TEST(Json, SaysWhereTheFaultIs) {
    try {
        Json::decode("{\n\"a\": 1\n\"b\": 2}");
        FAIL();
    } catch (const FormatError& error) {
        EXPECT_STREQ(error.what(), "JSON line 3: expected , or }");
    }
}

TEST(Json, ManyKeysKeepTheirOrderAndLastValue) {
    std::string text = "{", written = "{";
    // Each key comes twice, so k0 is first 0 and then 50. Only the later value may remain, at the
    // place of the first.
    for (int i = 0; i < 100; i++) text += "\"k" + std::to_string(i % 50) + "\":" + std::to_string(i) + ',';
    for (int i = 50; i < 100; i++) written += "\"k" + std::to_string(i - 50) + "\":" + std::to_string(i) + ',';
    // Turns the trailing comma of both texts into the closing brace.
    text.back() = written.back() = '}';
    EXPECT_EQ(Json::encode(Json::decode(text)), written);
}

TEST(Json, WritesEachKind) {
    // A float is widened to double and written with up to 15 digits, so 0.1f shows its error while
    // the double 0.1 does not. Whole numbers keep a .0 unless they have an exponent, and negative
    // zero loses its sign. Fix64 is written as its raw value: 1.5 times 2^32 is 6442450944.
    const std::pair<Value, const char*> cases[] = {
        {3, "3"},
        {std::numeric_limits<std::int64_t>::min(), "-9223372036854775808"},
        {4294967295u, "4294967295"},
        {0.1f, "0.100000001490116"},
        {2.0f, "2.0"},
        {1e20f, "1.00000002004088E+20"},
        {1e-5f, "9.99999974737875E-06"},
        {0.1, "0.1"},
        {-123456789012345.0, "-123456789012345.0"},
        {1e15, "1E+15"},
        {-0.0, "0.0"},
        {"\"\\\b\t\n\f\r/\x01", R"("\"\\\b\t\n\f\r/\u0001")"},
        {Value::box(Fix64(1.5f)), "6442450944"},
        {Value::box(FPVec2{Fix64(1), Fix64(-0.5f)}), "[4294967296,-2147483648]"},
        {Value::box(FPVec3(Fix64(1), Fix64(0), Fix64(2))), "[4294967296,0,8589934592]"},
        {Value::box(Vec2{1, 0.5f}), R"({"x":1.0,"y":0.5})"},
        {Value::box(Vec3{1, 2, 3}), R"({"x":1.0,"y":2.0,"z":3.0})"},
        {ASArray::make({ASObject::make(), ASArray::make(), nullptr}), "[{},[],null]"},
    };
    for (const auto& [value, text] : cases) EXPECT_EQ(Json::encode(value), text);
    const std::string longText(10'000, 'x');
    EXPECT_EQ(Json::encode(longText), '"' + longText + '"');
}

namespace {

// A type that the writer cannot handle until the test registers writeId for it.
struct Id {
    int number;
};
void writeId(const Id& id, JsonWriter& writer) { writer.value("id" + std::to_string(id.number)); }

} // namespace

TEST(Json, WritesTypedContainers) {
    enum class Colour { Red = 1, Blue };
    // The map is filled with b before a and must be written in that order, not sorted. The enum is
    // written as its number, 2 for Blue.
    const Value value = ASArray::make({Value::box(ASMap<std::string, std::int32_t>{{"b", 1}, {"a", 2}}),
                                       Value::box(std::vector<std::string>{"x"}), Value::box(Colour::Blue)});
    EXPECT_EQ(Json::encode(value), R"([{"b":1,"a":2},["x"],2])");
}

TEST(Json, WritesRegisteredTypes) {
    const Value value = ASArray::make({1, Value::box(Id{5}), 2});
    // The failure has to be checked before registering, because nothing here takes the exporter
    // back. It strikes after the 1 has been written, and the next encoding must show no trace of
    // that.
    EXPECT_THROW(Json::encode(value), CastError);
    JsonWriter::registerExporter<Id, writeId>();
    EXPECT_EQ(Json::encode(value), R"([1,"id5",2])");
}

TEST(Json, ReachesValuesByPath) {
    const Value tree = Json::decode(R"({"common":{"values":{"a":1},"":{"x":2}},"null":null})");
    EXPECT_EQ(Json::encode(Json::getSubObject(tree, "common/values")), R"({"a":1})");
    // An empty step between two slashes is a key like any other, here the one named "".
    EXPECT_EQ(Json::getSubObject(tree, "common//x"), Value(2));
    // A missing step gives null, but stepping into something that is no object, such as the number
    // at a, throws.
    EXPECT_TRUE(Json::getSubObject(tree, "common/no/x").isNull());
    EXPECT_TRUE(Json::getSubObject(nullptr, "a").isNull());
    EXPECT_THROW(Json::getSubObject(tree, "common/values/a/x"), CastError);

    // A key that holds null counts as nothing to clear, just like a missing path, and stays in the
    // tree.
    EXPECT_FALSE(Json::clearSubObject(tree, "null"));
    EXPECT_FALSE(Json::clearSubObject(tree, "no/x"));
    EXPECT_TRUE(Json::clearSubObject(tree, "common/values"));
    EXPECT_EQ(Json::encode(tree), R"({"common":{"":{"x":2}},"null":null})");

    const Value made = ASObject::make({{"plain", 1}});
    // Objects missing along the path are created, but an existing plain value in the way is not
    // replaced.
    Json::putSubObject(made, "a/b/c", 5);
    EXPECT_EQ(Json::encode(made), R"({"plain":1,"a":{"b":{"c":5}}})");
    EXPECT_THROW(Json::putSubObject(made, "plain/x", 1), CastError);
}

TEST(Json, ModifiesATree) {
    // Decodes both texts, applies the modifications to the tree in place and returns the tree as
    // text.
    const auto modified = [](std::string_view json, std::string_view mods) {
        const Value tree = Json::decode(json);
        Json::modJsonObject(tree, Json::decode(mods).object().get());
        return Json::encode(tree);
    };
    // Rows of tree, modifications and result. An index past the end fills the gap with null, so
    // [2] on one element adds a null at 1. An object given as the value replaces the old one
    // without merging. Modifications apply in order: b is already 3 when b/c is tried, so that one
    // is skipped.
    const char* cases[][3] = {
        {R"({"w":[{"a":1}]})", R"({"w/[0]/g":10})", R"({"w":[{"a":1,"g":10}]})"},
        {R"({"w":[{"a":1}]})", R"({"w/[2]/g":10})", R"({"w":[{"a":1},null,{"g":10}]})"},
        {R"({"w":[{"a":1}]})", R"({"w/[0]":{"b":2}})", R"({"w":[{"b":2}]})"},
        {R"({})", R"({"n/[1]/[0]/x":null})", R"({"n":[null,[{"x":null}]]})"},
        {R"([])", R"({"[0]":1})", R"([1])"},
        {R"({"a":1})", R"({"a":2,"b":3,"b/c":4})", R"({"a":2,"b":3})"},
        // What doesn't fit is skipped.
        {R"({"w":[1,null]})", R"({"[0]/x":1,"w/x":1,"w/[-1]":1,"w/[0]/x":1,"w/[1]/x":1,"w/[2000000000]":1})",
         R"({"w":[1,null]})"},
    };
    for (const auto& [json, mods, result] : cases) EXPECT_EQ(modified(json, mods), result) << mods;
    // An index that is no number is an error in the path itself and throws, unlike a path that
    // merely doesn't fit.
    EXPECT_THROW(modified("[]", R"({"[x]":1})"), FormatError);
    Json::modJsonObject(Json::decode("{}"), nullptr);
}

TEST(Json, MergesWhatIsStoredOverTheText) {
    const ObjectRef stored = Json::decode(R"({"a":{"x":2,"o":{"z":3}},"n":5})").object();
    // The part stored under "a" wins over the text: x becomes 2, while o is merged and keeps y
    // from the text beside z.
    const ObjectRef merged = Json::decodeAndMerge(R"({"x":1,"o":{"y":1}})", stored.get(), "a");
    EXPECT_EQ(Json::encode(merged), R"({"x":2,"o":{"y":1,"z":3}})");
    EXPECT_EQ(Json::encode(Json::decodeAndMerge("{}", stored.get(), "no")), "{}");
    EXPECT_THROW(Json::decodeAndMerge("[]", stored.get(), "a"), CastError);
    EXPECT_THROW(Json::decodeAndMerge("{}", stored.get(), "n"), CastError);
}
