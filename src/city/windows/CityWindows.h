// What the city's windows share.
#pragma once

#include "city/state/CityContext.h"
#include "ui/BaseScreen.h"

namespace ZOL::CityWindows {

CityContext& city();

// Puts a picture into its slot, in place of the one before. Without a name the slot stays empty.
void showCityIcon(const MovieClipPtr& slot, std::string_view icon);
void showSharedIcon(const MovieClipPtr& slot, std::string_view icon);
// A building's main stat: its sign and its name. Both are hidden for a building without one.
void showMainStat(const MovieClipPtr& icon, const std::shared_ptr<movie::DisplayObject>& name, const CityUnitDef& unit);

inline std::int64_t coins(const CostSet& cost) { return cost.cur.cSoftC().val; }
inline std::int64_t gems(const CostSet& cost) { return cost.cur.hardC().val; }

} // namespace ZOL::CityWindows
