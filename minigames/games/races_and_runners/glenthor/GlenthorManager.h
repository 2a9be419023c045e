#pragma once
#include "engine/animation/tween.h"
#include "engine/draw/camera.h"
#include "engine/draw/particles.h"
#include "minigames/games/races_and_runners/glenthor/GlenthorEnter.h"
#include "minigames/games/races_and_runners/glenthor/Services.h"

namespace Glenthor {

class PlayerController;
class MidFowllow;
class GamePanel;

enum class GameState { Ready, Gaming, Win, Fail };

// The referee and the cameraman: starts the run at the first touch, tells the result, and moves the camera.
class GlenthorManager : public MonoSingleton<GlenthorManager> {
public:
    Ref<Camera> gameCamera;
    Ref<PlayerController> playerController;
    Ref<MidFowllow> midFowllow;  // carries the runner along the path
    Ref<Transform> camTarget;    // what the camera's rig follows
    Ref<Transform> endPoint;     // where the camera goes after a win
    Ref<GamePanel> gamePanel;
    Glenthor::GameState gameState = Glenthor::GameState::Ready;
    float _y = 0;  // of the rig above the runner
    Event<Glenthor::GameState> GlenthorStateEvent;
    float totalLength = 0, p = 0;  // of the course; the share that is done
    Ref<ParticleSystem> wind;
    bool isEnd = false;               // the ending has been shown
    Ref<Transform> gameCameraParnet;  // the rig
    bool RotateL = false, RotateR = false, backZero = true;
    Ref<Transform> LQuaternion, RQuaternion;  // how the camera is turned in bends
    bool isQuit = false;

    void Start() override;
    void Update() override;
    void LateUpdate() override;
    void InitGameManager(int level, Ref<TextAsset> LangText);
    Glenthor::GameState GameState() const { return gameState; }
    void GameState(Glenthor::GameState v);
    void OutBtnQuit();
    bool IsInView(Vector3 worldPos) const;
    void GameCameraViewChange(float value) { Tweens::FieldOfViewTo(gameCamera, value, 1); }
    void ChangeCameraZToPlayer(float /*z*/, float /*time*/) {}
    void CamDoRotate(const std::string& dir);
    void PlayWind(bool isPlay);
    void Win();
    void Fail();

private:
    void StartRun();
    void TellResult();
    void TurnCamera(Quaternion to);
};

// Lets a camera keep its depths.
class FixMobileDepth : public Component {
public:
    void Awake() override { GetComponent<Camera>()->depthTextureMode |= 1; }
};

}
