// Where more of an item is to be had that the player needs: up to three missions, a button that raids all of them at
// once, and the store. What it shows and what its buttons do is its document's: see CardFindComponentDocuments.h.
#pragma once

#include "core/Promise.h"
#include "defs/StoreDefs.h"
#include "missions/ItemSeeker.h"
#include "ui/TemplateModalScreen.h"
#include "ui/widgets/ProgressBar.h"

#include <optional>

namespace ZOL {

class CardFindComponentDocument;

class CardFindComponentScreen : public TemplateModalScreen, public ItemSeeker {
    SCREEN(CardFindComponentScreen);

public:
    // What is on top: a component, or an item with a bar, for an evolution or not.
    enum class Mode { COMPONENT = 0, DNA_EVO = 1, DNA = 2 };

    // A mission. The button tells of clicks on a disabled one too.
    struct CollectData {
        std::string campaignId, chapterName, levelName, attemptsText, iconPath;
        bool enabled = false; // else it is locked
        bool isHunt = false;
        bool isRaidable = false; // now
        std::string buttonText;
        std::function<void(BaseScreen& screen, bool enabled, const std::string& campaignId)> delegateOnButton;
    };
    struct StoreData {
        bool locked = true; // it isn't sold
        HubLoop activeLoop = HubLoop::Invalid;
        std::string scrollToGroup;
        std::function<void(BaseScreen& screen, bool enabled, const StoreData& data)> delegateOnStoreButton;
    };
    struct Data {
        std::string headerText;
        std::string itemName; // in the data
        Mode mode = Mode::DNA_EVO;
        std::vector<std::string> arrayRaidCampaignId; // those of the missions that can be raided now
        std::vector<CollectData> arrayCollectData;
        StoreData storeData;
    };
    struct SubDataComponent {
        std::string requiresText, avaliable;
        int rarity = 0;
        std::string iconPath;
    };
    struct SubDataDna {
        std::string iconPath, headerText;
        std::string barTextA, barTextB; // "14" and "/20"
        float barPercentage = 0;
        bool buttonEnabled = false;
    };
    struct SubDataDnaEvo : SubDataDna {
        int evolutionLevel = 0; // stars
    };

    struct CreationParams : ScreenCreationParams {
        std::shared_ptr<CardFindComponentDocument> document;
    };
    using Params = CreationParams;

    // Null without a document.
    static std::shared_ptr<CardFindComponentScreen> factory(std::shared_ptr<CardFindComponentDocument> documentParam);

    void onMovieLoaded() override;
    void onDestroy() override;
    void onNavFocusAdded() override;
    void onChildDestroyed(BaseScreen& screen) override;

    void updateContent();
    void onRaidStart(); // covers all while the server is asked
    void onRaidFinish();

private:
    CardFindComponentDocument& document() const { return *params<CreationParams>().document; }
    void updateInfo(Mode mode);
    static void showBar(ProgressBarAdd& bar, const SubDataDna& data);
    void _updateFindComponent(const std::vector<CollectData>& rows);
    void _updateFindStoreData(const StoreData& store);
    void _updateRaidAll(const Data& data);
    void addRow(const MovieClipPtr& row);
    void _onRaidAllButton(bool enabled);

    std::optional<ProgressBarAdd> _infoDnaEvoRankBar, _infoDnaRankBar;
    std::vector<MovieClipPtr> _listCreatedMovieClip; // the rows
    MovieClipPtr _raidAllClip;
    std::unique_ptr<Button> _raidAllButton;
    std::vector<std::string> _arrayRaidCampaignId;
    float _top = 0, _nextY = 0; // of the rows
    ScreenPtr _raidBusyScreen;
};

} // namespace ZOL
