// The player's last battles, as the server remembers them. They are fetched when somebody wants to see them.
#pragma once

#include "core/ASObject.h"
#include "core/Reflected.h"
#include "core/Text.h"

#include <functional>
#include <memory>
#include <vector>

namespace ZOL {

using namespace QuenCore;

class BattleLogItem {
public:
    void deserialize(const ASObject& o);

    Text userID, defID, battleID;
    std::int64_t time = 0;

    REFLECTED(BattleLogItem);
};

class BattleLog : public std::enable_shared_from_this<BattleLog> {
public:
    // Asks the server, unless it does so already or has done a moment ago. Whether it was asked.
    bool refresh();

    std::vector<BattleLogItem> logItems; // newest first
    std::function<void(BattleLog&)> onLogItemsRefreshed;

private:
    void onReply(const Value& reply);

    std::int64_t _lastLogRetrieveTime = 0; // device clock, s
    bool _retrieveingLog = false;
};

} // namespace ZOL
