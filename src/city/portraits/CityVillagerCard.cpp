/*
 * Shows one villager on a card that changes its movie frame with his state, such as standard, on a
 * trip, ready to collect, selected or dead. After construction init has to supply the villager
 * before anything else is called. _setState switches the frame and fills it, and _updateState then
 * keeps health, red dot, time and price current and may itself move the card to another state. On
 * each update updateCull should run before updatePostCull: the first decides whether the card is
 * in view and gives up its portrait if not, the second fetches the portrait and refreshes what is
 * seen.
 */
#include "city/portraits/CityVillagerCard.h"

#include "city/portraits/VillagerScreenUtil.h"
#include "city/state/CityContext.h"
#include "client/Util.h"
#include "net/ServerClock.h"
#include "ui/Formats.h"
#include "ui/LocaleManager.h"
#include "ui/PriceColor.h"
#include "ui/ScreenManager.h"
#include "ui/UIUtil.h"
#include "ui/UiEvents.h"

namespace ZOL {

using movie::MovieClip;

namespace {

// Indexed by the number of the state, so the order must follow the State enum.
constexpr const char* kStateFrames[] = {"init", "scavenging", "ready", "selected", "dead"};

} // namespace

MovieClipPtr CityVillagerCard::makeClip(SymbolType symbolType) {
    return std::make_shared<MovieClip>(symbolType == SymbolType::MedLong
                                           ? "UI/ComponentsCards_shared.swf:Card_Worker_MedLong"
                                           : "UI/ComponentsCards_shared.swf:Card_Worker_MedShort");
}

CityVillagerCard::CityVillagerCard(MovieClipPtr clip, SymbolType symbolType, BaseScreen& screen, City& city)
    : _movie(std::move(clip)), _symbolType(symbolType), _screen(dynamic_cast<IVillagerCardScreen*>(&screen)),
      _city(city), _icons(city.cityIcons) {
    _movie->culled = true; // until it has been found in view
    if (_screen) makeButtons();
}

// They stand on different frames.
void CityVillagerCard::makeButtons() {
    // A button can be made only while its clip is on the current frame, so the movie goes there
    // first. It is left on "selected" at the end, and init brings it back.
    const auto button = [this](const char* frame, const char* name, ButtonType type) {
        _movie->gotoAndStop(frame);
        return UIUtil::createButton(_movie, name, [this, type] { _screen->onVillagerAction(*this, type); });
    };
    _collider = UIUtil::createButton(_movie, "collider", [this] {
        // A tap on a card that is ready or selected clears the selection; on any other it selects
        // this card.
        _screen->selectVillager(_state == State::Ready || _state == State::Selected ? nullptr : this);
    });
    if (_symbolType == SymbolType::MedShort) {
        _collectButton = button("ready", "collect_btn", ButtonType::Collect);
        _hcButton = button("scavenging", "hc_btn", ButtonType::FastComplete);
    }
    _infoButton = button("selected", "info_btn", ButtonType::Button1);
    _infoButton->soundEnabled = "kUICardInfo";
    _useButton = button("selected", "use_btn", ButtonType::Button2);
}

void CityVillagerCard::init(const VillagerPtr& villager) {
    // The portrait belongs to the former villager and must be given back before he is replaced.
    // With the same villager it is kept.
    if (villager != _villager) dispose();
    _villager = villager;
    _activity = std::dynamic_pointer_cast<ScavengeActivity>(villager->context->activities[villager->activity]);
    _movie->name = villager->name;
    // Forced, since the state may already be Standard while the frame, the villager or his
    // activity are not what was last drawn.
    _setState(State::Standard, true);
}

// ---- what it shows

bool CityVillagerCard::_setState(State state, bool force) {
    // Asking for Standard is also how a dead villager gets to Dead, and how one who is alive again
    // leaves it.
    if (state == State::Standard && _villager->isDead()) state = State::Dead;
    if (state == _state && !force) return false;
    // Set before _updateState runs below, which can call back into this method; with the old state
    // still in place it would go round again.
    _state = state;
    _movie->gotoAndStop(kStateFrames[int(state)]);
    // The long card lists the first four stats in each state; the short one shows a single stat,
    // and only in the standard state.
    if (_symbolType == SymbolType::MedLong) {
        const auto& stats = cityDefs().villagerStats;
        for (std::size_t i = 0; i < std::min(stats.size(), std::size_t(4)); ++i)
            _setStat(std::string("list/stat_") + char('a' + i), "primary", stats[i]);
    } else if (state == State::Standard) {
        const auto* archetype = _villager->archetype;
        _setStat("stat", "statnum_txt",
                 _screen                                 ? _screen->getPreferredStat(*_villager)
                 : archetype && !archetype->stat.empty() ? archetype->stat.front()
                                                         : "");
    }
    // Stat and time share the card: a villager with a trip shows the time, any other the stat.
    UIUtil::setUIVisible(_movie, "stat", !_activity);
    UIUtil::setUIVisible(_movie, "time", _activity != nullptr);
    _populateVillagerInfo();
    _updateState();
    return true;
}

void CityVillagerCard::_setStat(const std::string& path, const char* number, const std::string& stat) {
    const auto row = _movie->find<MovieClip>(path);
    if (!row) return; // not on this frame
    const CityDefs& defs = cityDefs();
    UIUtil::setUIText(row, number, std::to_string(_villager->stats[stat]));
    // A stat that equipment adds to is tinted.
    UIUtil::setUITextColor(row, number,
                           _villager->equipStats[stat] ? VexoUtil::ToColor(defs.equipStatTint) : movie::Color::white);
    const StatDef* def = defs.getStatDef(stat);
    VillagerScreenUtil::showIcon(row->child<MovieClip>("icn_stat"), def ? def->icon : "");
}

void CityVillagerCard::_populateVillagerInfo() {
    UIUtil::setUIText(_movie, "lvl_txt", LocaleManager::text("worker_level_title"));
    const int maxLevel = _villager->def ? _villager->def->getMaxLevelForTraining(_villager->rank) : 0;
    UIUtil::setUIText(
        _movie, "levelnum_txt",
        LocaleManager::text("worker_level_display", {{"level", _villager->level + 1}, {"max", maxLevel + 1}}));
    UIUtil::setUIText(_movie, "workername_txt/civilianname_txt", _villager->firstName);
    for (const char* name : {"evo_stars", "stars"})
        VillagerScreenUtil::updateStars(_movie->child<MovieClip>(name), _villager->rank + 1);
    if (const auto frame = _movie->child<MovieClip>("frame"))
        frame->gotoAndStop(cityDefs().getRarityFrame(_villager->rarity));
    // An empty value differs from both true and false, so the next _updateState sets the dot on
    // the new frame even if it was the same before.
    _hasRedDot.reset();                                        // each frame of the movie has its own
    const CityUnit* gate = _city.getUnit(_villager->gateUnit); // at which he waits
    // A trip comes before a place of work, and that before the gate. With none of them the text is
    // empty and the badge is hidden.
    const std::string& work = _villager->activity   ? cityDefs().scavengingIcon
                              : _villager->unitType ? _villager->unitType->workerIcon
                              : gate                ? gate->unitDef->workerIcon
                                                    : std::string();
    VillagerScreenUtil::showIcon(_movie->child<MovieClip>("icn_type"), work);
    UIUtil::setUIVisible(_movie, "type_badge", !work.empty());
}

void CityVillagerCard::setRedDot(bool active) {
    _hasRedDot = active;
    using Dot = CallToActionDotUtil::State;
    CallToActionDotUtil::SetState(_movie->child<MovieClip>("cta"), active ? Dot::ON : Dot::OFF,
                                  "villagerCard" + _villager->name);
}

// ---- states

bool CityVillagerCard::setScavenging() {
    if (_symbolType == SymbolType::MedLong) return false;
    // Looked up again, since the trip may have begun after init.
    _activity = std::dynamic_pointer_cast<ScavengeActivity>(_villager->context->activities[_villager->activity]);
    if (!_activity) return false;
    // When the card is already in this state _setState does nothing, so the time and price are
    // refreshed here.
    if (!_setState(State::Scavenging, false)) _updateState();
    raise();
    return true;
}

bool CityVillagerCard::setReady(std::string_view collectLocale, bool playSound) {
    // The long card has no collect button, and false tells the caller that nothing was changed.
    if (_symbolType == SymbolType::MedLong) return false;
    _setState(State::Ready, false);
    if (_collectButton) _collectButton->setText(LocaleManager::text(collectLocale));
    if (playSound) playSelectedSound();
    return true;
}

void CityVillagerCard::setSelected(std::string_view infoLocale, std::string_view useLocale, bool playSound) {
    _setState(State::Selected, false);
    if (_infoButton) _infoButton->setText(LocaleManager::text(infoLocale));
    if (_useButton) _useButton->setText(LocaleManager::text(useLocale));
    raise();
    if (playSound) playSelectedSound();
}

void CityVillagerCard::playSelectedSound() { UiEvents::playSound("kUISelectItem"); }

// What overhangs lies above the next cards.
void CityVillagerCard::raise() {
    // Adding a child that is already there moves it to the end of its parent's list, which is
    // drawn last.
    if (_movie->parent()) _movie->parent()->addChild(_movie);
}

void CityVillagerCard::_updateState() {
    VillagerScreenUtil::updateHealth(_villager, _movie->child<MovieClip>("health"), greenHealth);
    // He may die or be revived while the card is shown. The nested call ends at once, as the state
    // then agrees.
    if (_villager->isDead() != (_state == State::Dead)) _setState(State::Standard, false);
    const bool isBack = isBackFromTrip();
    if (const bool isWaiting = isBack || _villager->gateUnit; isWaiting != _hasRedDot) setRedDot(isWaiting);
    // Time and price appear only in these two states; a ready or selected card needs nothing
    // further.
    if (!_activity || (_state != State::Standard && _state != State::Scavenging)) return;
    if (isBack && _state == State::Scavenging) {
        setReady("scavenge_collect", false);
        // setReady has already run this method for the new state, so there is nothing left to do.
        return;
    }
    // Seconds by the server's clock. At 0 or below the text says that he is returning, and the
    // button is hidden.
    const std::int64_t left = _activity->getFinishTimeSecs() - ServerClock::getOffsetNowFrame();
    UIUtil::setUIText(_movie, "time/timeremaining_txt",
                      left <= 0 ? LocaleManager::text("scavenge_return") : UIUtil::formatHMS(left));
    if (!_hcButton || _state != State::Scavenging) return;
    _hcButton->setVisible(left > 0); // else he is at the gate, and nobody pays for that
    // Asked for at each refresh, because both the cost and what the player can afford may change
    // while the card is in view.
    const CostSet cost = _activity->getFastCompleteCost();
    _hcButton->setPrice(cost.cur.hardC().val);
    colorPrice(*_hcButton, _activity->context->canAffordCostSet(cost));
}

bool CityVillagerCard::isBackFromTrip() const {
    if (!_villager->activity) return false;
    const auto* figure = _city.getUnitOfType<VillagerUnit>(_villager->id);
    // Either sign is enough: a negative start time in the activity, or his figure in the city
    // being ready to collect. The figure may be missing, and then the activity alone decides.
    return (_activity && _activity->startTime < 0) || (figure && figure->canVisuallyCollectScavenging());
}

// ---- in view or not

void CityVillagerCard::updateCull() {
    const movie::Rect view = _screen ? _screen->getScreenRect() : movie::Rect();
    const movie::Rect own{_movie->globalX(), _movie->globalY(), _movie->globalWidth(), _movie->globalHeight()};
    // A view without width or height sets no limit, so a card on the stage then counts as visible.
    const bool isEverywhere = view.width == 0 || view.height == 0;
    _movie->culled = !_movie->stage() || !(isEverywhere || movie::overlap(own, view));
    // Called on each pass out of view, which costs little: without a portrait dispose returns
    // early.
    if (_movie->culled) dispose();
}

void CityVillagerCard::updatePostCull() {
    if (_movie->culled) return;
    // If no portrait could be had, _icon stays null and the next update tries again.
    if (!_icon) _showVillagerIcon();
    _updateState();
}

void CityVillagerCard::_showVillagerIcon() {
    _icon = _city.cityIcons->addVillagerToIcons(_city.getUnitOfType<VillagerUnit>(_villager->id));
    if (_icon)
        CityWorkerIconsHelper::replaceMovieClipWithBitmapFromIcon(_movie->child<MovieClip>("icn_worker").get(), _icon);
}

CityVillagerCard::~CityVillagerCard() {
    if (ScreenManager::instance()) dispose(); // else the whole game is at its end, and the city gone
}

void CityVillagerCard::dispose() {
    // Emptied before anything else, so a second call, as from the destructor after culling, finds
    // nothing to give back.
    CityWorkerIcon* icon = std::exchange(_icon, nullptr);
    // Held weakly, so the card doesn't keep the city's icons alive and can tell when they are
    // gone.
    const auto icons = _icons.lock();
    if (!icon || !icons) return; // at the end of the game the city goes first
    icons->removeVillagerIcon(icon);
    CityWorkerIconsHelper::removeMovieClipBitmap(_movie->child<MovieClip>("icn_worker").get());
}

} // namespace ZOL
