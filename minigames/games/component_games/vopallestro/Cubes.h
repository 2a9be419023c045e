#pragma once
#include "engine/animation/tween.h"
#include "engine/physics/physics.h"
#include "minigames/games/component_games/vopallestro/VoPallestroEnter.h"
#include "minigames/kits/component/Relays.h"

// What the fighters stand on, and what waits below.
namespace DezoroRevo::VoPallestro {

enum class CubeType { None, Normal, Bomb, Brick, Bounce };

// On every cube, or above its body: by it a fighter knows where he stands.
class PallestroCubeBase : public TrelmMono {
public:
    CubeType type = CubeType::None;
};

// Bursts when a bullet hits it, throws all around it, and sets other bombs off.
class PallestroCubeBomb : public TrelmMono {
public:
    Ref<SceneObject> IntactCube, breakCube;  // a look for before and after
    bool isBreak = false;
    float boomRange = 10, boomForce = 100, boomForcePlayer = 100;
    Ref<TrelmFunc_OnCollideEnter> col;

    void BreakCube();
    void Boom();
    void Start() override;

private:
    void OnHit(const Collision& hit);
};

// Cracks at the first bullet and falls to pieces at the second.
class PallestroCubeBrick : public TrelmMono {
public:
    Ref<SceneObject> IntactCube, preBreakCube, breakCube;
    float breakForce = 40;  // throws the pieces
    bool isBreak = false, isPreBreak = false;
    Ref<TrelmFunc_OnCollideEnter> col, col1;  // of the whole cube, of the cracked one

    void PreBreakCube();
    void BreakCube();
    void CubeChip();
    void Start() override;

private:
    void OnHit(const Collision& hit);
    void OnHitAgain(const Collision& hit);
};

// Bullets fly on from it.
class PallestroCubeBounce : public TrelmMono {};

enum class ECubeType { Null, Normal };
class PallestroPlatform : public TrelmMono {
public:
    ECubeType type = ECubeType::Null;
};

// The shark. It roams a square, and comes when someone falls in.
class PallestroPatrol : public TrelmMono {
public:
    float speed = 1, areaRadius = 10;
    Ref<Transform> areaCenter;
    bool isPatrol = false, isMoveToPlayer = false;

    void AreaPatrol();
    void MoveToPlayer(Vector3 point);  // not before it is done with the last one
    void Start() override { AreaPatrol(); }
    void OnDisable() override { swim.Kill(); }

private:
    TweenSequence SwimTo(Vector3 point, float secondsPerUnit);
    void Bite();
    Routine ResumeLater();
    Tween swim;
};

// Kills who falls in, and calls the shark.
class PallestroWater : public TrelmMono {
public:
    Ref<TrelmFunc_OnTriggerEnter> trigger;
    Ref<PallestroPatrol> shark;

    void Start() override;

private:
    void OnEnter(Ref<Collider> other);
};

}
