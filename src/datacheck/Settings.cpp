#include "datacheck/Areas.h"
#include "datacheck/Names.h"
#include "datacheck/Tests.h"
#include "defs/CommonDefs.h"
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
                              {"supportedLanguages.*.code", {needed(), in("text")}},
                              {"supportedLanguages.*.defaultCountry", {in("country")}}});
    data.check("leaderboards.jsn", {{"leaderboards.*.rewards|milestone[*].id", {needed(), in("reward")}}});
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
