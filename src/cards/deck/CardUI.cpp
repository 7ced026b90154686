#include "cards/deck/CardUI.h"

#include "cards/deck/CardSlot.h"
#include "cards/info/CardInfoScreen.h"
#include "cards/info/UpgradeScreens.h"
#include "cards/screens/CardNewTypeScreen.h"
#include "core/WhileAlive.h"
#include "defs/TutorialInterests.h"
#include "platform/movie/Layout.h"
#include "platform/movie/Stage.h"
#include "player/BattleCards.h"
#include "player/UserManager.h"
#include "ui/CardClipUtil.h"
#include "ui/LocaleManager.h"
#include "ui/UIUtil.h"
#include "ui/UiEvents.h"

#include <algorithm>
#include <cmath>

namespace ZOL {

using movie::MovieClip;

namespace {

constexpr float kTooltipTime = 0.5f; // s that a finger rests on a card

} // namespace

CardDeckScreen::CardUI::CardUI(CardDeckScreen& cds, const Clip& clip)
    : DragObject(cds._selectedCardOverlayContent, clip), _cardDeckScreen(cds),
      _cardBody(clip->child<MovieClip>("card_body")) {
    clip->setOverflow(movie::Overflow::VISIBLE); // a card in flight doesn't push the column about
    clip->setChildrenOverflow(movie::Overflow::VISIBLE);
    clip->culled = true; // until it has a place
    if (const auto collider = clip->child("collider")) {
        collider->culled = true;
        collider->setOverflow(movie::Overflow::EXTEND_BOUNDS);
    }
    _cardBody->add("mouseDown", movie::Listener(this, &CardUI::onBrowsingMouseDown));
}

void CardDeckScreen::CardUI::setCard(ZOLCore::CardDefRef card) {
    const bool wasLocked =
        std::exchange(_locked, !_cardDeckScreen.bIsDebug && !CardClipUtil::isCardUnlocked(card->id.baseType.view()));
    _card = std::move(card);
    _movie->name = "Card." + std::string(type());
    if (locName.empty()) locName = LocaleManager::instance()->getUnitName(type());
    if (wasLocked && !_locked) _turnsOver = UserManager::user->newCards.contains(std::string(type()));
    _isFilled = false;
    playAnimation(CardAnim::DEFAULT);
    if (!_movie->culled) fill();
}

void CardDeckScreen::CardUI::fill() {
    _isFilled = true;
    CardClipUtil::setCard(_movie, *_card, false);
    _movie->gotoAndStop(_locked ? "lockedbuttons" : "buttons");
    _lowerButtonsContainer = _movie->child<MovieClip>("buttons");
    _buttonAnim = CardButtonsAnim::INVALID;
    if (_locked) {
        if (!_lockedProgressBar)
            _lockedProgressBar = std::make_unique<ProgressBar>(_movie->child<MovieClip>("progressbar"));
        CardClipUtil::setProgressBar(_lockedProgressBar.get(), *_card);
    }
    playAnimation(_currentAnim);
}

void CardDeckScreen::CardUI::playAnimation(CardAnim state) {
    _currentAnim = state != CardAnim::DEFAULT ? state : _locked ? CardAnim::LOCKED : CardAnim::BASE;
    if (!_isFilled) return;
    switch (_currentAnim) {
    case CardAnim::PRESSED: _movie->gotoAndPlay("pressed"); break;
    case CardAnim::FADE_IN: _movie->gotoAndPlay("fadein"); break;
    case CardAnim::FADE_OUT: _movie->gotoAndPlay("fadeout"); break;
    case CardAnim::SHAKE: _movie->gotoAndPlay(_slot && _slot->_indexInDeck % 2 == 0 ? "shake2" : "shake3"); break;
    case CardAnim::LOCKED: _movie->gotoAndStop("locked"); break;
    case CardAnim::LOCKED_BUTTONS: _movie->gotoAndStop("lockedbuttons"); break;
    case CardAnim::BUTTONS: _movie->gotoAndStop("buttons"); break;
    default:
        if (!_isLifted)
            _movie->gotoAndStop("base");
        else if (_movie->currentLabel().text() != "lifted")
            _movie->gotoAndPlay("lifted");
    }
    const bool isOpen = showsButtons();
    UIUtil::setUIVisible(_cardBody, "card_name", true);
    for (const char* figure : {"card_level", "card_power"})
        UIUtil::setUIVisible(_cardBody, figure, !_locked && !isOpen);
    if (_lowerButtonsContainer) _lowerButtonsContainer->setVisible(isOpen);
    if (isOpen) _updateButtons();
}

// ---- each frame

void CardDeckScreen::CardUI::onUpdate(float dt) {
    updateTooltip(dt);
    glide(dt);
    cull();
    if (_currentAnim == CardAnim::FADE_IN && !_movie->isPlaying()) playAnimation(CardAnim::DEFAULT);
    if (_turnsOver && _currentAnim == CardAnim::BASE) {
        _turnsOver = false;
        _movie->gotoAndPlay("turn");
        UiEvents::playSound("kUICardInfo");
    }
}

void CardDeckScreen::CardUI::updateTooltip(float dt) {
    CardTooltip& tooltip = *_cardDeckScreen.tooltip;
    if (_currentAnim != CardAnim::PRESSED) {
        pressedTime = 0;
        if (std::exchange(_tooltipOpen, false)) tooltip.hide();
    } else if (!_tooltipOpen && (pressedTime += dt) >= kTooltipTime) {
        _tooltipOpen = true;
        tooltip.show(*_cardDeckScreen._movie, *_movie, *_card);
    }
}

movie::Point CardDeckScreen::CardUI::target() const {
    const MovieClip& anchor = *_cardDeckScreen._selectedCardOverlayAnchor;
    if (_cardDeckScreen._selectedCard == this) return {anchor.x(), anchor.y()};
    return _slot ? movie::Point{} : _galleryPos;
}

void CardDeckScreen::CardUI::glide(float dt) {
    constexpr float kThere = 2;
    if (_dragging) return;
    const movie::Point to = target(), here{_movie->x(), _movie->y()};
    if (here != to) {
        _lerpTime = std::min(1.0f, _lerpTime + dt);
        const movie::Point next = here + (to - here) * _lerpTime, left = to - next;
        const bool isThere = std::abs(left.x) + std::abs(left.y) < kThere;
        _movie->setPosition(isThere ? to.x : next.x, isThere ? to.y : next.y);
    } else if (_isLifted && _cardDeckScreen._selectedCard != this) {
        _isLifted = false;
        if (_currentAnim == CardAnim::BASE) _movie->gotoAndPlay("placed");
    }
}

void CardDeckScreen::CardUI::cull() {
    const float height = _cardDeckScreen._cellSize.y, screenHeight = movie::Screen::current().height;
    const float top = _movie->localToGlobal({0, -height}).y, bottom = _movie->localToGlobal({0, 2 * height}).y;
    _movie->culled = bottom < 0 || top > screenHeight;
    if (!_movie->culled && !_isFilled) fill();
}

// ---- fingers

void CardDeckScreen::CardUI::onBrowsingMouseDown(movie::MouseEvent& e) {
    if (_cardDeckScreen._status == DeckScreenStatus::EDITING_DECK) {
        CardUI* waiting = _cardDeckScreen._selectedCard;
        if (_slot && waiting && !waiting->_dragging) _slot->addCard(*waiting, true); // else it is dropped there
        return;
    }
    _previousAnim = _currentAnim;
    _cardDeckScreen.deselectAllCards();
    playAnimation(_locked ? CardAnim::LOCKED : CardAnim::PRESSED);
    _touchY = e.y;
    _cardBody->add("mouseUp", movie::Listener(this, &CardUI::onBrowsingMouseUp));
    _cardBody->add("mouseLeave", movie::Listener(this, &CardUI::onBrowsingMouseLeave));
    _cardBody->add("mouseMove", movie::Listener(this, &CardUI::onBrowsingMouseMove));
}

void CardDeckScreen::CardUI::removeDownDependentListeners() {
    _cardBody->remove("mouseUp", movie::Listener(this, &CardUI::onBrowsingMouseUp));
    _cardBody->remove("mouseLeave", movie::Listener(this, &CardUI::onBrowsingMouseLeave));
    _cardBody->remove("mouseMove", movie::Listener(this, &CardUI::onBrowsingMouseMove));
}

void CardDeckScreen::CardUI::onBrowsingMouseLeave() {
    removeDownDependentListeners();
    playAnimation(CardAnim::DEFAULT);
}

void CardDeckScreen::CardUI::onBrowsingMouseMove(movie::MouseEvent& e) {
    if (isScroll({0, e.y - _touchY})) onBrowsingMouseLeave();
}

void CardDeckScreen::CardUI::onBrowsingMouseUp() {
    removeDownDependentListeners();
    UIUtil::setUIVisible(_movie, "decorative/isNew", false);
    UserManager::user->newCards.erase(std::string(type()));
    putCardOnTop();
    UiEvents::playSound(_locked ? "kUILockedItem" : "kCACardSelect");
    if (_previousAnim == CardAnim::BUTTONS || _previousAnim == CardAnim::LOCKED_BUTTONS)
        return playAnimation(CardAnim::DEFAULT);
    playAnimation(_locked ? CardAnim::LOCKED_BUTTONS : CardAnim::BUTTONS);
    UiEvents::sendInterest(TutorialInterests::kCardManagementCardClick, type());
    _cardDeckScreen.scrollIntoView(*this);
}

// ---- the buttons below it

CardDeckScreen::CardUI::CardButtonsAnim CardDeckScreen::CardUI::wantedButtons() const {
    const bool upgrades = CardClipUtil::canUpgradeCard(_card.get());
    if (_slot) return upgrades ? CardButtonsAnim::EQUIP_UPGRADE : CardButtonsAnim::EQUIP_INFO;
    if (_locked) return CardButtonsAnim::SEL_LOCKED;
    return upgrades ? CardButtonsAnim::OWNED_UPGRADE : CardButtonsAnim::OWNED_INFO;
}

void CardDeckScreen::CardUI::addLowerButton(const char* name, const char* label, void (CardUI::*click)()) {
    _lowerButtons.push_back(UIUtil::createButton(
        _lowerButtonsContainer, name, LocaleManager::text(label), [this, click] { (this->*click)(); },
        [this] { UIUtil::InfoPanelFormated(&_cardDeckScreen, "requirements", "requirements_unlock"); }));
}

void CardDeckScreen::CardUI::_updateButtons() {
    if (!_lowerButtonsContainer) return;
    const bool isVantor = CardClipUtil::getIsVantor(_card.get());
    UIUtil::setUIVisible(_lowerButtonsContainer, "bg_vantor", isVantor);
    UIUtil::setUIVisible(_lowerButtonsContainer, "bg_trooper", !isVantor);

    const CardButtonsAnim wanted = wantedButtons();
    if (std::exchange(_buttonAnim, wanted) != wanted) {
        constexpr const char* kFrames[] = {"",           "owned_info", "owned_upgrade", "equip_upgrade",
                                           "equip_info", "sel_locked"};
        _lowerButtonsContainer->gotoAndStop(kFrames[int(wanted)]);
        _lowerButtons.clear();
        if (wanted == CardButtonsAnim::OWNED_UPGRADE || wanted == CardButtonsAnim::EQUIP_UPGRADE)
            addLowerButton("action_btn", "s_manageicon_upgrade_btn", &CardUI::_clickInfo);
        else
            addLowerButton("info_btn", "s_manageicon_info_btn", &CardUI::_clickInfo);
        if (wanted == CardButtonsAnim::OWNED_INFO || wanted == CardButtonsAnim::OWNED_UPGRADE)
            addLowerButton("equip_btn", "s_manageicon_equip_btn", &CardUI::_clickUse);
        if (wanted == CardButtonsAnim::SEL_LOCKED)
            addLowerButton("action_btn", "s_manageicon_unlock_btn", &CardUI::_clickUnlock);
    }
    if (wanted == CardButtonsAnim::SEL_LOCKED)
        _lowerButtons.back()->setEnabled(CardClipUtil::canUnlockCard(_card.get()));
}

void CardDeckScreen::CardUI::_clickInfo() {
    playAnimation(CardAnim::DEFAULT);
    // On the page the player may go on to other cards.
    const auto renew = [screen = &_cardDeckScreen](const ZOLCore::CardDefRef& renewed) {
        if (CardUI* card = screen->findCard(renewed->id.baseType.view())) card->setCard(renewed);
    };
    _cardDeckScreen.addChild(CardInfoScreen::factoryUnit(_card, whileAlive(&_cardDeckScreen, renew)));
    _cardDeckScreen.showScreen(false); // nothing of it could be seen
}

void CardDeckScreen::CardUI::_clickUnlock() {
    const std::string cardType(type());
    if (!UserManager::cards().canPurchaseCard(cardType, false)) return;
    const CostSet cost = UserManager::cards().getPurchaseCost(cardType);
    const auto data = std::make_shared<UpgradeScreenData>();
    data->_actionType = actionType::UNLOCK;
    data->_cardType = UpgradeScreenData::CardType::UNIT;
    data->_onConfirm = [this, cardType] {
        return UserManager::cards().purchaseCard(cardType)->done(
            whileAlive(&_cardDeckScreen, [this] { onUnlocked(); }));
    };
    data->_getClipCurrent = [shown = _card] { return CardClipUtil::makeCard(shown); };
    data->_headerName = locName;
    data->_onConfirmCost = cost.cur.caSoftC().val;
    data->_canAfford = UserManager::user->canAffordCostSet(cost, false);
    _cardDeckScreen.addChild(ConfirmUpgradeScreen::factory(data));
}

void CardDeckScreen::CardUI::onUnlocked() {
    setCard(CardClipUtil::getUserCard(type()));
    _cardDeckScreen.layoutGallery(true, false);
    _cardDeckScreen.scrollToTop();
    if (const auto reveal = CardNewTypeScreen::factory(_card)) {
        _cardDeckScreen.addChild(reveal);
        _cardDeckScreen.showScreen(false);
    }
}

// ---- its place

void CardDeckScreen::CardUI::_clickUse() {
    playAnimation(CardAnim::DEFAULT);
    const auto slots = _cardDeckScreen.usedSlots();
    const auto free = std::ranges::find_if(slots, [](const auto& slot) { return !slot->HasCard(); });
    if (free != slots.end()) return (*free)->addCard(*this, true);
    lift();
    playAnimation(CardAnim::DEFAULT);
    _cardDeckScreen._selectedCard = this;
    _cardDeckScreen._selectedCardOverlayContainer->gotoAndPlay("fadein");
    _cardDeckScreen.scrollToTop();
    moveTo(_cardDeckScreen._selectedCardOverlayContent, true);
}

void CardDeckScreen::CardUI::moveTo(const std::shared_ptr<movie::DisplayContainer>& parent, bool animate) {
    _lerpTime = 0;
    if (!_movie->parent())
        parent->addChild(_movie);
    else if (_movie->parent() != parent.get())
        parent->addChildInPlace(_movie);
    if (animate) return;
    _isLifted = false;
    const movie::Point to = target();
    _movie->setPosition(to.x, to.y);
}

void CardDeckScreen::CardUI::setGalleryPlace(int index, movie::Point place) {
    if (std::exchange(_galleryIndex, index) == index) return;
    _galleryPos = place;
    _lerpTime = 0;
}

void CardDeckScreen::CardUI::Return(bool animate) {
    if (_slot) _slot->_card = nullptr;
    _slot = nullptr;
    moveTo(_locked ? _cardDeckScreen.lockedCardAnchor : _cardDeckScreen.unlockedCardAnchor, animate);
    putCardOnTop();
}

void CardDeckScreen::CardUI::putCardOnTop() {
    const movie::DisplayContainer* column = _cardDeckScreen._galleryScrollArea->Contents.get();
    const movie::DisplayContainer* screen = _cardDeckScreen._movie.get();
    for (movie::DisplayObject* raised = _movie.get();
         raised->parent() && raised != screen && raised->parent() != screen && raised != column;
         raised = raised->parent())
        raised->parent()->addChild(std::static_pointer_cast<movie::DisplayObject>(raised->shared_from_this()));
}

// ---- dragging

bool CardDeckScreen::CardUI::canPickup() {
    return _cardDeckScreen._status == DeckScreenStatus::EDITING_DECK && _cardDeckScreen._selectedCard == this;
}

// The finger holds it by its middle.
void CardDeckScreen::CardUI::onPickup() {
    _dragging = true;
    const MovieClip& layer = *_cardDeckScreen._selectedCardOverlayContent;
    const movie::Point finger = layer.globalToLocal(layer.stage()->pointer());
    const movie::Rect box = _movie->child("collider")->bounds(layer);
    _movie->setPosition(_movie->x() + finger.x - box.x - box.width / 2,
                        _movie->y() + finger.y - box.y - box.height / 2);
}

void CardDeckScreen::CardUI::onVisualStateChange(VisualState state) {
    _movie->alpha = state == VisualState::DRAGGING ? 0.4f : 1;
}

void CardDeckScreen::CardUI::onDrop(bool) {
    _dragging = false;
    _lerpTime = 0;
    onVisualStateChange(VisualState::NORMAL);
}

} // namespace ZOL
