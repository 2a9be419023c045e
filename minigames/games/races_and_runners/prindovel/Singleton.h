#pragma once
#include "engine/core/engine.h"

// This game's managers enter a registry, which tells them all when a level ends.
namespace Prindovel {
using namespace engine;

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

}
