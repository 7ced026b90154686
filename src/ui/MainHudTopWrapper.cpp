#include "ui/MainHudTopWrapper.h"

#include "core/Strings.h"
#include "defs/CommonDefs.h"
#include "net/ServerClock.h"
#include "player/UserManager.h"
#include "ui/LocaleManager.h"
#include "ui/ScreenManager.h"

#include <algorithm>

namespace ZOL {

MainHudTopWrapper* MainHudTopWrapper::_instance = nullptr;

using ResourceType = MainHudTopWrapper::ResourceDisplayType;
using BarType = MainHudTop::BarType;
using TextType = MainHudTop::BarTextType;
using CurrencyType = CurrencySet::CurrencyType;

namespace {

// What a resource is and how it looks.
struct ResourceLook {
    CurrencyType currency;
    BarType barType;
};
constexpr ResourceLook kResources[] = {
    {CurrencyType::Count, BarType::INVALID}, // NONE
    {CurrencyType::hardC, BarType::HARD_CURRENCY},
    {CurrencyType::sSoftC, BarType::SOFT_CURRENCY_SHOOTER},
    {CurrencyType::sEEnergy, BarType::PVE_ENERGY_SHOOTER},
    {CurrencyType::sETicket, BarType::TICKET_SHOOTER},
    {CurrencyType::sPEnergy, BarType::PVP_ENERGY_SHOOTER},
    {CurrencyType::sPTicket, BarType::TICKET_SHOOTER},
    {CurrencyType::caSoftC, BarType::SOFT_CURRENCY_COMBAT},
    {CurrencyType::caEEnergy, BarType::PVE_ENERGY_COMBAT},
    {CurrencyType::caETicket, BarType::TICKET_COMBAT},
    {CurrencyType::caPEnergy, BarType::PVP_ENERGY_COMBAT},
    {CurrencyType::caPTicket, BarType::TICKET_COMBAT},
    {CurrencyType::cSoftC, BarType::SOFT_CURRENCY_CITY},
    {CurrencyType::Count, BarType::HAPPINESS}, // CHAPPY
};

std::int64_t now() { return ServerClock::getOffsetNowSecs(); }

CurrencySet ownedNow(std::int64_t now) {
    const auto defs = CommonDefs::instance();
    return UserManager::user->currency.getCurrencySet(defs ? defs->currencyDef : ZOLCore::CurrencyDef(), now);
}

} // namespace

std::optional<ResourceType> MainHudTopWrapper::typeOfName(std::string_view name) {
    const std::string wanted = Strings::toLower(name);
    if (wanted == "chappy") return ResourceType::CHAPPY;
    for (std::size_t i = 1; i < std::size_t(ResourceType::CHAPPY); i++)
        if (Strings::toLower(CurrencySet::getCurrencyTypeName(kResources[i].currency)) == wanted)
            return ResourceType(i);
    return {};
}

MainHudTopWrapper::MainHudTopWrapper(BaseScreen* parentScreen, const MovieClipPtr& parentMovieClip)
    : _mainHudTop(parentMovieClip) {
    if (parentScreen) _parentScreen = parentScreen->weak_from_this();
    _instance = this;
}

MainHudTopWrapper::~MainHudTopWrapper() {
    if (_instance == this) _instance = nullptr;
}

// ---- what is asked for

void MainHudTopWrapper::set(BaseScreen& screen, Loop loop, const Look& look) {
    _lender.reset();
    _parentScreen = screen.weak_from_this();
    std::erase_if(_asked, [&](const Asked& each) { return each.isClosed() || each.screen.lock().get() == &screen; });
    _asked.push_back({_parentScreen, loop, look});
    const Mode mode = look.mode != Mode::NONE ? look.mode : look.backButton ? Mode::SUB_MED : Mode::SUB_LRG;
    const bool showAvatar = look.avatar && !look.backButton;
    const bool isNewMode = mode != _mode, isNewLoop = loop != activeLoop;
    if (isNewMode) {
        _mode = mode;
        _mainHudTop.setMode(mode);
    }
    if (isNewLoop) {
        activeLoop = loop;
        _mainHudTop.onLoopChange();
    }
    // A change of the PvP energy alone changes nothing, unless another loop's bars were here meanwhile.
    const bool hasNewBars =
        isNewMode || isNewLoop || look.pveEnergy != _showingPveEnergy || (look.pvpEnergy && _mayLackPvpEnergy);
    _showingPveEnergy = look.pveEnergy;
    if (hasNewBars) _updateBars(look.pveEnergy, look.pvpEnergy);
    const bool hasNewAvatar = look.backButton != _showingBackButton || showAvatar != _showingAvatar;
    _showingBackButton = look.backButton;
    _showingAvatar = showAvatar;
    if (hasNewBars || hasNewAvatar) _updateAvatar();
}

bool MainHudTopWrapper::Asked::isClosed() const {
    const auto open = screen.lock();
    return !open || open->destroyed();
}

// A window that says nothing about the bars leaves them to the screen below it, also when the store that was opened
// from there has closed.
void MainHudTopWrapper::goBackToOpenScreen() {
    if (_asked.empty() || !_asked.back().isClosed()) return;
    std::erase_if(_asked, [](const Asked& each) { return each.isClosed(); });
    if (_asked.empty()) return;
    const Asked last = _asked.back();
    set(*last.screen.lock(), last.loop, last.look);
}

void MainHudTopWrapper::setMode(Mode mode, bool showBackButton, bool showAvatar, bool showPveEnergy) {
    if (mode == _mode) return;
    _mode = mode;
    _showingBackButton = showBackButton;
    _showingAvatar = showAvatar;
    _mainHudTop.setMode(mode);
    _updateBars(showPveEnergy, false);
    _updateAvatar();
}

void MainHudTopWrapper::setLoop(Loop loop) {
    _lender.reset();
    if (loop != activeLoop) {
        activeLoop = loop;
        _mayLackPvpEnergy = true;
        _updateBars(_showingPveEnergy, false);
        _updateAvatar();
    }
    _mainHudTop.onLoopChange();
}

void MainHudTopWrapper::lendTo(Loop loop) {
    const Lender lender{activeLoop, _showingPvpEnergy};
    setLoop(loop);
    _lender = lender;
}

void MainHudTopWrapper::giveBack() {
    if (!_lender) return;
    const Lender lender = *_lender;
    setLoop(lender.loop);
    if (lender.showsPvpEnergy) _updateBars(_showingPveEnergy, true);
}

// ---- amounts

MainHudTopWrapper::Slots MainHudTopWrapper::slotsFor(Mode mode, Loop loop, bool showPveEnergy, bool showPvpEnergy) {
    struct LoopTypes {
        ResourceType money, pve, pvp;
    };
    LoopTypes types;
    switch (loop) {
    case Loop::City: types = {ResourceType::CSOFTC, ResourceType::CHAPPY, ResourceType::NONE}; break;
    case Loop::CombatArmy: types = {ResourceType::CASOFTC, ResourceType::CAEENERGY, ResourceType::CAPENERGY}; break;
    case Loop::Shooter: types = {ResourceType::SSOFTC, ResourceType::SEENERGY, ResourceType::SPENERGY}; break;
    case Loop::Meta: types = {ResourceType::NONE, ResourceType::NONE, ResourceType::NONE}; break;
    default: return {};
    }
    const ResourceType pve = showPveEnergy ? types.pve : ResourceType::NONE,
                       pvp = showPvpEnergy ? types.pvp : ResourceType::NONE;
    if (mode == Mode::SUB_MED)
        return {pve != ResourceType::NONE ? pve : pvp, types.money, ResourceType::HARDC, ResourceType::NONE};
    // The city's morale is always there.
    return {types.money, ResourceType::HARDC, pvp, loop == Loop::City ? types.pve : pve};
}

void MainHudTopWrapper::_updateBars(bool showPveEnergy, bool showPvpEnergy) {
    _showingPvpEnergy = showPvpEnergy;
    if (showPvpEnergy) _mayLackPvpEnergy = false;
    _arrayResourceDisplayType = slotsFor(_mode, activeLoop, showPveEnergy, showPvpEnergy);
    const std::int64_t time = now();
    const CurrencySet owned = ownedNow(time);
    for (int i = 0; i < MainHudTop::sNumberResourceBar; i++) {
        MainHudTop::BarData data;
        data.delegateOnClick = [this, i](bool) { _onResourceBarClick(_arrayResourceDisplayType[std::size_t(i)]); };
        data.enabled = true;
        _mainHudTop.updateBarData(i, _getHudBarData(_arrayResourceDisplayType[std::size_t(i)], owned, time, data),
                                  true);
    }
}

MainHudTop::BarData MainHudTopWrapper::_getHudBarData(ResourceDisplayType barType, const CurrencySet& currencySet,
                                                      std::int64_t now, MainHudTop::BarData data) const {
    data.visible = barType != ResourceType::NONE;
    if (barType == ResourceType::NONE) return data;
    const ResourceLook& resource = kResources[std::size_t(barType)];
    data.barType = resource.barType;
    if (barType == ResourceType::CHAPPY) {
        const std::optional<Morale> morale = MainHudTopWrapper::morale();
        data.visible = morale.has_value();
        if (!morale) return data;
        const std::int64_t value = std::clamp<std::int64_t>(morale->value, 0, 100);
        data.progressBarVisible = true;
        data.progressBarValue = float(value) / 100;
        data.textType = TextType::TEXT;
        data.textString = std::to_string(value) + "%";
        data.barHappyType = value >= morale->happyFrom ? MainHudTop::BarHappyType::HAPPY
                            : value <= morale->sadUpTo ? MainHudTop::BarHappyType::ANGRY
                                                       : MainHudTop::BarHappyType::MEH;
        return data;
    }
    const std::int64_t value = currencySet.getCurrency(resource.currency).val + _arrayDelayAmount[std::size_t(barType)];
    if (ZOLCore::EnergyKind::find(resource.currency)) {
        data.textType = TextType::TEXT;
        data.textString = energyText(resource.currency, currencySet, value, now);
    } else {
        data.textType = TextType::VALUE;
        data.textValue = value;
    }
    return data;
}

std::string MainHudTopWrapper::energyText(CurrencyType type, const CurrencySet& owned, std::int64_t value,
                                          std::int64_t now) const {
    const ZOLCore::EnergyKind& kind = *ZOLCore::EnergyKind::find(type);
    const auto defs = CommonDefs::instance();
    const std::int64_t period = defs ? (defs->currencyDef.*kind.rule).recoverySeconds : 0;
    const std::int64_t nextAt = period + (UserManager::user->currency.*kind.state).time;
    return LocaleManager::text(value != 0 ? "energy_current_over_energy_max" : "energy_current_over_energy_max_time",
                               {{"value", value},
                                {"total", CurrencySet::getEnergyMax(type, owned)},
                                {"time_remaining", std::max<std::int64_t>(0, nextAt - now)}});
}

void MainHudTopWrapper::addDelayAmount(ResourceDisplayType displayType, std::int64_t valueDelta) {
    if (displayType >= ResourceType::NONE && displayType < ResourceType::_Length)
        _arrayDelayAmount[std::size_t(displayType)] += valueDelta;
}

MovieClipPtr MainHudTopWrapper::getResourceBarMovieClip(ResourceDisplayType displayType) const {
    const auto slot = std::ranges::find(_arrayResourceDisplayType, displayType);
    return slot == _arrayResourceDisplayType.end()
               ? nullptr
               : _mainHudTop.getBarMovieClip(int(slot - _arrayResourceDisplayType.begin()));
}

// ---- the player

MainHudTop::AvatarData MainHudTopWrapper::helperGatherAvatarData(Loop loop, MainHudTop::DelegateOnClick onSetupClick,
                                                                 MainHudTop::DelegateOnClick onPlayerNameClick,
                                                                 bool showBackButton, bool showAvatar,
                                                                 MainHudTop::DelegateOnClick onAvatarClick) {
    const User& user = *UserManager::user;
    const TeamLevel::TeamLevelDisplayInfo team = UserManager::getTeamDisplayInfo();
    MainHudTop::AvatarData data;
    data.avatarVisible = showAvatar;
    data.backButtonVisible = showBackButton;
    data.setupEnabled = onSetupClick != nullptr;
    data.delegateOnSetupClick = std::move(onSetupClick);
    data.delegateOnPlayerNameClick = std::move(onPlayerNameClick);
    data.delegateOnAvatarClick = std::move(onAvatarClick);
    data.playerName = user.name;
    if (!user.clanID.empty()) data.clanName = clanName();
    data.level = std::to_string(team.level);
    data.progressXP = team.Progress();
    data.metaScore = loop == Loop::Shooter      ? user.getScaledShooterMetaScore()
                     : loop == Loop::CombatArmy ? user.getScaledCombatMetaScore()
                     : loop == Loop::City       ? user.getScaledCityMetaScore()
                                                : 0;
    return data;
}

void MainHudTopWrapper::_updateAvatar() {
    const auto showPlayer = [](bool) { openPlayerInfo(UserManager::user->userID(), {}, {}); };
    const auto openSettings = [](bool enabled) {
        if (enabled) ScreenManager::instance()->addScreenAtRoot(makeSettings());
    };
    _mainHudTop.updateAvatar(
        helperGatherAvatarData(activeLoop, openSettings, showPlayer, _showingBackButton, _showingAvatar, showPlayer),
        true); // the layout's frames show and hide things themselves
}

void MainHudTopWrapper::update(float deltaTime) {
    goBackToOpenScreen();
    _updateAvatar();
    const std::int64_t time = now();
    const CurrencySet owned = ownedNow(time);
    for (int i = 0; i < MainHudTop::sNumberResourceBar; i++)
        if (auto shown = _mainHudTop.getBarData(i))
            _mainHudTop.updateBarData(
                i, _getHudBarData(_arrayResourceDisplayType[std::size_t(i)], owned, time, std::move(*shown)), false);
    _mainHudTop.update(deltaTime);
    moveIcons(deltaTime);
}

// ---- presses

void MainHudTopWrapper::_onResourceBarClick(ResourceDisplayType barType) {
    const auto parent = _parentScreen.lock();
    if (!parent) return;
    switch (barType) {
    case ResourceType::HARDC: openStore(*parent, activeLoop, "iap"); break;
    case ResourceType::SSOFTC:
    case ResourceType::CASOFTC:
    case ResourceType::CSOFTC: openStore(*parent, activeLoop, "currency"); break;
    case ResourceType::SEENERGY:
    case ResourceType::SPENERGY:
    case ResourceType::CAEENERGY:
    case ResourceType::CAPENERGY: openEnergyPopup(*parent, barType, -1); break;
    case ResourceType::CHAPPY: openMorale(*parent); break;
    default: break;
    }
}

} // namespace ZOL
