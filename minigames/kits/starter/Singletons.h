#pragma once
#include "engine/core/engine.h"

// Each game's managers exist once, and know nothing of other games. T is always the class that derives.
namespace starter {
using namespace engine;

// A plain object, made when first asked for and kept until the engine stops. Calls Init() on the new one where T has it:
// that must not ask for Instance() itself.
template<class T> class Singleton {
public:
    static T& Instance() {
        static const AtStage stopped(Stage::Stopped, [] { instance = nullptr; });
        if (!instance) {
            auto made = std::make_unique<T>();
            made->Init();
            instance = std::move(made);
        }
        return *instance;
    }
    virtual ~Singleton() = default;

protected:
    virtual void Init() {}
    static inline std::unique_ptr<T> instance;
    friend T;
};

// Components of which one is registered; the others of the class remove themselves. One that goes at the end of this frame,
// with the level that it belongs to, counts as absent. Overriders of Awake and OnDestroy call these.
template<class T> class SingletonMonoBehavior : public Component {
public:
    static inline Ref<T> s_instance;
    static inline int instance_count = 0;

    static Ref<T> Instance() { return s_instance; }
    static bool Present() { return s_instance && !s_instance->dying(); }
    virtual void Init() {}

    void Awake() override {
        ++instance_count;
        if (Present()) return Destroy(Ref<Object>(this));
        s_instance = Ref<T>(static_cast<T*>(this));
        Init();
    }
    void OnDestroy() override {
        --instance_count;
        if (s_instance.object() == this) s_instance = nullptr;
    }
};

// The scene object that holds the components which make themselves.
class SingletonGameObject {
public:
    static constexpr const char* s_objName = "SingletonObject";
    static Ref<SceneObject> s_SingletonObject;

    static Ref<SceneObject> GetObject();
    static void DestroyObject();
};

// Variants: whether it survives scene loads, and whether Instance() makes one.
template<class T, bool Survives, bool Makes> class LastingSingleton : public Component {
public:
    static inline Ref<T> s_instance;

    static bool Present() { return s_instance && !s_instance->dying(); }
    static Ref<T> Instance() {
        if constexpr (Makes) if (!Present()) CreateInstance();
        return s_instance;
    }
    static void CreateInstance() requires Makes {
        if (Present()) return;
        auto holder = SingletonGameObject::GetObject();
        if constexpr (Survives) KeepAcrossScenes(holder);
        auto there = FindAllComponents<T>();
        std::erase_if(there, [](auto& c) { return c->dying(); });
        if (there.empty()) holder->template AddComponent<T>();
        else if (there.size() > 1) for (auto& c : there) Destroy(c);       // nobody can tell which is meant
    }
    static void ReleaseInstance() {
        if (Present()) Destroy(s_instance);
        s_instance = nullptr;
    }
    virtual void Init() {}

    void Awake() override {
        if constexpr (Survives && Makes) KeepAcrossScenes(object);
        if (Present()) return Destroy(Ref<Object>(this));
        if constexpr (Survives) KeepAcrossScenes(object);
        s_instance = Ref<T>(static_cast<T*>(this));
        Init();
    }
    void OnDestroy() override { if (s_instance.object() == this) s_instance = nullptr; }
};
template<class T> using SingletonMonoBehaviorNoDestroy = LastingSingleton<T, true, false>;
template<class T> using SingletonMonoBehaviorAutoCreate = LastingSingleton<T, false, true>;
template<class T> using SingletonMonoBehaviorAutoCreateNoDestroy = LastingSingleton<T, true, true>;

}
