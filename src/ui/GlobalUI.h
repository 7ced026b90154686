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
enum class Fit { Inside, Cover, Stretch, AsIs };
struct Placing {
    Fit fit = Fit::Inside;
    float offset = 1; // 0: at the slot's origin, 1: in its middle, negative: in the icon's own size
    Point box = {};   // instead of the slot's own size
};
// The icon "file.swf:Symbol", in place of the last one. It takes no presses and is made only once; an empty path
// empties the slot. Gives what is in the slot then: null without an icon.
Clip putIcon(const Clip& slot, std::string_view path, const Placing& placing = {});
// One that was made already joins what is in the slot.
Clip putIcon(const Clip& slot, const Clip& icon, const Placing& placing = {});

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
