// What the city's windows share.
#pragma once

#include "city/state/CityContext.h"
#include "ui/BaseScreen.h"
#include "ui/Button.h"

namespace ZOL::CityWindows {

CityContext& city();

// Puts a picture into its slot, in place of the one before. Without a name the slot stays empty.
void showPicture(const MovieClipPtr& slot, const std::string& symbol, float offset = 1); // "file.swf:Symbol"
void showCityIcon(const MovieClipPtr& slot, std::string_view icon);
void showSharedIcon(const MovieClipPtr& slot, std::string_view icon);
// A building's main stat: its sign and its name. Both are hidden for a building without one.
void showMainStat(const MovieClipPtr& icon, const std::shared_ptr<movie::DisplayObject>& name, const CityUnitDef& unit);

// Why a building can't be upgraded now. Empty: it can.
std::string upgradeRefusal(const SGuid& building);

// An arrow for which the player has asked. It takes the place of a former one, but never of a lesson. False when it
// doesn't begin.
bool showWay(const std::string& tutorial);
bool isLessonActive();

inline std::int64_t coins(const CostSet& cost) { return cost.cur.cSoftC().val; }
inline std::int64_t gems(const CostSet& cost) { return cost.cur.hardC().val; }
// What the rest of some work costs falls with time, also while the player is asked: he pays the smaller price.
inline CostSet cheaper(const CostSet& told, const CostSet& now) { return gems(now) < gems(told) ? now : told; }
std::string priceText(const CostSet& cost); // in the city's coins
// In the city's coins, red when the player has too few. The button still works: he may buy the rest.
void showPrice(Button& button, const CostSet& cost);
void showGemPrice(Button& button, const CostSet& cost); // the same in gems
std::int64_t whole(std::int64_t resourceAmount);        // as the player reads it

} // namespace ZOL::CityWindows
