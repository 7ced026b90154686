#include "battle/editor/EditorPresets.h"

#include "battle/editor/BattleEditor.h"
#include "client/Shell.h"
#include "content/LoadProxy.h"
#include "core/ASArray.h"
#include "core/Strings.h"
#include "core/WhileAlive.h"
#include "player/UserManager.h"
#include "ui/LocaleManager.h"
#include "ui/PopupScreen.h"
#include "ui/ScreenManager.h"

#include <algorithm>
#include <utility>

namespace ZOL {

static constexpr const char* kPresetNameField = "params_panel/preset_label/textField";
static constexpr const char* kFilterField = "params_panel/preset_filter_text/textField";
static constexpr unsigned kYesNo = PopupScreen::kShowYesButton | PopupScreen::kShowNoButton;

static std::string answerOf(const Value& reply) {
    if (!reply.isObject()) return "unknown";
    const Value ret = reply.object()->get("ret");
    return ret.isText() ? std::string(ret.text()) : std::string();
}

// As the content has them.
static bool isSameName(const std::string& a, const std::string& b) {
    return Strings::toLower(a) == Strings::toLower(b);
}

static bool contains(const std::vector<std::string>& names, const std::string& name) {
    return std::ranges::find(names, name) != names.end();
}

// The place of a new name in the list, and what a map without a name is played as.
static constexpr const char* kEnterNewPreset = "[Enter New Name]";
static std::string newNameText() { return LocaleManager::text("editor_new_preset"); }

void EditorPresets::bind() {
    _editor.addButton("load_preset_btn", "load preset", [this] {
        if (!selectedName().empty()) askToDrop([this] { editorLoadCurPreset(false, false); });
    });
    _editor.addButton("save_preset_btn", "save preset", [this] {
        if (const auto name = _editor.field(kPresetNameField)) savePresetBtnPressed(name->text());
    });
    _editor.addButton("del_preset_btn", "del preset", [this] { delPresetBtnPressed(); });
    _editor.addButton("start_btn", "build assets", [this] { _buildAssets(); });
    _editor.addArrows("params_panel/preset", "preset", [this](int step) {
        if (_presetServerCall) return;
        _curPreset = std::clamp(_curPreset + step, 0, static_cast<int>(_filteredPresetNames.size()));
        _presetDirty = true;
    });
    if (const auto name = _editor.field(kPresetNameField)) name->add("focusIn", [this] { onPresetLabelFocus(); });
    _editor.setText(kFilterField, "");
}

// ---- the name that is shown

std::string EditorPresets::selectedName() const {
    return isNewPreset() ? std::string() : _filteredPresetNames[static_cast<std::size_t>(_curPreset)];
}

std::string EditorPresets::getDebugPresetName() const {
    if (!_debugPresetState.empty()) return _debugPresetState;
    return isNewPreset() ? newNameText() : selectedName();
}

void EditorPresets::updateTexts() {
    onPresetFilterChanged();
    if (!_presetDirty) return;
    if (const auto name = _editor.field(kPresetNameField)) name->editable = canEditPreset();
    _editor.setText(kPresetNameField, getDebugPresetName());
    _presetDirty = _presetServerCall;
}

void EditorPresets::onPresetLabelFocus() {
    if (canEditPreset()) _editor.setText(kPresetNameField, "");
}

void EditorPresets::onPresetFilterChanged() {
    const auto field = _editor.field(kFilterField);
    if (!field || field->text() == _presetFilter) return;
    _presetFilter = field->text();
    _filteredPresetNames.clear();
    std::ranges::copy_if(_presetNames, std::back_inserter(_filteredPresetNames),
                         [this](const std::string& name) { return name.starts_with(_presetFilter); });
    _curPreset = 0;
    _presetDirty = true;
}

void EditorPresets::clampSelection() {
    _curPreset = std::clamp(_curPreset, 0, static_cast<int>(_filteredPresetNames.size()));
}

// ---- requests

bool EditorPresets::beginCall(const char* state) {
    if (_presetServerCall) return false;
    _presetServerCall = _presetDirty = true;
    _debugPresetState = LocaleManager::text(state);
    return true;
}

void EditorPresets::endCall() {
    _presetServerCall = false;
    _debugPresetState.clear();
    _presetDirty = true;
}

// A lost connection is an answer without any value.
template<class Handler>
void EditorPresets::call(const char* command, CallArgs args, Handler onReply) {
    Gateway::instance()->callAsUser(
        command, std::move(args), whileAlive(&_editor, [onReply](GatewayCall&, const Value& reply) { onReply(reply); }),
        whileAlive(&_editor, [onReply](GatewayCall&, const Value&) { onReply(Value()); }));
}

bool EditorPresets::isSaved() const { return !_presetListLoaded || _editor.def().encodeJSON() == _kept; }

void EditorPresets::askToDrop(const std::function<void()>& onYes) {
    if (isSaved()) return onYes();
    _editor.ask(LocaleManager::text("editor_unsaved_hdr"), LocaleManager::text("editor_sure"), kYesNo,
                [onYes](unsigned answer) {
                    if (answer == PopupScreen::kActionYes) onYes();
                });
}

// ---- the list

bool EditorPresets::_retrievePresets(bool enterEditMode) {
    constexpr int kPreloadCount = 20;
    _editor._clearBattleDef();
    _kept = _editor.def().encodeJSON();
    _editor.host().battleLoader().clearAllBattlePresetData();
    if (!beginCall("editor_retrieving")) return false;
    _presetListLoaded = false;
    call("battle/editorGetBattlePresets",
         {{"preloadCount", kPreloadCount}, {"forceLoadID", _editor.host().battlePreset()}},
         [this, enterEditMode](const Value& reply) { _onPresetListLoaded(reply, enterEditMode); });
    return true;
}

// Without a list the editor opens all the same: a new map can be made.
void EditorPresets::_onPresetListLoaded(const Value& reply, bool enterEditMode) {
    if (answerOf(reply) == "ok") {
        const ASObject& answer = *reply.object();
        if (const ASArray* names = answer.get("presetList").array()) {
            _presetNames.clear();
            for (const Value& name : *names) _presetNames.push_back(name.ToString());
        }
        _filteredPresetNames = _presetNames;
        if (const Value presets = answer.get("presets"); presets.isObject())
            for (const auto& [name, data] : *presets.object())
                _editor.host().battleLoader().setBattlePresetData(std::string(name), data.ToString());
        const auto opened = std::ranges::find(_presetNames, _editor.host().battlePreset().view());
        if (opened != _presetNames.end()) _curPreset = static_cast<int>(opened - _presetNames.begin());
        clampSelection();
        _presetListLoaded = true;
    }
    endCall();
    if (!enterEditMode) return;
    _editor.host()._setScreenMode(BattleEditorHost::ScreenMode::Edit);
    _editor.host()._showLoadingUI(false, {});
    editorLoadCurPreset(false, false);
}

// ---- saving

std::string EditorPresets::checkNewPresetName(const std::string& presetName) const {
    if (Strings::trim(presetName).empty()) return LocaleManager::text("editor_no_name");
    if (isSameName(presetName, newNameText())) return LocaleManager::text("editor_enter_name");
    const bool isTaken = std::ranges::any_of(
        _presetNames, [&presetName](const std::string& name) { return isSameName(name, presetName); });
    return isTaken ? LocaleManager::text("editor_name_exists") : std::string();
}

void EditorPresets::savePresetBtnPressed(const std::string& presetName) {
    if (_presetServerCall) return;
    const auto save = [this, presetName](unsigned answer) {
        if (answer == PopupScreen::kActionYes) saveCurPreset(presetName);
    };
    if (!isNewPreset())
        return _editor.ask(LocaleManager::text("editor_overwrite_hdr"),
                           presetName + "\n\n" + LocaleManager::text("editor_sure"), kYesNo, save);
    const std::string fault = checkNewPresetName(presetName);
    if (fault.empty()) return saveCurPreset(presetName);
    _editor.ask(LocaleManager::text("editor_invalid_name"), fault, PopupScreen::kShowCancelButton, save);
}

void EditorPresets::saveCurPreset(const std::string& presetName) {
    if (!beginCall("editor_saving")) return;
    const std::string data = _editor.def().encodeJSON();
    call("battle/debugSaveBattlePreset", {{"presetName", presetName}, {"presetData", data}},
         [=, this](const Value& reply) { _onPresetSaved(reply, presetName, data); });
}

// A new one takes the place of the new name, and so it is chosen.
void EditorPresets::_onPresetSaved(const Value& reply, const std::string& presetName, const std::string& presetData) {
    if (answerOf(reply) == "ok") {
        if (!contains(_presetNames, presetName)) _presetNames.push_back(presetName);
        if (presetName.starts_with(_presetFilter) && !contains(_filteredPresetNames, presetName))
            _filteredPresetNames.push_back(presetName);
        _editor.host().battleLoader().setBattlePresetData(presetName, presetData);
        _kept = presetData;
    }
    endCall();
}

// ---- deleting

void EditorPresets::delPresetBtnPressed() {
    if (_presetServerCall || isNewPreset()) return;
    _editor.ask(LocaleManager::text("editor_delete_hdr"),
                getDebugPresetName() + "\n\n" + LocaleManager::text("editor_sure"), kYesNo, [this](unsigned answer) {
                    if (answer == PopupScreen::kActionYes) delCurPreset();
                });
}

void EditorPresets::delCurPreset() {
    if (isNewPreset() || !beginCall("editor_deleting")) return;
    call("battle/debugDelBattlePreset", {{"presetName", selectedName()}},
         [this, name = selectedName()](const Value& reply) { _onPresetDeleted(reply, name); });
}

void EditorPresets::_onPresetDeleted(const Value& reply, const std::string& presetName) {
    if (answerOf(reply) == "ok") {
        for (Names* names : {&_presetNames, &_filteredPresetNames}) {
            const auto found = std::ranges::find(*names, presetName);
            if (found != names->end()) names->erase(found);
        }
        _editor.host().battleLoader().removeBattlePresetData(presetName);
        clampSelection();
        if (isNewPreset() && _curPreset > 0) _curPreset--;
    }
    endCall();
}

// ---- loading and playing

void EditorPresets::editorLoadCurPreset(bool startMatchOnLoad, bool loadDependencies) {
    const std::string name = isNewPreset() && startMatchOnLoad ? kEnterNewPreset : selectedName();
    if (name.empty() || !beginCall("editor_loading")) return;
    const auto trees = startMatchOnLoad ? _editor.host().treesOfBattle() : BattleLoader::BTreeIDs();
    const bool begun = _editor.host().battleLoader().loadBattlePreset(
        name, trees, {.allowCache = true, .loadDependencies = loadDependencies},
        [=, this](BattleLoader& loader) { _onPresetLoaded(loader, name, startMatchOnLoad); });
    if (begun) return;
    endCall();
    if (!startMatchOnLoad) return;
    // The battle itself is still loading: here the editor stays open.
    _editor.host()._showLoadingUI(false, "");
    _editor.host()._setScreenMode(BattleEditorHost::ScreenMode::Edit);
}

void EditorPresets::_onPresetLoaded(BattleLoader& loader, const std::string& presetName, bool startMatchOnLoad) {
    const auto trees = startMatchOnLoad ? _editor.host().treesOfBattle() : BattleLoader::BTreeIDs();
    const auto preset = loader.failed() ? nullptr : loader.getPresetData(presetName, trees, startMatchOnLoad);
    if (preset) _editor.host()._applyPreset(preset);
    if (preset && !startMatchOnLoad) _kept = _editor.def().encodeJSON();
    endCall();
    if (startMatchOnLoad) _editor.host().playPreset(presetName);
}

void EditorPresets::returnToPlayModeFromEditor() {
    if (_presetServerCall) return;
    const std::string name = isNewPreset() ? kEnterNewPreset : selectedName();
    _editor.host().battleLoader().setBattlePresetData(name, _editor.def().encodeJSON());
    _editor.host()._setScreenMode(BattleEditorHost::ScreenMode::None);
    _editor.host()._showLoadingUI(true, LocaleManager::text("editor_reloading"));
    editorLoadCurPreset(true, true);
}

// ---- into the game's content, for everybody

void EditorPresets::_buildAssets() {
    if (!beginCall("editor_building")) return;
    _curPopup = PopupScreen::factory({.heading = LocaleManager::text("editor_pushing_hdr"),
                                      .body = LocaleManager::text("editor_pushing"),
                                      .bgCancel = false,
                                      .backButtonClose = false});
    ScreenManager::instance()->addScreenAtRoot(_curPopup);
    call("battle/editorPushBattleMapsToAssets", {{"pollResult", true}},
         [this](const Value& reply) { _onAssetBuildStarted(reply); });
}

void EditorPresets::_onAssetBuildStarted(const Value& reply) {
    if (const auto popup = std::exchange(_curPopup, nullptr)) popup->destroyScreen();
    endCall();
    if (reply.isNull()) return showBuildResult("editor_build_failed_hdr", LocaleManager::text("editor_build_failed"));
    const std::string result = answerOf(reply);
    const Value path = result == "ok" ? reply.object()->get("tocPath") : Value();
    const Value table = result == "ok" ? reply.object()->get("toc") : Value();
    if (!path.isText() || !table.isText()) return showBuildResult("editor_build_hdr", result);
    LoadProxy::instance()->setTOCPath(path, table);
    LoadProxy::instance()
        ->debugReloadTOC(true)
        ->done(whileAlive(&_editor, [=, this]() { showBuildResult("editor_build_hdr", result); }))
        ->fail([] {
            Shell::onFatalError({.message = "Failed to load data.\nPlease check internet connection and try again",
                                 .showRestart = true});
        });
}

void EditorPresets::showBuildResult(const char* heading, const std::string& body) {
    _editor.ask(LocaleManager::text(heading), body, PopupScreen::kShowOKButton, [](unsigned) {});
}

} // namespace ZOL
