#include "minigames/games/line_drawing/gollimar/Figures.h"
#include "engine/core/clock.h"
#include "minigames/games/line_drawing/gollimar/GameController.h"

DESCRIBE(GollimarGame::PlayerView, engine::Component) {
    FIELDS(boomMaterial, physicMaterial)
    STATE(animator)
    METHODS(SetRigidbodies, OnPull, OnCrazy, OnHapply, Boom)
}
DESCRIBE(GollimarGame::FigureView, engine::Component) {
    FIELDS(_dummyObject)
    STATE(ropeRigidbody, rigidbody, playerView)
    METHODS(PlayStart, OnCrazy, Boom, Hit)
}
DESCRIBE(GollimarGame::PlayerPositionView, GollimarGame::FigureView) { METHODS(OnPull, OnHapply) }
DESCRIBE(GollimarGame::OtherPositionView, GollimarGame::FigureView) {
    STATE(IsRun, IsDie, RunDirection)
    METHODS(OnRun, OnCrazy, StopAnimator)
}
DESCRIBE(GollimarGame::StageView, engine::Component) {
    METHODS(GetPlayerPositionTransform, GetOtherPositionTransforms, PlayStart, CheckPossibleClear, PlayEnd, Dispose)
}
DESCRIBE(GollimarGame::LocationChangeMaterialView, engine::Component) { FIELDS(_Renderer, _Materials) }

namespace GollimarGame {

constexpr float SkinScale = 0.7f, RunSpeed = 8;

// ---- skins -----------------------------------------------------------------------------------------------------------------------

void PlayerView::SetRigidbodies(bool enabled) {
    animator->enabled(!enabled);
    for (auto& bone : GetComponentsInChildren<RigidBody>()) bone->isKinematic(!enabled);
    for (auto& bone : GetComponentsInChildren<Collider>()) bone->enabled(enabled);
}
void PlayerView::Boom() {
    for (auto& part : GetComponentsInChildren<MeshRenderer>()) part->sharedMaterial(boomMaterial);
}

void FigureView::Awake() {
    _dummyObject->GetComponent<MeshRenderer>()->enabled(false);
    _dummyObject->transform->child(0)->object->SetActive(false);
}
void OtherPositionView::Awake() {
    FigureView::Awake();
    _dummyObject->transform->localScale({1.7f, 1.8f, 1.7f});
}

void FigureView::Dress(Ref<Template> skin) {
    playerView = Instantiate(skin, transform)->GetComponent<PlayerView>();
    playerView->animator = playerView->GetComponentInChildren<Animator>();
    playerView->transform->localPosition(Vector3::zero);
    playerView->transform->localRotation(Quaternion::identity);
    playerView->transform->localScale(Vector3::one * SkinScale);
    playerView->SetRigidbodies(false);
}

// Both skins come late from bundles. The figures to be caught share one, and one error when it is missing.
void StageView::Dress() {
    auto load = [](const std::string& name, List<Ref<FigureView>> figures) {
        GollimarEnter::Instance()->LoadTemplate("dezororevo/gollimar/prefabs/playerskin/" + name + ".prefab", [figures](auto skin) {
            for (auto& f : figures)
                if (f) f->Dress(skin);
        });
    };
    load("01", {GetPlayerPositionTransform()});
    List<Ref<FigureView>> others;
    for (auto& other : GetOtherPositionTransforms()) others.Add(other);
    load(Format("other{}", GameController::Row().Other), others);
}

void LocationChangeMaterialView::Awake() { _Renderer->sharedMaterial(_Materials[GameController::Row().Floor]); }

// ---- when the lasso is thrown ----------------------------------------------------------------------------------------------------

void StageView::PlayStart() {
    auto player = GetPlayerPositionTransform();
    player->PlayStart();
    for (auto& other : GetOtherPositionTransforms()) {
        const Vector3 away = other->transform->position() - player->transform->position();
        if (std::fabs(away.x) > std::fabs(away.z)) other->RunDirection = {away.x > 0 ? 1.f : -1.f, 0, 0};
        else other->RunDirection = {0, 0, away.z > 0 ? 1.f : -1.f};
        other->PlayStart();
    }
}

void FigureView::PlayStart() {
    auto capsule = object->AddComponent<CapsuleCollider>();
    capsule->center({0, 2, 0});
    capsule->height(4);
    if (playerView) capsule->material(playerView->physicMaterial);
    rigidbody = object->AddComponent<RigidBody>();
    rigidbody->useGravity(false);
    rigidbody->constraints(Freeze::PositionY | Freeze::Rotation);
}
void PlayerPositionView::PlayStart() {
    FigureView::PlayStart();
    rigidbody->isKinematic(true);
}
void OtherPositionView::PlayStart() {
    FigureView::PlayStart();
    object->AddComponent<RopeCollider>();
    ropeRigidbody = GetComponent<RopeBody>();
}

// ---- what they do ----------------------------------------------------------------------------------------------------------------

void PlayerPositionView::OnPull() {
    if (playerView) playerView->OnPull();
}
void PlayerPositionView::OnHapply() {
    if (playerView) playerView->OnHapply();
}
void FigureView::OnCrazy() {
    if (playerView) playerView->OnCrazy();
}
void OtherPositionView::OnCrazy() {
    FigureView::OnCrazy();
    rigidbody->isKinematic(true);
}

void OtherPositionView::OnRun() {
    if (IsDie) return;
    rigidbody->isKinematic(true);
    ropeRigidbody->kinematicForParticles = true;
    IsRun = true;
    if (!playerView) return;
    playerView->animator->Play("run");
    playerView->transform->localRotation(Quaternion::LookRotation(-RunDirection));  // skins look to −z
}
void OtherPositionView::Update() {
    if (IsRun && !IsDie) transform->localPosition(transform->localPosition() + RunDirection * (RunSpeed * Time::frameTime()));
}

// ---- thrown about ----------------------------------------------------------------------------------------------------------------

void FigureView::Boom(float explosionForce, Vector3 explosionPosition, float explosionRadius) {
    Hit(explosionForce, explosionPosition, explosionRadius);
    if (playerView) playerView->Boom();
}

void PlayerPositionView::Hit(float explosionForce, Vector3 explosionPosition, float explosionRadius) {
    if (!playerView) return;
    rigidbody->isKinematic(false);
    rigidbody->useGravity(true);
    playerView->SetRigidbodies(true);
    rigidbody->AddExplosionForce(explosionForce, explosionPosition, explosionRadius);
}

void OtherPositionView::Hit(float explosionForce, Vector3 explosionPosition, float explosionRadius) {
    IsDie = true;
    if (!playerView) return;
    playerView->animator->Play("init");
    CallLater("StopAnimator", 0.05f);
    rigidbody->isKinematic(false);
    rigidbody->useGravity(true);
    rigidbody->constraints(Freeze::None);
    rigidbody->AddExplosionForce(explosionForce, explosionPosition, explosionRadius);
}
void OtherPositionView::StopAnimator() {
    if (!playerView) return;
    playerView->SetRigidbodies(true);
    for (auto& bone : playerView->GetComponentsInChildren<RigidBody>()) bone->velocity(rigidbody->velocity());
    playerView->transform->SetParent(transform->parent());
}

}
