/*
 * Shows a scrolling list of language or country codes under their translated names. The codes are
 * filtered and sorted first, then put into a pooled list, and the window shrinks if they leave
 * room. A click on an entry reports its code and destroys the window; closing the window reports
 * nothing.
 */
#include "ui/RegionSelectModal.h"

#include "core/Culture.h"
#include "core/Strings.h"
#include "defs/CommonDefs.h"
#include "ui/LocaleManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

#include <algorithm>

namespace ZOL {

SCREEN_TYPE(RegionSelectModal);

DESCRIBE(RegionSelectModal::RegionSelectModalParams, FIELD(useLocales));

std::shared_ptr<RegionSelectModal> RegionSelectModal::factory(OnRegionSelected onRegionSelected, bool useLocales) {
    return UIUtil::createScreen<RegionSelectModal>(
        "UI/ChatScreen.swf:ListSelection", true,
        {.onRegionSelected = std::move(onRegionSelected), .useLocales = useLocales});
}

std::vector<std::string> RegionSelectModal::codes(bool useLocales) {
    std::vector<std::string> codes;
    const auto defs = CommonDefs::instance();
    // Without definitions the list stays empty and the window still opens.
    if (!defs) return codes;
    if (useLocales) {
        for (const auto& [code, language] : defs->supportedLanguages)
            if (language.translate) codes.emplace_back(code);
        // The pair puts false before true, so "en" comes first: (false, "en") goes before (true,
        // "de"). The others follow by code, regardless of case.
        std::ranges::sort(codes, {},
                          [](const std::string& code) { return std::pair(code != "en", Strings::toLower(code)); });
    } else {
        for (const auto& [code, country] : defs->countryDefs)
            if (country.clan) codes.emplace_back(code);
        const auto isBefore = [](const std::string& a, const std::string& b) { return Culture::compare(a, b) < 0; };
        // Sorted by the translated name in the order of the player's culture, so the list differs
        // between languages. Countries with equal names keep their order.
        std::ranges::stable_sort(codes, isBefore, [](const std::string& code) { return LocaleManager::text(code); });
    }
    return codes;
}

void RegionSelectModal::onMovieLoaded() {
    if (const auto area = find("scroll_area")) {
        _scrollArea = std::make_unique<ScrollAreaPooled<std::string>>(
            area, "UI/ChatScreen.swf:ListSelectionItem", ScrollArea::Direction::VERTICAL,
            [this](const MovieClipPtr& item, const std::string& code, int) { showItem(item, code); },
            ScrollListLayout{.itemPadding = 4});
        for (const std::string& code : codes(params<RegionSelectModalParams>().useLocales))
            _scrollArea->addItemEnd(code);
        // With a visible height of 600 and contents of 420 the window loses 180; a longer list
        // gives 0 and scrolls.
        shorten(std::max(0.0f, _scrollArea->ClipRect().height - _scrollArea->Contents->height()));
    }
    wrapInTemplateModal(LocaleManager::text("region_select_title"), [this] { destroyScreen(); });
}

// A short list needs no high window.
void RegionSelectModal::shorten(float spare) {
    if (const auto bounds = find("bounds")) bounds->setHeight(bounds->height() - spare);
    auto rect = _scrollArea->ClipRect();
    rect.height -= spare;
    _scrollArea->SetClipRect(rect);
    // The list goes back to its start because its visible part has just changed.
    _scrollArea->jumpToBeginning();
}

void RegionSelectModal::showItem(const MovieClipPtr& item, const std::string& code) {
    const std::string name = LocaleManager::text(code);
    item->name = name;
    // The list reuses its clips while scrolling. Keyed by clip, the new button replaces the one
    // that still carried the earlier code.
    _buttons[item] = UIUtil::createButton(item, "", name, [this, code] { choose(code); });
}

void RegionSelectModal::choose(const std::string& code) {
    // The callback is copied, so it outlives the parameters if it closes this window itself.
    if (const OnRegionSelected tell = params<RegionSelectModalParams>().onRegionSelected) tell(code);
    destroyScreen();
}

void RegionSelectModal::onUpdate(float dt) {
    if (_scrollArea) _scrollArea->onUpdate(dt);
}

} // namespace ZOL
