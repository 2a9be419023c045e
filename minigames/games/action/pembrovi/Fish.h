#pragma once
#include "engine/animation/2d/armature.h"
#include "engine/animation/tween.h"
#include "engine/physics/physics2d.h"
#include "minigames/games/action/pembrovi/FishData.h"

namespace DezoroRevo::Pembrovi {

// The number on a fish: how big it counts. Red is bigger than the player, white may be eaten, green is the player.
class FishGradeView : public Component {
public:
    Ref<Text> m_gradeText;
    Ref<RectTransform> _rtf;                          // the text's, once it has been placed
    Vector3 _tfP;                                     // the text's place beside the fish
    float _transformX = 0;                            // how far behind the middle
    Vector3 m_localV3{1, 1, 1}, m_changeV3{2, 2, 2};  // the text's usual scale, and the height of its pop
    Tween m_tweener;
    SharedRef<FishEntity> _fishEntity;

    void FixedUpdate() override;
    void ShowGrad(SharedRef<FishEntity> fishEntity);
    void SetPosition(Vector3 position, bool isForward);
    void PlayAddGradEffect(int currentValue);  // the new number pops up
    void PlayEffect() {}

private:
    void PopBack();
};

// What every fish has: its figure, its number, and a side to which it looks.
class FishBase : public Component {
public:
    SharedRef<FishEntity> fishEntity;
    Ref<FishGradeView> fishGard;
    Ref<Transform> directionTf;  // tilts
    Ref<Armature> armatureComponent;
    Ref<Transform> mouthTf;
    float moveSpeed = 0;     // tenths of a unit a second; a lane fish's is negative to the left
    bool _isForward = true;  // looks to the right
    bool _stop = false;
    Vector3 _gradePosition;
    Callback<void(std::string, ArmatureEvent)> OnAnimationComplete;  // of the player's fish
    std::string _palyAction = AnimationNameConst::stand;             // what it played last
    Ref<Collider2D> _collider;
    Vector2 _colliderOffset;
    Vector2 size;  // how near others must come to be bitten

    virtual void initWizardActor(SharedRef<FishEntity> entity, Vector3 position);
    void Play(const std::string& action, int playTimes);  // 0 loops, -1: as the animation says
    void Stop() { _stop = true; }
    void SetComponentTowards();
    Vector3 GetMouthPostion();

private:
    void Completed(std::string type, ArmatureEvent eventObject) { OnAnimationComplete.Try(type, eventObject); }
};

// A fish of the sea. It swims to and fro between the walls, with a drift up or down that each side wall chooses anew.
class FishArmature : public FishBase {
public:
    Vector3 _moveToVec;    // where the player's fish swims,
    bool _isMove = false;  // until it is there
    Vector3 _eulerAngles;
    Quaternion _euler;  // the tilt towards which it turns
    float _defaultSpeed = 0.1f;
    Vector3 _eatScall{0.1f, 0.1f, 0.1f};  // how small it gets in a mouth
    Ref<FishArmature> _eatFish;           // into whose mouth it is pulled
    float _addY = 0;                      // the drift, in units a second

    void FixedUpdate() override;
    void LateUpdate() override;
    void OnTriggerEnter2D(Ref<Collider2D> other) override;
    void OnTriggerStay2D(Ref<Collider2D> other) override { KeepBetween(other); }

    void initWizardActor(SharedRef<FishEntity> entity, Vector3 position) override;
    virtual void SetEatRoation(Ref<FishArmature> item);  // turns towards its prey, when it isn't swimming
    void SetGradPosition();
    void BindingFishGradView(Ref<FishGradeView> view);
    Ref<SceneObject> UnBindingFishGradeView();
    void PlayDieAction(Ref<FishArmature> mainFish);  // is pulled into that mouth; none: no more
    void ChangeRoation(Ref<FishArmature> mainFish);  // flees

protected:
    void PullIn(float share);

private:
    void KeepBetween(const Ref<Collider2D>& wall);
    Routine Calm(SharedRef<FishEntity> entity);
};

// The player's fish: swims to where it is sent.
class MainFish : public FishArmature {
public:
    SharedRef<FishEntity> _fishEntity;  // credited last

    void FixedUpdate() override;
    void OnTriggerEnter2D(Ref<Collider2D>) override {}
    void OnTriggerStay2D(Ref<Collider2D>) override {}

    void MoveToPosition(Vector2 tVec2);
    void MoveToRotation(Vector2 toV);       // tilts towards a point on the screen
    void SetDragRotation(Vector3 angle);    // tilts like the joystick's arrow
    void SetInitValue(Ref<MainFish> fish);  // a new form takes over from the old
    void AddFishGrad(SharedRef<FishEntity> entity);
    void SetChangeEffect(Ref<SceneObject> changeEffectObj);
};

}
