#include "ui/GlobalUI.h"

#include "core/Culture.h"
#include "core/Log.h"
#include "core/NumberText.h"
#include "defs/BattleScenario.h"
#include "defs/CardDef.h"
#include "defs/CommonDefs.h"
#include "platform/movie/MovieLibrary.h"
#include "platform/movie/TextField.h"
#include "ui/LocaleManager.h"
#include "ui/UIUtil.h"

namespace ZOL::GlobalUI {

using movie::MovieClip;
using movie::TextField;

// ---- stars and rarities

void updateStars(const Clip& starsParent, int starCountPrevious, int starCountCurrent, int maxStars, bool pending) {
    for (int i = 0; starsParent && i < maxStars; i++) {
        const auto star = starsParent->child<MovieClip>("star_" + std::to_string(i));
        if (!star) continue;
        if (i < starCountPrevious)
            star->gotoAndStop("star_full");
        else if (i >= starCountCurrent)
            star->gotoAndStop("star_empty");
        else if (pending)
            star->gotoAndStop("star_pending");
        else
            star->gotoAndPlay("star_fill");
    }
}

const RarityDef* _getRarityDef(int rarity) {
    const auto defs = CommonDefs::instance();
    if (!defs || rarity < 0 || rarity >= static_cast<int>(defs->rarityDefArray.size())) return nullptr;
    return &defs->rarityDefArray[static_cast<std::size_t>(rarity)];
}

void setRarity(const Clip& movieClip, int rarity) {
    const RarityDef* def = _getRarityDef(rarity);
    if (movieClip && def) movieClip->gotoAndStop(std::string_view(def->name));
}

std::string getRarityText(int rarity) {
    const RarityDef* def = _getRarityDef(rarity);
    return def ? std::string(std::string_view(def->name)) : "disabled";
}

void setRarityText(const Clip& movieClip, int rarity) {
    const RarityDef* def = _getRarityDef(rarity);
    if (!movieClip || !def) return;
    setRarity(movieClip, rarity);
    UIUtil::setUIText(movieClip, "rank_txt", LocaleManager::text(std::string_view(def->name)));
}

void setVillagerRarityText(const Clip& movieClip, int rarity, std::string_view rarityLocale) {
    if (!movieClip) return;
    setRarity(movieClip, rarity);
    UIUtil::setUIText(movieClip, "rank_txt", LocaleManager::text(rarityLocale));
}

// ---- texts and stats

std::vector<std::string> getCombatObjectiveLocales(const ZOLCore::BattleScenario* scenario) {
    using Type = ZOLCore::BattleScenario::MissionType;
    if (!scenario) return {};
    const Type type = scenario->missionType;
    const char* kind = type == Type::Destroy  ? "destroy"
                       : type == Type::Waves  ? "waves"
                       : type == Type::PVP    ? "pvp"
                       : type == Type::Escort ? "escort"
                                              : nullptr;
    if (!kind) return {};
    ObjectRef context;
    if (type == Type::Escort)
        context = ASObject::make({{"value_percent", "70%"}, {"value_min", scenario->escortAliveEnd}});
    std::vector<std::string> texts;
    for (const char* stars : {"1", "2", "3"})
        texts.push_back(LocaleManager::text(std::string(kind) + "_objective_" + stars + "star", context.get()));
    return texts;
}

std::string statFloatToString(float value, std::string_view format) {
    return Culture::localized(NumberText::format(value, format));
}

std::string statFloatToStringPercentage(float value) {
    return std::to_string(static_cast<std::int64_t>(std::nearbyint(value * 100))) + '%';
}

bool setStatClip(const Clip& statClip, std::string_view statName, const std::string& prev, const std::string& curr,
                 std::string_view statIcon, bool showChangedOnly) {
    const bool changed = prev != curr;
    if (!statClip || (!changed && showChangedOnly)) return false;
    statClip->gotoAndStop(changed ? "statchange_diff" : "stat_base");
    UIUtil::setUIText(statClip, "stat_text/txt", statName);
    UIUtil::setUITextAlign(statClip, "statnum_text/txt", movie::Align::RIGHT, movie::VerticalAlign::TOP);
    UIUtil::setUIText(statClip, "statnum_text/txt", prev);
    if (changed) {
        UIUtil::setUIText(statClip, "statnum_new_text/txt", curr);
        statClip->gotoAndPlay("statchange_diff");
    }
    putIcon(statClip->child<MovieClip>("icn_stat"), statIcon);
    return true;
}

bool setStatClip(const Clip& statClip, std::string_view statName, float prev, float curr, std::string_view format,
                 std::string_view statIcon, bool showChangedOnly) {
    return setStatClip(statClip, statName, statFloatToString(prev, format), statFloatToString(curr, format), statIcon,
                       showChangedOnly);
}

bool setStatClip(const Clip& statClip, std::string_view statName, const std::string& prev, const std::string& curr,
                 const Clip& statIcon, bool showChangedOnly) {
    const std::string icon = statIcon ? statIcon->fileName() + ':' + statIcon->symbolName() : "";
    return setStatClip(statClip, statName, prev, curr, icon, showChangedOnly);
}

Clip setGearSlotState(const Clip& movie, const Clip& oldIconClip, GearSlotState state, std::string_view iconPath,
                      int rarity) {
    if (!movie) return nullptr;
    movie->gotoAndStop(state == GearSlotState::READY      ? "ready"
                       : state == GearSlotState::LOCKED   ? "locked"
                       : state == GearSlotState::GET      ? "get"
                       : state == GearSlotState::EQUIPPED ? "equipped"
                                                          : "empty");
    const auto anchor = movie->child<MovieClip>("icon_anchor");
    const Clip icon = putIcon(anchor, iconPath, {.offset = 0});
    if (anchor && oldIconClip && oldIconClip != icon && oldIconClip->parent() == anchor.get())
        anchor->removeChild(oldIconClip);
    setRarity(movie->child<MovieClip>("frame"), rarity);
    if (state == GearSlotState::GET)
        UIUtil::setUIText(movie, "gear_slot_get/txt", LocaleManager::text("gear_slot_get"));
    return icon;
}

namespace {

// `prefix`: of the picture's symbol.
void setGearIcon(const Clip& root, const GearIcon& gear, const char* picture, int stars, const std::string& prefix) {
    const bool owned = gear.state == GearIcon::State::Owned || gear.state == GearIcon::State::Equipped;
    const bool locked = gear.state == GearIcon::State::Locked;
    const int evolution = owned ? gear.evolution : 0, rarity = owned ? gear.rarity : 0;
    for (const char* part : {picture, "bg"})
        if (const auto clip = root->child(part)) clip->gray = locked ? 0.5f : 0;
    UIUtil::setUIText(root, "rankname/rank_txt", LocaleManager::text("s_rank", {{"rank", "1"}}));
    updateStars(root->child<MovieClip>("stars"), evolution + 1, evolution + 1, stars, false);
    for (const char* frame : {"frame", "card_rank"}) setRarity(root->child<MovieClip>(frame), rarity);
    using Dot = CallToActionDotUtil::State;
    CallToActionDotUtil::GetRedDotAndSetState(root, gear.showCta ? Dot::ON : Dot::OFF, picture + gear.id, "cta");
    const std::string path = gear.icon.empty() ? "" : "UI/ComponentsShooter_shared.swf:" + prefix + gear.icon;
    putIcon(root->child<MovieClip>(picture), path);
}

void setGearLevel(const Clip& root, int level) {
    UIUtil::setUIText(root, "card_level/lvl_text", LocaleManager::text("s_manageicon_lvl"));
    UIUtil::setUIText(root, "card_level/num_text", std::to_string(level + 1));
}

} // namespace

void setWeaponIconMed(const Clip& root, const GearIcon& weapon) {
    if (!root) return;
    setGearIcon(root, weapon, "icn_weapon", 5, "large_");
    const bool empty = weapon.state == GearIcon::State::Empty, locked = weapon.state == GearIcon::State::Locked;
    UIUtil::setUIText(root, "weapon_name/weaponname_txt", empty || weapon.name.empty() ? "N/A" : weapon.name);
    if (empty || (locked && !weapon.isSelected)) return;
    const int level = locked ? 0 : weapon.level;
    setGearLevel(root, level);
    if (locked) return;
    UIUtil::setUIText(root, "power_text",
                      LocaleManager::text("s_manageicon_power", {{"lvl", level + 1}, {"power", weapon.power}}));
}

void setArmourIconMed(const Clip& root, const GearIcon& armour) {
    if (!root) return;
    setGearIcon(root, armour, "icn_armour", 6, "");
    if (armour.state != GearIcon::State::Owned && armour.state != GearIcon::State::Equipped) return;
    setGearLevel(root, armour.level);
    UIUtil::setUIText(root, "power_text", std::to_string(armour.power));
}

// ---- bars with marks

namespace {

constexpr int kMostMarks = 9;

std::shared_ptr<MovieClip> markOf(const Clip& marks, int index) {
    return marks ? marks->child<MovieClip>("vipnubbin_" + std::to_string(index)) : nullptr;
}

void setAmount(const Clip& mark, std::int64_t amount) { UIUtil::setUIText(mark, "txt", Culture::number(amount)); }

float share(std::int64_t part, std::int64_t whole) {
    return whole > 0 ? std::clamp(static_cast<float>(part) / static_cast<float>(whole), 0.0f, 1.0f) : 1;
}

// The layout with that many marks besides the first, all in their own places again.
Clip showMarks(const Clip& bar, int count) {
    const Clip marks = bar->child<MovieClip>("vp_nubbins");
    if (!marks) return nullptr;
    marks->gotoAndStop(1);
    marks->gotoAndStop(count + kMostMarks);
    return marks;
}

} // namespace

void SetNubbinsBarAsSingleTier(const Clip& nubbinsClip, std::span<const std::int64_t> tiers, std::int64_t progress) {
    if (!nubbinsClip || tiers.empty()) return;
    if (!markOf(nubbinsClip, 0)) {
        Log::Warn("The given clip is not a nubbins container, canot set nubbins");
        return;
    }
    std::size_t upper = 0;
    while (upper + 1 < tiers.size() && tiers[upper] <= progress) upper++;
    nubbinsClip->gotoAndStop(1 + kMostMarks);
    setAmount(markOf(nubbinsClip, 0), upper > 0 ? tiers[upper - 1] : 0);
    setAmount(markOf(nubbinsClip, 1), tiers[upper]);
}

void setFillBarUI(const Clip& barClip, std::int64_t currentFillAmount, std::int64_t maxFillAmount,
                  std::span<const std::int64_t> values) {
    constexpr float kClosest = 64; // what a mark's text needs
    const Clip bar = barClip ? barClip->child<MovieClip>("bar") : nullptr;
    if (!bar) return;
    UIUtil::setProgressBar(bar, share(currentFillAmount, maxFillAmount));
    const int count = std::min(static_cast<int>(values.size()), kMostMarks);
    const Clip marks = showMarks(bar, count), first = markOf(marks, 0), last = markOf(marks, count);
    if (count == 0 || !first || !last) return;

    const float start = count > 1 ? first->x() : 0, span = count > 1 ? last->x() - start : 0;
    float before = start - kClosest - 1;
    for (int i = 0; i <= count; i++) {
        const Clip mark = markOf(marks, i);
        if (!mark) continue;
        const std::int64_t value = i > 0 ? values[static_cast<std::size_t>(i - 1)] : 0;
        mark->gotoAndStop(i < count && value <= currentFillAmount ? "complete" : "default");
        const float x = start + (value > 0 ? span * share(value, maxFillAmount) : 0);
        const bool fits = x >= before + kClosest;
        mark->setVisible(fits && i > 0);
        if (!fits) continue;
        if (i > 0) before = x; // the start has no text that needs room
        mark->setX(i == count ? start + span - 10 : x);
        setAmount(mark, i == count ? values.back() : value);
    }
}

void setFillBarUIMonospaced(const Clip& barClip, std::int64_t currentFillAmount, std::int64_t maxFillAmount,
                            std::span<const std::int64_t> values) {
    const Clip bar = barClip ? barClip->child<MovieClip>("bar") : nullptr;
    const auto fill = bar ? bar->child<MovieClip>("fill") : nullptr;
    const auto bounds = bar ? bar->child("_bounds") : nullptr;
    if (!fill || !bounds || maxFillAmount <= 0 || currentFillAmount < 0) return;
    bar->gotoAndStop(1);
    fill->gotoAndStop(1);

    const int count = std::clamp(static_cast<int>(values.size()) - 1, 0, kMostMarks);
    const Clip marks = showMarks(bar, count);
    for (int i = 0; count > 1 && i <= count; i++) {
        const Clip mark = markOf(marks, i);
        if (!mark) continue;
        mark->setVisible(i > 0);
        if (i > 0) setAmount(mark, values[static_cast<std::size_t>(i - 1)]);
        if (i == count) mark->setX(mark->x() - 10);
    }

    const float width = bounds->width();
    const auto tiers = values.first(static_cast<std::size_t>(count));
    const auto next = std::ranges::find_if(tiers, [&](std::int64_t tier) { return tier > currentFillAmount; });
    float filled = width;
    if (currentFillAmount < maxFillAmount && count < 1) {
        filled = width * share(currentFillAmount, maxFillAmount);
    } else if (currentFillAmount < maxFillAmount && next != tiers.end()) {
        const float segment = width / static_cast<float>(count);
        const std::int64_t before = next == tiers.begin() ? 0 : *(next - 1);
        filled = segment * static_cast<float>(next - tiers.begin()) +
                 std::trunc(segment * share(currentFillAmount - before, *next - before));
    }
    fill->setWidth(filled);
}

// ---- panels

void setCrest(const Clip& slotClip, std::string_view crest) {
    constexpr std::string_view kCrests = "UI/ComponentsGlobal.swf:";
    if (!slotClip) {
        Log::Error("Null on setCrest: slotClip is NULL");
        return;
    }
    Clip anchor = slotClip->child<MovieClip>("card_anchor");
    if (!anchor) anchor = slotClip->child<MovieClip>("_anchor");
    if (!anchor) anchor = slotClip;
    if (const auto old = anchor->child("activeCrest")) anchor->removeChild(old);

    if (!crest.starts_with(kCrests)) return;
    const std::string_view symbol = crest.substr(kCrests.size());
    const auto isPlain = [](char c) { return std::isalnum(static_cast<unsigned char>(c)) || c == '_'; };
    if (symbol.empty() || !std::ranges::all_of(symbol, isPlain)) return;
    const Clip icon = movie::ResourceLoader().create(crest);
    if (!icon) return;
    icon->name = "activeCrest";
    anchor->addChild(icon);
}

void populateGuildHeader(const Clip& contentClip, const GuildHeader* guild) {
    setCrest(UIUtil::findUIElem<MovieClip>(contentClip, "guildicon_slot"), guild ? guild->crest : "");
    if (!guild) return;
    UIUtil::setUIText(contentClip, "guild_name_text", guild->name);
    UIUtil::setUIText(contentClip, "guild_tag_text", guild->id);
    UIUtil::setUIText(contentClip, "guild_members_text",
                      LocaleManager::text("clan_stats", {{"val", std::to_string(guild->teamLevels)}}));
}

void populateVantorSpecial(const Clip& specialClip, const ZOLCore::CardDef* cardDef) {
    if (!specialClip || !cardDef) return;
    UIUtil::setUIText(specialClip, "special_txt", LocaleManager::text(std::string_view(cardDef->evoStatName)));
    UIUtil::setUITextMultiline(specialClip, "specialdescrip_txt", true);
    UIUtil::setUIText(specialClip, "specialdescrip_txt", LocaleManager::text(std::string_view(cardDef->evoStatDesc)));
    const std::string icon =
        "UI/Components_CA_CardImages_shared.swf:" + std::string(std::string_view(cardDef->evoStatIcon));
    putIcon(specialClip->child<MovieClip>("card_anchor"), std::make_shared<MovieClip>(icon),
            {.fit = Fit::Cover, .offset = 0});
}

} // namespace ZOL::GlobalUI
