// The page of one component of a card, a weapon or a piece of armor: what it does, and, while it can get better, which
// part that takes, what the part is made of, and where all of that is found. Opens above the page of the thing.
//
// All of it comes from a document, which every button goes back to: see GadgetEquipDocument.h.
#pragma once

#include "cards/screens/GearSlot.h"
#include "defs/CardDef.h"
#include "hub/HiddenHud.h"
#include "missions/ItemSeeker.h"
#include "player/CardData.h"
#include "player/GearData.h"
#include "ui/BaseScreen.h"
#include "ui/InfoPanelStat.h"
#include "ui/widgets/ScrollArea.h"

namespace ZOL {

class GadgetEquipDocument;

class GadgetEquipScreen : public BaseScreen, public ItemSeeker {
    SCREEN(GadgetEquipScreen);

public:
    enum class State { NONE = 0, EQUIPPED = 1, GATHER = 2 }; // there is nothing to be done now, or there is
    // Below which of its parent's ingredients a block hangs.
    enum class ArrowToParent { NONE = 0, PART_0 = 1, PART_1 = 2, PART_2 = 3, PART_3 = 4, CENTRED = 5 };
    enum class CollectSubDataType { NONE = 0, MISSION = 1, STORE = 2 };

    struct InfoData {
        std::string iconPath;
        std::string requiresText; // the level that it asks for
        int rarity = 0;
        std::vector<InfoStatData> stats; // the first six show
        State state = State::NONE;
        bool equipButtonEnable = false;
        std::int64_t price = 0; // of putting it on, in the soft currency of its mode
        bool canPay = true;
        Button::Currency currency = Button::Currency::INVALID;
    };

    // A place where an item is found.
    struct CollectSubData {
        CollectSubDataType type = CollectSubDataType::NONE;
        bool locked = false, isHunt = false;
        std::string iconPath, chappterText, missionText, buttonText;
        std::string campaignID;
        std::int64_t sortHint = 0;
        std::int32_t sortHintMinor = 0;
    };
    struct CollectData {
        ArrowToParent arrowToParent = ArrowToParent::CENTRED;
        std::string itemID, itemName; // in the data, and as it is shown
        std::vector<CollectSubData> arraySubData;
        std::vector<std::string> arrayRaidCampaignID; // those that are open
    };

    struct PartsNeededSubData;
    // An item that is needed: how many there are, what it is made of, and where it is found.
    struct PartsNeededData {
        ArrowToParent arrowToParent = ArrowToParent::CENTRED;
        std::string iconPath, itemID;
        int rarity = 0;
        std::string lableText, avaliableText; // its name, and "3/5"
        bool hasEnough = true;
        std::unique_ptr<CollectData> collectData;
        std::vector<PartsNeededSubData> arraySubData; // up to four
        bool buttonVisible = false, buttonEnabled = false;
        Button::Currency buttonCurrency = Button::Currency::INVALID;
        std::string buttonTextA, buttonTextB; // what it does, and the price
        bool canPay = true;
        std::unique_ptr<PartsNeededData> overflowData; // its next ingredients
    };
    struct PartsNeededSubData {
        std::string lable; // "3/5"
        std::string iconPath;
        GearSlot::Status state = GearSlot::Status::EMPTY;
        int rarity = 0;
        std::unique_ptr<PartsNeededData> partsNeededData; // the ingredient's own recipe
    };

    struct GadgetEquiptScreenCreationParams : ScreenCreationParams {
        std::shared_ptr<GadgetEquipDocument> document;
    };
    using Params = GadgetEquiptScreenCreationParams;

    // Null without a document: there is none for an empty slot of a status that isn't known, say.
    using ScreenRef = std::shared_ptr<GadgetEquipScreen>;
    static ScreenRef factory(std::shared_ptr<GadgetEquipDocument> documentParam);
    static ScreenRef factoryUnit(ZOLCore::CardDefRef cardDef, const std::string& componentName,
                                 GearSlot::Status gearSlotState, const std::string& iconPath);
    static ScreenRef factoryWeapon(std::shared_ptr<WeaponData> weaponData, const std::string& componentID,
                                   GearSlot::Status gearSlotState, const std::string& iconPath);
    static ScreenRef factoryArmor(std::shared_ptr<ArmorData> armorData, const std::string& componentID,
                                  GearSlot::Status gearSlotState, const std::string& iconPath);
    GadgetEquipScreen();
    ~GadgetEquipScreen() override;

    void onMovieLoaded() override;
    void onUpdate(float dt) override;
    void onNavFocusAdded() override;
    void onChildDestroyed(BaseScreen& screen) override;
    void onTutorialEvent(const ASObject& data) override;
    void onBackPressed() override { destroyScreen(); }
    void onDestroy() override;

    // ---- from the panels. `enabled`: whether the button was.
    void onEquiptButton(bool enabled);
    void onPartsNeededButton(bool enabled, const std::string& itemID);
    void onCollectRaidButton(bool enabled, const std::vector<std::string>& arrayCampaign);
    void onCollectMissionButton(bool enabled, const std::string& campaignID, CollectSubDataType type);
    // After parts were shown or hidden below that row.
    void _updateScrollAreaVisiblity(const movie::MovieClip* movieClipOwningButtonJustClicked, bool childrenMadeVisible);

private:
    class InfoPanel;
    class PartsNeededPanel;
    class PartsNeededPanelGearSlot;
    class CollectPanel;

    void _updateContents();
    void _showNext(); // below one that is in its place
    void _refreshData();

    HiddenHud _hiddenHud; // the parts need the room
    std::shared_ptr<GadgetEquipDocument> _document;
    std::unique_ptr<ScrollArea> _scrollArea;
    std::unique_ptr<InfoPanel> _infoPanel;
    std::unique_ptr<PartsNeededPanel> _partsNeededPanel;
    std::unique_ptr<CollectPanel> _nextSources;
    float _heightStartPanelWrapper = 0; // where the parts begin
    bool _isScrollLocked = false;       // for a tutorial
};

} // namespace ZOL
