// Comes down over any screen but the lists of quests when one has moved on, and shows how far. What was complete
// already stays until the player has taken his reward, or another popup waits behind it: after a while as a small sign,
// which opens it again.
#pragma once

#include "quests/Quests.h"
#include "ui/Button.h"
#include "ui/PopupScreen.h"

namespace ZOL {

class QuestNotificationScreen : public BaseScreen, public IPopup {
    SCREEN(QuestNotificationScreen);

public:
    struct QuestNotificationCreateParams : ScreenCreationParams {
        QuestPtr questData;
    };
    using Params = QuestNotificationCreateParams;
    static std::shared_ptr<QuestNotificationScreen> factory(const QuestPtr& quest);

    // When popups may come. Achievements come without a word.
    static void queueQuestNotification(const QuestPtr& quest);

    bool isDisplayingQuest(const Quests::QuestData& quest) const { return !_isClosing && quest.id == _questData->id; }
    void updateQuestProgress(const QuestPtr& quest);
    void collectReward();

    void attachMovie(const MovieClipPtr& clip) override;
    void onMovieLoaded() override;
    void onAdded() override;
    void onUpdate(float dt) override;
    void onDestroy() override;

private:
    void showProgress();
    void _setComplete();
    void _fold(bool fold);
    void _showSign(bool show);
    void _close();
    HubLoop loop() const;

    QuestPtr _questData;
    MovieClipPtr _content, _progressBar;
    float _shownProgress = 0; // of the bar, in frames: it climbs
    float _timeLeft = 0;      // s
    std::unique_ptr<Button> _sign;
    bool _questComplete = false, _isFolded = false, _isClosing = false, _isByItself = false;
    bool _hasOwnBars = false; // for the money that flies there
};

} // namespace ZOL
