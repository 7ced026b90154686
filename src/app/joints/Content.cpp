#include "app/Game.h"
#include "app/joints/Joints.h"
#include "battle/sim/BattleUtils.h"
#include "client/Loader.h"
#include "content/LoadProxy.h"
#include "content/QUENTextureManager.h"
#include "core/KVR.h"
#include "defs/BattleDefs.h"
#include "defs/CommonDefs.h"
#include "defs/DataDefs.h"
#include "defs/InventoryDefs.h"
#include "defs/UnitDefs.h"
#include "hub/NotificationManager.h"
#include "render/GameAudioManager.h"
#include "social/Profanity.h"
#include "ui/LocaleManager.h"

namespace ZOL::Joints {

namespace {

// The common settings come first and have what the platform changes in the textures.
void readTextures() {
    const auto textureSettings = std::make_shared<ObjectRef>();
    LoadProxy::reader("common").add([textureSettings](const ObjectRef& data) {
        const Value platforms = data->get("textureSettings");
        const std::string platform = KVR::envVars().get("platform").ToString(); // the login has named it
        *textureSettings = platforms.isObject() ? Value(platforms.object()->get(platform)).object() : nullptr;
    });
    LoadProxy::reader("textures").add([textureSettings](const ObjectRef& textures) {
        QUENTextureManager::instance()->initializeTextureDefs(*textures, textureSettings->get());
    });
}

} // namespace

void fillContent() {
    CommonDefs::onProfanities = [](const std::vector<std::string>& words) { Profanity::instance()->init(words); };
    // Until the settings have come: whoever starts without a network reads it soon.
    Game::makeManagers.add(
        [](ClientCore::Globals&) { ClientCore::Loader::maxRetriesConfig = CommonDefs().maxConnectionRetries; });
    CommonDefs::onMaxConnectionRetries = [](std::int32_t retries) { ClientCore::Loader::maxRetriesConfig = retries; };
    LoadProxy::prepareData.add([](ZOLCore::DataSet& data) {
        ZOLBattle::BattleUtils::registerBattleTriggers(*data.battleDefs);
        ZOLBattle::BattleUtils::registerUnitModules(*data.unitDefs);
    });
    readTextures();
    LoadProxy::reader("common").add(
        [](const ObjectRef& data) { NotificationManager::instance()->initLocaleNotifications(*data); });
    LoadProxy::reader("inventory").add([](const ObjectRef& data) {
        const auto defs = std::make_shared<InventoryDefs>();
        defs->setFromJSONObject(*data);
        InventoryDefs::setInstance(defs);
    });
    LoadProxy::reader("sounds").add([](const ObjectRef& project) { GameAudioManager::instance()->initDefs(project); });
    LoadProxy::reader("city").add([](const ObjectRef&) {
        GameAudioManager::instance()->init();
        GameAudioManager::instance()->initVolumes(); // the introduction comes before the hub
    });
    LoadProxy::addAssets.add([](std::vector<std::string>& paths) {
        for (std::string& file : GameAudioManager::instance()->waveFiles()) paths.push_back(std::move(file));
    });
    LoadProxy::reader("locales").add([](const ObjectRef& texts) { LocaleManager::instance()->init(texts); });
    LoadProxy::addAssets.add([](std::vector<std::string>& paths) {
        for (const auto& [id, texture] : QUENTextureManager::instance()->defs()) paths.push_back(texture.path);
    });
}

} // namespace ZOL::Joints
