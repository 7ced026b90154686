// Steps that act on screens and their parts.
#include "core/Strings.h"
#include "hub/HubScreen.h"
#include "platform/engine/Scene.h"
#include "tutorials/FocusSteps.h"
#include "tutorials/TutorialLinks.h"
#include "tutorials/TutorialPresses.h"
#include "tutorials/model/Tutorial.h"
#include "ui/ScreenManager.h"
#include "ui/UIUtil.h"

namespace ZOL {

using movie::DisplayContainer;
using movie::DisplayObject;

namespace {

// Unlike steps that only point, these never reach beyond the screen that they name: without it they do nothing.
bool hasRoot(const TutorialCommand& step) {
    // A step without "root" passes. One that names a root passes only if that screen is open and
    // already has its movie clip.
    const BaseScreen* screen =
        step.has("root") ? ScreenManager::instance()->getScreenByTypeName(step.text("root")) : nullptr;
    return !step.has("root") || (screen && screen->getMovieClip());
}
std::shared_ptr<DisplayObject> targetOf(const TutorialCommand& step) {
    return hasRoot(step) ? TutorialTargets::find(step) : nullptr;
}

// As far as the path in "target" leads. Null when it ends at something that holds nothing.
std::shared_ptr<DisplayObject> deepestTarget(const TutorialCommand& step) {
    // Follows "target" name by name from the root. For "list/row/button", a row without a child
    // "button" is itself the result, while a row that can't hold children gives null. An empty
    // path means the root.
    std::shared_ptr<DisplayObject> found = hasRoot(step) ? TutorialTargets::rootOf(step) : nullptr;
    const std::string path = step.text("target");
    if (path.empty()) return found;
    for (const std::string_view name : Strings::split(path, '/')) {
        const auto container = std::dynamic_pointer_cast<DisplayContainer>(found);
        if (!container) return nullptr;
        const auto next = UIUtil::firstOfName(*container, name);
        if (!next) break;
        found = next;
    }
    return found;
}

} // namespace

// ---- parts of screens

TUTORIAL_STEP(BlockInputCommand, "blockInputCommand") {
    // Without a "target" the path is empty, so the block lies on the root itself and covers all
    // that is in it.
    const auto target = has("target") ? targetOf(*this) : deepestTarget(*this);
    if (!target) return;
    // Shared by all runs, so that a later step with "enable": false removes the very listener that
    // an earlier one added. The capture argument must also be the same in both calls. Capturing
    // stops the event before it reaches the parts inside the target.
    static const movie::Listener block(TutorialPresses::blockMouseEvent);
    for (const char* event : {"mouseDown", "click"})
        flag("enable", true) ? target->add(event, block, true) : target->remove(event, block, true);
}

TUTORIAL_STEP(ToggleEnabledCommand, "toggleEnabled") {
    // Only movie clips can be switched like a button; for any other target, or none, the cast
    // gives null and nothing happens.
    if (const auto clip = std::dynamic_pointer_cast<movie::MovieClip>(deepestTarget(*this)))
        UIUtil::setButtonDisabledExpensive(clip, !flag("enabled"));
}

TUTORIAL_STEP(ToggleViewChildrenCommand, "toggleViewChildren") {
    // Touches direct children only. The container keeps its own visibility, so it goes on holding
    // its place while its content is hidden.
    const auto container = std::dynamic_pointer_cast<DisplayContainer>(deepestTarget(*this));
    for (int i = 0; container && i < container->childCount(); i++) container->childAt(i)->setVisible(flag("enabled"));
}

TUTORIAL_STEP(ToggleViewCommand, "toggleView") {
    if (const auto target = targetOf(*this)) target->setVisible(flag("enabled"));
}

TUTORIAL_STEP(EnableScrollAreaCommand, "enableScrollArea") {
    if (has("target")) TutorialLinks::enableScrollArea(text("target"), flag("enable", true));
}

// ---- whole screens

class ChangeHubTabCommand : public TutorialCommand {
public:
    // Stays unknown unless the step's data sets it, and then the step does nothing.
    HubScreen::TabStates state = HubScreen::State_Unknown;
    bool createIfNeeded = false;

    void execute(StateData&) override {
        if (state == HubScreen::State_Unknown) return;
        // An open hub is switched in place and keeps its other state. A new one is made only on
        // request, and it is added without closing other screens.
        if (auto* hub = ScreenManager::instance()->getFirstScreen<HubScreen>())
            hub->_setTabState(state);
        else if (createIfNeeded)
            ScreenManager::instance()->addScreenAtRoot(
                UIUtil::createScreen<HubScreen>("UI/MainHud.swf:MainScreen", true, {.initState = state}));
    }
    REFLECTED_VIRTUAL(ChangeHubTabCommand);
};
TUTORIAL_COMMAND(ChangeHubTabCommand, "changeHubTab", FIELD(state), FIELD(createIfNeeded));

class DestroyScreenCommand : public TutorialCommand {
public:
    bool all = false;

    void execute(StateData&) override {
        const std::string name = text("target");
        BaseScreen* screen = ScreenManager::instance()->getScreenByTypeName(name);
        // With `all`, the name is looked up again after each destruction. If the same screen comes
        // back, it is still listed although destroyed, and the loop ends there instead of running
        // forever.
        while (screen) {
            screen->destroyScreen();
            BaseScreen* next = all ? ScreenManager::instance()->getScreenByTypeName(name) : nullptr;
            screen = next == screen ? nullptr : next;
        }
    }
    REFLECTED_VIRTUAL(DestroyScreenCommand);
};
TUTORIAL_COMMAND(DestroyScreenCommand, "destroyScreen", FIELD(all));

TUTORIAL_STEP(DestroyAllScreensCommand, "destroyAllScreens") { ScreenManager::instance()->destroyAllScreens(); }

class ScreenEventCommand : public TutorialCommand {
public:
    ObjectRef data;

    void execute(StateData&) override {
        BaseScreen* screen = has("root") ? ScreenManager::instance()->getScreenByTypeName(text("root")) : nullptr;
        // The screen takes a reference, so a step without data passes an empty object, which lives
        // until the call returns.
        if (screen) screen->onTutorialEvent(data ? *data : *ASObject::make());
    }
    REFLECTED_VIRTUAL(ScreenEventCommand);
};
TUTORIAL_COMMAND(ScreenEventCommand, "doScreenEvent", FIELD(data));

// ---- the world

class GameObjectEnableCommand : public TutorialCommand {
public:
    std::string root, child;
    bool enable = true;

    void execute(StateData&) override {
        // The root must be found even when `child` alone would be enough to find the part.
        engine::SceneObject* object = root.empty() ? nullptr : engine::Scene::find(root);
        if (!object) return;
        if (!child.empty()) {
            // Looks below the root first and then in the whole scene, so a part elsewhere can be
            // meant too. If neither search finds it, the root itself is switched.
            engine::SceneObject* part = object->find(child);
            if (!part) part = engine::Scene::find(child);
            if (part) object = part;
        }
        object->setActive(enable);
    }
    REFLECTED_VIRTUAL(GameObjectEnableCommand);
};
TUTORIAL_COMMAND(GameObjectEnableCommand, "setGameObjectEnable", FIELD(root), FIELD(child), FIELD(enable));

} // namespace ZOL
