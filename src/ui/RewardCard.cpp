/*
 * Builds the card that shows a reward, out of one movie whose parts are first hidden and then
 * shown as the type of reward needs. The constructor completes the item from the definitions,
 * picks ground, portrait and badge, and sets rarity, stars, amount and glow through static setters
 * that also work on other clips of the same structure. Lists are made by walking a reward set,
 * leaving out excluded types and sorting by a weight. Further helpers put cards into slots and
 * rows and run an experience bar. The movies must be loaded through LoadResources before their
 * pictures are needed.
 */
#include "ui/RewardCard.h"

#include "core/Culture.h"
#include "core/Log.h"
#include "core/Round.h"
#include "defs/CommonDefs.h"
#include "defs/InventoryDefs.h"
#include "platform/movie/MovieLibrary.h"
#include "platform/movie/TextField.h"
#include "ui/CardClipUtil.h"
#include "ui/GlobalUI.h"
#include "ui/IconHelper.h"
#include "ui/LocaleManager.h"
#include "ui/UIUtil.h"

#include <algorithm>
#include <cmath>

namespace ZOL {

using movie::MovieClip;
using Type = RewardSet::RewardType;

namespace {

constexpr const char* kPath_iconResources[] = {"UI/ComponentsCombat_shared.swf", "UI/ComponentsCards_shared.swf",
                                               "UI/ComponentsGlobal.swf", IconHelper::kCardImagesAsset};
constexpr movie::Color kWhite{1, 1, 1, 1};

// Both kinds share the ground, the sort weight and the alignment of the amount, but keep their
// amounts in different fields.
bool isCurrency(const RewardCard::Item& item) { return item.type == Type::CURRENCY || item.type == Type::RESOURCE; }
bool hasStars(Type type) {
    return type == Type::ARMOR || type == Type::WEAPON || type == Type::CARD || type == Type::VILLAGER;
}

// How items of a type are shown.
struct ItemLook {
    // The defaults double as the look of an unknown type: the icon anchor, no badge and a weight
    // of -1, which sorts behind everything else.
    std::string_view type;
    const char* anchor = "icon_anchor";
    const char* badge = nullptr;
    int order = -1; // with the rarity on top if it is above 0
};
// The weights fit between the fixed ones of other rewards, 100 for what has stars and 50 for
// currencies. With rarity 3 a "dna" gets 83 and stays above currencies, while a "material" gets 13
// and stays below.
constexpr ItemLook kItemLooks[] = {
    {"dna", "icon_anchor", "IconDNA_shared", 80},
    {"weapon_parts", "icon_anchor", "IconDNA_shared", 80},
    {"armor_parts", "icon_anchor", "IconDNA_shared", 80},
    {"manual", "item_anchor", "IconDNA_shared", 10},
    {"shard", "icon_anchor", "IconBlueprintFull_shared", 10},
    {"fragment", "icon_anchor", "IconBlueprintHalf_shared", 10},
    {"piece", "icon_anchor", "IconBlueprintTorn_shared", 10},
    {"v_gear", "icon_anchor", nullptr, 10},
    {"v_tools", "icon_anchor", nullptr, 10},
    {"scrap", "icon_anchor", nullptr, 10},
    {"material", "icon_anchor", nullptr, 10},
    {"component", "icon_anchor", nullptr, 10},
    {"part", "icon_anchor", nullptr, 10},
    {"parts", "icon_anchor", nullptr, 10},
    {"module", "item_anchor", nullptr, 10},
    {"gear_module", "item_anchor", nullptr, 10},
    {"card_module", "item_anchor", nullptr, 10},
    {"v_xp", "item_anchor", nullptr, 0},
    {"energy_consumable_sh", "item_anchor", nullptr, 0},
    {"energy_consumable_ca", "item_anchor", nullptr, 0},
    {"cs_resource", "item_anchor"},
};

// Null for anything but items, so callers can ask without checking the type first.
InventoryDefs::ItemRef itemOf(const RewardCard::Item& item) {
    return item.type == Type::ITEM ? InventoryDefs::instance()->getItemDef(item.id) : nullptr;
}

ItemLook lookOf(const ItemDef* item) {
    // Not an item: no error is logged, as currencies and cards come this way too.
    if (!item) return {{}, "item_anchor"};
    const auto* known = std::ranges::find(kItemLooks, item->type.view(), &ItemLook::type);
    if (known != std::end(kItemLooks)) return *known;
    Log::Error("No Item Type icon defined for (" + std::string(item->type.view()) + ")");
    return {};
}

// The card that it is or helps to evolve.
std::string cardOf(const RewardCard::Item& item, const ItemDef* def) {
    // An item of the DNA type names its card in its tags; other rewards give an empty string,
    // which means no card.
    if (item.type == Type::CARD) return std::string(item.id.view());
    return def && def->type == InventoryDefs::kType_DNA ? CardClipUtil::getCardOfTags(item.id) : "";
}

// The movie holds these parts twice, so a name such as "frame" becomes "frame_vantor" or
// "frame_basic".
std::shared_ptr<MovieClip> partOf(const RewardCard::ClipRef& card, const char* name, bool isVantor) {
    return card ? card->child<MovieClip>(std::string(name) + (isVantor ? "_vantor" : "_basic")) : nullptr;
}

void show(const std::shared_ptr<MovieClip>& clip) {
    if (clip) clip->setVisible(true);
}

void showAmount(const RewardCard::ClipRef& card, std::int64_t amount, const movie::Color& color,
                RewardCard::VerticalAlignment prefix) {
    const auto field = card ? card->child<movie::TextField>("txt") : nullptr;
    if (!field) return;
    field->setVisible(true);
    // Two texts take the place of the field: part 0 is the "x", made smaller, and part 1 the
    // number.
    auto row = UIFlexLayout::factoryNTextUnderText(field, UIFlexLayout::Alignment::Right, 2, 0, prefix);
    row.changeSize(0.75f, 0);
    for (const int part : {0, 1}) row.changeColor(color, part);
    row.changeText("x", 0);
    row.changeText(Culture::number(amount), 1);
}

// The card's clips that a reward lies on and in; null: it has none.
struct Places {
    const char *ground = nullptr, *portrait = nullptr;
};
// Currencies are tested first, then items, then what has stars; a type that fits none is logged
// and gets no ground and no portrait. An item that belongs to a card lies on that card's ground
// instead of the one for components.
Places placesOf(const RewardCard::Item& item, const ItemLook& look, bool isForCard, bool isVantor) {
    const char* const plain = isVantor ? "bg_vantor" : "bg_basic";
    if (isCurrency(item)) return {"bg_currency", "item_anchor"};
    if (item.type == Type::ITEM) return {isForCard ? plain : "bg_component", look.anchor};
    if (hasStars(item.type)) return {plain, "icon_anchor"};
    for (const char* part : {"setting background", "Getting portrait image anchor"})
        Log::Warn(std::string(part) + " on reward card has not been defined for this content item (" + item.id.str() +
                  ")");
    return {};
}

// How much of it there is, for what can be counted.
std::int64_t amountOf(const RewardCard::Item& item) {
    if (item.type == Type::CURRENCY) return item.currency.val;
    // Resources are counted in small units: a count of 5000 with a scale of 1000 shows 5, and a
    // remainder is dropped. The lower limit of 1 prevents a division by zero.
    if (item.type == Type::RESOURCE)
        return item.count / std::max<std::int64_t>(1, IconHelper::lookOfResource(item.id).unitScale);
    // Cards, villagers and gear give 0, which SetAmountText takes as nothing to show.
    return item.type == Type::ITEM ? item.count : 0;
}

// Rewards only name villagers and items: how rare they are, their definitions say.
RewardCard::Item knownOf(RewardCard::Item item) {
    // A rarity below 0 means that the reward doesn't tell; one that is given is kept.
    if (const auto def = itemOf(item); def && item.rarity < 0) item.rarity = def->rarity;
    if (item.type != Type::VILLAGER) return item;
    const IconHelper::Look look = IconHelper::lookOfVillager(item.id);
    // No name means that the villager isn't known, and the item stays as the reward had it.
    if (look.name.empty()) return item;
    item.name = Text(LocaleManager::text(look.name));
    item.rarity = look.rarity;
    item.rank = look.rank;
    return item;
}

std::shared_ptr<MovieClip> GetAnchor(const RewardCard::ClipRef& slot) {
    // The first name that exists wins. Without either, the slot itself serves as the anchor.
    for (const char* name : {"card_anchor", "_anchor"})
        if (const auto anchor = slot->child<MovieClip>(name)) return anchor;
    Log::Warn(
        "no _anchor or crad_anchor child in this card slot, haas the correct slot asset been used? or have you used "
        "removeallchildren() on it? if you have then use RewardCard.ClearCardAnchor() instead.");
    return slot;
}

} // namespace

void RewardCard::LoadResources(movie::ResourceLoader& loader) {
    for (const char* movie : kPath_iconResources) loader.load(movie);
}

// Takes the same list as LoadResources, so each load has its matching unload.
void RewardCard::UnloadResources(movie::ResourceLoader& loader) {
    for (const char* movie : kPath_iconResources) loader.unload(movie);
}

// ---- one card

RewardCard RewardCard::factory(const Item& item, const ToolTip& toolTip, bool displayAmount) {
    return {item, toolTip, displayAmount};
}

RewardCard RewardCard::factory(const ZOLCore::CardDef& card, const ToolTip& toolTip) {
    Item item = createRewardContentItem(card.id);
    // A definition stands for the card in general, so it is shown with one star whatever evolution
    // its identifier carries.
    item.evolution = 0;
    return factory(item, toolTip);
}

RewardCard RewardCard::factory(const ItemDef& item, const ToolTip& toolTip) {
    return factory(createRewardContentItem(item), toolTip);
}

RewardCard RewardCard::factory(CurrencyType currency, std::int64_t amount, const ToolTip& toolTip) {
    return factory(createRewardContentItem({amount, currency}), toolTip);
}

RewardCard::Item RewardCard::createRewardContentItem(const ItemDef& item) {
    return {.id = item.itemName, .rarity = item.rarity, .type = Type::ITEM};
}

RewardCard::Item RewardCard::createRewardContentItem(const ZOLCore::UnitClassIdentifier& card) {
    return {.id = card.baseType, .rarity = card.rarity, .evolution = card.evolution, .type = Type::CARD};
}

RewardCard::Item RewardCard::createRewardContentItem(const CurrencySet::Currency& currency) {
    // The id is the currency's name, while the amount stays inside the currency and not in the
    // count.
    return {.id = CurrencySet::getCurrencyTypeName(currency.type), .type = Type::CURRENCY, .currency = currency};
}

RewardCard::RewardCard(const Item& reward, const ToolTip& toolTip, bool displayAmount)
    : _contentItem(knownOf(reward)), _mainClip(std::make_shared<MovieClip>(kAsset)) {
    const Item& item = _contentItem;
    const auto itemDef = itemOf(item);
    const ItemLook look = lookOf(itemDef.get());
    const std::string card = cardOf(item, itemDef.get());
    // Asked of the base card, so DNA takes on the style of the card it belongs to. Without a card
    // the basic style applies.
    _isVantor = !card.empty() && CardClipUtil::getIsVantor(CardClipUtil::getBaseCard(card).get());

    // Starts from nothing: a part that isn't shown below stays hidden, so no type has to hide what
    // belongs to others.
    GlobalUI::setAllChildrenVisible(_mainClip, false);
    const Places places = placesOf(item, look, !card.empty(), _isVantor);
    const auto clipOf = [&](const char* name) { return name ? _mainClip->child<MovieClip>(name) : nullptr; };
    const auto backdrop = clipOf(places.ground), portrait = clipOf(places.portrait);
    const auto mask = partOf(_mainClip, "mask", _isVantor);
    for (const auto& part : {backdrop, partOf(_mainClip, "frame", _isVantor), mask, portrait}) show(part);
    if (_isVantor) UIUtil::setUIVisible(_mainClip, "overlay_vantor", true);
    if (portrait) {
        // The picture covers its whole anchor and the mask cuts off what sticks out.
        portrait->setMask(mask);
        GlobalUI::putIcon(portrait, IconHelper::getRewardPortraitIcon(item),
                          {.fit = GlobalUI::Fit::Cover, .offset = 0});
    }

    if (look.badge) setBadge(std::string(IconHelper::kKestroComponentsAsset) + ':' + look.badge);
    SetRarity(_mainClip, item.rarity, _isVantor);
    if (hasStars(item.type)) SetStars(_mainClip, item.evolution, true);
    SetAmountText(_mainClip, amountOf(item), displayAmount,
                  isCurrency(item) ? VerticalAlignment::Middle : VerticalAlignment::Bottom);
    // Other types skip the call and keep the glow that was hidden at the start.
    if (item.type == Type::CARD || item.type == Type::VILLAGER) SetGlow(_mainClip, true, _isVantor);

    int depth = 0; // the picture lies behind the frame, the glow behind everything
    // A missing part uses up no depth: with all four the portrait is at 3, without a glow at 2.
    for (const auto& part : {partOf(_mainClip, "glow", _isVantor), backdrop, mask, portrait})
        if (part) _mainClip->addChildAt(part, depth++);

    // The clip owns this listener, so a strong pointer to the clip would keep it alive for good.
    // The item is copied, as the card object may move within a list; the copy doesn't get the
    // order that SortList sets later.
    if (toolTip)
        _mainClip->add(
            "click", movie::Listener([toolTip, item, card = std::weak_ptr(_mainClip)] { toolTip(card.lock(), item); }));
}

// Meant to be called after the card is made. Anything but a card is left alone without a message.
void RewardCard::SetCardTypeIcon() {
    if (_contentItem.type != Type::CARD) return;
    const auto card = CardClipUtil::getBaseCard(_contentItem.id);
    if (card)
        setBadge("UI/ComponentsCombat_shared.swf:" + std::string(card->roleIcon.view()));
    else
        Log::Warn("Could not set the card attack type icon for this card!?");
}

void RewardCard::setBadge(const std::string& path) {
    // The holder has the basic name even on vantor cards. The card's role and an item's badge both
    // go here.
    const auto holder = _mainClip->child<MovieClip>("icn_type_basic");
    GlobalUI::putIcon(holder, path, {.offset = 0});
    show(holder);
}

// ---- lists

std::vector<RewardCard> RewardCard::buildRewardCardList(const RewardSet& rewards, const ToolTip& toolTip,
                                                        std::span<const Type> excludeTypes,
                                                        std::span<const CurrencyType> excludeCurrencyTypes) {
    std::vector<RewardCard> cards;
    const auto add = [&](const Item& item) {
        // Single currencies can be left out by their own type. Resources have none and go only
        // with their whole reward type.
        const bool excluded =
            std::ranges::count(excludeTypes, item.type) ||
            (item.type == Type::CURRENCY && std::ranges::count(excludeCurrencyTypes, item.currency.type));
        if (!excluded) cards.push_back(factory(item, toolTip));
        return true;
    };
    const auto defs = CommonDefs::instance();
    // Without definitions the walk gets empty tables.
    rewards.walkContent(defs ? defs->rewardTables : RewardTables(), add, false);
    SortList(cards);
    return cards;
}

const std::vector<RewardCard::CurrencyType>& RewardCard::preCombatCurrencyExcludeList() {
    // Built at the first call and kept, so the reference stays valid. It goes by the order of the
    // enumeration: a currency added after hardC is excluded without a change here.
    static const std::vector<CurrencyType> excluded = [] {
        std::vector<CurrencyType> types;
        for (int type = int(CurrencyType::hardC) + 1; type <= int(CurrencyType::Count); type++)
            types.push_back(CurrencyType(type));
        return types;
    }();
    return excluded;
}

void RewardCard::SortList(std::vector<RewardCard>& cards) {
    // The weights are computed once before sorting, so the comparisons need no look at the
    // definitions.
    for (RewardCard& card : cards) card._contentItem.order = GetContentItemSortOrder(card._contentItem);
    // Highest weight first; equal weights keep the order in which the reward set named them.
    std::ranges::stable_sort(cards, std::greater(), [](const RewardCard& card) { return card._contentItem.order; });
}

int RewardCard::GetContentItemSortOrder(const Item& item) {
    if (hasStars(item.type)) return 100;
    if (isCurrency(item)) return 50;
    const auto itemDef = itemOf(item);
    const int order = lookOf(itemDef.get()).order;
    // An order above 0 comes only from the table, and that needs a definition, so the pointer
    // isn't null here. Types with 0 or -1 ignore the rarity.
    return order > 0 ? order + itemDef->rarity : order;
}

// ---- slots

RewardCard::ClipRef RewardCard::PlaceCardInAnchor(const ClipRef& card, const ClipRef& slot) {
    if (!card || !slot) return card;
    // A card may come from another place, so what was set there is undone before the anchor gives
    // it a new one.
    card->setPosition(0, 0);
    card->setScale(1, 1);
    GetAnchor(slot)->addChild(card);
    return card;
}

void RewardCard::ClearCardAnchor(const ClipRef& slot) {
    // In a slot without an anchor this empties the slot itself.
    if (slot) GetAnchor(slot)->removeAllChildren();
}

void RewardCard::FillCardRows(std::span<const ClipRef> cards, const ClipRef& anchor, std::string_view rowAsset,
                              int slotsPerRow) {
    // A row of no slots would make the division below fail.
    if (!anchor || rowAsset.empty() || slotsPerRow < 1)
        return Log::Warn("given parameters are incorrect, cannot fill cards rows");
    ClipRef row;
    for (std::size_t i = 0; i < cards.size(); i++) {
        // With 5 slots in a row, card 7 goes to place 2 of row 1. Slots are counted from "slot0".
        const auto slots = static_cast<std::size_t>(slotsPerRow), place = i % slots;
        if (place == 0) {
            row = std::make_shared<MovieClip>(rowAsset);
            row->setY(static_cast<float>(i / slots) * row->height()); // before the cards make it higher
            // Rows are added to what the anchor already holds; it isn't emptied first.
            anchor->addChild(row);
        }
        // A missing slot costs just its own card, and the others still find their places.
        if (const auto slot = row->find<MovieClip>("slot" + std::to_string(place)))
            PlaceCardInAnchor(cards[i], slot);
        else
            Log::Warn("This card anchor row either has incorrectly named slots or has not slots");
    }
}

// ---- parts

void RewardCard::SetRarity(const ClipRef& card, int rarity, bool isVantor) {
    // The frame's labels are the names of the rarities, so a stop at the label picks the picture.
    if (const auto frame = partOf(card, "frame", isVantor)) frame->gotoAndStop(GlobalUI::getRarityText(rarity));
}

void RewardCard::SetStars(const ClipRef& card, int evolution, bool visible) {
    const auto stars = UIUtil::findUIElem<MovieClip>(card, "evo_stars");
    const auto ground = UIUtil::findUIElem<MovieClip>(card, "card_star_background");
    if (!stars || !ground)
        return Log::Error("Supplied MovieClip is i=not in the standard reward icon structure, cannot set stars");
    // Evolution counts from 0 and stars from 1: evolution 2 gives 3 stars out of 5.
    GlobalUI::updateStars(stars, evolution + 1, evolution + 1, 5, false);
    stars->setVisible(visible);
    ground->setVisible(visible);
}

void RewardCard::SetGlow(const ClipRef& card, bool visible, bool isVantor) {
    const auto glow = partOf(card, "glow", isVantor);
    if (!glow) return Log::Error("Supplied MovieClip is is not in the standard reward icon structure, cannot set Glow");
    glow->setVisible(visible);
}

void RewardCard::SetAmountText(const ClipRef& card, std::int64_t amount, bool visible, VerticalAlignment prefix) {
    // An amount of 0 or less hides the field, even if the caller wants it visible.
    if (amount > 0 && visible)
        showAmount(card, amount, kWhite, prefix);
    else
        UIUtil::setUIVisible(card, "txt", false);
}

void RewardCard::SetColoredAmountText(const ClipRef& card, std::int64_t amount, const movie::Color& color,
                                      VerticalAlignment prefix) {
    // Unlike SetAmountText this also shows an amount of 0, as for a price or a stock that has run
    // out.
    showAmount(card, amount, color, prefix);
}

// ---- experience

void RewardCard::SetXpBar(const ClipRef& card, std::int64_t totalXP, float fill, bool visible,
                          std::string_view completeString, bool showXPText) {
    const auto bar = UIUtil::findUIElem<MovieClip>(card, "progressbar");
    if (!bar) return Log::Error("Supplied MovieClip is not in the standard reward icon structure, cannot set stars");
    bar->setVisible(visible);
    if (visible) {
        // The fill is held between 0 and 1. One that isn't a number, such as 0 / 0, fails the
        // comparison and counts as 0.
        const float shown = fill > 0 ? std::min(fill, 1.0f) : 0;
        // The number follows from the fill: 0.25 of 1000 gives 250.
        const auto xp = QuenCore::Round::halvesToEven<std::int64_t>(shown * static_cast<float>(totalXP));
        std::string text;
        // The final text waits for the rounded number to reach the total: a fill of 0.999 with a
        // total of 100 rounds to 100 and shows it already. Without such a text the numbers stay,
        // as 100 of 100.
        if (showXPText && (completeString.empty() || xp < totalXP)) {
            text = LocaleManager::text("reward_icon_xp_fill", {{"val", xp}, {"val_total", totalXP}});
        } else if (showXPText) {
            text = completeString;
        }
        // Rounded down, so a bar of 100 frames reaches its last one only when it is full: 0.999
        // stops at 99.
        bar->gotoAndStop(std::floor(shown * static_cast<float>(bar->totalFrames())));
        // Without experience text this writes an empty string and so clears what stood there.
        UIUtil::setUIText(bar, "bar_text/txt", text);
    }
    // Only calls without text raise the mark, as those of SetXpBarSmoothStep do.
    if (fill >= 1 && !showXPText) SetXpBarLevelUp(card, true);
}

void RewardCard::SetXpBarSmoothStep(const ClipRef& card, std::int64_t startXP, std::int64_t endXP, std::int64_t maxXP,
                                    float progress, bool visible) {
    const auto max = static_cast<float>(maxXP);
    // From 200 to 600 of 1000 the ends are 0.2 and 0.6, and a progress of 0.5 fills the bar to
    // 0.4.
    const float start = static_cast<float>(startXP) / max, end = static_cast<float>(endXP) / max;
    SetXpBar(card, maxXP, std::lerp(start, end, progress), visible, {}, false);
}

void RewardCard::SetXpBarLevelUp(const ClipRef& card, bool on) {
    const auto mark = UIUtil::findUIElem<MovieClip>(card, "level_up");
    if (!mark) return;
    // Shown for the closing animation as well, which would otherwise play unseen.
    mark->setVisible(true);
    mark->gotoAndPlay(on ? "levelup_on" : "levelup_out");
}

} // namespace ZOL
