// An empty scene, and components that write down what they are told.
#pragma once

#include "platform/engine/Console.h"
#include "platform/engine/Life.h"
#include "platform/engine/Scene.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <functional>
#include <string>
#include <vector>

namespace engine {

inline std::vector<std::string> told; // "created Door"

// Does what `on` says for a callback, after writing it down.
class Teller : public Component {
public:
    std::function<void(std::string_view callback)> on;

    void onCreated() override { tell("created"); }
    void onEnabled() override { tell("enabled"); }
    void onDisabled() override { tell("disabled"); }
    void onStarted() override { tell("started"); }
    void onFrame() override { tell("frame"); }
    void onLateFrame() override { tell("late"); }
    void onDestroyed() override { tell("destroyed"); }

private:
    void tell(const std::string& callback) {
        told.push_back(callback + " " + object()->name);
        if (on) on(callback);
    }
};

class EmptyScene : public testing::Test {
protected:
    EmptyScene() {
        clear();
        Console::install();
        Console::setCallback([this](std::string_view text, std::string_view, Console::LogLevel level) {
            if (level != Console::LogLevel::Log) log_.emplace_back(text);
        });
    }
    ~EmptyScene() override {
        clear();
        Console::setCallback(nullptr);
    }

    // Warnings and errors since the last call.
    std::vector<std::string> takeLog() { return std::exchange(log_, {}); }

    static void clear() {
        Scene::clear();
        told.clear();
    }

    // A whole frame without drawing.
    static void runFrame() {
        Life::start();
        Life::frame();
        Life::start();
        Life::lateFrame();
        Life::flush();
    }

    static std::vector<std::string> takeTold() { return std::exchange(told, {}); }

private:
    std::vector<std::string> log_;
};

} // namespace engine
