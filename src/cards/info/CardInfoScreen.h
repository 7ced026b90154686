// The page of one card: who it is, its gear, its level and what it can become. Weapons and armour have the same page
// with a document of their own. Others open a card's page by name:
//     addChild(UIUtil::reflectScreenSlow("CardInfoScreen", CardInfoScreen::kMovie, true,
//                                        ASObject::make({{"weapon", "rifle"}}).get()));
#pragma once

#include "cards/info/CardInfoDocument.h"
#include "cards/screens/GearSlot.h"
#include "core/Reflected.h"
#include "ui/BaseScreen.h"
#include "ui/widgets/ProgressBar.h"

#include <optional>

namespace ZOL {

class CardInfoScreen : public BaseScreen {
    SCREEN(CardInfoScreen);

public:
    static constexpr const char* kMovie = "UI/Global_CardManagement.swf:CardInfoContent";

    struct CardInfoScreenCreationParams : ScreenCreationParams {
        std::string card, weapon, armor; // when there is no document: which one, by its definition
        std::shared_ptr<CardInfoDocument> document;

        REFLECTED(CardInfoScreenCreationParams);
    };
    using Params = CardInfoScreenCreationParams;

    static std::shared_ptr<CardInfoScreen> factory(std::shared_ptr<CardInfoDocument> document);

    void onMovieLoaded() override;
    void onUpdate(float dt) override;
    void onDestroy() override;
    void onBackPressed() override { destroyScreen(); }
    void onNavFocusAdded() override;
    void onNavFocusRemoved() override;
    void onChildDestroyed(BaseScreen& screen) override;

    void onDataChange(); // something may look different now

private:
    static std::shared_ptr<CardInfoDocument> makeDocument(const Params& params); // null: there is no such thing
    void makeHeader();
    void makeMain();
    void makeInfo();
    void _updateContents(bool newCard);
    void updateHeader();
    void updateRank(bool locked);
    void updateLevel(bool locked);
    void updateEvolution(bool locked);
    void showStat(const char* row, const CardStatManager::CardStat& stat);
    void _onHeaderNavigate(bool next);

    std::shared_ptr<CardInfoDocument> _document;
    std::unique_ptr<Button> _headerPrevButton, _headerNextButton, _promoteButton, _btnStats, _btnEvolve;
    std::vector<std::unique_ptr<GearSlot>> _arrayGearSlot;
    UIFlexLayout _level;
    std::optional<ProgressBarAdd> _xpBar, _dnaBar;
    bool _infoButtonFind = false; // the evolve button leads to where the card is found
};

} // namespace ZOL
