#include "localserver/QuestBook.h"

#include "core/Convert.h"
#include "localserver/Accounts.h"
#include "localserver/Commands.h"

#include <algorithm>

namespace localserver {

using namespace QuenCore;

namespace {

// An entry's only key.
std::string idOf(const Value& quest) { return std::string(quest.object()->keys().front()); }

} // namespace

QuestBook::QuestBook(Accounts& accounts, std::string account, const ZOL::QuestDefs& defs)
    : accounts_(accounts), account_(std::move(account)), defs_(defs),
      done_(accounts.section(account_, "questsComplete")) {
    const Value stored = accounts.sections(account_)->get("quests");
    groups_ = stored.isArray() ? stored.as<ArrayRef>() : ASArray::make();
}

void QuestBook::save() const {
    accounts_.store(account_, "quests", groups_);
    accounts_.store(account_, "questsComplete", done_);
}

ObjectRef QuestBook::group(const std::string& id) const {
    for (const Value& group : *groups_)
        if (group.object()->get("group").ToString() == id) return group.as<ObjectRef>();
    return nullptr;
}

bool QuestBook::isOpen(const ASArray& quests, std::string_view id) const {
    return std::ranges::any_of(quests, [&](const Value& quest) { return quest.object()->hasOwnProperty(id); });
}

// In their order, as many as the group may have.
bool QuestBook::openNext(const std::string& id, const ZOL::QuestGroup& def) {
    ObjectRef open = group(id);
    if (!open) groups_->push(open = ASObject::make({{"group", id}, {"quests", ASArray::make()}}));
    ASArray& quests = *open->get("quests").array();
    std::vector<std::pair<std::int32_t, std::string>> next;
    for (const auto& [quest, questDef] : defs_.quests) {
        const auto isMet = [this](const std::string& needed) {
            return needed.starts_with('!') ? !isDone(needed.substr(1)) : isDone(needed);
        };
        if (questDef.group == id && !isDone(quest) && !isOpen(quests, quest) &&
            std::ranges::all_of(questDef.visreq.quest, isMet))
            next.emplace_back(questDef.order, quest);
    }
    std::ranges::sort(next);
    const std::size_t room = std::size_t(std::max<std::int64_t>(0, def.missionCap - quests.length()));
    next.resize(std::min(next.size(), room));
    for (const auto& [order, quest] : next) quests.push(ASObject::make({{quest, ASArray::make()}}));
    return !next.empty();
}

bool QuestBook::update(const Count& count) {
    bool hasChanged = false;
    for (const auto& [id, def] : defs_.groups) hasChanged |= openNext(id, def);
    for (const Value& group : *groups_)
        for (const Value& quest : *group.object()->get("quests").array()) {
            const ZOL::QuestDef* def = defs_.quests.find(idOf(quest));
            if (!def) continue; // of newer data
            const ArrayRef counts = ASArray::make();
            for (const ZOL::QuestCondition& condition : def->conditions)
                counts->push(std::min(count(condition.type), condition.val));
            if (quest.object()->get(idOf(quest)) == Value(counts)) continue;
            quest.object()->put(idOf(quest), counts);
            hasChanged = true;
        }
    return hasChanged;
}

ObjectRef QuestBook::counts() const {
    const ObjectRef all = ASObject::make();
    for (const Value& group : *groups_)
        all->put(group.object()->get("group").ToString(), group.object()->get("quests"));
    return all;
}

const ZOL::QuestDef& QuestBook::complete(const std::string& groupID, std::int64_t place) {
    const ObjectRef open = group(groupID);
    ASArray* quests = open ? open->get("quests").array() : nullptr;
    if (!quests || place < 0 || place >= quests->length()) throw Refused{"there is no such quest"};
    const Value quest = quests->get(std::int32_t(place));
    const std::string id = idOf(quest);
    const ZOL::QuestDef* def = defs_.quests.find(id);
    const Value& counts = quest.object()->get(id);
    if (!def || !counts.isArray() || std::size_t(counts.array()->length()) != def->conditions.size())
        throw Refused{"there is no such quest"};
    for (std::int32_t i = 0; i < counts.array()->length(); i++)
        if (Convert::toInt64(counts.array()->get(i)) < def->conditions[std::size_t(i)].val)
            throw Refused{id + " isn't done"};
    quests->removeAt(std::int32_t(place));
    const Value& record = done_->get(id);
    done_->put(id,
               ASObject::make({{"complete", record.isObject() ? record.object()->getInteger("complete", 0) + 1 : 1}}));
    return *def;
}

} // namespace localserver
