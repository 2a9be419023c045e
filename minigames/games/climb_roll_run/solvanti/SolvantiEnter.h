#pragma once
#include "engine/animation/tween.h"
#include "minigames/kits/small/Delays.h"
#include "minigames/kits/small/Entries.h"
#include "minigames/kits/small/Instances.h"
#include "minigames/kits/starter/LevelEnter.h"

// Solvanti: the finger bends a curve, and a car drifts along it into a parking frame.
namespace Solvanti {
using namespace engine;
using kits::DelayExtend, kits::DelayEventHandler;
template<class T> using SolvantiSingleton = tq::Singleton<T>;

class SolvantiCar;
class SolvantiControllerCar;

// A record for the host's store; the game stores nothing yet.
struct SolvantiGameData {
    int gold = 0, score = 0;
};

// What the host opens: the scene, and in it the group of levels that holds this one.
class SolvantiEnter : public kits::LoggingEntry, public SolvantiSingleton<SolvantiEnter> {
public:
    static inline float bgmVolume = 0, effectVolume = 1;
    Callback<void(bool)> OnGameOver;
    bool isVictory = false;

    SolvantiEnter() {
        gameType = "282";
        playsAtReset = true;
    }
    void Open(int levelId, tq::Loader loader, tq::Messager messager) override;
    void Reset() override;
    void Succes();
    void GameOver(bool success);
    bool IsGameOver() const { return finished(); }

    bool LevelOne() const { return levelId == 1; }
    bool LevelTwo() const { return levelId == 2; }
    bool LevelFive() const { return levelId == 5; }
    bool L1() const { return levelId >= 1 && levelId <= 10; }
    bool L2() const { return levelId >= 11 && levelId <= 22; }
    bool L3() const { return levelId >= 23 && levelId <= 43; }
    bool L4() const { return levelId >= 44 && levelId <= 64; }

private:
    void EndPlay() override;
    void LoadAllScene();
    void LoadScene(const std::string& filePath);
};
inline Ref<SolvantiEnter> Entry() { return SolvantiEnter::Instance(); }

// The root of a group of levels: it switches the chosen one on.
class SolvantiLoadLevel : public Component {
public:
    Ref<Transform> Level() const { return transform->Find(Format("Level{}", Entry()->levelId)); }
    void Start() override;
};

// The developers' screen.
class SolvantiLevelEnter : public starter::LevelEnter {};

// Counts the cars that are still to be parked, and decides how the level ends.
class SolvantiGameManager : public kits::WithIns<SolvantiGameManager> {
public:
    List<Ref<SolvantiCar>> Cars;
    Ref<Template> CarObj, HitPS;  // a car; the effect of a crash
    Ref<TextAsset> langCSV;
    Ref<SolvantiControllerCar> controllerCar;
    bool IsGameEnd = false;

    void Awake() override;
    void ReadConfig();
    std::string GetLang(const std::string& id) const;
    int GetCarsCount() const { return Cars.count(); }
    void AddCars(Ref<SolvantiCar> car) { Cars.Add(car); }
    void SubCars(Ref<SolvantiCar> car);
    bool SetControllerCar();  // hands over the first that is left
    void GameEnd();
    void GameWin();
    void GameFail();
    void HapticSelection();
    void PlayHitPS(Vector3 point);
};
inline Ref<SolvantiGameManager> Game() { return SolvantiGameManager::Ins(); }

// A level: a row of stages. It hands out car after car, and slides the next stage into view.
class SolvantiLevelManager : public kits::WithIns<SolvantiLevelManager> {
public:
    List<Ref<Transform>> levelTrans;      // the stages,
    List<int> LevelCars;                  // how many cars each has,
    List<List<Ref<SolvantiCar>>> levels;  // and those cars
    Callback<void()> ControllerCar;       // the next car is ready
    Event<> ChangeLevel;                  // a stage begins
    int LevelIndex = 0, CarIndex = 0;

    void Awake() override;
    void Start() override;
    bool IndexAdd();  // whether another car follows
    void DelayChangeLevel();
    void StopChangeLevel();
    void SetLevelCar(int levelIndex, int carIndex, Ref<SolvantiCar> car) { levels[levelIndex][carIndex] = car; }
    void DelayControllerCar() { ControllerCar.Try(); }

private:
    void HandOver();
    void ShowCar();
};
inline Ref<SolvantiLevelManager> Stages() { return SolvantiLevelManager::Ins(); }

}
