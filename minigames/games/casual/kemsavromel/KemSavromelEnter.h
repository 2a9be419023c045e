#pragma once
#include "engine/physics/physics.h"
#include "minigames/kits/kem/Kem.h"
#include "minigames/kits/small/Entries.h"

namespace KemSavromel {
using namespace engine;

class ActorBase;
class AnimationData;
class AvatarData;
class Player;

struct Kit {
    static Ref<SceneObject> Level();
};
class EventManager : public kem::EventManager<Kit> {};
class SoundManager : public kem::InstanceBase<SoundManager, Kit, kem::OneShots> {};
class UIManager : public kem::InstanceBase<UIManager, Kit, kem::Screens> {};
class DataManager : public kem::InstanceBase<DataManager, Kit, kem::SaveFile> {};
void PlaySound(Ref<AudioClip> clip, float lock);
std::string TextOf(int id);  // of the main game

struct LayerName {
    static constexpr const char *Enemy = "L12", *EnemyHome = "L13", *PlayerActor = "L14", *MainPlayer = "L15";
};

// The levels' templates, in order.
class LevelData : public DataAsset {
public:
    List<Ref<Template>> Levels;
};

// The entry of the crowd runner: gates change how many run and how old they are.
class KemSavromelEnter : public kits::LoggingEntry, public tq::Singleton<KemSavromelEnter> {
public:
    Ref<KemSavromel::LevelData> LevelData;
    Ref<Template> NowLevel;

    void Open(int levelId, tq::Loader loader, tq::Messager messager) override;
    void Close() override;
    void Success();
    void DestroyLevel() { TearDown(); }

protected:
    void EndPlay() override;
    List<Value> FinishValues(bool won) const override { return {won, 0}; }

private:
    void Build();
};

// The root of a level: sets up light, fog and camera, and starts the crowd.
class RunLevel : public kem::Level<RunLevel, Kit> {
public:
    Ref<KemSavromel::AvatarData> AvatarData;
    Ref<KemSavromel::AnimationData> AnimationData;
    Ref<Template> LightRoot, Startpingtai, Actor, Victory;  // the light, the first platform, a member of the crowd, what a win brings
    Ref<AudioClip> UpLevelAudio;
    Ref<Player> MainPlayer;
    Ref<SceneObject> Light;

    void Awake() override;
    void GameStart();   // the crowd stands
    void LevelStart();  // the crowd runs
};
Ref<RunLevel> Run();  // none between levels
Ref<Player> Crowd();  // none before the level starts

// Follows the crowd from behind, and steps back when it stops.
class MyCamera : public Component {
public:
    float Speed = 2;
    void Update() override;
};

}

// Where content and scripts look for the classes.
namespace KemSavromel::Script {
namespace Other {
using KemSavromel::KemSavromelEnter;
}
namespace Data {
using KemSavromel::LevelData;
}
namespace GameCore::Level {
using KemSavromel::RunLevel;
}
namespace Manager {
namespace EventManager {
using KemSavromel::EventManager;
}
namespace SoundManager {
using KemSavromel::SoundManager;
}
namespace UIManager {
using KemSavromel::UIManager;
}
namespace DataManager {
using KemSavromel::DataManager;
}
}
namespace Camera {
using KemSavromel::MyCamera;
}
}
