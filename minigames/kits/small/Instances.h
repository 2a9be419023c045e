#pragma once
#include "engine/core/engine.h"

// A kit's component is compiled once; these fronts give each game's copy, Self, a static way to reach it.
// Overriders of Awake and OnDestroy call their base's.
namespace kits {
using namespace engine;

// Ins(): the first one that woke up, for as long as it lives.
template<class Self, class Base = Component> class WithIns : public Base {
public:
    static inline Ref<Self> _ins;

    static Ref<Self> Ins() { return _ins; }
    void Awake() override {
        if (!_ins || _ins->dying()) _ins = static_cast<Self*>(this);
        Base::Awake();
    }
};

// Instance: the last one that woke up.
template<class Self, class Base = Component> class WithInstance : public Base {
public:
    static inline Ref<Self> Instance;

    void Awake() override {
        Base::Awake();
        Instance = static_cast<Self*>(this);
    }
    void OnDestroy() override {
        Base::OnDestroy();
        if (Instance.object() == this) Instance = nullptr;
    }
};

// instance: the same, and known before its base wakes up.
template<class Self, class Base = Component> class MonoSingleton : public Base {
public:
    static inline Ref<Self> instance;

    void Awake() override {
        instance = static_cast<Self*>(this);
        Base::Awake();
    }
    void OnDestroy() override {
        Base::OnDestroy();
        if (instance.object() == this) instance = nullptr;
    }
};

// Instance(): the same. Whoever asks too early gets none, and two lines in the log.
template<class Self> class StrictInstance : public Component {
public:
    static Ref<Self> Instance() {
        if (IsNull()) {
            LogError("空引用, 请检查你的场景中是否存在该单例;或者在你调用的时候该单例尚且没有Awake()");
            LogError(Format("{}is null!!!", classOf<Self>.name));
        }
        return instance_;
    }
    static void Instance(Ref<Self> one) { instance_ = one; }
    static bool IsNull() { return !instance_; }
    void Awake() override { instance_ = static_cast<Self*>(this); }

private:
    static inline Ref<Self> instance_;
};

}
