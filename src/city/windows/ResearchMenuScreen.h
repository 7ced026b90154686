// What a building can research: a row for each kind of building, with its next two steps. Above them what is being
// researched now, which the player can finish at once for gems.
#pragma once

#include "city/activities/ActionActivities.h"
#include "core/Reflected.h"
#include "ui/TemplateModalScreen.h"
#include "ui/widgets/ScrollAreaMultiPool.h"

#include <map>

namespace ZOL {

class ResearchMenuScreen : public TemplateModalScreen {
    SCREEN(ResearchMenuScreen);

public:
    struct ResearchMenuScreenCreateParams : ScreenCreationParams {
        SGuid unit;

        REFLECTED(ResearchMenuScreenCreateParams);
    };
    using Params = ResearchMenuScreenCreateParams;

    static std::shared_ptr<ResearchMenuScreen> factory(const SGuid& unit);

    void onMovieLoaded() override;
    void onUpdate(float dt) override;
    void onNavFocusAdded() override;
    void onBackPressed() override;

private:
    using ResearchObj = std::vector<const ResearchDef*>; // its start first
    enum class ScrollContent { ResearchItem, ResearchProgress };
    struct ResearchSubItem {
        const ResearchDef* def;
        MovieClipPtr clip;
        std::unique_ptr<Button> researchBtn, completeBtn;
    };
    struct ResearchItem { // a row
        const ResearchDef* initialDef = nullptr;
        std::vector<ResearchSubItem> researchSubItems;
    };

    const SGuid& unit() const { return params<ResearchMenuScreenCreateParams>().unit; }
    static std::vector<ResearchObj> availableChains();
    void refresh(); // all that can have changed since
    void populateScrollArea();
    void _renderResearchItem(const MovieClipPtr& clip, const ResearchObj& chain);
    ResearchItem makeRow(const MovieClipPtr& clip, const ResearchObj& chain);
    void updateSubObjects(const ResearchItem& row) const;
    void updateLockState(const ResearchSubItem& step, bool isChainRunning) const;
    void _renderProgressItem(const MovieClipPtr& clip);
    void _updateProgressClip();
    std::int64_t timeLeft() const; // s, of what is being researched

    void _startResearch(const ResearchDef& def);
    void _fastCompleteResearch();
    void _onResearchRushConfirm(const std::shared_ptr<ResearchActivity>& activity, const CostSet& cost);

    std::unique_ptr<ScrollAreaMultiPool> _scrollArea;
    std::vector<ResearchObj> _research;                // in the list's order
    std::shared_ptr<ResearchActivity> _activity;       // of this building; null: none
    std::map<MovieClipPtr, ResearchItem> _activeItems; // by the clips that show them
    MovieClipPtr _progressClip;
    std::unique_ptr<Button> _rushButton;
    std::int64_t _refreshedAt = 0; // s; 0: with the next frame
};

} // namespace ZOL
