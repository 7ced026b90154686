// What a card battle has brought. The battle's screen makes it when the battle ends, hands on what the server answers,
// and shows it a moment later. It leads back to where the battle began.
#pragma once

#include "defs/CardDef.h"
#include "missions/PostCombatModalScreenBase.h"
#include "rules/MatchInfo.h"

#include <set>

namespace ZOLCore {
class BattleCampaignDef;
class BattleScenario;
} // namespace ZOLCore

namespace ZOL {

class PostCombatModalScreenCA : public PostCombatModalScreenBase {
    SCREEN(PostCombatModalScreenCA);

public:
    struct CreationParams : ScreenCreationParams {
        bool won = false, draw = false, timeover = false;
        std::int32_t numStars = 0;
        std::int64_t kills = 0, unitsDeployed = 0;
        std::shared_ptr<const ZOLCore::BattleScenario> scenario;
        std::shared_ptr<const ZOLCore::BattleCampaignDef> campaignDef;   // null outside the campaign
        std::shared_ptr<const ZOLBattle::EventMatchInfo> eventMatchInfo; // null outside the events
        ObjectRef serverObj; // the server's answer, when it is there already

        REFLECTED(CreationParams);
    };
    using Params = CreationParams;
    static std::shared_ptr<PostCombatModalScreenCA> factory(CreationParams params);

    // Shows a card that the player has won for the first time.
    inline static Joint<void(const ZOLCore::CardDefRef& card)> showNewCard{"PostCombatModalScreenCA.showNewCard"};

    // Null when the server didn't count the battle: nothing was won then.
    void onEndBattleResult(const ASObject* serverObj);

    void onMovieLoaded() override;
    void onScreenShown(bool show) override;
    void onChildDestroyed(BaseScreen& screen) override;
    void onBackPressed() override {
        if (_movie->visible()) onContinueClicked(); // before, he hasn't seen anything yet
    }

protected:
    void onContinueClicked() override;
    PvpRewards getPvpRewards() const override { return {_serverAllRewards.caVP}; }

private:
    void showAdvice(bool hasCounted);
    void showCityOutcome();
    void _startExit();

    const CreationParams& battle() const { return params<CreationParams>(); }
    std::vector<ZOLCore::CardDefRef> cardRewards; // still to be shown
    std::set<std::string> _cardsBefore;           // that the player had during the battle
    bool _isAnswered = false;
};

} // namespace ZOL
