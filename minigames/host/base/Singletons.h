#pragma once
#include "engine/core/engine.h"

// Classes of which there is one object. T is always the class that derives.
namespace tq::MiniGameBase {
using namespace engine;

struct MonoSingletonCreator {
    static bool IsUnitTestMode;  // nothing is kept across scenes, and disposal destroys at once

    // The active component of this class in the scenes, or one on a new object: at `path`, without one named after the class.
    static Ref<Component> CreateMonoSingleton(Class& c, const std::string& path);
    static Ref<Component> CreateComponentOnGameObject(Class& c, const std::string& path, bool dontDestroy);
    static Ref<SceneObject> FindGameObject(const std::string& path, bool build, bool dontDestroy);
};

// A component that is found in the scene, or made when first asked for. A class that wants a place of its own says
//
//     static constexpr const char* PathInHierarchy = "Root/Child";
template<class T> class MonoSingleton : public Component {
public:
    static constexpr const char* PathInHierarchy = "";
    static inline Ref<T> m_instance;

    // None is made once the app quits. One that is about to be destroyed counts as absent: it belongs to a level that has closed.
    static Ref<T> Instance() {
        if (quitting() || (m_instance && !m_instance->dying())) return m_instance;
        m_instance = As<T>(MonoSingletonCreator::CreateMonoSingleton(classOf<T>, T::PathInHierarchy));
        if (m_instance) m_instance->OnSingletonInit();
        return m_instance;
    }
    static bool IsApplicationQuit() { return quitting(); }
    static void Dispose() {
        auto one = m_instance;
        if (!one) return;
        one->OnDispose();
        if (MonoSingletonCreator::IsUnitTestMode) DestroyNow(one->transform->root()->object);
        else Destroy(one->object);
    }
    void StartUp() {}  // Instance()->StartUp() makes it

    virtual void OnSingletonInit() {}
    virtual void OnDispose() {}
    void OnApplicationQuit() override {
        Dispose();
        m_instance = nullptr;
    }
    void OnDestroy() override {
        if (m_instance.object() == this) m_instance = nullptr;
    }
};

// A plain object, made when first asked for and kept until it is disposed of or the engine stops.
template<class T> class Singleton {
public:
    static inline std::shared_ptr<T> m_instance;

    static std::shared_ptr<T> Instance() {
        static const AtStage stopped(Stage::Stopped, Dispose);
        if (!m_instance) {
            m_instance = std::make_shared<T>();
            m_instance->OnSingletonInit();
        }
        return m_instance;
    }
    static void Dispose() {
        if (m_instance) m_instance->OnDispose();
        m_instance = nullptr;
    }
    void StartUp() {}

    virtual ~Singleton() = default;
    virtual void OnSingletonInit() {}
    virtual void OnDispose() {}
};

}
