/*
 * Turns the server's list into definitions and hands those that are unseen, complete and allowed
 * to the popup queue. The screen is made later, when the queue calls the stored factory, and the
 * popup counts as seen from then on.
 */
#include "ui/PopupDefs.h"

#include "core/Json.h"
#include "core/Reflect.h"
#include "player/ConditionChecks.h"
#include "player/UserManager.h"
#include "ui/PopupManager.h"
#include "ui/UIUtil.h"

namespace ZOL {

DESCRIBE(PopupDefs::PopupDef, FIELD(id), FIELD(headerText), FIELD(bodyText), FIELD(okButtonText),
         FIELD(dismissButtonText), FIELD(okButtonAction), FIELD(dismissAction), FIELD(screenClass),
         FIELD(swfResourcePath), FIELD(screenParams), FIELD(clientTests));

void PopupDefs::init(const ASArray& popups) {
    for (const Value& entry : popups) {
        PopupDef def;
        // An entry that isn't an object still adds an empty definition, which is skipped later for
        // want of a path.
        if (entry.isObject()) Json::reflectJson(*entry.object(), def);
        popupDefs.push_back(std::move(def));
    }
}

void PopupDefs::enqueueUnseenPopups() const {
    if (popupDefs.empty()) return;
    PopupManager& queue = *PopupManager::instance();
    for (const PopupDef& def : popupDefs) {
        if (UserManager::user->hasSeenPopup(def.id) || def.swfResourcePath.empty() || def.screenClass.empty()) continue;
        if (queue.hasPopupByID(def.id) || !ConditionChecks::meetsRequirements(def.clientTests)) continue;
        // The factory holds its own copy of the definition, as popupDefs may grow and move its
        // elements before the turn comes.
        queue.enqueuePopup(
            [def]() -> ScreenPtr {
                const ScreenPtr screen =
                    UIUtil::reflectScreenSlow(def.screenClass, def.swfResourcePath, true, def.screenParams.get());
                if (dynamic_cast<IPopup*>(screen.get())) UserManager::user->addSeenPopup(def.id);
                return screen;
            },
            def.id);
    }
}

} // namespace ZOL
