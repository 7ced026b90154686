// Plays the game by itself, so that a whole session can be tested and looked at. One command a line:
//
//   wait HubScreen 20            until such a screen is open, at most so many seconds
//   gone LoadingScreen 20        until none is
//   open HelpScreen UI/Help.swf:Help {"topic": "fire"}    any screen, with its parameters if it has some
//   press play_button            taps the first visible object of that name, or of a path in the movie
//   run 1.5                      lets time pass
//   frames 300                   runs so many frames and prints what one costs in CPU time
//   picture FILE.png             writes what the player sees
//   hear FILE.wav                records what the player hears, until the next `hear` or the end
//   text Ada                     types into the field that has the focus
//   read Back at noon 20         until the player can read this, at most so many seconds
//   away 1                       leaves the game for so many seconds
//
// Each line is printed when its turn comes: whoever reads the output can act on a remark ("# ..."). It ends with the
// first command that fails.
#pragma once

#include "app/Recording.h"

#include <memory>
#include <string>
#include <vector>

namespace ZOL {

class Script {
public:
    explicit Script(const std::string& file);

    // The program's result: 0 when all has happened.
    int run();

private:
    bool perform(const std::string& command, const std::string& argument, double seconds);
    static bool open(std::string_view line);
    bool press(const std::string& name);
    template<class Condition>
    bool waitFor(const Condition& condition, double seconds);

    std::vector<std::string> lines_;
    std::unique_ptr<Recording> recording_;
};

} // namespace ZOL
