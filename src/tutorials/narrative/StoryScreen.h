// Plays a comic over everything: a movie whose labels are where it rests. With `timing` it goes on by itself; a tap
// completes what is being drawn, the next one goes on. The step "launchMovie" opens it.
#pragma once

#include "core/Reflected.h"
#include "hub/HiddenHud.h"
#include "render/PassingMusic.h"
#include "ui/BaseScreen.h"
#include "ui/Button.h"

namespace ZOL {

class StoryScreen : public BaseScreen {
    SCREEN(StoryScreen);

public:
    struct StoryScreenCreateParams : ScreenCreationParams {
        std::vector<std::string> sequence; // labels; none: all that the movie has
        std::vector<float> timing;         // s until each is reached, and again until it is left; none: taps alone
        std::string soundEvent;            // music
        bool showSkip = true;
        // What is reported of it; nothing below section 0.
        std::string loop;
        std::int32_t startLogSection = -1, endLogSection = -1;
        std::string startLogStep, endLogStep;

        REFLECTED(StoryScreenCreateParams);
    };
    using Params = StoryScreenCreateParams;

    void attachMovie(const MovieClipPtr& clip) override;
    void onMovieLoaded() override;
    void onUpdate(float dt) override;
    void onDestroy() override;
    bool isModalScreen() const override { return true; }

private:
    void addSides();
    void fit();
    void addSkip();
    bool _advanceSequence(); // false when nothing is left to show
    void clickStoryScreen();
    void skip();
    void log(float section, const std::string& step) const;

    const Params& storyParams() const { return params<Params>(); }

    MovieClipPtr _page, lvig, rvig, continueClip; // all of it; the dark beside it; what takes the taps
    std::unique_ptr<Button> _skip;
    std::vector<std::string> _sequence;
    std::size_t _sequenceIdx = 0;
    float _sequenceTime = 0; // s since it last went on
    std::string storyName;
    std::optional<HiddenHud> _hiddenHud;
    std::optional<PassingMusic> _music;
};

} // namespace ZOL
