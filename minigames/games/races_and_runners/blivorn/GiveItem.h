#pragma once
#include "minigames/games/races_and_runners/blivorn/Racer.h"

namespace Blivorn {

class EnemyControl;
class PlayerControl;

// A track piece that only racers of its colour can build, with 1.5 of snow for each unit of length. The others are stopped.
class GiveItem : public Component {
public:
    float needNum = 0, currentRemainNum = 0;  // snow: for all of it, and still missing
    PlayerColor itemColor = PlayerColor::blue;
    Ref<Transform> enemyToPoint;  // where racers begin
    float thisItemLenth = 0;
    Ref<PlayerControl> player;
    Ref<EnemyControl> enemy;  // its owner, if that is a computer's racer
    bool isPlayerGive = false;
    float lastInCharacterTime = 0;

    float CurrentRemainNum() const { return currentRemainNum; }
    void CurrentRemainNum(float v);
    float Built() const { return needNum > 0 ? thisItemLenth * (needNum - currentRemainNum) / needNum : 0; }
    void GetThisItemLenth(float lenth) { thisItemLenth = lenth; }
    void GetEnemy() { StartRoutine(FindOwner()); }

    virtual void IsPlayerEnter();
    virtual void IsPlayerExit();
    virtual void IsPlayerStopEnter();
    virtual void IsPlayerStopExit();
    virtual void IsEnemyStopEnter();
    virtual void IsEnemyStopExit();
    virtual void IsEnemyEnter();
    virtual void IsEnemyExit() {}

    void Start() override;
    void OnTriggerEnter(Ref<Collider> other) override;
    void OnTriggerExit(Ref<Collider> other) override;

protected:
    GiveItem(PlayerState racerState, float finished) : racerState_(racerState), finished_(finished) {}
    virtual void Refresh() = 0;  // shows what is built

private:
    Routine FindOwner();
    PlayerState racerState_;  // of who builds it
    float finished_;          // with less missing than this nobody has to
};

// Stairs, whose steps are its children.
class LouTi : public GiveItem {
public:
    List<Ref<Transform>> louTis;
    float everyLouTiSizeZ = 0;

    LouTi() : GiveItem(PlayerState::louti, 0.1f) {}
    void Start() override;

private:
    void Refresh() override;
};

// One whose built part is a plane that grows along its z.
class CoveredItem : public GiveItem {
public:
    Ref<Transform> coverPlane;
    void Start() override;

protected:
    CoveredItem(PlayerState racerState, float finished, bool rounds = false) : GiveItem(racerState, finished), rounds_(rounds) {}
    virtual float Scale() const = 0;  // of the piece, along its way
    void Refresh() override;

private:
    bool rounds_;  // the last bit needs no snow
};
class GangGanGiveItem : public CoveredItem {  // a bar
public:
    GangGanGiveItem() : CoveredItem(PlayerState::gangGan, 0.1f, true) {}
    void IsPlayerEnter() override;
    void IsPlayerExit() override;

private:
    float Scale() const override { return transform->localScale().y; }
};
class ShangPoGiveItem : public CoveredItem {  // a slope, which rises along its x
public:
    ShangPoGiveItem() : CoveredItem(PlayerState::shangPo, 0.05f) {}

private:
    float Scale() const override { return transform->localScale().x * std::cos(transform->eulerAngles().z * 0.017453292f); }
};
class WaterGiveItem : public CoveredItem {
public:
    WaterGiveItem() : CoveredItem(PlayerState::huadao, 0.1f) {}

private:
    float Scale() const override { return 1; }
};
class YanJiang : public CoveredItem {  // lava
public:
    YanJiang() : CoveredItem(PlayerState::yanJiang, 0.1f, true) {}

private:
    float Scale() const override { return transform->localScale().z; }
};

// Measures a piece, and tells it who touches it.
class TriggerEventSnowBall : public Component {
public:
    Ref<SceneObject> target;

    void OnEnable() override;
    void OnTriggerEnter(Ref<Collider> other) override { Pass(&Component::OnTriggerEnter, other); }
    void OnTriggerStay(Ref<Collider> other) override { Pass(&Component::OnTriggerStay, other); }
    void OnTriggerExit(Ref<Collider> other) override { Pass(&Component::OnTriggerExit, other); }

private:
    void Pass(void (Component::*hook)(Ref<Collider>), Ref<Collider> other);
};

}
