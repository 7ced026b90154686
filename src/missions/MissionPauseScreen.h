// Holds a mission still: volumes, back into it, or out of it. Each mode derives its own, which is a child of the
// mission's screen, and says what happens there.
#pragma once

#include "defs/CostSet.h"
#include "render/VolumeBars.h"
#include "ui/TemplateModalScreen.h"

#include <optional>

namespace ZOL {

class MissionPauseScreen : public TemplateModalScreen {
public:
    void onMovieLoaded() override;
    void onBackPressed() override; // also of the close button, and of the one to go on
    void enableForfeit(bool enable);
    bool isLeft() const { return _isLeft; } // the mission goes on, though the window may still be closing

protected:
    virtual void resumeMission() = 0;
    virtual void forfeitMission() = 0;
    virtual CostSet paidForMission() const = 0;

private:
    void askToForfeit();

    // Whoever speaks in a lesson would lie over the window.
    struct LessonHidden {
        LessonHidden() { show(false); }
        ~LessonHidden() { show(true); }
        static void show(bool visible);
    };

    std::optional<LessonHidden> _lessonHidden; // until the mission goes on
    std::unique_ptr<Button> forfeitButton, _resumeButton;
    std::unique_ptr<VolumeBars> _volumes;
    bool _isLeft = false;
};

} // namespace ZOL
