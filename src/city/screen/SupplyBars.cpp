/*
 * Draws the city's stock of resources as bars with a fill, a mark for the minimum and a number.
 * The constructor pairs the resource definitions with the clips found for them, and update then
 * redraws every bar from the city data, so nobody has to report a change of stock. Amounts that
 * are collected but still on their way are added to a bar's delay by holdBack and left out of the
 * picture until the same amount is given back as a negative one. A click on one bar opens the
 * labels of all of them for a while.
 */
#include "city/screen/SupplyBars.h"

#include "core/Culture.h"
#include "ui/IconAnimator.h"
#include "ui/UIUtil.h"

#include <algorithm>
#include <cmath>

namespace ZOL {

using movie::MovieClip;

namespace {

constexpr float kLabelTime = 5; // s

void stopAt(const MovieClipPtr& bar, const char* path, std::string_view label) {
    if (const auto clip = UIUtil::findUIElem<MovieClip>(bar, path)) clip->gotoAndStop(label);
}

void playFrom(const MovieClipPtr& bar, const char* path, std::string_view label) {
    if (const auto clip = UIUtil::findUIElem<MovieClip>(bar, path)) clip->gotoAndPlay(label);
}

} // namespace

SupplyBars::SupplyBars(BaseScreen& screen, const MovieClipPtr& bars, const CityContext& context)
    : _context(context), _toolTip(screen) {
    _toolTip.onBottom = _toolTip.centerX = true;
    for (const auto& [id, def] : cityDefs().resourceDefs) {
        const auto clip = UIUtil::findUIElem<MovieClip>(bars, "bar_" + id);
        if (clip)
            _resourceDisplay.push_back(
                {&def, clip, UIUtil::createButton(clip, "overlay_btn", [this] { resourceBarClicked(); })});
    }
    // The listeners below hold references into the list, so no bar may be added or removed after
    // this.
    for (Bar& bar : _resourceDisplay) { // none moves any more
        stopAt(bar.clip, "text_anim", "init");
        bar.clip->setVisible(context.isResourceEnabled(bar.def->id));
        for (const Bar& other : _resourceDisplay)
            UIUtil::setUIVisible(bar.clip, "icon_" + other.def->id, other.def == bar.def);
        bar.clip->add("mouseDown", movie::Listener(life(), [this, &bar] { openTooltip(bar); }));
        IconAnimator::instance()->registerResourceDisplay(bar.def->id, bar.clip);
    }
}

SupplyBars::Bar* SupplyBars::find(std::string_view resource) {
    const auto found =
        std::ranges::find_if(_resourceDisplay, [resource](const Bar& bar) { return bar.def->id == resource; });
    return found == _resourceDisplay.end() ? nullptr : &*found;
}

void SupplyBars::enable(std::string_view resource) {
    if (const Bar* bar = find(resource)) bar->clip->setVisible(true);
}

// ---- touched

void SupplyBars::resourceBarClicked() {
    // A click while the labels are open starts the full time again.
    resBarTimer = kLabelTime;
    for (const Bar& bar : _resourceDisplay) playFrom(bar.clip, "text_anim", "open");
}

void SupplyBars::openTooltip(const Bar& bar) {
    const std::string& id = bar.def->id;
    const auto rates =
        ASObject::make({{"production", std::to_string(_context.getResourceProductionRate(id))},
                        {"consumption", std::to_string(_context.getResourceConsumptionPerMin(id, true))}});
    _toolTip.setTarget(bar.clip, "tooltip_title_" + id, "tooltip_body_" + id, rates.get());
}

// ---- collecting

std::int64_t SupplyBars::room(const std::string& resource, std::int64_t amount) {
    const CityData& data = _context.cityData;
    // With a maximum of 100, a stock of 90 and an amount of 25 this gives 10; a stock above the
    // maximum gives 0. The amount must not be negative, since it is the upper bound of the clamp.
    return find(resource) ? std::clamp<std::int64_t>(data.maxResources[resource] - data.resources[resource], 0, amount)
                          : amount;
}

void SupplyBars::holdBack(const std::string& resource, std::int64_t amount) {
    if (Bar* bar = find(resource)) bar->delay += amount;
}

// ---- every frame

void SupplyBars::update(float dt) {
    if (resBarTimer > 0) {
        resBarTimer -= dt;
        // Runs once for each opening, because the timer is then no longer above 0 and the outer
        // test fails.
        if (resBarTimer <= 0)
            for (const Bar& bar : _resourceDisplay) playFrom(bar.clip, "text_anim", "close");
    }
    for (const Bar& bar : _resourceDisplay) show(bar);
}

void SupplyBars::show(const Bar& bar) const {
    const std::string& id = bar.def->id;
    const CityData& data = _context.cityData;
    // At least 1, since it divides below.
    const std::int32_t scale = std::max(cityDefs().resourceUnitScale, 1);
    const std::int64_t most = data.maxResources[id] / scale, least = data.minResources[id] / scale;
    // The stock is rounded, the limits are cut off: with a scale of 100, a stock of 1260 and 300
    // held back, 9.6 is shown as 10, and a maximum of 1050 is also 10. The cap keeps an overfull
    // store from showing more than its maximum.
    const std::int64_t shown =
        std::min<std::int64_t>(std::llrint(float(data.resources[id] - bar.delay) / float(scale)), most);
    // A stock that just equals the minimum already counts as danger.
    const bool isSafe = shown > least;

    for (const char* part : {"fill/fill", "bg/icon_bg", "bg/icon_bg_danger"}) stopAt(bar.clip, part, id);
    for (const char* part : {"bg/icon_bg_danger", "danger_fill"}) UIUtil::setUIVisible(bar.clip, part, !isSafe);
    if (const auto ground = UIUtil::findUIElem<MovieClip>(bar.clip, "bg")) {
        // This runs every frame, so the danger animation is started only when it isn't on already;
        // otherwise it would never get past its beginning.
        if (isSafe)
            ground->gotoAndStop("safe");
        else if (ground->currentLabel().text() != "danger")
            ground->gotoAndPlay("danger");
    }
    // A maximum of 0 leaves the bar empty instead of dividing by it.
    const auto fill = [&](const char* part, std::int64_t amount) {
        UIUtil::setProgressBar(UIUtil::findUIElem<MovieClip>(bar.clip, part),
                               most != 0 ? float(amount) / float(most) : 0);
    };
    fill("fill", shown);
    fill("danger_fill", shown);
    fill("min_indicator", least);
    UIUtil::setUIText(bar.clip, "text_anim/text_content/txt", Culture::number(shown) + "/" + Culture::number(most));
}

} // namespace ZOL
