// The maps that the server keeps, by name: a list to choose from, with a filter, whose last place is for a new name.
// One request is under way at a time, others meanwhile are refused. Its state stands where the name does.
#pragma once

#include "core/ASObject.h"
#include "net/GatewayCall.h"

#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace ZOL {

class BattleEditor;
class BattleLoader;
class PopupScreen;
using namespace QuenCore;

class EditorPresets {
public:
    explicit EditorPresets(BattleEditor& editor) : _editor(editor) {}
    void bind();
    void updateTexts();

    bool isListLoaded() const { return _presetListLoaded; }
    bool _retrievePresets(bool enterEditMode);          // empties the map too
    bool isSaved() const;                               // the map as it is
    void askToDrop(const std::function<void()>& onYes); // at once when it is saved
    void editorLoadCurPreset(bool startMatchOnLoad, bool loadDependencies);
    void returnToPlayModeFromEditor(); // plays the map as it is, saved or not

    // What is wrong with the name of a new preset; empty: nothing.
    std::string checkNewPresetName(const std::string& presetName) const;
    bool canEditPreset() const { return !_presetServerCall && isNewPreset(); }
    bool isNewPreset() const { return _curPreset == static_cast<int>(_filteredPresetNames.size()); }

private:
    using Names = std::vector<std::string>;

    bool beginCall(const char* state);
    void endCall();
    template<class Handler>
    void call(const char* command, CallArgs args, Handler onReply);
    void _onPresetListLoaded(const Value& reply, bool enterEditMode);

    void savePresetBtnPressed(const std::string& presetName);
    void saveCurPreset(const std::string& presetName);
    void _onPresetSaved(const Value& reply, const std::string& presetName, const std::string& presetData);
    void delPresetBtnPressed();
    void delCurPreset();
    void _onPresetDeleted(const Value& reply, const std::string& presetName);
    void _onPresetLoaded(BattleLoader& loader, const std::string& presetName, bool startMatchOnLoad);
    void _buildAssets();
    void _onAssetBuildStarted(const Value& reply);
    void showBuildResult(const char* heading, const std::string& body);

    std::string getDebugPresetName() const;
    std::string selectedName() const;
    void clampSelection();
    void onPresetLabelFocus();
    void onPresetFilterChanged();

    BattleEditor& _editor;
    Names _presetNames, _filteredPresetNames;
    std::string _presetFilter;
    int _curPreset = 0; // of the filtered ones
    std::string _kept;  // the map as it was opened or saved
    bool _presetListLoaded = false;
    bool _presetServerCall = false;
    std::string _debugPresetState; // of the request under way
    bool _presetDirty = true;      // the name is to be written anew
    std::shared_ptr<PopupScreen> _curPopup;
};

} // namespace ZOL
