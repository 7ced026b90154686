// The editor of tutorials and stories: beside the running game, in which they can be tried at once.
//     _______________
//    |  game | panel |    panel: the properties of the chosen node
//    |_______|_______|    tree:  files, buttons, and the nodes
//    |_____tree______|
// It outlives screens and new starts of the game. What isn't saved is asked for before it closes.
#pragma once

#include "platform/panels/Panels.h"
#include "tutorials/editor/FileBrowser.h"
#include "tutorials/editor/TutorialDocument.h"
#include "tutorials/editor/TutorialEditorPopup.h"
#include "tutorials/editor/TutorialFiles.h"
#include "tutorials/editor/TutorialTreeEditor.h"
#include "tutorials/editor/TutorialTreeView.h"

#include <memory>

namespace ZOL {

class TutorialEditor {
public:
    static constexpr float kGamePart = 0.42f; // of the screen's width and height

    static void open();
    static bool isOpen() { return _current != nullptr; }
    static void close(); // without a question: work that isn't saved keeps it open

    TutorialEditor();
    ~TutorialEditor();

    void changed(); // something that the tree shows

    void ask(TutorialEditorPopup question);
    void endQuestion() { _question.reset(); }
    void browse(FileBrowser browser) { _browser = std::make_shared<FileBrowser>(std::move(browser)); }

    TutorialDocument document;
    TutorialTreeEditor panel;
    TutorialTreeView tree;
    TutorialFiles files;

private:
    void draw();
    void drawTree();
    void drawButtons();
    void drawQuestion();
    void drawBrowser();

    static std::unique_ptr<TutorialEditor> _current;
    panels::Panel _window;
    std::shared_ptr<TutorialEditorPopup> _question;
    std::shared_ptr<FileBrowser> _browser;
    bool _isClosing = false;
};

} // namespace ZOL
