/*
 * Filters mouse events on the stage while tutorials run, and reports presses and clicks to them as
 * interests. listen() hooks in the handlers, and needs a main clip that is already on the stage.
 * The handlers ask isBlocked(), which builds on focused(), whether an event may go on to the
 * screens.
 */
#include "tutorials/TutorialPresses.h"

#include "core/Log.h"
#include "defs/TutorialInterests.h"
#include "platform/movie/StageHost.h"
#include "tutorials/model/TutorialManager.h"
#include "ui/ScreenManager.h"
#include "ui/UIUtil.h"

namespace ZOL::TutorialPresses {

using movie::DisplayObject;

namespace {

bool isOnScreen(const DisplayObject& object) {
    if (!object.stage()) return false;
    for (const DisplayObject* above = &object; above; above = above->parent())
        if (!above->visible()) return false;
    return true;
}

void tell(movie::Event& event, const char* interest) {
    const TutorialManager& tutorials = *TutorialManager::instance();
    if (tutorials.runningTutorials.empty()) return;
    const auto* target = dynamic_cast<const DisplayObject*>(event.target);
    // Listeners answer through this object: if one has put a "capture" into it by the time
    // sendInterest returns, the event is cancelled.
    const ObjectRef data = ASObject::make();
    if (target)
        data->put("dispObj", Value::box(std::static_pointer_cast<const DisplayObject>(target->shared_from_this())));
    TutorialManager::sendInterest(interest, data);
    if (!data->get("capture").isNull()) event.cancel();
}

void onDown(movie::Event& event) {
    // A blocked press is still told to the tutorials.
    if (isBlocked(dynamic_cast<const DisplayObject*>(event.target))) event.cancel();
    tell(event, TutorialInterests::kButtonDown);
}

void onWheel(movie::Event& event) {
    if (isBlocked(dynamic_cast<const DisplayObject*>(event.target))) event.cancel();
}

void onClick(movie::Event& event, const char* interest) {
    const auto* target = dynamic_cast<const DisplayObject*>(event.target);
    if (TutorialManager::instance()->runningTutorials.empty()) return;
    Log::Info("click on:" + UIUtil::getHierarchyName(target));
    // Clicks are stopped only while something has the focus; `focusedDisplayBlockAll` alone holds
    // back presses and the wheel, not clicks.
    if (focused() && isBlocked(target)) event.cancel();
    tell(event, interest);
}

} // namespace

std::shared_ptr<DisplayObject> focused() {
    const TutorialManager* tutorials = TutorialManager::instance();
    const auto object =
        tutorials && !tutorials->runningTutorials.empty() ? tutorials->focusedDisplayObj.lock() : nullptr;
    // A focus that is hidden or covered counts as none, so it can't lock the player out of
    // everything else.
    return object && isOnScreen(*object) && !ScreenManager::coverOf(*object) ? object : nullptr;
}

bool isBlocked(const DisplayObject* target) {
    // Works both ways: parts inside the focus pass, and so do the containers around it.
    if (const auto focus = focused()) return !target || !(target->isInside(*focus) || focus->isInside(*target));
    const TutorialManager& tutorials = *TutorialManager::instance();
    return tutorials.focusedDisplayBlockAll && !tutorials.runningTutorials.empty();
}

void blockMouseEvent(movie::MouseEvent& event) { event.cancel(); }

void listen() {
    const auto& stage = ScreenManager::instance()->mainClip()->stage();
    stage->add("mouseDown", movie::Listener(onDown), true);
    stage->add("mouseWheel", movie::Listener(onWheel), true);
    stage->add(
        "click", [](movie::Event& event) { onClick(event, TutorialInterests::kButtonClick); }, true);
    stage->add("click", [](movie::Event& event) { onClick(event, TutorialInterests::kButtonClickBubble); });
}

} // namespace ZOL::TutorialPresses
