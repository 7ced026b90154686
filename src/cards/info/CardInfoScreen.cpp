#include "cards/info/CardInfoScreen.h"

#include "cards/info/CardInfoDocumentGear.h"
#include "core/Culture.h"
#include "core/NumberText.h"
#include "core/Reflect.h"
#include "hub/HubScreen.h"
#include "platform/movie/TextField.h"
#include "player/ShooterUser.h"
#include "player/UserManager.h"
#include "ui/CardClipUtil.h"
#include "ui/LocaleManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

#include <algorithm>

namespace ZOL {

DESCRIBE(CardInfoScreen::CardInfoScreenCreationParams, FIELD(card), FIELD(weapon), FIELD(armor), FIELD(mission));
SCREEN_TYPE(CardInfoScreen);

using movie::MovieClip;
using Status = GearSlot::Status;

// ---- whose page it is

CardInfoScreen::ScreenRef CardInfoScreen::factory(std::shared_ptr<CardInfoDocument> document,
                                                  std::optional<Footer> footer) {
    return UIUtil::createScreen<CardInfoScreen>(kMovie, true,
                                                {.document = std::move(document), .footer = std::move(footer)});
}

CardInfoScreen::ScreenRef CardInfoScreen::factoryUnit(const ZOLCore::CardDefRef& cardDef,
                                                      CardInfoDocumentUnit::UnitCardRenewCallback cardRenew) {
    return factory(CardInfoDocumentUnit::factory(cardDef, std::move(cardRenew)));
}

CardInfoScreen::ScreenRef CardInfoScreen::factoryWeapon(const std::shared_ptr<WeaponData>& weaponData,
                                                        std::string uiInventoryFilter, std::optional<Footer> footer) {
    return factory(std::make_shared<CardInfoDocumentWeapon>(weaponData, weaponData->def, std::move(uiInventoryFilter)),
                   std::move(footer));
}
CardInfoScreen::ScreenRef CardInfoScreen::factoryWeapon(const std::shared_ptr<const ShooterWeaponsDef>& weaponDef) {
    return factory(std::make_shared<CardInfoDocumentWeapon>(nullptr, weaponDef, ""));
}

CardInfoScreen::ScreenRef CardInfoScreen::factoryArmor(const std::shared_ptr<ArmorData>& armorData,
                                                       std::string slotType, std::optional<Footer> footer) {
    return factory(std::make_shared<CardInfoDocumentArmor>(armorData, armorData->def, std::move(slotType)),
                   std::move(footer));
}
CardInfoScreen::ScreenRef CardInfoScreen::factoryArmor(const std::shared_ptr<const ShooterArmorDef>& armorDef) {
    return factory(std::make_shared<CardInfoDocumentArmor>(nullptr, armorDef, ""));
}

std::shared_ptr<CardInfoDocument> CardInfoScreen::makeDocument(const Params& params) {
    if (params.document) return params.document;
    if (!params.card.empty()) return CardInfoDocumentUnit::factory(CardClipUtil::getUserCard(params.card));
    const ShooterUser& shooter = *UserManager::shUser();
    if (const auto weapon = ShooterDefs::instance()->getWeaponDef(params.weapon))
        return std::make_shared<CardInfoDocumentWeapon>(shooter.findWeapon(params.weapon), weapon,
                                                        weapon->uiInventoryFilter.str());
    if (const auto armor = ShooterArmorDefs::instance()->getDef(params.armor))
        return std::make_shared<CardInfoDocumentArmor>(shooter.findArmor(params.armor), armor, armor->slot.str());
    return nullptr;
}

std::optional<CardInfoScreen::Footer> CardInfoScreen::makeFooterData(const Params& params) {
    const auto mission = ShooterDefs::instance()->campaignMissions[params.mission];
    if (params.footer || !mission) return params.footer;
    const SHPowerGateInfo gate = UserManager::shUser()->getPowerGateInfo(*mission);
    if (PowerWarningDocumentShooter::getPowerWarningStateFromInfo(gate) == PowerWarningScreen::PowerWarningState::NONE)
        return std::nullopt; // he is strong enough
    return Footer(PowerWarningDocumentShooter(gate), {}, mission);
}

// ---- its parts

void CardInfoScreen::onMovieLoaded() {
    _document = makeDocument(params<Params>());
    _footer = makeFooterData(params<Params>());
    makeFooter();
    if (!_document) return;
    _document->onConstruction();
    makeHeader();
    makeMain();
    makeInfo();
    _updateContents(true);
}

void CardInfoScreen::makeHeader() {
    if (const auto power = find("header/card_power"))
        power->gotoAndStop(_document->getHeaderHasEnergy() ? "energy_power" : "power");
    const auto arrow = [this](const char* name, bool next) {
        return std::make_unique<Button>(find(name), [this, next](bool enabled) {
            if (enabled) _onHeaderNavigate(next);
        });
    };
    _headerPrevButton = arrow("header/button_arrow_prev", false);
    _headerNextButton = arrow("header/button_arrow_next", true);
    _promoteButton = std::make_unique<Button>(find("promote/card_promote_btn"),
                                              [this](bool enabled) { _document->onPromoteButton(*this, enabled); });
    _promoteButton->setText(LocaleManager::text("card_info_promote"));
    UIUtil::setUIText(_movie, "promote/card_locked/txt", LocaleManager::text("card_info_locked"));
}

void CardInfoScreen::makeMain() {
    using CardType = CardInfoDocument::CardType;
    for (const char* holder : {"main_unit", "main_weapon", "weapon3d", "main_armour"})
        UIUtil::setUIVisible(_movie, holder, false);
    const CardType type = _document->getMainCardType();
    const char* name = type == CardType::UNIT     ? "main_unit"
                       : type == CardType::WEAPON ? "main_weapon"
                       : type == CardType::ARMOR  ? "main_armour"
                                                  : nullptr;
    const MovieClipPtr main = name ? find(name) : nullptr;
    const int slots = !main ? 0 : type == CardType::ARMOR ? 2 : 6;
    for (int i = 0; i < slots; ++i) _arrayGearSlot.push_back(gearSlotFactory(*main, "gear" + std::to_string(i), i));
    _document->createMainMovieClip(main, find("weapon3d"));
}

std::unique_ptr<GearSlot> CardInfoScreen::gearSlotFactory(const MovieClip& gearSlotParent, const std::string& clipName,
                                                          int index) {
    return std::make_unique<GearSlot>(gearSlotParent.child<MovieClip>(clipName),
                                      [this, index](Status status) { _onGearSlot(status, index); });
}

void CardInfoScreen::makeInfo() {
    _btnStats = UIUtil::createButton(_movie, "info/info_stats/card_stats_btn", LocaleManager::text("card_info_stats"),
                                     [this] { _document->onBtnStatsClick(*this); });

    if (const auto panel = find("info/info_level")) panel->gotoAndStop("open"); // which alone has the parts
    const MovieClipPtr level = find("info/info_level/level_stats");
    UIUtil::setUIText(level, "txt", LocaleManager::text("card_info_level"));
    _level = UIFlexLayout::factoryNTextUnderText(find<movie::TextField>("info/info_level/level_stats/level_txt"),
                                                 UIFlexLayout::Alignment::Left, 2, 0,
                                                 UIFlexLayout::ItemAlignmentVertical::Bottom);
    _level.changeColor({0.8f, 0.8f, 0.8f, 1}, 1);
    _level.changeSize(0.7f, 1);
    _xpBar.emplace(level, "xp_bar", [this](bool enabled) {
        if (enabled) return _document->onBtnAddXPClick(*this);
        tellRequirements(_hasNextStar ? LocaleManager::text("requirements_level") : "");
    });
    _dnaBar.emplace(find("info/info_evo/evo_stats"), "rank_bar", [this](bool enabled) {
        if (enabled) return _document->onBtnAddDNAClick(*this);
        if (_infoButtonFind) return _document->onInfoFindButton(*this, _btnEvolve->enabled()); // not his yet
        tellRequirements("");
    });
    _btnEvolve = std::make_unique<Button>(find("info/info_evo/card_evolve_btn"), [this](bool enabled) {
        if (_infoButtonFind)
            _document->onInfoFindButton(*this, enabled);
        else
            _document->onInfoEvolveButton(*this, enabled);
    });
}

void CardInfoScreen::makeFooter() {
    using Panel = PowerWarningScreen::PowerWarningPanel;
    UIUtil::setUIVisible(_movie, "footer", _footer.has_value());
    if (!_footer) return;
    _noTabs.emplace();
    const MovieClipPtr footer = find("footer");
    _panelA = Panel::factory(footer, "power_current");
    _panelB = Panel::factory(footer, "power_recommended");
    const ButtonData& start = _footer->startButton;
    _startButton = UIUtil::createButton(footer, "card_evolve_btn", start.label, start.cb, start.cbDisabled);
    _startButton->setTextAmount(start.textAmount);
    _startButton->setCurrency(start.currency);
    _startButton->setVisible(!start.label.empty());
}

// ---- what they show

void CardInfoScreen::_updateContents(bool newCard) {
    if (!_document || destroyed()) return;
    updateHeader();
    showPower(newCard);
    _document->updateMainMovieClip();
    for (std::size_t i = 0; i < _arrayGearSlot.size(); ++i) {
        const auto slot = _document->getMainGearSlotData(int(i));
        _arrayGearSlot[i]->update(slot.iconPath, slot.rarity, slot.status, !newCard);
        _arrayGearSlot[i]->setVisible(!slot.iconPath.empty()); // where nothing is ever worn there is no slot
    }
    const bool locked = _document->getLocked();
    updateRank(locked);
    updateLevel(locked);
    showStat("info/info_stats/stat_0", _document->getStat0());
    showStat("info/info_stats/stat_1", _document->getStat1());
    _btnStats->setEnabled(_document->getStatsButtonEnabled());
    updateEvolution(locked);
    updateFooter();
}

void CardInfoScreen::updateHeader() {
    const auto role = find("header/anchor_role");
    if (role) GlobalUI::putIcon(role, _document->getRoleIcon());
    UIUtil::setUIText(_movie, "header/card_name_text", _document->getHeaderName());
    UIUtil::setUIText(_movie, "header/card_power/card_energy_text", _document->getHeaderEnergy());
    const auto setIcon = [this](const char* name, const std::string& icon) {
        const auto holder = UIUtil::findUIElem<MovieClip>(_movie, std::string("header/card_power/") + name);
        return icon.empty() ? nullptr : GlobalUI::putIcon(holder, icon);
    };
    setIcon("icn_card_power", _document->getHeaderPowerIconPath());
    if (const auto cost = setIcon("icn_card_energy", _document->getHeaderEnergyIconPath())) cost->gotoAndStop("card");
}

void CardInfoScreen::updateRank(bool locked) {
    GlobalUI::setRarityText(find("rankname"), _document->getRarity());
    for (Button* arrow : {_headerPrevButton.get(), _headerNextButton.get()}) arrow->setVisible(!locked);
    UIUtil::setUIVisible(_movie, "promote/card_locked", locked);
    const bool ready = _document->getPromoteButtonEnabled();
    _promoteButton->setVisible(!locked);
    _promoteButton->setEnabled(ready);
    _promoteButton->setCtaState(ready ? Button::CtaState::ANIMATED : Button::CtaState::OFF);
}

void CardInfoScreen::updateLevel(bool locked) {
    if (const auto panel = find("info/info_level")) panel->gotoAndStop(locked ? "locked" : "open");
    const auto level = _document->getInfoLevelNum(), xp = _document->getXPBarText();
    _level.changeText(level.have, 0);
    _level.changeText(level.of, 1);
    _xpBar->bar().setTextA(xp.have);
    _xpBar->bar().setTextB(xp.of);
    _xpBar->bar().setAmountNormalised(_document->getInfoLevelBarPercentage());
    const bool learns = _document->getInfoLevelBarButtonEnabled();
    _xpBar->button().setEnabled(learns);
    _xpBar->button().setCtaState(learns && _document->hasXPItems() ? Button::CtaState::ANIMATED
                                                                   : Button::CtaState::INIT);
}

// Without its unit; 0 for words.
static std::string leadingNumber(const std::string& text) {
    const std::string number = text.substr(0, text.find_first_not_of("0123456789.,"));
    return number.empty() ? "0" : number;
}

void CardInfoScreen::showStat(const char* row, const CardStatManager::CardStat& stat) {
    const MovieClipPtr clip = find(row);
    if (!clip) return;
    GlobalUI::putIcon(clip->child<MovieClip>("icn_stat"), stat.icon);
    UIUtil::setUIText(clip, "txt", stat.value.empty() ? "–" : leadingNumber(stat.value));
}

void CardInfoScreen::updateEvolution(bool locked) {
    const auto info = _document->getInfoEvolve();
    const auto needed = find("info/info_evo/evo_stats/card_evo_icn");
    if (needed && !info.iconPath.empty() && !needed->child(info.iconPath)) {
        needed->removeAllChildren(); // a card's tags are drawn there
        GlobalUI::putIcon(needed, info.iconPath);
    }
    constexpr int kMaxStars = 6;
    GlobalUI::updateStars(find("info/info_evo/evo_stats/evo_stars"), info.starCountPrevious, info.starCountCurrent,
                          kMaxStars, false);
    _dnaBar->bar().setTextA(info.barTextDNAA);
    _dnaBar->bar().setTextB(info.barTextDNAB);
    _dnaBar->bar().setAmountNormalised(info.barPercentageDNA);
    _dnaBar->bar().setEnabled(info.btnEnabledAddDNA);
    _hasNextStar = !info.barTextDNAB.empty();
    _dnaBar->button().setEnabled(info.btnEnabledAddDNA && _hasNextStar);

    _infoButtonFind = locked;
    _btnEvolve->setText(LocaleManager::text(locked ? "card_info_find" : "card_info_evolve"));
    _btnEvolve->setEnabled(locked ? info.btnEnabledFind : info.btnEnabledAddXP);
    _btnEvolve->setCtaState(!locked && info.btnEnabledAddXP ? Button::CtaState::ANIMATED : Button::CtaState::OFF);
}

// A whole number, with marks between its thousands.
static float powerIn(std::string shown) {
    std::erase_if(shown, [](char c) { return c < '0' || c > '9'; });
    return float(NumberText::tryParse<double>(shown).value_or(0));
}

// What has just become better counts up to it.
void CardInfoScreen::showPower(bool newCard) {
    const float power = powerIn(_document->getHeaderPower());
    if (newCard || power <= _power.shown)
        _power = {power, power, 0};
    else if (power != _power.to)
        _power = {_power.shown, power, power - _power.shown};
    UIUtil::setUIText(_movie, "header/card_power/card_power_text",
                      _power.shown < _power.to ? Culture::number(std::int64_t(_power.shown))
                                               : _document->getHeaderPower());
}

void CardInfoScreen::updateFooter() {
    if (!_footer) return;
    auto& [current, required, start, campaign] = *_footer;
    current.value = _document->getHeaderPower();
    current.powerWarningState =
        campaign
            ? PowerWarningDocumentShooter::calculatePowerWarningState(*campaign)
            : PowerWarningDocumentCombat::calculatePowerWarningState(powerIn(required.value), powerIn(current.value));
    _panelA->update(current);
    _panelB->update(required);
}

// ---- what happens

void CardInfoScreen::_onGearSlot(GearSlot::Status status, int index) {
    _document->onMainGearButton(*this, status != Status::EMPTY, index);
}

void CardInfoScreen::onDataChange() {
    if (!_document || destroyed()) return;
    _document->onDataChange();
    _updateContents(false);
}

void CardInfoScreen::tellRequirements(const std::string& missing) {
    const bool isBest = missing.empty();
    UIUtil::InfoPanel(this, isBest ? _document->getHeaderName() : LocaleManager::text("requirements"),
                      isBest ? LocaleManager::text("requirements_max") : missing);
}

void CardInfoScreen::_onHeaderNavigate(bool next) {
    if (_document->onHeaderNavigation(next)) _updateContents(true);
}

void CardInfoScreen::onUpdate(float dt) {
    constexpr float kCounts = 0.8f; // s
    if (!_document) return;
    _document->onUpdate(dt);
    if (_power.shown >= _power.to) return;
    _power.shown = std::min(_power.to, _power.shown + _power.way * dt / kCounts);
    showPower(false);
}

void CardInfoScreen::onDestroy() {
    if (_document) _document->onDestroy();
    _noTabs.reset();
}

void CardInfoScreen::onNavFocusAdded() {
    if (!_document) return;
    _document->setMainHudTop(*this);
    _document->onNavFocusAdded();
    showScreen(true);
}

void CardInfoScreen::onNavFocusRemoved() {
    if (_document) _document->onNavFocusRemoved();
}

void CardInfoScreen::onChildDestroyed(BaseScreen& screen) {
    BaseScreen::onChildDestroyed(screen);
    onDataChange();
}

} // namespace ZOL
