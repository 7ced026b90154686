// What is to be done in a mission, or in one of its waves: its type brings conditions for victory and defeat, for the
// end of spawning, and what the screen shows of it; the data may add others.
#pragma once

#include "shooter/defs/ShooterMissionDef.h"
#include "shooter/mission/Conditions.h"

namespace ZOL {

enum class ObjectiveDisplayType : std::int32_t {
    Empty,
    KillXofX,
    EnemiesRemaining,
    TimeRemaining,
    RescueXofX,
    EnemyEscapesRemaining,
    FixesRemaining,
    FixXofX,
    DEFAULT = 1000,
};
const QuenCore::EnumTable& enumOf(ObjectiveDisplayType);

class ShooterObjective {
public:
    using Conditions = ShooterConditions::Conditions;
    using Displays = std::vector<ObjectiveDisplayType>;

    explicit ShooterObjective(std::shared_ptr<ShooterObjectiveDef> def);

    bool isObjectiveWon(ShooterManager& shooterManager) const;
    // The reason of the first condition that holds; the player's death comes first.
    std::optional<ShooterConditions::ConditionReason> isObjectiveLost(ShooterManager& shooterManager) const;
    bool tryDisableSpawners(ShooterManager& shooterManager);      // once true, always
    bool objectiveDisplayChanged(ShooterManager& shooterManager); // it has gone on to its next step
    // Ids of texts; empty when there are none.
    std::string getCurrentObjectiveDesc() const { return getObjectiveDescAtIndex(curDisplayIndex); }
    std::string getObjectiveDescAtIndex(std::size_t index) const;
    void _refreshProgressLocales();

    // Null: this star has no condition.
    static ShooterConditions::ConditionRef getStarCondition(const ShooterMissionDef* missionDef,
                                                            std::int32_t starIndex);

    std::shared_ptr<ShooterObjectiveDef> def;
    SFix curTime;            // s since it began
    bool isWavelike = false; // what happened before it doesn't count
    Displays objectiveDisplay;
    std::vector<std::string> progressLocales; // texts of how far it is done
    std::size_t curDisplayIndex = 0;          // of the next step
    bool isKillcamEnabled = false;            // the camera may fly with the winning bullet

private:
    void addStandard();
    void addCustom(const ASObject& custom);

    Conditions _winConditions, _loseConditions, _disableSpawnerConditions;
    bool _disableSpawners = false;
    struct DisplayStep {
        Conditions conditions;
        Displays displays;
    };
    std::vector<DisplayStep> _displaySteps;
};

} // namespace ZOL
