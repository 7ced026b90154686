#include "social/screens/ChangeCrestScreen.h"

#include "core/Log.h"
#include "defs/CommonDefs.h"
#include "ui/GlobalUI.h"
#include "ui/LocaleManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"
#include "ui/UiEvents.h"

#include <algorithm>

namespace ZOL {

SCREEN_TYPE(ChangeCrestScreen);

namespace {
constexpr const char* kCrestSWF = "UI/ComponentsGlobal.swf";
constexpr float kCrestIconScale = 2;
} // namespace

std::shared_ptr<ChangeCrestScreen> ChangeCrestScreen::factory(onSelectCallback onSelect) {
    return UIUtil::createScreen<ChangeCrestScreen>("UI/Template_Modal.swf:Content_Scrollarea", true,
                                                   Params{{}, std::move(onSelect)});
}

void ChangeCrestScreen::onMovieLoaded() {
    keepMovie(kCrestSWF);
    const MovieClipPtr area = find("scrollarea");
    _scrollArea = std::make_unique<ScrollArea>(area, ScrollArea::Direction::VERTICAL);
    populateScrollArea(_scrollArea->ClipRect().width);
    openWindow(LocaleManager::text("change_crest_title"));
}

void ChangeCrestScreen::populateScrollArea(float width) {
    const auto& crests = CommonDefs::instance()->clanDefs.crests;
    if (crests.empty()) Log::Error("No crests information!");
    std::vector<MovieClipPtr> clips;
    for (const auto& name : crests) {
        const std::string crest = std::string(kCrestSWF) + ":" + std::string(name);
        const auto clip = std::make_shared<movie::MovieClip>(crest);
        clip->name = std::string(name);
        clip->setScale(kCrestIconScale, kCrestIconScale);
        clip->add("click", movie::Listener(life(), [this, crest] {
                      UiEvents::playSound("kUISelectItem");
                      if (const onSelectCallback& tell = params<Params>()._onSelectCallback) tell(crest);
                      destroyScreen();
                  }));
        _scrollArea->Contents->addChild(clip);
        clips.push_back(clip);
    }
    GlobalUI::autoCenterContainerItems(_scrollArea->Contents, width, {width / 2, 0});
    // Crests are placed by their middle: the first row begins below the window's edge.
    constexpr float kHalf = 48 * kCrestIconScale, kMargin = 24;
    float top = 0;
    for (std::size_t i = 0; i < clips.size(); i++) top = i == 0 ? clips[i]->y() : std::min(top, clips[i]->y());
    for (const auto& clip : clips) clip->setY(clip->y() - top + kHalf + kMargin);
    _scrollArea->Reset();
}

} // namespace ZOL
