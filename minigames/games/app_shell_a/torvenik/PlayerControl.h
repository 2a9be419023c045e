#pragma once
#include "engine/draw/camera.h"
#include "engine/draw/lines.h"
#include "engine/draw/text-mesh.h"
#include "engine/physics/graphs.h"
#include "minigames/games/app_shell_a/torvenik/Obstacles.h"

namespace TorvenikEnter {

class MyEnemyVision;

// A bar above a head.
class HealthBar : public Component {
public:
    Ref<Transform> fill;
    int maximum = 1, value = 1;
    void Set(float full, float left);
    void Lose(float amount) { Set(float(maximum), float(value - int(amount))); }
};

// The hero. Each swipe sends him sliding until something stops him; what comes within his reach on the way is struck.
class PlayerControl : public MonoSingleton<PlayerControl> {
public:
    bool invincible = false;
    List<Ref<SceneObject>> playerList;  // a figure for each hero
    bool gameStart = false;             // he takes swipes
    bool gameOver = false;              // he doesn't any more
    bool dieBool = false, gameResult = false;
    bool resultBool = false;  // won
    bool stopBool = false;    // paused
    Ref<Camera> mCamera;
    Ref<SceneObject> uiPlayerCamera, teachCamera;  // draw him over an offer of items, and over the tutorial
    Ref<Transform> moveObj;                        // his body
    Ref<Transform> rayPoint;
    Ref<Animator> playerAnim;
    bool moveBoolIng = false;  // sliding
    float moveSpeed = 18, startMoveSpeed = 18;
    float addMoveSpeed = 1.5f;  // a frame
    int moveDirection = 0;
    Vector3 endPoint;                              // of the slide
    float sensitivity = 1.5f, offsetTime = 0.05f;  // of a swipe: pixels, and seconds from one look at it to the next
    float desObst = 1;
    float bloodVolume = 0, maxbloodVolume = 300;
    Ref<Collider> attackHit;  // only while he slides
    float attackNum = 135;
    Ref<Transform> attackHitPoint;
    Ref<MyEnemyVision> myEnemyVision;  // his reach
    float visionDes = 1;               // how near it strikes
    Ref<Transform> hpPoint2;           // follows him, and holds his hearts
    // What items lend him for a level: more attack, double money, less damage, blows that always kill, and the skills by their ids.
    float ATK_UP = 0;
    bool REWARD_UP = false;
    float DAMAGE_REDUCE = 0;
    bool ATK_HIKE = false;
    float skill_1 = 0, skill_3 = 0, skill_5 = 0, skill_6 = 0, skill_7 = 0;  // health, healing, poison, drain, seconds of frost
    Ref<HealthBar> healthBar;
    Ref<Image> DAMAGE_REDUCESlider;  // his extra health
    float otherHp = 0, otherHpMax = 0;
    Ref<Transform> bloodLossParent;
    Ref<Obstacles> obstacles;  // the one at the slide's end, if it reacts
    Ref<PathFollower> pathFollower;
    int invincibleTime = 180;    // frames
    Ref<SceneObject> baohuzhao;  // the shield about him meanwhile
    List<Ref<TrailRenderer>> trailRendererList;
    List<Ref<SceneObject>> showHpType, hpIconList;
    Ref<TextMesh> hpNumText;
    float recoveryTime = 0.06f;  // of the slow motion after a blow

    void Init(bool value);  // sets him back for a level, which is built a moment later
    void Recovery();        // attack, health and buffs as they are stored
    void TestGameOver();
    void Attack();
    void ReduceBloodVolume(float amount);
    void Die(bool timeOver);
    void BeReborn();
    void AddOtherHp(float share);
    void LoseOtherHp();
    void RaycastHit();  // slides in the present direction, if there is room
    void QuMoveObj(Quaternion rotation) { moveObj->localRotation(rotation); }
    void PlayAnim(AnimName name, bool nowPlay);
    void mCameraMove(Callback<void()> act, CameraState cameraState);
    void UiPlayerCameraDepth(float depth) { uiPlayerCamera->GetComponent<Camera>()->depth = depth; }
    void CreateItemEfPool();  // a blow has landed
    void StartRun();          // to the exit
    void Hp();
    void ShowTail() {}
    void ShowPlayerObj() {}

    void Start() override;
    void Update() override;
    void LateUpdate() override;

private:
    void PlaceAtStart();
    void ReadSwipe();
    void Slide();
    void RunToExit();
    void Arrive();
    Routine BuildLevel();
    Routine EndSlowMotion();

    float timer = 0;
    bool onButton_ = false;    // it came down there, and isn't for him
    int canSearchTime = 0;     // frames of the run to the exit
    int invincibleToTime = 0;  // frames of it so far
    RoutineHandle building_, slow_, lost_;
};

// What the hero touches.
class PlayerTrigger : public Component {
public:
    Ref<PlayerControl> playerControl;
    void OnTriggerEnter(Ref<Collider> other) override;
};

// Relays the events of his animations.
class PlayerFrameEvent : public Component {
public:
    void CreateItemEfPool() { PlayerControl::instance->CreateItemEfPool(); }
    void AttackBack() {}
};

}
