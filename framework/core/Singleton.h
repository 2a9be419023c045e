#pragma once
#include "engine/core/engine.h"

namespace Dravo::Base {

// One plain object, made when first asked for.
template<class T> class Singleton {
public:
    static std::shared_ptr<T> Instance() {
        static const auto _instance = std::make_shared<T>();
        return _instance;
    }
};

}

namespace Dravo::Script {
using namespace engine;

// One component: that of the loaded scenes, or else a new one on an object of its own. It stays when the scene changes, and once
// it is destroyed there is none until the app starts anew.
template<class T> class Singleton : public Component {
public:
    static Ref<T> Instance() {
        static const AtStage begin(Stage::Started, [] { _applicationIsQuiting = false; });
        if (_applicationIsQuiting || _instance) return _instance;
        const Guest::Aside ofApp;
        _instance = FindComponent<T>();
        if (!_instance) _instance = CreateObject(classOf<T>.name)->template AddComponent<T>();
        KeepAcrossScenes(_instance->object);
        return _instance;
    }
    static Ref<T> InstanceThreadSafe() { return Instance(); }  // only the main thread touches objects

    void OnDestroy() override {
        _applicationIsQuiting = true;
        _instance = nullptr;
    }

private:
    static inline Ref<T> _instance;
    static inline bool _applicationIsQuiting = false;
};

}
