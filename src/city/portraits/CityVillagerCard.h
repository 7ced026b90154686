// A villager's card in lists and windows. Only while it is in view it holds a portrait, since there are few of those.
//     CityVillagerCard card(clip, CityVillagerCard::SymbolType::MedShort, *this, city);
//     card.init(villager);
//     card.update(dt);         // every frame
#pragma once

#include "city/activities/ScavengeActivity.h"
#include "city/scene/City.h"
#include "city/scene/CityWorkerIcons.h"
#include "ui/BaseScreen.h"
#include "ui/Button.h"

#include <optional>

namespace ZOL {

class IVillagerCardScreen;

class CityVillagerCard {
public:
    enum class SymbolType { MedShort = 0, MedLong = 1 }; // with his main stat, or with all of them
    enum class State { Standard = 0, Scavenging = 1, Ready = 2, Selected = 3, Dead = 4 };
    enum class ButtonType { Collect = 0, Button1 = 1, Button2 = 2, FastComplete = 3 };

    static MovieClipPtr makeClip(SymbolType symbolType);

    // A screen that is an IVillagerCardScreen hears of taps. For others the card only shows.
    CityVillagerCard(MovieClipPtr clip, SymbolType symbolType, BaseScreen& screen, City& city);
    ~CityVillagerCard();
    CityVillagerCard(const CityVillagerCard&) = delete;

    void init(const VillagerPtr& villager); // shows him as he is now
    void dispose();                         // gives the portrait back
    void update(float /*dt*/) {
        updateCull();
        updatePostCull();
    }
    // In a list all cards give back their portraits before any of them asks for one.
    void updateCull();
    void updatePostCull();

    // ---- what it shows
    void setStandard() { _setState(State::Standard, false); }
    // On short cards alone; false for the others.
    bool setScavenging(); // how long he will be away
    bool setReady(std::string_view collectLocale, bool playSound);
    void setSelected(std::string_view infoLocale, std::string_view useLocale, bool playSound);
    void setRedDot(bool active);

    const VillagerPtr& getVillager() const { return _villager; }
    const MovieClipPtr& clip() const { return _movie; }

    int greenHealth = 0; // what he will have after a healing

private:
    void makeButtons();
    bool _setState(State state, bool force);
    void _populateVillagerInfo();
    void _setStat(const std::string& path, const char* number, const std::string& stat);
    void _updateState();
    bool isBackFromTrip() const;
    void _showVillagerIcon();
    static void playSelectedSound();
    void raise();

    const MovieClipPtr _movie;
    const SymbolType _symbolType;
    IVillagerCardScreen* const _screen; // or null
    City& _city;
    VillagerPtr _villager;
    std::shared_ptr<ScavengeActivity> _activity;
    State _state = State::Standard;
    std::optional<bool> _hasRedDot; // none: not shown yet
    const std::weak_ptr<CityWorkerIcons> _icons;
    CityWorkerIcon* _icon = nullptr;
    std::unique_ptr<Button> _collider, _infoButton, _useButton, _collectButton, _hcButton;
};

class IVillagerCardScreen {
public:
    virtual void onVillagerAction(CityVillagerCard& card, CityVillagerCard::ButtonType evt) = 0;
    virtual void selectVillager(CityVillagerCard* card) = 0; // null: none
    virtual std::string getPreferredStat(const Villager& villager) = 0;
    virtual movie::Rect getScreenRect() = 0; // of the screen's pixels, where cards are seen; an empty one: everywhere

protected:
    ~IVillagerCardScreen() = default;
};

} // namespace ZOL
