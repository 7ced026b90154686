// The managers that things of the world need, and templates written by the test. Nothing is drawn.
#pragma once

#include "content/LoadProxy.h"
#include "content/QUENTextureManager.h"
#include "core/Bytes.h"
#include "core/KVR.h"
#include "platform/engine/Clock.h"
#include "platform/engine/resources/Resources.h"
#include "render/Components.h"
#include "render/fx/ParticleManager.h"
#include "tests/LogLines.h"
#include "tests/client/ManagersFixture.h"

namespace ZOL {

class World : public WithManagers {
protected:
    World() {
        QuenCore::KVR::envVars().put("kUrlCDN", "http://content/");
        ClientCore::FileCache::initCacheDir();
        registerRenderComponents();
        globals->createSingleton<LoadProxy>();
        globals->createSingleton<ResourceManager>();
        globals->createSingleton<QUENTextureManager>();
        createRenderManagers(*globals);
        frame(0);
    }

    // By its nodes, the first of which is the root.
    void write(const std::string& name, const std::string& nodes) {
        const std::string file =
            R"({"asset": {"version": "2.0"}, "scenes": [{"nodes": [0]}], "nodes": [)" + nodes + "]}";
        engine::Files::write(folder + "/data/resources/" + name + ".gltf", QuenCore::bytesOf(file));
        slashes += '/'; // another folder is looked through anew
        engine::Files::setFolders(folder + "/data" + slashes, folder + "/own");
    }
    // A node with one component.
    static std::string node(const std::string& name, const std::string& component, const std::string& fields = "") {
        return R"({"name": ")" + name + R"(", )" + fields + R"("extras": {"components": [)" + component + "]}}";
    }

    static void frame(double seconds) {
        using engine::Life;
        engine::Clock::beginFrame(seconds);
        Life::start();
        Life::frame();
        Life::start();
        Life::lateFrame();
        Life::flush();
    }

private:
    std::string slashes;
};

} // namespace ZOL
