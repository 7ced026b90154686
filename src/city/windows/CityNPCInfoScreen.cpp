#include "city/windows/CityNPCInfoScreen.h"

#include "core/Reflect.h"
#include "ui/LocaleManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

namespace ZOL {

SCREEN_TYPE(CityNPCInfoScreen);
DESCRIBE(CityNPCInfoScreen::CityNPCScreenParams, FIELD(npc));

std::shared_ptr<CityNPCInfoScreen> CityNPCInfoScreen::factory(NpcUnit& unit) {
    return UIUtil::createScreen<CityNPCInfoScreen>("UI/CS_Modal_NPCInfo.swf:CS_Modal_NPCInfo", true,
                                                   {.unit = &unit, .npc = unit.npcDef ? unit.npcDef->id : ""});
}

void CityNPCInfoScreen::onMovieLoaded() {
    const auto& own = params<CityNPCScreenParams>();
    const NpcDef* npc = cityDefs().npcDefs.find(own.npc);
    UIUtil::setUITextMultiline(_movie, "content/info_txt", true);
    if (npc) {
        UIUtil::setUIText(_movie, "content/occinfo_txt", LocaleManager::text(npc->occupation));
        UIUtil::setUIText(_movie, "content/info_txt", LocaleManager::text(npc->desc));
        UIUtil::setUIText(_movie, "content/agenum_txt", std::to_string(npc->age));
    }
    _model = VillagerScreenUtil::loadVillagerModel(own.unit.get(), find("anchor"),
                                                   cityDefs().workerViewInfo.find("default"));
    openWindow(npc ? LocaleManager::text(npc->name) : "");
}

void CityNPCInfoScreen::onUpdate(float dt) {
    if (_model) _model->update(dt);
}

} // namespace ZOL
