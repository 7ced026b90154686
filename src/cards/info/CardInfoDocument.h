// What the page of one thing (a card, a weapon, a piece of armour) shows and does: see CardInfoScreen.h. Its page asks
// for everything anew whenever something may have changed.
#pragma once

#include "cards/screens/ItemSelectionScreen.h"
#include "ui/BaseScreen.h"
#include "ui/CardStatRows.h"
#include "ui/GlobalUI.h"

#include <string>

namespace ZOL {

class CardInfoScreen;

class CardInfoDocument {
public:
    enum class CardType { NONE = 0, WORKER = 1, UNIT = 2, ARMOR = 3, WEAPON = 4 };

    struct GearSlotData {
        GlobalUI::GearSlotState status = GlobalUI::GearSlotState::EMPTY;
        std::string iconPath;
        int rarity = 0;
    };
    // "12" and "/20".
    struct Amount {
        std::string have, of;
    };
    struct InfoEvolve {
        int starCountPrevious = 0, starCountCurrent = 0;
        std::string iconPath;
        std::string barTextDNAA, barTextDNAB; // of the parts: "14" and "/20"
        float barPercentageDNA = 0;
        bool btnEnabledAddDNA = false;
        bool btnEnabledAddXP = false; // it can evolve
        bool btnEnabledFind = false;  // in the place of the former while it isn't the player's
    };

    virtual ~CardInfoDocument() = default;

    // ---- the page's life
    virtual void onConstruction() {} // before anything is drawn
    virtual void onDestroy() {}
    virtual void onDataChange() = 0;
    virtual void onUpdate(float /*dt*/) {}
    virtual void setMainHudTop(BaseScreen& screen) = 0;
    virtual void onNavFocusAdded() {}
    virtual void onNavFocusRemoved() {}

    // ---- head and picture
    virtual std::string getRoleIcon() const = 0;
    virtual std::string getHeaderName() const = 0;
    virtual std::string getHeaderPower() const = 0;
    virtual std::string getHeaderPowerIconPath() const = 0;
    virtual bool getHeaderHasEnergy() const { return false; }
    virtual std::string getHeaderEnergy() const { return ""; }
    virtual std::string getHeaderEnergyIconPath() const { return ""; }
    virtual bool onHeaderNavigation(bool next) = 0; // whether it shows another thing now
    virtual CardType getMainCardType() const = 0;
    virtual void createMainMovieClip(const MovieClipPtr& main, const MovieClipPtr& renderTarget) = 0;
    virtual void updateMainMovieClip() = 0;

    // ---- gear
    virtual GearSlotData getMainGearSlotData(int gearIndex) const = 0;
    virtual void onMainGearButton(CardInfoScreen& screen, bool enabled, int gearIndex) = 0;

    // ---- level, rank and stars. Disabled buttons tell of their clicks too.
    virtual bool getLocked() const = 0; // it isn't the player's
    virtual int getRarity() const = 0;
    virtual bool getPromoteButtonEnabled() const = 0;
    virtual void onPromoteButton(CardInfoScreen& screen, bool enabled) = 0;
    virtual Amount getInfoLevelNum() const = 0;
    virtual Amount getXPBarText() const = 0;
    virtual float getInfoLevelBarPercentage() const = 0;
    ItemSelectionScreen::Progress progress() const {
        const Amount xp = getXPBarText();
        return {getInfoLevelNum().have, xp.have + xp.of, getInfoLevelBarPercentage()};
    }
    virtual bool getInfoLevelBarButtonEnabled() const = 0;
    virtual bool hasXPItems() const = 0;
    virtual void onBtnAddXPClick(CardInfoScreen& screen) = 0;
    virtual InfoEvolve getInfoEvolve() const = 0;
    virtual void onBtnAddDNAClick(CardInfoScreen& screen) = 0;
    virtual void onInfoEvolveButton(CardInfoScreen& screen, bool enabled) = 0;
    virtual void onInfoFindButton(CardInfoScreen& screen, bool enabled) = 0;

    // ---- stats: the icons with their files
    virtual CardStatManager::CardStat getStat0() const = 0;
    virtual CardStatManager::CardStat getStat1() const = 0;
    virtual bool getStatsButtonEnabled() const { return true; }
    virtual void onBtnStatsClick(CardInfoScreen& screen) = 0;
};

} // namespace ZOL
