#include "battle/client/BattleScreen.h"

#include "battle/editor/BattleEditor.h"
#include "battle/units/BattleWaveDef.h"
#include "client/DebugOptions.h"
#include "core/Seeds.h"
#include "core/WhileAlive.h"
#include "defs/BattleCampaignDef.h"
#include "defs/BattleDefs.h"
#include "defs/BattleScenario.h"
#include "defs/TutorialInterests.h"
#include "platform/engine/drawing/Display.h"
#include "platform/movie/MovieLibrary.h"
#include "player/StatTracker.h"
#include "player/UserManager.h"
#include "render/GameAudioManager.h"
#include "render/camera/GameCamera.h"
#include "render/fx/DebugLines.h"
#include "tutorials/model/TutorialManager.h"
#include "ui/LocaleManager.h"
#include "ui/ScreenManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"
#include "ui/UiEvents.h"

#include <utility>

namespace ZOL {

using ZOLBattle::BattleDef;

SCREEN_TYPE(BattleScreen);
DESCRIBE(BattleScreen::Params, FIELD(campaignMissionID), FIELD(scenarioID), FIELD(preset), FIELD(pvp),
         FIELD(dbgReplayID), FIELD(dbgReplayURL), FIELD(isDebug));

namespace {

constexpr int kNewGridWidth = 18, kNewGridDepth = 30;

} // namespace

// ---- opening

void BattleScreen::open(Params battle) {
    ScreenManager::instance()->addScreenAtRoot(
        UIUtil::createScreen<BattleScreen>("UI/BattleScreen.swf:BattleScreen", true, std::move(battle)));
}

void BattleScreen::onAdded() {
    if (!createParams || initialised) return;
    // Nobody has closed the hub for it.
    for (const ScreenPtr& other : std::vector(getParent()->getChildren()))
        if (other.get() != this) other->destroyScreen();
    create(params<Params>());
}

void BattleScreen::create(Params args) {
    _args = std::move(args);
    _args.isDebug |= DebugOptions::isForDevelopers();
    const auto campaign = campaignDef();
    const auto& defs = DataDefs::battles();
    if (campaign && !_args.scenario) _args.scenario = defs.getBattleScenario(campaign->scenario);
    if (!_args.scenario && !_args.scenarioID.isNull()) _args.scenario = defs.getBattleScenario(_args.scenarioID);
    if (!_args.scenario && _args.pvp) _args.scenario = defs.pvpScenario;
    if (_args.scenario && _args.preset.isNull()) _args.preset = _args.scenario->map;

    const std::vector<std::string> none;
    TutorialManager::instance()->startTutorials(campaign ? campaign->preloadTutorials : none,
                                                whileAlive(this, [this] { startLoad(); }));
}

// ---- loading

void BattleScreen::startLoad() {
    if (std::exchange(initialised, true)) return;
    _loadInteractionId = StatTracker::monitoring().begin("battle_load");
    const ZOLCore::DataSetRef data = DataDefs::data();
    _battleLoader = std::make_shared<BattleLoader>(data);
    if (const auto& replayed = _args.debugReplayRunParams) {
        _args.preset = replayed->_battleDefID;
        _args.scenario = data->battleDefs->getBattleScenario(replayed->_scenarioID);
    }
    _initNewBattleDef();

    std::string status;
    if (_args.eventMatchInfo) status = showOpponent();
    _showLoadingUI(true, status);
    _camera = std::make_unique<BattleCamera>();
    GameCamera::instance()->onLateUpdate.add(this, &BattleScreen::_onCamLateUpdate);
    _initInput();
    updateObjectiveUI(false);
    _setScreenMode(ScreenMode::Play);
    if (_args.isDebug) createDebugControls();
    _resources = std::make_unique<BattleResources>();
    _battle = std::make_unique<Battle>();
    _setSetupWave(0);
    _updateBattleDef();
    _battle->setDebugLayers(_debugLayers);

    if (!_args.dbgReplayID.empty()) return loadDbgReplaySeq();
    if (_args.pvp) return findMatch();
    const auto& analysis = _args.debugReplayAnalyseParams;
    _battleLoader->loadBattlePreset(_args.preset.str(), treesOfBattle(),
                                    {.applyJsonMods = analysis ? analysis->dataJsonMods : nullptr},
                                    [this](BattleLoader& loader) { _onPVEPresetLoaded(loader); });
}

// Gives what the player reads meanwhile.
std::string BattleScreen::showOpponent() {
    const Text& name = _args.eventMatchInfo->_opUserInfo._name;
    const std::string opponent = name.empty() ? "-" : LocaleManager::fromPlayer(name.view());
    const MovieClipPtr info = _movie->find<movie::MovieClip>("root_play_top/pvp_info");
    UIUtil::setUIVisible(_movie, "root_play_top/pvp_info", true);
    UIUtil::setUIText(info, "player_name", opponent);
    UIUtil::setUIVisible(info, "clan_name", false);
    UIUtil::setUIVisible(info, "clan_icon", false);
    if (_pauseButton) {
        _pauseButton->setVisible(false);
        _pauseButton->setEnabled(false);
    }
    return LocaleManager::text("loading_pvp", {{"player", UserManager::user->name}, {"op", opponent}});
}

// Besides those of the waves.
BattleLoader::BTreeIDs BattleScreen::treesOfBattle() const {
    return {_args.scenario ? _args.scenario->btree : Text(),
            _args.eventMatchInfo ? _args.eventMatchInfo->_opUserInfo._aiShift : Text()};
}

void BattleScreen::_onPVEPresetLoaded(BattleLoader& loader) {
    const auto preset = loader.failed() ? nullptr : loader.getPresetData(_args.preset.str(), treesOfBattle(), true);
    if (!preset)
        return showError(LocaleManager::text("No connection"),
                         LocaleManager::text("Failed to load data.\nPlease check internet connection and try again"));
    _applyPreset(preset);
    _showLoadingUI(false);
    if (const auto campaign = campaignDef()) TutorialManager::instance()->startTutorials(campaign->startTutorials);
    if (destroyed()) return; // one of them has opened something else
    TutorialManager::sendInterest(TutorialInterests::kBattleLoaded, nullptr);
    endLoadInteraction();
    if (_screenMode != ScreenMode::Play) return; // the editor starts it
    const std::int64_t seed = _args.scenario ? _args.scenario->randomSeed : -1;
    startBtnPressed(seed >= 0 ? seed : newSeed(Date::currentTimeMillis()));
}

void BattleScreen::_applyPreset(std::shared_ptr<const ZOLBattle::BattleData> battleData) {
    auto def = std::make_shared<BattleDef>();
    def->decodeJSON(battleData->_battleDefStr);
    _dbgBattleDef = std::move(def);
    _battleData = std::move(battleData);
    _updateBattleDef();
    _setSetupWave(0);
    if (const auto wave = _dbgBattleDef->getWave(0)) _setupBattleCamera(wave->_gridX, wave->_gridY);
}

void BattleScreen::_showLoadingUI(bool show, const std::optional<std::string>& status) {
    UIUtil::setUIVisible(_movie, "loading", show);
    UIUtil::setUIText(_movie, "loading/loading_text", LocaleManager::text("combat_pve_loading"));
    if (status) UIUtil::setUIText(_movie, "loading/status", *status);
    GameAudioManager::instance()->stopMusic();
    if (!show) GameAudioManager::instance()->playSoundEvent("kCombatMusicIntro");
}

void BattleScreen::endLoadInteraction() { StatTracker::monitoring().end(_loadInteractionId); }

std::shared_ptr<const ZOLCore::BattleCampaignDef> BattleScreen::campaignDef() const {
    if (_args.campaignMissionID.isNull()) return nullptr;
    return DataDefs::data()->battleDefs->battleCampaignsMap[_args.campaignMissionID.view()];
}

// ---- the battle driver

void BattleScreen::_setScreenMode(ScreenMode m) {
    if (_battle) _battle->resetBattle();
    _screenMode = m;
    int width = kNewGridWidth, depth = kNewGridDepth;
    if (_battle) {
        ZOLBattle::BattleSim& sim = _battle->getBattleSim();
        const auto& state = m == ScreenMode::Edit ? sim.getSetupState(_dbgSetupWave) : sim.getCurState();
        width = state._gridSizeX;
        depth = state._gridSizeY;
    }
    _setupBattleCamera(width, depth);
    refreshScreenModeUI();
    if (_battle) _battle->setEditMode(m == ScreenMode::Edit);
    if (m == ScreenMode::Edit) _editor->onEditModeEntered();
}

// The editor's map lies below its panels.
void BattleScreen::_setupBattleCamera(int width, int depth) {
    const auto w = static_cast<float>(width), d = static_cast<float>(depth);
    if (_screenMode != ScreenMode::Edit) return _camera->showFromSide(w, d, _isAttacker());
    const auto panels = _movie->find<movie::DisplayObject>("root_edit/map_edit_anchor");
    _camera->showFromAbove(w, d, panels ? panels->localToGlobal({0, 0}).y : 0,
                           static_cast<float>(engine::Display::height()) - 8);
}

void BattleScreen::_initNewBattleDef() {
    _dbgBattleDef = std::make_shared<BattleDef>();
    _dbgBattleDef->getWave(0)->setGridSize(kNewGridWidth, kNewGridDepth);
}

void BattleScreen::_updateBattleDef() {
    if (_battle) _battle->setBattleDef(*_dbgBattleDef, _battleData.get());
}

void BattleScreen::_setSetupWave(int w) {
    _dbgSetupWave = w;
    _battle->setSetupWave(w);
    if (_editor && _screenMode == ScreenMode::Edit) _editor->onSetupWaveChanged();
}

// ---- the end

// Those whose symbols the screen puts together itself.
void BattleScreen::useMovies(bool use) {
    auto& library = movie::MovieLibrary::shared();
    for (const char* file : {"UI/ComponentsCombat_shared.swf", "UI/ComponentsCards_shared.swf",
                             "UI/Components_CA_CardImages_shared.swf", "UI/Popup.swf", "UI/BattleScreen.swf"}) {
        if (use)
            library.load(file);
        else
            library.unload(file);
    }
}

void BattleScreen::onDestroy() {
    GameAudioManager::instance()->stopMusic();
    if (_battleLoader) _battleLoader->destroy();
    _battleLoader = nullptr;
    if (_editor) DebugLines::showDebugOnly(false);
    _editor = nullptr;
    _dbgSimReplay = nullptr;
    _preview.clear();
    _report = nullptr; // it looks at the battle
    _battle = nullptr;
    _resources = nullptr;
    _deinitInput();
    if (GameCamera* camera = GameCamera::instance()) camera->onLateUpdate.remove(this, &BattleScreen::_onCamLateUpdate);
    _camera = nullptr;
    useMovies(false);
    UiEvents::releaseAssets();
    ResourceManager::instance()->dumpResources();
}

} // namespace ZOL
