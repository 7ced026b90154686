#include "ui/widgets/OptionSelection.h"

#include "platform/engine/Preferences.h"
#include "platform/movie/TextField.h"
#include "ui/UIUtil.h"

#include <algorithm>

namespace ZOL {

OptionSelection::OptionSelection(const std::string& submitLabel, const Clip& movieClip,
                                 std::vector<std::string> options, OnSubmitHandler onSubmit,
                                 OptionPopulateHandler populate, std::string lastFocusKey)
    : rootClip(movieClip), _populateHandler(std::move(populate)), _lastFocusKey(std::move(lastFocusKey)),
      _textField(movieClip ? movieClip->child<movie::TextField>("current_option") : nullptr),
      _options(std::move(options)) {
    _back = UIUtil::createButton(movieClip, "back_button", [this] { step(-1); });
    _forward = UIUtil::createButton(movieClip, "forward_button", [this] { step(1); });
    const auto submit = [this, onSubmit = std::move(onSubmit)] {
        if (!_options.empty() && onSubmit) onSubmit(getCurrentOption());
    };
    _submit = UIUtil::createButton(movieClip, "submit", submitLabel, submit);
    if (_lastFocusKey.empty() || !setCurrentOption(engine::Preferences::getText(_lastFocusKey))) showCurrent(false);
}

void OptionSelection::setOptions(std::vector<std::string> options) {
    _options = std::move(options);
    _currentIdx = 0;
    showCurrent(false);
}

bool OptionSelection::setCurrentOption(std::string_view option) {
    const auto found = std::ranges::find(_options, option);
    return found != _options.end() && setCurrentIdx(static_cast<int>(found - _options.begin()));
}

bool OptionSelection::setCurrentIdx(int idx) {
    if (idx < 0 || idx >= static_cast<int>(_options.size())) return false;
    _currentIdx = idx;
    showCurrent(true);
    return true;
}

std::string OptionSelection::getCurrentOption() const {
    return _options.empty() ? std::string() : _options[static_cast<std::size_t>(_currentIdx)];
}

void OptionSelection::step(int by) {
    const int count = static_cast<int>(_options.size());
    if (count > 0) setCurrentIdx((_currentIdx + by + count) % count);
}

void OptionSelection::showCurrent(bool remember) {
    const std::string option = getCurrentOption();
    if (_populateHandler)
        _populateHandler(option, _textField.get());
    else if (_textField)
        _textField->setText(option);
    if (remember && !_lastFocusKey.empty()) engine::Preferences::set(_lastFocusKey, option);
}

} // namespace ZOL
