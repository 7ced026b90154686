/*
 * Runs the movie check over a folder and prints the faults first and a line of totals last. Only
 * faults make the exit code 1; symbols still to draw are counted without failing the check.
 */
#include "platform/movie/check/MovieCheck.h"
#include "platform/movie/tools/Commands.h"

#include <cstdio>

int checkMovies(const std::string& folder, std::span<const std::string> arguments) {
    std::string list;
    bool names = false;
    // When several lists are named, the last one counts.
    for (const std::string& argument : arguments) {
        if (argument == "--missing")
            names = true;
        else
            list = argument;
    }
    const movie::CheckReport report = movie::checkMovies(folder, list);
    for (const std::string& fault : report.faults) std::printf("%s\n", fault.c_str());
    if (names)
        for (const std::string& symbol : report.missing) std::printf("still to draw: %s\n", symbol.c_str());
    std::printf("%d movies, %d symbols, %d frames, %zu faults, %zu symbols still to draw\n", report.movies,
                report.symbols, report.frames, report.faults.size(), report.missing.size());
    return report.faults.empty() ? 0 : 1;
}
