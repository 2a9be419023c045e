#pragma once
#include "minigames/games/grow_fight_demolish/castrevo/CastrevoEnter.h"
#include "engine/animation/tween.h"
#include "engine/draw/renderer.h"
#include "engine/ui/graphic.h"

namespace Castrevo {

enum class GameState { MoveCamera, Ready, MoveHooking, MoveCar, Over };  // MoveCamera: between two others; no input is taken

// Leads through a level: tap to start, fly the hook, pull.
class GameManager : public kits::GlommetMonoSingleton<GameManager, Kit> {
public:
    GameState currentGameState = GameState::MoveCamera;
    float dragTime = 0;        // seconds of pulling so far
    float startBreakTime = 2;  // and how many it takes until anything breaks
    Event<bool> onGameOver;
    bool hadStartGoSuccess = false;       // the win is decided
    float CreatBreakEffectInterTime = 0;  // so many more break effects in this frame

    bool isTutorial() const;
    void Start() override { ChangeGameState(GameState::Ready); }
    void Update() override;
    void ChangeGameState(GameState state);
    void GameOver(bool success);
    void CreatBreakEffect(const std::function<void(Ref<SceneObject>)>& onComplete);

private:
    void MoveCameraTo(Ref<Transform> pose, void (GameManager::*arrived)());
    void BeginFlight();
    Routine PreparePull();
    void BeginPull();
};
inline bool InState(GameState state) { return GameManager::Instance()->currentGameState == state; }
bool PressedBesideUI();                                                // in this frame
void PaintBreakEffect(Ref<SceneObject> effect, Ref<Component> piece);  // its splinters get the piece's material

// How much of the building is down, with three stars.
class ProgressBar : public Component {
public:
    Ref<Image> progressBarImage;
    Ref<SceneObject> star1, star2, star3;
    float endValue = 0;

    void Start() override;
    void Update() override;
    void UpdateProgressBar(float value) { endValue = value; }
};

// The screen.
class UIManager : public kits::GlommetMonoSingleton<UIManager, Kit> {
public:
    Ref<Text> overLengthText;  // the rope that is left
    Ref<Text> tapToStartText, levelNumberText;
    Ref<SceneObject> HintMouseDownToDrag, HintMouseSlide;
    Ref<SceneObject> missed, tooLittle;  // why it is lost
    Ref<ProgressBar> buildDestroyProgressBar;

    void Start() override;
    void HideHints();
};

// Flies behind the hook, and looks through what comes between.
class CameraFollow : public Component {
public:
    Ref<Transform> followTarget;
    float followSpeed = 0, followDistance = 0;
    Vector3 offset;  // from the camera to the target
    Ref<Material> TransparentMaterial;
    std::map<Ref<MeshRenderer>, Ref<Material>> hadHideMeshRenderer;  // their own materials

    void SetFollowDistance();
    void Update() override;
    void LateUpdate() override;
    void OnDisable() override { RestoreMaterials(); }

private:
    void RestoreMaterials();
};

// Bobs over the building.
class Arrow : public Component {
public:
    void Start() override { Tweens::LocalMoveY(transform, 0.5f, 1).SetRelative().SetLoops(-1, LoopKind::Yoyo); }
};

}
