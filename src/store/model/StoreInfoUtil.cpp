/*
 * Decides what the store shows in a part of the game, and whether there is something unseen in it.
 * sectionsOf takes the enabled groups of a loop and appends offers, then rotating groups, then the
 * fixed catalogue by category; WalkStoreGroups and the counts all build on that list. Items pass
 * through Store::itemFor, so they appear as the player's tests change them. The counts and the
 * viewed marks lie in the user's client session under keys made from the loop's name. They stay
 * until Store has them forgotten after a change.
 */
#include "store/model/StoreInfoUtil.h"

#include "core/EnumTable.h"
#include "defs/CommonDefs.h"
#include "net/ServerClock.h"
#include "player/ConditionChecks.h"
#include "player/UserManager.h"

#include <algorithm>

namespace ZOL::StoreInfoUtil {

namespace {

// The loops whose counts and marks are forgotten. One missing here would keep its old values after
// a change.
constexpr HubLoop kLoops[] = {HubLoop::City, HubLoop::CombatArmy, HubLoop::Shooter, HubLoop::Meta, HubLoop::Global};

std::string nameOf(HubLoop loop) { return enumOf(loop).nameOf(loop); }
std::string flag(bool value) { return value ? "True" : "False"; }
// All the choices that affect the count are part of the key, so that counts made with different
// flags don't overwrite each other.
std::string salesKey(HubLoop loop, bool fixedItems, bool nonFixedItems, bool includeIAP) {
    return "numsSales" + nameOf(loop) + flag(fixedItems) + flag(nonFixedItems) + flag(includeIAP);
}
std::string specialsKey(HubLoop loop) { return "numsSpecials" + nameOf(loop); }
std::string viewedKey(HubLoop loop) { return nameOf(loop) + "viewedStore"; }

// Without includeIAP an item for real money is listed only if the platform has given its product
// information. With it, the item is listed either way.
bool isListed(const StoreItem& item, bool includeIAP) {
    return item.weight > 0 && item.enabled != 0 && (includeIAP || !item.iap || item.iap->storeInfo);
}

// What the player's record has of a changing group, if its opening runs.
Store::GroupDataRef runningStock(const StoreGroup& group, std::int64_t now) {
    const Store::GroupDataRef data = UserManager::user->store->groups[group.id.view()];
    // `refreshed` is in milliseconds. An opening from 5000000 with a duration of 600 runs from
    // second 5000 up to and including 5599; before and after that the result is null.
    return data && data->refreshed / 1000 <= now && Store::storeGroupAvailable(*data, group, now) ? data : nullptr;
}

void addSpecials(std::vector<Section>& sections, const std::vector<GroupRef>& groups, bool includeIAP,
                 std::int64_t now) {
    // Marks where the offers begin, so that the sort below leaves sections already in the list
    // alone.
    const std::size_t first = sections.size();
    for (const GroupRef& group : groups) {
        if (group->specialOrder <= 0) continue;
        const Store::GroupDataRef data = runningStock(*group, now);
        if (!data || data->items.size() == 0) continue;
        const auto& [id, left] = *data->items.begin(); // an offer sells one thing
        // A sold-out offer gets no section at all, unlike sold-out items in rotating groups.
        const StoreDefs::ItemRef item = left > 0 ? Store::itemFor(id) : nullptr;
        if (item && isListed(*item, includeIAP))
            sections.push_back({Section::Kind::Special, group->id.str(), group, {item}});
    }
    // Stable, so offers with the same specialOrder keep the order of their groups.
    std::stable_sort(sections.begin() + std::ptrdiff_t(first), sections.end(),
                     [](const Section& a, const Section& b) { return a.group->specialOrder < b.group->specialOrder; });
}

void addRotating(std::vector<Section>& sections, const std::vector<GroupRef>& groups, bool includeIAP,
                 std::int64_t now) {
    for (const GroupRef& group : groups) {
        // A negative specialOrder marks the groups handled here. The defined time window and the
        // player's own record, checked next, must both be open.
        if (group->isFixed || group->specialOrder >= 0 || !StoreDefs::timeWindowActive(group->time, now)) continue;
        const Store::GroupDataRef data = runningStock(*group, now);
        if (!data) continue;
        Section section{Section::Kind::Rotating, group->id.str(), group, {}};
        // The number left isn't looked at, so what is sold out stays in the section.
        for (const auto& [id, left] : data->items)
            if (const auto item = Store::itemFor(id); item && isListed(*item, includeIAP))
                section.items.push_back(item);
        // The id decides between items of equal order, which makes the result independent of the
        // order in the stock.
        std::ranges::sort(section.items, {}, [](const auto& item) { return std::pair(item->order, item->id.str()); });
        if (!section.items.empty()) sections.push_back(std::move(section));
    }
}

// Regroups the items of all fixed groups by category, so one section can hold items from several
// groups, and it has no group of its own.
void addCatalogue(std::vector<Section>& sections, const std::vector<GroupRef>& groups, bool includeIAP) {
    const auto defs = StoreDefs::instance();
    std::vector<Section> categories;
    for (const GroupRef& group : groups) {
        if (!group->isFixed) continue;
        for (const auto& known : defs->getStoreItems(group->id.view())) {
            const auto item = Store::itemFor(known->id.view());
            // Unknown categories are left out here, which the sort below relies on when it looks
            // up each category's order.
            if (!defs->categories.find(item->category.view())) continue;
            auto category = std::ranges::find(categories, item->category.view(), &Section::id);
            if (category == categories.end()) // also for what isn't listed now: the order stays the same
                category = categories.insert(category, {Section::Kind::Category, item->category.str(), nullptr, {}});
            if (isListed(*item, includeIAP)) category->items.push_back(item);
        }
    }
    // Categories of equal order stay as they were first met. The empty ones are dropped only after
    // this.
    std::ranges::stable_sort(categories, {},
                             [&defs](const Section& section) { return defs->categories[section.id]->order; });
    for (Section& category : categories)
        if (!category.items.empty()) sections.push_back(std::move(category));
}

int cached(const std::string& key, FunctionRef<int()> count) {
    ClientSession& session = UserManager::user->clientSession;
    // Asks whether there is a value, not whether it is above 0, so a count of 0 is remembered too
    // and not worked out again.
    if (!session.hasInt(key)) session.setInt(key, count());
    return session.getInt(key, 0);
}

} // namespace

// Global gathers the groups of all the other valid loops. A single loop gets its own groups and
// those of Meta: for City, that is City and Meta.
std::vector<GroupRef> GetActiveGroups(HubLoop loop) {
    std::vector<GroupRef> active;
    for (const auto& [id, group] : StoreDefs::instance()->groups) {
        const bool isOfLoop = loop == HubLoop::Global
                                  ? group->loop != HubLoop::Invalid && group->loop != HubLoop::Global
                                  : group->loop == HubLoop::Meta || group->loop == loop;
        if (isOfLoop && group->enabled == 1) active.push_back(group);
    }
    return active;
}

std::vector<Section> sectionsOf(HubLoop loop, bool includeIAP) {
    const std::vector<GroupRef> groups = GetActiveGroups(loop);
    // One time for all sections, so that a group can't close between two steps of the same list.
    const std::int64_t now = ServerClock::getOffsetNowSecs();
    std::vector<Section> sections;
    addSpecials(sections, groups, includeIAP, now);
    addRotating(sections, groups, includeIAP, now);
    addCatalogue(sections, groups, includeIAP);
    return sections;
}

// The callback returns true to go on; the first false ends the whole walk, not just its section.
// The flags only pick from the finished list, so leaving kinds out doesn't save building them.
void WalkStoreGroups(HubLoop loop, OnWalk callback, bool doFixedItems, bool doNonFixedItems, bool doSpecials,
                     bool includeIAP) {
    for (const Section& section : sectionsOf(loop, includeIAP)) {
        const bool isWanted = section.kind == Section::Kind::Special    ? doSpecials
                              : section.kind == Section::Kind::Rotating ? doNonFixedItems
                                                                        : doFixedItems;
        if (isWanted && !std::ranges::all_of(section.items, callback)) return;
    }
}

const char* unlockID(HubLoop loop) {
    // Loops other than City and Shooter, Meta and Global among them, share the last id.
    return loop == HubLoop::City ? "cs_store" : loop == HubLoop::Shooter ? "sh_store" : "ca_store";
}

bool IsUnlocked(HubLoop loop) {
    const auto* condition = CommonDefs::instance()->hubUnlocks.find(unlockID(loop));
    // A store without an unlock condition is open.
    return !condition || ConditionChecks::meetsRequirementsOr(condition->tests);
}

// ---- news

int GetNumberOfItemsOnSale_Safe(HubLoop loop, bool fixedItems, bool nonFixedItems, bool includeIAP) {
    return cached(salesKey(loop, fixedItems, nonFixedItems, includeIAP), [&] {
        int count = 0;
        const auto onSale = [&count](const StoreDefs::ItemRef& item) {
            // Counts only items whose itemOverride names a known store item. Returning true
            // afterwards keeps the walk going to the end.
            count += StoreDefs::instance()->getStoreItem(item->itemOverride.view()) != nullptr;
            return true;
        };
        // Offers are left out because GetNumberOfSpecialGroups_Safe counts them, and
        // CheckIfUnviewedStoreSales adds the two.
        WalkStoreGroups(loop, onSale, fixedItems, nonFixedItems, false, includeIAP);
        return count;
    });
}

int GetNumberOfSpecialGroups_Safe(HubLoop loop) {
    // addSpecials makes one section for each offer it shows, so counting sections counts groups.
    return cached(specialsKey(loop),
                  [loop] { return int(std::ranges::count(sectionsOf(loop), Section::Kind::Special, &Section::kind)); });
}

bool CheckIfUnviewedStoreSales(HubLoop loop) {
    // The mark and the lock come first, so nothing is counted for a store that was already seen or
    // is still closed.
    if (UserManager::user->clientSession.getInt(viewedKey(loop), 0) > 0 || !IsUnlocked(loop)) return false;
    // What can't be bought here is no news.
    return GetNumberOfItemsOnSale_Safe(loop, true, true, false) + GetNumberOfSpecialGroups_Safe(loop) > 0;
}

// The mark holds until forgetViewed removes it, which Store::onNews asks for when a group has a
// new opening.
void SetViewedStoreSales(HubLoop loop) { UserManager::user->clientSession.setInt(viewedKey(loop), 1); }

void forgetCounts() {
    ClientSession& session = UserManager::user->clientSession;
    // These are the keys that CheckIfUnviewedStoreSales reads, with the same flags; the two places
    // have to change together.
    for (const HubLoop loop : kLoops)
        for (const std::string& key : {salesKey(loop, true, true, false), specialsKey(loop)}) session.forgetInt(key);
}

void forgetViewed(std::string_view groupID) {
    // Clears the mark of each loop that shows the group: for a Meta group all five, for a City
    // group City and Global. A disabled group clears none.
    for (const HubLoop loop : kLoops)
        if (std::ranges::any_of(GetActiveGroups(loop), [groupID](const auto& group) { return group->id == groupID; }))
            UserManager::user->clientSession.forgetInt(viewedKey(loop));
}

} // namespace ZOL::StoreInfoUtil
