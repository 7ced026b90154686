#include "ui/TouchInputHelper.h"
#include "platform/engine/Scene.h"
#include "platform/movie/StageHost.h"
#include "tests/platform/movie/Fixture.h"

#include <SDL.h>

using namespace ZOL;

namespace {

class TypingTest : public movie::MovieTest {
protected:
    TypingTest() { helper->onStarted(); }
    ~TypingTest() override { engine::Scene::clear(); }

    void type(const char* text) {
        SDL_Event event{};
        event.type = SDL_TEXTINPUT;
        SDL_strlcpy(event.text.text, text, sizeof event.text.text);
        gestures::ScreenKeyboard::handle(event);
        helper->onFrame();
    }
    void press(SDL_Keycode key) {
        SDL_Event event{};
        event.type = SDL_KEYDOWN;
        event.key.keysym.sym = key;
        gestures::ScreenKeyboard::handle(event);
        helper->onFrame();
    }

    engine::SceneObject* camera = engine::SceneObject::create("UICam");
    movie::StageHost* host = camera->add<movie::StageHost>();
    TouchInputHelper* helper = camera->add<TouchInputHelper>();
};

} // namespace

TEST_F(TypingTest, WhatIsTypedGoesToTheFieldWithTheFocus) {
    const auto form = clip(R"({"kids": [{"text": "name", "at": [0, 0, 200, 40]}]})", false);
    host->stage()->addChild(form);
    const auto field = form->child<movie::TextField>("name");
    field->editable = true;
    field->maxCharacters = 5;
    int submits = 0;
    field->submit = [&submits] { submits++; };
    for (const SDL_Keycode end : {SDLK_RETURN, SDLK_ESCAPE}) {
        field->setText("");
        host->stage()->setFocus(field);
        helper->onFrame();
        type("[A\tda");
        EXPECT_EQ(field->text(), "A da");
        type("line");
        EXPECT_EQ(field->text(), "A dal");
        press(end);
        EXPECT_FALSE(host->stage()->focus());
        EXPECT_EQ(submits, 1); // not when it is cancelled
    }
}

// Chats, with a computer's keys.
TEST_F(TypingTest, AFieldThatGoesOnTakesTheNextLine) {
    const auto form = clip(R"({"kids": [{"text": "line", "at": [0, 0, 200, 40]}]})", false);
    host->stage()->addChild(form);
    const auto field = form->child<movie::TextField>("line");
    field->editable = field->goesOn = true;
    std::vector<std::string> sent;
    field->submit = [&] {
        sent.push_back(field->text());
        field->setText("");
    };
    host->stage()->setFocus(field);
    helper->onFrame();
    for (const char* line : {"Who is there?", "Nobody?"}) {
        type(line);
        press(SDLK_RETURN);
    }
    EXPECT_EQ(sent, (std::vector<std::string>{"Who is there?", "Nobody?"}));
    field->setText("Nobody?"); // it was refused
    helper->onFrame();
    type(" Well");
    EXPECT_EQ(field->text(), "Nobody? Well");
    press(SDLK_ESCAPE);
    EXPECT_FALSE(host->stage()->focus());
    EXPECT_EQ(sent.size(), 2u);
}

// A clan's chat makes room for the list of clans when its writer is sent away.
TEST_F(TypingTest, AFieldThatCannotBeSeenTakesNoMore) {
    const auto form = clip(R"({"kids": [{"text": "line", "at": [0, 0, 200, 40]}]})", false);
    const auto field = form->child<movie::TextField>("line");
    int submits = 0;
    field->submit = [&submits] { submits++; };
    for (const bool isOnlyHidden : {false, true}) {
        host->stage()->addChild(form);
        host->stage()->setFocus(field);
        helper->onFrame();
        type("Who is");
        if (isOnlyHidden)
            form->setVisible(false);
        else
            form->detach();
        type(" there?");
        press(SDLK_RETURN);
        EXPECT_FALSE(host->stage()->focus());
        EXPECT_EQ(field->text(), "Who is");
        EXPECT_EQ(submits, 0);
        field->setText("");
    }
}
