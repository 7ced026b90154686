#include "player/User.h"

#include "core/ASArray.h"
#include "core/Errors.h"
#include "core/Log.h"
#include "core/Reflect.h"
#include "core/Round.h"
#include "defs/CommonDefs.h"
#include "net/Gateway.h"
#include "player/BattleCards.h"
#include "player/BattleLog.h"
#include "player/BattlePVPEvent.h"
#include "player/BattleUserStore.h"
#include "player/Inventory.h"
#include "player/ShooterUser.h"
#include "rules/BattleMissionData.h"

#include <cmath>

namespace ZOL {

namespace {

constexpr std::int64_t kReviewPause = 2 * 86'400; // s

std::int64_t scaled(std::int64_t score, float CommonDefs::*modifier) {
    const std::shared_ptr<CommonDefs> defs = CommonDefs::instance();
    return Round::down<std::int64_t>(float(score) * (defs ? defs.get()->*modifier : 1));
}

std::string textOf(const ASObject& object, std::string_view key) {
    return object.get(key).isText() ? std::string(object.get(key).text()) : "";
}

} // namespace

// What the login may set by name, and what the data's requirements may look at besides.
DESCRIBE(User, PROPERTY(userID, userID), PROPERTY(teamXP, teamXP), PROPERTY(cookies, getCookies),
         PROPERTY(clanID, getClanID), FIELD(name), FIELD(installTime), FIELD(lastLogin), FIELD(vipLvl),
         FIELD(lastBattleData), FIELD(attribution), FIELD(initialLoop), FIELD(lastReviewRequest), FIELD(usdSpent),
         FIELD(caMetaScore), FIELD(csMetaScore), FIELD(shMetaScore), FIELD(totalMetaScore));

User::User()
    : shUser(std::make_shared<ShooterUser>()), battleUserStore(std::make_shared<BattleUserStore>()),
      battlePvpEvent(std::make_shared<BattlePVPEvent>()) {}

void User::initData(const ObjectRef& obj) {
    serverObj = obj;
    const Value& detailsValue = obj->get("userDetails");
    if (!detailsValue.isObject()) throw KeyNotFoundError("the user record has no \"userDetails\"");
    const ASObject& details = *detailsValue.object();
    _userID = textOf(details, "user");
    _linkedID = textOf(details, "linkedUser");
    Json::reflectJson(details, *this);
    currency = ZOLCore::CurrencyData::createFromObject(&details);
    clanID = textOf(details, "clanID");
    battleLog = std::make_shared<BattleLog>();
    if (const Value& missions = obj->get("battleMission"); missions.isObject())
        for (const auto& [id, record] : *missions.object())
            if (record.isObject())
                battleMissionData.put(std::string(id),
                                      std::make_shared<BattleMissionData>(std::string(id), *record.object()));
    const Value &store = obj->get("battleStore"), &cards = obj->get("battleCards");
    if (store.isObject() && cards.isObject()) {
        battleCards = std::make_shared<BattleCards>();
        battleCards->setFromJsonObj(cards.object(), store.as<ObjectRef>());
        battleUserStore->setFromJsonObj(*store.object());
    }
    if (obj->get("battleEvent").isObject()) battlePvpEvent->initFromServer(*obj->get("battleEvent").object());
    rbandStore = {};
    rbandStore.setFromObject(obj->get("rband").isObject() ? obj->get("rband").object() : nullptr);
    if (obj->get("cookies").isObject()) {
        cookies = obj->get("cookies").as<ObjectRef>();
        cookies->delete_("user");
        cookies->delete_("type");
    }
    shUser->initData(*obj);
    lastLogin = details.getLong("lastLogin", -1);
    if (obj->get("popups").isArray())
        seenPopups = details.get("seenPopups").isArray() ? details.get("seenPopups").as<ArrayRef>() : ASArray::make();
}

void User::postInit() {
    inventory = std::make_shared<Inventory>();
    if (const Value& items = serverObj->get("inventory"); items.isObject())
        inventory->setFromJSONObject(*items.object());
    if (!battleCards) {
        Log::Error("the player has no cards");
        battleCards = std::make_shared<BattleCards>(); // to collect some in
    }
    battleCards->loadDeck(battleCards->getCurrentDeckID());
    shUser->postInit();
    onPostInit(*this); // an error ends the start: half a record would reach the server as the truth
}

const TeamLevel* User::getTeamLevel() const {
    const std::shared_ptr<CommonDefs> defs = CommonDefs::instance();
    return defs ? TeamLevel::getTeamLevel(teamXP(), defs->teamLevels) : nullptr;
}

std::int32_t User::getTeamLevelAsInt() const {
    const TeamLevel* level = getTeamLevel();
    return level ? level->level + 1 : 1;
}

// ---- meta scores

std::int64_t User::getScaledCityMetaScore() const { return scaled(csMetaScore, &CommonDefs::csMetaScoreModifier); }
std::int64_t User::getScaledShooterMetaScore() const { return scaled(shMetaScore, &CommonDefs::shMetaScoreModifier); }
std::int64_t User::getScaledCombatMetaScore() const { return scaled(caMetaScore, &CommonDefs::caMetaScoreModifier); }

void User::setCityMetaScore(std::int64_t score) {
    csMetaScore = score;
    _evalTotalMetaScore();
}
void User::setShooterMetaScore(std::int64_t score) {
    shMetaScore = score;
    _evalTotalMetaScore();
}
void User::setCombatMetaScore(std::int64_t score) {
    caMetaScore = score;
    _evalTotalMetaScore();
}
void User::_evalTotalMetaScore() {
    totalMetaScore = getScaledCityMetaScore() + getScaledShooterMetaScore() + getScaledCombatMetaScore();
}

// ---- flags

void User::addCookie(std::string_view cookie) { cookies->add(cookie, ServerClock::getOffsetNowFrame()); }

bool User::reviewRequestIsCooling() const { return ServerClock::getOffsetNowSecs() - lastReviewRequest < kReviewPause; }

void User::addSeenPopup(const std::string& popupId) {
    if (hasSeenPopup(popupId)) return;
    seenPopups->push(popupId);
    if (Gateway* gateway = Gateway::instance()) gateway->callAsUser("user/addSeenPopup", {{"seenPopup", popupId}});
}

} // namespace ZOL
