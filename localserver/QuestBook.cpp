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
    const Value stored = accounts.value(account_, "quests");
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

// What may come next in a group, in its order.
std::vector<std::string> QuestBook::available(const std::string& group, const ASArray& open, const Judge& judge) const {
    const auto isMet = [this](const std::string& needed) {
        return needed.starts_with('!') ? !hasDone(needed.substr(1)) : hasDone(needed);
    };
    const auto isOpen = [&open](const std::string& id) {
        return std::ranges::any_of(open, [&](const Value& quest) { return idOf(quest) == id; });
    };
    std::vector<std::pair<std::int32_t, std::string>> found;
    for (const auto& [id, def] : defs_.quests)
        if (def.group == group && !isOpen(id) && std::ranges::all_of(def.visreq.quest, isMet) &&
            judge.meets(def.visreq.tests))
            found.emplace_back(def.order, id);
    std::ranges::sort(found);
    std::vector<std::string> ids;
    for (auto& [order, id] : found) ids.push_back(std::move(id));
    return ids;
}

ObjectRef QuestBook::start(const std::string& quest, ASObject& group, const Judge& judge) const {
    group.put("refreshCnt", group.getInteger("refreshCnt", 0) + 1);
    const ObjectRef entry = ASObject::make({{quest, ASArray::make()}});
    const ZOL::QuestDef& def = *defs_.quests.find(quest);
    if (defs_.groups.find(def.group)->type != ZOL::QuestType::Daily) return entry;
    const ArrayRef from = ASArray::make();
    for (const ZOL::QuestCondition& condition : def.conditions) from->push(judge.count(condition.type));
    entry->put("from", from);
    return entry;
}

// As many as the group may have, each of them once.
bool QuestBook::openNext(ASObject& group, const ZOL::QuestGroup& def, const Judge& judge) {
    ASArray& open = *group.get("quests").array();
    bool hasChanged = false;
    if (open.length() >= def.missionCap) return false;
    for (const std::string& quest : available(group.get("group").ToString(), open, judge)) {
        if (open.length() >= def.missionCap) break;
        if (hasDone(quest)) continue;
        open.push(start(quest, group, judge));
        hasChanged = true;
    }
    return hasChanged;
}

// Each day brings its own, and no more. What is done waits for its player, in its place: he may be collecting it now.
bool QuestBook::renew(ASObject& group, const ZOL::QuestGroup& def, const Judge& judge) {
    const std::int64_t today = judge.now / kDay, refreshed = group.getLong("refreshed", -1);
    // A clock that was far ahead doesn't count.
    if (refreshed >= today * kDay && refreshed <= (today + 1) * kDay) return false;
    group.put("refreshed", today * kDay);
    ASArray& open = *group.get("quests").array();
    const ArrayRef done = ASArray::make();
    for (const Value& quest : open)
        if (isDone(*quest.object())) done->push(quest);
    std::vector<std::string> next = available(group.get("group").ToString(), *done, judge);
    const std::size_t count = std::min(next.size(), std::size_t(std::max<std::int64_t>(0, def.missionCap)));
    if (count == 0) return false;
    std::ranges::rotate(next, next.begin() + std::ptrdiff_t(std::size_t(today) * count % next.size()));
    std::size_t given = 0;
    for (std::int32_t i = 0; i < open.length() && given < count; i++)
        if (!isDone(*open.get(i).object())) open.put(i, start(next[given++], group, judge));
    while (given < count) open.push(start(next[given++], group, judge));
    return true;
}

bool QuestBook::isDone(const ASObject& quest) const {
    const std::string id(quest.keys().front());
    const ZOL::QuestDef* def = defs_.quests.find(id);
    const Value& counts = quest.get(id);
    if (!def || !counts.isArray() || std::size_t(counts.array()->length()) != def->conditions.size()) return false;
    for (std::int32_t i = 0; i < counts.array()->length(); i++)
        if (Convert::toInt64(counts.array()->get(i)) < def->conditions[std::size_t(i)].val) return false;
    return true;
}

bool QuestBook::countAnew(ASObject& quest, const Judge& judge) const {
    const std::string id(quest.keys().front());
    const ZOL::QuestDef* def = defs_.quests.find(id);
    if (!def) return false;          // of newer data
    if (isDone(quest)) return false; // it waits for him, whatever he tears down meanwhile
    const Value& from = quest.get("from");
    const ArrayRef counts = ASArray::make();
    for (std::int32_t i = 0; i < std::int32_t(def->conditions.size()); i++) {
        const ZOL::QuestCondition& condition = def->conditions[std::size_t(i)];
        const std::int64_t before =
            from.isArray() && i < from.array()->length() ? Convert::toInt64(from.array()->get(i)) : 0;
        counts->push(std::clamp<std::int64_t>(judge.count(condition.type) - before, 0, condition.val));
    }
    // As numbers: what was stored comes back as another kind of them.
    const Value& former = quest.get(id);
    if (former.isArray() && former.array()->toList<std::int64_t>() == counts->toList<std::int64_t>()) return false;
    quest.put(id, counts);
    return true;
}

// They would hold their place for good, and clients don't count them.
bool QuestBook::dropUnknown() {
    bool hasChanged = false;
    for (const Value& group : *groups_) {
        ASArray& open = *group.object()->get("quests").array();
        for (std::int32_t i = open.length() - 1; i >= 0; i--) {
            if (defs_.quests.find(idOf(open.get(i)))) continue;
            open.removeAt(i);
            hasChanged = true;
        }
    }
    return hasChanged;
}

bool QuestBook::update(const Judge& judge) {
    bool hasChanged = dropUnknown();
    for (const auto& [id, def] : defs_.groups) {
        ObjectRef open = group(id);
        if (!open) groups_->push(open = ASObject::make({{"group", id}, {"quests", ASArray::make()}}));
        hasChanged |= def.type == ZOL::QuestType::Daily ? renew(*open, def, judge) : openNext(*open, def, judge);
        for (const Value& quest : *open->get("quests").array()) hasChanged |= countAnew(*quest.object(), judge);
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
    if (!isDone(*quest.object())) throw Refused{id + " isn't done"};
    quests->removeAt(std::int32_t(place));
    const Value& record = done_->get(id);
    done_->put(id,
               ASObject::make({{"complete", record.isObject() ? record.object()->getInteger("complete", 0) + 1 : 1}}));
    return *defs_.quests.find(id);
}

} // namespace localserver
