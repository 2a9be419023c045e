#pragma once
#include "engine/device/sound.h"
#include "engine/draw/camera.h"
#include "engine/ui/graphic.h"
#include "minigames/games/aim_and_shoot/ithravel3d/Characters.h"
#include "minigames/games/aim_and_shoot/ithravel3d/Ithravel3DEnter.h"
#include "minigames/kits/small/Instances.h"

namespace Ithravel3D {

// The root of a level: it counts enemies, pieces and time, and decides the result.
class Ithravel3DGameManager : public kits::WithIns<Ithravel3DGameManager> {
public:
    float m_SetTime = 0;  // the time limit
    Ref<Text> LevelNumUI, TipText;
    Ref<Image> GameUIBKImg;        // the beam works where nothing covers it
    Ref<Material> m_GrayMaterial;  // of the dead
    Ref<AudioSource> m_AudioSource;
    Ref<Camera> m_Camera;

    Ref<Ithravel3DLevelManager> LevelManager, DaojuManager;  // of the bodies; of the props
    int Level = 0, m_Enemys = 0;
    float m_Timer = 0;
    bool IsGameEnd = false;
    bool IsMeltFail = false;  // there is a fort, so the level goes on without pieces
    std::map<std::string, Event<>> eventDic;
    List<Ref<SceneObject>> MeltObjs;  // the pieces in play
    List<Ref<Ithravel3DHostage>> HostagePC;

    void Start() override;
    void Update() override;
    void LoadSceneDelay() { StartRoutine(LoadScene()); }  // the characters come last
    void AddEventListener(const std::string& name, Callback<void()> action) { eventDic[name].Add(std::move(action)); }
    void EventTrigger(const std::string& name) { eventDic[name](); }
    static bool IsClickObj(Vector2 _position, Ref<Graphic> element);

    void GameEnd(bool _IsWin, float _DelayTime);
    void GameWin();
    void GameFail();
    void AddEnemy() { ++m_Enemys; }
    void KillEnemy();
    void KillHostage() { GameEnd(false, 3); }
    void AddMeltObjs(Ref<SceneObject> _gameObject) { MeltObjs.Add(_gameObject); }
    void SubMeltObjs(Ref<SceneObject> _gameObject);

    void OnBack() { Ithravel3DEnter::Instance()->Back(); }
    void OnAgain() { Ithravel3DEnter::Instance()->Again(); }

private:
    Routine LoadScene();
};
inline Ref<Ithravel3DGameManager> Manager() { return Ithravel3DGameManager::Ins(); }

// Holds the clips. Once the level is decided, only PlaySE sounds.
class Ithravel3DAudioManager : public kits::WithIns<Ithravel3DAudioManager> {
public:
    Ref<AudioClip> RaySE, StoneSE, BadGuySE, WinSE, GirlSE, FailSE;
    Ref<AudioSource> bgmSC;

    void Awake() override;
    void PlaySE(Ref<AudioSource> _AudioSource, Ref<AudioClip> _AudioClip);
    void NowPlaySE(Ref<AudioSource> _AudioSource, Ref<AudioClip> _AudioClip);
    void PlayOneShotSE(Ref<AudioSource> _AudioSource, Ref<AudioClip> _AudioClip);
    void PlayRaySE(Ref<AudioSource> _AudioSource);
    void StopRaySE(Ref<AudioSource> _AudioSource);
};
inline Ref<Ithravel3DAudioManager> Sounds() { return Ithravel3DAudioManager::Ins(); }

}
