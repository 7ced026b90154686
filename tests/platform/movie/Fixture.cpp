#include "tests/platform/movie/Fixture.h"

#include <fstream>
#include <iterator>

namespace movie {

std::optional<std::string> MovieTest::packaged(const std::string& uri) {
    std::ifstream file(ZOL_SOURCE_DIR "/build/assets/data/resources/" + uri, std::ios::binary);
    if (!file) return std::nullopt;
    return std::string(std::istreambuf_iterator<char>(file), {});
}

} // namespace movie
