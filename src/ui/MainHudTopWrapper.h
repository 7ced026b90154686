// Decides what the strip at the top of the hub shows. Each screen that comes to the front says which mode of the game
// it belongs to; the amounts follow from that and are kept up to date:
//     void HelpScreen::onNavFocusAdded() { MainHudTopWrapper::show(*this, HubLoop::City, {.pveEnergy = true}); }
#pragma once

#include "defs/CurrencyData.h"
#include "defs/StoreDefs.h"
#include "ui/MainHudTop.h"

namespace ZOL {

class MainHudTopWrapper {
public:
    using Loop = HubLoop;
    // But for the first and the last, the currencies of these names.
    enum class ResourceDisplayType {
        NONE = 0,
        HARDC,
        SSOFTC,
        SEENERGY,
        SETICKET,
        SPENERGY,
        SPTICKET,
        CASOFTC,
        CAEENERGY,
        CAETICKET,
        CAPENERGY,
        CAPTICKET,
        CSOFTC,
        CHAPPY, // the city's morale
        _Length
    };
    // In any case; none for what has no bar.
    static std::optional<ResourceDisplayType> typeOfName(std::string_view name);

    // ---- what the player opens from here, as a child of the given screen, and what the layers above know
    struct Morale {
        std::int64_t value = 0, happyFrom = 0, sadUpTo = 0;
    };
    // Scrolled to the group.
    inline static Joint<void(BaseScreen& parent, Loop loop, const char* group)> openStore{"MainHudTop.openStore"};
    // `required`: what the player has too little for; −1: nothing, he just asks.
    inline static Joint<void(BaseScreen& parent, ResourceDisplayType energy, std::int64_t required)> openEnergyPopup{
        "MainHudTop.openEnergyPopup"};
    inline static Joint<void(BaseScreen& parent)> openMorale{"MainHudTop.openMorale"};
    using OnPlayerInfo = std::function<void()>;
    inline static Joint<void(const std::string& userID, const OnPlayerInfo& onNameChange, const OnPlayerInfo& onClose)>
        openPlayerInfo{"MainHudTop.openPlayerInfo"};
    inline static Joint<ScreenPtr()> makeSettings{"MainHudTop.makeSettings"};
    inline static Joint<std::optional<Morale>()> morale{"MainHudTop.morale"}; // none: the city doesn't have it yet
    inline static Joint<std::string()> clanName{"MainHudTop.clanName"};
    inline static Joint<void(float dt)> moveIcons{"MainHudTop.moveIcons"}; // those that fly to a bar

    // The one made last; null in battles and hunts.
    static MainHudTopWrapper* instance() { return _instance; }

    MainHudTopWrapper(BaseScreen* parentScreen, const MovieClipPtr& parentMovieClip);
    ~MainHudTopWrapper();
    MainHudTopWrapper(const MainHudTopWrapper&) = delete;

    using Mode = MainHudTop::Mode;
    struct Look {
        bool backButton = true;
        bool avatar = true; // where the back button isn't
        bool pveEnergy = false, pvpEnergy = false;
        Mode mode = Mode::NONE; // NONE: the back button decides
    };
    // Does nothing without a hub.
    static void show(BaseScreen& screen, Loop loop) { show(screen, loop, Look()); }
    static void show(BaseScreen& screen, Loop loop, const Look& look) {
        if (_instance) _instance->set(screen, loop, look);
    }
    void setMode(Mode mode, bool showBackButton, bool showAvatar) {
        setMode(mode, showBackButton, showAvatar, _showingPveEnergy);
    }
    void setMode(Mode mode, bool showBackButton, bool showAvatar, bool showPveEnergy);
    void setLoop(Loop loop);
    Loop activeLoop = Loop::Invalid;
    // Another mode's bars, for money that flies there. Giving back does nothing when somebody has chosen others since.
    void lendTo(Loop loop);
    void giveBack();

    void update(float deltaTime); // every frame
    void refreshAvatar() { _updateAvatar(); }
    void reattach(const MovieClipPtr& parentMovieClip) { _mainHudTop.refresh(parentMovieClip); }

    // Holds a part of an amount back, or adds to it, until what flies there has landed.
    void addDelayAmount(ResourceDisplayType displayType, std::int64_t valueDelta);
    MovieClipPtr getResourceBarMovieClip(ResourceDisplayType displayType) const; // null when it isn't shown
    const MovieClipPtr& getMovieClip() const { return _mainHudTop.getMovieClip(); }
    float height() const { return _mainHudTop.height(); }

    static MainHudTop::AvatarData helperGatherAvatarData(Loop loop, MainHudTop::DelegateOnClick onSetupClick,
                                                         MainHudTop::DelegateOnClick onPlayerNameClick,
                                                         bool showBackButton, bool showAvatar,
                                                         MainHudTop::DelegateOnClick onAvatarClick);

private:
    void set(BaseScreen& screen, Loop loop, const Look& look);
    void goBackToOpenScreen();

    using Slots = std::array<ResourceDisplayType, MainHudTop::sNumberResourceBar>;

    static Slots slotsFor(Mode mode, Loop loop, bool showPveEnergy, bool showPvpEnergy);
    void _updateBars(bool showPveEnergy, bool showPvpEnergy);
    void _updateAvatar();
    MainHudTop::BarData _getHudBarData(ResourceDisplayType barType, const CurrencySet& currencySet, std::int64_t now,
                                       MainHudTop::BarData data) const;
    std::string energyText(CurrencySet::CurrencyType type, const CurrencySet& owned, std::int64_t value,
                           std::int64_t now) const;
    void _onResourceBarClick(ResourceDisplayType barType);

    static MainHudTopWrapper* _instance;

    struct Asked {
        bool isClosed() const;
        std::weak_ptr<BaseScreen> screen;
        Loop loop;
        Look look;
    };
    std::vector<Asked> _asked; // the latest last
    std::weak_ptr<BaseScreen> _parentScreen;
    MainHudTop _mainHudTop;
    Mode _mode = Mode::NONE;
    bool _showingBackButton = false, _showingAvatar = false, _showingPveEnergy = false, _showingPvpEnergy = false;
    bool _mayLackPvpEnergy = false; // other loops' bars were here since it was last shown
    struct Lender {
        Loop loop;
        bool showsPvpEnergy;
    };
    std::optional<Lender> _lender;
    Slots _arrayResourceDisplayType{};
    std::array<std::int64_t, std::size_t(ResourceDisplayType::_Length)> _arrayDelayAmount{};
};

} // namespace ZOL
