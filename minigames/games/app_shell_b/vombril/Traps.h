#pragma once
#include "engine/animation/animator.h"
#include "engine/physics/physics.h"
#include "minigames/games/app_shell_b/vombril/VombrilEnter.h"

namespace VombrilEnter {

// Set off by a button that the fighter steps on; it kills the enemies that it touches.
class ITrap : public Component {
public:
    static constexpr int DAMAGE = 2000;
    virtual void TrapStart() = 0;
    virtual void TrapEnd() {}  // the button is free again

protected:
    void Trigger(const char* name) const;  // of its animator
    void Strike(const Collision& c, Vector3 point, float force) const;
    bool isStart = false;
};

// A heavy ball that begins to swing, for the rest of the level.
class BobTrap : public ITrap {
public:
    void TrapStart() override;
    void OnCollisionEnter(const Collision& c) override;
};

// Tells of what its object runs into.
class TrapColliderProxy : public Component {
public:
    Event<const Collision&> collierEnter;
    void OnCollisionEnter(const Collision& c) override { collierEnter(c); }
};

// A hammer that begins to strike.
class HammerTrap : public ITrap {
public:
    void Awake() override;
    void TrapStart() override;

private:
    void OnHit(const Collision& c);
};

// Spikes that are out while the button is down.
class StabTrap : public ITrap {
public:
    void TrapStart() override;
    void TrapEnd() override;
    void OnCollisionEnter(const Collision& c) override { Strike(c, {}, 3.5f); }
};

class TrapBulletProxy : public Component {};  // marks a muzzle

// Fires from all its muzzles at each step on the button.
class CannonTrap : public ITrap {
public:
    void TrapStart() override;
};

class TrapButton : public Component {
public:
    Ref<ITrap> trapProxy;
    bool Stay = false;  // it is down

    void OnTriggerEnter(Ref<Collider> other) override;
    void OnTriggerExit(Ref<Collider> other) override;

private:
    void Press(bool down);
    List<Ref<SceneObject>> partList;  // the parts of the fighter that stand on it
};

// The fighter knocks it away, and soon it is gone.
class BoxProxy : public Component {
public:
    void FixedUpdate() override;
    void OnCollisionEnter(const Collision& c) override;

private:
    Routine Vanish();
};

}
