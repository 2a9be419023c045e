#pragma once
#include "engine/device/sound.h"
#include "engine/draw/camera.h"
#include "engine/ui/graphic.h"
#include "minigames/kits/kem/Kem.h"

namespace KemBelvastro {
using namespace engine;

class Line;
class MainUI;
struct Kit {
    static Ref<SceneObject> Level();
};

class EventManager : public kem::EventManager<Kit> {};
class DataManager : public kem::InstanceBase<DataManager, Kit, kem::SaveFile> {};

struct LevelStruct {
    int CountDown = 5;                          // seconds
    bool NextLevelOrOver = true;                // who lasts so long has won, else lost
    std::string LevelDescription = "关卡描述";  // the number of a text of the main game
};
class LevelData : public DataAsset {
public:
    List<LevelStruct> LevelList;
    const LevelStruct& GetLevelStruct(int id) const;  // the last one, with an error, for an id beyond them
};
class AudioData : public DataAsset {
public:
    Ref<AudioClip> MainUIBGM, GameBGM, victoryBGM, FailedEffect, SucceedEffect, ClickEffect;
};

// What every level brings along: camera, sounds, screen, the drawn line and the result.
class MainManager : public kits::WithInstance<MainManager> {
public:
    Ref<AudioSource> BGM, Effect;
    Ref<Camera> mainCamera;
    Ref<Material> LightMaterial;  // of what glows
    Ref<Template> DeathEffect, Victory;
    Ref<SceneObject> _DeathObj;
    Ref<SceneObject> GameRoot;  // lines, effects and what is thrown
    Ref<LevelData> Levels;
    Ref<AudioData> Audios;
    bool bLight = true;
    bool LevelIsOver = false;
    Ref<KemBelvastro::MainUI> MainUI;
    int CanFailedNum = 2;
    Ref<KemBelvastro::Line> Line;
    bool GameStart = false;  // the line is released

    void Awake() override;
    void LevelStart();
    void Succeed();
    void Failed();
    void SpawnDeathEffect(Vector3 position, float life);
    void DestroyLine();
    void PlayClickAudio();
    void BackHome();
    void CloseLevel();
    void ChangeLight();
    void ResetFailedNum() { CanFailedNum = 2; }

    void PlayMusic(Ref<AudioClip> clip);  // goes on with the one that plays
    void PlayEffect(Ref<AudioClip> clip);
};

// ---- screens -------------------------------------------------------------------------------------------------------------------

// Shown while a level plays.
class MainUI : public Component {
public:
    Ref<Text> CountDown, LevelDescription, LevelIndex;

    void BackToChooseUI();
    void Reset();
};

// The rest belongs to menus that nothing opens: the host has its own.
class StartUI : public Component {
public:
    void StartGame();
    void ChooseLevel();
};
class SucceedUI : public Component {
public:
    void OnEnable() override;
    void NextLevel();
    void OpenChooseLevel();
};
class FailedUI : public Component {
public:
    void OnEnable() override;
    void TryAgain();
    void OpenChooseLevel();
};
class ChooseLevelUI : public Component {
public:
    Ref<SceneObject> levelItem;  // a level's button
    Ref<Transform> levelRoot;
    Ref<Text> LevelPassText;
    List<Ref<SceneObject>> Buttons;
    Ref<Sprite> passed, now, locked;

    void OnEnable() override;
    void BackToStart();
};

}

namespace KemBelvastro::Script {
using KemBelvastro::AudioData;
namespace Manager {
namespace Main {
using KemBelvastro::MainManager;
}
namespace DataManager {
using KemBelvastro::DataManager;
}
namespace EventManager {
using KemBelvastro::EventManager;
}
}
namespace UI {
using KemBelvastro::MainUI, KemBelvastro::StartUI, KemBelvastro::SucceedUI, KemBelvastro::FailedUI, KemBelvastro::ChooseLevelUI;
}
}
