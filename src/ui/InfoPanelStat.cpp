/*
 * Fills rows of stats from plain data: fillCard calls updateAll, which calls update for each row
 * and passes back how far down they reach. That edge then sets the height of the card's
 * background.
 */
#include "ui/InfoPanelStat.h"

#include "ui/GlobalUI.h"
#include "ui/UIUtil.h"

#include <algorithm>

namespace ZOL::InfoPanelStat {

using movie::MovieClip;
using State = InfoStatData::State;

// The state picks the frame, and icon and texts go in after it, since a movie's frame decides
// which children there are. A hidden row returns early and keeps its old contents.
void update(const std::shared_ptr<MovieClip>& row, const InfoStatData& stat) {
    if (!row) return;
    row->setVisible(stat.state != State::HIDDEN);
    switch (stat.state) {
    case State::STAT_BASE: row->gotoAndStop("stat_base"); break;
    case State::STAT_NEW: row->gotoAndStop("stat_new"); break;
    case State::STAT_DIFF: row->gotoAndStop("stat_diff"); break;
    case State::STATCHANGE_DIFF: row->gotoAndPlay("statchange_diff"); break;
    case State::STATCHANGE_NEW: row->gotoAndPlay("statchange_new"); break;
    case State::HIDDEN: return;
    }
    GlobalUI::putIcon(row->child<MovieClip>("icn_stat"), stat.iconPath);
    UIUtil::setUIText(row, "stat_text/txt", stat.text);
    UIUtil::setUIText(row, "statnum_text/txt", stat.value);
    UIUtil::setUIText(row, "statnum_new_text/txt", stat.valueNew);
}

float updateAll(const std::shared_ptr<MovieClip>& parent, const std::vector<InfoStatData>& stats) {
    float bottom = 0;
    UIUtil::fillPlaces(parent, "stat", stats.size(), [&](const auto& row, std::size_t i) {
        update(row, stats[i]);
        // Rows whose state is HIDDEN count here too. Without stats the result is 0.
        bottom = std::max(bottom, row->bottom());
    });
    return bottom;
}

void fillCard(const std::shared_ptr<MovieClip>& content, const std::vector<InfoStatData>& stats) {
    constexpr float kBelow = 28;
    const float bottom = updateAll(content, stats) + kBelow;
    for (const char* part : {"ground", "veil"}) // the veil hides the rows until their turn has come
        if (const auto clip = content ? content->child<MovieClip>(part) : nullptr)
            if (bottom > clip->y() + kBelow) clip->setHeight(bottom - clip->y());
}

} // namespace ZOL::InfoPanelStat
