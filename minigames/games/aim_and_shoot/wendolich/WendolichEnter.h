#pragma once
#include "minigames/kits/small/Entries.h"
#include "minigames/kits/small/Instances.h"
#include "minigames/kits/small/LevelRelays.h"

// Wendolich: birds fly from a sling, and must push every dog into a deadly zone.
namespace Wendolich {
using namespace engine;

struct TagConfig {
    static constexpr const char *dieTag = "tag1", *fallTag = "tag2", *bulletTag = "tag3", *neeldleTag = "tag4", *blockBottom = "tag5",
                                *blockTag = "tag6", *dogTag = "tag7";
};

// The first of its kind stays; a later one removes its object.
template<class T> class MonoSingleton : public Component {
public:
    static inline Ref<T> Instance;
    bool isGlobal = false;  // outlives the scene

    static bool IsNull() { return !Instance; }
    void Awake() override {
        if (IsNull()) {
            Instance = static_cast<T*>(this);
            if (isGlobal) KeepAcrossScenes(object);
        } else Destroy(object);
        OnAwake();
    }
    void OnDestroy() override {
        if (Instance.object() == this) Instance = nullptr;
    }

protected:
    virtual void OnAwake() {}
};

// What the host opens.
class WendolichEnter : public kits::LoggingEntry, public tq::Singleton<WendolichEnter> {
public:
    int currentLevelId() const { return levelId; }

    WendolichEnter() { playsAtReset = true; }
    void Open(int levelId, tq::Loader loader, tq::Messager messager) override;
    void Success();

private:
    void Build(Ref<Template> root);
    void EndPlay() override;
};

// The root: the level and its buttons reach the entry through it.
class WendolichLevelEnter : public kits::LevelRelay {};

// Holds the levels' templates.
class LevelController : public kits::WithInstance<LevelController> {
public:
    List<Ref<Template>> levelPrefabs;  // from level 1 on
    int CurrentLevelNum = 0;

    Ref<SceneObject> JumpTargetLevelUnUseRes(int levelNum);  // none: no such level
};

}
