/*
 * Keeps the running loaders in a list, adds up the frames' dt as its clock and polls each loader
 * in tick, taking off those that have ended. onMessage decodes the downloader's JSON and hands it
 * to the loader with the same internal ID, which notes it and acts when it is next polled. The
 * walk in tick shares next_ with removeLoader, so that listeners may remove loaders while it runs.
 */
#include "client/LoadManager.h"

#include "client/CometInternal.h"
#include "client/Devices.h"
#include "client/QuilletLoader.h"
#include "core/Errors.h"
#include "core/Json.h"
#include "core/Log.h"

#include <algorithm>

namespace ClientCore {

using QuenCore::ASObject;

void LoadManager::Init() { CometInternal::init(); }

void LoadManager::onDestroyed() {
    // The member is emptied first: dispose calls removeLoader, which then finds nothing to erase,
    // so this walk isn't disturbed.
    for (const LoaderPtr& loader : std::exchange(m_tickingLoaders, {})) {
        // Whoever listens may keep the loader, which keeps its listeners.
        loader->Loaded.clear();
        loader->Error.clear();
        loader->Progress.clear();
        loader->dispose();
    }
    next_ = m_tickingLoaders.end();
    VexoSingleton::onDestroyed();
}

void LoadManager::removeLoader(const Loader& loader) {
    const auto found = std::ranges::find(m_tickingLoaders, &loader, &LoaderPtr::get);
    if (found == m_tickingLoaders.end()) return;
    // Erasing it would leave next_ dangling. When the poll of A disposes of B in the list A, B, C,
    // the walk goes on with C.
    if (found == next_) ++next_;
    m_tickingLoaders.erase(found);
}

void LoadManager::tick(float dt) {
    now_ += dt;
    for (auto at = m_tickingLoaders.begin(); at != m_tickingLoaders.end(); at = next_) {
        next_ = std::next(at);
        // A reference of its own, since a listener may dispose of the loader during the poll and
        // so drop the list's.
        const LoaderPtr loader = *at;
        if (loader->checkIfComplete()) removeLoader(*loader);
    }
    next_ = m_tickingLoaders.end();
}

void LoadManager::setLoaderThreadCounts(int foreground, int background) {
    downloader().setLoaderThreadCounts(foreground, background);
}

bool LoadManager::onMessage(std::string_view method, const std::string& text) {
    using Handler = void (QuilletLoader::*)(const ASObject&);
    const Handler handler = method == "didReceiveResponse" ? &QuilletLoader::didReceiveResponse
                            : method == "didReceiveError"  ? &QuilletLoader::didReceiveError
                            : method == "didComplete"      ? &QuilletLoader::didComplete
                                                           : nullptr;
    // An unknown method is refused before its text is decoded; "slEvent" has no handler but is
    // passed on below.
    if (!handler && method != "slEvent") return false;
    try {
        const QuenCore::Value decoded = QuenCore::Json::decode(text);
        if (!decoded.isObject()) throw QuenCore::FormatError("no object");
        const ASObject& message = *decoded.object();
        if (!handler) {
            const int loader = message.get("loader").as<std::int32_t>();
            const std::string event(message.get("event").text()), data(message.get("data").text());
            CometInternal::onSLEvent(loader, event, data);
            return true;
        }
        const int id = message.get("id").as<std::int32_t>();
        for (const LoaderPtr& loader : Loaders(m_tickingLoaders)) {
            const auto quillet = std::dynamic_pointer_cast<QuilletLoader>(loader);
            if (quillet && quillet->internalID() == id) (quillet.get()->*handler)(message);
        }
    } catch (const QuenCore::Error& error) {
        // The answer is still true, because the method was a known one.
        QuenCore::Log::Warn("dropped a malformed message for loaders: " + error.text());
    }
    return true;
}

} // namespace ClientCore
