// Asks the player for a file, or for a folder.
#pragma once

#include <functional>
#include <string>
#include <vector>

namespace ZOL {

class FileBrowser {
public:
    // `ending` as in ".csv"; none: a folder is chosen. It begins in `folder`. The answer is empty when nothing was
    // chosen.
    using Answer = std::function<void(const std::string& path)>;
    FileBrowser(std::string title, std::string ending, const std::string& folder, Answer answer);

    bool draw(); // false: it has been answered

private:
    void enter(const std::string& folder);

    std::string _title, _ending, _folder;
    Answer _answer;
    std::vector<std::string> _folders, _files; // in this one
};

} // namespace ZOL
