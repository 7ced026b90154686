// Two questions that come by themselves: whether the player would review the game, and whether he shares the recording
// of what he has just played.
#pragma once

#include "ui/PopupScreen.h"

namespace ZOL {

// After yes or no it never comes again, after "later" in two days at the earliest.
class AskForReviewScreen : public PopupScreen {
    SCREEN(AskForReviewScreen);

public:
    static constexpr std::int64_t kTimeBetweenRequests = 172'800;    // s
    static constexpr std::int64_t kTheDistantFuture = 4'102'444'800; // the year 2100

    // What this device keeps under kDidReviewApp: whoever has reviewed the game is thanked with the next start.
    static constexpr const char* kDidReviewApp = "didReviewApp";
    enum ReviewStatus { HASNT = 0, DID_REVIEW_BUT_NOT_REWARDED = 1, DID_AND_HAS_BEEN_REWARDED = 2 };

    struct PopupCreationParams : PopupScreen::PopupCreationParams {
        int displayDelay = -1; // s; −1: at once
    };

    static bool isPossible(); // there is a page where reviews are written
    static std::shared_ptr<AskForReviewScreen> factory();
    static std::int64_t lastPromptCooldownRemaining(); // below 0 while the last request is too fresh

    void onMovieLoaded() override;
    void onUpdate(float dt) override;

protected:
    bool needContentDelay() const override { return true; }
    void _onYesClick(bool enabled) override;
    void _onNoClick(bool enabled) override;

private:
    static void setLastRequest(std::int64_t time);
    void layOutButtons();

    float _displayDelay = 0;
};

// Shows itself when the recording's preview is ready.
class ReplaySharePopupScreen : public PopupScreen {
    SCREEN(ReplaySharePopupScreen);

public:
    static std::shared_ptr<ReplaySharePopupScreen> factory();
    void onUpdate(float dt) override;

protected:
    bool needContentDelay() const override { return true; }
    void _onYesClick(bool enabled) override;
    void _onNoClick(bool enabled) override;

private:
    bool isShown = false;
};

} // namespace ZOL
