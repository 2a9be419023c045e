#pragma once
#include "engine/draw/particles.h"
#include "engine/ui/graphic.h"
#include "engine/ui/pointer.h"
#include "minigames/games/aim_duel_arena/ophrinal/Fighter.h"

namespace Ophrinal {

class EnemyCtrl;
class LevelEnter;

// Steers the player. Its base jumps under the finger; the first touch ends the choice of upgrades.
class VirtualInputMoveDirection : public Component {
public:
    Ref<Image> touchBg, touchTracker;  // the base, and the knob on it
    Ref<SceneObject> touchGuide;       // a hint until the first touch
    Ref<RectTransform> touchTrackerRect;
    float deadZone = 0.2f;  // in parts of the radius; a drag within it moves nothing
    float limitRadius = 1;
    Vector2 pointerDown_RecordPos;
    Ref<Canvas> canvas;

    void Awake() override;
    void Start() override;
    void OnPointerDown(PointerEvent& e) override;
    void OnDrag(PointerEvent& e) override;
    void OnPointerUp(PointerEvent&) override { ResetTrackerPos(); }
    void OnDisable() override { ResetTrackerPos(); }
    Vector2 GetDirection() const { return touchTrackerRect->anchoredPosition().normalized(); }
    float GetLenPercent() const { return touchTrackerRect->anchoredPosition().length() / limitRadius; }
    void ResetTrackerAlpha(float a);
    void ResetTrackerPos();
};

// The player: runs where the joystick points, and strikes at any guard within reach.
class PlayerCtrl : public Fighter {
public:
    Ref<VirtualInputMoveDirection> virtualInputMoveDirection;
    float MaxSpeed = 5, mSpeed = 5;
    float MaxHp = 100, mHp = 100;
    float mAtk = 10;
    Ref<ParticleSystem> fx_Blood;
    List<Ref<EnemyCtrl>> mEnemyArr;
    int mEnemyIndex = 0;           // whom the present strike hits
    bool isGameOverAning = false;  // walks into the lift by itself
    Vector3 GameOverAni_Target;
    bool haskey = false;
    Ref<SceneObject> keyObj;
    float mCurFireRate = 0;

    void Start() override;
    void Update() override;
    void OnTriggerEnter(Ref<Collider> other) override;
    void OnTriggerStay(Ref<Collider> other) override { OnTriggerEnter(other); }  // the last guard may fall before the exit
    void initPlayerData(float hp, float speed);
    void BeAtk(float atk, Vector3 from) override;
    bool CheckAllDead();
    bool checkFireRate() { return Due(mCurFireRate, 0.5f); }
    void MoveToTarget(Vector3 p) { GameOverAni_Target = p; }
    void atkEvent();  // the strike lands
    void StepsSound();
    void ReSet();
    void GameBack();
    void GameOver();

private:
    void Move();
    void Strike();
};

}
