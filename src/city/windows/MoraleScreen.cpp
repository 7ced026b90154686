#include "city/windows/MoraleScreen.h"

#include "city/windows/CityWindows.h"
#include "ui/LocaleManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

#include <algorithm>

namespace ZOL {

SCREEN_TYPE(MoraleScreen);

using movie::MovieClip;

namespace {

constexpr std::size_t kMostResources = 3;

void standAt(const MovieClipPtr& strip, std::int32_t percent) {
    if (strip) strip->gotoAndStop(percent * strip->totalFrames() / 100);
}

} // namespace

std::shared_ptr<MoraleScreen> MoraleScreen::factory() {
    return UIUtil::createScreen<MoraleScreen>("UI/MoraleScreen.swf:Morale", true);
}

void MoraleScreen::onMovieLoaded() {
    _moraleBar = find("morale_bar");
    _moraleFill = find("morale_bar/fill");
    _lineClip = find("morale_bar/min_line");
    UIUtil::setUIVisible(_moraleBar, "required_line", false);

    for (const auto& [id, def] : cityDefs().resourceDefs) {
        if (_resourceClips.size() == kMostResources) break;
        const MovieClipPtr row = _resourceClips.emplace_back(UIUtil::findUIElem<MovieClip>(_movie, id));
        if (row) row->gotoAndStop(id);
        UIUtil::setUIText(row, "txt", LocaleManager::text(id));
    }
    constexpr std::array kFaces{"happy", "meh", "angry"};
    for (std::size_t i = 0; i < kFaces.size(); i++) {
        _moraleLevels[i] = find("morale_bar/required_resource0" + std::to_string(i + 1));
        if (const auto face = UIUtil::findUIElem<MovieClip>(_moraleLevels[i], "icn/icon_happiness"))
            face->gotoAndStop(kFaces[i]);
    }

    UIUtil::setUITextMultiline(_movie, "reason_txt", true);
    _toolTip = std::make_unique<Tooltip>(*this);
    _toolTip->onBottom = _toolTip->centerX = true;
    if (_moraleBar)
        _moraleBar->add("mouseDown", movie::Listener(life(), [this] {
                            _toolTip->setTarget(_moraleBar, "tooltip_title_morale", "tooltip_body_morale");
                        }));
    _updateMorale();
    openWindow(LocaleManager::text("morale_header_title"));
}

void MoraleScreen::onUpdate(float) { _updateMorale(); }

void MoraleScreen::_updateMorale() {
    const CityDefs& defs = cityDefs();
    const std::int32_t morale = CityWindows::city().morale();
    const std::string bonus = "+" + std::to_string(morale * defs.moraleProductionBonus / 100) + "%";
    for (const MovieClipPtr& row : _resourceClips) UIUtil::setUIText(row, "amount_txt", bonus);

    standAt(_moraleFill, morale);
    standAt(_lineClip, morale);
    UIUtil::setUIText(_lineClip, "content/amount_text", std::to_string(morale) + "%");
    UIUtil::setUIText(_movie, "reason_txt", reasons());
    standAt(_moraleLevels[0], defs.moraleForHappyIcon);
    standAt(_moraleLevels[1], (defs.moraleForHappyIcon + defs.moraleForSadIcon) / 2);
    standAt(_moraleLevels[2], defs.moraleForSadIcon);
}

// What lowers it: thirst, and whatever costs the people health.
std::string MoraleScreen::reasons() {
    const CityDefs& defs = cityDefs();
    const CityContext& city = CityWindows::city();
    std::string lines;
    for (const auto& [id, def] : defs.resourceDefs) {
        const bool matters = def.penalty == ResourceDef::kPenalty_Morale || def.penalty == ResourceDef::kPenalty_Health;
        const CityNotificationDef* news = defs.getNotificationDef(def.lowNotification);
        if (matters && news && city.isResourceEnabled(id) &&
            city.cityData.resources[id] < city.cityData.minResources[id])
            lines += LocaleManager::text(news->message) + "\n";
    }
    const auto wounded = std::ranges::count_if(
        city.villagers, [](const auto& entry) { return entry.value->health < entry.value->maxHealth; });
    if (wounded > 0) return lines + LocaleManager::text("morale_wounded", {{"count", int(wounded)}});
    return lines.empty() ? LocaleManager::text("morale_well") : lines;
}

} // namespace ZOL
