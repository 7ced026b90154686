// What tutorials do in a card battle.
#include "battle/client/BattleScreen.h"
#include "battle/sim/BattleUnit.h"
#include "battle/sim/BattleUnitFactory.h"
#include "battle/sim/CardDeck.h"
#include "battle/view/BattleVisDebug2D.h"
#include "battle/view/VisUnit2D.h"
#include "core/Util.h"
#include "player/ConditionChecks.h"
#include "render/model/Model.h"
#include "tutorials/FocusSteps.h"
#include "tutorials/GameSteps.h"
#include "tutorials/TutorialScreen.h"
#include "ui/ScreenManager.h"
#include "ui/UIUtil.h"

#include <algorithm>

namespace ZOL {

using ZOLBattle::BattleUnit;

namespace {

BattleScreen* screen() { return ScreenManager::instance()->getFirstScreen<BattleScreen>(); }

} // namespace

class FocusOnUnitCommand : public TutorialCommand {
public:
    bool clear = false, manual = false, showVignette = true, lastDeployed = false;
    float xExtent = 5, yExtent = 5;
    std::string target; // its name

    void execute(StateData& data) override {
        TutorialScreen* overlay = TutorialScreen::instance();
        if (clear && overlay) overlay->setWorldCut(nullptr, true, 0);
        const Battle* battle = screen() ? screen()->getBattle() : nullptr;
        const BattleUnit* unit = battle ? find(*battle) : nullptr;
        if (!unit) return;
        tint(*battle, *unit);
        if (showVignette && overlay) {
            const auto place = unit->getPos();
            const Vignette::WorldCut cut{{float(place.x), float(place.y), float(place.z)}, {xExtent, yExtent, 0}};
            overlay->setWorldCut(&cut, flag("removeExistingWorldCuts", true), 0);
        }
        if (manual || !data.state) return;
        const auto removal = std::make_shared<FocusOnUnitCommand>();
        removal->clear = true;
        data.state->cleanupCommands.push_back(removal);
    }
    REFLECTED_VIRTUAL(FocusOnUnitCommand);

private:
    const BattleUnit* find(const Battle& battle) const {
        const auto& factory = *battle.getBattleSim().getCurState()._unitFactory;
        if (lastDeployed) return factory.getUnits().empty() ? nullptr : &*factory.getUnits().back();
        return target.empty() ? nullptr : factory.getUnitByName(target);
    }
    void tint(const Battle& battle, const BattleUnit& unit) const {
        const VisUnit2D* seen = battle.vis2D() ? battle.vis2D()->getVisUnit(&unit) : nullptr;
        const GPUSkinRenderer* skin = seen && seen->model() ? seen->model()->getRenderer() : nullptr;
        if (!skin || !skin->mat()) return;
        skin->mat()->setColor("_tintColour", clear ? engine::Color{0, 0, 0, 1} : engine::Color{1, 0.92f, 0.016f, 1});
        skin->mat()->setNumber("_lineSize", clear ? 5 : 0.001f);
    }
};
TUTORIAL_COMMAND(FocusOnUnitCommand, "focusOnUnit", FIELD(clear), FIELD(manual), FIELD(showVignette),
                 FIELD(lastDeployed), FIELD(xExtent), FIELD(yExtent), FIELD(target));

// The first card of the hand that brings somebody. A fire bottle would be wasted before there is an enemy.
TUTORIAL_STEP(FocusOnFighterCard, "focusOnFighterCard") {
    const ZOLBattle::CardDeck* deck = screen() ? screen()->getUserDeck() : nullptr;
    if (!deck) return;
    const auto bringsSomebody = [](const ZOLBattle::SlotCard& slot) {
        constexpr std::int32_t kNobody = UnitClass::kClassifyFlag_IsAbility | UnitClass::kClassifyFlag_IsTrap;
        return slot.card && !(slot.card->classifyFlags & kNobody);
    };
    const auto card = std::ranges::find_if(deck->_curCards, bringsSomebody);
    const std::string place = "root_play_bottom/deck/cardslot" + std::to_string(card - deck->_curCards.begin() + 1);
    FocusOnUICommand::doFocus(UIUtil::findUIElem(screen()->getMovieClip(), place), data, *this, place);
}

// At once, whatever stands.
TUTORIAL_STEP(BattleWinCommand, "caWin") {
    if (screen()) screen()->cheatWinBattle();
}

TUTORIAL_STEP(UnselectCardCommand, "unselectCard") {
    if (screen()) screen()->unselectCard(false, flag("sendDeselectInterest", true));
}

class CombatLogTutorialCommand : public LogTutorialCommand {
public:
    void execute(StateData& data) override {
        loop = "ca";
        LogTutorialCommand::execute(data);
    }
    REFLECTED_VIRTUAL(CombatLogTutorialCommand);
};
TUTORIAL_COMMAND_OF(CombatLogTutorialCommand, LogTutorialCommand, "combatLogTutorial");

void BattleScreen::addTutorialChecks() {
    ConditionChecks::addChecks(
        {{"battleEnergy", [](ASObject&, std::string_view, std::int32_t count, std::string_view op) {
              const auto* deck = screen() ? screen()->getUserDeck() : nullptr;
              const std::int32_t energy = deck ? static_cast<std::int32_t>(deck->_energy) : 0;
              return QuenCore::Util::compareVals(op, energy, count);
          }}});
}

} // namespace ZOL
