// A list of names from which one is picked. What is typed above it leaves those that contain it.
//     OptionListScreen::open(*this, "Sound", names, [this](const std::string& name) { play(name); });
#pragma once

#include "ui/TemplateModalScreen.h"
#include "ui/widgets/OptionSelection.h"
#include "ui/widgets/ScrollAreaMultiPool.h"

#include <functional>
#include <string>
#include <vector>

namespace ZOL {

class OptionListScreen : public TemplateModalScreen {
    SCREEN(OptionListScreen);

public:
    using OnPicked = std::function<void(const std::string& option)>;
    struct Params : ScreenCreationParams {
        std::string title, current;
        std::vector<std::string> options;
        OnPicked onPicked;
    };
    static void open(BaseScreen& parent, const std::string& title, const std::vector<std::string>& options,
                     OnPicked onPicked, const std::string& current = {});

    void onMovieLoaded() override;
    void onUpdate(float dt) override;

private:
    void showMatches();
    void showItem(const MovieClipPtr& item, const std::string& option);

    std::shared_ptr<movie::TextField> _searchText;
    std::string _lastSearchString;
    std::unique_ptr<ScrollAreaPooled<std::string>> _list;
};

// One of the makers' pickers: a clip like "UI/DebugScreen.swf:DebugOptionSelector", with its title, and a list of all
// options behind the one that it shows.
std::unique_ptr<OptionSelection>
makeOptionPicker(BaseScreen& screen, const MovieClipPtr& clip, const std::string& title, const std::string& submitLabel,
                 std::vector<std::string> options, OptionSelection::OnSubmitHandler onSubmit,
                 const std::string& lastFocusKey = {}, OptionSelection::OptionPopulateHandler populate = {});

} // namespace ZOL
