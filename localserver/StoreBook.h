// What the store's changing groups have for one account. The records are those of the login reply: how many of each
// item are left, and since when. They stay the same for a whole opening.
#pragma once

#include "localserver/Player.h"
#include "rules/StoreStock.h"

namespace localserver {

struct Session;

class StoreBook {
public:
    StoreBook(Server& server, const std::string& account, const Player& player);
    void save() const;

    // New stock for each group whose opening is another one by now.
    bool update();
    std::int64_t nextChange() const { return ZOL::nextStoreChange(store_, now_); } // s
    // Clients may have counted a purchase in the goods of before.
    bool hasJustChanged(const ZOL::StoreGroup& group) const;

    // Refused when there are too few. For a while it may be what has just closed: if the purchase was on its way, or if
    // the new goods don't have it.
    void take(const ZOL::StoreGroup& group, const ZOL::StoreItem& item, std::int64_t count, const Session& buyer);

    const QuenCore::ObjectRef& groups() const { return groups_; } // as clients take them

private:
    QuenCore::ObjectRef stockFor(const ZOL::StoreGroup& group, const ZOL::StoreOpening& opening);

    Server& server_;
    const std::string account_;
    const Player& player_;
    const ZOL::StoreDefs& store_;
    const std::int64_t now_; // s
    QuenCore::ObjectRef groups_, former_;
};

// As the store sells it to this player now; refused when it doesn't.
ZOL::StoreDefs::ItemRef soldItem(const Definitions& definitions, const Player& player, const std::string& id);

} // namespace localserver
