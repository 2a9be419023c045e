#pragma once
#include "engine/draw/lines.h"
#include "engine/physics/physics.h"
#include "minigames/games/app_shell_a/quistam/QuistamEnter.h"
#include "minigames/kits/small/BezierUtils.h"

namespace QuistamEnter {

class EnemyItem;

// A figure in the player's costume: a colour for the body, and what is put on.
class Dressed : public Component {
public:
    List<Ref<Renderer>> mesh;  // the body
    Ref<Material> normal, niuzai, zentavi, feixingyuan;
    Ref<SceneObject> baijinnan, zentaviMaozi, feixingyuanMaozi, qorandel, niuzaiMaozi, yuhangyuan, mianjunan, sunwukong, mianju, zhutou,
        jiangshi;

    void Dress(int skin);  // one beyond them takes all off, and keeps the colour
};

// The gunman. In a leap he follows a path of points, one a physics step; while a clip lets him aim, a line shows where he would hit.
class Player : public MonoSingleton<Player, Dressed> {
public:
    static constexpr float SlowMotion = 0.3f;

    // His figure
    Ref<Animator> _animator;
    List<Ref<Animator>> skinAnima;                 // figures that move as he does
    Ref<Transform> rotateObj;                      // what turns and leans: the body
    Ref<Transform> gunLeftParTrs, gunRightParTrs;  // in each hand; the first child holds the guns, by their level
    List<Ref<SceneObject>> gunList_L, gunList_R;
    Ref<Transform> smokePos;
    Ref<SceneObject> Smoke;  // dust, while he runs
    Ref<Camera> mainCamera, uiCamera;
    Ref<Transform> CameraPos, followPos;  // the camera's rig, and where it wants to be

    // His gun
    Ref<Transform> shootPos;  // bullets leave along its right axis
    TankInfo gunInfo;
    int fanwei = 1, danshu = 1;
    float cd = 0;
    int bulletNum = 0;  // left for this stretch

    // The result
    int killNum = 0, hitNum = 0, headKillNum = 0;
    int _currentPoint = 0;  // the level
    int _index = 0;         // checkpoints passed
    bool isPass = false;    // won: the run ends when he lands
    bool isShop = false;    // he has left through the shop's door
    bool isHit = false;
    bool isRestart = false;  // the next start sets the level up again

    // His way
    float m_speed = 10;
    Vector3 moveDir{1, 0, 0};
    bool gameStart = false, isMove = false, isJump = false;
    bool isTurn = false;  // he turns about after this leap
    bool isBoss = false;
    bool isHuaxing = false, isBossJump = false;  // this leap is a slide; it leads past the boss
    List<Vector3> path;
    int p_index = 0;

    // Aiming
    Ref<LineRenderer> lineRenderer;
    Ref<Transform> linePos, ray_1, ray_2;  // the line's start; two looks ahead, of which the first slows time down
    float shootT = 0;                      // the line's length
    bool isShoot = false, isBack = false;  // it is out, or goes back
    bool isCheck = false;                  // the first look counts
    bool isCloseRay = false;               // no aiming in this leap
    int checkNum = 0;                      // enemies that hold the slow motion
    Ref<EnemyItem> enemy, enemy1;          // under the line, and under its ricochet
    float timeScale = 1, normalTimeScale = 1;
    bool inTeach = false;

    Ref<Animation> bossAnima;

    void Init();
    void SetShootPos();
    void CheckCloth() { Dress(AppData::Instance().skinID); }
    void CheckGun();  // he carries the one that was chosen, and shoots as it does
    void StartRun();
    void Reload(int stretch);
    void PlayAll(const std::string& state);
    void Jump(Ref<Transform> trigger);
    void PassNormal();
    void PassShop();
    void PassInit();
    void DieLoad();
    void Die(Vector3 push, Vector3 at);  // he was hit
    void Slow();
    void ReleaseSlowMotion();  // by one of those that hold it
    bool End();                // nothing can be won or lost any more; false: it was so already

    void Awake() override;
    void Update() override;
    void LateUpdate() override;
    void FixedUpdate() override;

private:
    void StopRun();
    void TurnAbout();
    void KeepYaw();
    void PassCheckpoint();
    void Land();
    void DrawLine(float length);
    void Look();
    void Trace();
    void LetGo(Ref<EnemyItem>& held);
    void ShowLine();
    void HideLine() { lineRenderer->positionCount(0); }
    Routine LoadResult();
    Routine DieLoadResult();
    Routine waitTeach();

    Vector3 end_;  // of this leap
    bool isBossIn = false;
    bool over_ = false;
};

// His feet: a jump trigger that they touch starts a leap.
class PlayerTrigger : public MonoSingleton<PlayerTrigger> {
public:
    bool isTri = false;  // one was touched a moment ago
    int t = 0;

    void Init();
    void OnTriggerEnter(Ref<Collider> other) override;
    void Update() override;
};

// On his animator: a leap's clip opens and closes the time to aim.
class AnimaControl : public Component {
public:
    void TakeShoot();
    void CloseShoot();
};

struct BezierUtils : kits::BezierUtils {};

void ShowGunInHand();  // on him and in all showcases

}
