// Goes through all movies of a folder: they must parse, name nothing that is missing, show every frame, leave presses
// to their colliders, and hold what the game's code looks up. For developers and tests.
#pragma once

#include <filesystem>
#include <string>
#include <vector>

namespace movie {

struct CheckReport {
    std::vector<std::string> faults;
    std::vector<std::string> missing; // symbols of the list that no movie has yet
    int movies = 0, symbols = 0, frames = 0;
};

// `list`: a JSON object a line for each symbol that code looks up (assets/movies/symbols.jsonl); may be empty.
CheckReport checkMovies(const std::filesystem::path& folder, const std::filesystem::path& list);

} // namespace movie
