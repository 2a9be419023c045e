#pragma once
#include "minigames/kits/small/Entries.h"

// Sentorra: a runner stacks rings of its own colour on its neck, and pays ten of them at each glass wall of the finish.
namespace SentorraMiniGame {
using namespace engine;

enum class GameState { Open, State, Pause, Fail, Reset, Suspend, Close, Succeed };
using StateTable = std::map<GameState, Callback<void()>>;  // through which the level reaches its entry

class SentorraEnter : public kits::LoggingEntry, public tq::Singleton<SentorraEnter> {
public:
    SentorraEnter() { tellsEach = true; }
    void Open(int levelId, tq::Loader loader, tq::Messager messager) override;
    void Reset() override;  // the track anew, without loading
    void Succeed();
    bool windowOpen() const override;

private:
    void EndPlay() override;
    void Build(Ref<Template> root);
    StateTable States();
};

// The root of a level.
class SentorraLevelEnter : public Component {
public:
    void Init(int levelId, StateTable btnNames);
};

// The first one that wakes up is the `instance` for as long as it lives; another one destroys its object.
template<class Self> class OnlyOne : public Component {
public:
    static inline Ref<Self> instance;

    void Awake() override {
        if (instance && !instance->dying()) return Destroy(object);
        instance = static_cast<Self*>(this);
        Begin();
    }
    void OnDestroy() override {
        if (instance.object() == this) instance = nullptr;
    }

protected:
    virtual void Begin() {}
};

}
