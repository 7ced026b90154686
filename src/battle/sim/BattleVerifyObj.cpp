// What the server needs to run a battle again and to compare it with how it went here.
#include "battle/sim/BattleUtils.h"
#include "battle/sim/DbgReplaySeq.h"
#include "core/Digest.h"
#include "core/KVR.h"
#include "core/Pack.h"
#include "defs/BattleDefs.h"
#include "rules/BattleResult.h"

namespace ZOLBattle {

static ByteView written(const ByteArray& bytes) {
    return bytes.getRawBuffer().first(static_cast<std::size_t>(bytes.Length()));
}

static ObjectRef paramsOfRerun(const BattleSim& sim, bool verifyAllFrames) {
    BattleRunParams params = sim._runParams.clone();
    params._pauseOnWaveChange = false;
    params._verify = true;
    params._dbgReplayRecord = false;
    params._verifyAllFrames = verifyAllFrames;
    params._cu = sim._cu;
    params._env = KVR::envVars().get("kEnvironment").as<Text>();
    params._clienTOC = KVR::envVars().get("toc").as<Text>();
    return params.serialize();
}

// Only with the server's token the result's check value proves which battle it belongs to.
static ObjectRef resultOf(const BattleState& state, bool isUserAttacker, const ASObject* serverToken,
                          const std::string& verifyData) {
    const BattleResult result = state.buildUserResult(isUserAttacker);
    const Text tokenID = serverToken ? serverToken->get("id").as<Text>() : Text();
    return tokenID.isNull() ? result.encodeObj({}, {}) : result.encodeObj(Util::MD5Hash(verifyData), tokenID.str());
}

ObjectRef BattleUtils::createVerifyObj(BattleSim& sim, const BattleState* bstate, bool isUserAttacker,
                                       const ObjectRef& serverToken, bool verifyAllFrames, bool sampledReplay,
                                       ObjectRef verifyObj) {
    const BattleState& state = bstate ? *bstate : sim.getCurState();
    const std::string verifyData = Util::Base64encodeToString(written(state.serializeBytes()), true);
    if (!verifyObj) verifyObj = ASObject::make();
    verifyObj->put("battleParams", paramsOfRerun(sim, verifyAllFrames));
    verifyObj->put("battleActions",
                   ASObject::make({{"userActions", BattleActionFrame::encodeList(*sim._userPlayerActions)},
                                   {"localActions", BattleActionFrame::encodeList(sim._localActions)}}));
    verifyObj->put("verifyFrame", state._curFrame);
    verifyObj->put("verifyData", verifyData);
    verifyObj->put("battleVer", BattleDefs::kClientBattleVersion);
    verifyObj->put("battleRes",
                   bstate ? Value(resultOf(state, isUserAttacker, serverToken.get(), verifyData)) : Value());
    verifyObj->put("token", serverToken);
    if (sampledReplay && sim._dbgReplaySeq)
        verifyObj->put("dbgReplay",
                       Util::Base64encodeToString(Util::deflateGZIP(written(sim._dbgReplaySeq->getBytes()))));
    return verifyObj;
}

} // namespace ZOLBattle
