// All about one villager: his story, level, rank, health, stats and gear, and what the player can do with him.
#pragma once

#include "city/activities/VillagerGenActivity.h"
#include "city/portraits/VillagerModel.h"
#include "city/state/CityEvent.h"
#include "city/villagers/VillagerGear.h"
#include "hub/HiddenHud.h"
#include "ui/BaseScreen.h"
#include "ui/Tooltip.h"
#include "ui/widgets/ProgressBar.h"

#include <optional>

namespace ZOL {

class WorkerInfoScreen : public BaseScreen {
    SCREEN(WorkerInfoScreen);

public:
    using onCloseCallback = std::function<void()>;
    struct WorkerInfoCreateParams : ScreenCreationParams {
        City* city = nullptr;
        VillagerPtr villager;
        onCloseCallback closeCallback;   // in any case
        std::function<void()> onDismiss; // he has left, or died
    };
    using Params = WorkerInfoCreateParams;
    static std::shared_ptr<WorkerInfoScreen> factory(City& city, const VillagerPtr& villager,
                                                     onCloseCallback closeCallback = {},
                                                     std::function<void()> onDismiss = {});

    // ---- its life, and what it shows (WorkerInfoScreen.cpp)
    void onMovieLoaded() override;
    void onUpdate(float dt) override;
    void onDestroy() override;
    void onNavFocusAdded() override;
    void onNavFocusRemoved() override;
    void onChildDestroyed(BaseScreen& screen) override;
    void onBackPressed() override { destroyScreen(); }
    bool isFullScreen() const override { return true; }

private:
    enum class ButtonState { INVALID, DISABLED, DISMISS, DEAD };

    City& city() const { return *params<WorkerInfoCreateParams>().city; }
    CityContext& context() const { return *city().getContext(); }

    void makeButtons();
    void listen(bool isOn);
    void _updateHeader();
    void _updateVillagerDesc();
    void _updateVillagerLevelInfo();
    void updateXPBar();
    void updateRankBar();
    std::string manualForNextRank() const; // empty: he needs none
    void _updateStats();
    void _updateVillagerButtonStates();
    ButtonState _calculateButtonState() const;
    void _setButtonState(ButtonState state);
    bool isMaxLevel() const;     // of his rank
    const char* whyAway() const; // what keeps him from lessons, letters and trips; null: nothing
    bool _canStartTraining() const;
    BuildingUnit* findFreeTrainingBuilding(bool powered) const;
    void _loadVillagerAnim();

    // ---- what its buttons do (WorkerInfoActions.cpp), and why they are disabled
    void refuse(const char* reason) const;
    void tellWhyStaying();
    void tellWhyNoTraining();
    void tellWhyNoLetters();
    const char* whyFull() const; // he has read all that he can, and what comes next
    void tellWhyNoTrip();
    void _onButtonClick();
    void _onDismissClick();
    void _onDismissConfirm();
    void _onRejectConfirm();
    void leave(); // he is gone
    void _onVillagerDead(VillagerEvent& evt);
    void _onRenameClick();
    void _onXPAddButtonPress();
    bool atMaxXP() const;
    bool _useConsumable(const Villager::ItemRef& item);
    void _doBatchedConsume();
    void _onRankButtonPress();
    void _onFindClick();
    void _onTrainClick();
    void _onScavengeButtonPress();

    VillagerPtr _villager;
    ButtonState _buttonState = ButtonState::INVALID;
    std::unique_ptr<Button> _button, _renameButton, _scavengeButton, _trainButton, _findButton;
    std::unique_ptr<VillagerGear> _gear;
    std::unique_ptr<VillagerModel> _model;
    UIFlexLayout textLayoutLevel;
    std::optional<ProgressBarAdd> _xpBar, _dnaBar;
    std::unique_ptr<Tooltip> _toolTip;
    std::optional<std::string> _currentManualItem; // whose icon is shown

    // Experience that the server hasn't heard of yet: by an item's full name, how many.
    ObjectRef _itemsToConsume = ASObject::make();
    float _timeUntilNextConsume = 0; // s; 0: nothing waits
    std::optional<HiddenHud> _hiddenHud;
};

} // namespace ZOL
