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
    // How much of something there is: what the conditions count.
    using Count = std::function<std::int64_t(const std::string& type)>;

    QuestBook(Accounts& accounts, std::string account, const ZOL::QuestDefs& defs);
    void save() const;

    // Opens what comes next and counts anew. True when a client has to hear of it.
    bool update(const Count& count);
    QuenCore::ObjectRef counts() const; // {group: quests}: how clients hear of it

    // The open quest at that place. Refused when it isn't done.
    const ZOL::QuestDef& complete(const std::string& group, std::int64_t place);
    QuenCore::ObjectRef group(const std::string& id) const; // null when there is none

private:
    bool isDone(const std::string& quest) const { return done_->hasOwnProperty(quest); }
    bool isOpen(const QuenCore::ASArray& quests, std::string_view id) const;
    bool openNext(const std::string& id, const ZOL::QuestGroup& def);

    Accounts& accounts_;
    const std::string account_;
    const ZOL::QuestDefs& defs_;
    QuenCore::ArrayRef groups_; // {"group", "quests": [{id: [counts]}]}
    QuenCore::ObjectRef done_;  // {id: {"complete"}}
};

} // namespace localserver
