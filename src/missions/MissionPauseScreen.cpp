#include "missions/MissionPauseScreen.h"

#include "ui/LocaleManager.h"
#include "ui/PopupScreen.h"
#include "ui/ScreenManager.h"
#include "ui/UIUtil.h"

namespace ZOL {

void MissionPauseScreen::LessonHidden::show(bool visible) {
    if (const ScreenManager* screens = ScreenManager::instance()) screens->tutScreen->setVisible(visible);
}

void MissionPauseScreen::onMovieLoaded() {
    _lessonHidden.emplace();
    if (const auto audio = _movie->child<movie::MovieClip>("audio")) _volumes = std::make_unique<VolumeBars>(audio);
    forfeitButton = UIUtil::createButton(
        _movie, "btn_quit", LocaleManager::text("combat_pause_forfeit"), [this] { askToForfeit(); },
        [this] { UIUtil::InfoPanelFormated(this, "combat_pause_forfeit", "forfeit_never"); });
    _resumeButton =
        UIUtil::createButton(_movie, "btn_resume", LocaleManager::text("s_pause_resume"), [this] { onBackPressed(); });
    openWindow(LocaleManager::text("combat_pause_header"));
}

void MissionPauseScreen::askToForfeit() {
    if (_isLeft) return;
    const auto& paid = paidForMission().cur;
    const std::int64_t energy = paid.caEEnergy().val + paid.sEEnergy().val;
    const auto question = PopupScreen::factory(
        {.heading = LocaleManager::text("combat_pause_forfeit"),
         .body = LocaleManager::text(energy > 0 ? "forfeit_energy" : "forfeit_free", {{"energy", energy}}),
         .flags = PopupScreen::kShowYesButton | PopupScreen::kShowNoButton},
        true);
    question->addResponseCallback([this](unsigned answer) {
        if (answer != PopupScreen::kActionYes || std::exchange(_isLeft, true)) return;
        destroyScreen();
        forfeitMission();
    });
    addChild(question);
}

void MissionPauseScreen::onBackPressed() {
    if (std::exchange(_isLeft, true)) return;
    _lessonHidden.reset();
    resumeMission();
    TemplateModalScreen::onBackPressed();
}

void MissionPauseScreen::enableForfeit(bool enable) {
    if (forfeitButton) forfeitButton->setEnabled(enable);
}

} // namespace ZOL
