// The page of a battle card: its unit stands there in 3D, and all that makes the card better starts here.
#pragma once

#include "cards/info/CardInfoDocument.h"
#include "cards/info/UpgradeScreens.h"
#include "cards/info/XPItems.h"
#include "cards/screens/RenderBattleUnitToMovieClip.h"
#include "defs/CardDef.h"
#include "player/CardData.h"
#include "ui/InputHandler.h"

#include <optional>

namespace ZOL {

class CardInfoDocumentUnit : public CardInfoDocument, public std::enable_shared_from_this<CardInfoDocumentUnit> {
public:
    using CardDefRef = ZOLCore::CardDefRef;
    using UnitCardRenewCallback = std::function<void(const CardDefRef& renewed)>;

    // Null without a card. `cardRenew` hears of each promotion and evolution.
    static std::shared_ptr<CardInfoDocumentUnit> factory(CardDefRef cardDef, UnitCardRenewCallback cardRenew = {});
    CardInfoDocumentUnit(CardDefRef cardDef, UnitCardRenewCallback cardRenew);

    void onConstruction() override;
    void onDestroy() override;
    void onDataChange() override;
    void onUpdate(float dt) override;
    void setMainHudTop(BaseScreen& screen) override;
    void onNavFocusAdded() override;
    void onNavFocusRemoved() override;

    std::string getRoleIcon() const override;
    std::string getHeaderName() const override;
    std::string getHeaderPower() const override;
    std::string getHeaderPowerIconPath() const override;
    bool getHeaderHasEnergy() const override { return true; }
    std::string getHeaderEnergy() const override { return _cardDef->cost.ToString(); }
    std::string getHeaderEnergyIconPath() const override;
    bool onHeaderNavigation(bool next) override;
    CardType getMainCardType() const override { return CardType::UNIT; }
    void createMainMovieClip(const MovieClipPtr& main, const MovieClipPtr& renderTarget) override;
    void updateMainMovieClip() override;

    GearSlotData getMainGearSlotData(int gearIndex) const override;
    void onMainGearButton(CardInfoScreen& screen, bool enabled, int gearIndex) override;

    bool getLocked() const override { return !getCardData(); }
    int getRarity() const override;
    bool getPromoteButtonEnabled() const override;
    void onPromoteButton(CardInfoScreen& screen, bool enabled) override;
    Amount getInfoLevelNum() const override;
    Amount getXPBarText() const override;
    float getInfoLevelBarPercentage() const override;
    bool getInfoLevelBarButtonEnabled() const override { return !getLocked() && !isAtMaxLevel(); }
    bool hasXPItems() const override;
    void onBtnAddXPClick(CardInfoScreen& screen) override;
    InfoEvolve getInfoEvolve() const override;
    void onBtnAddDNAClick(CardInfoScreen& screen) override;
    void onInfoEvolveButton(CardInfoScreen& screen, bool enabled) override;
    void onInfoFindButton(CardInfoScreen& screen, bool enabled) override;

    CardStatManager::CardStat getStat0() const override;
    CardStatManager::CardStat getStat1() const override;
    void onBtnStatsClick(CardInfoScreen& screen) override;

private:
    static constexpr const char* kIcons = "UI/ComponentsCombat_shared.swf:";

    std::string type() const { return std::string(_cardDef->id.baseType.view()); }
    std::shared_ptr<CardData> getCardData() const; // null: the player hasn't got it
    std::string getComponent(int gearIndex) const; // empty: none
    static std::vector<std::string> getItemList(); // that give experience
    void showWhereToFind(CardInfoScreen& screen) const;
    bool isAtMaxLevel() const;

    void ask(CardInfoScreen& screen, actionType action, std::int64_t cost, bool canAfford);
    PromisePtr onPromoteConfirm();
    PromisePtr onEvolveConfirm();
    void onUpgraded();
    void _populateStats(const MovieClipPtr& statsClip);

    CardDefRef _cardDef, _cardDefPrev; // never null; before the last step, null until there is one
    const UnitCardRenewCallback _cardRenew;
    XPItems _xpItems;
    std::unique_ptr<RenderBattleUnitToMovieClip> _renderUnit;
    std::optional<InputHandler::AlwaysCapture> _alwaysCapture;
};

} // namespace ZOL
