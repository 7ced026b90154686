/*
 * Checks the three sinks of Log, the record of recent lines that Logger keeps, and the masking of
 * secrets, which Logger applies as well. The Logger tests share one record, so they look at its
 * latest lines or write enough to push the older ones out. Sinks and the exception callback refer
 * to local variables and are therefore removed before their test ends.
 */
#include "core/Log.h"
#include "core/Errors.h"
#include "core/Logger.h"
#include "core/Secrets.h"

#include <gmock/gmock.h>

#include <thread>
#include <vector>

using namespace QuenCore;
using testing::ElementsAre;
using VexoLog::LogLevel;
namespace Logger = VexoLog::Logger;

namespace {

// The recorded lines without their time stamps.
std::vector<std::string> recordedLines() {
    std::vector<std::string> lines;
    const std::string all = Logger::getLogMessages();
    // Takes only lines closed by a line break. The cut is at the first tab, after the time stamp,
    // so tabs in the message itself survive.
    for (size_t begin = 0, end; (end = all.find('\n', begin)) != std::string::npos; begin = end + 1) {
        const std::string line = all.substr(begin, end - begin);
        EXPECT_THAT(line, testing::MatchesRegex("t: [1-9][0-9]*\t.*"));
        lines.push_back(line.substr(line.find('\t') + 1));
    }
    return lines;
}

} // namespace

TEST(Log, PassesEachLevelToItsSink) {
    std::vector<std::string> lines;
    // Makes a sink that puts its name before the text. The name is copied because the returned
    // function outlives this call.
    auto sink = [&](std::string name) {
        return [&lines, name](std::string_view text) { lines.push_back(name + std::string(text)); };
    };
    Log::Error("nobody hears this");
    // The sinks come in the order info, warn, error; without one for warnings, b goes nowhere.
    Log::setLogger(sink("info "), nullptr, sink("error "));
    Log::Info("a");
    Log::Warn("b");
    // The broken template doesn't throw, since without a sink it is never filled in. The one for
    // Info below has a sink and throws.
    Log::WarnFormat("{no number", 1); // nobody reads it
    Log::Error("c");
    // A null value adds no line at all, as the expected list shows.
    Log::Error(Value());
    Log::Error(Value(1.5f));
    Log::InfoFormat("{1:F2} of {0}", "x", 2);
    EXPECT_THROW(Log::InfoFormat("{0} {1}", 1), FormatError);
    Log::setLogger(nullptr, nullptr, nullptr);
    Log::Error("d");
    EXPECT_THAT(lines, ElementsAre("info a", "error c", "error 1.5", "info 2.00 of x"));
}

TEST(Logger, KeepsTheLatestHundredLines) {
    for (int i = 0; i < 250; i++) Logger::logCallback(std::to_string(i), "stack", LogLevel(i % 4));
    auto lines = recordedLines();
    ASSERT_EQ(lines.size(), 100u);
    EXPECT_EQ(lines.front(), "150");
    EXPECT_EQ(lines.back(), "249");
    // An empty message still takes up a line.
    Logger::logCallback({}, {}, LogLevel::Log);
    EXPECT_EQ(recordedLines().back(), "");
}

TEST(Logger, HandsExceptionsToTheCallbackAlone) {
    Logger::logCallback("before", "", LogLevel::Log);
    // With no callback set, an exception is neither recorded nor kept for later; with one set, it
    // goes there and still stays out of the record.
    Logger::logCallback("dropped", "", LogLevel::Exception);
    std::string seen;
    Logger::onExceptionCallback = [&](std::string_view message, std::string_view stack) {
        seen = std::string(message) + "|" + std::string(stack);
    };
    Logger::logCallback("boom", "at main", LogLevel::Exception);
    Logger::onExceptionCallback = nullptr;
    EXPECT_EQ(seen, "boom|at main");
    EXPECT_EQ(recordedLines().back(), "before");
}

TEST(Logger, TakesLinesFromSeveralThreads) {
    std::vector<std::thread> threads;
    for (int t = 0; t < 4; t++) {
        threads.emplace_back([] {
            // Four threads write 2000 lines, far more than the record holds, so lines of earlier
            // tests are gone at the end. Reading every 50 lines makes reads and writes overlap.
            for (int i = 0; i < 500; i++) {
                Logger::logCallback("line", "", LogLevel::Warning);
                if (i % 50 == 0) Logger::getLogMessages();
            }
        });
    }
    for (auto& thread : threads) thread.join();
    EXPECT_EQ(recordedLines(), std::vector<std::string>(100, "line"));
}

TEST(Secrets, AreMaskedWhereverTheyStand) {
    // The mask replaces the whole value, including its quotes, and ends where the value does. An
    // escaped quote or a bracket inside a string doesn't end it, and a value cut off is masked to
    // the end of the text. In an encoded URL parameter the mask reaches to the next &. Null stays
    // readable, and so does the word token in plain prose.
    const struct {
        const char *text, *masked;
    } cases[] = {
        {R"({"userID":"u1","loginSecret":"abc","n":1})", R"({"userID":"u1","loginSecret":***,"n":1})"},
        {R"({"secret" : "a\"b\\", "sessionID":null,"token":17})", R"({"secret" : ***, "sessionID":null,"token":***})"},
        // JSON inside JSON
        {R"({"call":"{\"token\":\"a\\\"b\\\\\",\"n\":1}"})", R"({"call":"{\"token\":***,\"n\":1}"})"},
        {R"({"loginHash":["a]",{"b":1}],"n":1})", R"({"loginHash":***,"n":1})"},
        // requests and URLs
        {"userID=1&session=%7B%22token%22%3A%22it's%22%7D&n=1", "userID=1&session=***&n=1"},
        {"calls=%5B%7B%22loginHash%22%3A%5B%22abc%22%5D%7D&guids=1", "calls=%5B%7B%22loginHash***&guids=1"},
        {"GET http://host/a?fb_access_token=abc&b=1 failed", "GET http://host/a?fb_access_token=***&b=1 failed"},
        // the debug text of an object, a preference
        {"(QuenCore.ASObject) : token : abc, n : 1, ", "(QuenCore.ASObject) : token : ***, n : 1, "},
        {"ENV_PROD_secret=abc", "ENV_PROD_secret=***"},
        // cut off in the middle
        {R"({"loginSecret":"ab)", R"({"loginSecret":***)"},
        {R"({"secret":[["a")", R"({"secret":***)"},
        // nothing to hide
        {"session expired, token refreshed: 100%", "session expired, token refreshed: 100%"},
        {"", ""},
    };
    for (const auto& c : cases) EXPECT_EQ(maskSecrets(c.text), c.masked) << c.text;
    // What Logger records comes back masked without the caller asking for it.
    Logger::logCallback(R"({"secret":"abc"})", "", LogLevel::Log);
    EXPECT_EQ(recordedLines().back(), R"({"secret":***})");
}
