/*
 * Lets tutorial steps point at an element of the interface, take that pointer away again, or send
 * an event to an element as if it came from the player. A step's data name the target, which is
 * looked up below a named screen or the stage. Focusing adds an arrow to the tutorial overlay and
 * can darken the surroundings and restrict presses through fields of TutorialManager. Unless told
 * otherwise, it also leaves a removal command with the tutorial state, so that the arrow and the
 * restriction end with it.
 */
#include "tutorials/FocusSteps.h"

#include "core/Log.h"
#include "core/Strings.h"
#include "platform/movie/StageHost.h"
#include "tutorials/TutorialLinks.h"
#include "tutorials/TutorialScreen.h"
#include "tutorials/model/TutorialManager.h"
#include "ui/ScreenManager.h"
#include "ui/UIUtil.h"
#include "ui/widgets/ScrollArea.h"

namespace ZOL {

using movie::DisplayObject;

TUTORIAL_COMMAND(FocusOnUICommand, "focusOnUI");
TUTORIAL_COMMAND(RemoveFocusCommand, "removeFocus");

// ---- finding

std::shared_ptr<DisplayObject> TutorialTargets::rootOf(const TutorialCommand& step) {
    const ScreenManager& screens = *ScreenManager::instance();
    // A named screen that is not open, or has no clip yet, does not fail the step: the search
    // falls back to the stage.
    const BaseScreen* screen = step.has("root") ? screens.getScreenByTypeName(step.text("root")) : nullptr;
    if (screen && screen->getMovieClip()) return screen->getMovieClip();
    return screens.mainClip() ? screens.mainClip()->stage() : nullptr;
}

std::shared_ptr<DisplayObject> TutorialTargets::find(const TutorialCommand& step) {
    const std::string path = step.text("target");
    return path.empty() ? nullptr : UIUtil::findDisplayObject(Strings::split(path, '/'), rootOf(step));
}

// ---- pointing

void FocusOnUICommand::execute(StateData& data) { doFocus(TutorialTargets::find(*this), data, *this, text("target")); }

void FocusOnUICommand::doFocus(const std::shared_ptr<DisplayObject>& target, StateData& data,
                               const TutorialCommand& step, const std::string& key) {
    // Leaves before anything has changed, as does the test for the overlay below. Presses are
    // therefore not restricted when there is no arrow to show where to press.
    if (!target) return Log::Warn("failed to focus on: " + key);
    TutorialScreen* overlay = TutorialScreen::instance();
    if (!overlay) return;
    ScrollArea::reveal(*target);

    std::optional<TutorialScreen::Slide> slide;
    if (const ObjectRef dest = step.object("dest")) {
        slide = {{dest->getFloat("x", 0), dest->getFloat("y", 0), dest->getFloat("z", 0)},
                 step.flag("worldspaceDest", true)};
        // A place found in the city replaces the coordinates given in "dest", with the height set
        // to 0. For a destination that is not in the world the lookup is skipped.
        if (const auto unit = slide->isInWorld ? TutorialLinks::placeInCity(*step.createData) : std::nullopt)
            slide->dest = {unit->x, 0, unit->z};
    }
    const auto arrow = std::make_shared<movie::MovieClip>(step.text("asset", "UI/Popup.swf:FocusArrow"));
    const bool isNew = overlay->addArrow(arrow, key, target, step.number("xOffset", 0.5f), step.number("yOffset"),
                                         step.number("rotation"), slide);
    // A press restriction needs its removal even if the arrow was there before, or it would
    // outlast the state. An arrow that already existed and restricts nothing adds no second
    // removal.
    const bool holdsPresses = step.flag("exclusive") || step.flag("blockAll");
    if ((isNew || holdsPresses) && data.state && !step.flag("manual")) {
        const auto removal = std::make_shared<RemoveFocusCommand>();
        // With the key as its target the removal takes away this one arrow; without a target it
        // would take them all.
        removal->createData->put("target", key);
        data.state->cleanupCommands.push_back(removal);
    }
    if (step.flag("vignette")) {
        overlay->setTarget(target, step.flag("removeExistingTargets", true), step.number("bufferSpace"));
        // One padding is enough to set both: "vWidthPadding" of 0.3 alone gives 0.3 and the
        // default 0.15. With neither, the overlay's paddings are left alone.
        if (step.has("vWidthPadding") || step.has("vHeightPadding"))
            overlay->setPaddings(step.number("vWidthPadding", 0.15f), step.number("vHeightPadding", 0.15f));
        overlay->setVignetteAlpha(step.number("alpha", 0.4f));
    }
    TutorialManager& tutorials = *TutorialManager::instance();
    if (step.flag("exclusive")) tutorials.focusedDisplayObj = target;
    if (step.flag("blockAll")) tutorials.focusedDisplayBlockAll = true;
}

void RemoveFocusCommand::execute(StateData&) {
    if (TutorialScreen* overlay = TutorialScreen::instance()) {
        has("target") ? overlay->removeArrow(text("target")) : overlay->removeAllArrows();
        // Goes for all cuts, even when just one arrow was named.
        overlay->removeAllCuts();
    }
    // Outside the overlay test, so presses are freed even if the overlay is already gone. The
    // target is not compared, so removing one arrow also lifts a restriction set for another.
    TutorialManager& tutorials = *TutorialManager::instance();
    tutorials.focusedDisplayObj.reset();
    tutorials.focusedDisplayBlockAll = false;
}

// ---- pressing for the player

class EventOnUICommand : public TutorialCommand {
public:
    bool broadcast = false;

    void execute(StateData&) override {
        const std::string path = text("target");
        const auto root = TutorialTargets::rootOf(*this);
        // The root is compared by name first, because the path search looks below it and would not
        // find the root itself.
        const auto element = root && root->name.text() == path ? root : TutorialTargets::find(*this);
        if (!element) return Log::Warn("failed to find: " + path);
        const auto event = movie::makeEvent(text("eventClass"), movie::Name(text("eventType")));
        // Set by hand, since the event is built here and not by real input. The event gets a bare
        // pointer; the shared pointer in this method keeps the element alive during the dispatch.
        event->target = event->currentTarget = element.get();
        if (const ObjectRef props = object("props")) event->fill(*props);
        broadcast ? element->broadcast(*event) : element->dispatch(*event);
    }
    REFLECTED_VIRTUAL(EventOnUICommand);
};
TUTORIAL_COMMAND(EventOnUICommand, "eventOnUI", FIELD(broadcast));

} // namespace ZOL
