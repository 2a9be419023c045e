#pragma once
#include "minigames/games/races_and_runners/sentorra/Effects.h"

namespace SentorraMiniGame {

enum class RotateAxis { Up, Right, Forward, zero };

// A ring that lies on the track. One of the runner's colour is gained, any other costs as much.
class RingPicUp : public Component {
public:
    int ringCount = 1;
    RotateAxis smallRotateAxis = RotateAxis::Forward, bigRotateAxis = RotateAxis::Up;  // it spins about these
    RotateAxis bigInitRotateAxis = RotateAxis::zero;                                   // how a big one is turned at first
    Ref<MeshRenderer> meshRenderer;
    Ref<MeshFilter> meshFilter;
    MaterialsColorEnum colorEnum{};
    Vector3 rotate;  // degrees a second
    bool isBig = false;
    bool isMove = false;         // flies to the runner, and counts as one of its colour
    float moveToPlayerTime = 0;  // how far it has come, 0 to 1

    void Awake() override;
    void Start() override;
    void Update() override { transform->Rotate(rotate * Time::frameTime()); }
    void ChangeMesh(Ref<Mesh> mesh);  // makes it big
    void ChangeColorEnum(MaterialsColorEnum colorEnum);
    void MovePlayer(Ref<Transform> player);
    void ChangeMatirats(Ref<Material> material) { meshRenderer->sharedMaterial(material); }

private:
    Routine Fly(Ref<Transform> player);
};

// Rings of one colour.
class CircleParent : public Component {
public:
    List<Ref<RingPicUp>> ringPicUps;  // all below it, unless the template names them
    MaterialsColorEnum colorEnum{};

    void Awake() override;
    void Init(MaterialsColorEnum colorEnum);
    void UpdateColor(MaterialsColorEnum colorEnum);  // looks for its rings anew
    void ChangeCircleMesh(Ref<Mesh> mesh);
    int GetRingPicUpCount() const { return ringPicUps.count(); }
    Ref<RingPicUp> GetFirstRingPicUps() const { return ringPicUps[0]; }
    MaterialsColorEnum GetCurrentRingPicUpsColor() const { return ringPicUps[0]->colorEnum; }
};

// A stand whose rings anyone may take, whatever their colour.
class RingCollider : public Component {
public:
    void OnTriggerEnter(Ref<Collider> other) override;
};

// The runner's magnet during fury.
class PlayerFury : public Component {
public:
    void OnTriggerEnter(Ref<Collider> other) override;
};

}
