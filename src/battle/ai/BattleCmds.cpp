// The commands of battle scripts.
#include "battle/ai/AICommand.h"
#include "battle/ai/BattleScript.h"
#include "battle/sim/BattleState.h"
#include "battle/sim/BattleUnit.h"
#include "battle/sim/BattleUnitFactory.h"
#include "battle/sim/UIState.h"
#include "core/ASArray.h"
#include "core/Convert.h"
#include "core/Errors.h"
#include "core/Log.h"
#include "defs/BattleTiming.h"
#include "defs/Reader.h"

namespace ZOLBattle {

namespace {

using Names = std::vector<Text>;
using Values = std::vector<Value>;

Text textIn(const ASObject& o, std::string_view key) { return o.get(key).as<Text>(); }
// Throws when the key is absent or holds something other than a list, so callers that treat a key
// as optional test for null first.
Values valuesIn(const ASObject& o, std::string_view key) {
    const ASArray* list = o.get(key).array();
    if (!list) throw FormatError("a command of a battle script lacks " + std::string(key));
    return {list->begin(), list->end()};
}
Names namesIn(const ASObject& o, std::string_view key) {
    Names names;
    for (const Value& name : valuesIn(o, key)) names.push_back(name.as<Text>());
    return names;
}

// The name is passed through the script's getName before the lookup. The result is null when no
// such unit is in the battle, and callers rely on that.
BattleUnit* findUnit(const BattleState& s, const BattleScript& script, const Text& name) {
    return s._unitFactory->getUnitByName(script.getName(name));
}

// The place of one of those who are in the battle, at random; -1 when none is.
std::int32_t pickUnit(BattleState& s, const BattleScript& script, const Names& names) {
    // Holds indices into `names`, so that the result still fits lists running parallel to it. With
    // A, B, C and B gone, it is {0, 2}, and a draw of 1 gives 2, the place of C. With nobody
    // present, no random number is used up.
    std::vector<std::int32_t> present;
    for (std::size_t i = 0; i < names.size(); ++i) {
        if (findUnit(s, script, names[i])) present.push_back(static_cast<std::int32_t>(i));
    }
    if (present.empty()) return -1;
    return present[static_cast<std::size_t>(s._random.nextInt(static_cast<std::int32_t>(present.size())))];
}

// Gives each command its clone() through its own copy constructor. Derived must be the very class
// that inherits from this, because the static_cast isn't checked.
template<class Derived>
class Command : public BattleCmd {
public:
    std::unique_ptr<BattleCmd> clone() const override {
        return std::make_unique<Derived>(static_cast<const Derived&>(*this));
    }
};

// ---- time and messages

class BattleCmd_Pause final : public Command<BattleCmd_Pause> {
public:
    void init(const ASObject& o) override { _len = toFixed(o.get("len")); }
    // The countdown is kept apart from _len, so entering the command again starts the full pause.
    void enter(BattleScript&) override { _timeRemain = _len; }
    void update(BattleState&, BattleScript& script) override {
        _timeRemain -= BattleTiming::kFrameTime;
        if (_timeRemain <= Fix64::Zero) script.nextCmd();
    }

private:
    Fix64 _len, _timeRemain;
};

// Something that is shown over a unit for a time.
template<class Derived>
class Shown : public Command<Derived> {
public:
    void init(const ASObject& o) override {
        _blocking = Convert::toBool(o.get("blk"));
        _unit = textIn(o, "unit");
        _len = toFixed(o.get("len"));
        _offset = {toFixed(o.get("x")), toFixed(o.get("y")), toFixed(o.get("z"))};
    }
    void enter(BattleScript&) override {
        _timeRemain = _len;
        _shown = false;
    }
    // Shows the element once, then either goes on to the next command in the same update or, if
    // blocking, holds the script until _len has run down.
    void update(BattleState& s, BattleScript& script) override {
        if (!_shown) show(s, script);
        _shown = true;
        if (_blocking) {
            _timeRemain -= BattleTiming::kFrameTime;
            if (_timeRemain > Fix64::Zero) return;
        }
        script.nextCmd();
    }

protected:
    virtual void show(BattleState& s, BattleScript& script) = 0;
    void add(BattleState& s, const BattleScript& script, const Text& symbol, const Text& labelSymbol, const Text& label,
             Fix64 len) const {
        const Text name = script.getName(_unit);
        const BattleUnit* u = s._unitFactory->getUnitByName(name);
        // A unit that isn't there gets the id 0, but the element is still added under its name. It
        // lasts from the current frame for as many frames as `len` makes.
        s._uiState->_addUIElem(UIElem::Type::Default, 0, symbol, labelSymbol, label, {}, name, u ? u->_idkey : 0,
                               _offset, Fix64::One, s._curFrame, s._curFrame + BattleTiming::timeToFrames(len));
    }

    bool _blocking = false;
    Text _unit;
    Fix64 _len, _timeRemain;
    FPVec3 _offset;
    bool _shown = false;
};

class BattleCmd_Msg final : public Shown<BattleCmd_Msg> {
public:
    void init(const ASObject& o) override {
        Shown::init(o);
        _lstr = textIn(o, "str");
        // Optional. If the list has entries, they replace "str" altogether.
        if (!o.get("astr").isNull()) _strSet = namesIn(o, "astr");
    }

private:
    void show(BattleState& s, BattleScript& script) override {
        Text text = _lstr;
        // Drawn from the battle's random source, and only when there is a set, so giving a message
        // variants also shifts the random numbers that follow.
        if (!_strSet.empty())
            text = _strSet[static_cast<std::size_t>(s._random.nextInt(static_cast<std::int32_t>(_strSet.size())))];
        add(s, script, "Msg", "label", text, _len);
    }

    Text _lstr;
    Names _strSet; // one of them at random
};

// Counts the seconds down.
class BattleCmd_CountMsg final : public Shown<BattleCmd_CountMsg> {
public:
    // Replaces the update of Shown, so _blocking plays no part: the script waits until the time is
    // over. A new number appears on the first update and whenever the whole seconds change.
    void update(BattleState& s, BattleScript& script) override {
        const auto before = static_cast<std::int32_t>(_timeRemain);
        _timeRemain -= BattleTiming::kFrameTime;
        if (_timeRemain <= Fix64::Zero) {
            script.nextCmd();
        } else if (!_shown || static_cast<std::int32_t>(_timeRemain) != before) {
            show(s, script);
            _shown = true;
        }
    }

private:
    void show(BattleState& s, BattleScript& script) override {
        // Rounds up in effect. Starting from 3 seconds, the first frame leaves a little under 3
        // and shows 3; just under 2 shows 2, and just under 1 shows 1.
        const auto seconds = static_cast<std::int32_t>(_timeRemain + Fix64::One);
        // Two frames longer than a second, so that a number is still up when the next one arrives.
        add(s, script, "Msg", "label", std::to_string(seconds), Fix64::One + Fix64::Two * BattleTiming::kFrameTime);
    }
};

class BattleCmd_UI final : public Shown<BattleCmd_UI> {
public:
    void init(const ASObject& o) override {
        Shown::init(o);
        _ui = textIn(o, "ui");
    }

private:
    void show(BattleState& s, BattleScript& script) override { add(s, script, _ui, {}, {}, _len); }

    Text _ui;
};

class BattleCmd_ClearUI final : public Command<BattleCmd_ClearUI> {
public:
    void init(const ASObject& o) override {
        // Without "unit" the list stays empty, and the command removes nothing and moves on.
        if (!o.get("unit").isNull()) _units = namesIn(o, "unit");
    }
    void update(BattleState& s, BattleScript& script) override {
        for (const Text& name : _units) s._uiState->_removeUIElemForUnit(script.getName(name));
        script.nextCmd();
    }

private:
    Names _units;
};

// ---- jumps and variables

class BattleCmd_Goto final : public Command<BattleCmd_Goto> {
public:
    void init(const ASObject& o) override {
        // A single target may be given as plain text, several as a list.
        if (o.get("tgt").isText())
            _targets = {textIn(o, "tgt")};
        else
            _targets = namesIn(o, "tgt");
        // Only the presence of "randunit" counts, not its value.
        _byUnit = o.hasOwnProperty("randunit");
        if (_byUnit) _targetUnits = namesIn(o, "u");
        // There may be more targets than units but not fewer, since the place of the picked unit
        // is used as an index into _targets. At least one target is needed, as place 0 is the
        // fallback without a draw.
        if (_targets.empty() || _targetUnits.size() > _targets.size())
            throw FormatError("a jump of a battle script has too few targets");
        _defTarget = textIn(o, "none");
    }
    void update(BattleState& s, BattleScript& script) override {
        // With a single target and no units, place stays 0 and no random number is drawn.
        std::int32_t place = 0;
        if (_byUnit)
            place = pickUnit(s, script, _targetUnits);
        else if (_targets.size() >= 2)
            place = s._random.nextInt(static_cast<std::int32_t>(_targets.size()));
        // The default target serves two cases: none of the units is present, or the chosen name
        // resolves to an empty one.
        const Text target = place < 0 ? Text() : script.getName(_targets[static_cast<std::size_t>(place)]);
        script.setCurCmd(script.findTargetCmdIdx(target.empty() ? script.getName(_defTarget) : target));
    }

private:
    Names _targets;
    bool _byUnit = false;
    Names _targetUnits; // each stands for the target in the same place
    Text _defTarget;
};

class BattleCmd_SetVar final : public Command<BattleCmd_SetVar> {
public:
    void init(const ASObject& o) override {
        _var = namesIn(o, "var");
        _varVals = valuesIn(o, "val");
        // Checked once here, because update reads _varVals by the index of _var without a test.
        // Surplus values are ignored.
        if (_varVals.size() < _var.size()) throw FormatError("a battle script has more variables than values");
    }
    void update(BattleState&, BattleScript& script) override {
        for (std::size_t i = 0; i < _var.size(); ++i) script.setVar(_var[i], _varVals[i]);
        script.nextCmd();
    }

private:
    Names _var;
    Values _varVals;
};

class BattleCmd_ClearVar final : public Command<BattleCmd_ClearVar> {
public:
    void init(const ASObject& o) override { _var = namesIn(o, "var"); }
    void update(BattleState&, BattleScript& script) override {
        for (const Text& name : _var) script.clearVar(name);
        script.nextCmd();
    }

private:
    Names _var;
};

// Sets two variables by which of some units it picks.
class BattleCmd_RandVar final : public Command<BattleCmd_RandVar> {
public:
    void init(const ASObject& o) override {
        // With another "rtype" or without "unit" the list stays empty; pickUnit then gives −1 and
        // update clears the variables.
        if (o.get("rtype") == Value("unit") && !o.get("unit").isNull()) _units = namesIn(o, "unit");
        for (std::size_t i = 0; i < 2; ++i) {
            _var[i] = textIn(o, i == 0 ? "var0" : "var1");
            // Values are needed only for a variable that is named and only if there are units to
            // pick from.
            if (_var[i].isNull() || _units.empty()) continue;
            _vals[i] = valuesIn(o, i == 0 ? "val0" : "val1");
            if (_vals[i].size() < _units.size()) throw FormatError("a battle script has more units than values");
        }
    }
    void update(BattleState& s, BattleScript& script) override {
        // One pick serves both variables, so their values belong to the same unit. With units A
        // and B, values x, y and p, q, picking B sets y and q.
        const std::int32_t place = pickUnit(s, script, _units);
        for (std::size_t i = 0; i < 2; ++i) {
            if (place < 0)
                script.clearVar(_var[i]);
            else if (!_var[i].isNull())
                script.setVar(_var[i], _vals[i][static_cast<std::size_t>(place)]);
        }
        script.nextCmd();
    }

private:
    Names _units;
    std::array<Text, 2> _var;
    std::array<Values, 2> _vals;
};

// ---- units and tasks

class BattleCmd_UnitCmd final : public Command<BattleCmd_UnitCmd> {
public:
    void init(const ASObject& o) override {
        using Types = AICommand::Types;
        _units = namesIn(o, "unit");
        _cmd = AICommand::findAICommandType(textIn(o, "cmd"));
        // A deep copy, so that later changes to the script's object, nested ones included, don't
        // reach the arguments.
        _cmdArgs = o.copyDeep();
        // The others need records that a script can't hold.
        _canBeScripted = _cmd == Types::None || _cmd == Types::Idle || _cmd == Types::Attack ||
                         _cmd == Types::AttackDir || _cmd == Types::Victory;
    }
    void update(BattleState& s, BattleScript& script) override {
        // An unsuitable command is only logged, each time it is reached. No unit receives it, and
        // the script goes on.
        if (!_canBeScripted) Log::Warn("battle scripts can't give the command " + textIn(*_cmdArgs, "cmd").str());
        for (const Text& name : _units) {
            BattleUnit* u = _canBeScripted ? findUnit(s, script, name) : nullptr;
            // Names without a unit in the battle are skipped, and the others still get their
            // command.
            if (u) u->setCommand(s, _cmd, _cmdArgs);
        }
        script.nextCmd();
    }

private:
    Names _units;
    AICommand::Types _cmd = AICommand::Types::None;
    ObjectRef _cmdArgs;
    bool _canBeScripted = false;
};

class BattleCmd_RemTask final : public Command<BattleCmd_RemTask> {
public:
    void init(const ASObject& o) override { _tgts = namesIn(o, "tgt"); }
    void update(BattleState&, BattleScript& script) override {
        for (const Text& name : _tgts) script.removeTask(name);
        script.nextCmd();
    }

private:
    Names _tgts;
};

// Begins to watch a unit's health, and jumps when it is as asked for or the unit is gone.
class BattleCmd_TaskCondGoto final : public Command<BattleCmd_TaskCondGoto> {
public:
    void init(const ASObject& o) override {
        _taskName = textIn(o, "n");
        _cmp = textIn(o, "cmp");
        // Only a unit's health can be watched. For other conditions "val" isn't read, and the task
        // never jumps.
        _watches = o.get("cond") == Value("unit") && o.get("param") == Value("health");
        if (_watches) _fpVal = toFixed(o.get("val"));
        _unit = textIn(o, "u");
        _tgt = textIn(o, "tgt");
    }
    // Only registers the task and lets the script run on; the condition itself is tested in
    // taskUpdate.
    void update(BattleState&, BattleScript& script) override {
        script.addTask(_taskName);
        script.nextCmd();
    }
    bool taskUpdate(BattleState& s, BattleScript& script) override {
        if (!_watches) return false;
        const BattleUnit* u = findUnit(s, script, _unit);
        // A unit that can't be found counts as a condition met, whatever the comparison. That
        // includes one that hasn't entered the battle yet, so the watch should begin after its
        // arrival.
        if (u && !holds(u->_health)) return false;
        script.setCurCmd(script.findTargetCmdIdx(_tgt));
        return true;
    }

private:
    bool holds(Fix64 health) const {
        if (_cmp == "<") return health < _fpVal;
        if (_cmp == "<=") return health <= _fpVal;
        if (_cmp == ">") return health > _fpVal;
        if (_cmp == ">=") return health >= _fpVal;
        // Reached for every other text in "cmp", a missing or misspelt one included, and it
        // demands the exact value.
        return health == _fpVal;
    }

    Text _taskName, _cmp, _unit, _tgt;
    bool _watches = false;
    Fix64 _fpVal;
};

// Gives every command class a maker of the same signature, so that plain function pointers fit
// into the table below.
template<class Cmd>
std::unique_ptr<BattleCmd> makeCmd() {
    return std::make_unique<Cmd>();
}

struct Kind {
    std::string_view type;
    std::unique_ptr<BattleCmd> (*make)();
};
// The link between the type names in scripts and the classes. A new command can't be made until it
// has an entry here, and upper and lower case must match exactly.
constexpr Kind kCommandTypes[] = {
    {"pause", makeCmd<BattleCmd_Pause>},       {"msg", makeCmd<BattleCmd_Msg>},
    {"goto", makeCmd<BattleCmd_Goto>},         {"ui", makeCmd<BattleCmd_UI>},
    {"countmsg", makeCmd<BattleCmd_CountMsg>}, {"unitcmd", makeCmd<BattleCmd_UnitCmd>},
    {"remTask", makeCmd<BattleCmd_RemTask>},   {"taskCondGoto", makeCmd<BattleCmd_TaskCondGoto>},
    {"clearUI", makeCmd<BattleCmd_ClearUI>},   {"randvar", makeCmd<BattleCmd_RandVar>},
    {"setvar", makeCmd<BattleCmd_SetVar>},     {"clearvar", makeCmd<BattleCmd_ClearVar>},
};

} // namespace

// The command comes back without its arguments; init has to read them before it is run. An unknown
// type throws instead of giving null, so callers needn't test the result.
std::unique_ptr<BattleCmd> BattleCmd::make(std::string_view type) {
    for (const Kind& kind : kCommandTypes) {
        if (kind.type == type) return kind.make();
    }
    throw FormatError("no battle script command " + std::string(type));
}

} // namespace ZOLBattle
