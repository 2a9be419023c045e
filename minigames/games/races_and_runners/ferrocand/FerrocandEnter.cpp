#include "minigames/games/races_and_runners/ferrocand/FerrocandEnter.h"
#include "engine/math/random.h"
#include "engine/physics/physics.h"
#include "minigames/games/races_and_runners/ferrocand/EndEffect.h"
#include "minigames/games/races_and_runners/ferrocand/GameDetermine.h"
#include "minigames/games/races_and_runners/ferrocand/Hud.h"
#include "minigames/games/races_and_runners/ferrocand/LunTaiScr.h"
#include "minigames/games/races_and_runners/ferrocand/MyGameManager.h"

using namespace engine;

DESCRIBE(Ferrocand::FerrocandEnter, kits::LoggingEntry) {
    VIEWS(Instance)
    METHODS(Finish)
}
DESCRIBE(Ferrocand::FerrocandLevelEnter, Component) {
    FIELDS(parentObj)
    STATE(levelId, btnNames, gameFlag)
    STATICS(_ins, names, guideHint_1, guideHint_2)
    VIEWS(Ins)
    METHODS(Getname, Init, LoadLevel, GameSuccess, GameFail)
}

namespace Ferrocand {

// ---- loading -------------------------------------------------------------------------------------------------------------------

static std::string PathOf(const std::string& part) { return "dezororevo/ferrocand/prefab/levelcomponents/" + part + ".prefab"; }

void FerrocandEnter::Open(int level, tq::Loader load, tq::Messager report) {
    LoggingEntry::Open(level, std::move(load), std::move(report));
    if (level < 1 || level > LevelData::dataList.count()) return NoSuchLevel();
    int wheels = LayerByName("L15");
    Physics::IgnoreLayerCollision(wheels, wheels);
    LoadTemplate(PathOf("game"), [this](auto root) {
        Game()->leveNum = levelId;
        CountDown::Forget();
        gameObj = Instantiate(root);
        LogInfo(Format("当前进入得场景：{}", levelId));
        LoadTemplate(PathOf(Format("scene{}", Clamp(LevelData::Getdata().cjxuhao, 0, 2) + 1)), [this](auto scenery) {
            Instantiate(scenery, gameObj->transform);
            LoadTemplate(PathOf("end"), [this](auto finish) {
                Game()->cjkongzhiqi->endmode = Instantiate(finish, gameObj->transform);
                auto& row = LevelData::Getdata();
                LoadRider(row.playxuhao, &CJManager::playmode,
                          [this, &row] { LoadRider(row.aixuhao, &CJManager::aimode, [this] { LoadTrack(); }); });
            });
        });
    });
}

void FerrocandEnter::LoadRider(int number, Ref<SceneObject> CJManager::*place, std::function<void()> next) {
    LoadTemplate(PathOf(Format("player{}", number + 1)), [this, place, next = std::move(next)](auto rider) {
        *Game()->cjkongzhiqi.*place = Instantiate(rider, gameObj->transform);
        next();
    });
}

void FerrocandEnter::LoadTrack() {
    LoadTemplate(PathOf(Format("newlevel{}", levelId)), [this](auto track) {
        LogInfo("加载关卡完成：");
        LunTaiScr::typestart = true;
        LunTaiScr::Pltype = LunTaiScr::AItype = LunTaiScr::Ground;
        gameObj->GetComponent<FerrocandLevelEnter>()->Init(levelId, kits::NamedActions(this, [this] { Finish(); }), track);
        Plays();
        KeepAcrossScenes(gameObj);
        Game()->LodeOver();
    });
}

// ---- what the host asks --------------------------------------------------------------------------------------------------------

void FerrocandEnter::EndPlay() {
    EndEffect::stopdraw = true;
    if (auto level = FerrocandLevelEnter::Ins()) level->gameFlag = false;
}
void FerrocandEnter::Suspend() {
    EndPlay();
    LoggingEntry::Suspend();
}
void FerrocandEnter::Close() {
    LoggingEntry::Close();
    if (!open()) Game()->Forget();  // the host may have opened the next one inside the message
}

// ---- the level's root ----------------------------------------------------------------------------------------------------------

List<std::string> FerrocandLevelEnter::names = {"Arnold", "Miller", "Knight", "Nico",   "Shawn",   "Carroll", "Kurt", "Powell", "Eric",
                                                "Murray", "Ian",    "Moore",  "Rafael", "William", "Jackson", "Ana",  "Roman",  "Alberto",
                                                "Manuel", "Allen",  "Henry",  "Evan",   "Elijah",  "Duke",    "Dean"};
std::string FerrocandLevelEnter::guideHint_1 = "勾画车轮通关", FerrocandLevelEnter::guideHint_2 = "勾画车轮使车适应不同地形";

std::string FerrocandLevelEnter::Getname() { return names[Random::Range(0, names.count())]; }

void FerrocandLevelEnter::Init(int level, const kits::ActionTable& actions, Ref<Template> track) {
    levelId = level;
    LogInfo(Format("{}NM", level));
    btnNames = actions;
    LoadLevel(track);
}
void FerrocandLevelEnter::LoadLevel(Ref<Template> track) {
    auto placed = Instantiate(track, parentObj)->transform;
    placed->localScale(Vector3::one);
    placed->localPosition({});
}

void FerrocandLevelEnter::GameSuccess() {
    if (std::exchange(gameFlag, false)) kits::RunAction(btnNames, "Finish");
}
void FerrocandLevelEnter::GameFail() {
    if (!std::exchange(gameFlag, false)) return;
    LogInfo("游戏失败***");
    kits::RunAction(btnNames, "Fail");
}

}
