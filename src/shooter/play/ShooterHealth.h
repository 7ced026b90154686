// The player's health, with a heart that beats when one of the dead falls.
#pragma once

#include "platform/movie/TextField.h"
#include "ui/UIUtil.h"

namespace ZOL {

// Finds its pieces once, when it is made, and keeps them. A clip without text still beats and
// shows its bar.
class ShooterHealth {
public:
    // Without the clip it does nothing.
    static std::unique_ptr<ShooterHealth> factory(const MovieClipPtr& parent, std::string_view clipName) {
        return std::make_unique<ShooterHealth>(UIUtil::findUIElem<movie::MovieClip>(parent, clipName));
    }
    // Each piece is looked up in the one before it, so the order of the initializers counts.
    // `health` has been moved from by then, which is why the body uses the member.
    explicit ShooterHealth(MovieClipPtr health)
        : _shooterHealth(std::move(health)), _content(UIUtil::findUIElem<movie::MovieClip>(_shooterHealth, "content")),
          _text(UIUtil::findUIElem<movie::TextField>(_content, "txt")) {
        if (_shooterHealth) _shooterHealth->gotoAndStop("init");
        const auto fill = UIUtil::findUIElem(_content, "fill"), mask = UIUtil::findUIElem(_content, "fillMask");
        if (fill && mask) fill->setMask(mask);
    }

    void setPercentage(float share) const { UIUtil::setProgressBar(_content, share); }
    void setText(std::string_view text) const {
        if (_text) _text->setText(text);
    }
    void beat() const {
        if (_shooterHealth) _shooterHealth->gotoAndPlay("beat");
    }

private:
    // Members are initialized in the order in which they are declared: the clip must stay before
    // its content, and the content before the text.
    const MovieClipPtr _shooterHealth, _content;
    const std::shared_ptr<movie::TextField> _text;
};

} // namespace ZOL
