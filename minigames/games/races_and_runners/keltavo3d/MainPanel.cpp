/*
 * Runs the screen of a level: binds the buttons, starts the run, shows how it ended and moves two
 * hints. Start finds the level root and binds the buttons; a tap on the start button then leads to
 * StartRun, which sets the track moving and the first runner throwing. Init brings the start
 * button back and hides both result panels, and ShowResult swaps those panels at the end. The two
 * hint classes repeat on timers of their own.
 */
#include "minigames/games/races_and_runners/keltavo3d/MainPanel.h"
#include "engine/ui/input.h"
#include "minigames/games/races_and_runners/keltavo3d/DeveloperTools.h"
#include "minigames/games/races_and_runners/keltavo3d/Keltavo3DEnter.h"
#include "minigames/games/races_and_runners/keltavo3d/PeopleController.h"
#include "minigames/games/races_and_runners/keltavo3d/SlideController.h"

using namespace engine;

DESCRIBE(Keltavo3D::MainPanel, Component) {
    FIELDS(nextBtn, restartBtn, backBtn, returnBtn, tapToStartBtn, arrowImg, levelTitle, winPanel, failPanel)
    STATE(testLevelEnter, isClick, raycaster)
    VIEWS(Instance)
    METHODS(Init, CurrentLevelWin, CurrentLevelFail, RefreshLevelTitle, IsPointerOverUIObject)
}
DESCRIBE(Keltavo3D::TapToStartScaleChange, Component) { METHODS(ScaleChange) }
DESCRIBE(Keltavo3D::HandSlideAnim, Component) {
    STATE(rect)
    METHODS(HandSlideAnimation)
}

namespace Keltavo3D {

// A null part is skipped, so callers need not check for what a template leaves out.
static void Show(Ref<SceneObject> part, bool on) {
    if (part) part->SetActive(on);
}
static void Show(Ref<Button> button, bool on) {
    if (button) button->object->SetActive(on);
}
static void Bind(Ref<Button> button, Callback<void()> f) {
    if (button) button->onClick.Add(f);
}

void MainPanel::Start() {
    raycaster = GetComponentInParent<UiRaycaster>();
    // Needs CheckLevelNum on an object above the panel, and the level root on that object's first
    // child. It has to be found before the close and reset lambdas copy it.
    testLevelEnter = GetComponentInParent<CheckLevelNum>()->transform->child(0)->GetComponent<Keltavo3DLevelEnter>();
    Bind(tapToStartBtn, {this, &MainPanel::StartRun});
    Bind(nextBtn, [] { LevelController::Instance()->NextLevel(); });
    Bind(restartBtn, [] { LevelController::Instance()->RestartLevel(); });
    Bind(backBtn, [root = testLevelEnter] { root->OnClose(); });
    Bind(returnBtn, [root = testLevelEnter] { root->OnReset(); });
    Show(backBtn, false);
    Show(returnBtn, false);
}

void MainPanel::Init() {
    Show(tapToStartBtn, true);
    Show(backBtn, false);
    Show(returnBtn, false);
    Show(winPanel, false);
    Show(failPanel, false);
}

void MainPanel::StartRun() {
    const auto track = testLevelEnter->GetComponentInChildren<SlideController>();
    isClick = track->isSlide = true;
    Show(tapToStartBtn, false);
    Show(arrowImg, false);
    track->enabled(true);
    track->Path()->Play();
    // The crowd's first child has to be a runner, not the camera: he carries the PlayerController,
    // and his own first child the Animator.
    const auto first = track->target->transform->child(0);
    first->child(0)->GetComponent<Animator>()->SetBool("Run", true);
    first->GetComponent<PlayerController>()->ShootCards();
}

void MainPanel::ShowResult(Ref<SceneObject> shown, Ref<SceneObject> hidden) {
    Show(levelTitle->object, false);
    Show(backBtn, false);
    Show(returnBtn, false);
    Show(shown, true);
    Show(hidden, false);
}

bool MainPanel::IsPointerOverUIObject(Ref<SceneObject> obj) const {
    PointerEvent event;
    event.position = Input::pointerPosition();
    List<RaycastResult> hits;
    raycaster->Raycast(event, hits);
    for (auto& hit : hits) LogInfo(hit.object->name());
    // Only the first hit counts, so another object listed before obj makes this false.
    return !hits.empty() && hits[0].object == obj;
}

// ---- the hints -----------------------------------------------------------------------------------------------------------------

void TapToStartScaleChange::Start() {
    GetComponent<Text>()->text(Keltavo3DEnter::TapToStartStr);
    // Growing and shrinking take 0.7 s each, so a throb is over after 1.4 s, before the next call
    // at 1.6 s.
    CallEvery("ScaleChange", 0, 1.6f);
}
void TapToStartScaleChange::ScaleChange() {
    Tweens::ScaleTo(transform, {1.2f, 1.2f, 0}, 0.7f).OnComplete([t = transform] { Tweens::ScaleTo(t, {1, 1, 0}, 0.7f); });
}

void HandSlideAnim::Start() {
    rect = As<RectTransform>(transform);
    CallEvery("HandSlideAnimation", 0, 2.5f);
}
void HandSlideAnim::HandSlideAnimation() {
    // Two moves of 1.25 s fill the 2.5 s between calls, so the hand swings without a rest.
    Tweens::AnchoredMoveX(rect, 302, 1.25f).OnComplete([rect = rect] { Tweens::AnchoredMoveX(rect, -177, 1.25f); });
}

}
