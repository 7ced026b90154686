/*
 * Shows one building's header and a text about it, refreshes both on each update, and goes away
 * once the city no longer has the building. onMovieLoaded() builds the header and picks the
 * starting pose. How close() leaves depends on where the movie stands: it plays the way out, runs
 * the entrance backwards or drops the window at once.
 */
#include "city/windows/BuildingInfoScreen.h"

#include "city/scene/City.h"
#include "city/windows/CityWindows.h"
#include "render/preview/Vignette.h"
#include "ui/LocaleManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

namespace ZOL {

SCREEN_TYPE(BuildingInfoScreen);

using movie::MovieClip;

std::shared_ptr<BuildingInfoScreen> BuildingInfoScreen::factory(CityUnit& target, bool openAnimation,
                                                                std::function<void()> openNext) {
    return UIUtil::createScreen<BuildingInfoScreen>(
        "UI/BuildingInfo.swf:BuildingInfo", true,
        BuildingInfoCreateParams{.target = &target, .openAnimation = openAnimation, .openNext = std::move(openNext)});
}

void BuildingInfoScreen::onMovieLoaded() {
    // With no building nothing is set up, and the next onUpdate() destroys the screen.
    if (!target()) return;
    if (const auto backdrop = find("vignette")) {
        backdrop->removeAllChildren();
        backdrop->addChild(Vignette::create());
        backdrop->add("mouseDown", {this, &BuildingInfoScreen::_onCloseButtonClick});
    }
    _sectionHeader = CitySectionHeader::factory(_movie, *target(), CitySectionHeader::groupOf(*target()), *this,
                                                params<BuildingInfoCreateParams>().openNext);
    // "close" labels the frame where the way out begins, so stopping on it shows the window fully
    // open without the slide.
    if (params<BuildingInfoCreateParams>().openAnimation)
        _movie->gotoAndPlay("open");
    else
        _movie->gotoAndStop("close");
    _updateSubheader();
}

void BuildingInfoScreen::onUpdate(float) {
    // The reference alone is not enough: the city is asked by GUID whether it still has the unit.
    const bool isThere = target() && CityWindows::city().cityDef.getUnit(target()->unitGUID);
    if (!isThere) {
        destroyScreen();
        return;
    }
    if (_sectionHeader) _sectionHeader->update();
    _updateSubheader();
}

// Reads target() unchecked, so callers must first make sure that there is one.
bool BuildingInfoScreen::_isUnitHouse() const { return target()->unitDef->hasSubType(CityUnitDef::kType_Housing); }

// Houses count their people, all others say what they are for.
void BuildingInfoScreen::_updateSubheader() const {
    UIUtil::setUIVisible(_movie, "subheader", _isUnitHouse());
    UIUtil::setUIVisible(_movie, "dialogue/content", _isUnitHouse());
    UIUtil::setUIVisible(_movie, "desc_text", !_isUnitHouse());
    if (!_isUnitHouse()) {
        UIUtil::setUIText(_movie, "desc_text", LocaleManager::text(target()->unitDef->desc));
        return;
    }
    UIUtil::setUIText(_movie, "subheader/info_text",
                      LocaleManager::text("building_info_housing_pop",
                                          {{"pop", std::to_string(target()->unitDef->populationImpact)},
                                           {"max", std::to_string(CityWindows::city().getMaxVillagers())}}));
}

void BuildingInfoScreen::close(bool animated) {
    if (_destroying) return;
    const bool isUnseen = _movie->currentFrame() == _movie->frameOf("open"); // there is no way back from there
    if (!animated || isUnseen) {
        destroyScreen();
        return;
    }
    // The end of the movie hides the window at once but only flags it for destruction, which is
    // left to an update.
    const movie::Listener gone(life(), [this] {
        showScreen(false);
        destroyOnUpdate = true;
    });
    if (_movie->state() == MovieClip::State::Stopped) {
        // _destroying takes the result of addFrameScript(), so later calls are ignored only if
        // that returned true.
        _destroying = _movie->addFrameScript("close_end", gone, true);
        _movie->gotoAndPlay("close");
    } else if (_movie->state() == MovieClip::State::Forward) { // it is still coming: back the way it came
        _destroying = _movie->addFrameScript("open", gone, true);
        _movie->playBackwards();
    }
}

void BuildingInfoScreen::_onCloseButtonClick() {
    // The back button goes straight to close(); a touch on the backdrop also deselects the
    // building in the city.
    if (target()) target()->city->deselectUnit(true);
    close(true);
}

} // namespace ZOL
