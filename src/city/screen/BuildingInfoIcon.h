// What the player can do with the selected building: its name and what it gives, round buttons below, and the task that
// runs in it with a button that ends it at once. The city's screen has one for all buildings.
#pragma once

#include "city/activities/Activity.h"
#include "city/screen/CityIcon.h"
#include "ui/BaseScreen.h"
#include "ui/widgets/CustomButton.h"

#include <functional>
#include <map>
#include <set>
#include <vector>

namespace ZOL {

class BuildingUnit;
class CityContext;

class BuildingInfoIcon : public WorldSpaceIcon {
public:
    enum BuildingButtonType {
        INFO,
        OCCUPIED,
        POPULATION,
        RUSH,
        TIME,
        UPGRADE,
        TRASH, // of debris
        COMBAT,
        SHOOTER,
        QUESTS,
        SCAVENGE,
        CLEAR_RUBBLE,
        RESEARCH,
        RELIEF
    };
    using buildingInfoButtonDelegate = std::function<void()>;

    void init(CityContext& context);
    // Once for each type, with the symbol of its clip. `onRefused` hears of presses while it is disabled.
    void initButtonClip(BuildingButtonType type, const std::string& clipName, buildingInfoButtonDelegate onPressed,
                        const std::string& initialStatus, buildingInfoButtonDelegate onRefused = {});
    void initTrashButton(buildingInfoButtonDelegate onTrashed) { _onTrashDelegate = std::move(onTrashed); }
    void initNameButton(buildingInfoButtonDelegate onNamed) { _onNameDelegate = std::move(onNamed); }
    void initRushButton(buildingInfoButtonDelegate onRushed) { _onRushDelegate = std::move(onRushed); }

    void setTarget(CityUnit* unit); // other units than buildings change nothing
    void resetTarget() override;
    void onUpdate();

    // ---- for tutorials. What is hidden or disabled stays so for all buildings.
    void hideButtonType(BuildingButtonType type, bool hidden);
    void disableButtonType(BuildingButtonType type, bool disabled);
    void enableButtons();
    void unHideButtons();
    void hideDemolishButton(bool hidden) { _demolishActive = !hidden; } // from the next building on

private:
    struct Layout;
    static const Layout& layoutOf(const CityUnit& unit);
    enum class Work {
        None,
        Ground,
        Upgrade
    }; // of the builders: the building isn't there yet, is cleared away, or grows
    Work workAt(const CityUnit& unit) const;
    Work _shownWork = Work::None;
    bool _isRuin = false; // which the player may rebuild
    bool _showsCost = false;

    BuildingUnit* building() const;
    void setButton(BuildingButtonType type, int place);
    void showFigure(const Layout& layout);
    void showAmount(const std::string& amount);
    void colorAmount(bool canPay);
    void _setStatIcon();
    ActivityPtr findProgressActivity() const;

    void updateProgressBar();
    struct Progress;
    void showProgress(const Progress& progress);
    void showRelief(const class ReliefActivity& relief);
    void _updateButton(BuildingButtonType type);
    void updateTimeButton(BuildingButtonType type, CustomButton& button) const;
    void showReturn(const CustomButton& button) const;

    CityContext* _context = nullptr;
    std::map<BuildingButtonType, std::unique_ptr<CustomButton>> _buttons;
    std::vector<BuildingButtonType> _activeButtons; // of this building
    std::set<BuildingButtonType> _disabledButtons, _hiddenButtons;
    bool _demolishActive = true;
    MovieClipPtr _header, _buildingName, _buildingType, _progressBar;
    std::unique_ptr<Button> _nameButton, _trashButton, _rushButton;
    buildingInfoButtonDelegate _onNameDelegate, _onTrashDelegate, _onRushDelegate;
    ActivityPtr _progressActivity;
};

} // namespace ZOL
