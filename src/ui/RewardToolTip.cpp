#include "ui/RewardToolTip.h"

#include "cards/model/Inventory.h"
#include "core/Culture.h"
#include "defs/CommonDefs.h"
#include "defs/InventoryDefs.h"
#include "net/UserManager.h"
#include "platform/movie/Layout.h"
#include "platform/movie/MovieLibrary.h"
#include "platform/movie/Stage.h"
#include "ui/CardClipUtil.h"
#include "ui/IconHelper.h"
#include "ui/LocaleManager.h"
#include "ui/UIUtil.h"

namespace ZOL {

using movie::MovieClip;
using Type = RewardSet::RewardType;

RewardToolTip::~RewardToolTip() {
    close();
    if (!_clip) return;
    _clip->detach();
    movie::MovieLibrary::shared().unload(IconHelper::kKestroComponentsAsset);
}

RewardCard::ToolTip RewardToolTip::onTap() {
    return [this, life = life()](const MovieClipPtr& card, const RewardCard::Item& reward) {
        if (!life.expired() && card) show(card, reward);
    };
}

RewardToolTip::Content RewardToolTip::contentOf(const RewardCard::Item& reward) {
    const auto text = [](const Text& key) { return key.empty() ? "" : LocaleManager::text(key.view()); };
    User& user = *UserManager::user;
    switch (reward.type) {
    case Type::ITEM: {
        const auto item = InventoryDefs::instance()->getItemDef(reward.id);
        if (!item) return {};
        const std::string card = CardClipUtil::getCardOfTags(reward.id.view()); // that they help to evolve
        const auto name = ASObject::make({{"name", LocaleManager::instance()->getUnitName(card)}});
        return {text(item->name),
                card.empty() ? text(item->desc) : LocaleManager::text("reward_tooltip_dna_evolve_desc", name.get()),
                user.inventory ? user.inventory->getItemCount(item) : -1};
    }
    case Type::CARD: {
        const auto card = CardClipUtil::getBaseCard(reward.id.view());
        return card ? Content{LocaleManager::instance()->getUnitName(card->id.baseType), text(card->descLocaleId)}
                    : Content();
    }
    case Type::CURRENCY: {
        const std::string name(CurrencySet::getCurrencyTypeName(reward.currency.type));
        const auto owned =
            user.currency.getCurrencySet(CommonDefs::instance()->currencyDef, Gateway::getOffsetNowSecs());
        return {LocaleManager::text(name), LocaleManager::text("reward_tooltip_" + name + "_desc"),
                owned.getCurrency(reward.currency.type).val};
    }
    case Type::WEAPON: return {LocaleManager::text(IconHelper::lookOfWeapon(reward.id.view()).name), ""};
    case Type::ARMOR: return {LocaleManager::text(IconHelper::lookOfArmor(reward.id.view()).name), ""};
    default: return {};
    }
}

void RewardToolTip::show(const MovieClipPtr& card, const RewardCard::Item& reward) {
    const Content content = contentOf(reward);
    if (content.heading.empty() || !card->stage()) return;
    if (!_clip) {
        movie::MovieLibrary::shared().load(IconHelper::kKestroComponentsAsset);
        _clip = UIUtil::instantiateSharedSymbol("RewardTooltip_shared");
        _clip->mouseEnabled = false;
    }
    const MovieClipPtr& layer = _parent.getMovieClip();
    layer->addChild(_clip); // on top
    const movie::Rect place = card->bounds(*layer);
    const float middle = place.x + place.width / 2;
    _clip->setPosition(middle, place.y);
    // Its tail stays on the reward when the bubble has to move inwards.
    const auto bubble = _clip->child<MovieClip>("content");
    const float width = bubble->width(), tail = 60;
    const bool isLeft = middle < width / 2;
    const bool isRight = middle > movie::Screen::kWidth - width / 2;
    bubble->gotoAndStop(isLeft ? "left" : isRight ? "right" : "mid");
    bubble->setX(isLeft ? -tail : isRight ? tail - width : -width / 2);
    const bool isCounted = content.currentCount >= 0;
    if (const auto sub = bubble->child<MovieClip>("subcontent")) sub->gotoAndStop(isCounted ? "item" : "full");
    UIUtil::setUIText(bubble, "subcontent/header", content.heading);
    UIUtil::setUIText(bubble, "subcontent/txt", content.desc);
    if (isCounted)
        UIUtil::setUIText(
            bubble, "subcontent/count_txt",
            LocaleManager::text("reward_tooltip_owned", {{"val", Culture::number(content.currentCount)}}));
    _clip->gotoAndPlay("open");
    if (_stage) return;
    _stage = card->stage()->shared_from_this();
    _stage->add("mouseDown", movie::Listener(this, &RewardToolTip::close));
}

void RewardToolTip::close() {
    if (!_stage) return;
    std::exchange(_stage, nullptr)->remove("mouseDown", movie::Listener(this, &RewardToolTip::close));
    _clip->gotoAndPlay("close");
}

} // namespace ZOL
