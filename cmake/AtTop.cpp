#include <cstdio>
#include <cstdlib>
#include <unistd.h>

namespace {

// Before anything else of the program looks for a file, or for its user's language: tests read what the game says.
__attribute__((constructor(101))) void goToTheTop() {
    if (chdir(ZOL_SOURCE_DIR) != 0) std::perror(ZOL_SOURCE_DIR);
    setenv("LANG", "en_US.UTF-8", 1);
    unsetenv("LANGUAGE");
}

} // namespace
