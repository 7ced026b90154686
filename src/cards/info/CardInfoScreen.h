// The page of one card: who it is, its gear, its level and what it can become. Weapons and armour have the same page
// with a document of their own:
//     addChild(CardInfoScreen::factoryWeapon(weapon, "rifles"));
// Data and scripts open it by its name, with {"weapon": "rifle"}.
#pragma once

#include "cards/info/CardInfoDocumentUnit.h"
#include "cards/screens/GearSlot.h"
#include "core/Reflected.h"
#include "hub/HiddenHud.h"
#include "missions/PowerWarningScreen.h"
#include "player/GearData.h"
#include "ui/BaseScreen.h"
#include "ui/widgets/ProgressBar.h"

#include <optional>

namespace ZOL {

class CardInfoScreen : public BaseScreen {
    SCREEN(CardInfoScreen);

public:
    static constexpr const char* kMovie = "UI/Global_CardManagement.swf:CardInfoContent";

    // What stands at its foot before a mission of the shooter: whether the player is strong enough, and the way on.
    struct Footer {
        using Power = PowerWarningDocument::PowerWarningData;
        Footer(const PowerWarningDocument& doc, ButtonData startButton,
               std::shared_ptr<const ShooterCampaignDef> campaignDef)
            : currentPowerData(doc.dataA), reqPowerData(doc.dataB), startButton(std::move(startButton)),
              campaignDef(std::move(campaignDef)) {}

        Power currentPowerData, reqPowerData;
        ButtonData startButton;
        std::shared_ptr<const ShooterCampaignDef> campaignDef; // whose gate rates the power; null: as with decks
    };
    struct CardInfoScreenCreationParams : ScreenCreationParams {
        std::string card, weapon, armor; // when there is no document: which one, by its definition
        std::string mission;             // of the shooter, that he is about to begin
        std::shared_ptr<CardInfoDocument> document;
        std::optional<Footer> footer;

        REFLECTED(CardInfoScreenCreationParams);
    };
    using Params = CardInfoScreenCreationParams;

    using ScreenRef = std::shared_ptr<CardInfoScreen>;
    static ScreenRef factory(std::shared_ptr<CardInfoDocument> document, std::optional<Footer> footer = {});
    // `cardRenew` hears of each promotion and evolution of any card that is shown there.
    static ScreenRef factoryUnit(const ZOLCore::CardDefRef& cardDef,
                                 CardInfoDocumentUnit::UnitCardRenewCallback cardRenew = {});
    // The arrows lead to the player's others of that filter, or for that slot.
    static ScreenRef factoryWeapon(const std::shared_ptr<WeaponData>& weaponData, std::string uiInventoryFilter,
                                   std::optional<Footer> footer = {});
    static ScreenRef factoryArmor(const std::shared_ptr<ArmorData>& armorData, std::string slotType,
                                  std::optional<Footer> footer = {});
    // What he hasn't got yet.
    static ScreenRef factoryWeapon(const std::shared_ptr<const ShooterWeaponsDef>& weaponDef);
    static ScreenRef factoryArmor(const std::shared_ptr<const ShooterArmorDef>& armorDef);

    void onMovieLoaded() override;
    void onUpdate(float dt) override;
    void onDestroy() override;
    void onBackPressed() override { destroyScreen(); }
    void onNavFocusAdded() override;
    void onNavFocusRemoved() override;
    void onChildDestroyed(BaseScreen& screen) override;

    void onDataChange(); // something may look different now
    // Why the thing can't become better: what is missing for it, or "" when it is as good as can be.
    void tellRequirements(const std::string& missing);

private:
    static std::shared_ptr<CardInfoDocument> makeDocument(const Params& params); // null: there is no such thing
    static std::optional<Footer> makeFooterData(const Params& params);
    void makeHeader();
    void makeMain();
    std::unique_ptr<GearSlot> gearSlotFactory(const movie::MovieClip& gearSlotParent, const std::string& clipName,
                                              int index);
    void makeInfo();
    void makeFooter();
    void _updateContents(bool newCard);
    void updateHeader();
    void showPower(bool newCard);
    void updateRank(bool locked);
    void updateLevel(bool locked);
    void updateEvolution(bool locked);
    void updateFooter();
    void showStat(const char* row, const CardStatManager::CardStat& stat);
    void _onHeaderNavigate(bool next);
    void _onGearSlot(GearSlot::Status status, int index);

    std::shared_ptr<CardInfoDocument> _document;
    std::unique_ptr<Button> _headerPrevButton, _headerNextButton, _promoteButton, _btnStats, _btnEvolve;
    std::vector<std::unique_ptr<GearSlot>> _arrayGearSlot;
    struct {
        float shown = 0, to = 0, way = 0; // what it still had to grow when it began to
    } _power;
    UIFlexLayout _level;
    std::optional<ProgressBarAdd> _xpBar, _dnaBar;
    bool _infoButtonFind = false; // the evolve button leads to where the card is found
    bool _hasNextStar = false;
    std::optional<Footer> _footer;
    std::optional<HiddenHud> _noTabs; // the footer lies there
    std::optional<PowerWarningScreen::PowerWarningPanel> _panelA, _panelB;
    std::unique_ptr<Button> _startButton;
};

} // namespace ZOL
