#pragma once
#include "engine/animation/animator.h"
#include "engine/physics/physics.h"

// The characters, their beams and their arrows.
namespace Silvanok {
using namespace engine;

// The way of a shot: where it meets something, and what it ends on, if anything stops it.
struct Trace {
    List<Vector3> path;
    Ref<SceneObject> target;

    Trace(Ref<Transform> from, int mostBounces, bool (*stops)(const SceneObject&));
};

// An aim beam, 1 long. It stretches itself to the first wall, and copies of itself along the bounces.
class ZhuScr : public Component {
public:
    Ref<SceneObject> lightball;     // marks where it ends
    List<Vector3> vecarr;           // the path of the last shot
    Ref<SceneObject> mingzhongd;    // and its target
    List<Ref<SceneObject>> zhuarr;  // the copies

    void Awake() override { lightball->transform->SetParent(transform->parent()); }
    Trace SheChu();  // traces and draws
    void Kavro();
    Ref<SceneObject> MingZhong() const { return mingzhongd; }
    void HideZhu() { Show(false); }
    void ShowZhu() { Show(true); }
    void DingDian(Vector3 point);

private:
    void Show(bool shown);
};

// An arrow. It flies a path that was traced beforehand, and strikes what that ended on.
class JianTouMove : public Component {
public:
    List<Vector3> listweizhi;  // the path
    int xiaobiao = 0;          // its next point
    Ref<SceneObject> mubiao;   // the target
    float speed = 1.6f;        // in tens of units a second
    bool move = false;

    void Update() override;
    void OnStarMove(Ref<SceneObject> target, const List<Vector3>& path, bool isPlayer);

private:
    void Strike();
};

// The player's archer, an enemy archer, or a fighter, who stands still and guards himself during a shot.
class Player : public Component {
public:
    bool isplayer = false;
    List<Ref<ZhuScr>> zhuacrarr;  // a beam for each arrow
    Ref<SceneObject> jinzhanbox;  // a fighter's guard
    Ref<Animator> isani;          // may be absent

    int xuhao = 0;                               // its place in the level's row
    float roatespeed = 1, starRnum = 0;          // its turning factor; the heading when the drag began
    bool isjinzhan = false, jinzhanbos = false;  // a fighter; their boss
    bool isdie = false, hideguang = false;       // dead; the beams are hidden
    List<Ref<JianTouMove>> jiantou;

    void Awake() override;
    void Update() override;
    void Init(int num, bool isbos);
    void RotatePlay(float num);
    void StartRotate();
    void Kavro();
    void HideZhu();
    void ShowZhu();
    void Zhankai();
    void HideZhankai();
    void Beattack();
    void DeadPanduan();

private:
    void Animate(const char* state);
};

// An archer whose beams are traced only when he shoots.
class AIBossScr : public Player {
public:
    void Start() override {
        StartRotate();
        RotatePlay(0);
    }
    void Update() override {}
};

}
