/*
 * Moves the race cameras, blends the main camera between flat and perspective projection, and
 * decides how a race ends on the track. Awake finds the views that Start needs for measuring their
 * offsets. Choosing a view raises a flag, Update turns it into a running blend, and LateUpdate
 * carries the blend out after the cameras have followed their targets. The finish line, the plane
 * and the check for standing still all report to the game manager.
 */
#include "minigames/games/races_and_runners/tessumo/CameraManager.h"
#include "minigames/games/races_and_runners/tessumo/CharactorCtrl.h"
#include "minigames/games/races_and_runners/tessumo/UIGame.h"

using namespace engine;

DESCRIBE(Tessumo::CameraManager, Component) {
    STATICS(instance)
    FIELDS(skyMats, main, ProjectionChangeTime)
    STATE(offset, enemyOffset, target, enemyTarget, drawPlane, skybox, enemyCam, Vcams, gameCamera, drawCamera, _mainCamera,
          ChangeProjection, _changing, _currentT, stop, lastPos, distance, stopTime, stopTimer)
    VIEWS(MainCamera)
    METHODS(MatrixLerp, Init)
}
DESCRIBE(Tessumo::FinishLine, Component) { FIELDS(fireWorks) }
DESCRIBE(Tessumo::DeadPlane, Component) {}
DESCRIBE(Tessumo::Wall, Component) {
    FIELDS(isLeft)
    STATE(rig)
}

namespace Tessumo {

void CameraManager::Awake() {
    instance = Ref(this);
    skybox = GetComponentsInChildren<Skybox>(true);
    auto child = [this](const char* name) { return transform->Find(name)->object; };
    enemyCam = child("Enemy Camera");
    gameCamera = child("GameCamera");
    drawCamera = child("DrawCamera");
    drawPlane = child("Plane");
    gameCamera->SetActive(false);
    drawCamera->SetActive(true);
    Vcams = {gameCamera, drawCamera};
    _mainCamera = drawCamera;
}
void CameraManager::Start() {
    // Ten levels share a sky: 1 to 10 give index 0, 11 to 20 give 1. Beyond the last material the
    // boxes keep the one they have.
    int sky = (TessumoEnter::Instance()->levelNum - 1) / 10;
    if (sky >= 0 && sky < skyMats.count())
        for (auto& box : skybox) box->material = skyMats[sky];
    auto race = GameManager::instance;
    target = race->charactor->chair->Find("chair_Player")->object;
    enemyTarget = race->enemy->chair->Find("chair_Enemy")->object;
    // Measured once from where things stand in the scene, so that placement sets the framing for
    // the whole race.
    offset = gameCamera->transform->position() - target->transform->position();
    enemyOffset = enemyCam->transform->position() - enemyTarget->transform->position();
    Init();
}
void CameraManager::Init() { UIGame::instance->enmeyIMG->object->SetActive(false); }

void CameraManager::MainCamera(Ref<SceneObject> view) {
    _mainCamera = view;
    for (auto& v : Vcams) v->SetActive(false);
    view->SetActive(true);
    // The blend goes to the opposite of the current projection, not to one tied to the view, so a
    // view should be set only when it really changes.
    if (view == gameCamera || view == drawCamera) ChangeProjection = true;
}

void CameraManager::Follow() {
    // A frame of 0.02 s closes a fifth of the gap. The clamp stops frames longer than 0.1 s from
    // overshooting.
    float share = Clamp01(Time::frameTime() * 10);
    auto follow = [share](Ref<SceneObject> view, Ref<SceneObject> what, Vector3 offset) {
        view->transform->position(Vector3::Lerp(view->transform->position(), what->transform->position() + offset, share));
    };
    follow(gameCamera, target, offset);
    follow(enemyCam, enemyTarget, enemyOffset);

    Vector3 now = gameCamera->transform->position();
    if (lastPos == Vector3::zero) lastPos = now;
    distance = Vector3::Distance(lastPos, now);
    // lastPos moves on only after more than 0.5 has been covered since it was set, so slow
    // movement adds up over frames and still resets the timer. Staying within that distance for
    // stopTime loses the race.
    stop = distance <= 0.5f;
    if (!stop) {
        lastPos = now;
        stopTimer = 0;
    } else if ((stopTimer += Time::frameTime()) >= stopTime && !GameManager::instance->gameOver) {
        LogInfo("超过30s没有移动");
        AudioManager::Play("Fail");
        GameManager::instance->GameFailed();
    }
}

void CameraManager::Update() {
    // A request found while a blend is running is dropped, not queued.
    if (_changing) ChangeProjection = false;
    else if (ChangeProjection) {
        _changing = true;
        _currentT = 0;
    }
    float lead = enemyCam->transform->position().z - gameCamera->transform->position().z;
    UIGame::instance->enmeyIMG->object->SetActive(lead > 17);
}

Matrix4 CameraManager::MatrixLerp(const Matrix4& from, const Matrix4& to, float t) {
    Matrix4 m;
    for (int i = 0; i < 16; ++i) m.m[i] = Lerp(from.m[i], to.m[i], t);
    return m;
}

void CameraManager::LateUpdate() {
    if (auto race = GameManager::instance; !race->isDrawing && race->camMove) Follow();
    if (!_changing) return;
    // From one projection to the other, or back.
    bool flat = main->orthographic;
    // Clears the mixed matrix of the frame before; otherwise it would be read as the starting
    // projection.
    main->ResetProjectionMatrix();
    Matrix4 now = main->projectionMatrix();
    main->orthographic = !flat;
    Matrix4 next = main->projectionMatrix();
    _currentT += Time::frameTime() / ProjectionChangeTime;
    _changing = _currentT < 1;
    // At the end the new mode and its own matrix simply stay. Until then the old mode is put back,
    // so that the next frame reads the same two ends.
    if (!_changing) return;
    main->orthographic = flat;
    // Both curves linger near the flat side: halfway in time, leaving it has covered 0.25 of the
    // change and going to it about 0.71.
    main->projectionMatrix(MatrixLerp(now, next, flat ? _currentT * _currentT : std::sqrt(_currentT)));
}

// ---- on the track ---------------------------------------------------------------------------------------------------------------

void FinishLine::Start() {
    for (auto& f : fireWorks) f->Stop();
}
void FinishLine::OnTriggerEnter(Ref<Collider> other) {
    auto race = GameManager::instance;
    // A crossing counts only while the race is running and undecided.
    if (!race->isRunning || race->gameOver || race->vecorty) return;
    if (other->object->tag == "Player") {
        AudioManager::Play("Win");
        for (auto& f : fireWorks) f->Play();
        race->GameSucceed();
    } else if (other->object->tag == "tag3") {
        AudioManager::Play("Fail");
        // Follow now glides to the enemy with the same offset as before.
        CameraManager::instance->target = race->enemy->chairPlayer->object;
        race->GameFailed();
    }
}

void DeadPlane::OnTriggerEnter(Ref<Collider> other) {
    if (!GameManager::instance->gameOver && other->object->tag == "Player") GameManager::instance->GameFailed();
}

void Wall::Start() {
    // Kinematic and without gravity, the wall stands still until something knocks it loose.
    rig->isKinematic(true);
    rig->useGravity(false);
    rig->mass(10);
}
void Wall::OnCollisionEnter(const Collision& c) {
    if (c.object->tag == "tag1") return;
    // Must come before the push, since a kinematic body doesn't react to forces.
    rig->isKinematic(false);
    rig->useGravity(true);
    rig->AddForce(isLeft ? Vector3(-500, 0, 0) : Vector3(500, 0, 0));
}

}
