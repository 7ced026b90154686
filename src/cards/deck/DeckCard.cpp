#include "cards/deck/DeckCard.h"

#include "cards/model/BattleCards.h"
#include "net/UserManager.h"
#include "ui/CardClipUtil.h"
#include "ui/LocaleManager.h"
#include "ui/UIUtil.h"
#include "ui/UiEvents.h"

#include <algorithm>

namespace ZOL {

using movie::MovieClip;

namespace {

constexpr float kTooltipTime = 0.5f; // s that a finger rests on a card

} // namespace

// ---- a card

CardDeckScreen::CardUI::CardUI(CardDeckScreen& screen, const Clip& clip)
    : DragObject(screen._overlayContent, clip), _screen(screen) {
    clip->setChildrenOverflow(movie::Overflow::VISIBLE);
    if (const auto collider = clip->child("collider")) {
        collider->culled = true;
        collider->setOverflow(movie::Overflow::EXTEND_BOUNDS);
    }
    _press = std::make_unique<Button>(
        clip->child<MovieClip>("card_body"), [this](bool) { onClick(); },
        [this](Button::Animation animation, Button::Status) { onPress(animation == Button::Animation::PRESSED); });
}

bool CardDeckScreen::CardUI::locked() const { return !_screen._isDebug && !CardClipUtil::isCardUnlocked(type()); }

void CardDeckScreen::CardUI::setCard(ZOLCore::CardDefRef newCard) {
    card = std::move(newCard);
    locName = LocaleManager::instance()->getUnitName(type());
    _movie->name = "Card." + type();
    CardClipUtil::setCard(_movie, *card, false);
    _movie->gotoAndStop(locked() ? "lockedbuttons" : "buttons");
    _lowerButtonsContainer = _movie->child<MovieClip>("buttons");
    if (locked()) {
        _lockedProgressBar = std::make_unique<ProgressBar>(_movie->child<MovieClip>("progressbar"));
        CardClipUtil::setProgressBar(_lockedProgressBar.get(), *card);
    }
    showDefault();
}

void CardDeckScreen::CardUI::playAnimation(CardAnim anim) {
    if (anim == CardAnim::DEFAULT) anim = locked() ? CardAnim::LOCKED : CardAnim::BASE;
    _currentAnim = anim;
    switch (anim) {
    case CardAnim::PRESSED: _movie->gotoAndPlay("pressed"); break;
    case CardAnim::FADE_IN: _movie->gotoAndPlay("fadein"); break;
    case CardAnim::FADE_OUT: _movie->gotoAndPlay("fadeout"); break;
    case CardAnim::SHAKE: _movie->gotoAndPlay(slot && slot->index % 2 == 0 ? "shake2" : "shake3"); break;
    case CardAnim::LOCKED: _movie->gotoAndStop("locked"); break;
    case CardAnim::LOCKED_BUTTONS: _movie->gotoAndStop("lockedbuttons"); break;
    case CardAnim::BUTTONS: _movie->gotoAndStop("buttons"); break;
    default: _movie->gotoAndStop("base");
    }
    UIUtil::setUIVisible(_movie, "card_body/card_name", locked() || showsButtons());
    UIUtil::setUIVisible(_movie, "card_body/card_level", !locked() && !showsButtons());
    UIUtil::setUIVisible(_movie, "card_body/card_power", !locked() && !showsButtons());
    if (_lowerButtonsContainer) _lowerButtonsContainer->setVisible(showsButtons());
    if (showsButtons()) makeLowerButtons();
}

// ---- its place

void CardDeckScreen::CardUI::moveTo(const std::shared_ptr<movie::DisplayContainer>& parent, movie::Point place,
                                    bool animate) {
    if (!parent) return;
    if (!_movie->parent())
        parent->addChild(_movie);
    else if (_movie->parent() != parent.get())
        parent->addChildInPlace(_movie);
    _target = place;
    _lerpTime = animate ? 0 : 1;
    if (!animate) _movie->setPosition(place.x, place.y);
}

void CardDeckScreen::CardUI::leaveSlot() {
    if (slot) slot->card = nullptr;
    slot = nullptr;
    galleryIndex = -1;
}

void CardDeckScreen::CardUI::putCardOnTop() {
    const movie::DisplayContainer* column = _screen._galleryScrollArea->Contents.get();
    for (movie::DisplayObject* raised = _movie.get(); raised->parent() && raised != column; raised = raised->parent())
        raised->parent()->addChild(std::static_pointer_cast<movie::DisplayObject>(raised->shared_from_this()));
}

void CardDeckScreen::CardUI::onUpdate(float dt) {
    if (_currentAnim == CardAnim::PRESSED) {
        const bool wasShort = _pressedTime < kTooltipTime;
        _pressedTime += dt;
        if (wasShort && _pressedTime >= kTooltipTime) _screen._tooltip->show(*_screen._movie, *_movie, *card);
    }
    if (_currentAnim == CardAnim::FADE_IN && !_movie->isPlaying()) showDefault();
    if (_dragging || _lerpTime >= 1) return;
    _lerpTime = std::min(1.0f, _lerpTime + dt);
    const movie::Point here{_movie->x(), _movie->y()}, next = here + (_target - here) * _lerpTime;
    _movie->setPosition(next.x, next.y);
}

// ---- fingers

void CardDeckScreen::CardUI::onPress(bool isDown) {
    if (!isDown) {
        _screen._tooltip->hide();
        if (_currentAnim == CardAnim::PRESSED) showDefault(); // it was a drag
        return;
    }
    if (_screen._selectedCard) return;
    _hadButtons = showsButtons();
    _pressedTime = 0;
    _screen.deselectAllCards();
    if (!locked()) playAnimation(CardAnim::PRESSED);
}

void CardDeckScreen::CardUI::onClick() {
    if (CardUI* waiting = _screen._selectedCard) {
        if (slot && waiting != this) slot->addCard(*waiting, true);
        return;
    }
    UIUtil::setUIVisible(_movie, "decorative/isNew", false);
    UserManager::user->newCards.erase(type());
    putCardOnTop();
    _screen.deselectAllCards();
    UiEvents::playSound(locked() ? "kUILockedItem" : "kCACardSelect");
    if (_hadButtons) return showDefault();
    playAnimation(locked() ? CardAnim::LOCKED_BUTTONS : CardAnim::BUTTONS);
    UiEvents::sendInterest("cardManagementCardClick", type());
    _screen.scrollIntoView(*_movie);
}

// ---- its buttons

void CardDeckScreen::CardUI::addLowerButton(const char* name, const char* label, std::function<void()> click) {
    _lowerButtons.push_back(
        UIUtil::createButton(_lowerButtonsContainer, name, std::move(click), {}, LocaleManager::text(label)));
}

void CardDeckScreen::CardUI::makeLowerButtons() {
    if (!_lowerButtonsContainer) return;
    const bool isHero = CardClipUtil::getIsVantor(card.get());
    UIUtil::setUIVisible(_lowerButtonsContainer, "bg_vantor", isHero);
    UIUtil::setUIVisible(_lowerButtonsContainer, "bg_trooper", !isHero);

    const bool upgrades = CardClipUtil::canUpgradeCard(card.get());
    const CardButtons wanted = slot       ? upgrades ? CardButtons::EQUIP_UPGRADE : CardButtons::EQUIP_INFO
                               : locked() ? CardButtons::SEL_LOCKED
                               : upgrades ? CardButtons::OWNED_UPGRADE
                                          : CardButtons::OWNED_INFO;
    if (std::exchange(_shownButtons, wanted) != wanted) {
        constexpr const char* kFrames[] = {"",           "owned_info", "owned_upgrade", "equip_upgrade",
                                           "equip_info", "sel_locked"};
        _lowerButtonsContainer->gotoAndStop(kFrames[int(wanted)]);
        _lowerButtons.clear();
        const auto showInfo = [this] { _screen.showInfo(*this); };
        if (wanted == CardButtons::OWNED_UPGRADE || wanted == CardButtons::EQUIP_UPGRADE)
            addLowerButton("action_btn", "s_manageicon_upgrade_btn", showInfo);
        else
            addLowerButton("info_btn", "s_manageicon_info_btn", showInfo);
        if (wanted == CardButtons::OWNED_INFO || wanted == CardButtons::OWNED_UPGRADE)
            addLowerButton("equip_btn", "s_manageicon_equip_btn", [this] { _screen.use(*this); });
        if (wanted == CardButtons::SEL_LOCKED)
            addLowerButton("action_btn", "s_manageicon_unlock_btn", [this] { _screen.askToUnlock(*this); });
    }
    if (wanted == CardButtons::SEL_LOCKED) _lowerButtons.back()->setEnabled(CardClipUtil::canUnlockCard(card.get()));
}

// ---- dragging

bool CardDeckScreen::CardUI::canPickup() { return _screen._selectedCard == this; }

void CardDeckScreen::CardUI::onDrop(bool success) {
    _dragging = false;
    onVisualStateChange(VisualState::NORMAL);
    if (!success) moveTo(_screen._overlayContent, _screen._overlayPlace, true);
}

// ---- a place of the deck

CardDeckScreen::CardSlot::CardSlot(CardDeckScreen& screen, const Clip& clip, int index)
    : DragTarget(clip), clip(clip), index(index), _screen(screen) {
    clip->buttonMode = true;
    clip->add("click", movie::Listener(this, &CardSlot::onClick));
    UIUtil::setUIVisible(clip, "collider", false);
    clip->removeChild(clip->child("card_anchor"));
}

void CardDeckScreen::CardSlot::onClick() {
    if (_screen._selectedCard && !card) addCard(*_screen._selectedCard, true);
}

void CardDeckScreen::CardSlot::dropObject(EventDispatcher& object) {
    if (auto* dropped = dynamic_cast<CardUI*>(&object)) addCard(*dropped, true);
}

void CardDeckScreen::CardSlot::put(CardUI& newCard, bool animate) {
    if (card) card->leaveSlot();
    newCard.leaveSlot();
    newCard.slot = this;
    card = &newCard;
    newCard.moveTo(clip, {0, 0}, animate);
}

void CardDeckScreen::CardSlot::addCard(CardUI& newCard, bool animate) {
    _screen._selectedCard = nullptr;
    put(newCard, animate);
    newCard.putCardOnTop();
    _screen.layoutGallery(true);
    _screen.saveCurrentDeck();
    UiEvents::onInterest("cardAddToDeck", nullptr);
    UiEvents::playSound("kCAEquipCard");
}

} // namespace ZOL
