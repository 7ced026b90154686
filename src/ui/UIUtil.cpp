/*
 * Opens screens and works on the clips inside them: finds parts by name, sets their texts and
 * visibility, fills numbered places, drives bars and repeats held arrows. A screen opened by class
 * name goes through ScreenType to detail::build, which loads its file and initialises it. The
 * setters for texts and visibility look their part up first and do nothing when the lookup gives
 * none, so callers may name optional parts. What has to last between frames, such as the held
 * arrows, lies in a map that the caller owns.
 */
#include "ui/UIUtil.h"

#include "core/Log.h"
#include "core/NumberText.h"
#include "core/Round.h"
#include "core/Utf.h"
#include "defs/InventoryDefs.h"
#include "platform/movie/MovieLibrary.h"
#include "platform/movie/Stage.h"
#include "platform/movie/TextField.h"
#include "ui/Formats.h"
#include "ui/LocaleManager.h"
#include "ui/ScreenManager.h"
#include "ui/ScreenType.h"

namespace ZOL::UIUtil {

using movie::DisplayContainer;
using movie::DisplayObject;
using movie::MovieClip;
using movie::TextField;

// ---- screens

void detail::build(const ScreenPtr& screen, std::string_view path, bool takesFocus, ScreenParamsPtr params,
                   float startTime) {
    // The file has to be loaded before a clip can be made from the symbol that `path` names in it.
    movie::MovieLibrary::shared().load(movie::SymbolPath(path).file);
    screen->init(std::make_shared<MovieClip>(path), std::move(params));
    screen->setNavScreen(true);
    screen->setCreationTime(startTime);
    // Asked only after init, which may have destroyed the screen or given it a navigation child;
    // in both cases the focus is left alone.
    if (takesFocus && !screen->destroyed() && !screen->getFirstNavChild())
        ScreenManager::instance()->setNavScreen(screen.get());
}

ScreenPtr reflectScreenSlow(std::string_view screenClassStr, std::string_view swfResourcePath, bool navScreen,
                            const ASObject* screenParamsObj) {
    // Taken first, so that the creation time also covers the lookup and the reading of the
    // parameters.
    const float startTime = engine::Clock::realTime();
    const ScreenType* type = ScreenType::find(screenClassStr);
    // An unknown class name gives null without a log entry, so the caller has to check the result.
    if (!type) return nullptr;
    if (type->isForCode) {
        Log::Error("data can't open " + std::string(screenClassStr) + ": only code knows what it is about");
        return nullptr;
    }
    // Parameters that the type has no reader for are logged and dropped; the screen still opens
    // without them.
    ScreenParamsPtr params;
    if (screenParamsObj && type->readParams)
        params = type->readParams(*screenParamsObj);
    else if (screenParamsObj)
        Log::Error("data can't set the parameters of " + std::string(screenClassStr));
    const ScreenPtr screen = type->make();
    detail::build(screen, swfResourcePath, navScreen, std::move(params), startTime);
    return screen;
}

// ---- parts of a movie

std::shared_ptr<DisplayObject> firstOfName(const DisplayContainer& container, std::string_view name) {
    for (int i = 0; i < container.childCount(); i++) // "m1" is that one, not "m10" before it
        if (const auto child = container.childAt(i); !name.empty() && child->name.text() == name) return child;
    // With no exact match, the first child whose name contains the text is taken: "btn" finds
    // "ok_btn". An empty search text matches the first child that has a name at all.
    for (int i = 0; i < container.childCount(); i++) {
        const auto child = container.childAt(i);
        if (!child->name.empty() && child->name.text().find(name) != std::string::npos) return child;
    }
    // Deeper levels come last, so even a partial match among the direct children wins over an
    // exact one further down.
    for (int i = 0; i < container.childCount(); i++) {
        const auto child = std::dynamic_pointer_cast<DisplayContainer>(container.childAt(i));
        if (auto found = child ? firstOfName(*child, name) : nullptr) return found;
    }
    return nullptr;
}

std::shared_ptr<DisplayObject> findDisplayObject(std::span<const std::string_view> targets,
                                                 const std::shared_ptr<DisplayObject>& curParent) {
    std::shared_ptr<DisplayObject> found = curParent;
    // Each name is sought inside the result of the one before. With no names, curParent itself
    // comes back; a name that isn't found leaves null, which ends the search.
    for (const std::string_view name : targets) {
        const auto container = std::dynamic_pointer_cast<DisplayContainer>(found);
        if (!container) break;
        found = firstOfName(*container, name);
    }
    return found;
}

void iterateHierarchy(DisplayObject& top, const IterateHierarchyFunction& visit) {
    // The parent is visited before its children are counted, so children that the visitor adds to
    // it are visited too.
    visit(top);
    const auto* container = dynamic_cast<DisplayContainer*>(&top);
    for (int i = 0; container && i < container->childCount(); i++) iterateHierarchy(*container->childAt(i), visit);
}

std::string getHierarchyName(const DisplayObject* d) {
    if (!d) return "unnamed";
    std::string path;
    // Goes upwards and puts each name in front, so the path reads from the root down and ends in a
    // slash, as in "root/panel/ok/".
    for (; d; d = d->parent()) path = d->name.text() + '/' + path;
    return path;
}

std::string dumpHierarchy(const DisplayObject& parent, int depth, bool detailed) {
    const std::string indent(std::size_t(depth) * 2, ' ');
    std::string lines = indent + '[' + std::to_string(depth) + "] " + parent.ToString();
    if (detailed) {
        const std::pair<const char*, float> places[] = {{"x=", parent.x()},
                                                        {", y=", parent.y()},
                                                        {", width=", parent.width()},
                                                        {", height=", parent.height()},
                                                        {", scaleX=", parent.scaleX()},
                                                        {", scaleY=", parent.scaleY()}};
        lines += indent;
        for (const auto& [name, value] : places) lines += name + NumberText::general(value);
    }
    lines += '\n';
    const auto* container = dynamic_cast<const DisplayContainer*>(&parent);
    // Text fields count as leaves, and children that aren't containers get no line. Each level is
    // indented by two more blanks.
    for (int i = 0; container && !dynamic_cast<const TextField*>(&parent) && i < container->childCount(); i++)
        if (const auto* child = dynamic_cast<DisplayContainer*>(container->childAt(i).get()))
            lines += dumpHierarchy(*child, depth + 1, detailed);
    return lines;
}

void setUIText(const MovieClipPtr& root, std::string_view labelPath, std::string_view text) {
    if (const auto label = findUIElem<TextField>(root, labelPath)) label->setText(text);
}

void setUITextMultiline(const MovieClipPtr& root, std::string_view labelPath, bool multiline) {
    if (const auto label = findUIElem<TextField>(root, labelPath)) label->setMultiline(multiline);
}

void setUITextAlign(const MovieClipPtr& root, std::string_view labelPath, std::optional<movie::Align> align,
                    std::optional<movie::VerticalAlign> vAlign) {
    // The two alignments are independent: one that isn't given stays as it is.
    const auto label = findUIElem<TextField>(root, labelPath);
    if (label && align) label->format().setAlign(*align);
    if (label && vAlign) label->format().setVerticalAlign(*vAlign);
}

void setUITextColor(const MovieClipPtr& root, std::string_view labelPath, const movie::Color& color) {
    if (const auto label = findUIElem<TextField>(root, labelPath)) label->format().setColor(color);
}

void setUIVisible(const MovieClipPtr& root, std::string_view objectPath, bool visible) {
    if (const auto object = findUIElem(root, objectPath)) object->setVisible(visible);
}

void setUIChildrenVisible(const MovieClipPtr& root, std::string_view objectPath, bool visible) {
    const auto container = findUIElem<DisplayContainer>(root, objectPath);
    for (int i = 0; container && i < container->childCount(); i++) container->childAt(i)->setVisible(visible);
}

bool asksToContinue(const MovieClipPtr& announcement) {
    const auto button = findUIElem<MovieClip>(announcement, "tapcontinue_btn");
    // An announcement without the button counts as ready at once; with it, only when the button's
    // clip has come to its last frame.
    return !button || button->isAtLastFrame();
}

void fillPlaces(const MovieClipPtr& root, std::string_view path, std::size_t count,
                FunctionRef<void(const MovieClipPtr& place, std::size_t index)> fill) {
    const auto placeAt = [&](std::size_t i) {
        return findUIElem<MovieClip>(root, std::string(path) + std::to_string(i));
    };
    // Places are numbered from 0, and the first number not found ends the loop, so a gap would
    // hide the rest from it. With four places and a count of 2, places 0 and 1 are shown and
    // filled, 2 and 3 are hidden. Entries beyond the last place are left out.
    for (std::size_t i = 0; const MovieClipPtr place = placeAt(i); i++) {
        place->setVisible(i < count);
        if (i < count) fill(place, i);
    }
}

void localizeMovieClip(const MovieClipPtr& root) {
    if (!root) return;
    iterateHierarchy(*root, [](DisplayObject& object) {
        // The text that stands in a field is the key for its translation, so this has to run
        // before anything else is written there.
        if (auto* text = dynamic_cast<TextField*>(&object)) text->setText(LocaleManager::text(text->text()));
    });
}

namespace {

MovieClipPtr symbolOf(const char* file, std::string_view linkage) {
    return std::make_shared<MovieClip>(file + (':' + std::string(linkage)));
}

} // namespace

MovieClipPtr instantiateSharedSymbol(std::string_view linkage) {
    return symbolOf("UI/KestroComponents_shared.swf", linkage);
}
MovieClipPtr instantiateGlobalSymbol(std::string_view linkage) { return symbolOf("UI/ComponentsGlobal.swf", linkage); }
MovieClipPtr instantiateCitySymbol(std::string_view linkage) {
    return symbolOf("UI/ComponentsCity_shared.swf", linkage);
}

MovieClipPtr getIcon(const ItemDef& item) {
    return item.type == "manual" ? instantiateSharedSymbol(item.icon.view())
                                 : instantiateGlobalSymbol(item.icon.view());
}

void setupTileSprite(const MovieClipPtr& clip) {
    const auto content = findUIElem<MovieClip>(clip, "content"), bounds = findUIElem<MovieClip>(clip, "bounds");
    // Both parts are needed; a clip that lacks one is left untiled.
    if (content && bounds) content->setTileBounds(bounds);
}

void scaleUniform(DisplayObject& clip, float targetWidth, float targetHeight) {
    // The smaller ratio makes the clip fit both ways: 200 by 100 into 100 by 100 gives min(0.5, 1)
    // = 0.5, so it ends at 100 by 50. It is multiplied onto the present scale, which keeps the
    // clip's proportions.
    const float scale = std::min(targetWidth / clip.width(), targetHeight / clip.height());
    clip.setScale(clip.scaleX() * scale, clip.scaleY() * scale);
}

movie::Point getGlobalScreenSize(const movie::Stage* stage) {
    if (!stage) return {-1, -1};
    // The stage's offset counts once for each side: an offset of 50 and a width of 900 make 1000.
    // Without a stage both sides are -1.
    return {2 * stage->x() + stage->screenWidth(), 2 * stage->y() + stage->screenHeight()};
}

std::string getClampedString(const std::string& text, std::size_t maxLen) {
    if (Utf::length(text) <= maxLen) return text;
    // The dots count towards the limit: with maxLen 10, a longer text keeps 7 characters and gets
    // three dots, while one of exactly 10 is returned whole. maxLen must be at least 3, as the
    // subtraction is unsigned.
    return std::string(Utf::cut(text, maxLen - 3)) + "...";
}

// ---- bars

void setProgressBar(const MovieClipPtr& clip, float progress) {
    // Rounded down, so the bar never runs ahead: 0.49 of 40 frames is 19.6 and shows frame 19.
    if (clip) clip->gotoAndStop(std::floor(float(clip->totalFrames()) * progress));
}

void setDiscreteProgressBar(const MovieClipPtr& clip, int progress, int maxprogress) {
    // Multiplied before dividing, as whole numbers would otherwise lose the fraction: 3 of 5 on 20
    // frames is 60 / 5 = 12, while 3 / 5 alone would be 0.
    if (clip) clip->gotoAndStop(progress * clip->totalFrames() / maxprogress);
}

void setTimerProgressBar(const MovieClipPtr& clip, float progress, std::int64_t duration,
                         const std::string& full_label) {
    setProgressBar(clip, progress);
    // The elapsed part is cut to whole units, so the rest is rounded up: a duration of 10 at 0.25
    // has 2 behind it and 8 left.
    const std::int64_t left = duration - Round::towardZero<std::int64_t>(float(duration) * progress);
    // A negative progress stands for a timer that shows full_label instead of a time.
    setUIText(clip, "remaining_time", progress >= 0 ? formatActivityTime(left) : full_label);
}

void setCooldownBar(const MovieClipPtr& clip, float progressLeft, const char* fillName, const char* maskName) {
    if (!clip) return;
    const auto fill = clip->child<MovieClip>(fillName), mask = clip->child<MovieClip>(maskName);
    // Both parts are checked before giving up, so one call reports everything that is absent.
    if (!fill) Log::Error("could not find cooldown fill '" + std::string(fillName) + "'");
    if (!mask) Log::Error("could not find cooldown mask '" + std::string(maskName) + "'");
    if (!fill || !mask) return;
    // Written as a negation so that NaN, too, ends here and shows no cooldown.
    if (!(progressLeft > 0)) {
        clip->gotoAndStop("init");
        fill->setVisible(false);
        return;
    }
    setProgressBar(clip, progressLeft);
    fill->setVisible(true);
    mask->setVisible(false);
    // The mask only lends its rectangle and is itself hidden. It is read after the bar's frame has
    // been set, since that frame may move it.
    fill->setClipRect(movie::Rect{mask->x(), mask->y(), mask->width(), mask->height()});
}

void initRadialProgressBar(const MovieClipPtr& progressBar, float progress) {
    if (!progressBar) {
        Log::Error("Null mask container when initialising radial progress bar");
        return;
    }
    // Each half has a mask of its own. The first half that lacks a part ends the setup, and the
    // progress isn't set either.
    for (const char* side : {"r", "l"}) {
        const auto masked = progressBar->child(std::string("masked_") + side);
        const auto mask = progressBar->child(std::string("mask_") + side);
        if (!masked || !mask) {
            Log::Error("Invalid radial mask structure, must contain all l/r masks");
            return;
        }
        masked->setMask(mask);
    }
    setProgressBar(progressBar, progress);
}

// ---- the city

void showPopup(const MovieClipPtr& parentClip) {
    const auto popup = parentClip ? parentClip->child<MovieClip>("popup_upgrade_unavailable") : nullptr;
    if (!popup) return;
    popup->setVisible(true);
    popup->gotoAndPlay("open");
}

void setPopupValue(const MovieClipPtr& clip, std::string_view reason) {
    setUIText(clip, "popup_upgrade_unavailable/base/txt", reason.empty() ? "" : LocaleManager::text(reason));
}

void updateStats(const MovieClipPtr& statClip, const StatRow& stat) {
    constexpr std::array kCategories{"C", "B", "A", "D"};
    // A negative index leaves the clip untouched, whatever it showed before.
    if (!statClip || stat.index < 0) return;
    statClip->gotoAndStop(stat.isPrimary ? "highlight" : "init");
    setUIText(statClip, "primary", std::to_string(stat.value));
    // A primary stat is white whatever its own colour.
    setUITextColor(statClip, "primary", stat.isPrimary ? movie::Color{1, 1, 1, 1} : stat.color);
    setUIVisible(statClip, "secondary", stat.boost != 0);
    const auto boost = ASObject::make({{"val", stat.boost}});
    if (stat.boost != 0) setUIText(statClip, "secondary", LocaleManager::text("villager_stat_boost", boost.get()));
    // The index picks a letter by its place in kCategories: 1 shows the icon of "B" and hides the
    // other three. An index of 4 or more hides all four.
    for (std::size_t i = 0; i < kCategories.size(); i++) {
        const bool isThis = std::size_t(stat.index) == i;
        setUIVisible(statClip, std::string("IconOrderCat") + kCategories[i], isThis);
        setUIVisible(statClip, std::string("highlight_Cat") + kCategories[i], isThis && stat.isPrimary);
    }
}

// ---- arrows

bool onArrowSelectionChanged(const std::string& panelName, bool isPressed, int step, ArrowPresses& pressTimes,
                             const ChangeSetting& incrSettingsValue) {
    // Letting go forgets the press, so the next one starts again with a fresh interval.
    if (!isPressed) {
        pressTimes.erase(panelName);
        return false;
    }
    // If the panel is already held, emplace changes nothing: a repeated report neither steps again
    // nor restarts the timing. The entry is made before the callback runs, so the callback may
    // already remove it.
    if (!pressTimes.emplace(panelName, ArrowPress{.step = step}).second) return false;
    incrSettingsValue(panelName, step);
    return true;
}

void updateArrowSelection(ArrowPresses& pressTimes, const ChangeSetting& incrSettingsValue) {
    constexpr float kShortest = 0.05f; // s
    // The names are copied first because the callback may erase entries, which would break a loop
    // over the map itself.
    std::vector<std::string> panels;
    for (const auto& [panelName, press] : pressTimes) panels.push_back(panelName);
    for (const std::string& panelName : panels) {
        const auto held = pressTimes.find(panelName); // a change of another setting may have let go of it
        if (held == pressTimes.end()) continue;
        ArrowPress& press = held->second;
        press.timeLeft -= engine::Clock::frameTime();
        if (press.timeLeft >= 0) continue;
        // The repeats speed up: an interval of 0.4 goes to 0.2, 0.1 and 0.05 and stays there.
        if (press.interval > kShortest) press.interval /= 2;
        // Set anew and not added to, so a long frame brings one step and no burst of missed ones.
        press.timeLeft = press.interval;
        // Has to be the last use of `press`: the callback may erase the entry that it refers to.
        incrSettingsValue(panelName, press.step);
    }
}

} // namespace ZOL::UIUtil
