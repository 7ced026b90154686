/*
 * Turns the numbers of a card, a weapon or a piece of armor into rows of text and shows them in a
 * window that grows with its content. Each factory gathers a description and its rows into Params,
 * and create picks the symbol and opens the screen. onMovieLoaded then lays the rows out and fits
 * the background to them. GetInfoStateList also serves BaseCardFullScreen, so a change to its rows
 * shows in both places.
 */
#include "cards/screens/CardStatScreen.h"

#include "core/Culture.h"
#include "core/NumberText.h"
#include "ui/CardClipUtil.h"
#include "ui/CardStatRows.h"
#include "ui/GlobalUI.h"
#include "ui/LocaleManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

namespace ZOL {

SCREEN_TYPE(CardStatScreen);

using movie::MovieClip;

namespace {

constexpr const char* kPowerIcon = "UI/KestroComponents_shared.swf:IconPower_shared";

InfoStatData row(const char* name, std::string value, const std::string& icon) {
    return {.iconPath = icon, .text = LocaleManager::text(name), .value = std::move(value)};
}
// The pattern asks for two decimals at most. Localizing comes last, on the finished text, so the
// pattern itself is the same for every language.
std::string decimals(float value) { return Culture::localized(NumberText::format(value, "0.##")); }
std::string percent(float value) { return Culture::localized(NumberText::format(value, "0.#%")); }

} // namespace

CardStatScreen::ScreenRef CardStatScreen::create(Params params) {
    // Heroes need the symbol with the "special" clip, which onMovieLoaded looks up under the same
    // condition: change both together. For gear the card is null here.
    const char* symbol = CardClipUtil::getIsVantor(params.caCardDef.get())
                             ? "UI/Global_CardModal_Stats.swf:Global_CardModal_VantorStats"
                             : "UI/Global_CardModal_Stats.swf:Global_CardModal_Stats";
    return UIUtil::createScreen<CardStatScreen>(symbol, false, std::move(params));
}

CardStatScreen::ScreenRef CardStatScreen::factoryCombat(const ZOLCore::CardDefRef& card) {
    if (!card) return nullptr;
    Params params{.infoString = LocaleManager::text(card->descLocaleId.str()), .caCardDef = card};
    for (const auto& stat : CardStatManager::getStats(card->id))
        params.statData.push_back(
            {.iconPath = "UI/ComponentsCombat_shared.swf:" + stat.icon, .text = stat.name, .value = stat.value});
    return create(std::move(params));
}

// Gives null unless both the definition and its numbers are there. They are turned into text at
// once, so the screen keeps neither pointer.
CardStatScreen::ScreenRef CardStatScreen::factoryWeapon(const ShooterWeaponsDef* def,
                                                        const ShooterWeaponsStatsDef* stats) {
    if (!def || !stats) return nullptr;
    return create({.infoString = LocaleManager::text(def->infoLocaleID.str()), .statData = GetInfoStateList(*stats)});
}

CardStatScreen::ScreenRef CardStatScreen::factoryArmor(const ShooterArmorDef* def, const ShooterArmorStatsDef* stats) {
    if (!def || !stats) return nullptr;
    return create({.infoString = LocaleManager::text(def->infoLocaleID.str()), .statData = GetInfoStateList(*stats)});
}

std::vector<InfoStatData> CardStatScreen::GetInfoStateList(const ShooterWeaponsStatsDef& stats) {
    const std::string icons = "UI/ComponentsShooter_shared.swf:Icon_SH_Stat_";
    // The order here is the order of the list. Power and ammo are printed as they are, while the
    // other values go through decimals or percent.
    return {row("sh_stat_power", std::to_string(stats.power.atk), kPowerIcon),
            row("sh_stat_ammo", std::to_string(stats.ammo), icons + "Ammo"),
            row("sh_stat_damage", decimals(float(stats.damage)), icons + "Damage"),
            row("sh_stat_crit_bonus", percent(float(stats.critDamage)), icons + "CritDamage"),
            row("sh_stat_crit_chance", percent(stats.critRate), icons + "CritChance"),
            row("sh_stat_accuracy", decimals(stats.hipInaccuracy), icons + "Accuracy"),
            row("sh_stat_recoil", decimals(stats.recoil), icons + "Recoil"),
            row("sh_stat_sway", decimals(stats.swaySize), icons + "Sway"),
            row("sh_stat_focus_skill_cooldown", decimals(float(stats.abilityCooldown)), icons + "FocusSkillCooldown"),
            row("sh_stat_focus_skill_duration", decimals(float(stats.abilityTime)), icons + "FocusSkillDuration")};
}

std::vector<InfoStatData> CardStatScreen::GetInfoStateList(const ShooterArmorStatsDef& stats) {
    return {
        row("sh_stat_power", std::to_string(stats.power.atk), kPowerIcon),
        row("sh_stat_hp", std::to_string(std::int32_t(stats.hp)), "UI/ComponentsShooter_shared.swf:Icon_SH_Stat_HP")};
}

void CardStatScreen::onMovieLoaded() {
    constexpr const char* kMovies[] = {"UI/Components_CA_CardImages_shared.swf", "UI/ComponentsCombat_shared.swf",
                                       "UI/ComponentsShooter_shared.swf"};
    keepMovies(kMovies);
    const Params& own = params<Params>();
    UIUtil::setUIText(_movie, "info_txt", own.infoString);
    constexpr float kBottomPadding = 50, kSpecialGap = 26;
    const MovieClipPtr stats = find("stats"), bounds = find("bounds");
    // updateAll answers in the coordinates of the stats clip; adding its y makes the value
    // comparable with special and bounds, its neighbours. An end at 300 in a clip at y 100 gives
    // 400.
    float lowest = InfoPanelStat::updateAll(stats, own.statData) + stats->y();
    if (CardClipUtil::getIsVantor(own.caCardDef.get())) {
        const MovieClipPtr special = find("special");
        // Filled before it is placed and measured, since its text can change where it ends.
        GlobalUI::populateVantorSpecial(special, own.caCardDef.get());
        special->setY(lowest + kSpecialGap);
        lowest = special->bottom();
    }
    // Measured from the top of the background: with lowest at 400 and bounds at y 20 the height is
    // 430. For a hero, special would start at 426, and if it ended at 506 the height would be 536.
    bounds->setHeight(lowest + kBottomPadding - bounds->y());
    // Opened last, when the background has its final height.
    openWindow(LocaleManager::text("card_stats_title"));
}

} // namespace ZOL
