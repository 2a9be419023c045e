#pragma once
#include "engine/physics/joint.h"
#include "minigames/games/block_and_path/belquon/Nodes.h"

namespace Belquon {

class LineController;
class RoleController;

// Holds the nodes of one side, its rider first, and welds those that touch.
class Cart : public Component {
public:
    List<Ref<SceneObject>> ballList;  // every node
    List<Ref<ConfigurableJoint>> joints;
    List<Ref<ArmController>> ArmControllers;  // those that hang on joints of their own
    Ref<RoleController> rider;                // also after it has been thrown off

    void Awake() override;
    void CreateJoint();
    void ActiveNode();
    List<Ref<SceneObject>> GetBallList() const { return ballList; }
    void RemoveItem(Ref<SceneObject> node) { std::erase(ballList, node); }
    void AddArm(Ref<ArmController> arm) { ArmControllers.Add(arm); }

protected:
    bool choosy = false;  // unchosen items stay behind

private:
    void Weld(Ref<SceneObject> node);
    void CutLoose(Ref<SceneObject> node);
};

// The player's: grows by a chain of balls for each stroke.
class ItemParentBehaviour : public Cart {
public:
    int FirstNum = 0;     // nodes that the level brought
    bool isFirst = true;  // no stroke has been built yet

    ItemParentBehaviour() { choosy = true; }
    void Awake() override;
    // `action` runs when the first stroke of the level stands.
    void CreateBall(int lineIndex, const List<List<Vector3>>& lines, Callback<void()> action);
    void Addtb(int index, int lineIndex, Vector3 position, bool isEnd, Callback<void()> action);
    bool HoldsTogether() const;  // all wheels are chosen, and a ball touches the rider
    void ClearAllOutLine();
};

class EnemyController : public Cart {
public:
    float speed = 0;

    void Start() override { CreateJoint(); }
    void FixedUpdate() override;
    void SetSpeed(float target);
};

}
