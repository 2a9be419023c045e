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

}
