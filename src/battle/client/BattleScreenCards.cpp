// The hand, and how its cards come onto the field: a card is chosen by touching it, then the ground is tapped; or it is
// dragged there. While it is dragged, its squad is seen where it would stand.
#include "battle/client/BattlePlaces.h"
#include "battle/client/BattleScreen.h"
#include "battle/sim/BattleUnit.h"
#include "battle/sim/BattleUnitFactory.h"
#include "client/Util.h"
#include "defs/CardDefs.h"
#include "defs/TutorialInterests.h"
#include "platform/gestures/Gestures.h"
#include "tutorials/model/TutorialManager.h"
#include "ui/LocaleManager.h"
#include "ui/UIUtil.h"
#include "ui/UiEvents.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace ZOL {

using engine::Vector3;
using movie::MovieClip;
using ZOLBattle::BattleAction;
using ZOLBattle::BattleSim;
using ZOLBattle::BattleState;
using ZOLBattle::CardDeck;
using ZOLBattle::SlotCard;
using SimState = BattleSim::SimState;

void BattleScreen::initHand() {
    _atkEnergybar = std::make_unique<BattleEnergyBarUI>(find("root_play_bottom/energy_bar"));
    _atkEnergybar->root()->name = "atk_energy_bar";
    _opEnergybar = std::make_unique<BattleEnergyBarUI>(find("root_play_top/op_energy_bar"));
    _cardSlotsUI = std::make_unique<BattleHand>(
        find("root_play_bottom/deck"), *_atkEnergybar, [this](BattleCardUI& card) { selectCard(card); },
        [this](BattleCardUI& card) { selectCardMouseUp(card); });
    _dbgOpCardSlotsUI = std::make_unique<BattleHand>(find("root_play_top/op_deck"), *_opEnergybar);

    const MovieClipPtr place = find("root_play_bottom/next_card");
    const auto next = std::make_shared<MovieClip>("UI/ComponentsCards_shared.swf:CardSmall_shared");
    UIUtil::scaleUniform(*next, place->width(), place->height());
    place->removeAllChildren();
    place->addChild(next);
    next->setLeft(0);
    next->setTop(0);
    _nextCard = std::make_unique<BattleCardUI>(next, -1, nullptr, nullptr, nullptr, nullptr);
    _nextCard->setCardTimer(1);
    _nextCard->setVisible(false);
    UIUtil::setUIText(_rootPlayBottom, "next_title", LocaleManager::text("combat_next_card"));
    UIUtil::setUIText(_rootPlayTop, "op_energy_title", LocaleManager::text("enemy_energy"));
}

CardDeck* BattleScreen::getUserDeck() const {
    if (!_battle) return nullptr;
    const BattleState& state = _battle->getBattleSim().getCurState();
    return (_isAttacker() ? state._atkDeck : state._opDeck).get();
}

void BattleScreen::updateHand(const BattleState& state) {
    const bool isAttacker = _isAttacker();
    const CardDeck &own = isAttacker ? *state._atkDeck : *state._opDeck,
                   &other = isAttacker ? *state._opDeck : *state._atkDeck;
    const auto _updateEnergyBar = [&](BattleEnergyBarUI& bar, const CardDeck& deck) {
        bar.setChargeAmount(static_cast<float>(deck._energy), static_cast<float>(deck.getCurMaxEnergy()));
        bar.updateAddBar({deck._addEnergyEventFrame, deck._addEnergyEventMin, deck._addEnergyEventMax},
                         state._curFrame);
        bar.updateSubBar({deck._useEnergyEventFrame, deck._useEnergyEventMin, deck._useEnergyEventMax},
                         state._curFrame);
    };
    _updateEnergyBar(*_atkEnergybar, own);
    _updateEnergyBar(*_opEnergybar, other);
    const bool calls = _battle->getBattleSim()._simState == SimState::Battle && !gamePaused;
    _cardSlotsUI->_updateCardSlotsUI(own._curCards, {}, calls);
    if (_debugLayers & OpCards) _dbgOpCardSlotsUI->_updateCardSlotsUI(other._curCards, other.peekNextCards(), calls);
    _setNextCard(own.peekNextRandCard());
    // Another card may have come into the place of the chosen one: nobody has chosen that.
    const SlotCard* chosen = selectedSlotCard();
    if (selectedCard && chosen && chosen->instanceID != _selectedInstance) unselectCard(false, true);
}

void BattleScreen::_setNextCard(const ZOLCore::CardDefRef& card) {
    if (card && card != _nextCard->card) {
        _nextCard->setCard(card, false);
        UIUtil::setUIVisible(_nextCard->cardContainer, "decorative", false);
    }
    _nextCard->setVisible(card != nullptr);
}

void BattleScreen::_resetCards() {
    unselectCard(true, false);
    _cardSlotsUI->reset();
    _dbgOpCardSlotsUI->reset();
}

void BattleScreen::_showDeployZone(bool show) {
    if (_battle) _battle->showDeployZone(show, _isAttacker());
}

// ---- choosing a card: pressing it does, and pressing it again undoes it

const SlotCard* BattleScreen::selectedSlotCard() const {
    return selectedCard && selectedCard->cardIdx() >= 0 ? getUserDeck()->getSlotCard(selectedCard->cardIdx()) : nullptr;
}

void BattleScreen::selectCard(BattleCardUI& card) {
    if (&card == selectedCard || !card.visible() || _drag) return;
    prevSelectedCard = selectedCard;
    unselectCard(false, true);
    selectedCard = &card;
    _selectedInstance = selectedSlotCard() ? selectedSlotCard()->instanceID : -1;
    card.setUserSelected(true);
    UiEvents::playSound("kCACardSelect");
    const auto unit = spawnedUnit(selectedSlotCard());
    _showDeployZone(unit && !unit->noDeployZone);
    const auto costliest = static_cast<float>(DataDefs::data()->cardDefs->maxCardCost);
    _atkEnergybar->SetUsageBar(static_cast<float>(card.card->cost) / costliest, true);
    TutorialManager::sendInterest(TutorialInterests::kCardSelected, nullptr);
}

void BattleScreen::selectCardMouseUp(BattleCardUI& card) {
    const bool wasDragged = std::exchange(_dragged, false);
    if (&card != prevSelectedCard || wasDragged) {
        prevSelectedCard = &card;
        return;
    }
    unselectCard(false, true);
    prevSelectedCard = nullptr;
}

void BattleScreen::unselectCard(bool onPlaceCard, bool sendDeselectInterest) {
    if (!selectedCard) return;
    std::exchange(selectedCard, nullptr)->setUserSelected(false);
    _showDeployZone(false);
    _atkEnergybar->SetUsageBar(1, false);
    if (!onPlaceCard && sendDeselectInterest)
        TutorialManager::sendInterest(TutorialInterests::kCardDeselected, nullptr);
}

// ---- where it may land

// The hand lies over the field's near end: a card that is let go there isn't placed.
bool BattleScreen::isOverHand(engine::Vector2 screenPoint) const {
    const MovieClipPtr row = find("root_play_bottom/card_anchor");
    return BattlePlaces::toStage(screenPoint).y >= row->globalY();
}

// The middle of the cell, or of the nearest one where the player may place something.
std::optional<FPVec2> BattleScreen::_getSelectedCardDeployPos(const Vector3& hit) const {
    if (!_battle || !_battle->isRunning() || !(hit.z >= 0)) return std::nullopt;
    const SlotCard* slotCard = selectedSlotCard();
    const SimState simState = _battle->getBattleSim()._simState;
    if (!slotCard ||
        (simState != SimState::PreWave && simState != SimState::PreWaveReady && simState != SimState::Battle))
        return std::nullopt;
    const BattleState& state = _battle->getBattleSim().getCurState();
    const auto x = static_cast<int>(hit.x), z = static_cast<int>(hit.z);
    int cx = std::clamp(x, 0, state._gridSizeX - 1), cz = std::clamp(z, 0, state._gridSizeY - 1);
    const auto unit = spawnedUnit(slotCard);
    bool clipped = false;
    if (!(unit && unit->noDeployZone) && !state.canDeploy(x, z, _isAttacker(), true, cx, cz, clipped))
        return std::nullopt;
    return FPVec2(Fix64(cx) + Fix64::Half, Fix64(cz) + Fix64::Half);
}

static Vector3 onGround(const BattleState& state, const FPVec2& cell) {
    const Fix64 height =
        state.getTerrainHeightWorldInterp(cell.x, cell.y, static_cast<int>(cell.x), static_cast<int>(cell.y));
    return {static_cast<float>(cell.x), static_cast<float>(height), static_cast<float>(cell.y)};
}

// An ability is aimed from its unit, or from where that is going to stand.
DeployPlace BattleScreen::deployPlace(const SlotCard& slotCard, const Vector3& point) const {
    DeployPlace place{point, _isAttacker()};
    if (!slotCard.isReactivationCard()) return place;
    place.parent = point;
    const BattleSim& sim = _battle->getBattleSim();
    const ZOLBattle::BattleUnit* parent =
        _battle->getBattleSim().getCurState()._unitFactory->getUnit(slotCard.parentCardUnitID);
    if (parent) {
        place.parent = VexoUtil::ToVector3(parent->getPos());
        return place;
    }
    const auto takePlace = [&](const BattleAction& action) {
        const auto& placed = static_cast<const ZOLBattle::BattleAction_Card&>(action);
        if (placed.getSCInstanceID() != slotCard.parentCardInstanceID) return false;
        place.parent =
            Vector3(static_cast<float>(placed.getPlacePos().x), 0, static_cast<float>(placed.getPlacePos().y));
        return true;
    };
    if (!sim._hasLocalAction(BattleAction::kAction_ClientConsumeEnergy, takePlace))
        sim._hasPendingUserAction(INT64_MIN, -1, BattleAction::kAction_PlaceSquad, takePlace);
    return place;
}

// ---- placing it

void BattleScreen::_checkUserBattleCommandInput(const Vector3& hit, bool showAOEArea) {
    if (_replay || !_battle || !_battle->isRunning() || !selectedSlotCard()) return;
    BattleSim& sim = _battle->getBattleSim();
    if (sim._simState != SimState::Battle) return;
    const auto cell = _getSelectedCardDeployPos(hit);
    if (!cell) return;

    BattleState& state = sim.getCurState();
    const SlotCard slotCard = *selectedSlotCard(); // as it is before the placement
    const bool isAttacker = _isAttacker();
    const int playerIdx =
        _args.pvp && _matchInfo ? (isAttacker ? _matchInfo->_atkUserInfo : _matchInfo->_opUserInfo)._playerIdx : 0;
    if (!sim.userPlaceSquad(state, selectedCard->cardIdx(), cell->x, cell->y, isAttacker, playerIdx, _args.pvp,
                            slotCard.getAddDeployDelay(*getUserDeck()))) {
        const bool recovers = slotCard.isReactivationCard() && slotCard.getReactivateDelay() != Fix64::Zero;
        firePopupMessage(LocaleManager::text(recovers ? "combat_cannot_play" : "combat_not_enough_energy"));
        return UiEvents::playSound("cardDeny");
    }
    const DeployPlace place = deployPlace(slotCard, onGround(state, *cell));
    if (_args.pvp) _preview._addServerPendingVisUnit(state, playerIdx, slotCard, place);
    if (showAOEArea) _preview.outline(spawnedUnit(&slotCard), place);
    UiEvents::playSound("cardPlace");
    unselectCard(true, true);
    TutorialManager::sendInterest(TutorialInterests::kUnitPlaced, nullptr);
}

// ---- dragging it

Vector3 BattleScreen::dropPoint(engine::Vector2 finger) const {
    const BattleState& state = _battle->getBattleSim().getCurState();
    const Vector3 hit = BattlePlaces::screenToTerrain(state, finger);
    const auto cell = _getSelectedCardDeployPos(hit);
    return cell ? onGround(state, *cell) : hit;
}

BattleCardUI* BattleScreen::cardUnder(engine::Vector2 screenPoint) const {
    const auto under = _movie->stage()->objectUnder(BattlePlaces::toStage(screenPoint));
    const auto& slots = _cardSlotsUI->slots();
    const auto found = std::ranges::find_if(slots, [&](const auto& slot) { return slot->cardContainer == under; });
    return found == slots.end() ? nullptr : found->get();
}

// Both thumbs may be at it: the second one's card follows it as soon as the first one's has landed.
void BattleScreen::dragCards(gestures::DragGesture& gesture) {
    using State = gestures::Gesture::State;
    const bool isOver = gesture.state == State::Ended || gesture.state == State::Failed;
    const bool lands = gesture.state != State::Failed && !gamePaused;
    const gestures::Finger* own = gesture.find(_dragFinger);
    if (_drag) {
        if (own) _dragPoint = own->position;
        if (own && !isOver) return _cardDragUpdate(_dragPoint);
        _cardDragEnd(_dragPoint, lands);
    }
    if (!own) _dragFinger = -1; // it may come down again while the other one rests
    if (!lands || _screenMode != ScreenMode::Play || _camera->isFree()) return;
    // The first drag is that of the finger that moves, wherever it came down; the next one that of a card which has
    // been taken out of the hand meanwhile.
    const auto way = [](const gestures::Finger& finger) {
        return (finger.position - gestures::Gestures::restPlace(finger.index)).length();
    };
    // Who has come to place the chosen card may take his time; another thumb drifts while it rests.
    const auto isResting = [&](const gestures::Finger& finger) {
        return finger.index != _tapFinger && way(finger) <= gestures::Gestures::centimetersToPixels(0.1f);
    };
    for (const gestures::Finger& finger : gesture.fingers) {
        BattleCardUI* card = cardUnder(finger.startPosition);
        const bool begins =
            gesture.state == State::Started
                ? way(finger) == way(*std::ranges::max_element(gesture.fingers, {}, way))
                : (card || finger.index == _tapFinger) && finger.index != _dragFinger && !isOverHand(finger.position);
        if (!begins) continue;
        if (card) selectCard(*card);
        if (!selectedCard || (!card && isResting(finger))) continue;
        _dragFinger = finger.index;
        _dragPoint = finger.position;
        _cardDragStart(_dragPoint);
        if (_drag && isOver) _cardDragEnd(_dragPoint, true);
        return;
    }
}

void BattleScreen::_cardDragStart(engine::Vector2 finger) {
    const SlotCard* slotCard = selectedSlotCard();
    if (!slotCard || !slotCard->card) return;
    const MovieClipPtr clip = selectedCard->cardContainer;
    _drag = CardDrag{clip, {clip->x(), clip->y()}, clip->scaleX(), slotCard->instanceID};
    selectedCard->holdingCardDown = false;
    _preview._createPreviewUnit(_battle->getBattleSim().getCurState(), *slotCard,
                                deployPlace(*slotCard, dropPoint(finger)));

    const ZOLCore::UnitClassIdentifier& id = slotCard->card->id;
    _previewUnitName->showInfo(LocaleManager::instance()->getUnitName(id.baseType),
                               LocaleManager::text("combat_card_lvl") + "." + std::to_string(id.level + 1));
    TutorialManager::sendInterest(TutorialInterests::kCardDragStart, nullptr);
    _cardDragUpdate(finger);
}

void BattleScreen::_cardDragUpdate(engine::Vector2 finger) {
    constexpr float kFadeWay = 100, kOpacity = 0.75f, kLabelAbove = 100;
    const SlotCard* slotCard = selectedSlotCard();
    if (!slotCard || slotCard->instanceID != _drag->cardInstanceID) return _cardDragEnd(finger, false); // it has gone

    // The card hangs in the finger's middle, and shrinks away once it has left the hand.
    MovieClip& clip = *_drag->clip;
    const movie::Point global = BattlePlaces::toStage(finger);
    const MovieClipPtr row = find("root_play_bottom/card_anchor");
    const float gone = std::clamp((row->y() - _rootPlayBottom->globalToLocal(global).y) / kFadeWay, 0.0f, 1.0f);
    const float scale = std::max(0.0f, _drag->scale - gone);
    clip.alpha = std::max(0.0f, kOpacity - gone);
    clip.setScale(scale, scale);
    const movie::Point at = clip.parent()->globalToLocal(global);
    const movie::Rect box = clip.child("card_body")->bounds(clip);
    clip.setPosition(at.x - (box.x + box.width / 2) * scale, at.y - (box.y + box.height / 2) * scale);

    const Vector3 point = dropPoint(finger);
    _preview._updatePreviewUnit(_battle->getBattleSim().getCurState(), deployPlace(*slotCard, point));
    const movie::Point label = _unitsUIRoot->globalToLocal(BattlePlaces::worldToUIPos(point));
    _previewUnitName->root->setPosition(label.x, label.y - kLabelAbove);
}

void BattleScreen::_cardDragEnd(engine::Vector2 finger, bool doCardAction) {
    if (doCardAction && !isOverHand(finger))
        _checkUserBattleCommandInput(BattlePlaces::screenToTerrain(_battle->getBattleSim().getCurState(), finger),
                                     false);
    const CardDrag drag = *std::exchange(_drag, std::nullopt);
    drag.clip->setPosition(drag.returnTo.x, drag.returnTo.y);
    drag.clip->setScale(drag.scale, drag.scale);
    drag.clip->alpha = 1;
    _preview._destroyPreviewUnits();
    _previewUnitName->showInfo("", "");
    TutorialManager::sendInterest(TutorialInterests::kCardDragEnd, nullptr);
}

} // namespace ZOL
