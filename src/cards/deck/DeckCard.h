// What the deck's screen is made of: its cards, and the places of the deck that take them.
#pragma once

#include "cards/deck/CardDeckScreen.h"
#include "ui/widgets/DragObject.h"
#include "ui/widgets/ProgressBar.h"

namespace ZOL {

// A card wherever it lies: in a gallery, in the deck, or lifted out of the gallery while it waits for its place, when
// it can be dragged there.
class CardDeckScreen::CardUI : public DragObject {
public:
    enum class CardAnim { BASE, PRESSED, BUTTONS, SHAKE, FADE_IN, FADE_OUT, LOCKED, LOCKED_BUTTONS, DEFAULT };

    CardUI(CardDeckScreen& screen, const Clip& clip);
    void setCard(ZOLCore::CardDefRef newCard); // also after it has become another one

    void onUpdate(float dt);
    void playAnimation(CardAnim anim);
    void showDefault() { playAnimation(CardAnim::DEFAULT); }
    bool showsButtons() const { return _currentAnim == CardAnim::BUTTONS || _currentAnim == CardAnim::LOCKED_BUTTONS; }

    // Lies in that clip from now on, and glides to its place there.
    void moveTo(const std::shared_ptr<movie::DisplayContainer>& parent, movie::Point place, bool animate);
    void leaveSlot();
    void putCardOnTop(); // above all others, with what it lies in

    const Clip& clip() const { return _movie; }
    std::string type() const { return card->id.baseType.str(); }
    bool locked() const; // the player hasn't got it

    ZOLCore::CardDefRef card;
    std::string locName;
    CardSlot* slot = nullptr; // that holds it
    int galleryIndex = -1;

private:
    enum class CardButtons { NONE, OWNED_INFO, OWNED_UPGRADE, EQUIP_UPGRADE, EQUIP_INFO, SEL_LOCKED };

    void onPress(bool isDown);
    void onClick();
    void makeLowerButtons();
    void addLowerButton(const char* name, const char* label, std::function<void()> click);

    bool canPickup() override;
    void onPickup() override { _dragging = true; }
    void onDrop(bool success) override;

    CardDeckScreen& _screen;
    Clip _lowerButtonsContainer;
    std::unique_ptr<Button> _press;
    std::vector<std::unique_ptr<Button>> _lowerButtons;
    CardButtons _shownButtons = CardButtons::NONE;
    std::unique_ptr<ProgressBar> _lockedProgressBar;
    CardAnim _currentAnim = CardAnim::BASE;
    bool _hadButtons = false; // when it was pressed
    float _pressedTime = 0;
    bool _dragging = false;
    movie::Point _target;
    float _lerpTime = 1;
};

// A place of the deck. A card that is dropped here, or one that waits when the player taps it, takes the place of the
// one that is there.
class CardDeckScreen::CardSlot : public DragTarget {
public:
    CardSlot(CardDeckScreen& screen, const Clip& clip, int index);

    void addCard(CardUI& newCard, bool animate);
    void put(CardUI& newCard, bool animate); // without a word to anybody

    bool canDropObject(EventDispatcher& object) override { return dynamic_cast<CardUI*>(&object); }
    void dropObject(EventDispatcher& object) override;

    const Clip clip;
    const int index;
    CardUI* card = nullptr;

private:
    void onClick();

    CardDeckScreen& _screen;
};

} // namespace ZOL
