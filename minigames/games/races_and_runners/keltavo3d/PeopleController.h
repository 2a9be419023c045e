#pragma once
#include "minigames/games/races_and_runners/keltavo3d/PlayerController.h"

// The crowd, and the captive who may join it.
namespace Keltavo3D {

// The crowd: its children are the camera and one or two runners, who all throw alike.
class PeopleController : public Waiting {
public:
    Ref<Keltavo3DLevelEnter> testLevelEnter;
    bool singleEntry = false;  // on a stretch where a pair passes two doors side by side, and only one counts
    int deathNum = 0;
    // What has been reported on such a stretch: the doors' numbers, who passed them, and the doors.
    List<int> addDatas;
    List<std::string> addNames;
    List<Ref<SceneObject>> addObjs;
    int currentNum = 0;

    void Start() override;
    void OnDestroy() override;
    List<Ref<PlayerController>> Members() const { return GetComponentsInChildren<PlayerController>(); }
    bool IsPair() const { return transform->childCount() == 3; }
    void Notify(float changedDistance);
    void ThrowRateNotify(float throwRate);
    void DualShotNotify();
    void DeathHandle(Ref<PlayerController> mySelf);
    void EventHandleStop();
    void Delay(float time, Callback<void()> onEvent);

    void DataEscalation(int data, const std::string& name, Ref<SceneObject> getObj);
    int GetAddBuff() const { return addDatas[Counts()]; }
    std::string GetBuff() const;
    Ref<SceneObject> GetBuffName() const { return addObjs[Counts()]; }
    bool GetEffectTrigger() const { return (addDatas[0] < 0) == (addDatas[1] < 0); }
    void DataClear();

private:
    void MoveToMiddle(Ref<PlayerController> survivor);
    int Counts() const { return addDatas[0] < 0 && addDatas[1] > 0; }  // which of the two reports
};

// On the captive: takes him into the crowd once he is free.
class SalvaorController : public Component {
public:
    bool isSalva = false;  // has just been freed
    Ref<Transform> doublePeople;
    Ref<PlayerController> playerC;
    float distanceX = -0.7f;  // his place in the crowd

    void Start() override;
    void LateUpdate() override;
};

// The column that the captive is tied to. Each card takes off a child; the last one frees him.
class RopePeopleController : public Component {
public:
    int remainNum = 0;                  // unused
    Ref<SceneObject> maleRed, textTmp;  // the captive, and his call for help
    Ref<Transform> player;              // the hero

    int MoveToTargetLocation();  // always 0
};

}
