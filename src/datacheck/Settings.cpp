#include "core/Convert.h"
#include "core/Pattern.h"
#include "core/Reflect.h"
#include "datacheck/Areas.h"
#include "datacheck/Names.h"
#include "datacheck/Tests.h"
#include "defs/CommonDefs.h"
#include "defs/LeaderboardDefs.h"
#include "defs/StoreDefs.h"
#include "defs/UnitDefs.h"

#include <algorithm>

namespace datacheck {

namespace {

// What the card has been improved to.
std::string cardFault(const Place& place, DataCheck& data) {
    const std::int32_t evolution = place.value->isObject() ? place.value->object()->getInteger("evo", 0) : 0;
    const bool isKnown = data.set->unitDefs->getUnitEvolutionDef(place.key, evolution);
    return isKnown ? "" : "has no evolution " + std::to_string(evolution);
}

// Prizes are found by the key, and their window names the event.
std::string isEvent(const Place& place, DataCheck& data) {
    const ASObject& board = *place.value->object();
    if (board.get("id") != Value(place.key)) return "its \"id\" isn't its key";
    const std::string heading = "lb_" + std::string(place.key) + "_reward";
    return board.get("rewards").isNull() || data.has("text", heading) ? "" : "there is no text \"" + heading + '"';
}

std::string isExpression(const Place& place, DataCheck&) {
    try {
        const Pattern word(place.value->ToString());
        return "";
    } catch (const Error& error) {
        return error.text();
    }
}

// Those that can be chosen are those with texts.
std::string haveTexts(const Place& place, DataCheck& data) {
    std::set<std::string> offered;
    for (const auto& [code, language] : *place.value->object())
        if (language.isObject() && Convert::toBool(language.object()->get("translate")))
            offered.insert("locale/" + std::string(code) + ".jsn");
    const std::vector<std::string> files = data.filesIn("locale");
    return offered == std::set(files.begin(), files.end()) ? "" : "its rows aren't the folders of locale";
}

// Windows are counted by weekdays: one that doesn't fit begins anew meanwhile, or never.
std::string isOpenOnce(const Place& place, DataCheck&) {
    ZOL::TimeWindow time;
    Json::reflectJson(*place.value->object(), time);
    const bool isOnce = ZOL::StoreDefs::getDayOpenTime(time, time.endTime - 1) == time.startTime &&
                        ZOL::StoreDefs::getCloseTime(time, time.startTime) == time.endTime;
    return time.startTime == 0 || isOnce ? "" : "isn't open once, from \"startTime\" to \"endTime\"";
}

// Which the game only carries: for the server, for other platforms, or for parts of the city that there aren't.
constexpr std::string_view kCarriedOnly[] = {"apple",
                                             "iosAppStoreURL",
                                             "rotationInterval",
                                             "pack",
                                             "launchReminderDays",
                                             "maxMemSize",
                                             "md5VerifyBackgroundDownloads",
                                             "minDaysBetweenRequests",
                                             "maxRequestAge",
                                             "maxPendingRequests",
                                             "cycleGenMax",
                                             "cityZoomLevel",
                                             "regionZoomLevel",
                                             "propMeshPath",
                                             "meshLinkNudge",
                                             "villagerTextureSize",
                                             "villagerTextureMapSize",
                                             "villagerTextureMapMips",
                                             "villagerTextureMapPacked"};

void findForgotten(DataCheck& data, const std::string& file, const std::string& path, const Value& value,
                   const NameSet& forgotten) {
    if (value.isArray())
        for (const Value& element : *value.array()) findForgotten(data, file, path + "[]", element, forgotten);
    if (!value.isObject()) return;
    for (const auto& [key, inner] : *value.object()) {
        const std::string place = (path.empty() ? "" : path + ".") + std::string(key);
        if (forgotten.contains(std::string_view(key)) && !std::ranges::count(kCarriedOnly, std::string_view(key)))
            data.fault(file, place, "is read, and nothing uses it");
        findForgotten(data, file, place, inner, forgotten);
    }
}

} // namespace

// Whoever sets such a value sees no change.
void checkForgotten(DataCheck& data) {
    const NameSet forgotten = *namesInSources("forgotten key");
    for (const std::string file : {"city.jsn", "common.jsn", "shooter.jsn", "store.jsn"})
        if (const ObjectRef all = data.file(file)) findForgotten(data, file, "", all, forgotten);
}

void checkSettings(DataCheck& data) {
    data.read("common.jsn", [](ASObject& json) { ZOL::CommonDefs().setFromJSONObject(json); },
              {"chatDefs", "clanDefs", "rewards", "rewardDefs", "softCurrencyRanges", "hubUnlocks", "CtaConditions",
               "common", "common.rarityDefArray", "localNotifications", "scriptedTests", "textureSettings"});
    data.check("common.jsn", {{"rewards.*.*", {keyOneOf({"content", "cont", "tests", "tableChance"})}},
                              {"rewards.*.content.*.*.*", {keyOneOf({"min", "max", "weight", "order"}), atLeast(0)}},
                              {"rewards.*.content.items.*", {keyIn("item")}},
                              {"rewards.*.content.cards.*", {keyIn("unit")}},
                              {"rewards.*.content.tables.*", {keyIn("reward table")}},
                              {"softCurrencyRanges.*", {rising("amt"), rising("gems")}},
                              {"teamLevels", {needed(), rising("xp")}},
                              {"common.rarityDefArray", {needed()}},
                              {"common.rarityDefArray[*].name", {needed(), in("text")}},
                              {"buttonSounds.*", {in("sound")}},
                              {"localNotifications[*].bodyMessageLocaleId", {needed(), in("text")}},
                              {"profanities[*]", {Test(isExpression)}}, // or nobody can start
                              {"supportedLanguages", {Test(haveTexts)}},
                              {"countryDefs.*.code", {needed(), in("text")}},
                              {"supportedLanguages.*.code", {needed(), in("text")}},
                              {"supportedLanguages.*.defaultCountry", {in("country")}}});
    data.check("leaderboards.jsn",
               {{"leaderboards.*", {Test(isEvent)}},
                {"leaderboards.*.group",
                 {needed(), oneOf({ZOL::LeaderboardDefs::kGroup_CAPVPVP, ZOL::LeaderboardDefs::kGroup_CAPVMilestone,
                                   ZOL::LeaderboardDefs::kGroup_TieredSpender})}},
                {"leaderboards.*.time", {needed(), Test(isOpenOnce)}},
                {"leaderboards.*.rewards|milestone[*].id", {needed(), in("reward")}}});
    data.check("anims.jsn", {{"events.*.*.sound[*].def", {needed(), in("sound")}},
                             {"events.*.*.effect[*].def", {needed(), effect()}}});
}

void checkNewPlayers(DataCheck& data) {
    data.check("resets/default.jsn", {{"userDetails", {needed()}}});
    for (const std::string& file : data.filesIn("resets"))
        data.check(file, {{"battleCards.*", {keyIn("unit"), Test(cardFault)}},
                          {"battleStore.deck0|deck1|deck2|deck3[*]", {in("unit")}},
                          {"battleMission.*", {keyIn("mission")}},
                          {"shootMission.*", {keyIn("shooter mission")}},
                          {"inventory.items.*", {keyIn("item")}},
                          {"shooter.*.weapon", {in("weapon")}},
                          {"shooter.*.armor", {in("armor")}}});
}

} // namespace datacheck
