// A list to choose a text from. While it is open, letters scroll it to the first text that begins with them: those that
// follow within a second count together.
#pragma once

#include <string>
#include <vector>

namespace ZOL {

class CustomDropdown {
public:
    std::vector<std::string> options;
    int value = -1;        // which of them; -1: none
    std::string caption;   // what it shows while it is closed
    bool isMarked = false; // as something that isn't saved

    int placeOf(const std::string& text) const; // among the options, -1 when it isn't there
    void select(int index);                     // and shows it

    bool draw(const char* label); // whether the player has chosen one

    // The option to scroll to when this is typed. -1: none begins with it, in any case.
    int typed(const std::string& letters, double now);

private:
    int firstLike(const std::string& beginning) const;

    std::string currentInput;
    double lastFocusedKeyPress = -1; // seconds
};

} // namespace ZOL
