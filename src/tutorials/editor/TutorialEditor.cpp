#include "tutorials/editor/TutorialEditor.h"

#include "platform/engine/App.h"

#include <imgui_stdlib.h>

#include <utility>

namespace ZOL {

namespace {

constexpr int kFixed = ImGuiWindowFlags_NoTitleBar | ImGuiWindowFlags_NoResize | ImGuiWindowFlags_NoMove;
constexpr const char *kVersion = "v.1.1.0", *kQuestion = "##question";

// A part of the screen, in shares of its width and height.
void beginPart(const char* name, ImVec2 low, ImVec2 high) {
    const ImVec2 screen = ImGui::GetIO().DisplaySize;
    ImGui::SetNextWindowPos({low.x * screen.x, low.y * screen.y});
    ImGui::SetNextWindowSize({(high.x - low.x) * screen.x, (high.y - low.y) * screen.y});
    ImGui::PushStyleVar(ImGuiStyleVar_WindowRounding, 0);
    ImGui::Begin(name, nullptr, kFixed | ImGuiWindowFlags_NoBringToFrontOnFocus);
    ImGui::PopStyleVar();
}

} // namespace

std::unique_ptr<TutorialEditor> TutorialEditor::_current;

void TutorialEditor::open() {
    if (!_current) _current = std::make_unique<TutorialEditor>();
}

void TutorialEditor::close() {
    if (_current && !_current->document.isModified) _current.reset();
}

TutorialEditor::TutorialEditor() : panel(*this), tree(*this), files(*this) {
    _window = panels::show([this] {
        draw();
        if (!_isClosing) return;
        files.endTest();
        _current.reset();
    });
    engine::App::mayQuit[this] = [this] {
        if (document.isModified) files.PromptSaveTutorialPopup(engine::App::close);
        return !document.isModified;
    };
}

TutorialEditor::~TutorialEditor() { engine::App::mayQuit.erase(this); }

void TutorialEditor::changed() {
    document.isModified = true;
    tree.UpdateTree();
}

void TutorialEditor::ask(TutorialEditorPopup question) {
    _question = std::make_shared<TutorialEditorPopup>(std::move(question));
}

// ---- drawing

void TutorialEditor::draw() {
    files.update();
    panels::shrinkGame(ImGui::GetIO().DisplaySize.x * kGamePart);
    beginPart("##properties", {kGamePart, 0}, {1, kGamePart});
    panel.draw();
    ImGui::End();
    beginPart("##tree", {0, kGamePart}, {1, 1});
    drawTree();
    ImGui::End();
    drawQuestion();
    drawBrowser();
    panel.drawInfo();
}

void TutorialEditor::drawTree() {
    const float width = ImGui::GetContentRegionAvail().x, gap = ImGui::GetStyle().ItemSpacing.x;
    ImGui::SetNextItemWidth((width - gap) * 0.6f);
    files.drawList();
    ImGui::SameLine();
    ImGui::SetNextItemWidth((width - gap) * 0.4f);
    tree.drawMode();
    ImGui::SetNextItemWidth(width);
    files.drawTutorials();
    drawButtons();
    tree.drawEdits();
    ImGui::BeginChild("rows", {0, -ImGui::GetTextLineHeightWithSpacing()}, true);
    tree.draw();
    ImGui::EndChild();
    ImGui::TextDisabled("%s", tree.selectionText().c_str());
    ImGui::SameLine(width - ImGui::CalcTextSize(kVersion).x);
    ImGui::TextDisabled("%s", kVersion);
}

void TutorialEditor::drawButtons() {
    const std::pair<const char*, std::function<void()>> buttons[] = {
        {"Save", [this] { files.save(); }},
        {"Save as", [this] { files.DidTapSaveAsNarrative(); }},
        {"Test", [this] { files.DidTapTestTutorial(); }},
        {"Publish", [this] { files.DidTapSaveAndPublish(); }},
        {"Folder", [this] { files.DidTapChangeSaveDir(); }},
        {"Close",
         [this] {
             if (!document.isModified)
                 _isClosing = true;
             else
                 files.PromptSaveTutorialPopup([this] { _isClosing = true; });
         }},
    };
    for (const auto& [caption, action] : buttons) {
        if (ImGui::Button(caption)) action();
        panels::nameLast(caption);
        ImGui::SameLine();
    }
    ImGui::NewLine();
}

void TutorialEditor::drawQuestion() {
    const ImVec2 screen = ImGui::GetIO().DisplaySize;
    if (_question && !ImGui::IsPopupOpen(kQuestion)) ImGui::OpenPopup(kQuestion);
    ImGui::SetNextWindowPos({screen.x / 2, screen.y / 2}, 0, {0.5f, 0.5f});
    ImGui::SetNextWindowSize({panels::units(900), 0});
    if (!ImGui::BeginPopupModal(kQuestion, nullptr, kFixed)) return;

    const std::shared_ptr<TutorialEditorPopup> question = _question;
    const TutorialEditorPopup::Answer* pressed = nullptr;
    if (question) {
        ImGui::TextWrapped("%s", question->message.c_str());
        if (question->inputField) {
            ImGui::SetNextItemWidth(-1);
            if (ImGui::IsWindowAppearing()) ImGui::SetKeyboardFocusHere();
            ImGui::InputText("##input", &*question->inputField, ImGuiInputTextFlags_AutoSelectAll);
            panels::nameLast("name");
        }
        for (const auto& answer : question->answers) {
            const bool isEnough = !answer.needsInput || question->inputField != "";
            if (ImGui::Button(answer.caption.c_str()) && isEnough) pressed = &answer;
            panels::nameLast(answer.caption);
            ImGui::SameLine();
        }
    }
    if (!question || pressed) ImGui::CloseCurrentPopup();
    ImGui::EndPopup();
    if (!pressed) return;
    _question.reset();
    const bool isAnswered = pressed->onPressed(question->inputField.value_or(""));
    if (!isAnswered && !_question) _question = question;
}

void TutorialEditor::drawBrowser() {
    const std::shared_ptr<FileBrowser> browser = _browser;
    if (browser && !browser->draw() && _browser == browser) _browser.reset();
}

} // namespace ZOL
