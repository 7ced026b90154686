// Movies written in the test, on a stage of their own.
#pragma once

#include "platform/movie/MovieLibrary.h"
#include "platform/movie/Stage.h"
#include "platform/movie/TextField.h"

#include <gtest/gtest.h>

#include <map>

namespace movie {

class MovieTest : public testing::Test {
protected:
    MovieTest() {
        MovieLibrary& library = MovieLibrary::shared();
        library.clear();
        library.readFile = [this](const std::string& uri) -> std::optional<std::string> {
            const auto found = files.find(uri);
            return found == files.end() ? std::nullopt : std::optional(found->second);
        };
        library.readPackaged = [](const std::string& uri) { return packaged(uri); };
        library.onFault = [this](const std::string& where, const std::string& what) {
            faults.push_back(where + ": " + what);
        };
        if (!Fonts::shared().find("main")) library.registerFonts();
        stage->fit(1080, 1920);
    }
    ~MovieTest() override {
        MovieLibrary& library = MovieLibrary::shared();
        library.clear();
        library.readFile = nullptr;
        library.onFault = nullptr;
        library.localise = nullptr;
    }

    static std::optional<std::string> packaged(const std::string& uri);

    // A clip of a symbol that is given as JSON, on the stage unless told otherwise.
    std::shared_ptr<MovieClip> clip(const std::string& item, bool shown = true) {
        const std::string file = "T" + std::to_string(files.size()) + ".swf";
        files[file] = "{\"S\": " + item + "}";
        const auto made = std::make_shared<MovieClip>(file + ":S");
        if (shown) stage->addChild(made);
        return made;
    }

    void frame(float seconds = 1 / 30.0f) {
        stage->tick(seconds);
        stage->paint();
    }
    void down(float x, float y, int id = 0) { stage->touch({id, Touch::Phase::Down, {x, y}}); }
    void move(float x, float y, int id = 0) { stage->touch({id, Touch::Phase::Move, {x, y}}); }
    void up(float x, float y, int id = 0) { stage->touch({id, Touch::Phase::Up, {x, y}}); }
    void tap(float x, float y) {
        down(x, y);
        up(x, y);
    }

    std::map<std::string, std::string> files;
    std::vector<std::string> faults;
    std::shared_ptr<Stage> stage = std::make_shared<Stage>();
};

} // namespace movie
