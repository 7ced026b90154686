#include "city/windows/ProjectsScreen.h"

#include "ui/LocaleManager.h"
#include "ui/MainHudTopWrapper.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

namespace ZOL {

SCREEN_TYPE(ProjectsScreen);

std::shared_ptr<ProjectsScreen> ProjectsScreen::factory(std::function<void()> closeCallback) {
    const auto params = std::make_shared<ProjectsScreenCreationParams>();
    params->closeCallback = std::move(closeCallback);
    return UIUtil::createScreen<ProjectsScreen>("UI/ProjectsScreen.swf:Projects", true, params);
}

void ProjectsScreen::onMovieLoaded() {
    UIUtil::setUIText(_movie, "header/txt", LocaleManager::text("projects_screen_hdr"));
    _scrollArea = std::make_unique<ScrollAreaMultiPool>(find("scrollarea"), ScrollArea::Direction::VERTICAL);
    _scrollArea->setEnabled(true);
}

void ProjectsScreen::onUpdate(float dt) { _scrollArea->onUpdate(dt); }

void ProjectsScreen::onNavFocusAdded() {
    BaseScreen::onNavFocusAdded();
    if (auto* hud = MainHudTopWrapper::instance()) hud->set(this, HubLoop::City, true, true, false);
}

void ProjectsScreen::onDestroy() {
    if (const auto& closed = params<ProjectsScreenCreationParams>().closeCallback) closed();
}

void ProjectsScreen::setScrollAreaEnabled(bool enabled) {
    if (_scrollArea) _scrollArea->setEnabled(enabled);
}

} // namespace ZOL
