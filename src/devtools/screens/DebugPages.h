// Pages of cards and gear over fixed test values: each state of their layout can be looked at without a player who has
// come that far. Their buttons do nothing, but gear slots and the parts of an evolution lead to the other pages.
#pragma once

#include "cards/gear/CardFindComponentDocuments.h"
#include "cards/gear/GadgetEquipDocument.h"
#include "cards/info/CardInfoDocument.h"
#include "missions/PowerWarningDocument.h"

#include <string>
#include <vector>

namespace ZOL {

namespace DebugPages {
std::vector<std::string> names();
ScreenPtr make(const std::string& name); // one of these
} // namespace DebugPages

class CardInfoDocumentDebug : public CardInfoDocument {
public:
    explicit CardInfoDocumentDebug(CardType cardType) : _cardType(cardType) {}

    void onDataChange() override {}
    void setMainHudTop(BaseScreen& screen) override;
    std::string getRoleIcon() const override { return ""; }
    std::string getHeaderName() const override { return "index " + std::to_string(_index); }
    std::string getHeaderPower() const override;
    std::string getHeaderPowerIconPath() const override;
    bool onHeaderNavigation(bool next) override;
    CardType getMainCardType() const override { return _cardType; }
    void createMainMovieClip(const MovieClipPtr& main, const MovieClipPtr&) override { main->setVisible(true); }
    void updateMainMovieClip() override {}
    GearSlotData getMainGearSlotData(int gearIndex) const override;
    void onMainGearButton(CardInfoScreen& screen, bool enabled, int gearIndex) override;
    bool getLocked() const override { return _index < 2; }
    int getRarity() const override { return _index; }
    bool getPromoteButtonEnabled() const override { return true; }
    void onPromoteButton(CardInfoScreen&, bool) override {}
    Amount getInfoLevelNum() const override;
    Amount getXPBarText() const override;
    float getInfoLevelBarPercentage() const override;
    bool getInfoLevelBarButtonEnabled() const override { return !getLocked(); }
    bool hasXPItems() const override { return false; }
    void onBtnAddXPClick(CardInfoScreen&) override {}
    InfoEvolve getInfoEvolve() const override;
    void onBtnAddDNAClick(CardInfoScreen& screen) override;
    void onInfoEvolveButton(CardInfoScreen&, bool) override {}
    void onInfoFindButton(CardInfoScreen&, bool) override {}
    CardStatManager::CardStat getStat0() const override { return {}; }
    CardStatManager::CardStat getStat1() const override { return {}; }
    bool getStatsButtonEnabled() const override { return !getLocked(); }
    void onBtnStatsClick(CardInfoScreen&) override {}

private:
    static constexpr int kStates = 5;

    const CardType _cardType;
    int _index = 2; // of the state that is shown; a locked one has no arrows to the others
};

class GadgetEquipDocumentDebug : public GadgetEquipDocument {
public:
    using State = GadgetEquipScreen::State;

    static GadgetEquipScreen::ScreenRef factoryDebug(); // another state each time
    GadgetEquipDocumentDebug(State state, int index) : _state(state), _index(index) {}

    void setMainHudTop(BaseScreen& screen) override;
    std::string getName() const override { return "SLOT" + std::to_string(_index); }
    std::optional<InfoData> getInfoData() const override;
    std::unique_ptr<PartsNeededData> getPanelData() const override;
    std::optional<InfoData> getNextData() const override { return std::nullopt; }
    std::unique_ptr<CollectData> getNextSources() const override { return nullptr; }
    void onInfoButton(GadgetEquipScreen&, bool) override {}
    PromisePtr onPartNeededButton(const std::string&) override { return nullptr; }
    void onCollectMissionButton(GadgetEquipScreen&, bool, const std::string&, CollectSubDataType) override {}

private:
    const State _state;
    const int _index;
};

class CardFindComponentDocumentDebug : public CardFindComponentDocument {
public:
    explicit CardFindComponentDocumentDebug(Screen::Mode mode) : _mode(mode) {}

    Screen::Data getData() override;
    PromisePtr onRaidButton(Screen&, const std::vector<std::string>&) override { return nullptr; }
    Screen::SubDataComponent getSubDataComponent() override;
    Screen::SubDataDnaEvo getSubDataDnaEvo() override;
    Screen::SubDataDna getSubDataDna() override;

private:
    const Screen::Mode _mode;
};

struct PowerWarningDocumentDebug : PowerWarningDocument {
    explicit PowerWarningDocumentDebug(State state);
};

} // namespace ZOL
