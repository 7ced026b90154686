// A scripted sequence inside a battle: commands that run one after another, jumps, variables, and tasks that go on
// beside the current command. Whoever wants one parses it, starts it and updates it each frame.
#pragma once

#include "core/ASMap.h"
#include "core/ASObject.h"
#include "core/Namespaces.h"

#include <memory>
#include <string>
#include <vector>

namespace ZOLBattle {

class BattleScript;
class BattleState;

// One command. It moves the script on itself.
class BattleCmd {
public:
    virtual ~BattleCmd() = default;

    // An error when a key is missing that the command can't do without.
    virtual void init(const ASObject& o) = 0;
    virtual void enter(BattleScript& /*script*/) {}
    virtual void update(BattleState& s, BattleScript& script) = 0; // each frame while it is the current one
    // Each frame while it is a task; whether the task is over.
    virtual bool taskUpdate(BattleState& /*s*/, BattleScript& /*script*/) { return false; }
    virtual std::unique_ptr<BattleCmd> clone() const = 0;

    static std::unique_ptr<BattleCmd> make(std::string_view type); // an error for an unknown one
};

class BattleScript {
public:
    BattleScript() = default;
    BattleScript(BattleScript&&) = default;
    BattleScript& operator=(BattleScript&&) = default;

    void parse(const ASObject& o); // an error leaves the script unusable
    void start() { setCurCmd(0); }
    void reset();
    void update(BattleState& state);
    BattleScript clone() const;

    // ---- for the commands
    void setCurCmd(std::int32_t cmd); // -1 ends the script
    void nextCmd();
    std::int32_t findTargetCmdIdx(const Text& targetName) const; // -1: none
    void addTask(const Text& tgt);
    void removeTask(const Text& tgt);
    // What begins with "#" names a variable; anything else is its own value.
    Value getVar(const Text& varName) const;
    Text getName(const Text& varName) const; // null unless the value is a text
    void setVar(const Text& varName, Value o);
    void clearVar(const Text& varName);

    Text _name;
    std::vector<std::unique_ptr<BattleCmd>> _cmds;
    ASMap<std::string, std::int32_t> _cmdTargetIdxMap; // by the commands' names
    std::int32_t _curCmd = -1;
    std::vector<std::int32_t> _activeTasks;
    ASMap<std::string, Value> _curVars;
};

} // namespace ZOLBattle
