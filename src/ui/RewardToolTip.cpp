#include "ui/RewardToolTip.h"

#include "core/Culture.h"
#include "core/Log.h"
#include "core/Strings.h"
#include "defs/CommonDefs.h"
#include "defs/InventoryDefs.h"
#include "defs/StoreDefs.h"
#include "net/ServerClock.h"
#include "platform/movie/Layout.h"
#include "platform/movie/MovieLibrary.h"
#include "platform/movie/Stage.h"
#include "player/Inventory.h"
#include "player/UpgradeNeeds.h"
#include "player/UserManager.h"
#include "shooter/defs/ShooterArmorDefs.h"
#include "shooter/defs/ShooterDefs.h"
#include "ui/CardClipUtil.h"
#include "ui/GlobalUI.h"
#include "ui/IconHelper.h"
#include "ui/LocaleManager.h"
#include "ui/OfferWords.h"
#include "ui/UIUtil.h"
#include "ui/widgets/ScrollArea.h"

namespace ZOL {

using movie::MovieClip;
using Type = RewardSet::RewardType;

namespace {

constexpr float kTimerThreshold = 0.4f; // s that a finger must rest

std::string textOrNothing(const Text& key) { return key.empty() ? "" : LocaleManager::text(key.view()); }

std::int64_t ownedCurrency(CurrencySet::CurrencyType type) {
    return UserManager::user->currency
        .getCurrencySet(CommonDefs::instance()->currencyDef, ServerClock::getOffsetNowSecs())
        .getCurrency(type)
        .val;
}

// What it is good for. The modes' coins are called by their modes.
std::string currencyText(const CurrencySet::Currency& currency) {
    using Kind = CurrencySet::CurrencyType;
    const std::string name(currency.type == Kind::cSoftC    ? "cs_coin"
                           : currency.type == Kind::sSoftC  ? "sh_coin"
                           : currency.type == Kind::caSoftC ? "ca_coin"
                                                            : CurrencySet::getCurrencyTypeName(currency.type));
    return LocaleManager::text("reward_tooltip_" + name + "_desc", {{"val", currency.val}});
}

// Whether the material belongs to a mode: "ca_barrel", "barrel_ca".
bool belongsTo(std::string_view subType, std::string_view mode) {
    const std::string word = Strings::toLower(subType), name(mode);
    return word.starts_with(name + '_') || word.ends_with('_' + name) || word.find('_' + name + '_') != word.npos;
}

std::string materialText(const ItemDef& item) {
    for (const char* mode : {"sh", "ca"})
        if (belongsTo(item.subType.view(), mode))
            return LocaleManager::text(std::string("reward_tooltip_material_desc_") + mode);
    return textOrNothing(item.desc);
}

std::string neededText(const ItemDef& item, const UpgradeNeed& need) {
    const bool isDna = item.type == InventoryDefs::kType_DNA;
    const bool isForWeapon = item.type == "weapon_parts";
    const char* fallback = isDna ? "unit_text" : isForWeapon ? "weapon_text" : "armour_text";
    if (!need.isFound)
        Log::Error(std::string("ToolTipReward >> Can't find associated ") +
                   (isDna         ? "unit from dna: "
                    : isForWeapon ? "weapon from armor part: "
                                  : "armor from armor part: ") +
                   item.itemName.str());
    const std::string name = !need.isFound ? LocaleManager::text(fallback)
                             : isDna       ? LocaleManager::instance()->getUnitName(need.name)
                                           : LocaleManager::text(need.name);
    if (need.isFound && !need.isLocked && need.target == 0)
        return LocaleManager::text("reward_tooltip_done_desc", {{"name", name}});
    return LocaleManager::text(std::string("reward_tooltip_") + (isDna ? "dna_" : "part_") +
                                   (need.isFound && need.isLocked ? "unlock_desc" : "evolve_desc"),
                               {{"name", name}});
}

} // namespace

RewardToolTip::~RewardToolTip() {
    endHold();
    if (!_toolTip) return;
    _stage->remove("mouseDown", movie::Listener(this, &RewardToolTip::onPress));
    _stage->remove("mouseWheel", movie::Listener(this, &RewardToolTip::close), true);
    _stage->remove("resize", movie::Listener(this, &RewardToolTip::close));
    _toolTip->detach();
    movie::MovieLibrary::shared().unload(IconHelper::kKestroComponentsAsset);
}

RewardCard::ToolTip RewardToolTip::onTap() {
    return [this, life = life()](const MovieClipPtr& card, const RewardCard::Item& reward) {
        if (!life.expired() && card) show(card, GetRewardToolTipContent(reward));
    };
}

// ---- what it says

RewardToolTip::RewardToolTipContent RewardToolTip::fillContentOfItemReward(const ItemDef& item) {
    const auto& inventory = UserManager::user->inventory;
    RewardToolTipContent content{.heading = textOrNothing(item.name),
                                 .desc = textOrNothing(item.desc),
                                 .layout = Layout::Item,
                                 .currentCount = inventory ? inventory->getItemCount(item.itemName.view()) : 0};
    const std::string_view type = item.type.view();
    const RewardSet& reward = item.reward;
    const auto upgrades = [&](const char* icon) {
        content.layout = Layout::Upgrade;
        content.icon = std::string(IconHelper::kKestroComponentsAsset) + ':' + icon;
    };
    if (type == InventoryDefs::kType_DNA || type == "weapon_parts" || type == "armor_parts") {
        const UpgradeNeed need = upgradeNeedOf(item);
        upgrades("IconDNA_shared");
        content.desc = neededText(item, need);
        content.targetCount = need.target;
    } else if (type == "part" || type == "piece" || type == "shard" || type == "fragment") {
        upgrades(type == "part"    ? "IconComponents_shared"
                 : type == "piece" ? "IconBlueprintTorn_shared"
                                   : "IconBlueprintFull_shared");
        content.desc = materialText(item);
    } else if (type == "manual") {
        content.desc = LocaleManager::text("reward_tooltip_manual_desc");
    } else if (type == "v_tools") {
        content.desc = LocaleManager::text("reward_tooltip_vtool_desc");
    } else if (type == "card_module") {
        content.desc = LocaleManager::text("reward_tooltip_module_ca_xp", {{"cardXP", reward.cardXP}});
    } else if (reward.weaponXP > 0 || reward.armorXP > 0) {
        content.desc = LocaleManager::text("reward_tooltip_module_sh_xp",
                                           {{"weaponXP", reward.weaponXP}, {"armorXP", reward.armorXP}});
    } else if (type.starts_with("energy_consumable")) {
        const bool isPvp = reward.cur.caPEnergy().val > 0;
        const auto energy = reward.cur.getMainCost(true);
        content.desc =
            LocaleManager::text(isPvp ? "reward_tooltip_energy_consumable_caP" : "reward_tooltip_energy_consumable_caE",
                                {{"val", energy.val}});
    }
    return content;
}

RewardToolTip::RewardToolTipContent RewardToolTip::GetRewardToolTipContent(const RewardCard::Item& reward) {
    const auto missing = [&reward](const char* what) {
        Log::Error(std::string("Failed to get ") + what + " from RewardSet.ContentItem with id " + reward.id.str());
        return RewardToolTipContent();
    };
    const auto contentOfGear = [&missing](const auto& piece, const char* what) {
        return piece ? RewardToolTipContent{textOrNothing(piece->name), textOrNothing(piece->infoLocaleID)}
                     : missing(what);
    };
    switch (reward.type) {
    case Type::ITEM: {
        const auto item = InventoryDefs::instance()->getItemDef(reward.id);
        return item ? fillContentOfItemReward(*item) : missing("item def");
    }
    case Type::CARD: {
        const auto card = CardClipUtil::getBaseCard(reward.id.view());
        return card ? RewardToolTipContent{LocaleManager::instance()->getUnitName(card->id.baseType),
                                           textOrNothing(card->descLocaleId)}
                    : missing("card def");
    }
    case Type::CURRENCY:
        return {LocaleManager::text(CurrencySet::getCurrencyTypeName(reward.currency.type)),
                currencyText(reward.currency), Layout::Item, ownedCurrency(reward.currency.type)};
    case Type::WEAPON: return contentOfGear(ShooterDefs::instance()->getWeaponDef(reward.id.view()), "weapon def");
    case Type::ARMOR: return contentOfGear(ShooterArmorDefs::instance()->getDef(reward.id.view()), "armor def");
    case Type::VILLAGER: {
        const std::string name = IconHelper::lookOfVillager(reward.id.view()).name;
        return name.empty() ? missing("Villager Preset Def")
                            : RewardToolTipContent{LocaleManager::text(name),
                                                   LocaleManager::text("reward_tooltip_villager_desc")};
    }
    default: return {};
    }
}

// The offer's own words if it has some: nobody knows yet what a crate holds. Else the first thing that it gives.
RewardToolTip::RewardToolTipContent RewardToolTip::GetRewardToolTipContent(const StoreItem& item) {
    if (!item.descLocID.empty()) return {textOrNothing(item.locID), offerWords(item)};
    RewardToolTipContent content;
    const auto takeFirst = [&content](const RewardSet::ContentItem& reward) {
        content = GetRewardToolTipContent(reward);
        return false;
    };
    if (const auto sold = StoreDefs::instance()->content[item.content.view()])
        sold->reward.walkContent(CommonDefs::instance()->rewardTables, takeFirst, false);
    return content;
}

void RewardToolTip::setContent(const MovieClipPtr& bubble, const RewardToolTipContent& content) const {
    const auto sub = bubble->child<MovieClip>("subcontent");
    if (!sub) return;
    constexpr const char* kFrames[] = {"item", "full", "upgrade"};
    sub->gotoAndStop(kFrames[int(content.layout)]);
    UIUtil::setUIText(sub, "header", content.heading);
    UIUtil::setUIText(sub, "txt", content.desc);
    if (content.layout == Layout::FullCard) return;
    const std::string owned = Culture::number(content.currentCount);
    UIUtil::setUIText(sub, "count_txt",
                      content.targetCount > 0
                          ? LocaleManager::text("reward_tooltip_upgarde_amount",
                                                {{"current", owned}, {"target", Culture::number(content.targetCount)}})
                          : LocaleManager::text("store_owned_count", {{"val", owned}}));
    if (content.layout == Layout::Upgrade) GlobalUI::putIcon(sub->child<MovieClip>("icn_upgrade"), content.icon);
}

// ---- where it stands

void RewardToolTip::show(const MovieClipPtr& card, const RewardToolTipContent& content) {
    if (content.heading.empty() || !card->stage() || card == _closed) return;
    _explained = card;
    if (!_toolTip) {
        _stage = card->stage()->shared_from_this();
        _stage->add("mouseDown", movie::Listener(this, &RewardToolTip::onPress));
        _stage->add("mouseWheel", movie::Listener(this, &RewardToolTip::close), true); // before the list moves away
        _stage->add("resize", movie::Listener(this, &RewardToolTip::close));
        movie::MovieLibrary::shared().load(IconHelper::kKestroComponentsAsset);
        _toolTip = UIUtil::instantiateSharedSymbol("RewardTooltip_shared");
        _toolTip->mouseEnabled = false;
    }
    const MovieClipPtr& layer = _parent.getMovieClip();
    layer->addChild(_toolTip); // on top
    const movie::Rect place = card->bounds(*layer);
    const float middle = place.x + place.width / 2;
    _toolTip->setPosition(middle, place.y);
    // Its tail stays on the reward when the bubble has to move inwards.
    const auto bubble = _toolTip->child<MovieClip>("content");
    const float width = bubble->width(), tail = 60;
    const bool isLeft = middle < width / 2;
    const bool isRight = middle > movie::Screen::kWidth - width / 2;
    bubble->gotoAndStop(isLeft ? "left" : isRight ? "right" : "mid");
    bubble->setX(isLeft ? -tail : isRight ? tail - width : -width / 2);
    setContent(bubble, content);
    _toolTip->gotoAndPlay("open");
}

void RewardToolTip::close() {
    if (std::exchange(_explained, nullptr)) _toolTip->gotoAndPlay("close");
}

void RewardToolTip::onPress() {
    _closed = _explained;
    close();
}

// ---- offers

void RewardToolTip::hold(const MovieClipPtr& target, const StoreItem& item) {
    endHold();
    if (!target || !target->stage()) return;
    _hold.target = target;
    _hold.content = GetRewardToolTipContent(item);
    _hold.stage = target->stage()->shared_from_this();
    _hold.stage->add("mouseMove", movie::Listener(this, &RewardToolTip::trackMouseMoveForHold));
    _hold.stage->add("mouseUp", movie::Listener(this, &RewardToolTip::endHold));
    _hold.target->add("mouseLeave", movie::Listener(this, &RewardToolTip::endHold));
}

void RewardToolTip::trackMouseMoveForHold(movie::Event& event) {
    const auto* move = dynamic_cast<movie::MouseEvent*>(&event);
    if (!move) return;
    if (!_hold.startY) _hold.startY = move->y;
    if (isScroll({0, move->y - *_hold.startY})) endHold();
}

void RewardToolTip::endHold() {
    if (!_hold.stage) return;
    _hold.stage->remove("mouseMove", movie::Listener(this, &RewardToolTip::trackMouseMoveForHold));
    _hold.stage->remove("mouseUp", movie::Listener(this, &RewardToolTip::endHold));
    _hold.target->remove("mouseLeave", movie::Listener(this, &RewardToolTip::endHold));
    _hold = {};
    close();
}

void RewardToolTip::update(float dt) {
    if (!_hold.target || _lastTarget) return;
    _hold.time += dt;
    if (_hold.time < kTimerThreshold) return;
    _lastTarget = _hold.target;
    show(_hold.target, _hold.content);
}

void RewardToolTip::lateUpdate() {
    if (!_hold.target) _lastTarget = nullptr;
}

} // namespace ZOL
