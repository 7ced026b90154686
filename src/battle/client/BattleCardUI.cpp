#include "battle/client/BattleCardUI.h"

#include "core/Chance.h"
#include "ui/CardClipUtil.h"
#include "ui/CardTooltip.h"
#include "ui/LocaleManager.h"
#include "ui/UIUtil.h"
#include "ui/UiEvents.h"

#include <algorithm>
#include <utility>

namespace ZOL {

using movie::MovieClip;

BattleCardUI::BattleCardUI(Clip clip, int cardIdx, CardTooltip* tooltip, Clip deckSlot, Callback mouseDown,
                           Callback mouseUp)
    : cardContainer(std::move(clip)), _cardIdx(cardIdx), _tooltip(tooltip), _slot(std::move(deckSlot)) {
    cardContainer->stopAll();
    cardContainer->setOverflow(movie::Overflow::VISIBLE);
    _body = cardContainer->child<MovieClip>("card_body");
    if (!_body) _body = cardContainer;
    _face = _body->child<MovieClip>("card_body");
    if (!_face) _face = _body;
    _picture = _face->child<MovieClip>("icon_anchor");
    if (cardIdx < 0) UIUtil::setUIVisible(_body, "energy", false);
    _delay = _body->child<MovieClip>("reactivate_delay");
    if (_delay) {
        _delay->mouseEnabled = false;
        _delay->setVisible(false);
        _ring.emplace(_delay);
    }
    UIUtil::setUIVisible(_body, "reactivation_count", false);
    listen(std::move(mouseDown), std::move(mouseUp));
    setUserSelected(false);
}

// The whole card is one thing to touch.
void BattleCardUI::listen(Callback mouseDown, Callback mouseUp) {
    cardContainer->mouseChildren = false;
    cardContainer->setHitArea(_body->child("collider"));
    const auto tell = [this](bool isDown, const Callback& callback) {
        return movie::Listener(life(), [this, isDown, callback] {
            holdingCardDown = isDown;
            if (callback) callback(*this);
        });
    };
    cardContainer->add("mouseDown", tell(true, mouseDown));
    cardContainer->add("mouseUp", tell(false, mouseUp));
    cardContainer->add("mouseLeave", tell(false, {}));
}

void BattleCardUI::playSlot(const char* label) const {
    if (_slot) _slot->gotoAndPlay(label);
}

// ---- what it shows

void BattleCardUI::setCard(ZOLCore::CardDefRef shown, bool isReactivate) {
    card = std::move(shown);
    _isReactivateCard = isReactivate;
    const char* kind = CardClipUtil::getIsVantor(card.get()) ? "vantor" : "troop";
    if (const auto border = _body->child<MovieClip>("select")) border->gotoAndStop(kind);
    if (isSmall()) {
        CardClipUtil::setSmallCardBody(_body, *card, false);
    } else {
        _body->gotoAndStop(kind);
        CardClipUtil::setCardBody(_face, *card, false, false);
        UIUtil::setUIText(_body, "card_name/card_name_text", LocaleManager::instance()->getUnitName(card->id.baseType));
        for (const char* hidden : {"energy", "stars", "card_level", "card_power", "card_rank", "cta", "card_name"})
            UIUtil::setUIVisible(_face, hidden, false);
        UIUtil::setUIVisible(_face, "energy_battle", true);
    }
    for (const char* part : {"select", "card_name"}) UIUtil::setUIVisible(_body, part, _userSelected);
    cardContainer->name = card->id.baseType.view();
}

void BattleCardUI::setCardTimer(float ratio) {
    ratio = std::clamp(ratio, 0.0f, 1.0f);
    if (_ring) _ring->SetRadialFillAmount(ratio, false);
    const bool wasReady = std::exchange(_ready, ratio >= 1);
    if (_delay) _delay->setVisible(!_ready);
    if (_picture) _picture->gray = _ready ? 0 : 0.5f;
    if (!_ready || wasReady || !_slot || _slot->isPlaying() || !_body->visible()) return;
    playSlot(_userSelected ? "selected_ready" : "ready");
    UiEvents::playSound("cardReady");
}

void BattleCardUI::setReactivateCharges(int charges) {
    UIUtil::setUIText(_body, "reactivation_count/text", std::to_string(charges));
}

void BattleCardUI::setUserSelected(bool selected) {
    for (const char* part : {"select", "card_name"}) UIUtil::setUIVisible(_body, part, selected);
    if (std::exchange(_userSelected, selected) == selected || !_slot) return;
    playSlot(selected ? "selected_in" : "selected_out");
    if (selected && _slot->parent()) _slot->parent()->addChild(_slot); // on top
}

void BattleCardUI::setVisible(bool show) {
    if (!show) setUserSelected(false);
    if (show == _body->visible()) return;
    if (show) {
        playSlot(_isReactivateCard ? "ability_in" : "in");
        if (_slot) UiEvents::playSound("cardDraw");
    }
    _body->setVisible(show);
}

// Not all cards in step.
void BattleCardUI::setShaking(bool shake) {
    if (std::exchange(_shaking, shake) == shake) return;
    const int first = cardContainer->frameOf("shake1");
    if (shake && first > 0)
        cardContainer->gotoAndPlay(Chance::shared().integer(first, cardContainer->totalFrames()));
    else
        cardContainer->gotoAndStop("base");
}

// ---- a finger that rests on it

void BattleCardUI::onUpdate(float dt) {
    constexpr float kHoldTime = 0.5f, kLifted = 46; // a chosen card stands higher than its place
    UIUtil::setUIVisible(_body, "reactivation_count", _isReactivateCard);
    _holdTime = holdingCardDown ? _holdTime + dt : 0;
    const bool shows = _tooltip && _slot && card && _holdTime >= kHoldTime;
    if (std::exchange(_showsTooltip, shows) == shows) return;
    if (shows)
        _tooltip->show(*_slot->parent(), *_slot, *card, kLifted);
    else
        _tooltip->hide();
}

} // namespace ZOL
