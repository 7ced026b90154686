// What many screens fill in the same way: icons in their slots, rows and grids, stars, rarities, stats, bars with
// marks. Parts that a movie lacks are passed over.
#pragma once

#include "platform/movie/MovieClip.h"

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace ZOLCore {
class BattleScenario;
class CardDef;
} // namespace ZOLCore

namespace ZOL {

class RarityDef;

namespace GlobalUI {

using Clip = std::shared_ptr<movie::MovieClip>;
using movie::Point;

inline constexpr float kIconToTextPadding = 10, kTextToTextPadding = 5;

// ---- icons in slots (GlobalUIIcons.cpp)
// They take a clip, or "file.swf:Symbol" to make one of, and give the icon that is in the slot then: null without one.
// What is made of a path keeps it as its name, takes no presses, and is made only once; an empty path empties the slot.
// `offset` 0 puts the icon at the slot's origin, 1 into its middle.

Clip setIconHelper(const Clip& parent, std::string_view iconPath);                // as it is, in place of all others
Clip setIconHelperClearIcon(const Clip& parent, std::string_view iconPath);       // in place of the last one set so
Clip setIconHelperScaleHalfOffset(const Clip& parent, std::string_view iconPath); // 0.8 of the slot, all else hidden

// Fits it into the slot or into a box of that size, in place of the last one. A negative offset counts in the icon's
// own size.
Clip setIconHelperClearIconScale(const Clip& parent, std::string_view iconPath, float offset);
Clip setIconHelperClearIconScale(const Clip& parent, std::string_view iconPath, float iconWidth, float iconHeight,
                                 float offset);
// Fits it in, or lets it cover the slot.
Clip setIconHelperIconScale(const Clip& parent, const Clip& icon, bool fillWholeParent, float offset);
Clip setIconHelperIconScale(const Clip& parent, std::string_view iconPath, bool fillWholeParent, float offset);
// Stretches it to the slot's size.
Clip setIconHelperIconScaleExactFit(const Clip& parent, const Clip& icon, float offset);
Clip setIconScaleNoAspect(const Clip& parent, const Clip& icon, float offset); // which then takes no presses
Clip setIconScaleNoAspect(const Clip& parent, std::string_view iconPath, float offset);
// Lays it over the slot, to which it is not added.
Clip setAnchoredDontChild(const Clip& anchor, const Clip& icon);

// ---- sizes: those of the part "bounds" or "_bounds" where there is one
Point getClipSize(const movie::MovieClip& container, bool global = false);
Point getClipSize(const movie::MovieClip& container, std::string_view childRef, bool global);
Point getActualSize(const movie::MovieClip& container, bool global = false); // without the scale of that part
// Makes it fit in (`useSmaller`) or cover that size.
Clip scaleToFit(const Clip& icon, float desiredWidth, float desiredHeight, bool useSmaller, bool global = false);

// ---- rows and grids
// Spreads each row, which is a run of clips with the same y, over the width.
void setHorizonalCenterAlign(float rootWidth, const std::vector<Clip>& movieclips, float offsetX);
struct CenteredRows {
    float rootWidth = 0;
    Point offset = {};             // of the top of the first row, in the middle
    bool usePaddingBounds = false; // takes the size of "_padding" or "bounds"
    int maxToDraw = -1;            // negative: all
    float scaleFactor = 1;
};
// Adds the clips to "anchor" in the root, or to the root itself, in centred rows.
void autoCenterContainerItems(const Clip& root, const std::vector<Clip>& icons, const CenteredRows& rows);
// Lays out what is in the container; without an item size all are as large as the first.
void autoCenterContainerItems(const Clip& container, float containerWidth, Point offset, Point itemSize = {});
void setAllChildrenVisible(const Clip& clip, bool visible);

// Moves a value towards its target by at most that much a second.
float frameRateIndependentSimpleInterpolate(float dt, float value, float target, float maxRateOfChange);

// ---- stars and rarities
// Clips "star_0" on: those of before are full, the new ones fill up or, if `pending`, wait.
void updateStars(const Clip& starsParent, int starCountPrevious, int starCountCurrent, int maxStars, bool pending);
const RarityDef* _getRarityDef(int rarity); // null for none
void setRarity(const Clip& movieClip, int rarity);
std::string getRarityText(int rarity); // the frame's label; "disabled" for none
void setRarityText(const Clip& movieClip, int rarity);
void setVillagerRarityText(const Clip& movieClip, int rarity, std::string_view rarityLocale); // the name's key

// ---- texts and stats
std::vector<std::string> getCombatObjectiveLocales(const ZOLCore::BattleScenario* scenario); // for 1, 2 and 3 stars
std::string statFloatToString(float value, std::string_view format);                         // "0", "0.00"
std::string statFloatToStringPercentage(float value);
// A row with a stat before and after. False when there is nothing to show.
bool setStatClip(const Clip& statClip, std::string_view statName, const std::string& prev, const std::string& curr,
                 std::string_view statIcon, bool showChangedOnly);
bool setStatClip(const Clip& statClip, std::string_view statName, float prev, float curr, std::string_view format,
                 std::string_view statIcon, bool showChangedOnly);

// With an icon like that one.
bool setStatClip(const Clip& statClip, std::string_view statName, const std::string& prev, const std::string& curr,
                 const Clip& statIcon, bool showChangedOnly);

enum class GearSlotState { READY = 0, LOCKED = 1, GET = 2, EMPTY = 3, EQUIPPED = 4, COUNT = 5 };
Clip setGearSlotState(const Clip& movie, const Clip& oldIconClip, GearSlotState state, std::string_view iconPath,
                      int rarity);

// A weapon or a piece of armour on its card in the shooter's lists.
struct GearIcon {
    enum class State { Empty = 0, Equipped = 1, Owned = 2, Locked = 3 };

    State state = State::Empty;
    std::string id, name, icon; // of its definition; the icon is in "UI/ComponentsShooter_shared.swf"
    int level = 0, evolution = 0, rarity = 0;
    std::int64_t power = 0;
    bool isSelected = false, showCta = false;
};
void setWeaponIconMed(const Clip& root, const GearIcon& weapon);
void setArmourIconMed(const Clip& root, const GearIcon& armour);

// ---- bars with marks "vipnubbin_0" on; values in ascending order
void SetNubbinsBarAsSingleTier(const Clip& nubbinsClip, std::span<const std::int64_t> tiers, std::int64_t progress);
void setFillBarUI(const Clip& barClip, std::int64_t currentFillAmount, std::int64_t maxFillAmount,
                  std::span<const std::int64_t> values);
// All tiers are equally wide.
void setFillBarUIMonospaced(const Clip& barClip, std::int64_t currentFillAmount, std::int64_t maxFillAmount,
                            std::span<const std::int64_t> values);

// ---- panels
// Another player has chosen the crest: only symbols of the movie with the crests are shown, nothing for other texts.
void setCrest(const Clip& slotClip, std::string_view crest);
struct GuildHeader {
    std::string crest, name, id;
    std::int64_t teamLevels = 0; // of all members
};
void populateGuildHeader(const Clip& contentClip, const GuildHeader* guild); // null: he is in none
void populateVantorSpecial(const Clip& specialClip, const ZOLCore::CardDef* cardDef);

} // namespace GlobalUI
} // namespace ZOL
