#include "minigames/games/app_shell_a/torvenik/ScenesInfo.h"
#include "engine/data/preferences.h"
#include "engine/draw/output/picture.h"
#include "minigames/games/app_shell_a/torvenik/MyEnemyVision.h"
#include "minigames/games/app_shell_a/torvenik/RunDlg.h"
#include "minigames/games/app_shell_a/torvenik/SDKControl.h"
#include "minigames/games/app_shell_a/torvenik/SetPieces.h"
#include "minigames/games/app_shell_a/torvenik/meta/LevelDialogs.h"

DESCRIBE(TorvenikEnter::LevelInfoConfig, shella::BaseConfig) {}
DESCRIBE(TorvenikEnter::ScenesInfo::GameType) { VALUES(time, steps) }
DESCRIBE(TorvenikEnter::ScenesInfo, engine::Component) {
    FIELDS(enemyData, levelsInfo, pathGraph, endPoint, endPointList)
    STATE(gameType, lv_id_Name, lv_Id, allKillEnemyNum, killEnemyNum, killContinuity, scenesId, themeIndex, allLv, killNum, totaldamage)
    STATE(allTime, steps, unLockScenes)
    STATICS(instance)
    METHODS(Init, AddKillEnemy, TestGameOver, JumpPointV, LoadIngAnimBack1, StartGame, ChangeGameType)
}

namespace TorvenikEnter {

void LevelInfoConfig::ReSet(const List<std::string>&, const List<List<std::string>>& data) {
    infos.clear();
    for (auto& cells : data) {
        const shella::Row row{cells};
        infos.Add({row.Text(0), row.Number(1), row.Number(2)});
    }
}

const LevelInfo* LevelInfoConfig::GetInfo(const std::string& id) const {
    const auto found = std::ranges::find(infos, id, &LevelInfo::id);
    return found == infos.end() ? nullptr : &*found;
}

// ---- building a level ------------------------------------------------------------------------------------------------------------

// The levels of a world begin anew after 48.
std::string ScenesInfo::NameOf(int level) { return Format("Lv_{}", level % 48 ? level % 48 : 48); }

bool ScenesInfo::Has(int levelId) const {
    const int world = (levelId - 1) / 60;
    if (levelId < 1 || !levelsInfo || world >= levelsInfo->childCount()) return false;
    return bool(levelsInfo->child(world)->Find(NameOf((levelId - 1) % 60 + 1)));
}

Routine ScenesInfo::OutTime() {
    KeepPicture();
    co_await Seconds(0.05f);
    Init();
}

void ScenesInfo::Init() {
    auto& data = AppData::instance();
    LogInfo(Format("初始化...{}", data.lv_Id));
    allKillEnemyNum = killEnemyNum = 0;
    lv_id_Name = NameOf(data.lv_Id);
    data.teaching = lv_id_Name == "Lv_1" ? 1 : lv_id_Name == "Lv_2" ? 2 : 5;
    if (!levelsInfo) return LogError("没有关卡数据..");
    scenesMax = data.WorldComplete(scenesId);
    const auto lvObj = levelsInfo->child(scenesId)->Find(lv_id_Name);
    const auto* info = ConfigManager::instance->levelInfoConfig->GetInfo(std::to_string(data.lv_Id));
    allTime = info ? info->allTime : 0;
    steps = 10000;
    GroundInfo::instance->Init(2);
    if (lvObj) {
        LogInfo("当前关卡..." + lvObj->name());
        for (auto& place : lvObj->child(0)->children())
            if (auto spot = place->GetComponent<NoShowObstacles>()) {
                auto made = ObstaclesPool::instance->CreateItem(spot->obstaclesInfo.obstaclesId, place, {});
                made->GetComponent<Obstacles>()->obstaclesInfo = spot->obstaclesInfo;
            }
        BuildTargets(lvObj->child(1), enemyData->GetInfo(std::to_string(scenesMax ? scenesId * 60 + 60 : data.lv_Id)));
        jumpPoint = lvObj->child(2);
        for (auto& node : endPointList) node->SetParent(jumpPoint);
        pathGraph->root = jumpPoint;
        pathGraph->Scan();
        gameType = GameType::steps;
        if (RunDlg::instance && RunDlg::instance->object->active()) LetAllMove(AppData::instance().teaching > 3);
        if (lvObj->childCount() > 3)
            for (auto& place : lvObj->child(3)->children())
                if (auto spot = place->GetComponent<ItemObsNoShow>()) {
                    auto trap = ItemObsPool::instance->CreateItem(int(spot->itemObsType), place, {})->GetComponent<ItemObs>();
                    trap->itemObsType = spot->itemObsType;
                    trap->itemObs0 = spot->itemObs0;
                    trap->itemObs1 = spot->itemObs1;
                    trap->Init();
                }
    }
    GroundInfo::instance->OpenDoor(true);
    GroundInfo::instance->ShowHideGlowLines(false);
}

// Of several rows for a kind the last holds; without any it stands there as its template made it.
void ScenesInfo::BuildTargets(Ref<Transform> placeholders, const EnemyPropInfo* props) {
    aIEnemyIdList.clear();
    for (int i = 0; i < placeholders->childCount(); ++i) {
        const auto place = placeholders->child(i);
        const auto spot = place->GetComponent<NoShowAIEnemy>();
        if (!spot) continue;
        const auto kind = spot->aiEnemyItemInfo.aiEnemyId;
        aIEnemyIdList.Add(kind);
        const auto made = EnemyPool::instance->CreateItem(int(kind), place, {});
        ++allKillEnemyNum;
        const EnemyPropItem* row = nullptr;
        if (props)
            for (auto& item : props->nemyPropItemList)
                if (item.enemyID == int(kind)) row = &item;
        if (!row) continue;
        if (spot->moveBool) {
            const auto guard = made->GetComponent<AIEnemy>();
            guard->aiEnemyItemInfo = spot->aiEnemyItemInfo;
            guard->enemyPropItem = *row;
            guard->healthBar->Set(row->hp, row->hp);
            guard->enemyId = i;
            guard->Init(int(kind));
        } else {
            const auto target = made->GetComponent<OtherItem>();
            target->aiEnemyId = int(kind);
            target->enemyId = i;
            target->reward = row->reward;
            target->Init(int(kind));
        }
    }
}

// Any node far enough away; without one the farthest. The last five lead to the exit.
Vector3 ScenesInfo::JumpPointV(Vector3 from) {
    constexpr float Near = 4;
    constexpr int ToExit = 5;
    if (!jumpPoint || !jumpPoint->childCount()) return {};
    List<Vector3> far;
    Vector3 farthest = jumpPoint->child(0)->position();
    for (int i = 0; i < jumpPoint->childCount() - ToExit; ++i) {
        const Vector3 point = jumpPoint->child(i)->position();
        if (Vector3::Distance(point, from) > Near) far.Add(point);
        if (Vector3::Distance(point, from) > Vector3::Distance(farthest, from)) farthest = point;
    }
    return far.empty() ? farthest : far[Random::Range(0, far.count())];
}

// ---- won -------------------------------------------------------------------------------------------------------------------------

void ScenesInfo::AddKillEnemy() {
    ++killNum;
    RunDlg::instance->StartCombo();
    PlaySound(SoundId::Enemy_dead);
    ++killEnemyNum;
    ++killContinuity;
    if (killEnemyNum < allKillEnemyNum) return;
    DatasInfo::instance->skillChoose = false;
    RunDlg::instance->runCountDown->goTimeBool = false;
    PlayerControl::instance->gameOver = true;
}

bool ScenesInfo::TestGameOver() {
    if (killEnemyNum < allKillEnemyNum || !allKillEnemyNum) return false;
    SDKControl::Instance()->DoStatisticsLevel(LevelStatus::Finish);
    StartRoutine(OutTime5());
    return true;
}

Routine ScenesInfo::OutTime5() {
    co_await NextFrame();
    if (PlayerControl::instance->dieBool) co_return;
    if (AppData::instance().WorldComplete(themeIndex)) TorvenikEnter::Instance()->WinIsSure();
    GroundInfo::instance->OpenDoor(false);
    unLockScenes = false;
    co_await Seconds(0.2f);
    CountWin();
    co_await Seconds(2.25f);
    killNum = 0;
    RunDlg::instance->HideBossTip();
    UIManager::instance->firstBool = false;
    if (!unLockScenes) co_return;  // the game ends at the exit, without a result
    LogInfo("过关了");
    TorvenikEnter::Instance()->Finish();
    co_await Seconds(1.5f);
    TorvenikEnter::Instance()->Close();  // by itself: the player hasn't left
}

void ScenesInfo::CountWin() {
    auto& data = AppData::instance();
    const std::string cleared = "TorvenikEnter." + lv_id_Name;  // the host keeps it beside other games' values
    if (data.teachingBool && Preferences::GetText(cleared) != "true") {
        Preferences::SetText(cleared, "true");
        ++data.scenesLevelOK[themeIndex];
    }
    PlayerControl::instance->gameStart = false;
    if (data.teaching > 3 && !scenesMax) ++data.lv_Id;
    ++data.teaching;
    if (data.WorldComplete(themeIndex)) PlayerControl::instance->gameResult = unLockScenes = true;
    if (data.lv_Id > 3) data.haveInterBool = true;
    data.SaveData();  // with the mark above
}

// The hero has reached the exit. In a tutorial that isn't over the next level follows at once.
void ScenesInfo::LoadIngAnimBack1() {
    auto& data = AppData::instance();
    if (unLockScenes) return;
    if (!data.teachingBool && data.teaching != 4) return StartGame();
    PlayerControl::instance->gameResult = data.teachingBool = true;
    LogInfo("结束游戏");
    App::instance->OnClose();
}

void ScenesInfo::StartGame() {
    auto& ui = *UIManager::instance;
    ui.ShowDlg<TopLevelsDlg>();
    TopLevelsDlg::instance->Init(true);
    StartLevel(scenesId);
    PlayerControl::instance->mCameraMove(
        [] {
            PlayerControl::instance->uiPlayerCamera->SetActive(false);
            RunDlg::instance->StartGame();
        },
        CameraState::End);
}

// ---- lost ------------------------------------------------------------------------------------------------------------------------

Routine ScenesInfo::OutTime2() {
    co_await Seconds(2);
    auto& hero = *PlayerControl::instance;
    const int step = AppData::instance().teaching;
    if (step > 3) {
        hero.gameStart = false;
        TorvenikEnter::Instance()->Fail();
        co_return;
    }
    hero.BeReborn();
    hero.uiPlayerCamera->SetActive(false);
    LetAllMove(true);
    RunDlg::instance->preventBtnBool = false;
    if (step == 3) RunDlg::instance->runCountDown->Init(true);
}

}
