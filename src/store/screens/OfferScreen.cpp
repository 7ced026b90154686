#include "store/screens/OfferScreen.h"

#include "cards/screens/LargeCards.h"
#include "cards/screens/SHCardFullScreen.h"
#include "core/Culture.h"
#include "core/Log.h"
#include "core/WhileAlive.h"
#include "player/UserManager.h"
#include "store/screens/StoreScreen.h"
#include "ui/LocaleManager.h"
#include "ui/PopupScreen.h"
#include "ui/PriceColor.h"
#include "ui/ScreenManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

namespace ZOL {

SCREEN_TYPE(OfferScreen);
DESCRIBE(OfferScreen::OfferScreenCreationParams, FIELD(campaign));

using movie::MovieClip;

// ---- a weapon that was lent

std::shared_ptr<OfferDocumentWeapon> OfferDocumentWeapon::factory(const CampaignRef& shooterCampaignDef) {
    if (!shooterCampaignDef || !shooterCampaignDef->trial) return nullptr;
    const ShooterCampaignDef::Trial& trial = *shooterCampaignDef->trial;
    const auto weapon = std::make_shared<WeaponData>(
        "", WeaponData::MakeClientData(trial.weaponId.view(), trial.xp, trial.evo, trial.rarity));
    weapon->postInit();
    return weapon->def ? std::make_shared<OfferDocumentWeapon>(weapon, shooterCampaignDef) : nullptr;
}

std::vector<const char*> OfferDocumentWeapon::movies() const {
    return {"UI/ComponentsGlobal.swf", "UI/ComponentsShooter_shared.swf", "UI/ComponentsCards_shared.swf"};
}

void OfferDocumentWeapon::createMainMovieClip(const MovieClipPtr& mainMovie) const {
    if (const auto place = mainMovie->child<MovieClip>("anchor_sh"))
        place->addChild(CardWeaponLrgClass(*_weaponData).getClip(false, false));
}

std::string OfferDocumentWeapon::getHeaderText() const { return LocaleManager::text("sw_offer_header"); }
std::string OfferDocumentWeapon::getTitleText() const { return LocaleManager::text("sw_offer_title"); }
std::string OfferDocumentWeapon::getInfoText() const { return LocaleManager::text(trial().localeKey.view()); }
std::string OfferDocumentWeapon::getOldAmountText() const {
    return trial().prevcost > 0 ? Culture::number(trial().prevcost) : "";
}
std::string OfferDocumentWeapon::getSavingsText() const {
    return LocaleManager::text("sw_offer_savings", {{"factor", trial().saving}});
}
std::string OfferDocumentWeapon::getPopupHeaderText() const { return LocaleManager::text("sw_offer_popup_header"); }
std::string OfferDocumentWeapon::getPopupBodyText() const { return LocaleManager::text("sw_offer_popup_body"); }

InfoStatData OfferDocumentWeapon::stat(const char* icon, const char* name, const char* value) const {
    const ObjectRef numbers = _weaponData->statsDef ? _weaponData->statsDef->weaponObj : nullptr;
    return {.iconPath = icon,
            .text = LocaleManager::text(name),
            .value = LocaleManager::text(value, {{"curWeapon", Value(numbers)}})};
}
InfoStatData OfferDocumentWeapon::getStat0() const {
    return stat("UI/KestroComponents_shared.swf:IconPower_shared", "component_stat_power_atk",
                "component_power_atk_value");
}
InfoStatData OfferDocumentWeapon::getStat1() const {
    return stat("UI/ComponentsShooter_shared.swf:Icon_SH_Stat_Ammo", "component_stat_ammo", "component_clip_value");
}

bool OfferDocumentWeapon::checkOfferStillValid() const {
    return _shooterCampaignDef->trial && !UserManager::shUser()->ownsWeapon(trial().weaponId.view());
}

bool OfferDocumentWeapon::canPay() const {
    CurrencySet price;
    price.setCurrency(CurrencySet::CurrencyType::hardC, trial().cost);
    return UserManager::user->hasEnoughCurrency(price);
}

void OfferDocumentWeapon::onBuyButton(BaseScreen& screen) {
    // He may look for gems in the store, and decide there to go without it.
    const auto isWanted = [offer = screen.weak_from_this()] { return !offer.expired() && !offer.lock()->destroyed(); };
    UserManager::shUser()
        ->purchaseTrialWeapon(_shooterCampaignDef->id, isWanted)
        ->done(whileAlive(&screen,
                          [&screen, self = shared_from_this()] {
                              BaseScreen* parent = screen.getParent();
                              screen.destroyScreen();
                              if (parent) self->onBought(*parent);
                          }))
        ->fail([] { Log::Info("Offer document weapon purchased failed"); });
}

// Asks whether he takes it along at once, and shows it either way.
void OfferDocumentWeapon::onBought(BaseScreen& parent) const {
    const WeaponRef bought = UserManager::shUser()->findWeapon(trial().weaponId.view());
    const std::function<void()> reveal = whileAlive(&parent, [&parent, shown = _weaponData] {
        parent.addChild(SHCardFullScreen::factory(SHCardFullScreen::SHCreationParams::factory(*shown)));
    });
    const std::string name = bought ? LocaleManager::text(bought->def->name.view()) : "";
    const auto question =
        PopupScreen::factory({.heading = LocaleManager::text("s_offer_screen_equip_heading"),
                              .body = LocaleManager::text("s_offer_screen_equip_body", {{"weapon", name}}),
                              .flags = PopupScreen::kShowYesButton | PopupScreen::kShowNoButton,
                              .bgCancel = false}, // a tap too many isn't an answer
                             true);
    question->addResponseCallback([bought, reveal](unsigned answer) {
        if (bought && answer == PopupScreen::kActionYes) UserManager::shUser()->equipWeapon(bought.get());
        reveal();
    });
    parent.addChild(question);
}

// ---- the window

std::shared_ptr<OfferScreen> OfferScreen::factory(std::shared_ptr<OfferDocument> document) {
    return UIUtil::createScreen<OfferScreen>("UI/Global_CardModal_Offer.swf:Global_CardModal_Offer", true,
                                             Params{{}, std::move(document), ""});
}

std::shared_ptr<OfferScreen> OfferScreen::factoryWeapon(const OfferDocumentWeapon::WeaponRef& weaponData,
                                                        const OfferDocumentWeapon::CampaignRef& shooterCampaignDef) {
    return factory(std::make_shared<OfferDocumentWeapon>(weaponData, shooterCampaignDef));
}

void OfferScreen::onMovieLoaded() {
    const Params& given = params<Params>();
    _document = given.document
                    ? given.document
                    : OfferDocumentWeapon::factory(ShooterDefs::instance()->campaignMissions[given.campaign]);
    if (!_document) {
        destroyOnUpdate = true;
        return;
    }
    for (const char* file : _document->movies()) keepMovie(file);
    _buyButton = UIUtil::createButton(_movie, "buy_btn", [this] { _document->onBuyButton(*this); });
    _buyButton->waitToBeSeen();
    _document->createMainMovieClip(_movie);
    _updateView();
    openWindow(_document->getHeaderText());
}

void OfferScreen::_updateView() {
    UIUtil::setUIText(_movie, "confirm_txt", _document->getTitleText());
    UIUtil::setUIText(_movie, "info_txt", _document->getInfoText());
    UIUtil::setUIText(_movie, "old_txt_amount", _document->getOldAmountText());
    UIUtil::setUIText(_movie, "saving_txt", _document->getSavingsText());
    const bool isSale = !_document->getOldAmountText().empty();
    for (const char* part : {"old_icn", "old_txt_amount", "old_line", "saving_txt", "saving_star"})
        UIUtil::setUIVisible(_movie, part, isSale);
    const Button::Currency currency = _document->getCurrency();
    if (_buyButton) {
        _buyButton->setText(LocaleManager::text("sw_offer_buy"));
        _buyButton->setPrice(_document->getAmount(), currency);
        colorPrice(*_buyButton, _document->canPay());
        _buyButton->setEnabled(_document->getEnabled());
        _buyButton->soundEnabled = "kUIHardCurrencyBuy";
        if (const MovieClipPtr place = find("alone_btn"); place && !isSale) _buyButton->movieClip()->setX(place->x());
    }
    if (const auto icon = _movie->child<MovieClip>("old_icn"))
        icon->gotoAndStop(currency == Button::Currency::CS   ? "cs"
                          : currency == Button::Currency::CA ? "ca"
                          : currency == Button::Currency::SH ? "sh"
                                                             : "gems");
    InfoPanelStat::update(_movie->child<MovieClip>("stat0"), _document->getStat0());
    InfoPanelStat::update(_movie->child<MovieClip>("stat1"), _document->getStat1());
}

void OfferScreen::onNavFocusAdded() {
    if (_document && !_document->checkOfferStillValid()) close();
}

// ---- nobody leaves it by accident

void OfferScreen::_askToLeave(std::function<void()> leave) {
    UIUtil::ConfirmationPanel(this, _document->getPopupHeaderText(), _document->getPopupBodyText(),
                              whileAlive(this, std::move(leave)));
}

void OfferScreen::onBackPressed() {
    _askToLeave([this] { close(); });
}

void OfferScreen::onUpdate(float) {
    const ScreenManager& screens = *ScreenManager::instance();
    _guard(screens.getFirstScreen<StoreScreen>() ? screens.getFirstScreen<HubScreen>() : nullptr);
}

void OfferScreen::_guard(HubScreen* hub) {
    if ((_guardOfHub ? _guardOfHub->hub : nullptr) == hub) return;
    if (_guardOfHub && ScreenManager::instance()->getFirstScreen<HubScreen>() == _guardOfHub->hub) {
        _guardOfHub->hub->onCanPreSelectTabs.erase(_guardOfHub->tabs);
        _guardOfHub->hub->onCanPreSelectChat.erase(_guardOfHub->chat);
    }
    _guardOfHub.reset();
    if (!hub) return;
    const auto leaveFor = [this](std::function<void(HubScreen&)> next) {
        _askToLeave([this, next = std::move(next)] {
            destroyScreen();
            if (HubScreen* open = ScreenManager::instance()->getFirstScreen<HubScreen>()) next(*open);
        });
        return false;
    };
    auto& tabs = hub->onCanPreSelectTabs;
    auto& chat = hub->onCanPreSelectChat;
    _guardOfHub = {
        hub,
        tabs.insert(tabs.end(),
                    [leaveFor](HubScreen::TabStates tab) {
                        return tab == HubScreen::State_Store ||
                               leaveFor([tab](HubScreen& open) { open._trySetTabState(tab); });
                    }),
        chat.insert(chat.end(), [leaveFor] { return leaveFor([](HubScreen& open) { open._OpenChatScreen(); }); })};
}

void OfferScreen::onDestroy() { _guard(nullptr); }

} // namespace ZOL
