// What the server needs to run a battle again and to compare it with how it went here.
#include "battle/sim/BattleUtils.h"
#include "battle/sim/DbgReplaySeq.h"
#include "core/Digest.h"
#include "core/KVR.h"
#include "core/Pack.h"
#include "defs/BattleDefs.h"
#include "rules/BattleResult.h"

namespace ZOLBattle {

// The buffer can be longer than what was written, so it is cut to the length. The view owns
// nothing: a temporary array may be passed only if the view is used up within the same expression,
// as it is below.
static ByteView written(const ByteArray& bytes) {
    return bytes.getRawBuffer().first(static_cast<std::size_t>(bytes.Length()));
}

// Works on a clone, so the running simulation keeps its own settings. The rerun is marked as a
// verification and neither pauses between waves nor records a replay.
static ObjectRef paramsOfRerun(const BattleSim& sim) {
    BattleRunParams params = sim._runParams.clone();
    params._pauseOnWaveChange = false;
    params._verify = true;
    params._dbgReplayRecord = false;
    params._verifyAllFrames = false;
    params._cu = sim._cu;
    params._env = KVR::envVars().get("kEnvironment").as<Text>();
    params._clienTOC = KVR::envVars().get("toc").as<Text>();
    return params.serialize();
}

// Frame and bytes are taken from the same state, so a rerun up to that frame can be compared with
// them. The simulation's list of user actions must exist. The token stays null until
// _updateVerifyObjServerToken() fills it in.
ObjectRef BattleUtils::createVerifyObj(BattleSim& sim, const BattleState* bstate, bool isUserAttacker,
                                       bool sampledReplay) {
    const BattleState& state = bstate ? *bstate : sim.getCurState();
    const ObjectRef verifyObj = ASObject::make(
        {{"battleParams", paramsOfRerun(sim)},
         {"battleActions", ASObject::make({{"userActions", BattleActionFrame::encodeList(*sim._userPlayerActions)},
                                           {"localActions", BattleActionFrame::encodeList(sim._localActions)}})},
         {"verifyFrame", state._curFrame},
         {"verifyData", Util::Base64encodeToString(written(state.serializeBytes()), true)},
         {"battleVer", BattleDefs::kClientBattleVersion},
         {"battleRes", bstate ? Value(state.buildUserResult(isUserAttacker).encodeObj({}, {})) : Value()},
         {"token", Value()}});
    // Compressed first, then turned into text.
    if (sampledReplay && sim._dbgReplaySeq)
        verifyObj->put("dbgReplay",
                       Util::Base64encodeToString(Util::deflateGZIP(written(sim._dbgReplaySeq->getBytes()))));
    return verifyObj;
}

void BattleUtils::_updateVerifyObjServerToken(ASObject& verifyObj, const ObjectRef& serverToken) {
    verifyObj.put("token", serverToken);
    if (serverToken->get("id").isNull()) return;
    const std::string id = serverToken->get("id").as<std::string>();
    // The result is decoded and encoded again to take in the id and the hash. The hash is made
    // from the Base64 text of "verifyData", not from the bytes behind it.
    BattleResult result;
    result.decodeObj(verifyObj.get("battleRes").object());
    verifyObj.put("battleRes", result.encodeObj(Util::MD5Hash(verifyObj.get("verifyData").as<std::string>()), id));
    // createVerifyObj() does not put the stats in, so they must be added before this call to be
    // hashed. Stats of "{}" with the id "7" give the hash of "{}7".
    if (const Value stats = verifyObj.get("questStats"); stats.isText())
        verifyObj.put("questHash", Util::MD5Hash(std::string(stats.text()) + id));
}

} // namespace ZOLBattle
