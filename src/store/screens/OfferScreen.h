// Sells one thing for keeps: what it is, what it can do, what it costs now and cost before. Whoever leaves is asked
// once.
//     screens.addScreenAtNav(OfferScreen::factoryWeapon(weapon, campaign)); // the one that a hunt has lent
// Data and scripts open it by its name, with {"campaign": "shtrial"}.
#pragma once

#include "core/Reflected.h"
#include "hub/HubScreen.h"
#include "player/ShooterUser.h"
#include "ui/InfoPanelStat.h"
#include "ui/TemplateModalScreen.h"

#include <list>
#include <optional>

namespace ZOL {

// What is offered: all texts, prices and actions.
class OfferDocument {
public:
    virtual ~OfferDocument() = default;

    virtual std::vector<const char*> movies() const = 0; // that its pictures come from
    virtual void createMainMovieClip(const MovieClipPtr& mainMovie) const = 0;
    virtual std::string getHeaderText() const = 0;
    virtual std::string getTitleText() const = 0;
    virtual std::string getInfoText() const = 0;
    virtual std::string getOldAmountText() const = 0; // empty: it is no sale
    virtual std::string getSavingsText() const = 0;
    virtual Button::Currency getCurrency() const = 0;
    virtual std::int64_t getAmount() const = 0;
    virtual bool canPay() const = 0;
    virtual bool getEnabled() const { return true; }
    virtual void onBuyButton(BaseScreen& screen) = 0;
    virtual InfoStatData getStat0() const = 0;
    virtual InfoStatData getStat1() const = 0;
    virtual std::string getPopupHeaderText() const = 0; // of the question before he leaves
    virtual std::string getPopupBodyText() const = 0;
    virtual bool checkOfferStillValid() const = 0;
};

class OfferDocumentWeapon : public OfferDocument, public std::enable_shared_from_this<OfferDocumentWeapon> {
public:
    using WeaponRef = ShooterUser::WeaponRef;
    using CampaignRef = std::shared_ptr<const ShooterCampaignDef>;

    OfferDocumentWeapon(WeaponRef weaponData, CampaignRef shooterCampaignDef)
        : _weaponData(std::move(weaponData)), _shooterCampaignDef(std::move(shooterCampaignDef)) {}
    // The weapon as the campaign lends it; null when it lends none.
    static std::shared_ptr<OfferDocumentWeapon> factory(const CampaignRef& shooterCampaignDef);

    std::vector<const char*> movies() const override;
    void createMainMovieClip(const MovieClipPtr& mainMovie) const override;
    std::string getHeaderText() const override;
    std::string getTitleText() const override;
    std::string getInfoText() const override;
    std::string getOldAmountText() const override;
    std::string getSavingsText() const override;
    Button::Currency getCurrency() const override { return Button::Currency::INVALID; } // gems
    std::int64_t getAmount() const override { return trial().cost; }
    bool canPay() const override;
    void onBuyButton(BaseScreen& screen) override;
    InfoStatData getStat0() const override;
    InfoStatData getStat1() const override;
    std::string getPopupHeaderText() const override;
    std::string getPopupBodyText() const override;
    bool checkOfferStillValid() const override;

private:
    const ShooterCampaignDef::Trial& trial() const { return *_shooterCampaignDef->trial; }
    InfoStatData stat(const char* icon, const char* name, const char* value) const;
    void onBought(BaseScreen& parent) const;

    const WeaponRef _weaponData;
    const CampaignRef _shooterCampaignDef;
};

class OfferScreen : public TemplateModalScreen {
    SCREEN(OfferScreen);

public:
    struct OfferScreenCreationParams : ScreenCreationParams {
        std::shared_ptr<OfferDocument> document;
        std::string campaign; // whose weapon it is, when there is no document

        REFLECTED(OfferScreenCreationParams);
    };
    using Params = OfferScreenCreationParams;

    static std::shared_ptr<OfferScreen> factory(std::shared_ptr<OfferDocument> document);
    static std::shared_ptr<OfferScreen> factoryWeapon(const OfferDocumentWeapon::WeaponRef& weaponData,
                                                      const OfferDocumentWeapon::CampaignRef& shooterCampaignDef);

    void onMovieLoaded() override;
    void onNavFocusAdded() override;
    void onUpdate(float dt) override;
    void onBackPressed() override;
    void onDestroy() override;

private:
    void _updateView();
    void _askToLeave(std::function<void()> leave);
    void _guard(HubScreen* hub); // null: nobody

    std::shared_ptr<OfferDocument> _document;
    std::unique_ptr<Button> _buyButton;
    struct Guard {
        HubScreen* hub;
        std::list<std::function<bool(HubScreen::TabStates)>>::iterator tabs;
        std::list<std::function<bool()>>::iterator chat;
    };
    std::optional<Guard> _guardOfHub; // while the store lies below
};

} // namespace ZOL
