/*
 * Shows a searchable list of names in a window and reports the one that is picked, and ties such a
 * list to an option picker. open hands the names and the handler over as creation params;
 * showMatches fills the list from them, at the start and whenever onUpdate sees another text in
 * the search field. A click on a row closes the window first and then calls the handler.
 */
#include "devtools/screens/OptionListScreen.h"

#include "core/Strings.h"
#include "platform/movie/TextField.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

namespace ZOL {

SCREEN_TYPE(OptionListScreen);

void OptionListScreen::open(BaseScreen& parent, const std::string& title, const std::vector<std::string>& options,
                            OnPicked onPicked, const std::string& current) {
    Params params;
    params.title = title;
    params.current = current;
    params.options = options;
    params.onPicked = std::move(onPicked);
    parent.addChild(UIUtil::createScreen<OptionListScreen>("UI/DebugScreen.swf:OptionList", true, std::move(params)));
}

void OptionListScreen::onMovieLoaded() {
    _searchText = find<movie::TextField>("search/txt");
    // The list must stand before showMatches fills it. _lastSearchString is still empty then, so
    // the first pass shows all options.
    _list = std::make_unique<ScrollAreaPooled<std::string>>(
        find("list"), "UI/DebugScreen.swf:OptionListItem", ScrollArea::Direction::VERTICAL,
        [this](const MovieClipPtr& item, const std::string& option, int) { showItem(item, option); },
        ScrollListLayout{.itemPadding = 8});
    showMatches();
    openWindow(params<Params>().title);
}

void OptionListScreen::onUpdate(float dt) {
    if (_searchText->text() != _lastSearchString) {
        _lastSearchString = _searchText->text();
        showMatches();
    }
    _list->onUpdate(dt);
}

void OptionListScreen::showMatches() {
    const std::string wanted = Strings::toLower(_lastSearchString);
    bool isEmpty = true;
    _list->clear();
    for (const std::string& option : params<Params>().options) {
        // Case is ignored, and the text may lie anywhere: "un" keeps "Sound" and drops "Music".
        if (Strings::toLower(option).find(wanted) == std::string::npos) continue;
        _list->addItemEnd(option);
        isEmpty = false;
    }
    _list->jumpToBeginning();
    UIUtil::setUIVisible(loadedMovieClip ? loadedMovieClip : _movie, "nothing_found", isEmpty);
}

void OptionListScreen::showItem(const MovieClipPtr& item, const std::string& option) {
    item->name = option;
    auto button = UIUtil::createButton(item, "", option, [this, option] {
        // Copied out before close(), because the params belong to the screen that is being closed.
        const OnPicked tell = params<Params>().onPicked;
        close();
        if (tell) tell(option);
    });
    button->setSelected(option == params<Params>().current);
    UIUtil::keepButton(std::move(button));
}

std::unique_ptr<OptionSelection>
makeOptionPicker(BaseScreen& screen, const MovieClipPtr& clip, const std::string& title, const std::string& submitLabel,
                 std::vector<std::string> options, OptionSelection::OnSubmitHandler onSubmit,
                 const std::string& lastFocusKey, OptionSelection::OptionPopulateHandler populate) {
    UIUtil::setUIText(clip, "header", title);
    auto picker = std::make_unique<OptionSelection>(submitLabel, clip, std::move(options), std::move(onSubmit),
                                                    std::move(populate), lastFocusKey);
    // Holds the bare pointer, which stays valid when the unique_ptr is moved to the caller. The
    // caller must keep the picker as long as the button and an open list can be used. Options and
    // current choice are read at the click, so the list marks the choice of that moment.
    const auto openList = [&screen, title, picker = picker.get()] {
        OptionListScreen::open(
            screen, title, picker->options(), [picker](const std::string& option) { picker->setCurrentOption(option); },
            picker->getCurrentOption());
    };
    // A clip without a list_button just gets no list.
    if (const auto shown = UIUtil::findUIElem<movie::MovieClip>(clip, "list_button"))
        UIUtil::keepButton(UIUtil::createButton(shown, openList));
    return picker;
}

} // namespace ZOL
