#pragma once
#include "engine/animation/animator.h"
#include "engine/draw/sprite.h"
#include "engine/draw/text-mesh.h"
#include "minigames/games/races_and_runners/sentorra/SentorraGameManager.h"

namespace SentorraMiniGame {

// What happens once a level, when the runner gets there.
class FinishTrigger : public Component {
public:
    void OnTriggerEnter(Ref<Collider> other) override;

protected:
    virtual void Arrive() = 0;

private:
    bool fired_ = false;
};

// The entrance of the finish: the rings held here decide the level.
class DesitionCameraChange : public FinishTrigger {
public:
    bool isStart = false;

protected:
    void Arrive() override;
};

// Ends the run of who can't pay the next wall.
class DestinationCheck : public FinishTrigger {
public:
    bool isEnter = false;

protected:
    void Arrive() override;
};

// Two posts with a number of up to three digits between them.
class FinishGate : public FinishTrigger {
public:
    Ref<Animator> animator;
    Ref<SceneObject> successFx;
    Ref<SpriteRenderer> hundredsSprite, decadeSprite, unitSprite;  // from the left
    Ref<TextMesh> textMesh;
    float lastHeight = -20;
    int targetCount = 10;
    bool isPlay = false;  // the runner has been here
    bool isLast = false;

    void Awake() override;
    void SetTextMesh(int content);

protected:
    bool HasPosts() const { return left_ && right_; }
    void HideDigits();
    Ref<Transform> left_, right_;
};

// A glass wall, which breaks for its price in rings.
class DestinationBefore : public FinishGate {
public:
    Ref<Animator> glassAnim;       // the breaking glass
    Ref<SceneObject> glassCube;    // the whole one
    List<Ref<MeshRenderer>> Mesh;  // the banner

    void SetDesitionTargetCount(int count, bool last);
    void SetHeight();
    void ChangeColor(Color color);

protected:
    void Arrive() override;
};

// The goal, which opens for who has enough rings.
class Destination : public FinishGate {
public:
    float SetHeight(float height);

protected:
    void Arrive() override;
};

// A pillar as high as a runner with the rings for a wall.
class DestinationCylinder : public Component {
public:
    void Start() override;
};

// Marks the last wall.
class LastPointLine : public Component {
public:
    bool isArrive = false, isCool = true;
};

}
