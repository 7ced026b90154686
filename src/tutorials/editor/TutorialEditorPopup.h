// A question above the editor, which takes nothing else until it is answered.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

namespace ZOL {

struct TutorialEditorPopup {
    struct Answer {
        std::string caption;
        std::function<bool(const std::string& input)> onPressed; // false: the question stays
        bool needsInput = true;                                  // where there is a field for it
    };
    static Answer cancel() {
        return {"Cancel", [](const std::string&) { return true; }, false};
    }

    std::string message;
    std::optional<std::string> inputField = {}; // what it begins with; none: nothing is typed
    std::vector<Answer> answers = {};           // none: it only says what is under way
};

} // namespace ZOL
