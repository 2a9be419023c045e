#pragma once
#include "engine/draw/camera.h"
#include "engine/physics/physics.h"

namespace Ferrocand {
using namespace engine;

class TireCreate;

// The finish line. The first bike on it decides the race.
class EndEffect : public Component {
public:
    static bool stopdraw;   // the pad takes no more strokes
    Ref<Transform> effect;  // the burst
    Ref<Transform> end;     // beyond it a bike has arrived
    bool isting = false;    // decided

    void Start() override;
    void Update() override;
    void OnTriggerEnter(Ref<Collider> other) override;
};

// The camera's sky, slowly turning.
class SkyBoxMove : public Component {
public:
    float speed = 0.005f;
    Ref<Transform> zipian;  // hangs in the sky, in front of the camera

    void Start() override;
    void Update() override;

private:
    Ref<Material> sky_;
};

// A stretch of the track whose first half is seen from the side.
class ChangeCamera : public Component {
public:
    Ref<TireCreate> player;  // while it is in there

    void Update() override;
    void OnTriggerEnter(Ref<Collider> other) override;
};

}
