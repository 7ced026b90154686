// Base of the managers: one object of each class, reached from anywhere.
//     class Gateway : public ClientCore::VexoSingleton<Gateway> { ... };
//     Gateway::instance()->call(...);
#pragma once

#include "client/Globals.h"
#include "platform/engine/Scene.h"

#include <atomic>

namespace ClientCore {

template<class T>
class VexoSingleton : public engine::Component {
public:
    // Null before the game has made its managers, and between two games.
    static T* instance() {
        if (T* known = m_Instance.load(std::memory_order_acquire)) return known;
        if (Globals::instance()) m_Instance = Globals::instance()->template getSingleton<T>();
        return m_Instance;
    }

    // Sets the manager up, once all of them exist.
    virtual void Init() {}

    void onStarted() override { Init(); }
    void onDestroyed() override { m_Instance = nullptr; }
    void onQuit() override { m_Instance = nullptr; }

private:
    inline static std::atomic<T*> m_Instance = nullptr; // the thread that decodes the game data asks too
};

// The same for an object that is part of a scene and outlives it. Once it is gone, no other one takes its place.
template<class T>
class VexoSingleton2 : public engine::Component {
public:
    static T* instance() {
        if (!m_Instance && !inited) {
            m_Instance = engine::Scene::findComponent<T>();
            if (m_Instance) {
                m_Instance->object()->keepThroughLoads();
                inited = true;
                m_Instance->Init();
            }
        }
        return m_Instance;
    }
    static bool instanceok() { return m_Instance != nullptr; }

    virtual void Init() {}

    void onDestroyed() override { m_Instance = nullptr; }
    void onQuit() override { m_Instance = nullptr; }

private:
    inline static T* m_Instance = nullptr;
    inline static bool inited = false;
};

} // namespace ClientCore
