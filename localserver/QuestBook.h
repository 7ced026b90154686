// An account's quests: what is open in each group, how far each has come, and how often each was done. The records are
// those of the login reply.
#pragma once

#include "core/ASArray.h"
#include "defs/QuestDefs.h"

#include <functional>
#include <string>

namespace localserver {

class Accounts;

class QuestBook {
public:
    struct Judge {
        std::function<std::int64_t(const std::string& type)> count; // how much of what a condition asks for there is
        std::function<bool(const std::vector<ZOL::ConditionChecksTest>&)> meets;
        std::int64_t now; // ms
    };
    static std::int64_t endOfDay(std::int64_t now) { return (now / kDay + 1) * kDay; } // 00:00 UTC

    QuestBook(Accounts& accounts, std::string account, const ZOL::QuestDefs& defs);
    void save() const;

    // Opens what comes next and counts anew. True when a client has to hear of it.
    bool update(const Judge& judge);
    QuenCore::ObjectRef counts() const; // {group: quests}: how clients hear of it

    // The open quest at that place. Refused when it isn't done.
    const ZOL::QuestDef& complete(const std::string& group, std::int64_t place);
    QuenCore::ObjectRef group(const std::string& id) const; // null when there is none

private:
    static constexpr std::int64_t kDay = 86'400'000; // ms

    bool hasDone(const std::string& quest) const { return done_->hasOwnProperty(quest); }
    std::vector<std::string> available(const std::string& group, const QuenCore::ASArray& open,
                                       const Judge& judge) const;
    QuenCore::ObjectRef start(const std::string& quest, QuenCore::ASObject& group, const Judge& judge) const;
    bool openNext(QuenCore::ASObject& group, const ZOL::QuestGroup& def, const Judge& judge);
    bool renew(QuenCore::ASObject& group, const ZOL::QuestGroup& def, const Judge& judge);
    bool isDone(const QuenCore::ASObject& quest) const;
    bool dropUnknown(); // quests that the data don't have any more
    bool countAnew(QuenCore::ASObject& quest, const Judge& judge) const;

    Accounts& accounts_;
    const std::string account_;
    const ZOL::QuestDefs& defs_;
    // {"group", "quests": [{id: [counts], "from": [counts at its start]}], "refreshed": ms, "refreshCnt": so many ever}
    QuenCore::ArrayRef groups_;
    QuenCore::ObjectRef done_; // {id: {"complete"}}
};

} // namespace localserver
