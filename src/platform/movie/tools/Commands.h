// What the program `movie` can do. Each command gets its arguments and gives the exit code.
#pragma once

#include <span>
#include <string>

int renderMovie(std::span<const std::string> arguments);
int checkMovies(const std::string& folder, std::span<const std::string> arguments);
