#pragma once
#include "engine/core/engine.h"

// Each game's managers exist once, and know nothing of other games. T is always the class that derives.
namespace starter {
using namespace engine;

// A plain object, made when first asked for and kept until the engine stops. Init() runs on the new one, and
// must not ask for Instance() itself.
template<class T> class Singleton {
public:
    static T& Instance() {
        static const AtStage stopped(Stage::Stopped, [] { _instance = nullptr; });
        if (!_instance) {
            auto made = std::make_unique<T>();
            static_cast<Singleton&>(*made).Init();
            _instance = std::move(made);
        }
        return *_instance;
    }
    virtual ~Singleton() = default;

protected:
    virtual void Init() {}

private:
    static inline std::unique_ptr<T> _instance;
};

// The scene object that holds the components which make themselves.
class SingletonGameObject {
public:
    static constexpr const char* s_objName = "SingletonObject";

    static Ref<SceneObject> GetObject();  // found by its name, or made
    static void DestroyObject();          // at once
};

// What the component singletons share: the first one that wakes up is registered, later ones remove themselves. One that goes
// at the end of this frame, with its level, counts as absent. Overriders of Awake and OnDestroy call their base's.
template<class T, class Base = Component> class ComponentSingleton : public Base {
public:
    static inline Ref<T> s_instance;

    static Ref<T> Instance() { return s_instance; }
    void Awake() override {
        if (Present()) return Destroy(Ref(this));
        s_instance = static_cast<T*>(this);
        Base::Awake();
        Init();
    }
    void OnDestroy() override {
        Base::OnDestroy();
        if (s_instance.object() == this) s_instance = nullptr;
    }

protected:
    virtual void Init() {}
    static bool Present() { return s_instance && !s_instance->dying(); }
    static void ReleaseInstance() { Destroy(std::exchange(s_instance, nullptr)); }
};

// Stands in a level, and goes with it.
template<class T, class Base = Component> class SingletonMonoBehavior : public ComponentSingleton<T, Base> {
public:
    static inline int instance_count = 0;  // with those that are about to remove themselves

    void Awake() override {
        ++instance_count;
        ComponentSingleton<T, Base>::Awake();
    }
    void OnDestroy() override {
        --instance_count;
        ComponentSingleton<T, Base>::OnDestroy();
    }
};

// Stays when another scene is loaded.
template<class T, class Base = Component> class SingletonMonoBehaviorNoDestroy : public ComponentSingleton<T, Base> {
public:
    using ComponentSingleton<T, Base>::ReleaseInstance;

    void Awake() override {
        if (!this->Present()) KeepAcrossScenes(this->object);
        ComponentSingleton<T, Base>::Awake();
    }
};

// Makes itself when first asked for.
template<class T, bool NoDestroy> class SelfMadeSingleton : public ComponentSingleton<T> {
public:
    using ComponentSingleton<T>::ReleaseInstance;

    static Ref<T> Instance() {
        CreateInstance();
        return ComponentSingleton<T>::s_instance;
    }
    static void CreateInstance() {
        if (ComponentSingleton<T>::Present()) return;
        auto holder = SingletonGameObject::GetObject();
        if (NoDestroy) KeepAcrossScenes(holder);
        auto there = FindAllComponents<T>();
        std::erase_if(there, [](auto& one) { return one->dying(); });
        if (there.empty()) holder->template AddComponent<T>();
        if (there.size() > 1)
            for (auto& one : there) Destroy(one);  // nobody can tell which is meant
    }
    void Awake() override {
        if (NoDestroy) KeepAcrossScenes(this->object);
        ComponentSingleton<T>::Awake();
    }
};
template<class T> using SingletonMonoBehaviorAutoCreate = SelfMadeSingleton<T, false>;
template<class T> using SingletonMonoBehaviorAutoCreateNoDestroy = SelfMadeSingleton<T, true>;

}
