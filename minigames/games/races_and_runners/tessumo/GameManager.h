#pragma once
#include "minigames/games/races_and_runners/tessumo/TessumoEnter.h"

namespace Tessumo {

class CharactorCtrl;

// Runs a race: first the player draws, then a countdown, then both cars drive. Everybody reads its flags.
class GameManager : public race::GameManager {
public:
    static inline Ref<GameManager> instance;

    Ref<CharactorCtrl> charactor, enemy;  // the player's car, and the computer's
    Ref<Material> charactorMat, enemyMat;
    int MaxCount = 0, _carCount = 0;  // ink: of the level, and left
    bool camMove = true;              // the cameras follow the cars
    bool isDrawing = true, isRunning = false, gameOver = false;
    bool carMode = false;  // the cars roll on wheel colliders
    Ref<Mesh> carMesh;     // of the computer's frame
    float breakForce = 0;
    bool vecorty = false;     // the race is decided
    bool isVictory = false;   // and has been reported
    bool isVictory1 = false;  // as won

    int CarCount() const { return _carCount; }
    void CarCount(int v);

    void Race();
    void GameSucceed();
    void GameFailed();
    void GameRestart();
    void Quit() { TessumoEnter::Instance()->Back(); }
    void GameNext() { TessumoEnter::Instance()->NextLevel(); }
    void GamePause();
    void GameResume();
    void RemovePhyics();
    void StopCamera() { camMove = false; }

    void Awake() override;
    void Start() override;

private:
    void InitData();
    void Decide(bool won);
    Routine Light();
    Routine CountDown();
    bool paused_ = false, wasRunning_ = false;  // and before the pause
};

}
