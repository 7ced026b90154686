// What the server hears of a mission: its start, its end or that it was given up, with the recording.
#include "client/Jobs.h"
#include "core/Log.h"
#include "core/Pack.h"
#include "core/WhileAlive.h"
#include "defs/RewardContext.h"
#include "net/ServerClock.h"
#include "platform/engine/MainThread.h"
#include "player/ShooterUser.h"
#include "player/UserManager.h"
#include "shooter/mission/Conditions.h"
#include "shooter/mission/ShooterManager.h"
#include "shooter/player/ShooterPlayer.h"
#include "shooter/player/WeaponEquip.h"
#include "shooter/targets/Target.h"

#include <stdexcept>

namespace ZOL {

namespace {

constexpr const char *kStartError = "Error Starting Shooter", *kEndError = "Error Finishing Shooter";

// Outlives the mission, which may be closed at once.
ClientCore::Jobs& packing() {
    static ClientCore::Jobs jobs("recordings");
    return jobs;
}

std::string answerOf(const Value& res) { return res.isObject() ? res.object()->get("res").ToString() : std::string(); }

} // namespace

// No Error: those are caught where a mission can go on without what is broken.
void ShooterManager::fail(const std::string& message) { throw std::runtime_error(message); }

void ShooterManager::_startShootServer() {
    const auto onAnswer = [](GatewayCall&, const Value& res) {
        if (answerOf(res) == "ok") return;
        Log::Error("Shooter Start Error: " + answerOf(res));
        fail(kStartError);
    };
    const auto onFail = [](GatewayCall&, const Value&) { fail(kStartError); };
    if (isDebugMission)
        Gateway::instance()->callAsUser("shooter/debugStartShoot", {{"missionID", curMission->id}}, onAnswer, onFail);
    else
        Gateway::instance()->callAsUser("shooter/startShoot",
                                        {{"campaignID", curCampaign->id}, {"clientTime", startTime}}, onAnswer, onFail);
}

// ---- recording

void ShooterManager::_recordFrame() {
    ShootFrame& frame = _getFrame();
    frame.states.reserve(players.size() + targets.size());
    for (const ShooterPlayer* player : players) frame.states.push_back(player->Serialize());
    for (const Target* target : targets) frame.states.push_back(target->Serialize());
    if (!hasRecordedFrame()) {
        ShootAction_Init start{
            .hasHorde = curMission->hordeEnabled, .isRetry = isRetry, .hasTrialWeapon = trialWeaponData != nullptr};
        if (!trialWeaponData)
            for (const auto& weapon : thisPlayer->weapons) start.equippedWeapons.push_back(weapon->weaponData->id);
        for (const auto& piece : thisPlayer->armor) start.equippedArmor.push_back(piece->id);
        frame.actions.emplace_back(std::move(start));
    }
    closeFrame(totalTime);
    needRecordFrame = false;
    _timeToNextRecord = defs->frameInterval;
}

void ShooterManager::_recordFinalFrame(std::int32_t starRating, bool won) {
    using Reason = ShooterConditions::ConditionReason;
    ShootAction_EndResult end{
        .didWin = won, .stars = static_cast<std::uint8_t>(starRating), .timeTaken = realTotalTime};
    for (const auto& weapon : thisPlayer->weapons) {
        end.statDelta.push_back(weapon->stats);
        weapon->weaponData->stats.mergeIntoThis(weapon->stats);
    }
    if (!won) {
        end.lossReason = enumOf(lossReason).nameOf(lossReason);
        if (lossReason == Reason::PlayerDead) {
            const auto* killer = dynamic_cast<const Target*>(thisPlayer->myKiller);
            end.lossReasonDetail = killer ? killer->targetDef->id.str() : "UNKNOWN";
        }
    }
    _getFrame().actions.emplace_back(std::move(end));
    _recordFrame();
}

// ---- the end

void ShooterManager::_onBeginFinish(bool won) {
    const std::int32_t stars = calculateStarRating(won);
    _notifyEvents();
    _recordFinalFrame(stars, won);
    _sendReplay(isDebugMission ? "shooter/debugEndShoot" : "shooter/endShoot", true);

    const std::int64_t now = ServerClock::getOffsetNowSecs();
    ShooterUser& user = *UserManager::shUser();
    const std::string id = curCampaign->id;
    auto record = user.missionsData[id];
    if (!record) record = user.missionsData.put(id, std::make_shared<UserMissionData>(id));
    record->countMission(won, static_cast<std::uint8_t>(stars), curCampaign->dailyMaxAttemps > 0, now,
                         defs->dailyMissionUTCOffsetSeconds);
    user.lastMissionResults = ASObject::make({{"id", id}, {"won", won ? 1 : 0}, {"stars", stars}});
}

void ShooterManager::Forfiet() {
    const bool isOver = _curState >= State::FinishingWin; // and the server knows
    _curState = State::Finished;
    if (isOver || !thisPlayer) return; // or it hasn't begun
    _recordFinalFrame(calculateStarRating(false), false);
    _sendReplay(isDebugMission ? "shooter/debugForfeitShoot" : "shooter/forfeitShoot", false);
}

// It takes a while to pack, and this is the frame in which the last shot has fallen: so that happens on the side.
void ShooterManager::_sendReplay(const char* command, bool needsAnswer) {
    Gateway::CompleteCallback onAnswer, onFail;
    if (needsAnswer) {
        onAnswer = whileAlive(this, [this](GatewayCall&, const Value& res) { _onEndSuccess(res); });
        onFail = [](GatewayCall&, const Value&) { fail(kEndError); };
    }
    packing().add([=, bytes = recording().toArray()] {
        const auto length = static_cast<std::int32_t>(bytes.size());
        const std::string data = Util::Base64encodeToString(bytes, true, true);
        engine::callOnMainThread([=] {
            if (Gateway* gateway = Gateway::instance())
                gateway->callAsUser(command, {{"data", data}, {"length", length}}, onAnswer, onFail);
        });
    });
}

void ShooterManager::finishPacking() { packing().finish(); }

void ShooterManager::_onEndSuccess(const Value& res) {
    result = std::make_shared<ShootResult>();
    if (answerOf(res) != "ok") {
        Log::Error("Shooter End Error: " + answerOf(res));
        fail(kEndError);
    }
    const Value& reward = res.object()->get("reward");
    if (!reward.isObject()) return;
    result->rewardSummary = std::make_shared<RewardSummary>(reward.object());
    RewardContext context;
    if (!trialWeaponData) context.weaponsData = _equippedWeaponData;
    context.armorsData = _equippedArmorData;
    UserManager::instance()->applyRewardSummary(*result->rewardSummary, &context);
}

} // namespace ZOL
