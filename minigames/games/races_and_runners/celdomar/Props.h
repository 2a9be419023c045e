#pragma once
#include "engine/animation/animator.h"
#include "engine/animation/tween.h"
#include "engine/draw/particles.h"
#include "engine/physics/physics.h"
#include "minigames/games/races_and_runners/celdomar/PlayerMove.h"

// What lies along the track. Each prop notices the runner alone.
namespace Celdomar {

// A piece of the level file that goes back to its start with the runner.
class BaseProp : public Component {
public:
    Vector3 InitPosition, InitRotation, InitScale = Vector3::one;
    int Init_Int1 = 0;
    float Init_Float1 = 0;

    virtual void FirstInit(Vector3 position, Vector3 rotation, Vector3 scale, int t_Int1, float t_Float1);
    virtual void ReSet();
};

// ---- one-shot props ----------------------------------------------------------------------------------------------------------------

// Hides itself when it is taken.
class PickUp : public BaseProp {
public:
    void OnTriggerEnter(Ref<Collider> other) override;
    void ReSet() override;

private:
    virtual void Take(Ref<Player> player) = 0;
};

// Depilatory cream.
class Tuomaogao : public PickUp {
public:
    int addHp = 10;

private:
    void Take(Ref<Player> player) override;
};

// Loose hair. It stays upright on a turntable.
class Mao : public PickUp {
public:
    int MinusHp = -10;

    void Update() override { transform->eulerAngles(InitRotation); }

private:
    void Take(Ref<Player> player) override;
};

// An electric razor.
class Diandongdao : public PickUp {
public:
    int addHp = 10;

private:
    void Take(Ref<Player> player) override;
};

// ---- what holds her for a while ------------------------------------------------------------------------------------------------------

// A gate of foam.
class FoamDoor : public BaseProp {
public:
    int addHp = 10;

    void OnTriggerEnter(Ref<Collider> other) override;
    void ReSet() override;
    Vector3 getFoamPos() const { return transform->Find("StartPos")->position(); }
    void FoamComplete() {}
};

// A changing room: better or worse, by chance.
class HuanYi : public BaseProp {
public:
    int addRate = 50, minusRate = 50, addHp = 10, minusHp = -10;

    void OnTriggerEnter(Ref<Collider> other) override;
    void ReSet() override;
    void HuanYiComplete() {}
};

enum class JiaoBuPartMode { Add, Minus };

// One lane of a wax strip. She rolls along it, and leaves her hair on it, Add, or takes up what lies there, Minus.
class JiaoBuPart : public Component {
public:
    int changeHp = 10;
    JiaoBuPartMode mMode = JiaoBuPartMode::Add;
    List<Ref<SceneObject>> maoList;  // the hairs, in her direction
    Ref<Transform> maoRoot;
    int index = 0;  // the next of them

    void OnTriggerEnter(Ref<Collider> other) override;
    void ReSet();
    void onFreshMao(Vector3 position);
    void onFormat();  // for authors: brings the hairs into order
    Vector3 getStartPos() const { return transform->Find("StartPos")->position(); }
    Vector3 getEndPos() const { return transform->Find("EndPos")->position(); }
    Vector3 getLeavePos() const { return transform->Find("LeavePos")->position(); }
    void JiaoBuComplete() {}
};
class JiaoBu : public BaseProp {
public:
    Ref<JiaoBuPart> jiaoBuPart1, jiaoBuPart2;

    void ReSet() override;
};

enum class ManType { Stand, Move };

// A man, clean or dirty. Some walk to and fro across the track.
class ManBuff : public BaseProp {
public:
    Ref<Animator> mAni;
    float RotateTime = 1, MoveSpeed = 1;
    int ChangeHp = -10;
    ManType mType = ManType::Stand;
    float MoveDef = -2;  // so far to his right
    Vector3 startPos, endPos;

    void OnTriggerEnter(Ref<Collider> other) override;
    void ReSet() override;
    void Move();
};

// ---- ways ------------------------------------------------------------------------------------------------------------------------

class SpringTrigger : public Component {
    void OnTriggerEnter(Ref<Collider> other) override;
};

// The foot of a ladder, or its end.
class TiziTrigger : public Component {
public:
    bool isEnd = false;

    void OnTriggerEnter(Ref<Collider> other) override;
    void Reset() {}
};

// The edge from which she jumps off a platform.
class GaoTaiTrigger : public Component {
public:
    void OnTriggerEnter(Ref<Collider> other) override;
    void Reset() {}
};

class GaoTai : public BaseProp {
public:
    Ref<TiziTrigger> tizi1, tizi2;
    Ref<GaoTaiTrigger> gaotai;
};

class TurnAroundTrigger : public Component {
public:
    TurnAroundType turnTYpe = TurnAroundType::Left;
    Ref<Transform> root;  // the curve's pivot

    void OnTriggerEnter(Ref<Collider> other) override;
    void OnTriggerExit(Ref<Collider> other) override;
};

// Carries other props in a circle.
class YuanPan : public BaseProp {
public:
    float speed = 10;  // degrees a second
    Ref<SceneObject> rotateObj;
    Vector3 rote;

    void Update() override;
    void FirstInit(Vector3 position, Vector3 rotation, Vector3 scale, int t_Int1, float t_Float1) override;
    void ReSet() override;

private:
    List<Ref<BaseProp>> Carried() const;
};

class Finish : public BaseProp {
public:
    Ref<ParticleSystem> fxComp1, fxComp2;
    Ref<SceneObject> endObj;  // where she ends

    void OnTriggerEnter(Ref<Collider> other) override;
    void ReSet() override;
    void playFx();
};

// For authors: lets each piece of terrain, "terrain_…", begin at its SP where the one before ends, at its EP.
class TerrainFormat : public Component {
public:
    void onFormat();
};

}
