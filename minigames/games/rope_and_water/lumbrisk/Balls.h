#pragma once
#include "engine/animation/tween.h"
#include "engine/draw/lines.h"
#include "engine/physics/physics2d.h"
#include "engine/physics/rope.h"
#include "minigames/games/rope_and_water/lumbrisk/LumbriskEnter.h"
#include "minigames/kits/small/NumberedDoor.h"

namespace Lumbrisk {

class AshCtrl;

// A small ball. Half of them lie in front, on a layer of their own, and pass those behind.
class BallTrigger : public kits::DoorBall {
public:
    Ref<CircleCollider2D> circleCollider2D;
    Ref<TrailRenderer> trailRenderer;
    Ref<AshCtrl> ashCtrl;        // off, until it burns
    int selfColorIndex = 0;      // among the factory's materials
    bool isExplosion = false;    // it has touched a bomb, or a ball that has
    bool isInContainer = false;  // it lies in a cup
    float checkedHeight = 0;     // where it was when the factory looked last

    void Start() override;
    void OnCollisionEnter2D(const Collision2D& hit) override;
    void SetMaterial(Ref<Material> mat, int colorIndex);
    void SetColor(Color color, int colorIndex);
    void SetColliderRadius(float radius) { circleCollider2D->radius(radius); }
    void SetBlackBall();
    void MoveToDepth(float depth);  // in front or behind, where it is already

    // Fans and flames that act on it.
    void AddFunctionObj(Ref<SceneObject> obj);
    void RemoveFunctionObj(Ref<SceneObject> obj) { m_triggerObjList.Remove(obj); }
    bool IsContainsFunctionObj(Ref<SceneObject> obj) const { return m_triggerObjList.Contains(obj); }

private:
    void SetTrail(Color color);

    List<Ref<SceneObject>> m_recordList;  // what it has hit: each sounds once
    List<Ref<SceneObject>> m_triggerObjList;
};

Ref<BallTrigger> BallOf(const Ref<Component>& part);  // none: it is something else, or gone with this frame
int BallLayers();
void PlayBurst(Ref<SceneObject> burst, int color);  // in a ball's colour

// Makes all small balls, and takes them back.
class BallFac : public SingletonMonoBehavior<BallFac> {
public:
    List<float> scaleList;  // small, medium and large
    List<Ref<Material>> matList;
    Ref<Template> ballPrefab;
    List<Ref<BallTrigger>> ballList;  // the live ones
    int totalBallNum = 0;             // those made since the level began
    float checkMoveDis = 0.01f;
    bool onLooseBar = false;  // one tied to no ring: wedged in a post, it lifts a heap of balls by a hair for a minute

    void BeginBornBall(Ref<Transform> tran, int cnt);                                     // at the start of a stage
    void BigBallBornBall(int cnt, Vector3 point);                                         // out of a big one
    void FunctionDoorBornBall(int cnt, Ref<BallTrigger> functionBall, Ref<Template> fx);  // copies of one that passes a door
    void ReleaseBall(Ref<SceneObject> go);
    void ClearAllBall();
    bool BallsHaveMove();  // some ball outside the cups has risen or fallen since the last call
    static Vector3 RandomEuler();
    static Vector3 RandomPosZ();

private:
    Ref<BallTrigger> Born(Vector3 place, int number, float depth);
    void Count(int more);
};

// Where a stage's balls begin.
class BallSpawner : public Component {
public:
    void StartBornBall(int num) { StartBornBall(num, transform); }
    void StartBornBall(int num, Ref<Transform> tran) { BallFac::Instance()->BeginBornBall(tran, num); }
};

// Turns a material's colour for two short moments.
Tween Flash(Ref<Renderer> renderer, Color color, Color usual);

// Holds a share of the level's balls. It floats, and ropes pass it, until a loop is drawn tight; if that is round it, it bursts.
class BigBallCtrl : public Component {
public:
    float bigScale = 5, bigTime = 0.5f;  // how it swells before
    float colliderScale = 0.25f;         // its collider's radius then
    int bornBallNum = 0;                 // the balls in it
    bool isNeedExplode = false;          // a loop lies round it

    void OnEnable() override;
    void OnDisable() override { Hear(false, MainEventDefine::BIG_BALL_EXPLODE, {this, &BigBallCtrl::BigBallExplode}); }
    void Update() override;
    void BigBallExplode(Value data);
    void SetColliderStatus() { Solid(true); }
    void SetFailTip();

private:
    void Solid(bool on);

    Color m_initColor;
    int m_count = 0, m_everyNum = 20;  // balls that are out, and the most in a frame
    bool m_isBorn = false;             // they come out
    Tween m_flash;
};

// A burnt ball: black, it pops up once more and shrinks away.
class AshCtrl : public Component {
public:
    float initScale = 0.5f, scaleTime = 0.1f;  // the pop
    float delayTime = 0.1f;
    float scaleVal = 0.2f, actionTime = 2;  // the shrinking

    void OnEnable() override;
    void OnDisable() override { m_tween.Kill(); }

private:
    Tween m_tween;
};

}
