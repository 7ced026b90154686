/*
 * Plays back a villager's scavenging trip, one encounter after the other, and leads on to the
 * summary. Loading prepares the log and the stage, and onUpdate then drives everything: it waits
 * for the events from the server, starts an encounter, lets its results stand for a while and
 * moves to the next. The stage reports through a callback when results are due, and onUpdate steps
 * in if it ends without doing so. After the last encounter comes an end scene that depends on the
 * health left.
 */
#include "city/villagers/ScavengeCollectScreen.h"

#include "city/portraits/VillagerScreenUtil.h"
#include "city/state/CityContext.h"
#include "ui/LocaleManager.h"
#include "ui/MainHudTopWrapper.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

namespace ZOL {

SCREEN_TYPE(ScavengeCollectScreen);

std::shared_ptr<ScavengeCollectScreen> ScavengeCollectScreen::factory(City& city, const VillagerPtr& villager) {
    return UIUtil::createScreen<ScavengeCollectScreen>("UI/CS_ScavengeEncounters.swf:CS_ScavengeEncounter", true,
                                                       {.city = &city, .villager = villager});
}

void ScavengeCollectScreen::onMovieLoaded() {
    _hiddenHud.emplace();
    _city = params<ScavengeCollectScreenCreateParams>().city;
    _villager = params<ScavengeCollectScreenCreateParams>().villager;
    // Null too if the villager is busy with some other kind of activity.
    _activity = std::dynamic_pointer_cast<ScavengeActivity>(_city->getContext()->activities[_villager->activity]);
    if (!_activity || !_activity->location) return; // onUpdate closes it

    _logClip = find("content/log");
    // The handler needs _stage, which is made only at the end of this method; the button stays
    // hidden until the first encounter starts.
    _nextBtn = UIUtil::createButton(_logClip, "next_btn", LocaleManager::text("scavenge_speedup"), [this] {
        _stage->speedUp();
        _nextBtn->setEnabled(false);
    });
    UIUtil::setUIText(_movie, "content/header/card_name_text", _villager->name);
    UIUtil::setUIText(_movie, "content/header/card_assign_text", LocaleManager::text(_activity->location->name));
    for (const char* part : {"btn_rename", "button_arrow_next", "button_arrow_prev"})
        UIUtil::setUIVisible(_movie, std::string("content/header/") + part, false);
    UIUtil::setUIText(_logClip, "subheader/headername_text", LocaleManager::text("scavenge_collect_log"));
    UIUtil::setUIText(_movie, "content/encounter/encounternum_txt", LocaleManager::text("scavenge_waiting_server"));
    _scrollArea =
        std::make_unique<ScrollArea>(_logClip->child<movie::MovieClip>("scrollarea"), ScrollArea::Direction::VERTICAL);
    _scrollArea->EnableClipDrag(_logClip->child<movie::MovieClip>("bg_log"));
    _resetScrollArea();
    _villagerHealth = _villager->health;
    showHealth();
    _nextBtn->setVisible(false);
    // Made last, because onUpdate takes an existing stage as the sign that the scroll area and the
    // rest are ready.
    _stage = std::make_unique<ScavengeStage>(*_city, *_villager, *_activity->location,
                                             find("content/encounter/render_anchor"));
}

void ScavengeCollectScreen::onDestroy() {
    _stage = nullptr;
    _hiddenHud.reset();
}

void ScavengeCollectScreen::onNavFocusAdded() { MainHudTopWrapper::show(*this, HubLoop::City, {.pveEnergy = true}); }

void ScavengeCollectScreen::showHealth() {
    VillagerScreenUtil::updateHealth(find("content/health"), _villagerHealth, _villager->maxHealth);
}

// ---- one thing after the other

void ScavengeCollectScreen::onUpdate(float dt) {
    if (!_stage) return destroyScreen();
    _stage->update(dt);
    arrive(dt);
    _scrollArea->onUpdate(dt);
    // Until the events arrive, and again after the summary, only the stage, the log lines and the
    // scrolling go on.
    if (_shownSummary || !_activity->events) return;
    if (encounterCount() == 0) return _doShowSummary();
    if (_encounterIdx < 0) return _displayEncounter(0);

    // Runs from the moment the results appear, even while the scene still plays. With 2 s and
    // results at 1 s, a scene that ends at 2 s is held until 3 s, and one that ends at 5 s moves
    // on at once.
    if (_shownEventResults) _resultsTime -= dt;
    if (!_stage->isFinished()) return;
    if (!_shownEventResults) return _showEventResults(); // the scene hasn't told
    if (_resultsTime > 0) return;
    if (_encounterIdx + 1 < encounterCount()) return _displayEncounter(_encounterIdx + 1);
    const CityDefs& defs = cityDefs();
    _stage->playEnd(_villagerHealth < 1 ? defs.scavengeEndDeadSeq : defs.scavengeEndAliveSeq);
    _doShowSummary();
}

// Counts from one for the player: the first of three encounters gives 1 and 3.
ObjectRef ScavengeCollectScreen::progress() const {
    return ASObject::make({{"val", _encounterIdx + 1}, {"max", encounterCount()}});
}

void ScavengeCollectScreen::_displayEncounter(int index) {
    // Must come first, since progress() and encounter() below both read it.
    _encounterIdx = index;
    _shownEventResults = false;
    _resetScrollArea();
    _logClip->gotoAndPlay("init");
    _nextBtn->setVisible(true);
    _nextBtn->setEnabled(true);
    const std::string count = LocaleManager::text("scavenge_encounter_count", progress().get());
    UIUtil::setUIText(_logClip, "subheader_txt", count);
    UIUtil::setUIText(_movie, "content/encounter/encounternum_txt", count);

    const ScavengeEventDef* def = encounter().def;
    UIUtil::setUIText(_logClip, "narrative/txt", def ? LocaleManager::text(def->initLocale) : "");
    // An encounter without a definition has no text, no scene and no time to stay.
    _resultsTime = def ? def->resultsTime : 0;
    if (def)
        _stage->play(index, encounter().success ? def->success : def->fail, [this] {
            // The results may already have been shown by onUpdate, so the flag is asked before
            // they are shown from here.
            if (!_shownEventResults) _showEventResults();
        });
}

} // namespace ZOL
