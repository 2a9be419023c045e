/*
 * Runs a level from drawing through the countdown to its result, and holds the flags that the
 * other classes read. Awake finds the cars, connects the buttons and loads the level's numbers;
 * Start opens the drawing phase. Race has the frame built and starts the countdown, which frees
 * the cars and then sets isRunning. The first result ends the race, and later ones are ignored.
 */
#include "minigames/games/races_and_runners/tessumo/GameManager.h"
#include "minigames/games/races_and_runners/tessumo/CameraManager.h"
#include "minigames/games/races_and_runners/tessumo/CharactorCtrl.h"
#include "minigames/games/races_and_runners/tessumo/DrawLine.h"
#include "minigames/games/races_and_runners/tessumo/UIGame.h"

using namespace engine;

DESCRIBE(Tessumo::GameManager, race::GameManager) {
    STATICS(instance)
    FIELDS(charactorMat, enemyMat, carMode, carMesh, MaxCount, breakForce)
    STATE(charactor, enemy, _carCount, camMove, isDrawing, isRunning, gameOver, vecorty, isVictory, isVictory1)
    VIEWS(CarCount)
    METHODS(Race, GameSucceed, GameFailed, GameRestart, Quit, GameNext, GamePause, GameResume, RemovePhyics, StopCamera)
}

namespace Tessumo {

// The gauge shows the share that is left, so 7 of 20 gives 0.35; a MaxCount of 0 would divide by
// zero and shows as empty.
void GameManager::CarCount(int v) {
    if (v < _carCount) AudioManager::Play("Drawing");
    _carCount = v;
    UIGame::instance->areaInk->value(MaxCount > 0 ? float(v) / MaxCount : 0);
}

// ---- before the race ------------------------------------------------------------------------------------------------------------

void GameManager::Awake() {
    race::GameManager::Awake();
    instance = Ref(this);
    StartRoutine(Light());
    charactor = transform->Find("DemoGame/Player Area/Player")->GetComponent<CharactorCtrl>();
    enemy = transform->Find("DemoGame/Player Area/Enemy")->GetComponent<CharactorCtrl>();
    auto ui = UIGame::instance;
    ui->btnHome->PointerClick.Add({Ref(this), &GameManager::Quit});
    for (auto& button : ui->btnsRestart) button->PointerClick.Add({Ref(this), &GameManager::GameRestart});
    ui->btnRace->PointerClick.Add({Ref(this), &GameManager::Race});
    // Must be done before the cars' Start, which picks their wheels by this flag.
    charactor->carMode = enemy->carMode = carMode;
    if (TessumoEnter::Instance()->levelNum != 0) InitData();
}
Routine GameManager::Light() {
    co_await Seconds(TessumoEnter::Instance()->levelNum == 1 ? 0.3f : 0);
    RenderSettings::ambientMode = AmbientMode::Flat;
    Physics::defaultSolverIterations(6);
    RenderSettings::ambientLight = {0.85f, 0.85f, 0.85f};
}
void GameManager::InitData() {
    auto& rows = CSVDataLoader::Instance()->CSVDataList;
    int level = TessumoEnter::Instance()->levelNum;
    if (level < 1 || level > rows.count()) return;  // its template has values of its own
    // Levels count from 1 and rows from 0, so level 3 reads rows[2].
    auto& row = rows[level - 1];
    charactor->maxSpeed = float(row.PlayerSpeed);
    enemy->maxSpeed = float(row.EnemySpeed);
    breakForce = float(row.BreakForce);
    MaxCount = row.CarCount;
    CarCount(MaxCount);
}

void GameManager::Start() {
    // Fills the ink also for levels that InitData left alone.
    CarCount(MaxCount);
    enemy->object->SetActive(false);
    UIGame::instance->runTimer->object->SetActive(false);
    isDrawing = true;
    if (TessumoEnter::Instance()->levelNum <= 2) FingerGuide::Of()->Step_1();
    isRunning = false;
    AudioManager::Play("StartDraw");
}

// ---- the race -------------------------------------------------------------------------------------------------------------------

void GameManager::Race() {
    // The enemy must be active before the countdown's short wait, or its segments would miss the
    // time for welding.
    enemy->object->SetActive(true);
    if (TessumoEnter::Instance()->levelNum <= 2) {
        FingerGuide::Of()->step = 3;
        FingerGuide::Of()->Step_3();
    }
    auto area = UIGame::instance->areaDrawLine;
    area->SetActive(false);
    area->GetComponent<DrawLine>()->StartRace();
    // The routine belongs to this object, as the drawing area has just been switched off.
    StartRoutine(CountDown());
}
Routine GameManager::CountDown() {
    // isDrawing is still true here, so touching segments weld themselves. Freeing the cars any
    // sooner would let loose parts drop.
    co_await Seconds(0.1f);  // the frame is welded meanwhile
    charactor->StartRace();
    enemy->StartRace();
    auto cameras = CameraManager::instance;
    auto timer = UIGame::instance->runTimer;
    cameras->drawPlane->SetActive(false);
    timer->object->SetActive(true);
    cameras->MainCamera(cameras->gameCamera);
    isDrawing = false;
    AudioManager::Play("Go");
    for (auto text : {"3", "2", "1"}) {
        timer->text(text);
        co_await Seconds(0.5f);
    }
    timer->text("Go!");
    // If the game is paused when the count ends, the start is stored in wasRunning_ and GameResume
    // carries it out. A game that is already over doesn't start.
    if (!gameOver) (paused_ ? wasRunning_ : isRunning) = true;
    co_await Seconds(1);
    timer->object->SetActive(false);
}

void GameManager::Decide(bool won) {
    // isVictory is set for a loss too and only means that the race is decided; isVictory1 holds
    // the result. With gameOver set and isRunning cleared, the wheels begin to brake.
    isVictory = vecorty = gameOver = true;
    isVictory1 = won;
    isRunning = false;
    UIGame::instance->pageGame->object->SetActive(false);
    CallLater("StopCamera", 1);
    TessumoEnter::Instance()->Tell(won);
}
void GameManager::GameSucceed() {
    if (!isVictory) Decide(true);
}
void GameManager::GameFailed() {
    if (isVictory) return;
    // Freezes the player's bodies where they are, so a lost car stops at once and doesn't roll
    // out.
    RemovePhyics();
    Decide(false);
}
void GameManager::RemovePhyics() {
    for (auto& body : charactor->GetComponentsInChildren<RigidBody>()) body->constraints(Freeze::All);
}

void GameManager::GameRestart() {
    isRunning = false;
    TessumoEnter::Instance()->Reset();
}
void GameManager::GamePause() {
    LogInfo("Pause");
    // A second pause must not store the false that the first one left in isRunning, or the race
    // would stay stopped after resuming.
    if (!std::exchange(paused_, true)) wasRunning_ = std::exchange(isRunning, false);
    TessumoEnter::Instance()->Pause();
}
void GameManager::GameResume() {
    // Without a pause before it, this leaves isRunning alone; a race decided during the pause
    // isn't started again.
    if (std::exchange(paused_, false)) isRunning = wasRunning_ && !gameOver;
    TessumoEnter::Instance()->Resume();
}

}
