#pragma once
#include "engine/draw/renderer.h"
#include "engine/physics/physics.h"
#include "minigames/games/app_shell_b/ronfeldo/RonfeldoEnter.h"

namespace RonfeldoEnter {

enum class ItemViewState { None, Use, Pass, Choose };  // idle, in play, fallen below the line, never entered

// Passes on what its body touches.
class ColliderProxy : public Component {
public:
    Callback<void(Ref<SceneObject>)> EnterAction;

    void OnCollisionEnter(const Collision& other) override;
};

// A piece of the tower. Its first child is its body, whose tag may be "Glass" or "TNT". Hidden, it is out of play.
class PieceItemView : public Component {
public:
    static constexpr float HIT_FORCE = 4000;
    ItemViewState CurState = ItemViewState::None;
    Ref<RigidBody> rb;

    void SetData(float passHeigh, float power);
    void Check();  // each frame: is it still in the play area?
    void Explosion(Vector3 pos);
    bool IsPass() const;
    bool IsStatic() const;
    void SetMat(bool chosen);

private:
    void OnEnterActionEvent(Ref<SceneObject> obj);
    void HitBy(Ref<SceneObject> ball);
    void Boom();
    Vector3 Place() const { return rb->transform->position(); }

    float overHeigh = 28;  // below it, it has passed
    float powerMul = 1;
    Ref<MeshRenderer> mr;
    Ref<Material> matNormal, matChoose;  // the second under the marker
    bool isDrop = false;                 // it has splashed
};

// The level's pieces.
class TowerItemView {
public:
    void SetData(Ref<SceneObject> level, int number);
    void Update();
    void GetProgress();  // marks what has passed, and tells when that was the rest
    bool IsPieceStatic() const;
    void SetPieceState(bool isKinematic);
    void PieceExplosion(Vector3 pos);
    void SetPieceMat(Ref<SceneObject> chosen);
    float GetHeigh() const { return row ? row->Heigh : 0; }
    void ClearData();

private:
    List<Ref<PieceItemView>> InUse() const;

    Ref<SceneObject> ItemGO;
    std::shared_ptr<RefChance> row;
    List<Ref<PieceItemView>> pieces;
};

}
