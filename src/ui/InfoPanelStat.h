// The rows "stat0" on in which pages of cards and gear tell what a thing can do: a name, a value and an icon, and what
// the value changes to.
#pragma once

#include "platform/movie/MovieClip.h"

#include <memory>
#include <string>
#include <vector>

namespace ZOL {

struct InfoStatData {
    enum class State { STAT_BASE, STAT_NEW, STAT_DIFF, STATCHANGE_DIFF, STATCHANGE_NEW, HIDDEN };

    State state = State::STAT_BASE;
    std::string iconPath; // with its file
    std::string text, value, valueNew;
};

namespace InfoPanelStat {

void update(const std::shared_ptr<movie::MovieClip>& row, const InfoStatData& stat);
// All rows below `parent`: those without a stat are hidden. Gives the lower edge of the last one that shows.
float updateAll(const std::shared_ptr<movie::MovieClip>& parent, const std::vector<InfoStatData>& stats);
// The same on a full-screen card, whose "ground" ends below the last row.
void fillCard(const std::shared_ptr<movie::MovieClip>& content, const std::vector<InfoStatData>& stats);

} // namespace InfoPanelStat
} // namespace ZOL
