#pragma once
#include "engine/core/engine.h"

namespace Prindovel {
using namespace engine;

// This game's plain managers enter a registry, which tells them all when a level ends.
class ISingleton {
public:
    virtual ~ISingleton() = default;
    virtual void Init() {}
    virtual void Release() {}
};

struct SingleManager {
    static void AddSingle(std::shared_ptr<ISingleton> singleton);  // in the place of one of its class; kept until the engine stops
    static void Clear();                                           // releases each; they stay registered
};

template<class T> class Singleton : public ISingleton {
public:
    static T& Instance() {
        auto one = instance.lock();
        if (!one) {
            instance = one = std::make_shared<T>();
            one->Init();
            SingleManager::AddSingle(one);
        }
        return *one;
    }

private:
    static inline std::weak_ptr<T> instance;  // the registry owns it
};

void MakeInLevel(Class& c);  // on an object of its own, below the level's root

// A component of which a level has one. Asked for one that its template lacks, it is made. Overriders of the two hooks call these.
template<class T> class MonoSingleton : public Component {
public:
    static inline Ref<T> sInstance;

    static Ref<T> Instance() {
        if (!sInstance) MakeInLevel(classOf<T>);
        return sInstance;
    }
    static bool IsInit() { return bool(sInstance); }
    void Awake() override {
        if (!sInstance) sInstance = static_cast<T*>(this);
        Init();
    }
    void OnDestroy() override {
        if (sInstance.object() == this) sInstance = nullptr;
        Release();
    }
    virtual void Init() {}
    virtual void Release() {}
};

}
