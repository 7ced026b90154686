#include "datacheck/Areas.h"
#include "datacheck/Tests.h"
#include "defs/CommonDefs.h"

namespace datacheck {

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
}

void checkNewPlayers(DataCheck& data) {
    data.check("resets/default.jsn", {{"userDetails", {needed()}},
                                      {"battleCards.*", {keyIn("unit")}},
                                      {"battleStore.deck0|deck1|deck2|deck3[*]", {in("unit")}},
                                      {"inventory.items.*", {keyIn("item")}},
                                      {"shooter.*.weapon", {in("weapon")}},
                                      {"shooter.*.armor", {in("armor")}}});
}

} // namespace datacheck
