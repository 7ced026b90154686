// What a script's frames cost the main thread, in CPU time, for each screen that had the back key meanwhile. The
// longest is looked for when a screen has been open for a second: modes go on loading behind their first picture.
#pragma once

#include "ui/BaseScreen.h"

#include <map>
#include <memory>
#include <string>
#include <vector>

namespace ZOL {

class FrameCosts {
public:
    // Runs a frame of the game.
    void runFrame(double seconds);

    // A line for each screen since the last time, then how much memory the program holds and what it has written to
    // the disk:
    //     CardInfoScreen opened 2 times in 31.4 ms, half of 480 frames in 1.27 ms, the longest in 9.8 ms
    //     memory 214.3 MB, written 12.1 MB
    void print();

    double played() const { return _played; } // seconds of the game, in all

private:
    struct Costs {
        int openings = 0;
        double opening = 0; // the longest: from the touch to its first picture
        std::vector<float> frames;
        double longest = 0;
    };

    std::map<std::string, Costs> _costs; // by the screens' classes
    std::vector<std::weak_ptr<BaseScreen>> _seen;
    double _played = 0;
    double _opening = 0; // what the screen that has just opened has cost so far
    double _openFor = 0; // seconds
};

} // namespace ZOL
