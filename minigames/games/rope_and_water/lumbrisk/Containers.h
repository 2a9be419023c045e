#pragma once
#include "engine/draw/text-mesh.h"
#include "minigames/games/rope_and_water/lumbrisk/Balls.h"

namespace Lumbrisk {

using kits::EnumDoorType;

// A door across the balls' way: multiplies those that pass, or takes so many of them and then stands open.
class FunctionDoor : public kits::NumberedDoor {
public:
    Ref<Template> multiplyFx, reduceFx;  // bursts in the ball's colour; the second follows the first where a ball is taken
    int index = 0;                       // its stage

    void Awake() override;
    void Start() override;
    void OnTriggerEnter2D(Ref<Collider2D> other) override;

private:
    Ref<Transform> Label() const override { return m_numTxt->transform; }
    void UpdateNumTxt();
    void Reduce(Ref<BallTrigger> ball);
    void HideSelf();
    void Burst(Ref<Template> fx, Vector3 place, int color);

    Ref<TextMesh> m_numTxt;
    Ref<MeshRenderer> m_planeMeshRenderer;  // the pane
    Ref<Collider2D> m_collider2D;
};

// The bucket at the bottom: counts the balls that fall in, and wins the level.
class FillTrigger : public Component {
public:
    Ref<MeshRenderer> meshRenderer;  // what is in it
    Ref<TextMesh> numTxt;
    int m_count = 0;

    void Start() override;
    void OnTriggerEnter2D(Ref<Collider2D> other) override;

private:
    void ShowCount();
    void Win();
};

// The inside of a cup between two stages. Its balls lie closer together, and count for the stage above.
class InContainerTrigger : public Component {
public:
    int index = 1;            // the stage below it, from the top
    Ref<Transform> bornTran;  // where they begin when that stage is played again; none: at the cup

    void Start() override { Hear(true, MainEventDefine::BOMB_BALL_EVENT, {this, &InContainerTrigger::BombBallCallback}); }
    void OnDestroy() override { Hear(false, MainEventDefine::BOMB_BALL_EVENT, {this, &InContainerTrigger::BombBallCallback}); }
    void OnTriggerEnter2D(Ref<Collider2D> other) override;
    void BombBallCallback(Value ball);

private:
    void Tell() const;

    List<Ref<SceneObject>> m_ballList;  // all that ever came in, but for those that a bomb took
};

// The space round a cup: who leaves it lies as loosely as before.
class OutContainerTrigger : public Component {
public:
    void OnTriggerExit2D(Ref<Collider2D> other) override;
};

// Keeps a stage's balls back until its ropes are drawn.
class BallsLatchCtrl : public Component {
public:
    int index = 0;  // the stage, from the top

    void OnEnable() override { Hear(true, MainEventDefine::BALL_LATCH_HIDE, {this, &BallsLatchCtrl::BallLatchHide}); }
    void OnDisable() override { Hear(false, MainEventDefine::BALL_LATCH_HIDE, {this, &BallsLatchCtrl::BallLatchHide}); }
    void BallLatchHide(Value stage);
};

}
