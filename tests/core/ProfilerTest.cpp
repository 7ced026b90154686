/*
 * Checks that the profiler adds up time and calls per section name and refuses a Pop without a
 * Push; its state is shared by the whole process, hence the Reset at both ends.
 */
#include "core/Profiler.h"

#include "core/Errors.h"

#include <gmock/gmock.h>

#include <chrono>
#include <thread>

using namespace QuenCore;

TEST(Profiler, SumsUpSectionsByName) {
    Profiler::Reset();
    EXPECT_EQ(Profiler::getInfo(), "\n-------------------------\n-------------------------\n");
    EXPECT_THROW(Profiler::Pop(), InvalidOperationError);
    for (int i = 0; i < 2; i++) {
        Profiler::Push("outer");
        Profiler::Push("inner");
        Profiler::Pop();
        // The sleep lies in outer but after inner, so outer lasts at least 6 ms over the two
        // rounds.
        std::this_thread::sleep_for(std::chrono::milliseconds(3));
        Profiler::Pop();
    }
    // Times vary from run to run, so only their format is matched, while the count of calls is
    // exact.
    const char* kLine = "total: [0-9]+ \\([0-9]+\\.[0-9][0-9]%\\), calls: 2, per call \\(avg\\): [0-9]+\\.[0-9]{4}\n";
    const std::string sections = std::string("outer: ") + kLine + "inner: " + kLine;
    const std::string rule = "-{25}\n";
    EXPECT_THAT(Profiler::getInfo(), testing::MatchesRegex("\n" + rule + sections + rule)) << "before any Update";
    Profiler::Update();
    EXPECT_THAT(Profiler::getInfo(), testing::MatchesRegex("\n" + rule + sections + rule));
    Profiler::Reset();
}
