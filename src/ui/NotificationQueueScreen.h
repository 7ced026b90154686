// Short texts that float up over the world and vanish. Up to five at once; or one at a time, which grows, rests and
// shrinks.
#pragma once

#include "platform/movie/Color.h"
#include "ui/BaseScreen.h"

#include <array>
#include <list>

namespace ZOL {

class NotificationQueueScreen : public BaseScreen {
    SCREEN(NotificationQueueScreen);

public:
    static constexpr float kDefaultNotificationLifetime = 1.5f, kDefaultIntervalTime = 0.1f; // s
    static constexpr int kMaxNotifications = 5;

    static std::shared_ptr<NotificationQueueScreen> factory();
    static NotificationQueueScreen* getScreen(); // null when there is none

    struct ScreenNotification {
        std::string text;
        movie::Point pos;             // in the movie's units
        movie::Point speed = {0, -1}; // for each frame
        movie::Color color = movie::Color::white;
        float lifetime = kDefaultNotificationLifetime;
        MovieClipPtr movie = nullptr; // filled in
    };
    // One that comes right after another, or as the sixth, is dropped.
    void addNotification(ScreenNotification notification, bool oneAtATime = false);
    movie::Point getDefaultPos() const;
    void clearNotificationQueue();
    void clearOneAtATimeQueue();

    void attachMovie(const MovieClipPtr& clip) override;
    void onMovieLoaded() override;
    void onUpdate(float dt) override;
    void onDestroy() override;

private:
    MovieClipPtr makeClip(const char* name);
    static void _resetClip(const MovieClipPtr& clip);
    movie::Point screenSize() const; // in the movie's units
    void keepOnScreen(const MovieClipPtr& clip) const;

    float _intervalTime = 0; // until another one is taken
    std::array<MovieClipPtr, kMaxNotifications> _clipPool;
    std::list<ScreenNotification> _notifications; // the oldest first
    MovieClipPtr singleClip;
    std::optional<ScreenNotification> _singleNotif;
};

} // namespace ZOL
