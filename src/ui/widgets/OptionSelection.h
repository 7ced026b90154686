// One of several options with a step back and a step on, and a button that takes it: "current_option", "back_button",
// "forward_button", "submit".
#pragma once

#include "ui/Button.h"

#include <string>
#include <string_view>
#include <vector>

namespace ZOL {

class OptionSelection {
public:
    using Clip = ButtonBase::Clip;
    using OnSubmitHandler = std::function<void(const std::string& option)>;
    // Shows an option; without one its own text shows.
    using OptionPopulateHandler = std::function<void(const std::string& option, movie::TextField* textField)>;

    // With a key the last choice is remembered under it in the preferences, also while it isn't offered.
    OptionSelection(const std::string& submitLabel, const Clip& movieClip, std::vector<std::string> options,
                    OnSubmitHandler onSubmit, OptionPopulateHandler populate = {}, std::string lastFocusKey = {});

    const std::vector<std::string>& options() const { return _options; }
    void setSubmitLabel(const std::string& label) { _submit->setText(label); }
    void setOptions(std::vector<std::string> options); // shows the first one
    // False when there is no such option.
    bool setCurrentOption(std::string_view option);
    bool setCurrentIdx(int idx);
    int getCurrentIdx() const { return _currentIdx; }
    std::string getCurrentOption() const; // empty without options

    const Clip rootClip;

private:
    void step(int by);
    void showCurrent(bool remember);

    const OptionPopulateHandler _populateHandler;
    const std::string _lastFocusKey;
    const std::shared_ptr<movie::TextField> _textField;
    std::vector<std::string> _options;
    int _currentIdx = 0;
    std::unique_ptr<Button> _back, _forward, _submit;
};

} // namespace ZOL
