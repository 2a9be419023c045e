#pragma once
#include "engine/draw/particles.h"

namespace SentorraMiniGame {
using namespace engine;

// The light of a ring: it shines when it is new, and flashes when a wave of light comes by.
class PlayerNeekRing : public Component {
public:
    float bigTime = 0, bigTimer = 0;            // of the first shine, in seconds
    List<Ref<ParticleSystem>> particleSystems;  // the first one greets the ring
    Ref<MeshRenderer> mesh;
    bool isEmissive = false;  // flashes
    bool isStay = false;      // stays lit

    void Awake() override { mesh = GetComponent<MeshRenderer>(); }
    void Start() override;
    void StartAddCircleEmissive();
    void SetEmissiveStay();

private:
    void Shine(Color emission);  // over the runner's material, which all rings share
    void Calm() { mesh->SetPropertyBlock({}); }
    Routine ShineAtFirst();
    Routine Flash();
};

// The place of a ring, or of the head, on the swaying neck. Its sway is its local z, and stays within a cone.
class NeckMove : public Component {
public:
    int index = 0;
    float curveValue = 0;         // how far it may lean, from the neck's curve
    float limitDistance = 0.15f;  // for each step of the index
    bool isfar = false;           // leant out too far at the last check
    float temp = 0;               // to that side
    bool isArrive = false;        // stands above the runner again
    Ref<PlayerNeekRing> playerNeckRing;

    void Awake() override { playerNeckRing = GetComponent<PlayerNeekRing>(); }
    void SetIndex(int ring, float value) {
        index = ring;
        curveValue = value;
    }
    void SetMove(float distance) { transform->localPosition(transform->localPosition() + Vector3(0, 0, distance)); }
    bool Check();
    void StopMove() { StopAllRoutines(); }
};

}
