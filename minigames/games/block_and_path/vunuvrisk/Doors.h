#pragma once
#include "engine/draw/text-mesh.h"
#include "minigames/games/block_and_path/vunuvrisk/Maze.h"

namespace VuNuvrisk {

using kits::EnumDoorType;

// A door in the maze: multiplies the balls that pass, takes so many of them, or lets one of so many through.
class FunctionDoor : public kits::NumberedDoor {
public:
    Ref<TextMesh> numTxt;
    Ref<Renderer> meshRenderer;

    void Start() override;
    void LateUpdate() override { numTxt->transform->rotation(Quaternion::identity); }  // upright, however the maze stands
    void OnTriggerEnter(Ref<Collider> other) override;
    void UpdateNumTxt();
    void UpdateMat();
    void HideSelf();

private:
    Ref<Transform> Label() const override { return numTxt->transform; }
    void Reduce(Ref<BallTrigger> ball);
    void Multiply(Ref<BallTrigger> ball);
    void Divide(Ref<BallTrigger> ball);
    void FailWithoutBalls();
    void PlayFunctionFx(const std::string& text);

    Ref<Collider> m_collider;
};

// A chain across the way. It falls once enough balls wait before it.
class UnlockDoor : public Component {
public:
    int unlockNum = 100;
    Ref<TextMesh> numTxt;
    Ref<SceneObject> chainTrigger;      // what bars the way
    float fxTime = 0.2f;                // between two colours of the label
    float delayTime = 0.5f;             // from the last ball to the fall
    List<Ref<BallTrigger>> m_ballList;  // those that wait

    void Awake() override { UpdateNumtxt(); }
    void Update() override;
    void LateUpdate() override { numTxt->transform->rotation(Quaternion::identity); }
    void OnTriggerEnter(Ref<Collider> other) override;
    void OnTriggerExit(Ref<Collider> other) override;
    void UpdateNumtxt();

private:
    void Blink(Color color);

    Color blink_ = Color::white;  // white: it doesn't
    float m_curTime = 0;
    bool m_isLock = false;  // the fall is on its way
};

// The label that rises from a door and fades.
class FunctionFx : public Component {
public:
    Ref<TextMesh> functionTxt;
    float movePosY = 5, moveTime = 1.5f;
    float beginFadeTime = 1, fadeTime = 0.5f;

    void LateUpdate() override { transform->rotation(Quaternion::identity); }
    void SetAction(const std::string& str);
};

}
