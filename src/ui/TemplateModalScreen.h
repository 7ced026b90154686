// A window in the frame that all windows share: a header with a close button, a dimmed screen behind it. It comes and
// goes with the frame's animations.
//
//     void HelpWindow::onMovieLoaded() {
//         _ok = UIUtil::createButton(_movie, "ok_button", LocaleManager::text("ok"), [this] { close(); });
//         openWindow(LocaleManager::text("help_title"));
//     }
#pragma once

#include "ui/BaseScreen.h"
#include "ui/Button.h"

namespace ZOL {

class TemplateModalScreen : public BaseScreen {
public:
    bool isModalScreen() const override { return true; }
    void onBackPressed() override;

    void show();
    void hide();
    void close(); // hides it, then destroys it
    void animShowVignette();
    // For a window whose content comes later than itself.
    void animShowContent();
    void hideContent();

    bool closeButtonEnabled() const { return _closeButton && _closeButton->enabled(); }
    void setCloseButtonEnabled(bool enabled);
    bool closeButtonVisible() const { return _closeButton && _closeButton->visible(); }
    void setCloseButtonVisible(bool visible);
    // After the content has changed its size.
    void recalculateModalBackground();

protected:
    virtual bool needContentDelay() const { return false; } // the window shows its content itself
    virtual const char* motalAudio() const { return "kUIModalOpen"; }

    // Puts the screen's movie, which is ready by now, into the frame and shows it.
    void openWindow(const std::string& headerText);
    // The frame alone. Without a close action there is no way out but the content's own.
    void wrapInTemplateModal(const std::string& headerText, std::function<void()> closeCallback,
                             std::string_view layout = "default");
    // The frame's moving part, and the dimmed background; null when the screen isn't in the frame.
    MovieClipPtr content() const;
    MovieClipPtr vignette() const;

    MovieClipPtr loadedMovieClip; // the screen's own movie

private:
    std::unique_ptr<Button> _closeButton;
    bool _hasContentDisplayed = true, _isClosing = false;
};

} // namespace ZOL
