#include "minigames/games/climb_roll_run/solvanti/SolvantiEnter.h"
#include "engine/device/haptics.h"
#include "engine/draw/lighting.h"
#include "engine/ui/input.h"
#include "minigames/games/climb_roll_run/solvanti/SolvantiControllerCar.h"
#include "minigames/host/language/TinyLang.h"
#include "minigames/kits/small/Carried.h"

using namespace engine;

static const auto& delays = kits::CarryClass(classOf<kits::DelayEventHandler>, "Solvanti.DelayEventHandler");

DESCRIBE(Solvanti::SolvantiGameData) { FIELDS(gold, score) }
DESCRIBE(Solvanti::SolvantiEnter, kits::LoggingEntry) {
    STATE(isVictory, OnGameOver)
    ALIAS(currentLevelId, levelId)
    STATICS(bgmVolume, effectVolume)
    VIEWS(Instance, LevelOne, LevelTwo, LevelFive, L1, L2, L3, L4)
    METHODS(Succes, GameOver, IsGameOver)
}
DESCRIBE(Solvanti::SolvantiLoadLevel, Component) {}
DESCRIBE(Solvanti::SolvantiLevelEnter, starter::LevelEnter) {}
DESCRIBE(Solvanti::SolvantiGameManager, Component) {
    FIELDS(CarObj, HitPS, langCSV)
    STATE(Cars, IsGameEnd)
    ALIAS(AIsGameEnd, IsGameEnd)
    VIEWS(Ins, GetCarsCount)
}
DESCRIBE(Solvanti::SolvantiLevelManager, Component) {
    FIELDS(levelTrans, LevelCars)
    STATE(LevelIndex, CarIndex)
    ALIAS(GetLevelIndex, LevelIndex)
    ALIAS(GetCarIndex, CarIndex)
    VIEWS(Ins)
}

namespace Solvanti {

using TinyStaticData::TinyLang;

// ---- the entry -----------------------------------------------------------------------------------------------------------------

void SolvantiEnter::Open(int level, tq::Loader load, tq::Messager report) {
    LoggingEntry::Open(level, std::move(load), std::move(report));
    isVictory = false;
    QualitySettings::shadowDistance = 100;  // the whole lot
    LoadTemplate("dezororevo/solvanti/prefab/abobj/sceneobj.prefab", [this](auto scene) {
        gameObj = Instantiate(scene);
        KeepAcrossScenes(gameObj);
        LoadAllScene();
    });
}

void SolvantiEnter::LoadAllScene() {
    LogInfo(Format("关卡{}", levelId));
    if (int group = L1() ? 1 : L2() ? 2 : L3() ? 3 : L4() ? 4 : 0)
        LoadScene(Format("dezororevo/solvanti/prefab/ablevel/l{}.prefab", group));
    else NoSuchLevel();
}

void SolvantiEnter::LoadScene(const std::string& filePath) {
    LoadTemplate(filePath, [this](auto group) {
        if (!Instantiate(group, gameObj->transform)->template GetComponent<SolvantiLoadLevel>()->Level()) return NoSuchLevel();
        if (State() != tq::GAME_STATE::PLAYING) LogInfo("加载完成");
        Plays();
    });
}

void SolvantiEnter::Reset() {
    if (!isVictory) LoggingEntry::Reset();
}

void SolvantiEnter::EndPlay() {
    if (Stages()) Stages()->StopChangeLevel();
    if (Game()) Game()->IsGameEnd = true;
}

void SolvantiEnter::Succes() {
    if (IsGameOver()) return;
    isVictory = true;
    if (Game()) Game()->IsGameEnd = true;
    Report(true, "Succes");
}

void SolvantiEnter::GameOver(bool success) {
    if (IsGameOver()) return;
    success ? Succes() : Fail();
    OnGameOver.Try(success);
}

void SolvantiLoadLevel::Start() {
    if (auto level = Level()) level->object->SetActive(true);
}

// ---- winning and losing --------------------------------------------------------------------------------------------------------

void SolvantiGameManager::Awake() {
    WithIns::Awake();
    Input::multiTouch(false);
    controllerCar = GetComponent<SolvantiControllerCar>();
    ReadConfig();
}

void SolvantiGameManager::ReadConfig() {
    TinyLang::Init();
    TinyLang::ParserLangText(langCSV->text);
}
std::string SolvantiGameManager::GetLang(const std::string& id) const { return TinyLang::Get(std::atoi(id.c_str())); }

void SolvantiGameManager::SubCars(Ref<SolvantiCar> car) {
    Cars.Remove(car);
    if (Cars.empty()) GameEnd();
}

bool SolvantiGameManager::SetControllerCar() {
    if (Cars.empty()) return false;
    Cars[0]->object->SetActive(true);
    controllerCar->SetControllerCar(Cars[0]->CCcarTrans, Cars[0]->CCstartTrans);
    return true;
}

void SolvantiGameManager::GameEnd() {
    if (std::exchange(IsGameEnd, true)) return;
    if (Cars.empty()) {
        Entry()->WinIsSure();
        Hud()->SetUI(Stages()->LevelIndex, DoneMarker);
    }
    DelayExtend::NewDelay(this, 1, {this, Cars.empty() ? &SolvantiGameManager::GameWin : &SolvantiGameManager::GameFail});
}

void SolvantiGameManager::GameWin() {
    LogInfo("游戏胜利");
    Sounds()->PlaySE(Sounds()->OtherAudioSource, Sounds()->WinSE);
    Entry()->GameOver(true);
}

void SolvantiGameManager::GameFail() {
    LogInfo("游戏失败");
    Sounds()->PlaySE(Sounds()->OtherAudioSource, Sounds()->LoseSE);
    Entry()->GameOver(false);
}

void SolvantiGameManager::HapticSelection() { Haptics::PlayPreset(HapticPreset::Selection); }
void SolvantiGameManager::PlayHitPS(Vector3 point) { Instantiate(HitPS, point, {}, transform)->GetComponent<ParticleSystem>()->Play(); }

// ---- stages --------------------------------------------------------------------------------------------------------------------

void SolvantiLevelManager::Awake() {
    WithIns::Awake();
    for (int count : LevelCars) {
        auto& cars = levels.emplace_back();
        while (cars.count() < count) {
            cars.Add(Instantiate(Game()->CarObj, Game()->transform->parent())->GetComponentInChildren<SolvantiCar>());
            cars.Last()->object->SetActive(false);
        }
    }
}

void SolvantiLevelManager::Start() {
    for (auto& cars : levels)
        for (auto& car : cars) Game()->AddCars(car);
    HandOver();
    ShowCar();
    Hud()->InitUI(levels.count());
    ChangeLevel();
}

void SolvantiLevelManager::HandOver() {
    auto [car, start] = levels[LevelIndex][CarIndex]->GetCarData();
    Driver()->SetControllerCar(car, start);
}

void SolvantiLevelManager::ShowCar() {
    levels[LevelIndex][CarIndex]->object->SetActive(true);
    DelayControllerCar();
}

bool SolvantiLevelManager::IndexAdd() {
    if (CarIndex + 1 < levels[LevelIndex].count()) {
        ++CarIndex;
        HandOver();
        ShowCar();
        return true;
    }
    Hud()->SetUI(LevelIndex, DoneMarker);
    if (LevelIndex + 1 == levels.count()) return false;
    ++LevelIndex;
    CarIndex = 0;
    Hud()->SetUI(LevelIndex, CurrentMarker);
    DelayExtend::NewDelay(this, 1, {this, &SolvantiLevelManager::DelayChangeLevel});
    return true;
}

void SolvantiLevelManager::DelayChangeLevel() {
    if (Game()->IsGameEnd) return;
    ChangeLevel();
    HandOver();
    const Vector3 way = Vector3::back * levelTrans[LevelIndex]->position().z;
    Tween slide;
    for (auto& stage : levelTrans) slide = Tweens::MoveTo(stage, stage->position() + way, 1);
    slide.OnComplete({this, &SolvantiLevelManager::ShowCar});
}

void SolvantiLevelManager::StopChangeLevel() {
    for (auto& stage : levelTrans) Tweens::KillTarget(stage);
}

}
