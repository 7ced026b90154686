#include "app/ScriptPlaces.h"

#include "core/NumberText.h"
#include "core/Strings.h"
#include "platform/engine/Scene.h"
#include "platform/engine/SceneObject.h"
#include "platform/engine/drawing/Camera.h"
#include "platform/gestures/Input.h"
#include "platform/movie/StageHost.h"
#include "platform/movie/TextField.h"
#include "platform/panels/Panels.h"
#include "render/camera/GameCamera.h"
#include "tutorials/TutorialScreen.h"
#include "ui/ScreenManager.h"
#include "ui/UIUtil.h"

#include <algorithm>
#include <cstdio>
#include <memory>
#include <vector>

namespace ZOL::ScriptPlaces {

namespace {

using movie::DisplayContainer;
using movie::DisplayObject;
using movie::Point;

movie::Stage* stage() {
    const ScreenManager* screens = ScreenManager::instance();
    return screens && screens->mainClip() ? screens->mainClip()->stage().get() : nullptr;
}

std::vector<DisplayObject*> visibleChildren(const DisplayContainer& container) { // the topmost first
    std::vector<DisplayObject*> children;
    for (int i = container.childCount() - 1; i >= 0; i--)
        if (container.childAt(i)->visible()) children.push_back(container.childAt(i).get());
    return children;
}

Point middleOf(const DisplayObject& object) {
    const movie::Rect box = object.bounds();
    return object.localToGlobal({box.x + box.width / 2, box.y + box.height / 2});
}

// Lists keep their rows in any order.
DisplayObject* childInReadingOrder(const DisplayContainer& container, std::size_t index) {
    std::vector<DisplayObject*> children = visibleChildren(container);
    std::ranges::sort(children, {}, [](const DisplayObject* child) {
        const Point at = middleOf(*child);
        return std::pair(at.y, at.x);
    });
    return index < children.size() ? children[index] : nullptr;
}

DisplayObject* findBelow(const DisplayObject& top, std::string_view path) {
    const auto* container = dynamic_cast<const DisplayContainer*>(&top);
    if (!container || !top.visible()) return nullptr;
    const std::size_t slash = path.find('/');
    const std::string_view step = path.substr(0, slash);
    const std::string_view rest = slash == path.npos ? "" : path.substr(slash + 1);
    const auto follow = [rest](DisplayObject* child) {
        return rest.empty() || !child ? child : findBelow(*child, rest);
    };
    if (step.starts_with('[')) {
        const auto index = NumberText::tryParse<std::int32_t>(step.substr(1, step.find(']') - 1));
        return index && *index >= 0 ? follow(childInReadingOrder(*container, std::size_t(*index))) : nullptr;
    }
    const std::vector<DisplayObject*> children = visibleChildren(*container);
    for (DisplayObject* child : children)
        if (child->name.text() == step)
            if (DisplayObject* found = follow(child)) return found;
    for (const DisplayObject* child : children)
        if (DisplayObject* found = findBelow(*child, path)) return found;
    return nullptr;
}

bool hasText(const DisplayObject& below, std::string_view words) {
    if (!below.visible()) return false;
    const auto* field = dynamic_cast<const movie::TextField*>(&below);
    if (field && field->text().find(words) != std::string::npos) return true;
    const auto* container = dynamic_cast<const DisplayContainer*>(&below);
    return container && std::ranges::any_of(visibleChildren(*container),
                                            [words](const DisplayObject* child) { return hasText(*child, words); });
}

void printButtons(const DisplayObject& top) {
    if (!top.visible() || !top.mouseEnabled) return;
    if (const auto* sprite = dynamic_cast<const movie::Sprite*>(&top); sprite && sprite->buttonMode) {
        const bool isCollider = top.name.text() == "collider" && top.parent();
        std::printf(" %s", (isCollider ? top.parent()->name : top.name).text().c_str());
    }
    const auto* container = dynamic_cast<const DisplayContainer*>(&top);
    for (int i = 0; container && i < container->childCount(); i++) printButtons(*container->childAt(i));
}

void collectButtons(const DisplayObject& top, std::vector<Button>& buttons) {
    if (!top.visible() || !top.mouseEnabled) return;
    if (const auto* sprite = dynamic_cast<const movie::Sprite*>(&top); sprite && sprite->buttonMode) {
        const Point at = middleOf(top);
        const auto under = stage()->objectUnder(at);
        if (under && under->isInside(top)) buttons.push_back({UIUtil::getHierarchyName(&top), at});
    }
    const auto* container = dynamic_cast<const DisplayContainer*>(&top);
    for (int i = 0; container && i < container->childCount(); i++) collectButtons(*container->childAt(i), buttons);
}

// What has a name or shows a text, with its middle. Unnamed clips are passed through.
void printBelow(const DisplayObject& object, int depth) {
    if (!object.visible()) return;
    const auto* field = dynamic_cast<const movie::TextField*>(&object);
    const bool isShown = !object.name.empty() || (field && !field->text().empty());
    if (isShown) {
        const Point at = middleOf(object);
        const engine::Vector2 size = gestures::Input::screenSize();
        std::printf("%*s%s %.0f%%,%.0f%%%s\n", depth * 2, "", object.name.text().c_str(), at.x / size.x * 100,
                    at.y / size.y * 100, field ? (" \"" + field->text() + '"').c_str() : "");
    }
    const auto* container = field ? nullptr : dynamic_cast<const DisplayContainer*>(&object);
    for (int i = 0; container && i < container->childCount(); i++) printBelow(*container->childAt(i), depth + isShown);
}

// "50%,80%"
std::optional<Point> share(std::string_view place) {
    const std::vector<std::string_view> parts = Strings::split(place, ',');
    if (parts.size() != 2 || !parts[0].ends_with('%') || !parts[1].ends_with('%')) return std::nullopt;
    const auto x = NumberText::tryParse<float>(parts[0].substr(0, parts[0].size() - 1));
    const auto y = NumberText::tryParse<float>(parts[1].substr(0, parts[1].size() - 1));
    const engine::Vector2 size = gestures::Input::screenSize();
    return x && y ? std::optional(Point{*x / 100 * size.x, *y / 100 * size.y}) : std::nullopt;
}

// All objects of that name in the 3D world, as they are seen.
void collect(const engine::SceneObject& object, std::string_view name, const engine::Camera& camera,
             std::vector<Point>& places) {
    const engine::Vector3 at = camera.worldToScreen(object.position());
    if (object.name == name && at.z > 0) places.push_back({at.x, gestures::Input::screenSize().y - at.y});
    for (const engine::SceneObject* child : object.children())
        if (child->isActive()) collect(*child, name, camera, places);
}

// The one nearest to the middle of the picture.
std::optional<Point> inTheWorld(std::string_view name) {
    const engine::Camera* camera = engine::Camera::main();
    if (!camera) return std::nullopt;
    std::vector<Point> places;
    for (const engine::SceneObject* root : engine::Scene::roots())
        if (root->isActive()) collect(*root, name, *camera, places);
    const engine::Vector2 size = gestures::Input::screenSize();
    const auto fromMiddle = [size](Point at) { return std::hypot(at.x - size.x / 2, at.y - size.y / 2); };
    const auto nearest = std::ranges::min_element(places, {}, fromMiddle);
    return nearest == places.end() ? std::nullopt : std::optional(*nearest);
}

// What would get the touch instead of the object of that name.
std::shared_ptr<DisplayObject> coverOf(std::string_view place, Point point) {
    const DisplayObject* object = findVisible(place);
    if (!object) return nullptr;
    const auto under = stage()->objectUnder(point);
    if (!under || under->isInside(*object)) return nullptr;
    const DisplayContainer* const around = under->parent();
    const bool isScreen = around && around->parent() == stage(); // a window that closes takes all touches itself
    return around && !isScreen && object->isInside(*around) ? nullptr : under;
}

} // namespace

DisplayObject* findVisible(std::string_view path) {
    const DisplayObject* top = stage();
    return top ? findBelow(*top, path) : nullptr;
}

bool showsText(std::string_view words) {
    const DisplayObject* top = stage();
    return panels::shows(words) || (top && hasText(*top, words));
}

bool printTree(std::string_view path) {
    const DisplayObject* top = findVisible(path);
    if (top) printBelow(*top, 0);
    return top != nullptr;
}

static std::optional<Point> findInGame(std::string_view place) {
    if (place == "arrow") return TutorialScreen::instance() ? TutorialScreen::instance()->pointsAt() : std::nullopt;
    if (const DisplayObject* object = findVisible(place)) return middleOf(*object);
    return inTheWorld(place);
}

std::optional<Point> find(std::string_view place) {
    if (const auto point = share(place)) return point;
    if (const auto widget = panels::find(std::string(place))) return Point{widget->x, widget->y};
    const auto point = findInGame(place);
    if (!point) return std::nullopt;
    const ImVec2 seen = panels::onScreen({point->x, point->y});
    return Point{seen.x, seen.y};
}

std::optional<Point> findToTouch(std::string_view place) {
    if (share(place) || panels::find(std::string(place))) return find(place);
    // Signs over the city go to their places when they are drawn. Later, one would come or go under the finger.
    if (GameCamera* camera = GameCamera::instance()) camera->onPreRender(*camera->vexoCam);
    const std::optional<Point> point = findInGame(place);
    return point && !coverOf(place, *point) ? find(place) : std::nullopt;
}

std::vector<Button> buttons() {
    std::vector<Button> found;
    if (const DisplayObject* top = stage()) collectButtons(*top, found);
    return found;
}

void explain(std::string_view place) {
    if (const std::optional<Point> point = findInGame(place)) {
        if (const auto cover = coverOf(place, *point))
            std::printf("%s is covered by %s\n", std::string(place).c_str(),
                        UIUtil::getHierarchyName(cover.get()).c_str());
        return;
    }
    std::printf("there is no %s. What can be pressed:", std::string(place).c_str());
    if (const DisplayObject* top = stage()) printButtons(*top);
    std::printf("\n");
}

} // namespace ZOL::ScriptPlaces
