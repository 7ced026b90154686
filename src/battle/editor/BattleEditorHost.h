// What the editor needs of the screen that shows it.
#pragma once

#include "battle/sim/BattleDef.h"
#include "battle/view/Battle.h"
#include "battle/view/BattleLoader.h"

#include <memory>
#include <optional>
#include <string>

namespace ZOL {

class BattleEditorHost {
public:
    enum class ScreenMode { None = 0, Play = 1, Edit = 2, ModelsLineup = 3 };

    virtual Battle* getBattle() const = 0; // null before it is loaded
    virtual BattleLoader& battleLoader() = 0;
    virtual const Text& battlePreset() const = 0; // the one that was opened, or played last

    // ---- the definition that is shown and played
    virtual ZOLBattle::BattleDef& battleDef() = 0;
    virtual void _initNewBattleDef() = 0;
    virtual void _applyPreset(std::shared_ptr<const ZOLBattle::BattleData> battleData) = 0;
    virtual void _updateBattleDef() = 0; // after each change
    virtual void _setSetupWave(int w) = 0;
    virtual int setupWave() const = 0; // the wave that is shown in the editor
    virtual void _setupBattleMapEnv(const Text& mapEnv) = 0;
    virtual void _setupBattleCamera(int gsizeX, int gsizeY) = 0; // over a map of that size

    // ---- the screen
    virtual void _setScreenMode(ScreenMode m) = 0;
    virtual void _showLoadingUI(bool show, const std::optional<std::string>& status) = 0;
    virtual BattleLoader::BTreeIDs treesOfBattle() const = 0; // besides those of the waves
    virtual void playPreset(const std::string& preset) = 0;   // begins the battle that was applied last

protected:
    ~BattleEditorHost() = default;
};

} // namespace ZOL
