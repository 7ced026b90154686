#include "tutorials/model/TutorialListener.h"

#include "core/Log.h"
#include "player/ConditionChecks.h"
#include "tutorials/model/Kinds.h"

namespace ZOL {

DESCRIBE(TutorialListener, FIELD(e), FIELD(a), FIELD(target), FIELD(condition));
DESCRIBE(JumpPoint, FIELD(c), FIELD(target), FIELD(op), FIELD(count));

void TutorialListener::add(std::string_view kind, Ptr (*make)()) {
    kindsOf<TutorialListener>()[std::string(kind)] = make;
}

TutorialListener::Ptr TutorialListener::make(const ObjectRef& record) {
    const std::string name = record->get("t").ToString();
    const auto kind = kindsOf<TutorialListener>().find(name);
    if (kind == kindsOf<TutorialListener>().end() && !name.empty() && name != "d")
        Log::Error("cant find listener " + name);
    const Ptr listener =
        kind == kindsOf<TutorialListener>().end() ? std::make_shared<TutorialListener>() : kind->second();
    Json::reflectJson(*record, *listener);
    return listener;
}

std::string_view TutorialListener::checkCondition(std::string_view eventName, ASObject* data) {
    if (data) return compare(eventName, data->get("target"));
    return e == eventName ? std::string_view(a) : "";
}

std::string_view TutorialListener::compare(std::string_view eventName, const Value& value) const {
    if (e != eventName) return "";
    if (target.empty()) return a;
    if (value.isNull() && condition != Unequal) return "";
    const std::string text = value.ToString();
    bool holds = false;
    switch (condition) {
    case Equal: holds = text == target; break;
    case Unequal: holds = text != target; break;
    case Contains: holds = text.find(target) != std::string::npos; break;
    case ContainsNot: holds = text.find(target) == std::string::npos; break;
    }
    return holds ? std::string_view(a) : "";
}

bool JumpPoint::checkCondition(StateData& data) const {
    return ConditionChecks::checkCondition(*data.values, target, c, count, op);
}

std::vector<JumpPoint> JumpPoint::makeAll(const Value& records) {
    std::vector<JumpPoint> points;
    if (!records.isArray()) return points;
    for (const Value& record : *records.array())
        if (record.isObject()) Json::reflectJson(*record.object(), points.emplace_back());
    return points;
}

} // namespace ZOL
