#include "tutorials/editor/TutorialFiles.h"

#include "core/Errors.h"
#include "core/Json.h"
#include "core/Log.h"
#include "core/Strings.h"
#include "core/Util.h"
#include "platform/engine/Files.h"
#include "platform/engine/Preferences.h"
#include "tutorials/editor/StoryTable.h"
#include "tutorials/editor/TutorialEditor.h"
#include "tutorials/model/TutorialManager.h"

#include <filesystem>
#include <utility>

namespace ZOL {

namespace Files = engine::Files;
namespace Preferences = engine::Preferences;

namespace {

constexpr const char *kEnding = ".jsn", *kSelect = "Select Tutorial", *kImport = "Import from CSV",
                     *kNew = "New Tutorial";

std::string stemOf(const std::string& path) { return std::filesystem::path(path).stem().string(); }

} // namespace

// ---- the folder

std::string TutorialFiles::jsonDir() {
    const std::string chosen = Preferences::getText(jsonDirPrefKey);
    if (!chosen.empty() && Files::isFolder(chosen) && !chosen.starts_with(Files::dataFolder())) return chosen;
    Preferences::set(jsonDirPrefKey, Files::documentsFolder());
    return Files::documentsFolder();
}

void TutorialFiles::DidTapChangeSaveDir() {
    _editor.browse({"Choose a directory", "", jsonDir(), [this](const std::string& path) { DoneChoosingDir(path); }});
}

void TutorialFiles::DoneChoosingDir(const std::string& path) {
    if (path.empty()) return;
    Preferences::set(jsonDirPrefKey, path);
    _editor.panel.SetInfoText("New Save Directory: " + jsonDir());
    SelectedTutorialName.clear();
    PopulateDropDown();
    selectEntry(kSelect);
}

// ---- the list

void TutorialFiles::PopulateDropDown() {
    std::vector<std::string>& entries = TutorialDropDown.options;
    entries = {kSelect};
    for (const std::string& name : Files::list(jsonDir()))
        if (Strings::toLower(name).ends_with(kEnding)) entries.push_back(name);
    entries.insert(entries.end(), {kImport, kNew});
    selectEntry(SelectedTutorialName + kEnding);
}

void TutorialFiles::selectEntry(const std::string& text) {
    TutorialDropDown.select(std::max(TutorialDropDown.placeOf(text), 0));
}

void TutorialFiles::drawList() {
    TutorialDropDown.isMarked = _editor.document.isModified;
    const int before = TutorialDropDown.value;
    if (!TutorialDropDown.draw("file")) return;
    const std::string chosen = TutorialDropDown.options[std::size_t(TutorialDropDown.value)];
    TutorialDropDown.select(before); // until it is open
    OnDropDownSelection(chosen);
}

// By its text: the list may be another one after a question.
void TutorialFiles::OnDropDownSelection(const std::string& text) {
    if (_editor.document.isModified) return PromptSaveTutorialPopup([this, text] { OnDropDownSelection(text); });
    if (text == kNew) return ShowNewTutorialPopup();
    if (text == kImport) return DidTapImportCSV();
    if (text == kSelect) return;
    loadJSON(jsonDir() + "/" + text);
}

void TutorialFiles::drawTutorials() {
    TutorialDocument& document = _editor.document;
    if (document.tutorials.size() < 2) return;
    _tutorials.options.clear();
    for (const TutorialTreeNodePtr& tutorial : document.tutorials) _tutorials.options.push_back(tutorial->name);
    _tutorials.select(_tutorials.placeOf(document.edited->name));
    if (!_tutorials.draw("tutorial")) return;
    document.edited = document.tutorials[std::size_t(_tutorials.value)];
    _editor.tree.showAnew();
}

void TutorialFiles::loadJSON(const std::string& path) {
    Log::Info(path);
    if (!Files::exists(path)) return;
    try {
        _editor.document.read(Files::readText(path));
        SelectedTutorialName = stemOf(path);
        Preferences::set(kLastOpened, path);
    } catch (const Error& error) { // what was open stays
        Log::Warn(error.text());
        return _editor.panel.SetErrorText(std::string("JSON Load Failed!\n") + error.what());
    }
    PopulateDropDown();
    _editor.tree.showAnew();
}

// ---- saving

std::string TutorialFiles::fileName(const std::string& tutorial) {
    const std::filesystem::path name = std::filesystem::path(tutorial + kEnding).lexically_normal();
    if (name.is_absolute() || *name.begin() == "..") throw ArgumentError(tutorial + " can't be the name of a file");
    return jsonDir() + "/" + name.string();
}

std::optional<std::string> TutorialFiles::content() const {
    if (_editor.document.tutorials.empty()) {
        _editor.panel.SetErrorText("No tutorial to save.");
        return std::nullopt;
    }
    try {
        return _editor.document.text();
    } catch (const Error& error) {
        Log::Warn(error.text());
        _editor.panel.SetErrorText("Could not read JSON file data.");
        return std::nullopt;
    }
}

bool TutorialFiles::WriteJsonFile(const std::string& tutorial, const std::string& data) {
    try {
        const std::string name = fileName(tutorial);
        Files::write(name, Util::StringToByteArray(data));
        _editor.panel.SetInfoText("Saved file " + name + "!");
        Log::Info("saved " + name);
        return true;
    } catch (const Error& error) {
        Log::Warn(error.text());
        _editor.panel.SetErrorText(std::string("File could not be saved!\n") + error.what());
        return false;
    }
}

// A file is called after its first tutorial: that may be another one's name by now.
bool TutorialFiles::save() {
    const std::string name = _editor.document.name();
    if (name == SelectedTutorialName || !Files::exists(jsonDir() + "/" + name + kEnding)) return write();
    askToReplace(name, [this] { write(); });
    return false;
}

bool TutorialFiles::write() {
    const auto data = content();
    if (!data || !WriteJsonFile(_editor.document.name(), *data)) return false;
    _editor.document.isModified = false;
    SelectedTutorialName = _editor.document.name();
    PopulateDropDown();
    return true;
}

void TutorialFiles::DidTapSaveAsNarrative() {
    if (!content()) return;
    const auto save = [this](const std::string& name) {
        if (name != _editor.document.name() && !isNameFree(name)) return false;
        const auto rename = [this, name] {
            std::string& own = _editor.document.tutorials.front()->name;
            const std::string before = std::exchange(own, name);
            if (!write()) own = before;
            _editor.tree.UpdateTree();
        };
        name == SelectedTutorialName ? rename() : askToReplace(name, rename);
        return true;
    };
    _editor.ask({.message = "Enter a new tutorial name, then select save.",
                 .inputField = _editor.document.name(),
                 .answers = {{"Save", save}, TutorialEditorPopup::cancel()}});
}

void TutorialFiles::SaveJsonTree(const std::string& tutorial, const std::string& data) {
    if (!WriteJsonFile(tutorial, data)) return;
    const std::string edited = _editor.document.edited ? _editor.document.edited->name : "";
    const std::string info = _editor.panel.info();
    loadJSON(fileName(tutorial));
    _editor.document.edit(edited);
    _editor.tree.showAnew();
    _editor.panel.SetInfoText(info);
}

void TutorialFiles::askToReplace(const std::string& tutorial, const std::function<void()>& then) {
    const std::string folder = jsonDir();
    if (!Files::isFolder(folder))
        return _editor.panel.SetErrorText("Directory " + folder + " does not exist! Please set a new save directory.");
    if (!Files::exists(folder + "/" + tutorial + kEnding)) return then();
    _editor.ask(
        {.message = folder + "/" + tutorial + kEnding + " already exists. Are you sure you want to overwrite it?",
         .answers = {{"Overwrite",
                      [then](auto&) {
                          then();
                          return true;
                      }},
                     {"Cancel", [this](auto&) {
                          selectEntry(SelectedTutorialName + kEnding);
                          return true;
                      }}}});
}

void TutorialFiles::PromptSaveTutorialPopup(const std::function<void()>& then) {
    _editor.ask({.message = "Tutorial \"" + _editor.document.name() + "\" is modified, Save changes?",
                 .answers = {{"Save",
                              [this, then](auto&) {
                                  if (!save()) return false;
                                  then();
                                  return true;
                              }},
                             {"Discard",
                              [this, then](auto&) {
                                  _editor.document.open({});
                                  _editor.document.isModified = false;
                                  _editor.tree.showAnew();
                                  loadJSON(jsonDir() + "/" + SelectedTutorialName + kEnding); // as it was
                                  then();
                                  return true;
                              }},
                             TutorialEditorPopup::cancel()}});
}

// ---- new ones

void TutorialFiles::ShowNewTutorialPopup() {
    const auto create = [this](bool isStory) {
        return [this, isStory](const std::string& name) {
            if (!isStory && !isNameFree(name)) return true;
            const bool isOfOpenFile = !isStory && !_editor.document.tutorials.empty();
            askToReplace(isOfOpenFile ? _editor.document.name() : name,
                         [this, name, isStory] { DidConfirmNewTutorial(name, isStory); });
            return true;
        };
    };
    _editor.ask({.message = "Enter a new tutorial name, then select what kind of tutorial to create.",
                 .inputField = "Tutorial" + std::to_string(_editor.document.tutorials.size()),
                 .answers = {{"Popup", create(true)}, {"Generic", create(false)}, TutorialEditorPopup::cancel()}});
}

bool TutorialFiles::isNameFree(const std::string& name) const {
    const bool isTaken = _editor.document.has(name);
    if (isTaken) _editor.panel.SetErrorText("Tutorials must have unique names! Try again with a new name.");
    return !isTaken;
}

void TutorialFiles::DidConfirmNewTutorial(const std::string& name, bool isStory) {
    TutorialDocument& document = _editor.document;
    const auto tutorial = std::make_shared<TutorialTreeNode>();
    tutorial->name = name;
    if (isStory) {
        tutorial->ConvertToPopupNode();
        document.open({tutorial});
    } else {
        document.tutorials.push_back(tutorial);
        document.edited = tutorial;
    }
    document.isModified = true;
    _editor.tree.setMode(isStory ? TutorialTreeView::kPopupEditor : TutorialTreeView::kVerbose);
    if (const auto data = content()) SaveJsonTree(document.name(), *data);
}

void TutorialFiles::onTutorialDeleted() {
    if (_editor.document.edited) return _editor.changed(); // others are left
    _editor.document.isModified = false;
    SelectedTutorialName.clear();
    PopulateDropDown();
    _editor.tree.showAnew();
}

void TutorialFiles::DidTapImportCSV() {
    _editor.browse({"Choose a CSV file", ".csv", jsonDir(), [this](const std::string& path) {
                        if (!path.empty()) loadFromCSV(path);
                    }});
}

void TutorialFiles::loadFromCSV(const std::string& path) {
    try {
        const std::string name = stemOf(path);
        const std::string data = Json::encode(ASObject::make({{name, StoryTable::read(Files::readText(path))}}));
        askToReplace(name, [this, name, data] { SaveJsonTree(name, data); });
    } catch (const Error& error) {
        _editor.panel.SetErrorText(error.what());
    }
}

// ---- trying

TutorialFiles::~TutorialFiles() {
    TutorialManager* manager = TutorialManager::instance();
    if (_tried && manager && manager->definitions() == _tried) manager->create(_ownTutorials);
}

bool TutorialFiles::takeIntoGame() {
    TutorialManager* manager = TutorialManager::instance();
    const auto data = content();
    if (!manager || !data) return false;
    if (!manager->definitions()) { // the game has started over
        _editor.panel.SetErrorText("Nobody plays yet.");
        return false;
    }
    endTest(); // of another file, perhaps
    if (manager->definitions() != _tried) _ownTutorials = manager->definitions();
    manager->create(_tried = Json::decode(*data).object());
    return true;
}

void TutorialFiles::showStart(bool hasStarted) {
    if (!hasStarted)
        _editor.panel.SetErrorText(_editor.document.edited->name +
                                   " has nothing to show: its jump points say that it is done, or it can't be read.");
}

void TutorialFiles::DidTapTestTutorial() {
    if (takeIntoGame()) showStart(TutorialManager::instance()->startTutorial(_editor.document.edited->name, true));
}

void TutorialFiles::TestFromNode(const TutorialTreeNodePtr& startNode) {
    if (!takeIntoGame()) return;
    if (const auto place = _editor.document.placeOfState(startNode))
        showStart(
            TutorialManager::instance()->startTutorialFromIndex(_editor.document.edited->name, int(*place), true));
}

void TutorialFiles::endTest() {
    TutorialManager* manager = TutorialManager::instance();
    if (!_tried || !manager || manager->definitions() != _tried) return;
    manager->create(ASObject::make()); // their last steps open no more of them
    manager->clearActiveQueue();
    for (const TutorialPtr& lesson : std::vector(manager->runningTutorials)) // one may have opened others
        if (_tried->hasOwnProperty(lesson->id)) manager->destroyTutorial(lesson);
    manager->create(_ownTutorials);
}

// ---- publishing

void TutorialFiles::DidTapSaveAndPublish() {
    if (!save()) return;
    _admin = AdminUtils::fromEnvironment();
    if (!_admin)
        return _editor.panel.SetErrorText(
            "Publishing needs ZOL_ADMIN_SERVER, ZOL_ADMIN_USER and ZOL_ADMIN_CODE in the game's environment.");
    const std::string name = _editor.document.name();
    _path = "narrative/" + name.substr(name.rfind('/') + 1) + kEnding;
    _upload =
        _admin->uploadAssetToS3(_path, Util::StringToByteArray(*content()), "text/javascript; charset=utf-8", true);
    _editor.ask({.message = "Publishing " + _path + " ..."});
}

void TutorialFiles::update() {
    const auto fails = [this](const device::WebRequest& request) {
        const std::string error = request.error();
        if (!error.empty()) endPublishing(error + "\n" + request.text(), true); // which ends the request
        return !error.empty();
    };
    if (_upload && _upload->isDone() && !_build) {
        if (!fails(*_upload)) _build = _admin->buildStagingAssets();
    } else if (_build && _build->isDone() && !fails(*_build)) {
        endPublishing("Saved to S3 as " + _path + "\n\n" + _upload->text() + "\n" + _build->text(), false);
    }
}

void TutorialFiles::endPublishing(const std::string& result, bool hasFailed) {
    _upload.reset();
    _build.reset();
    _editor.endQuestion();
    if (hasFailed)
        _editor.panel.SetErrorText(_path + " isn't published: " + result);
    else
        _editor.panel.SetInfoText(result);
}

} // namespace ZOL
