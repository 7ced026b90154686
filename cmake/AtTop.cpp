#include <cstdio>
#include <unistd.h>

namespace {

// Before anything else of the program looks for a file.
__attribute__((constructor(101))) void goToTheTop() {
    if (chdir(ZOL_SOURCE_DIR) != 0) std::perror(ZOL_SOURCE_DIR);
}

} // namespace
