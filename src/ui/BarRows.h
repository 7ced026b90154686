// Bars over the heads of those who stand together lie in rows, the lowest one's at the foot, so that each can be read.
// None goes far from its owner.
//     setBarLifts(*bars, 1);
//     for (auto* bar : *bars) bar->shownLift += (bar->lift - bar->shownLift) * share;
// A bar tells its place, above the head, and the width() and height() of its row; numberHeight(), if it has a number
// above that at times.
#pragma once

#include <algorithm>
#include <cmath>
#include <functional>
#include <vector>

namespace ZOL {

template<class Bar>
float numberHeightOf(const Bar& bar) {
    if constexpr (requires { bar.numberHeight(); }) return bar.numberHeight();
    return 0;
}

template<class Bar>
void setBarLifts(std::vector<Bar*>& bars, float scale) {
    constexpr float kMostRows = 2;
    std::ranges::sort(bars, std::greater(), [](const Bar* bar) { return bar->place.y; });
    for (std::size_t i = 0; i < bars.size(); i++) {
        Bar& bar = *bars[i];
        const float row = bar.height() * scale;
        bar.lift = 0;
        for (std::size_t k = 0; k < i && bar.lift < kMostRows * row; k++) {
            const Bar& lower = *bars[k];
            const float taken = lower.place.y - lower.lift, apart = (lower.width() + bar.width()) / 2 * scale;
            const float above = taken - (bar.place.y - bar.lift), needed = row + numberHeightOf(lower) * scale;
            if (std::abs(lower.place.x - bar.place.x) < apart && above < needed &&
                -above < row + numberHeightOf(bar) * scale)
                bar.lift = bar.place.y - taken + needed;
        }
    }
}

} // namespace ZOL
