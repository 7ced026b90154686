// The managers' host in an empty scene, a folder of its own for files, and frames until something has happened.
#pragma once

#include "client/FileCache.h"
#include "client/Globals.h"
#include "client/LoadManager.h"
#include "core/ASArray.h"
#include "core/Digest.h"
#include "core/Errors.h"
#include "platform/engine/Files.h"
#include "platform/engine/Life.h"
#include "platform/engine/MainThread.h"
#include "platform/engine/Scene.h"
#include "tests/WaitUntil.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <filesystem>
#include <functional>

class WithManagers : public testing::Test {
protected:
    WithManagers() {
        engine::Files::setFolders(folder + "/data", folder + "/own");
        ClientCore::FileCache::setPaths(folder + "/data", folder + "/own");
        makeManagers();
    }
    ~WithManagers() override {
        engine::Scene::clear();
        std::filesystem::remove_all(folder);
    }

    void makeManagers() {
        engine::Scene::clear();
        globals = engine::SceneObject::create("Game")->add<ClientCore::Globals>();
        loadManager = globals->createSingleton<ClientCore::LoadManager>();
    }

    virtual void runFrame() {
        engine::deliverToMainThread();
        engine::Life::start();
        loadManager->tick(1 / 30.0f);
        ClientCore::FileCache::updateBackground();
        engine::Life::flush();
    }

    // False when it doesn't happen in time. Helpers whose ASSERT has failed don't end a test: it then waits no more.
    bool waitFor(const std::function<bool()>& condition) {
        return !HasFatalFailure() && waitUntil(condition, [this] { runFrame(); });
    }

    const std::string folder = (std::filesystem::temp_directory_path() / QuenCore::Util::newGuid()).string();
    ClientCore::Globals* globals;
    ClientCore::LoadManager* loadManager;
};
