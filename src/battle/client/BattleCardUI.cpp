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

BattleCardUI::BattleCardUI(Clip clip, int cardIdx, CardTooltip* tooltip, Clip deckSlot, Callback mouseDownCallback,
                           Callback mouseUpCallback)
    : cardContainer(std::move(clip)), _cardIdx(cardIdx), cardTooltip(tooltip), deckSlot(std::move(deckSlot)) {
    cardContainer->stopAll();
    cardContainer->setOverflow(movie::Overflow::VISIBLE);
    cardBody = cardContainer->child<MovieClip>("card_body");
    if (!cardBody) cardBody = cardContainer;
    _face = cardBody->child<MovieClip>("card_body");
    if (!_face) _face = cardBody;
    iconAnchor = _face->child<MovieClip>("icon_anchor");
    if (cardIdx < 0) UIUtil::setUIVisible(cardBody, "energy", false);
    _reactivateDelayUI = cardBody->child<MovieClip>("reactivate_delay");
    if (_reactivateDelayUI) {
        _reactivateDelayUI->mouseEnabled = false;
        _reactivateDelayUI->setVisible(false);
        _ring.emplace(_reactivateDelayUI);
    }
    UIUtil::setUIVisible(cardBody, "reactivation_count", false);
    listen(std::move(mouseDownCallback), std::move(mouseUpCallback));
    setUserSelected(false);
}

// The whole card is one thing to touch.
void BattleCardUI::listen(Callback mouseDownCallback, Callback mouseUpCallback) {
    cardContainer->mouseChildren = false;
    cardContainer->setHitArea(cardBody->child("collider"));
    const auto tell = [this](bool isDown, const Callback& callback) {
        return movie::Listener(life(), [this, isDown, callback] {
            holdingCardDown = isDown;
            if (callback) callback(*this);
        });
    };
    cardContainer->add("mouseDown", tell(true, mouseDownCallback));
    cardContainer->add("mouseUp", tell(false, mouseUpCallback));
    cardContainer->add("mouseLeave", tell(false, {}));
}

void BattleCardUI::playDeckSlotAnimation(const char* label) const {
    if (deckSlot) deckSlot->gotoAndPlay(label);
}

// ---- what it shows

void BattleCardUI::setCard(ZOLCore::CardDefRef shown, bool isReactivate) {
    card = std::move(shown);
    isReactivateCard = isReactivate;
    const char* kind = CardClipUtil::getIsVantor(card.get()) ? "vantor" : "troop";
    if (const auto border = cardBody->child<MovieClip>("select")) border->gotoAndStop(kind);
    if (isSmall()) {
        CardClipUtil::setSmallCardBody(cardBody, *card, false);
    } else {
        cardBody->gotoAndStop(kind);
        CardClipUtil::setCardBody(_face, *card, false, false);
        UIUtil::setUIText(cardBody, "card_name/card_name_text",
                          LocaleManager::instance()->getUnitName(card->id.baseType));
        for (const char* hidden : {"energy", "stars", "card_level", "card_power", "card_rank", "cta", "card_name"})
            UIUtil::setUIVisible(_face, hidden, false);
        UIUtil::setUIVisible(_face, "energy_battle", true);
    }
    for (const char* part : {"select", "card_name"}) UIUtil::setUIVisible(cardBody, part, _userSelected);
    cardContainer->name = card->id.baseType.view();
}

void BattleCardUI::setCardTimer(float delayRatio) {
    delayRatio = std::clamp(delayRatio, 0.0f, 1.0f);
    if (_ring) _ring->SetRadialFillAmount(delayRatio, false);
    const bool wasReady = std::exchange(ready, delayRatio >= 1);
    if (_reactivateDelayUI) _reactivateDelayUI->setVisible(!ready);
    if (iconAnchor) iconAnchor->gray = ready ? 0 : 0.5f;
    if (!ready || wasReady || !deckSlot || deckSlot->isPlaying() || !cardBody->visible()) return;
    playDeckSlotAnimation(_userSelected ? "selected_ready" : "ready");
    UiEvents::playSound("cardReady");
}

void BattleCardUI::setReactivateCharges(int charges) {
    UIUtil::setUIText(cardBody, "reactivation_count/text", std::to_string(charges));
}

void BattleCardUI::setUserSelected(bool selected) {
    for (const char* part : {"select", "card_name"}) UIUtil::setUIVisible(cardBody, part, selected);
    if (std::exchange(_userSelected, selected) == selected || !deckSlot) return;
    playDeckSlotAnimation(selected ? "selected_in" : "selected_out");
    if (selected && deckSlot->parent()) deckSlot->parent()->addChild(deckSlot); // on top
}

void BattleCardUI::setVisible(bool show) {
    if (!show) setUserSelected(false);
    if (show == cardBody->visible()) return;
    if (show) {
        playDeckSlotAnimation(isReactivateCard ? "ability_in" : "in");
        if (deckSlot) UiEvents::playSound("cardDraw");
    }
    cardBody->setVisible(show);
}

// Not all cards in step.
void BattleCardUI::setShaking(bool shake) {
    if (std::exchange(shaking, shake) == shake) return;
    const int first = cardContainer->frameOf("shake1");
    if (shake && first > 0)
        cardContainer->gotoAndPlay(Chance::shared().integer(first, cardContainer->totalFrames()));
    else
        cardContainer->gotoAndStop("base");
}

// ---- a finger that rests on it

void BattleCardUI::onUpdate(float dt) {
    constexpr float kHoldTime = 0.5f, kLifted = 46; // a chosen card stands higher than its place
    UIUtil::setUIVisible(cardBody, "reactivation_count", isReactivateCard);
    holdTime = holdingCardDown ? holdTime + dt : 0;
    const bool shows = cardTooltip && deckSlot && card && holdTime >= kHoldTime;
    if (std::exchange(showingTooltip, shows) == shows) return;
    if (shows)
        cardTooltip->show(*deckSlot->parent(), *deckSlot, *card, kLifted);
    else
        cardTooltip->hide();
}

} // namespace ZOL
