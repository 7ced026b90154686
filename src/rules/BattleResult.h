// How a battle ended for the user.
#pragma once

#include "core/ASObject.h"
#include "core/Namespaces.h"

#include <cstdint>
#include <optional>
#include <string>

namespace ZOLBattle {

class BattleResult {
public:
    // The hashes go into the check value "v" by which the server recognises a tampered result.
    ObjectRef encodeObj(const std::optional<std::string>& extHash, const std::optional<std::string>& extHash2) const;
    void decodeObj(const ASObject* o); // null changes nothing
    bool operator==(const BattleResult&) const = default;

    bool won = false;
    std::int32_t numStars = 0;    // 0 to 3
    std::int32_t rawStarsVal = 0; // a BattleState::Stars value
    bool timeover = false;
    bool draw = false;
};

} // namespace ZOLBattle
