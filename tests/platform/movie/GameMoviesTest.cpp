#include "platform/movie/check/MovieCheck.h"

#include <gtest/gtest.h>

namespace movie {
namespace {

// What code looks up by name must be there on the frame where it looks: a missing child shows only when a player gets
// to that screen.
TEST(GameMovies, HaveAllThatCodeLooksUp) {
    const std::string top = ZOL_SOURCE_DIR;
    const CheckReport report = checkMovies(top + "/build/assets/data/resources", top + "/assets/movies/symbols.jsonl");
    EXPECT_GT(report.movies, 0);
    for (const std::string& fault : report.faults) ADD_FAILURE() << fault;
}

} // namespace
} // namespace movie
