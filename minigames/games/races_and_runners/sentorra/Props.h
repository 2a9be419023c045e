#pragma once
#include "engine/animation/animator.h"
#include "minigames/games/races_and_runners/sentorra/SentorraGameManager.h"

namespace SentorraMiniGame {

class PlayerInteraction;

// ---- what costs rings ----------------------------------------------------------------------------------------------------------

// Takes rings from a runner that touches it, unless that is in fury; then it lets go for a moment.
class RingObstacle : public Component {
public:
    int reduceCircleCount = 4;
    float coolTime = 0.2f;
    bool cooling = false;

    void OnTriggerEnter(Ref<Collider> other) override;

private:
    Routine CoolDown();
};

// Turns, and bobs up and down.
class RotateObstacle : public RingObstacle {
public:
    float rotateSpeed = 45, moveSpeed = 0;
    bool isUpMove = true, isUp = true;
    float upDistance = 0, downDistance = 0;

    void Update() override;
};

// Swings to and fro.
class SwingHammer : public RingObstacle {
public:
    float maxAngle = 45, rotateSpeed = 0;
    bool isRight = false;

    void Update() override;
};

// Arms that circle around it.
class RotateWay : public RingObstacle {
public:
    float angle = 45;  // a second

    RotateWay() { reduceCircleCount = 3; }
    void FixedUpdate() override;
};

// A block that fades when the camera comes near, so that it hides nothing.
class CubeWay : public RingObstacle {
public:
    float distance = 20, changeColorSpeed = 1;

    CubeWay() { coolTime = 0.5f; }
    void Start() override { StartRoutine(Fade()); }

private:
    Routine Fade();
};

// Takes a ring at each touch, without a word, also during fury.
class Obstacle : public Component {
public:
    int reduceCircleCount = 1;

    void OnTriggerEnter(Ref<Collider> other) override;
};

// ---- what the runner acts on ---------------------------------------------------------------------------------------------------

// Throws the runner over a gap.
class SpringJump : public Component {
public:
    float width = 0, height = 0;  // of the jump
    bool isRandom = false;        // stands in one of the three places
    bool isMove = false;          // glides between the outer ones
    bool isLeft = false;
    float moveSpeed = 8;
    List<float> Pos{-8.5f, 0, 8.5f};
    Ref<Animator> animator;

    void Start() override;
    void Update() override;
    void PlayAnim() { animator->SetTrigger("Spring"); }
};

// A pad that speeds the runner up.
class AddSpeed : public Component {
public:
    float addSpeed = 20;
    bool isRandom = true;
    List<Vector3> vector3;  // it stands at the x of one of these

    void Start() override;
};

// Who wades in with too few rings drowns.
class Water : public Component {
public:
    float waterHeight = 0;  // how much higher the runner stands in it: below 0
    float stairsWidth = 0;  // the way up at its end
    int needCircleCount = 3;

    float GetWaterHeight() const { return waterHeight; }
    float GetStairsWidth() const { return stairsWidth; }
    int GetNeedCircleCount() const { return needCircleCount; }
};

// Gives its water surfaces one look, without a material for each.
class WaterPropertyBlockSetter : public Component {
public:
    List<Ref<Renderer>> waterRenderers;
    Color waterColor, borderColor;
    Ref<Texture> waterTex, distortionTex;
    Vector2 waterTile, distortionTile, moveDirection;
    float textureVisibility = 0, waterHeight = 0, waterDeep = 0, waterDepthParam = 0, waterMinAlpha = 0, borderWidth = 0;

    void Awake() override;
};

// A gate that gives the runner its colour.
class ChangeColor : public Component {
public:
    MaterialsColorEnum materialsColorEnum{};
    Ref<MeshRenderer> doorMesh;
    Ref<Material> material;             // the door's own
    List<Ref<Template>> doorParticles;  // by colour

    void Awake() override { material = doorMesh->material(); }
    void OnTriggerEnter(Ref<Collider> other) override;
    void ChangeMaterial(MaterialsColorEnum colorEnum);
};

// An arrow of the first levels, until the runner gets there.
class ArrowsTip : public Component {
public:
    void OnTriggerEnter(Ref<Collider> other) override;
};

}
