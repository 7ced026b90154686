#include "shooter/defs/Inheritance.h"

#include "core/ASArray.h"
#include "core/Convert.h"
#include "core/KeyWatch.h"
#include "core/Log.h"

#include <algorithm>
#include <set>

namespace ZOL {

namespace {

// The child's own values win, of lists element by element.
Value combine(const Value& own, const Value& inherited) {
    if (!own.isArray() || !inherited.isArray()) return own;
    const ASArray &mine = *own.array(), &theirs = *inherited.array();
    ArrayRef both = ASArray::make();
    for (std::int32_t i = 0; i < std::max(mine.length(), theirs.length()); ++i) {
        const bool isOwn = i < mine.length() && !mine.get(i).isNull();
        both->push(isOwn ? mine.get(i) : i < theirs.length() ? theirs.get(i) : Value());
    }
    return both;
}

class Heritage {
public:
    explicit Heritage(ASObject& targets) : targets_(targets) {}

    void complete(const std::string& id) {
        if (!done_.insert(id).second) return;
        const ObjectRef target = targets_.get(id).as<ObjectRef>();
        if (!target) return;
        KeyWatch::key(*target, "inherit");
        const Value& parentID = target->get("inherit");
        if (!parentID.isText()) return;
        const std::string parent(parentID.text());
        if (parent == id) return Log::Error("can not inherit self (" + id + ")");
        if (!targets_.hasOwnProperty(parent)) return Log::Warn("inherit id '" + parent + "' could not be found");
        const ObjectRef source = targets_.get(parent).as<ObjectRef>();
        if (source->get("inherit") == Value(id) && !done_.contains(parent))
            return Log::Error("cyclic inheritance found (" + parent + ")");
        complete(parent);
        target->mergeWith(source.get(), combine);
    }

private:
    ASObject& targets_;
    std::set<std::string> done_;
};

} // namespace

void inheritTargets(ASObject& targets) {
    Heritage heritage(targets);
    for (const std::string_view id : targets.keys()) heritage.complete(std::string(id));
}

void inheritAttack(const std::string& id, ASObject& attack, const ASObject& section) {
    KeyWatch::key(attack, "inherit");
    const Value from = attack.get("inherit");
    if (!from.isArray() || from.array()->length() != 2) return;
    const Value& list = section.get(from.array()->get(0).ToString());
    if (!list.isArray()) return Log::Warn("inherit id could not be found for attack " + id);
    const std::int32_t place = Convert::toInt32(from.array()->get(1));
    if (place < 0 || place >= list.array()->length()) return Log::Warn("inherit idx is out of range for attack " + id);
    attack.mergeWith(list.array()->get(place).object(), [](const Value& own, const Value&) { return own; });
}

} // namespace ZOL
