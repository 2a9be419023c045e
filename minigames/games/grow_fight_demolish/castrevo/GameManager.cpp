#include "minigames/games/grow_fight_demolish/castrevo/GameManager.h"
#include "minigames/games/grow_fight_demolish/castrevo/HookController.h"
#include "engine/ui/input.h"
#include <ranges>

DESCRIBE(Castrevo::GameState) { VALUES(MoveCamera, Ready, MoveHooking, MoveCar, Over) }
DESCRIBE(Castrevo::GameManager, engine::Component) {
    FIELDS(startBreakTime)
    STATE(currentGameState, dragTime, onGameOver, hadStartGoSuccess, CreatBreakEffectInterTime)
    VIEWS(Instance, isTutorial)
    METHODS(ChangeGameState, GameOver)
}
DESCRIBE(Castrevo::ProgressBar, engine::Component) {
    FIELDS(progressBarImage, star1, star2, star3)
    STATE(endValue)
    METHODS(UpdateProgressBar)
}
DESCRIBE(Castrevo::UIManager, engine::Component) {
    FIELDS(overLengthText, tapToStartText, levelNumberText, HintMouseDownToDrag, HintMouseSlide, missed, tooLittle, buildDestroyProgressBar)
    VIEWS(Instance)
}
DESCRIBE(Castrevo::CameraFollow, engine::Component) { FIELDS(followTarget, followSpeed, TransparentMaterial) }
DESCRIBE(Castrevo::Arrow, engine::Component) {}

namespace Castrevo {

using tq::GAME_STATE;

constexpr float EffectsPerFrame = 5, CameraMoveTime = 1, LowestCamera = 2, LandingPause = 0.7f;
constexpr int MostSeenThrough = 100;

static Ref<CameraFollow> Follower() { return Root()->gameCamera->GetComponent<CameraFollow>(); }

bool PressedBesideUI() { return Input::ButtonDown() && !GlommetToolKit::IsOnUI(Input::pointerPosition()); }

void PaintBreakEffect(Ref<SceneObject> effect, Ref<Component> piece) {
    effect->transform->Find("Debirs")->GetComponent<Renderer>()->material(piece->GetComponent<MeshRenderer>()->sharedMaterial());
}

bool GameManager::isTutorial() const {
    int level = CastrevoEnter::Instance()->levelId;
    return level == 1 || level == 2;
}

void GameManager::Update() {
    CreatBreakEffectInterTime = EffectsPerFrame;
    if (currentGameState == GameState::Ready && PressedBesideUI()) ChangeGameState(GameState::MoveHooking);
}

void GameManager::ChangeGameState(GameState state) {
    auto root = Root();
    auto screen = UIManager::Instance();
    currentGameState = state;
    if (state == GameState::Ready) {
        Follower()->enabled(false);
        root->levelBehaviour->ShowBreakable(false);
        root->gameCamera->transform->SetPlace(root->dragCamera->position(), root->dragCamera->rotation());
        screen->tapToStartText->object->SetActive(true);
        screen->HintMouseDownToDrag->SetActive(false);
        screen->buildDestroyProgressBar->object->SetActive(false);
    } else if (state == GameState::MoveHooking) {
        screen->tapToStartText->object->SetActive(false);
        currentGameState = GameState::MoveCamera;
        MoveCameraTo(root->moveHookCamera, &GameManager::BeginFlight);
    } else if (state == GameState::MoveCar) {
        currentGameState = GameState::MoveCamera;
        screen->HideHints();
        StartRoutine(PreparePull());
    }
}

void GameManager::MoveCameraTo(Ref<Transform> pose, void (GameManager::*arrived)()) {
    auto camera = Root()->gameCamera->transform;
    const Vector3 way = pose->position() - camera->position();
    // Flying through the building, one would see it from within.
    if (Physics::Raycast(camera->position(), way, way.length())) camera->SetPlace(pose->position(), pose->rotation());
    Tweens::MoveTo(camera, pose->position(), CameraMoveTime);
    Tweens::RotateTo(camera, pose->rotation(), CameraMoveTime).OnComplete({this, arrived});
}

void GameManager::BeginFlight() {
    currentGameState = GameState::MoveHooking;
    UIManager::Instance()->overLengthText->object->SetActive(true);
    UIManager::Instance()->HintMouseSlide->SetActive(true);
    auto follower = Follower();
    follower->enabled(true);
    follower->followTarget = Root()->levelBehaviour->hookController->hook->parent();
    follower->SetFollowDistance();
}

Routine GameManager::PreparePull() {
    if (CastrevoEnter::Instance()->State() == GAME_STATE::FINISH) co_return;
    auto root = Root();
    root->levelBehaviour->arrow->object->SetActive(false);
    co_await Seconds(LandingPause);
    UIManager::Instance()->buildDestroyProgressBar->object->SetActive(true);
    root->levelBehaviour->ShowBreakable(true);
    Follower()->enabled(false);
    MoveCameraTo(isTutorial() ? root->tutorialCamera : root->dragCamera, &GameManager::BeginPull);
}

void GameManager::BeginPull() { currentGameState = GameState::MoveCar; }

void GameManager::GameOver(bool success) {
    auto entry = CastrevoEnter::Instance();
    auto screen = UIManager::Instance();
    screen->HideHints();
    if (entry->State() != GAME_STATE::PLAYING && entry->State() != GAME_STATE::PAUSE) return;
    const bool missed = !Root()->levelBehaviour->hookController->OnBuild && screen->buildDestroyProgressBar->endValue == 0;
    if (const auto why = missed ? screen->missed : screen->tooLittle; why && !success) why->SetActive(true);
    ChangeGameState(GameState::Over);
    onGameOver(success);
    success ? entry->Success() : entry->Fail();
}

void GameManager::CreatBreakEffect(const std::function<void(Ref<SceneObject>)>& onComplete) {
    if (CreatBreakEffectInterTime <= 0) return;
    --CreatBreakEffectInterTime;
    onComplete(ObjectPoolManager::Instance()->Spawn("BuilderBreakEffect"));
}

// ---- the screen ----------------------------------------------------------------------------------------------------------------------

void ProgressBar::Start() {
    for (auto& star : {star1, star2, star3}) star->SetActive(false);
    progressBarImage->fillAmount(0);
}

void ProgressBar::Update() {
    if (CastrevoEnter::Instance()->State() != GAME_STATE::PLAYING) return;
    float fill = Lerp(progressBarImage->fillAmount(), endValue, 2 * Time::frameTime());
    progressBarImage->fillAmount(fill);
    for (auto& [star, at] : {std::pair(star1, 0.5f), {star2, 0.68f}, {star3, 0.865f}}) {
        if (fill <= at || star->activeSelf()) continue;
        star->SetActive(true);
        Tweens::PunchScale(star->transform, Vector3::one, 0.2f, 10, 1);
    }
}

void UIManager::Start() {
    tapToStartText->text(CastrevoEnter::TapToStart);
    for (auto& text : {overLengthText, tapToStartText})
        Tweens::ScaleTo(text->transform, 0.3f, 1).SetRelative().SetEase(Ease::Linear).SetLoops(-1, LoopKind::Yoyo);
}

void UIManager::HideHints() {
    for (auto& hint : {overLengthText->object, HintMouseSlide, HintMouseDownToDrag, missed, tooLittle})
        if (hint) hint->SetActive(false);
}

// ---- the camera ----------------------------------------------------------------------------------------------------------------------

void CameraFollow::SetFollowDistance() {
    offset = followTarget->position() - transform->position();
    followDistance = offset.length();
}

void CameraFollow::RestoreMaterials() {
    for (auto& [renderer, own] : std::exchange(hadHideMeshRenderer, {}))
        if (renderer) renderer->material(own);
}

void CameraFollow::Update() {
    RestoreMaterials();
    if (!followTarget || !followTarget->GetComponent<HookController>()) return;
    Vector3 way = followTarget->position() - transform->position();
    for (auto& hit : Physics::RaycastAll(transform->position(), way, way.length()) | std::views::take(MostSeenThrough)) {
        auto renderer = hit.collider->GetComponent<MeshRenderer>();
        if (!renderer || renderer->sharedMaterial() == TransparentMaterial) continue;
        hadHideMeshRenderer[renderer] = renderer->sharedMaterial();
        renderer->material(TransparentMaterial);
    }
}

void CameraFollow::LateUpdate() {
    if (!followTarget) return;
    Vector3 behind = followTarget->position() - followTarget->rotation() * offset;
    behind.y = std::max(behind.y, LowestCamera);  // behind a climbing hook it would sink through car and ground
    transform->position(Vector3::Lerp(transform->position(), behind, followSpeed * Time::frameTime()));
    transform->LookAt(followTarget->position());
}

}
