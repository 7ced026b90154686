/*
 * Builds a trigger in two stages: the "t" of each part is looked up in BattleDefs for a creating
 * function, then the new object reads its own fields. Kinds must therefore be known to BattleDefs
 * before loading. A source of unknown kind leaves src null, which genAutoTriggers answers with an
 * empty list.
 */
#include "defs/Trigger.h"

#include "core/Errors.h"
#include "core/Log.h"
#include "defs/BattleDefs.h"

namespace ZOLCore {

namespace {

// An object of the kind that `o` names, filled from it. Null, with a word in the log, for an unknown kind.
template<class Base>
std::unique_ptr<Base> make(std::unique_ptr<Base> (*create)(), const ASObject& o) {
    if (!create) {
        Log::Error("invalid trigger class: " + o.get("t").as<Text>().str());
        return nullptr;
    }
    std::unique_ptr<Base> made = create();
    made->setFromJSONObject(o);
    return made;
}

} // namespace

void Trigger::setFromJSONObject(const BattleDefs& bdefs, const ASObject& o) {
    const ASObject* source = o.get("src").object();
    // A missing source is an error, while one of an unknown kind is merely logged.
    if (!source) throw NullReferenceError("trigger " + std::to_string(_id) + " has no source");
    src = make(bdefs.getSrcTriggerClass(source->get("t").as<Text>()), *source);

    // The keys run "tgt", "tgt2", "tgt3" and the first gap ends the list. A target of unknown kind
    // is skipped and those after it move up: with a bad "tgt2", "tgt3" becomes target number 2.
    std::string key = "tgt";
    for (int number = 2; const ASObject* target = o.get(key).object(); ++number) {
        auto made = make(bdefs.getTgtTriggerClass(target->get("t").as<Text>()), *target);
        if (made) tgts.push_back(std::move(made));
        key = "tgt" + std::to_string(number);
    }
    // The base target stands in, so that tgts has at least one entry.
    if (tgts.empty()) tgts.push_back(std::make_unique<TriggerTargetBase>());
}

std::vector<std::shared_ptr<Trigger>> Trigger::genAutoTriggers(const BattleDefs& bdefs,
                                                               std::int32_t& nextTriggerID) const {
    if (!src) return {};
    return src->genAutoTriggers(bdefs, *this, nextTriggerID);
}

} // namespace ZOLCore
