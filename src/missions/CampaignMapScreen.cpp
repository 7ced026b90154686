#include "missions/CampaignMapScreen.h"

#include "core/Log.h"
#include "defs/MissionRoad.h"
#include "ui/GlobalUI.h"
#include "ui/LocaleManager.h"
#include "ui/RewardCard.h"
#include "ui/UIUtil.h"

#include <algorithm>

namespace ZOL {

using movie::MovieClip;

namespace {

MapCommon::Clip makeClip(const std::string& symbol) {
    return std::make_shared<MovieClip>(CampaignMapScreen::kswfPath + symbol);
}

} // namespace

// ---- a mission

MapCommon::Clip CampaignMapScreen::MapIcon::factory_Marker(const Mission& mission) {
    return makeClip(mission.isSmall ? "MapSecondaryMarker" : "MapPrimaryMarker");
}

CampaignMapScreen::MapIcon::MapIcon(Mission shown, int number, std::function<void()> onLockedTap)
    : mission(std::move(shown)), movieClip(makeClip(mission.isSmall ? "ButtonMapSecondary" : "ButtonMapPrimary")),
      _iconClip(movieClip->child<MovieClip>("content")) {
    movieClip->name = mission.id;
    if (!_iconClip) {
        Log::Warn("Map button- failed to find button content");
        return;
    }
    const bool isLocked = mission.state == IconState::LOCKED;
    _button = UIUtil::createButton(movieClip, mission.onTap, std::move(onLockedTap));
    _button->setEnabled(!isLocked);
    _iconClip->gotoAndStop(isLocked ? "locked" : mission.state == IconState::OPEN ? "active" : "complete");
    UIUtil::setUIVisible(_iconClip, "boss", mission.isBoss);
    const auto sign = _iconClip->find<MovieClip>(mission.signClip);
    if (sign && mission.sign) sign->gotoAndStop(mission.sign);
    if (sign && mission.picture) GlobalUI::putIcon(sign->find<MovieClip>("picture"), mission.picture);
    _setStars();
    update();
    UIUtil::setUIText(_iconClip, "levelname_txt", mission.name);
    UIUtil::setUIText(_iconClip, "levelnum_txt", std::to_string(number + 1));
    UIUtil::setUIText(_iconClip, "mission_txt", LocaleManager::text("map_mission_label"));
}

void CampaignMapScreen::MapIcon::_setStars() {
    const auto stars = _iconClip->child<MovieClip>("stars");
    if (!stars) return;
    stars->setVisible(mission.stars.has_value());
    for (int i = 0; i < 3; i++)
        if (const auto star = stars->child<MovieClip>("star_" + std::to_string(i)))
            star->gotoAndStop(i < mission.stars.value_or(0) ? "star_full" : "star_empty");
}

void CampaignMapScreen::MapIcon::update() {
    if (!mission.attempts) return;
    const User::DailyAttemptsInfo attempts = mission.attempts();
    const bool isShown = attempts.isDaily && mission.state != IconState::LOCKED;
    if (!isShown) return UIUtil::setUIVisible(_iconClip, "txt_elite", false);
    setOverrideText(LocaleManager::text("s_campaign_attempts",
                                        {{"attempt", attempts.curAttemptsLeft}, {"total", attempts.maxAttempts}}));
}

void CampaignMapScreen::MapIcon::setOverrideText(const std::string& overrideText) {
    if (std::exchange(_shownText, overrideText) == overrideText) return;
    UIUtil::setUIVisible(_iconClip, "txt_elite", true);
    UIUtil::setUIText(_iconClip, "txt_elite", overrideText);
}

// ---- the map

void CampaignMapScreen::initMap(Look look, std::vector<ZOLCore::MissionMapInfo> chapters, int chapter, Mode mode) {
    RewardCard::LoadResources(*_swfResourceLoader);
    _look = std::move(look);
    _chapters = std::move(chapters);
    if (_chapters.empty()) {
        Log::Warn("zero tracks for combat map!");
        _chapters.emplace_back();
    }
    _chapter = std::size_t(std::clamp(chapter, 0, int(_chapters.size()) - 1));
    _trackMode = mode;

    for (const char* unused : {"difficulty_control", "chapter_control/subtxt", "side_panel", _look.otherLeader})
        UIUtil::setUIVisible(_movie, unused, false);
    if (const MovieClipPtr leader = find(_look.leader)) leader->mouseEnabled = leader->mouseChildren = false;
    UIUtil::setUIText(_movie, std::string(_look.leader) + "/content/vantor_name",
                      LocaleManager::text(_look.leaderName));
    _trackchangeButton_Next = UIUtil::createButton(find("chapter_control/next"), [this] { _onChangeChapter(1); });
    _trackchangeButton_Prev = UIUtil::createButton(find("chapter_control/prev"), [this] { _onChangeChapter(-1); });
    using Side = ButtonToggle::State;
    _difficultyButton = std::make_unique<ButtonToggle>(find("difficulty_btn"),
                                                       mode == Mode::ELITE ? Side::TOGGLE_RIGHT : Side::TOGGLE_LEFT,
                                                       [this](Side side) { _onDifficultyChange(side); });
    _difficultyButton->left().setText(LocaleManager::text("map_normal"));
    _difficultyButton->right().setText(LocaleManager::text("map_elite"));
    showChapter();
}

void CampaignMapScreen::onUpdate(float) {
    for (const auto& icon : _listMapIcon) icon->update();
}

void CampaignMapScreen::onDestroy() {
    RewardCard::UnloadResources(*_swfResourceLoader);
    _mapCommon.reset();
}

void CampaignMapScreen::showChapter() {
    const std::string model = _look.modelPrefix + chapter().id.str();
    if (_mapCommon)
        _mapCommon->UpdateTrack(model);
    else
        _mapCommon = std::make_unique<MapCommon>(_movie, model);
    UIUtil::setUIText(_movie, "chapter_control/txt", LocaleManager::text(chapter().nameLocale.str()));
    _trackchangeButton_Next->setVisible(_chapter + 1 < _chapters.size());
    _trackchangeButton_Prev->setVisible(_chapter > 0);
    _hasElite = !roadMissions(chapter().id, Mode::ELITE).empty();
    UIUtil::setUIVisible(_movie, "difficulty_btn", _hasElite);
    _updateMissions();
}

void CampaignMapScreen::_onChangeChapter(int step) {
    _chapter = std::size_t(std::clamp(int(_chapter) + step, 0, int(_chapters.size()) - 1));
    onChapterChosen(int(_chapter));
    showChapter();
}

void CampaignMapScreen::_onDifficultyChange(ButtonToggle::State state) {
    const Mode mode = state == ButtonToggle::State::TOGGLE_RIGHT ? Mode::ELITE : Mode::NORMAL;
    if (std::exchange(_trackMode, mode) == mode) return;
    onModeChosen(mode);
    _updateMissions();
}

// ---- its missions

std::unique_ptr<CampaignMapScreen::MapIcon> CampaignMapScreen::makeIcon(Mission mission, int number) {
    return std::make_unique<MapIcon>(std::move(mission), number, [this] {
        UIUtil::InfoPanel(this, LocaleManager::text("locked_feature_heading"),
                          _notice.empty() ? LocaleManager::text("map_mission_locked", {{"name", _nextMission}})
                                          : LocaleManager::text(_notice));
    });
}

MapCommon::Clips CampaignMapScreen::makeIcons(Missions missions) {
    MapCommon::Clips clips;
    for (Mission& mission : missions) {
        _listMapIcon.push_back(makeIcon(std::move(mission), int(clips.size())));
        clips.push_back(_listMapIcon.back()->movieClip);
    }
    return clips;
}

void CampaignMapScreen::_updateMissions() {
    _mapCommon->clearIcons();
    _listMapIcon.clear();
    _currentMission.clear();
    onIconsCleared();
    if (!chapter().isActive) return showNotice(_look.comingSoon);

    const Mode mode = _hasElite ? _trackMode : Mode::NORMAL;
    Missions missions = roadMissions(chapter().id, mode);
    const bool allComplete =
        std::ranges::all_of(missions, [](const Mission& one) { return one.state == IconState::COMPLETE; });
    const auto next = std::ranges::find(missions, IconState::OPEN, &Mission::state);
    const int current = next == missions.end() ? -1 : int(next - missions.begin());
    MapCommon::Clip marker;
    if (current >= 0) {
        marker = MapIcon::factory_Marker(*next);
        _currentMission = next->id;
        _nextMission = next->name;
    }
    MapCommon::Clips landmarks;
    if (const auto* names = _look.landmarks.find(chapter().id.view()))
        for (const std::string& name : *names) landmarks.push_back(makeClip(name));
    const bool isElite = mode == Mode::ELITE;
    _mapCommon->setMissionIcons(makeIcons(std::move(missions)), marker, current, allComplete,
                                isElite ? ZOLCore::kPlacesPerEliteMission : 1);
    _mapCommon->SetQuestIconns(makeIcons(questMissions(chapter().id, mode)));
    _mapCommon->SetMapLandMarks(landmarks);
    _mapCommon->OrderIconsByHeight();
    const bool isBlocked = !allComplete && current < 0;
    showNotice(isBlocked ? _look.chapterBlocked + chapter().id.str() + (isElite ? "_elite" : "") : "");
    onMissionsShown();
}

CampaignMapScreen::MapIcon* CampaignMapScreen::addQuestIcon(Mission mission, int number) {
    if (!_mapCommon) return nullptr;
    MapIcon& icon = *_listMapIcon.emplace_back(makeIcon(std::move(mission), number));
    _mapCommon->SetQuestIconns({icon.movieClip});
    _mapCommon->OrderIconsByHeight();
    const MovieClipPtr notice = find("notifications");
    if (const auto last = UIUtil::findUIElem(icon.movieClip, "content/txt_elite"); notice && last) { // it stands below
        const movie::Rect box = last->bounds();
        notice->setY(_movie->globalToLocal(last->localToGlobal({box.x, box.y + box.height})).y);
    }
    return &icon;
}

void CampaignMapScreen::removeIcon(const MapIcon& icon) {
    icon.movieClip->setVisible(false);
    std::erase_if(_listMapIcon, [&icon](const auto& one) { return one.get() == &icon; });
}

void CampaignMapScreen::showNotice(const std::string& key) {
    _notice = LocaleManager::instance()->hasStringID(key) ? key : "";
    UIUtil::setUIVisible(_movie, "notifications", !_notice.empty());
    if (!_notice.empty()) UIUtil::setUIText(_movie, "notifications/txt", LocaleManager::text(_notice));
}

} // namespace ZOL
