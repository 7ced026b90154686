// A clip that stays beside another one, its subject, and inside the screen. It shows as long as it is enabled and the
// subject is in sight.
#pragma once

#include "platform/movie/MovieClip.h"

namespace ZOL {

class Popup {
public:
    using Clip = std::shared_ptr<movie::MovieClip>;

    Popup(Clip subject, Clip popup);

    bool enabled() const { return _enabled; }
    void setEnabled(bool enabled);
    void updatePopupLocation(); // after the subject has moved

protected:
    const Clip _subject, _popup;

private:
    bool fitIntoScreen(); // whether any of it was there
    void updateVisible();

    bool _visible = false, _enabled = false, _popupOnScreen = false;
};

// Enabled while the subject is pressed.
class PopupMouseEvents : public Popup, public movie::DisplayOwner {
public:
    PopupMouseEvents(const Clip& subject, const Clip& popup);
    ~PopupMouseEvents() override;

private:
    void onMouseDown();
    void onMouseUp();

    std::shared_ptr<movie::EventDispatcher> _stage; // while it is pressed
};

} // namespace ZOL
