// Stands in for the network: every request gets an answer in the same frame, without threads.
#pragma once

#include "client/FileCache.h"
#include "client/Globals.h"
#include "client/LoadManager.h"
#include "core/KVR.h"
#include "core/Log.h"
#include "platform/device/ContentSink.h"
#include "platform/device/Transfer.h"
#include "platform/engine/Files.h"
#include "platform/engine/Life.h"
#include "platform/engine/MainThread.h"
#include "platform/engine/Scene.h"

#include <exception>
#include <filesystem>
#include <functional>
#include <string>
#include <unistd.h>

class FakeServer {
public:
    // What comes back for a URL.
    std::function<QuenCore::Bytes(const std::string& url)> answer;

    FakeServer() {
        QuenCore::Log::setLogger({}, {}, {});
        engine::Files::setFolders("/nowhere", folder);
        ClientCore::FileCache::setPaths("/nowhere", folder);
        QuenCore::KVR::envVars().put("kUrlBase", "http://server/");
        device::Transfer::carrier = [this](const auto& transfer) { carry(*transfer); };
    }

    ~FakeServer() {
        device::Transfer::carrier = {};
        std::error_code ignored;
        std::filesystem::remove_all(folder, ignored);
    }

    // A game that has only just begun.
    ClientCore::Globals& startGame() {
        engine::Scene::clear();
        auto* globals = engine::SceneObject::create("Game")->add<ClientCore::Globals>();
        globals->createSingleton<ClientCore::LoadManager>();
        return *globals;
    }

    void runFrame() {
        engine::deliverToMainThread();
        engine::Life::start();
        ClientCore::LoadManager::instance()->tick(1 / 30.0f);
        engine::Life::flush();
    }

private:
    void carry(device::Transfer& transfer) {
        const device::TransferRequest& request = transfer.request;
        try {
            device::ContentSink content(request.file, request.keepBytes, request.unpackGzip);
            content.write(answer(request.url));
            content.finish();
            transfer.finish({{}, content.size(), content.takeBytes(), {}});
        } catch (const std::exception& error) {
            transfer.finish({error.what()});
        }
    }

    const std::string folder = (std::filesystem::temp_directory_path() / ("zol_" + std::to_string(getpid()))).string();
};
