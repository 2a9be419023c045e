#pragma once
#include "engine/draw/renderer.h"
#include "engine/physics/physics.h"

// The pieces that a cart is welded from. Each is a body with a collider.
namespace Belquon {
using namespace engine;

class BaseNode : public Component {
public:
    List<Ref<BaseNode>> conList;  // the nodes welded to it
    bool isCheck = false;         // a search through these has been here
};

// Lies in the level from the start, and joins the cart once a stroke has passed over it.
class BaseItem : public BaseNode {
public:
    List<Ref<Renderer>> HighLightNode;  // glow white, or green when chosen; without them it always takes part
    bool isset = false;                 // chosen

    void Awake() override;
    void SetNodeColor(Color color);
    void HideHighLight();
    bool Joins() const { return isset || HighLightNode.empty(); }

private:
    void ShowMark(bool shown);
};

// Breaks: a drawn ball, or a brick of the enemy's cart.
class ItemBehaviour : public BaseNode {
public:
    int hp = 100;
    mutable Color oColor;  // before any damage; taken when hp is first asked for
    mutable bool isChangeCololr = false;

    int HP() const;
    void HP(int v) { hp = v; }
    Color GetOClolor() const { return oColor; }
    void Death();
};

// Drives for as long as it is welded to a rider. It slides; only what is seen of it turns.
class WheelController : public BaseItem {
public:
    Ref<RigidBody> _rigidbody;
    bool isStart = false;  // has touched the ground
    bool isDeath = false;  // no longer drives
    List<Ref<BaseNode>> allcon;

    void Awake() override;
    void FixedUpdate() override;
    void OnCollisionEnter(const Collision& hit) override;
    void Drive(float speed, float most);  // −1 to 1
    bool JudgeDeath();                    // whether a rider can be reached
    List<Ref<BaseNode>> GetAllItemNum();  // all that is welded together with it
    void SetDeath(bool v) { isDeath = v; }

private:
    bool Search(Ref<BaseNode> node, bool forRider);
    bool SearchAll(bool forRider);
};

// Swings from its own joint, unless it is free to be welded like any other item.
class ArmController : public BaseItem {
public:
    bool IsFree = false;

    void Awake() override;
};

}
