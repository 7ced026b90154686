// What hangs over a unit: its health in its side's colour, its level, shield and ammunition, a clock while it is being
// placed, and for a moment what it has cost. Full health shows nothing, so that a crowd stays readable.
#pragma once

#include "core/Fix64.h"
#include "platform/movie/MovieClip.h"
#include "platform/movie/TextField.h"

#include <memory>
#include <string>

namespace ZOL {

class BattleUnitUI {
public:
    using Clip = std::shared_ptr<movie::MovieClip>;

    BattleUnitUI();

    // For the next unit. Bars are that share of their full width; those of troops are low, with a small badge.
    void initSize(float barScale, int level, bool isStructure);
    void ShowDeployCost(QuenCore::Fix64 cost);
    // While the unit is being placed; an empty name hides both lines.
    void showInfo(const std::string& name, const std::string& level, bool isOurs = true);

    enum class Side { Friendly, Neutral, Opponent };
    struct Values {
        int health = 0, maxHealth = 0;
        bool showsNumber = false;
        float ammo = -1;                // share of its shots, or of the next one; below 0: none to show
        float shield = -1;              // share; 0 and below: none to show
        float deployed = 1, paused = 0; // shares of that time; only what lies between 0 and 1 shows its clock
        float strike = 0;               // for developers: share of the time to its next strike; 0: none to show
        Side side = Side::Opponent;
        bool isTower = false;
        bool isWall = false; // its level tells nothing, and there are many pieces
    };
    void updateUI(const Values& values);

    bool makesRoom() const { return _showsBar && !_isWall; } // a wall's bars lie on it, side by side

    float width() const { return _width; }   // of bar and badge
    float height() const { return _height; } // of a row that holds them
    float numberHeight() const;              // above that
    float infoHeight() const;                // up to the name, from `place` on; 0 without one

    const Clip root;
    movie::Point place;            // above the unit's head
    float lift = 0, shownLift = 0; // over that, to make room for others: where it is going, and where it is
    bool speaksForSquad = true;    // tells what is said of all of it while it is being placed
    int updateID = -1;             // the last pass that has seen the unit

private:
    void showClock(const Clip& clock, float share, bool& wasShown);

    Clip healthTxtContainer, healthBar, healthBarOp, healthBarNeutral, healthBarBkg, lvlLeft, lvlMid, ammoBar,
        shieldBar, dbgDelayBar, deployBarBlue, deployBarRed, costClip;
    std::shared_ptr<movie::TextField> healthText, infoName, infoLevel;
    float _barScaleX = 1, _width = 0, _height = 0;
    bool _showsBar = false, _isWall = false;
    bool _deployed = false, _escorted = false;
    int _shownHealth = -1;
};

} // namespace ZOL
