// Polls all running loaders once a frame, and hands them the messages of the device's downloader.
#pragma once

#include "client/Loader.h"
#include "client/VexoSingleton.h"
#include "core/ASObject.h"

#include <functional>
#include <list>

namespace ClientCore {

class LoadManager : public VexoSingleton<LoadManager> {
public:
    void Init() override;
    void onDestroyed() override; // gives all loaders up that still run

    void addLoader(LoaderPtr loader) { m_tickingLoaders.push_back(std::move(loader)); }
    void removeLoader(const Loader& loader);

    // Loaders that are started meanwhile take part, those that are disposed don't any more.
    void tick(float dt);
    double now() const { return now_; } // seconds, as frames count them

    void setLoaderThreadCounts(int foreground, int background);

    // "didReceiveResponse", "didReceiveError", "didComplete" and "slEvent". What is malformed is dropped.
    bool onMessage(std::string_view method, const std::string& text) override;

private:
    using Loaders = std::list<LoaderPtr>;

    double now_ = 0;
    Loaders m_tickingLoaders;                         // in the order of their starts
    Loaders::iterator next_ = m_tickingLoaders.end(); // the one that the running walk goes on with
};

} // namespace ClientCore
