/*
 * Turns a battle's result into an object for the server and back. Encoding adds a hash over all
 * the fields and two outside hashes; decoding reads the fields without looking at that hash.
 */
#include "rules/BattleResult.h"

#include "core/Digest.h"

namespace ZOLBattle {

ObjectRef BattleResult::encodeObj(const std::optional<std::string>& extHash,
                                  const std::optional<std::string>& extHash2) const {
    const auto digit = [](bool flag) { return flag ? "1" : "0"; };
    const std::string none = "none"; // the server's word for a hash that isn't there
    // Order and spelling are part of the check, so a change here alters every hash. A win with
    // three stars, raw value 32 and no hashes gives "1none33200none".
    const std::string checked = digit(won) + extHash.value_or(none) + std::to_string(numStars) +
                                std::to_string(rawStarsVal) + digit(timeover) + digit(draw) + extHash2.value_or(none);
    return ASObject::make({{"won", won ? 1 : 0},
                           {"stars", numStars},
                           {"rawstars", rawStarsVal},
                           {"timeover", timeover ? 1 : 0},
                           {"draw", draw ? 1 : 0},
                           {"v", Util::MD5Hash(checked)}});
}

// A field that is missing is set to 0 or false; it doesn't keep its former value.
void BattleResult::decodeObj(const ASObject* o) {
    if (!o) return;
    won = o->getInteger("won", 0) != 0;
    numStars = o->getInteger("stars", 0);
    rawStarsVal = o->getInteger("rawstars", 0);
    timeover = o->getInteger("timeover", 0) != 0;
    draw = o->getInteger("draw", 0) != 0;
}

} // namespace ZOLBattle
