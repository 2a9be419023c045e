#pragma once
#include "engine/draw/camera.h"
#include "engine/draw/particles.h"
#include "minigames/games/races_and_runners/tessumo/GameManager.h"

namespace Tessumo {

// Two views, one to draw in and one that follows the race; the picture goes from flat to deep between them. A car that stands
// still for half a minute has lost.
class CameraManager : public Component {
public:
    static inline Ref<CameraManager> instance;

    Vector3 offset, enemyOffset;
    Ref<SceneObject> target, enemyTarget;  // the seats
    Ref<SceneObject> drawPlane;
    List<Ref<Skybox>> skybox;
    List<Ref<Material>> skyMats;  // one for ten levels
    Ref<Camera> main;             // the real camera
    Ref<SceneObject> enemyCam;    // follows the computer's car, unseen
    List<Ref<SceneObject>> Vcams;
    Ref<SceneObject> gameCamera, drawCamera, _mainCamera;
    bool ChangeProjection = false, _changing = false;
    float ProjectionChangeTime = 1, _currentT = 0;
    bool stop = false;
    Vector3 lastPos;
    float distance = 0, stopTime = 30, stopTimer = 0;

    Ref<SceneObject> MainCamera() const { return _mainCamera; }
    void MainCamera(Ref<SceneObject> view);
    static Matrix4 MatrixLerp(const Matrix4& from, const Matrix4& to, float t);
    void Init();

    void Awake() override;
    void Start() override;
    void Update() override;
    void LateUpdate() override;

private:
    void Follow();
};

// The first car here decides the race.
class FinishLine : public Component {
public:
    List<Ref<ParticleSystem>> fireWorks;
    void Start() override;
    void OnTriggerEnter(Ref<Collider> other) override;
};

// Below the track: the player's car is lost here.
class DeadPlane : public Component {
public:
    void OnTriggerEnter(Ref<Collider> other) override;
};

// Stands until a car runs into it.
class Wall : public Component {
public:
    bool isLeft = false;  // where it falls
    Ref<RigidBody> rig;

    void Awake() override { rig = GetComponent<RigidBody>(); }
    void Start() override;
    void OnCollisionEnter(const Collision& c) override;
};

}
