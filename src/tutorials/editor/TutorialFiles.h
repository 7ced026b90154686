// The editor's files: one folder of them, of which one is open. They are tried out in the running game, and given to
// the server that keeps its content.
#pragma once

#include "tutorials/editor/AdminUtils.h"
#include "tutorials/editor/CustomDropdown.h"
#include "tutorials/editor/TutorialTreeNode.h"

#include <functional>
#include <optional>
#include <string>

namespace ZOL {

class TutorialEditor;

class TutorialFiles {
public:
    explicit TutorialFiles(TutorialEditor& editor) : _editor(editor) { PopulateDropDown(); }
    ~TutorialFiles(); // the game's own tutorials hold again

    static std::string jsonDir(); // the folder
    void DidTapChangeSaveDir();

    bool save(); // false: it failed, or there is a question; what was there before is whole
    void DidTapSaveAsNarrative();
    // Before something makes an end of changes: `then` comes when they are saved, or aren't wanted.
    void PromptSaveTutorialPopup(const std::function<void()>& then);
    void onTutorialDeleted();

    void DidTapTestTutorial();
    void TestFromNode(const TutorialTreeNodePtr& startNode); // a step of the story
    void endTest();                                          // one that is being made may have no end yet
    void DidTapSaveAndPublish();
    void update(); // what is under way

    void drawList();
    void drawTutorials(); // which of the file's is edited

private:
    static constexpr const char *jsonDirPrefKey = "TutorialEditorJSONSavePath",
                                *kLastOpened = "narrative_last_open_filename";

    void DoneChoosingDir(const std::string& path);
    void PopulateDropDown();
    void OnDropDownSelection(const std::string& text);
    void selectEntry(const std::string& text); // the first when there is none
    void loadJSON(const std::string& path);

    static std::string fileName(const std::string& tutorial); // an ArgumentError when it would lie elsewhere
    std::optional<std::string> content() const;               // none: the player was told why
    bool write();
    bool WriteJsonFile(const std::string& tutorial, const std::string& data);
    void SaveJsonTree(const std::string& tutorial, const std::string& data); // opens it, too
    // `then` comes at once when there is no such file. Whoever keeps the old one goes on with what is open.
    void askToReplace(const std::string& tutorial, const std::function<void()>& then);

    bool isNameFree(const std::string& name) const; // else the player was told
    void ShowNewTutorialPopup();
    void DidConfirmNewTutorial(const std::string& name, bool isStory);
    void DidTapImportCSV();
    void loadFromCSV(const std::string& path);

    bool takeIntoGame(); // all that the file defines
    void showStart(bool hasStarted);
    void endPublishing(const std::string& result, bool hasFailed);

    TutorialEditor& _editor;
    CustomDropdown TutorialDropDown, _tutorials;
    std::string SelectedTutorialName; // of the open file
    ObjectRef _ownTutorials, _tried;  // of the game, and those in their place

    std::optional<AdminUtils> _admin;
    AdminUtils::Request _upload, _build; // under way
    std::string _path;                   // where it is published
};

} // namespace ZOL
