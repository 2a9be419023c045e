#pragma once
#include "minigames/games/component_games/voremulvo/Structure.h"

// What stands in the way, or helps: props and areas that react when the structure touches them.
namespace DezoroRevo::VoRemulvo {

class VoRemulvoPlayer;

// Reacts to the first point or bar of the player's, and is gone.
class VoRemulvoPropBase : public TrelmMono {
public:
    bool isUsed = false;
    Ref<TrelmFunc_OnTriggerEnter2D> trigger;

    void Start() override;

protected:
    virtual void Use(const Ref<VoRemulvoPoint>& point, const Ref<VoRemulvoLine>& bar) = 0;  // one of the two may be none
    virtual bool takesParts() const { return false; }                                       // colliders below a point or bar count as well

private:
    void OnPropTriggerEnter(Ref<Collider2D> other);
};

// Refills the box.
class VoRemulvoPropAddPoint : public VoRemulvoPropBase {
public:
    int num = 5;

private:
    void Use(const Ref<VoRemulvoPoint>&, const Ref<VoRemulvoLine>&) override;
};

// Blows up the ground around it.
class VoRemulvoPropBomb : public VoRemulvoPropBase {
public:
    float range = 3;

    void Boom();

private:
    void Use(const Ref<VoRemulvoPoint>&, const Ref<VoRemulvoLine>&) override { Boom(); }
};

// Sprays loose points that can be built on where they land.
class VoRemulvoPropLaunchPoint : public VoRemulvoPropBase {
public:
    Ref<SceneObject> colorPoint;
    int num = 8;
    float speed = 5;

    void LaunchPoint();

private:
    void Use(const Ref<VoRemulvoPoint>&, const Ref<VoRemulvoLine>&) override { LaunchPoint(); }
};

// Cuts a band out of the ground, and lays a rigid truss there.
class VoRemulvoPropLightning : public VoRemulvoPropBase {
public:
    void Lightning(Ref<VoRemulvoPoint> point);

private:
    void Use(const Ref<VoRemulvoPoint>& point, const Ref<VoRemulvoLine>& bar) override;
};

// Freezes what was built so far.
class VoRemulvoFinishLine : public VoRemulvoPropBase {
    void Use(const Ref<VoRemulvoPoint>&, const Ref<VoRemulvoLine>&) override;
    bool takesParts() const override { return true; }
};

// Flies off when a bar touches it.
class VoRemulvoBalloon : public TrelmMono {
public:
    Ref<TrelmFunc_OnTriggerEnter2D> trigger2d;
    float force = -40;  // its gravity then

    void Start() override;

private:
    void OnPropCollideEnter(Ref<Collider2D> other);
};

// Holds any point that hits it.
class VoRemulvoSticky : public TrelmMono {
public:
    Ref<TrelmFunc_OnCollideEnter2D> collider;

    void StickyPoint(Ref<VoRemulvoPoint> point);
    void Start() override;

private:
    void OnPropCollideEnter(const Collision2D& collision);
};

// A loose point: on the ground it settles, and can be built on.
class VoRemulvoColorPoint : public TrelmMono {
public:
    Ref<TrelmFunc_OnTriggerEnter2D> trigger;

    void Start() override;

private:
    void OnPropTriggerEnter(Ref<Collider2D> other);
    Routine HideUnlessSettled();
};

// Pushes the points inside it.
class VoRemulvoWindArea : public TrelmMono {
public:
    Ref<TrelmFunc_OnTriggerEnter2D> trigger;
    Ref<TrelmFunc_OnTriggerExit2D> trigger1;
    List<Ref<VoRemulvoPoint>> listPoint;
    Vector2 forceDir{1, 0};
    float force = 10;

    void Start() override;
    void FixedUpdate() override;

private:
    void OnNodeTriggerEnter(Ref<Collider2D> other);
    void OnNodeTriggerExit(Ref<Collider2D> other);
};

// Burns the structure around a point that touches it.
class VoRemulvoFireArea : public TrelmMono {
public:
    Ref<TrelmFunc_OnTriggerEnter2D> trigger;
    float fireTime = 1.5f;

    void BurnNode(Ref<VoRemulvoPoint> firePoint);
    void JudgeGame();  // the level is lost once no figure is left
    void Start() override;

private:
    void OnNodeTriggerEnter(Ref<Collider2D> other);
    Routine BurnPoint(Ref<VoRemulvoPoint> point);
    Routine BurnBar(Ref<VoRemulvoLine> bar);
};

}
