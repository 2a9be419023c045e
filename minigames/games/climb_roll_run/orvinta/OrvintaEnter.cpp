#include "minigames/games/climb_roll_run/orvinta/OrvintaEnter.h"
#include "minigames/games/climb_roll_run/orvinta/AIControl.h"
#include "minigames/games/climb_roll_run/orvinta/FirstManager.h"
#include "minigames/games/climb_roll_run/orvinta/MyGameManager.h"

using namespace engine;

DESCRIBE(Orvinta::OrvintaEnter, tq::GameEntry) {
    VIEWS(Instance, promptStr1, promptStr2)
    METHODS(Finish, Suspend)
}
DESCRIBE(Orvinta::OrvintaLevelEnter, Component) {
    STATE(zidian)
    METHODS(Winover, Failover, Chongzhi)
}

namespace Orvinta {

using tq::GAME_STATE;

// ---- loading -------------------------------------------------------------------------------------------------------------------

std::string OrvintaEnter::LevelPath(int level) const { return Format("dezororevo/orvinta/prefab/levelcomponents/cj{}.prefab", level); }

void OrvintaEnter::LoadPart(const std::string& name, std::function<void(Ref<Template>)> f) {
    LoadTemplate("dezororevo/orvinta/prefab/levelcomponents/" + name + ".prefab", std::move(f));
}

void OrvintaEnter::Open(int level, tq::Loader load, tq::Messager report) {
    GameEntry::Open(level, std::move(load), std::move(report));
    MyGameManager::Getinstance()->leveNum = level;
    LoadPart("minigame", [this](auto root) {
        DestroyNow(gameObj);                                   // a level before this one stays until now
        gameObj = Instantiate(root);
        LoadPart("objectroot", [this](auto t) {
            objectRoot_ = Instantiate(t, gameObj->transform);
            LoadScenery();
        });
    });
}

void OrvintaEnter::LoadScenery() {
    int scene = MyGameManager::Getinstance()->GetSceneid();
    LogInfo(Format("当前加载的场景11是：{}", LevelData::Getdata().changjing));
    LogInfo(Format("当前加载的场景22是：{}", scene));
    LoadPart(Format("scene{}", scene), [this](auto t) {
        MyGameManager::Getinstance()->changj = Instantiate(t, objectRoot_->transform);
        LoadLevel();
    });
}

void OrvintaEnter::LoadLevel() {
    LoadPart(Format("cj{}", levelId), [this](auto t) {
        Instantiate(t, gameObj->transform);
        btnLables = {
            {"Open", [this] { GameEntry::Reset(); }},
            {"State", [this] { LogInfo(EnumName(State())); }},
            {"Reset", [this] { Reset(); }},
            {"Pause", [this] { Pause(); }},
            {"Fail", [this] { Fail(); }},
            {"Finish", [this] { Finish(); }},
            {"Suspend", [this] { Suspend(); }},
            {"Close", [this] { Close(); }},
        };
        gameObj->GetComponent<OrvintaLevelEnter>()->Init(levelId, btnLables);
        state = GAME_STATE::PLAYING;
        KeepAcrossScenes(gameObj);
    });
}

// ---- what the host asks --------------------------------------------------------------------------------------------------------

void OrvintaEnter::Reset() {
    LogInfo("Reset");
    GameEntry::Reset();
}
void OrvintaEnter::Pause() {
    LogInfo("Pause");
    GameEntry::Pause();
}
void OrvintaEnter::Resume() {
    LogInfo("Resume");
    GameEntry::Resume();
}

void OrvintaEnter::Fail() {
    LogInfo("Fail");
    state = GAME_STATE::FINISH;
    auto game = MyGameManager::Getinstance();
    if (game->onemanager) game->onemanager->isgame = true;     // a level that the host ended can't be won any more
    if (game->aikongzhi) game->aikongzhi->GameOver();
    Send("Finish", {false, 51});
}
void OrvintaEnter::Finish() {
    LogInfo("Finish");
    state = GAME_STATE::SUSPEND;
    Send("Finish", {true, 51});
}
void OrvintaEnter::Suspend() {
    GameEntry::Suspend();
    Send("Finish", {true, 51});
}

void OrvintaEnter::Close() {
    if (!open()) return;
    LogInfo("Close");
    GameEntry::Close();
    if (!open()) MyGameManager::Getinstance()->Forget();       // the host may have opened the next one inside the message
}

// ---- the level's root ----------------------------------------------------------------------------------------------------------

void OrvintaLevelEnter::Init(int, const Operations& btnNames) {
    MyGameManager::Getinstance()->uicontolr = Ref(this);
    zidian = btnNames;
}
void OrvintaLevelEnter::Do(const std::string& operation) {
    if (auto f = zidian.find(operation); f != zidian.end()) f->second();
}
void OrvintaLevelEnter::Winover() {
    LogInfo("游戏胜利：");
    Do("Finish");
}
void OrvintaLevelEnter::Failover() {
    LogInfo("游戏失败：");
    Do("Fail");
}
void OrvintaLevelEnter::Chongzhi() { DestroyNow(object); }

}
