/*
 * Makes the icons over the city, keeps them on their units and uses them again. An icon is in use
 * in the active list or waits in the free one: a claim marks it valid, sweep moves those without
 * the mark to the free list, and _createIcon looks there before it builds another. place belongs
 * after the claims and the sweep, so that a badge which has just appeared gets its position before
 * it is drawn. It first puts each icon where the camera sees its target; spread then starts from
 * these positions, moves crossing badges apart and sets how opaque they are.
 */
#include "city/screen/WorldIcons.h"

#include "city/state/CityDefs.h"
#include "client/Util.h"
#include "core/Log.h"
#include "core/Scratch.h"
#include "defs/TutorialInterests.h"
#include "platform/engine/Clock.h"
#include "platform/movie/StageHost.h"
#include "render/camera/GameCamera.h"
#include "ui/ScreenManager.h"
#include "ui/UIUtil.h"
#include "ui/UiEvents.h"

#include <algorithm>
#include <cmath>

namespace ZOL {

using movie::MovieClip;
using QuenCore::Scratch;

namespace {

// Of the one side or the other, whichever is less.
float coveredPart(const movie::Rect& badge, const movie::Rect& cover) {
    // Both lengths are negative or 0 when the two don't meet, which the maximum below turns into
    // 0. A badge of 40 by 40 at the origin and a cover of 100 by 100 at x 30, y 0 share 10 by 40,
    // so the parts are 0.25 and 1 and the result is 0.25.
    const float wide = std::min(badge.x + badge.width, cover.x + cover.width) - std::max(badge.x, cover.x),
                high = std::min(badge.y + badge.height, cover.y + cover.height) - std::max(badge.y, cover.y);
    return badge.width <= 0 || badge.height <= 0 ? 0
                                                 : std::max(0.0f, std::min(wide / badge.width, high / badge.height));
}

} // namespace

// ---- one icon

void CityIcon::setVisible(bool visible) {
    // Only a real change goes on, so that tutorials hear of each appearance once and not every
    // frame.
    if (!movieClip || movieClip->visible() == visible) return;
    ZOLIcon::setVisible(visible);
    UiEvents::onInterest(visible ? TutorialInterests::kCityIconShow : TutorialInterests::kCityIconHide, nullptr);
}

// Sweep calls this when the icon goes to the free list. Without clearing aside, the next unit's
// badge would start with the push that the former one had got.
void WorldSpaceIcon::resetTarget() {
    CityIcon::resetTarget();
    targetUnit = nullptr;
    targetPos = {};
    aside = {};
}

std::string WorldSpaceIcon::ToString() const {
    return def && targetUnit ? def->id + " at " + targetUnit->ToString() : CityIcon::ToString();
}

// ---- layers

WorldIcons::WorldIcons(MovieClip& screen) {
    int top = 0;
    // The highest order in the data decides how many layers there are. With a highest order of 2,
    // layers 0 and 1 become the screen's lowest children and layer 2 goes to the hub.
    for (const auto& [id, def] : cityDefs().cityIconDefs) top = std::max(top, def.order);
    for (int order = 0; order <= top; order++) {
        const auto layer = _worldSpaceRoots.emplace_back(std::make_shared<MovieClip>());
        layer->name = "worldSpaceRoot_" + std::to_string(order);
        if (order == top)
            ScreenManager::instance()->hubScreen->addChild(layer);
        else
            screen.addChildAt(layer, order);
    }
}

WorldIcons::~WorldIcons() {
    // The layers hang on the screen and on the hub, neither of which belongs to this object, so
    // they have to be taken off here.
    for (const MovieClipPtr& layer : _worldSpaceRoots) layer->detach();
}

// ---- making and finding

bool WorldIcons::build(const std::shared_ptr<CityIcon>& icon, const std::string& type) {
    const CityIconDef* def = cityDefs().getWorldSpaceDef(type);
    if (!def) {
        Log::Error("Missing icon type " + type);
        return false;
    }
    icon->def = def;
    const auto clip = icon->movieClip = std::make_shared<MovieClip>(def->swfPath + ":" + def->swfSymbol);
    clip->name = def->swfSymbol;
    clip->mouseEnabled = false;
    // Hidden first, so that showing it at the end is a change and the tutorials are told.
    clip->setVisible(false);
    // When the definition names a child, that one is shown and the other clips beside it are
    // hidden; without a name all stay as they are.
    for (int i = 0; !def->swfChild.empty() && i < clip->childCount(); i++)
        if (const auto child = std::dynamic_pointer_cast<MovieClip>(clip->childAt(i)))
            child->setVisible(child->name.text() == def->swfChild);
    // An order below 0 lands on the lowest layer.
    _worldSpaceRoots[std::size_t(std::clamp(def->order, 0, int(_worldSpaceRoots.size()) - 1))]->addChild(clip);
    if (const auto played = UIUtil::findUIElem<MovieClip>(clip, def->swfPlayChild); played && !def->swfPlayName.empty())
        played->gotoAndPlay(def->swfPlayName);
    _activeIcons.push_back(icon);
    icon->setVisible(true); // tells tutorials, which look for it in the list
    return true;
}

// This erases from the free list, so a caller that is looping over that list must leave the loop
// at once, as _createIcon does.
void WorldIcons::reuse(const std::shared_ptr<CityIcon>& icon) {
    const auto held = icon; // it may be the list's own
    std::erase(_freeIcons, held);
    _activeIcons.push_back(held);
    held->setVisible(true);
}

std::shared_ptr<WorldSpaceIcon> WorldIcons::_findWorldIcon(const CityUnit* unit, std::string_view type) const {
    for (const auto& icon : _activeIcons) {
        auto world = std::dynamic_pointer_cast<WorldSpaceIcon>(icon);
        if (world && world->targetUnit == unit && world->def->id == type) return world;
    }
    return nullptr;
}

std::shared_ptr<WorldSpaceIcon> WorldIcons::_createWorldIcon(CityUnit* unit, const std::string& type) {
    auto icon = _findWorldIcon(unit, type);
    if (!icon) icon = _createIcon<WorldSpaceIcon>(type);
    if (!icon) return nullptr;
    icon->targetUnit = unit;
    // A duration of 0 means no time limit: such an icon lasts until a sweep finds it unclaimed.
    icon->timeLeft = icon->def->duration;
    icon->valid = true;
    return icon;
}

WorldIcons::Claim WorldIcons::claim(CityUnit& unit, const std::string& type, const std::function<void()>& onClick) {
    Claim claimed{_findWorldIcon(&unit, type)};
    // An icon that is already over the unit only gets its mark again. Its time isn't renewed, and
    // the onClick of the first claim stays, so whatever that function captures must remain usable
    // as long as the icon is claimed.
    if (claimed.icon) {
        claimed.icon->valid = true;
        return claimed;
    }
    claimed.icon = _createWorldIcon(&unit, type);
    if (!claimed.icon) return claimed;
    claimed.isNew = true;
    MovieClip& clip = *claimed.icon->movieClip;
    clip.removeAll("click"); // of the unit that had it before
    clip.mouseEnabled = onClick != nullptr;
    clip.blocksCamera = false; // a finger may push the city from here
    if (onClick) clip.add("click", movie::Listener(life(), [onClick] { onClick(); }));
    return claimed;
}

// ---- every frame

void WorldIcons::countDown(float dt) {
    for (const auto& icon : _activeIcons) {
        // 0 stands for no limit, so these must not be ended here.
        if (icon->timeLeft == 0) continue;
        // Stopping at exactly 0 is what makes the next test work.
        icon->timeLeft = std::max(icon->timeLeft - dt, 0.0f);
        if (icon->timeLeft == 0) icon->valid = false;
    }
}

void WorldIcons::sweep() {
    // Kept icons are marked anew each time, so the loop below can't put them aside.
    for (const auto& icon : _kept) icon->valid = true;
    for (std::size_t i = 0; i < _activeIcons.size();) {
        const auto icon = _activeIcons[i];
        if (icon->valid) {
            // The mark of a badge without a time limit is good for one sweep: it survives this one
            // and goes at the next unless somebody claims it in between. Icons with time left keep
            // their mark until countDown takes it, and icons that aren't in world space keep it
            // too.
            if (icon->timeLeft == 0 && dynamic_cast<WorldSpaceIcon*>(icon.get())) icon->valid = false;
            i++;
            continue;
        }
        // The next icon moves into this index, so it isn't advanced here. The copy above keeps the
        // icon alive between the two lists.
        _activeIcons.erase(_activeIcons.begin() + std::ptrdiff_t(i));
        icon->setVisible(false);
        icon->resetTarget();
        _freeIcons.push_back(icon);
    }
}

// What is pressed waits for the finger: its unit may walk, and the view still be on its way.
void WorldIcons::place() {
    for (const auto& icon : _activeIcons)
        if (auto* world = dynamic_cast<WorldSpaceIcon*>(icon.get()); world && !world->movieClip->isPressed())
            place(*world);
    // Only after all have been placed, since it compares their positions and sizes with each
    // other.
    spread();
}

// Badges that would cover each other push each other aside, on the shorter way. They glide, since people walk. At the
// screen's sides a badge moves in until all of it is seen; when its place has left the screen it fades.
void WorldIcons::spread() const {
    constexpr int kMostRounds = 12; // a crowd needs some frames, too
    const float glide = engine::Clock::shareNow(0.3f), back = engine::Clock::shareNow(0.03f); // of the way
    struct Badge {
        WorldSpaceIcon* icon;
        movie::Point place, at, size;
    };
    const MovieClip& layer = *_worldSpaceRoots.front();
    if (!layer.stage()) return;
    const float left = layer.globalToLocal({0, 0}).x,
                right = layer.globalToLocal(UIUtil::getGlobalScreenSize(layer.stage())).x;
    std::vector<Badge> badges;
    for (const auto& icon : _activeIcons) {
        auto* world = dynamic_cast<WorldSpaceIcon*>(icon.get());
        if (!world || !world->def->scaleWithWorld || !world->targetUnit || !world->movieClip->visible() ||
            world->movieClip->isPressed())
            continue;
        // This is the place without any push, because place has just set it anew; the push lives
        // in aside alone and so doesn't add up from frame to frame.
        const movie::Point place{world->movieClip->x(), world->movieClip->y()};
        // The push shrinks a little each frame, so a badge drifts home once nothing crosses it.
        const movie::Point aside{world->aside.x * (1 - back), world->aside.y * (1 - back)};
        const float scale = world->movieClip->scaleX();
        const movie::Point size{world->originalScale.x * scale, world->originalScale.y * scale};
        const float half = size.x / 2, x = place.x + aside.x;
        // With the sides at 0 and 1000, a badge 80 wide whose place is at 10 moves in to 40. One
        // whose place is at -5 isn't held, so it can slide out and fade.
        const bool isInSight = place.x > left && place.x < right;
        badges.push_back(
            {world, place, {isInSight ? std::clamp(x, left + half, right - half) : x, place.y + aside.y}, size});
    }
    bool isCrossing = true;
    // The flag is cleared before each round and set by any crossing pair. A round without one ends
    // the loop early.
    for (int round = 0; round < kMostRounds && std::exchange(isCrossing, false); round++) {
        for (std::size_t i = 0; i < badges.size(); i++) {
            for (std::size_t k = i + 1; k < badges.size(); k++) {
                Badge &a = badges[i], &b = badges[k];
                const float x = b.at.x - a.at.x, y = b.at.y - a.at.y, wide = (a.size.x + b.size.x) / 2 - std::abs(x),
                            high = (a.size.y + b.size.y) / 2 - std::abs(y);
                if (wide <= 0 || high <= 0) continue;
                isCrossing = true;
                // The side with the smaller overlap is the shorter way, and each badge takes half
                // of it. Two badges of 40 by 40 that stand 30 apart in x and level in y overlap by
                // 10 and 40, so each moves 5 sideways. Copysign gives a direction even for a
                // distance of 0, so badges on the very same spot part as well.
                const movie::Point push = wide < high ? movie::Point{std::copysign(wide / 2, x), 0}
                                                      : movie::Point{0, std::copysign(high / 2, y)};
                a.at = {a.at.x - push.x, a.at.y - push.y};
                b.at = {b.at.x + push.x, b.at.y + push.y};
            }
        }
    }
    Scratch<movie::Rect> cards; // and buttons of what the player has chosen: badges fade behind them
    for (const auto& icon : _kept) {
        const MovieClip& card = *icon->movieClip;
        // Measured child by child, so that hidden children and the gaps between the visible ones
        // cover nothing.
        for (int i = 0; card.visible() && i < card.childCount(); i++)
            if (card.childAt(i)->visible()) cards->push_back(card.childAt(i)->bounds(*_worldSpaceRoots.front()));
    }
    if (_banner && _banner->visible()) cards->push_back(_banner->bounds(*_worldSpaceRoots.front()));
    for (const Badge& badge : badges) {
        movie::Point& aside = badge.icon->aside;
        // Only a share of the remaining way is done in a frame: with a glide of 0.25 and a push of
        // 20 still to come, the badge moves by 5.
        aside.x += (badge.at.x - badge.place.x - aside.x) * glide;
        aside.y += (badge.at.y - badge.place.y - aside.y) * glide;
        badge.icon->movieClip->setPosition(badge.place.x + aside.x, badge.place.y + aside.y);
        // The position is the middle of the lower edge, hence half the width to the left and the
        // whole height up.
        const movie::Rect own{badge.place.x + aside.x - badge.size.x / 2, badge.place.y + aside.y - badge.size.y,
                              badge.size.x, badge.size.y};
        // The strongest of the reasons to fade wins; they don't multiply.
        float opacity = opacityAt(*badge.icon, badge.size.y);
        const float outside = std::max(left - own.x, own.x + own.width - right);
        // A badge 80 wide with 20 outside is half opaque; with 40 outside it is gone.
        if (outside > 0) opacity = std::min(opacity, 1 - 2 * outside / own.width);
        for (const movie::Rect& card : *cards) opacity = std::min(opacity, 1 - 2 * coveredPart(own, card));
        badge.icon->movieClip->alpha = std::max(opacity, 0.0f);
    }
}

float WorldIcons::opacityAt(const WorldSpaceIcon& badge, float height) const {
    const MovieClip& clip = *badge.movieClip;
    if (!_hudAbove || !clip.parent() || height <= 0) return 1;
    const movie::Rect hud = _hudAbove->bounds(*clip.parent());
    const float top = clip.y() - height;                                    // a badge stands on its place
    // With a height of 40 and the lower edge of the hud at 100, a badge whose top is at 110 gets
    // 0.5, and from 120 on it is fully opaque.
    return std::clamp(2 * (top - hud.y - hud.height) / height, 0.0f, 1.0f); // gone before it touches
}

void WorldIcons::place(WorldSpaceIcon& icon) const {
    const CityIconDef& def = *icon.def;
    MovieClip& clip = *icon.movieClip;
    GameCamera& camera = *GameCamera::instance();
    const float worldScale = camera.getPanTargetScale();
    // What is stored is the width and height at scale 1, measured once; spread multiplies it by
    // the current scale. An x of 0 means that it hasn't been measured yet.
    if (icon.originalScale.x == 0) icon.originalScale = {clip.width() / clip.scaleX(), clip.height() / clip.scaleY()};
    // This has to come before the test for visibility, or an icon hidden with its unit would never
    // come back.
    if (icon.targetUnit && def.matchTargetVisibility) icon.setVisible(icon.targetUnit->enabled);
    if (!clip.visible() || !clip.parent()) return;

    // A unit's position is used as it is, while a fixed target and the offset below are multiplied
    // by the scale of the camera's pan target.
    const Vector3 base = icon.targetUnit ? icon.targetUnit->worldPosition : icon.targetPos * worldScale;
    const Vector3 point = camera.worldToScreenPoint(base + VexoUtil::ToVector3(def.worldOffset) * worldScale);
    const movie::Point at =
        clip.parent()->globalToLocal(ScreenManager::instance()->mainClip()->toStage({point.x, point.y}));
    clip.setPosition(at.x + def.screenOffset.x, at.y + def.screenOffset.y);
    // The clamp reads the position that was set just above and may replace it.
    const bool isOutside = def.keepOnScreen && clampItemToScreen(icon);

    float scale = isOutside ? def.scaleOffscreen : 1;
    if (def.scaleWithWorld) {
        const float nearest = camera.getMinPanZoom(), span = camera.getMaxPanZoom() - nearest;
        // Nearest is 0 and gives maxScale, farthest is 1 and gives minScale. With zooms from 10 to
        // 30 and 20 now, it is 0.5, the middle of both scales. A camera without a zoom range
        // counts as near.
        const float far = span != 0 ? (camera.getPanZoom() - nearest) / span : 0;
        scale *= engine::lerp(def.maxScale, def.minScale, far);
    }
    clip.setScale(scale, scale);
}

// As a whole, if there is room.
bool WorldIcons::clampItemToScreen(WorldSpaceIcon& icon) const {
    MovieClip& clip = *icon.movieClip;
    const movie::Stage* stage = clip.stage();
    if (!stage) return false;
    const movie::Point low = clip.parent()->globalToLocal({0, 0}),
                       high = clip.parent()->globalToLocal(UIUtil::getGlobalScreenSize(stage));
    const movie::Rect own = clip.bounds();
    const float scale = icon.def->scaleOffscreen;
    // When the icon is larger than the room, least is above most and least wins, so the left and
    // upper edges stay in view. A std::clamp isn't defined for such bounds.
    const auto within = [](float at, float least, float most) { return std::max(least, std::min(at, most)); };
    // The bounds are taken at scaleOffscreen, which place applies once this returns true. If the
    // clip reaches from -20 to 20 and the scale is 0.5, a left side at 0 with a margin of 10
    // allows no x below 20.
    const float x = within(clip.x(), low.x + float(cityDefs().iconScreenLeftMargin) - own.x * scale,
                           high.x - float(cityDefs().iconScreenRightMargin) - (own.x + own.width) * scale),
                y = within(clip.y(), low.y + float(cityDefs().iconScreenTopMargin) - own.y * scale,
                           high.y - float(cityDefs().iconScreenBottomMargin) - (own.y + own.height) * scale);
    const bool isOutside = x != clip.x() || y != clip.y();
    const char* label = isOutside ? "clipped" : "default";
    // Played only when the state changes, since this runs every frame, and only if the clip has
    // such a label.
    if (clip.currentLabel().text() != label && clip.hasLabel(label)) clip.gotoAndPlay(label);
    if (!icon.def->clickOffscreen) clip.mouseEnabled = !isOutside;
    clip.setPosition(x, y);
    return isOutside;
}

} // namespace ZOL
