/*
 * Runs a scripted battle sequence as a small state machine over a list of commands. Parsing fills
 * the list and the index of names; setCurCmd makes a command current and enters it, and each
 * update then drives that command and the active tasks. The commands call back into the script to
 * move on, start tasks or change variables.
 */
#include "battle/ai/BattleScript.h"

#include "core/ASArray.h"
#include "core/Errors.h"

#include <algorithm>

namespace ZOLBattle {

void BattleScript::parse(const ASObject& o) {
    _name = o.get("name").as<Text>();
    const ASArray* cmds = o.get("cmds").array();
    if (!cmds) throw FormatError("a battle script without commands");
    for (const Value& element : *cmds) {
        const ASObject* cmd = element.object();
        if (!cmd) throw FormatError("a command of a battle script is null");
        // The index is taken before the command is appended, so it is the command's own: the third
        // one gets 2.
        if (const Value& name = cmd->get("n"); !name.isNull())
            _cmdTargetIdxMap.add(name.as<Text>().str(), static_cast<std::int32_t>(_cmds.size()));
        _cmds.push_back(BattleCmd::make(cmd->get("t").text()));
        _cmds.back()->init(*cmd);
    }
}

void BattleScript::reset() {
    _curCmd = -1;
    _activeTasks.clear();
    _curVars.clear();
}

void BattleScript::update(BattleState& state) {
    // Once no command is current, the tasks stand still as well.
    if (_curCmd < 0) return;
    _cmds[static_cast<std::size_t>(_curCmd)]->update(state, *this);
    // Erasing slides the next task into place i, so i moves on only when nothing was erased.
    for (std::size_t i = 0; i < _activeTasks.size();) {
        if (_cmds[static_cast<std::size_t>(_activeTasks[i])]->taskUpdate(state, *this))
            _activeTasks.erase(_activeTasks.begin() + static_cast<std::ptrdiff_t>(i));
        else
            ++i;
    }
}

BattleScript BattleScript::clone() const {
    BattleScript copy;
    copy._name = _name;
    for (const auto& cmd : _cmds) copy._cmds.push_back(cmd->clone());
    copy._cmdTargetIdxMap = _cmdTargetIdxMap;
    copy._curCmd = _curCmd;
    copy._activeTasks = _activeTasks;
    copy._curVars = _curVars;
    return copy;
}

// ---- for the commands

void BattleScript::setCurCmd(std::int32_t cmd) {
    // An index past the end ends the script, which is how nextCmd finishes it: after the last of 3
    // commands it asks for 3 and gets -1.
    _curCmd = cmd < static_cast<std::int32_t>(_cmds.size()) ? cmd : -1;
    if (_curCmd >= 0) _cmds[static_cast<std::size_t>(_curCmd)]->enter(*this);
}

void BattleScript::nextCmd() { setCurCmd(_curCmd + 1); }

std::int32_t BattleScript::findTargetCmdIdx(const Text& targetName) const {
    const std::int32_t* index = _cmdTargetIdxMap.find(targetName);
    return index ? *index : -1;
}

void BattleScript::addTask(const Text& tgt) {
    const std::int32_t cmd = findTargetCmdIdx(tgt);
    if (cmd >= 0 && std::ranges::find(_activeTasks, cmd) == _activeTasks.end()) _activeTasks.push_back(cmd);
}

// An unknown name gives -1, which addTask never stores, so nothing is erased.
void BattleScript::removeTask(const Text& tgt) { std::erase(_activeTasks, findTargetCmdIdx(tgt)); }

Value BattleScript::getVar(const Text& varName) const {
    return varName.view().starts_with('#') ? _curVars[varName] : Value(varName);
}

Text BattleScript::getName(const Text& varName) const {
    const Value value = getVar(varName);
    return value.isText() ? value.as<Text>() : Text();
}

void BattleScript::setVar(const Text& varName, Value o) {
    if (!varName.isNull()) _curVars.put(varName.str(), std::move(o));
}

void BattleScript::clearVar(const Text& varName) {
    if (!varName.isNull()) _curVars.delete_(varName);
}

} // namespace ZOLBattle
