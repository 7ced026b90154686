// A card of the deck's screen, wherever it lies: in a gallery, in the deck, or lifted out of the gallery while it waits
// for its place, when it can be dragged there. A tap shows what can be done with it, a long press its figures.
#pragma once

#include "cards/deck/CardDeckScreen.h"
#include "ui/widgets/DragObject.h"
#include "ui/widgets/ProgressBar.h"

namespace ZOL {

class CardDeckScreen::CardUI : public DragObject {
public:
    enum class CardAnim {
        BASE = 0,
        PRESSED = 1,
        BUTTONS = 2,
        SHAKE = 3,
        FADE_IN = 4,
        FADE_OUT = 5,
        LOCKED = 6,
        LOCKED_BUTTONS = 7,
        DEFAULT = 8 // how it lies there
    };

    CardUI(CardDeckScreen& cds, const Clip& clip);
    void setCard(ZOLCore::CardDefRef card); // also after it has become another one

    void onUpdate(float dt);
    // Only what can be seen is drawn, and looked through for what a finger touches. Its content is made when it first
    // is.
    void cull();
    void playAnimation(CardAnim state);
    bool showsButtons() const { return _currentAnim == CardAnim::BUTTONS || _currentAnim == CardAnim::LOCKED_BUTTONS; }
    CardAnim currentAnim() const { return _currentAnim; }

    void _clickUse(); // puts it into the deck, or lifts it out when that is full
    // Lies in that clip from now on, and glides to its place there.
    void moveTo(const std::shared_ptr<movie::DisplayContainer>& parent, bool animate);
    void setGalleryPlace(int index, movie::Point place);
    void Return(bool animate); // back into the gallery
    void lift() { _isLifted = true; }
    void putCardOnTop(); // above all others, with what it lies in

    const Clip& clip() const { return _movie; }
    const Clip& lowerButtons() const { return _lowerButtonsContainer; }
    std::string_view type() const { return _card->id.baseType.view(); }
    bool locked() const { return _locked; } // the player hasn't got it

    ZOLCore::CardDefRef _card;
    std::string locName;
    CardSlot* _slot = nullptr; // that holds it
    int _galleryIndex = -1;

private:
    enum class CardButtonsAnim { INVALID, OWNED_INFO, OWNED_UPGRADE, EQUIP_UPGRADE, EQUIP_INFO, SEL_LOCKED };

    void onBrowsingMouseDown(movie::MouseEvent& e);
    void onBrowsingMouseUp();
    void onBrowsingMouseLeave();
    void onBrowsingMouseMove(movie::MouseEvent& e);
    void removeDownDependentListeners();

    void _updateButtons();
    CardButtonsAnim wantedButtons() const;
    void addLowerButton(const char* name, const char* label, void (CardUI::*click)());
    void _clickInfo();
    void _clickUnlock();
    void onUnlocked();

    void fill();
    void glide(float dt);
    void updateTooltip(float dt);
    movie::Point target() const;

    bool canPickup() override;
    void onPickup() override;
    void onDrop(bool success) override;
    void onVisualStateChange(VisualState state) override;

    CardDeckScreen& _cardDeckScreen;
    const Clip _cardBody;
    Clip _lowerButtonsContainer;
    std::vector<std::unique_ptr<Button>> _lowerButtons;
    CardButtonsAnim _buttonAnim = CardButtonsAnim::INVALID;
    std::unique_ptr<ProgressBar> _lockedProgressBar;
    CardAnim _currentAnim = CardAnim::BASE, _previousAnim = CardAnim::BASE;
    bool _locked = true;
    bool _isFilled = false;
    bool _turnsOver = false; // new: shows its back first
    bool _isLifted = false;  // until it has come to its place
    bool _dragging = false;
    bool _tooltipOpen = false;
    float pressedTime = 0, _touchY = 0;
    float _lerpTime = 1; // of its way
    movie::Point _galleryPos;
};

} // namespace ZOL
