// All sound events of the game, to be heard one by one.
#pragma once

#include "devtools/viewers/DragBar.h"
#include "ui/BaseScreen.h"
#include "ui/widgets/OptionSelection.h"

namespace ZOL {

class SoundTestScreen : public BaseScreen {
    SCREEN(SoundTestScreen);

public:
    void onMovieLoaded() override;
    void onUpdate(float dt) override;
    void onDestroy() override;
    void onBackPressed() override;

private:
    void onPlayPressed();
    void onStopPressed() { _isSoundPlaying = false; }
    void showSound(const std::string& name, movie::TextField* text);

    MovieClipPtr _seekBar;
    std::unique_ptr<DragBar> _seekDrag;
    std::vector<std::string> _soundIds;
    std::string _currentSelectedSoundId; // empty: there is none
    bool _isSoundPlaying = false;
    std::unique_ptr<OptionSelection> _soundSelection;
};

} // namespace ZOL
