// Whatever is promoted, evolved or unlocked passes through one question and, but for the last, ends on one
// announcement. Who starts it fills an UpgradeScreenData and opens the question; the change itself is made by its
// `_onConfirm`.
#pragma once

#include "cards/info/CardInfoDocument.h"
#include "core/Promise.h"
#include "player/GearData.h"
#include "ui/TemplateModalScreen.h"
#include "ui/widgets/UIFlexLayout.h"

#include <functional>

namespace ZOL {

enum class actionType { PROMOTE = 0, EVOLVE = 1, UNLOCK = 2 };

struct UpgradeScreenData {
    using CardType = CardInfoDocument::CardType;

    actionType _actionType = actionType::PROMOTE;
    CardType _cardType = CardType::NONE;
    std::function<PromisePtr()> _onConfirm; // resolved when the change is made
    std::function<void(const MovieClipPtr& statsClip)> _populateStats;
    std::function<MovieClipPtr()> _getClipCurrent, _getClipBeforeUpgrade, _getClipAfterUpgrade;
    std::string _headerName;         // of the announcement
    std::string _typeText;           // what kind of thing it is
    std::int64_t _onConfirmCost = 0; // in the soft currency of its mode; none from 0 down
    bool _canAfford = true;          // else the button is silent, and its price red
    // What is shown over the whole screen once it is unlocked.
    std::shared_ptr<const WeaponData> _weaponData;
    std::shared_ptr<const ArmorData> _armorData;
};
using UpgradeScreenDataPtr = std::shared_ptr<const UpgradeScreenData>;

struct UpgradeScreenParams : ScreenCreationParams {
    UpgradeScreenDataPtr data;
};

class ConfirmUpgradeScreen : public TemplateModalScreen {
    SCREEN(ConfirmUpgradeScreen);

public:
    static std::shared_ptr<ConfirmUpgradeScreen> factory(UpgradeScreenDataPtr data);
    void onMovieLoaded() override;

private:
    void showSentence();
    void showCard();
    void makeButton();
    void confirm();
    static ScreenPtr announce(const UpgradeScreenDataPtr& data);

    UpgradeScreenDataPtr _data;
    UIFlexLayout _confirmTextLayout;
    std::unique_ptr<Button> _confirm;
};

// Before and after, side by side. A tap anywhere closes it.
class CardUpgradeScreen : public BaseScreen {
    SCREEN(CardUpgradeScreen);

public:
    static std::shared_ptr<CardUpgradeScreen> factory(UpgradeScreenDataPtr data);
    // For `_populateStats`: the ground ends below the last row that is left.
    static void hideRows(const MovieClipPtr& statsClip, int from);
    void onMovieLoaded() override;
    void onBackPressed() override;
    bool isModalScreen() const override { return true; }

private:
    UIFlexLayout _upgradedTextLayout;
};

} // namespace ZOL
