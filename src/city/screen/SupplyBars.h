// The bars of the city's supplies. What has been collected is added when its icons land on the bar.
#pragma once

#include "city/state/CityContext.h"
#include "ui/Button.h"
#include "ui/Tooltip.h"

#include <memory>
#include <vector>

namespace ZOL {

class SupplyBars : public movie::DisplayOwner {
public:
    SupplyBars(BaseScreen& screen, const MovieClipPtr& bars, const CityContext& context);

    void update(float dt);
    void enable(std::string_view resource); // from now on it counts in this city

    // ---- collecting. Other resources than those with a bar aren't held back.
    std::int64_t room(const std::string& resource, std::int64_t amount); // what of it the stores can take
    void holdBack(const std::string& resource, std::int64_t amount);     // negative: some has landed

private:
    struct Bar {
        const ResourceDef* def;
        MovieClipPtr clip;
        std::unique_ptr<Button> overlay;
        std::int64_t delay = 0; // held back
    };
    Bar* find(std::string_view resource);
    void resourceBarClicked();
    void openTooltip(const Bar& bar);
    void show(const Bar& bar) const;

    const CityContext& _context;
    std::vector<Bar> _resourceDisplay;
    Tooltip _toolTip;
    float resBarTimer = 0; // s; above 0: the labels are open
};

} // namespace ZOL
