#pragma once
#include "engine/device/sound.h"
#include "engine/draw/camera.h"
#include "engine/draw/renderer.h"
#include "minigames/kits/small/Entries.h"
#include "minigames/kits/small/Instances.h"

// Lunthave: a creature hatches, eats food and weaker rivals, evolves, and meets the boss in a tap fight.
namespace Lunthave {
using namespace engine;

class Player;
class PlayerInput;

// What the host opens. Its Pause stops nothing.
class LunthaveEnter : public kits::LoggingEntry, public tq::Singleton<LunthaveEnter> {
public:
    static inline float bgmVolume = 0;

    bool manyFingers() const override { return true; }  // the thumb that steered may rest while the other one taps
    LunthaveEnter() { tellsEach = true; }
    void Open(int levelId, tq::Loader loader, tq::Messager messager) override;
    void Reset() override;
    void Success() { Report(true); }

protected:
    void EndPlay() override;
};

// A level's numbers.
class LevelData : public Component {
public:
    List<float> spawnTime;  // of each rival
    List<int> spawnLevel;
    List<int> playerEvolveLevel;  // of stages 1 to 3; the last is also that of full size
    List<int> playerDamage;       // by stage
    int bossLevel = 0, playerStartLevel = 0, enemyDamage = 0, foodLevel = 0, obstacleHP = 0;
    int reduceHP = 0;  // levels that poison takes
    float rate_Food = 0.439f, rate_Obstacle_S = 0.013f, rate_Obstacle_M = 0.009f, rate_Obstacle_L = 0.007f, rate_Poison = 0.06f,
          rate_Attack = 0.09f, rate_Destroy = 0.382f;

    int StageOf(int level) const;
    float SizeOf(int level) const { return 0.5f + 0.5f * Clamp01(float(level) / float(playerEvolveLevel.Last())); }
};

enum class CallBackType { Succeeded, Failed };

// The root of a level: it starts the play, sends the rivals on time and reports the result.
class OylGameManager : public kits::WithInstance<OylGameManager> {
public:
    int levelID = 1;
    float finalTime = 6;  // of the tap fight
    Ref<LevelData> data;
    Ref<Player> player;
    Ref<PlayerInput> playerInput;
    Ref<AudioSource> bgm;
    float curTime = 0;
    int createIndex = 0;  // the next rival
    bool isGameStart = false, isGameOver = false, isSucceeded = false, isBack = false, isRetry = false;
    Event<> failedEvent, succeededEvent, finalFightEvent, backEvent, retryEvent;

    void Awake() override;
    void Start() override;
    void Update() override;
    void GameStart();
    void GameSucceeded() { End(true); }
    void GameFailed() { End(false); }
    void SuccessCall() { GameCallBack(CallBackType::Succeeded); }
    void FailedCall() { GameCallBack(CallBackType::Failed); }
    void GameCallBack(CallBackType type);
    void Btn_Back() { Leave(isBack, backEvent); }
    void Btn_Retry() { Leave(isRetry, retryEvent); }
    void OnLeaving(const Callback<void()>& f) {
        backEvent.Add(f);
        retryEvent.Add(f);
    }

private:
    void End(bool won);
    void Leave(bool& how, const Event<>& event);
};
inline Ref<OylGameManager> Game() { return OylGameManager::Instance; }

// A level's templates and sounds.
class OylGameData : public kits::WithInstance<OylGameData> {
public:
    Ref<SceneObject> hpSliderPre, numberTextPre, levelPanelPre, arrowPre, itemPlanePre, itemShow, destroyFx, levelUpFx;
    List<Ref<SceneObject>> enemyPres_1, enemyPres_2, enemyPres_3, enemyPres_4;  // the rivals of each family, by stage
    List<Ref<Material>> planeMats;                                              // one for twelve levels
    Ref<AudioSource> audio_Eat, audio_Evolve, audio_Attack, audio_EatEnemy, audio_Destroy, audio_Poison;
    List<Ref<AudioSource>> eatAudioList, eatEnemyAudioList, destroyAudioList, eatPoisonAudioList;

    void Start() override {
        eatAudioList.Add(audio_Eat);
        eatEnemyAudioList.Add(audio_EatEnemy);
    }
    void PlayEatAudio() { PlayFree(audio_Eat, eatAudioList); }
    void PlayEatEnemyAudio() { PlayFree(audio_EatEnemy, eatEnemyAudioList); }
    void PlayEatPoisonAudio() { PlayFree(audio_Poison, eatPoisonAudioList); }
    void PlayDestroyAudio() { PlayFree(audio_Destroy, destroyAudioList); }

private:
    void PlayFree(Ref<AudioSource> original, List<Ref<AudioSource>>& sources);
};
inline Ref<OylGameData> Stock() { return OylGameData::Instance; }

// Follows the player from further away as it grows, swings to the boss, and circles the winner.
class OylCameraManager : public kits::WithInstance<OylCameraManager> {
public:
    Ref<Transform> player, finalCamPos;  // the second is the boss's
    Ref<Camera> cam;
    bool canFollow = false, isFinalRotate = false;
    Vector3 startOffset;

    void Awake() override {
        WithInstance::Awake();
        cam = GetComponent<Camera>();
    }
    void Start() override;
    void LateUpdate() override;
    void GameStart();
    void StopFollow() { canFollow = false; }
    void FinalFight();
    void FinalFightOver();
    float OffScreenBy(Vector3 place) const;  // in pixels; less than 0 on the screen

private:
    void SwingTo(Ref<Transform> pose, float seconds, Callback<void()> then);
};

}
