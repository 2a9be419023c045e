#pragma once
#include "engine/animation/tween.h"
#include "engine/core/clock.h"
#include "engine/device/sound.h"
#include "engine/draw/camera.h"
#include "engine/draw/particles.h"
#include "engine/draw/renderer.h"
#include "engine/ui/canvas.h"
#include "minigames/games/action/yorbinth/YorbinthEnter.h"
#include "minigames/kits/small/Instances.h"
#include "minigames/kits/starter/Events.h"

namespace Yorbinth {

class CamFollow;
class EnemyBossBase;
class GamePanel;
class PlayerController;
class WeaponCtrl;

// What the game's parts tell each other. ShootWeapon brings the throw, a Vector2.
enum MyEventType {
    StartThrowWeapon,
    DuringThrowWeapon,
    FinishThrowWeapon,
    ShootWeapon,
    GameOver,
    OneEnenmyDead,
    BossHurt,
    PlayerDead,
};

class EventCenter : public starter::TypedEvents, public starter::Singleton<EventCenter> {
public:
    EventCenter() : TypedEvents(starter::Misuse::Checking) {}

protected:
    std::string NameOf(int id) const override { return EnumName(MyEventType(id)); }
};
inline EventCenter& Events() { return EventCenter::Instance(); }

// Hears of events for as long as it lives.
class Listener : public Component {
public:
    void OnDestroy() override {
        for (auto& end : std::exchange(ends_, {})) end();
    }

protected:
    template<class C, class... A> void Hear(MyEventType event, void (C::*hook)(A...)) {
        const EventCenter::CallBack<A...> handler(static_cast<C*>(this), hook);
        Events().AddListener(event, handler);
        ends_.push_back([=] { Events().RemoveListener(event, handler); });
    }

private:
    std::vector<std::function<void()>> ends_;
};

// Game time since it was made or restarted.
class Stopwatch {
public:
    float seconds() const { return Time::gameTime() - from_; }
    void Restart() { from_ = Time::gameTime(); }

private:
    float from_ = Time::gameTime();
};

void TurnGray(Ref<SceneObject> dead, Ref<Material> gray);  // with all that is seen below it

// Music on the source beside it, and each effect on a source of its own. Clips go by their names.
class AudioManager : public kits::WithInstance<AudioManager> {
public:
    Ref<AudioSource> bkMusic;
    float bkValue = 1;  // kept for whoever asks; the music's volume is the entry's
    Ref<SceneObject> soundObj;
    List<Ref<AudioSource>> soundAudioList;  // the effects that play, oldest first
    float soundValue = 1;
    List<Ref<AudioClip>> aduioClipList;

    void Awake() override;
    void Update() override;

    void PlayBkMusic(const std::string& clip);
    void PauseBKMusic();
    void StopBKMusic();
    float BKValue() const { return bkValue; }
    void ChangeBKValue(float v);
    Ref<AudioSource> PlaySound(const std::string& clip, bool loop = false);  // none: no such clip
    void ChangeSoundValue(float v);                                          // also of those that play
    void StopSound(Ref<AudioSource> source);
    void StopAllSound();

private:
    Ref<AudioClip> GetSoundClipByName(const std::string& clip) const;
};

// Builds a level by its number, counts the kills, slows time down and decides how it ends.
class GameManager : public kits::WithInstance<GameManager> {
public:
    Ref<Camera> gameCamera;  // with the confetti
    Ref<Canvas> canvas;
    Ref<PlayerController> playerController;
    Ref<CamFollow> camFollow;
    Ref<GamePanel> gamePanel;
    List<Ref<WeaponCtrl>> weaponCtrlList;
    List<Ref<Mesh>> playerSkinList;
    List<Ref<Template>> levelList;

    Edition edition{};
    Ref<WeaponCtrl> weaponCtrl;  // the level's
    int EnemyMaxNum = 0, currentEnemyNum = 0;
    Stopwatch timer;
    bool isCountDown = false;  // time is slow for a moment
    Stopwatch timerforContinuousKill;
    int continuousKill = 1;  // 1 to 4: which sound the next kill makes
    int levelNum = 0;
    kits::ActionTable btnNames;
    float _fixedDeltaTime = 0;
    bool outBtnClick = false;  // the host has ended the level: nothing is left to report
    bool isEnd = false;        // it is decided
    Ref<ParticleSystem> confetti;

    // How far the lessons of levels 1 and 2 are.
    float timeSc = 1;                          // to go back to when they have stopped time
    bool QZGuid = false;                       // the first throw must follow the arrow
    bool QZMove = false;                       // it is out; in level 1 no press counts until time stops
    bool QZOver = false;                       // the hero has teleported
    bool QZAttack = false;                     // the second throw must follow the arrow, too
    bool QZToWp = false, QZTimePuase = false;  // the first throw is made; time was stopped for the second
    bool FingerTwo = false;                    // the finger shows the second throw
    bool QZLEVEL2 = false, QZLEVEL2Over = false;
    Ref<SceneObject> QZTwoEnamy;  // whom level 2 points at

    void Awake() override;
    void Update() override;
    void OnDestroy() override;

    Ref<Template> LevelFor(const Edition& e, int levelId) const;  // none: there is no such level
    void Init(int levelId, const kits::ActionTable& btnNames);
    void EnemyKilled();
    void GameSuccess();
    void GameFail();
    void TimeScaleChangeSlow(bool slow);
    void TimeScaleChangeSlowAndCountDown(bool slow);
    void StopTime();  // for a lesson
    void BackToNormalScale();
    void CloseAllSound();
    bool IsInView(Vector3 point) const;

private:
    bool Decide(const char* sound);
    void ReportSuccess();
    void ReportFail();

    Ref<EnemyBossBase> boss_;
    Tween timeChange_;
};
inline GameManager& Game() { return *GameManager::Instance.operator->(); }  // of the level that plays

// Marks the collider that bounds what the camera may see.
class ColliderTag : public Component {};

// Follows the weapon, and at the end the hero.
class CamFollow : public Listener {
public:
    Ref<Collider> colliderSize;
    float smooth = 3;  // how quickly, a second
    Ref<Camera> mainCam;
    Ref<Transform> target;
    bool isStart = false;
    float xmin = 0, xmax = 0, ymin = 0, ymax = 0;  // where it may go

    void Awake() override;
    void FixedUpdate() override;

    Ref<Collider> ColliderSize();
    void InitCamFollow();
    void CaculateFov();
    void CamFollowPlayer();

private:
    void GoTo(Vector3 place);
    float nearer_ = 0;  // its z after the present move
};

}
