// The editor as a whole: its windows are drawn, and touched by their names.
#include "tutorials/editor/TutorialEditor.h"

#include "platform/engine/App.h"
#include "platform/engine/Files.h"
#include "platform/engine/Preferences.h"
#include "platform/engine/drawing/Display.h"
#include "platform/gestures/Input.h"
#include "tests/TempFolder.h"
#include "tests/WaitUntil.h"

#include <SDL.h>
#include <gtest/gtest.h>

#include <cstdlib>

using namespace ZOL;

namespace {

constexpr const char* kStory = R"({"story":{"states":[{"n":"n_end"},{"n":"n_start"}]}})";

class EditorTest : public testing::Test {
protected:
    EditorTest() {
        engine::Files::setFolders(folder / "data", folder / "own");
        engine::Files::makeFolder(folder / "files");
        engine::Preferences::set("TutorialEditorJSONSavePath", folder / "files");
        engine::Display::open({.title = "editor", .width = 540, .height = 960, .samples = 1, .visible = false});
        gestures::Input::start();
        write("story.jsn", kStory);
        write("pause.jsn", R"({"pause":{"states":[{"time":2,"n":"n_hide_message"}]}})");
        write("other.jsn", R"({"other":{"states":[]}})");
        editor = std::make_unique<TutorialEditor>();
        frames();
        open("story.jsn");
        press("Start narrative");
    }

    static void frames() {
        for (int i = 0; i < 3; i++) engine::App::runFrame(1.0 / 30);
    }
    void write(const std::string& name, const std::string& text) {
        engine::Files::write(folder / "files/" + name, QuenCore::bytesOf(text));
    }
    std::string read(const std::string& name) { return engine::Files::readText(folder / "files/" + name); }
    static void press(const std::string& name) {
        const auto place = panels::find(name);
        ASSERT_TRUE(place) << "there is no " << name;
        for (const std::uint32_t type : {SDL_FINGERDOWN, SDL_FINGERUP}) {
            SDL_Event event{};
            event.type = type;
            event.tfinger.x = place->x / gestures::Input::screenSize().x;
            event.tfinger.y = place->y / gestures::Input::screenSize().y;
            gestures::Input::handle(event);
            frames();
        }
    }
    static void type(const std::string& text) {
        SDL_Event event{};
        event.type = SDL_TEXTINPUT;
        text.copy(event.text.text, sizeof event.text.text - 1);
        gestures::Input::handle(event);
        frames();
    }
    void open(const std::string& file) {
        press("file");
        press(file);
    }

    TempFolder folder;
    std::unique_ptr<TutorialEditor> editor;
};

} // namespace

TEST_F(EditorTest, LosesNothingWithoutAQuestion) {
    press("Delete");
    ASSERT_TRUE(editor->document.isModified);

    EXPECT_FALSE(engine::App::mayQuit.at(editor.get())());
    frames();
    press("Cancel");
    open("other.jsn");
    EXPECT_EQ(editor->document.name(), "story"); // until somebody has answered
    press("Save");
    EXPECT_EQ(editor->document.name(), "other");
    EXPECT_EQ(read("story.jsn"), R"({"story":{"states":[{"n":"n_end"}]}})");
    EXPECT_TRUE(engine::App::mayQuit.at(editor.get())());

    const std::string other = read("other.jsn"), story = read("story.jsn");
    editor->document.tutorials[0]->name = "story"; // as in a copy that somebody has made of it
    press("Save");
    EXPECT_EQ(read("story.jsn"), story);
    press("Overwrite");
    EXPECT_NE(read("story.jsn"), story);
    EXPECT_EQ(read("other.jsn"), other);
}

TEST_F(EditorTest, KeepsItsWorkWhenAFileCannotBeWritten) {
    press("Delete");
    engine::Files::makeFolder(folder / "files/away.jsn"); // in place of the file
    for (const char* name : {"away", "../story"}) {
        editor->document.tutorials[0]->name = name;
        EXPECT_FALSE(editor->files.save()) << name;
        EXPECT_TRUE(editor->document.isModified);
    }
    EXPECT_EQ(read("story.jsn"), kStory);
}

TEST_F(EditorTest, TellsWhyNothingWasPublished) {
    setenv("ZOL_ADMIN_SERVER", "http://127.0.0.1:1/", 1); // nobody listens there
    setenv("ZOL_ADMIN_USER", "somebody", 1);
    setenv("ZOL_ADMIN_CODE", "secret", 1);
    press("Publish");
    EXPECT_TRUE(waitUntil([&] { return !editor->panel.info().empty(); }, [&] { frames(); }));
    EXPECT_NE(editor->panel.info().find("narrative/story.jsn isn't published"), std::string::npos);
    for (const char* name : {"ZOL_ADMIN_SERVER", "ZOL_ADMIN_USER", "ZOL_ADMIN_CODE"}) unsetenv(name);
}

TEST_F(EditorTest, GivesNoNameTwice) {
    const std::string both = R"({"first":{"states":[]},"second":{"states":[]}})";
    write("first.jsn", both);
    press("Folder");
    press("Use this folder"); // looks again
    open("first.jsn");
    press("Save as");
    type("second");
    press("Save");
    EXPECT_EQ(editor->panel.info(), "Tutorials must have unique names! Try again with a new name.");
    press("Cancel");
    EXPECT_EQ(editor->document.text(), both);
}

TEST_F(EditorTest, WhoKeepsAnOldFileKeepsWhatIsOpen) {
    const std::string other = read("other.jsn");
    const auto create = [this](const char* answer) {
        open("New Tutorial");
        type("other");
        press("Popup");
        press(answer);
    };
    create("Cancel");
    press("Save");
    EXPECT_EQ(editor->document.text(), kStory);
    EXPECT_EQ(read("other.jsn"), other);
    create("Overwrite");
    EXPECT_EQ(editor->document.name(), "other");
    EXPECT_NE(read("other.jsn"), other);
}

// JSON has no form for it: the file couldn't be read again.
TEST_F(EditorTest, TakesNoInfiniteNumber) {
    open("pause.jsn");
    press("All - stop talking");
    press("time");
    type("1e60");
    press("Save");
    EXPECT_EQ(read("pause.jsn"), R"({"pause":{"states":[{"time":2,"n":"n_hide_message"}]}})");
}

TEST_F(EditorTest, DiscardedChangesAreGone) {
    press("Down"); // the last one already
    EXPECT_FALSE(editor->document.isModified);
    press("Up");
    ASSERT_TRUE(editor->document.isModified);
    open("New Tutorial");
    press("Discard");
    press("Cancel");
    EXPECT_EQ(editor->document.text(), kStory);

    press("Start narrative");
    press("Delete");
    engine::Files::remove(folder / "files/story.jsn"); // nothing to go back to
    open("New Tutorial");
    press("Discard");
    EXPECT_TRUE(editor->document.tutorials.empty());
}
