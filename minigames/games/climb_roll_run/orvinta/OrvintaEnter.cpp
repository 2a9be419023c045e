#include "minigames/games/climb_roll_run/orvinta/OrvintaEnter.h"
#include "minigames/games/climb_roll_run/orvinta/AIControl.h"
#include "minigames/games/climb_roll_run/orvinta/FirstManager.h"
#include "minigames/games/climb_roll_run/orvinta/MyGameManager.h"

using namespace engine;

DESCRIBE(Orvinta::GameDataDemo) { FIELDS(gold, score) }
DESCRIBE(Orvinta::OrvintaEnter, kits::LoggingEntry) {
    STATE(btnLables, originData, prompt1, prompt2)
    VIEWS(Instance, promptStr1, promptStr2)
    METHODS(Finish)
}
DESCRIBE(Orvinta::OrvintaLevelEnter, Component) {
    FIELDS(itemList)
    STATE(zidian)
    METHODS(Init, Winover, Failover, Chongzhi)
}

namespace Orvinta {

using tq::GAME_STATE;

// ---- loading -------------------------------------------------------------------------------------------------------------------

static std::string PathOf(const std::string& part) { return "dezororevo/orvinta/prefab/levelcomponents/" + part + ".prefab"; }

// A level that the host failed while it was loading goes no further: it could still be won.
void OrvintaEnter::LoadPart(const std::string& name, std::function<void(Ref<Template>)> f) {
    LoadTemplate(PathOf(name), [this, f = std::move(f)](Ref<Template> part) {
        if (!finished()) f(part);
    });
}

void OrvintaEnter::Open(int level, tq::Loader load, tq::Messager report) {
    LoggingEntry::Open(level, std::move(load), std::move(report));
    Game()->leveNum = level;
    LoadPart("minigame", [this](auto root) {
        DestroyNow(gameObj);  // a level before this one stays until now
        gameObj = Instantiate(root);
        LoadPart("objectroot", [this](auto t) { LoadScenery(Instantiate(t, gameObj->transform)); });
    });
}

void OrvintaEnter::LoadScenery(Ref<SceneObject> objectRoot) {
    int scene = Game()->GetSceneid();
    LogInfo(Format("当前加载的场景11是：{}", LevelData::Getdata().changjing));
    LogInfo(Format("当前加载的场景22是：{}", scene));
    LoadPart(Format("scene{}", scene), [this, objectRoot](auto t) {
        Game()->changj = Instantiate(t, objectRoot->transform);
        LoadLevel();
    });
}

void OrvintaEnter::LoadLevel() {
    LoadPart(Format("cj{}", levelId), [this](auto t) {
        Instantiate(t, gameObj->transform);
        btnLables = kits::NamedActions(this, [this] { Finish(); });
        gameObj->GetComponent<OrvintaLevelEnter>()->Init(levelId, btnLables);
        state = GAME_STATE::PLAYING;
        KeepAcrossScenes(gameObj);
    });
}

// ---- what the host asks --------------------------------------------------------------------------------------------------------

void OrvintaEnter::Fail() {
    LogInfo("Fail");
    auto game = Game();
    if (game->onemanager) game->onemanager->isgame = true;  // a level that the host ended can't be won any more
    if (game->aikongzhi) game->aikongzhi->GameOver();
    FinishAgain(false);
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
    LoggingEntry::Close();
    if (!open()) Game()->Forget();  // the host may have opened the next one inside the message
}

// ---- the level's root ----------------------------------------------------------------------------------------------------------

void OrvintaLevelEnter::Init(int, const kits::ActionTable& btnNames) {
    Game()->uicontolr = Ref(this);
    zidian = btnNames;
}
void OrvintaLevelEnter::Winover() {
    LogInfo("游戏胜利：");
    kits::RunAction(zidian, "Finish");
}
void OrvintaLevelEnter::Failover() {
    LogInfo("游戏失败：");
    kits::RunAction(zidian, "Fail");
}
void OrvintaLevelEnter::Chongzhi() { DestroyNow(object); }

}
