#pragma once
#include "engine/animation/animator.h"
#include "engine/draw/particles.h"
#include "minigames/games/races_and_runners/celdomar/PlayerMove.h"

namespace Celdomar {

class Finish;
class FoamDoor;
class HuanYi;
class JiaoBuPart;
class ManBuff;

// The runner: her score, what it makes of her looks, and what the props of the course do to her.
class Player : public Component {
public:
    Ref<ParticleSystem> Fx_BadSmell, Fx_BestSkin, Fx_AddMan, Fx_MinusMan, Fx_Drool, Fx_Cry, Fx_Foam;
    Ref<SceneObject> Fx_Tixvdao;                                                                             // the shaver at work
    Ref<Template> Fx_RemoveMao;                                                                              // a hair that goes
    List<Ref<SceneObject>> Hairs;                                                                            // the first goes first
    int moveSpeedZ_1 = 250, moveSpeedZ_2 = 275, moveSpeedZ_3 = 300, moveSpeedZ_4 = 325, moveSpeedZ_5 = 350;  // in each clean layer
    float maxRotate = 30;                                                                                    // degrees
    float maxMouseDistance = 230;  // so far a finger turns her that much, on a screen 720 wide
    float rotateBackTime = 0.3f;   // from there

    int curHp = 0;                // the score
    Ref<PlayerMove> _playerMove;  // none: the level isn't built yet
    Ref<Animator> _Animator;
    LevelStatic::Row curlevelSI;
    bool isTizi = false;                                                        // on a ladder
    bool isTiziFly = false;                                                     // jumped off a platform
    bool isSpring = false;                                                      // in the air after a spring
    bool isFoam = false, isHuanyi = false, isJiaoBu = false, isHitMan = false;  // held by a prop
    bool isFinish = false, isDead = false;
    Vector3 InitPosition, InitRotation;

    void Update() override;
    void FixedUpdate() override;
    void LateUpdate() override {
        if (_playerMove) _playerMove->OnLateUpdate();
    }

    void Init();
    void ReSet();
    void startRun();
    void Stop();  // where she is
    int CurCleanLayer() const;
    Ref<LevelEnter> CurLevelEnter() const { return CeldomarEnter::Instance()->curLevelEnter(); }
    float MAXRotate() const { return maxRotate; }
    float RotateBackTime() const { return rotateBackTime; }
    float MAXMouseDistance() const;
    float MoveSpeedZ() const;
    bool IsHeld() const { return isFinish || isHitMan || isJiaoBu || isHuanyi || isFoam; }

    void OnAddHp(int hp, float totalTime);  // may end the run, and with it the level
    void OnAddHp_Diandongdao(int hp);
    void Hide_Diandongdao() { Fx_Tixvdao->SetActive(false); }
    void OnAddHp_FoamDoor(int hp, Ref<FoamDoor> foamDoor);
    void OnAddHp_Huanyi(int hp, Ref<HuanYi> huanYi);
    void OnJiaoBu(int hp, Ref<JiaoBuPart> jiaoBuPart);
    void OnHitMan(int hp, Ref<ManBuff> man);
    void OnTizi(bool isTi) { isTizi = isTi; }
    void OnSpring();
    void OnSpring_Over();
    void OnTiziFly();
    void OnTiziFlyOver();
    void OnTurnAround(TurnAroundType turnType, Ref<Transform> wandao) { _playerMove->OnTurnAround(turnType, wandao); }
    void OnTurnAroundOver() {}
    void OnFinish(Vector3 endPos, Ref<Finish> finishsc);

private:
    Ref<Transform> Model() const { return transform->Find("model"); }
    void UpdateSkin();
    void UpdateHair(bool needAni);
    void ShowScore();
    void PlaceBar(bool isnow);
    void Ani_OnRuning();
    Tween Glide(Vector3 to, float seconds);  // at her height
    void Begin(RoutineHandle& sequence, Routine steps);
    Routine InFoam(int hp, Ref<FoamDoor> foamDoor);
    Routine Changing(int hp, Ref<HuanYi> huanYi);
    Routine Rolling(int hp, Ref<JiaoBuPart> lane);
    Routine Hit(int hp);
    Routine Finishing(Vector3 endPos, Ref<Finish> finish);

    RoutineHandle Sq_FoamDoor, Sq_Huanyi, Sq_JiaoBu;  // a second prop of a kind takes over from the first
};

}
