#pragma once
#include "engine/core/engine.h"

namespace tq::MiniGameBase {
using namespace engine;

struct MonoSingletonCreator {
    static bool IsUnitTestMode;                    // nothing is kept across scenes, and disposal destroys at once

    // The active component of this class in the scenes, or one on a new object: at `path` when there is one, else named after the class.
    static Ref<Component> Create(Class& c, const std::string& path);
    static Ref<Component> CreateComponentOnGameObject(Class& c, const std::string& path, bool dontDestroy);
    static Ref<SceneObject> FindGameObject(const std::string& path, bool build, bool dontDestroy);
    static void Remove(Ref<SceneObject> object);
};

// A component of which there is one, found in the scene or made when first asked for. A class that wants a place of its own
// says `static constexpr const char* PathInHierarchy = "Root/Child";`
template<class T> class MonoSingleton : public Component {
public:
    static inline Ref<T> m_instance;

    // None once the app quits. One that is about to be destroyed counts as absent: it belongs to a level that has closed.
    static Ref<T> Instance() {
        if (quitting() || (m_instance && !m_instance->dying())) return m_instance;
        std::string path;
        if constexpr (requires { T::PathInHierarchy; }) path = T::PathInHierarchy;
        m_instance = As<T>(MonoSingletonCreator::Create(classOf<T>, path));
        if (m_instance) m_instance->OnSingletonInit();
        return m_instance;
    }
    static bool IsApplicationQuit() { return quitting(); }
    static void Dispose() {
        if (!m_instance) return;
        m_instance->OnDispose();
        MonoSingletonCreator::Remove(m_instance->object);
        if (MonoSingletonCreator::IsUnitTestMode) m_instance = nullptr;
    }
    void StartUp() {}

    virtual void OnSingletonInit() {}
    virtual void OnDispose() {}
    void OnApplicationQuit() override {
        if (!m_instance) return;
        m_instance->OnDispose();
        Destroy(m_instance->object);
        m_instance = nullptr;
    }
    void OnDestroy() override { if (m_instance.object() == this) m_instance = nullptr; }
};

// A plain object of which there is one, made when first asked for.
template<class T> class Singleton {
public:
    static inline std::shared_ptr<T> m_instance;

    static T& Instance() {
        if (!m_instance) {
            m_instance = std::make_shared<T>();
            m_instance->OnSingletonInit();
        }
        return *m_instance;
    }
    static void Dispose() {
        if (auto gone = m_instance) gone->OnDispose(), m_instance = nullptr;
    }
    void StartUp() {}
    virtual ~Singleton() = default;
    virtual void OnSingletonInit() {}
    virtual void OnDispose() {}
};

}
