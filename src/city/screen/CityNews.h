// What the city tells its player, one after the other: a banner slides in, stays, and slides out.
#pragma once

#include "city/defs/CityRecords.h"
#include "core/ASObject.h"
#include "ui/BaseScreen.h"

#include <deque>
#include <functional>

namespace ZOL {

class CityNews : public movie::DisplayOwner {
public:
    static constexpr float kNotifSlideTime = 0.5f; // s

    explicit CityNews(MovieClipPtr banner);
    ~CityNews() override;

    // By the notification's id. A kind of which there may be many has a common one for all that come while it waits.
    // The context fills in its text. What is settled before its turn comes is no news.
    void _queueNotification(const std::string& id, const ObjectRef& context = nullptr,
                            std::function<bool()> isSettled = {});
    void update(float dt);
    void show(bool isShown); // it waits behind a window: nobody could read it there

private:
    struct Notification {
        const CityNotificationDef* notificationInfo;
        ObjectRef localeContext;
        std::function<bool()> isSettled; // may be missing
    };
    bool _isNotificationTypeQueued(const CityNotificationDef* def) const;
    void showFirst();
    float outside() const;
    void _onNotificationPressed();

    const MovieClipPtr _notification;
    std::deque<Notification> _notifications; // the first is on show
    float _notificationTime = 0;             // s that it stays
};

} // namespace ZOL
