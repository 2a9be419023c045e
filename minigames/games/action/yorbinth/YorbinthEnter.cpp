#include "minigames/games/action/yorbinth/YorbinthEnter.h"
#include "engine/physics/physics.h"
#include "minigames/games/action/yorbinth/GameManager.h"
#include "minigames/kits/small/Delays.h"

using namespace engine;

DESCRIBE(Yorbinth::GameDataDemo) { FIELDS(gold, score) }
#define OWN(f) STATIC_ALIAS(f, own.f)
#define ENTRY                                                                                                  \
    VIEWS(Instance)                                                                                            \
    OWN(bgmVolume) OWN(soundVolume) OWN(gamePlay) OWN(tips1) OWN(tips2) OWN(tips3) STATE(canReset, originData) \
    METHODS(Success)
DESCRIBE(Yorbinth::YorbinthEnter, tq::GameEntry) { ENTRY }
DESCRIBE(PexYorbinth::YorbinthEnter, tq::GameEntry) { ENTRY }
DESCRIBE(pexyorbinthnew::YorbinthEnter, tq::GameEntry) { ENTRY }
DESCRIBE(Yorbinth::LevelEnter, Component) { METHODS(Init) }
DESCRIBE(Yorbinth::ListOfLevel, Component) { FIELDS(list) }
DESCRIBE(Yorbinth::PhyLayerCtrl, Component) { STATE(orgGravity) }

namespace Yorbinth {

Entry::Settings* Entry::settings = &YorbinthEnter::own;

void Entry::Open(int id, tq::Loader load, tq::Messager report) {
    GameEntry::Open(id, std::move(load), std::move(report));
    settings = &own_;
    settings->gamePlay = false;
    PhyLayerCtrl::Apply();
    LoadTemplate(Format("dezororevo/{}/prefab/npc/levelbase.prefab", edition_.folder), [this](auto base) { Build(base); });
}

void Entry::Build(Ref<Template> levelBase) {
    if (auto manager = levelBase->GetComponentInChildren<GameManager>(true); manager && !manager->LevelFor(edition_, levelId))
        return NoSuchLevel();
    BuildLevel(levelBase);
    if (!gameObj) return;
    KeepAcrossScenes(gameObj);
    GameManager::Instance->edition = edition_;
    auto root = gameObj->GetComponent<LevelEnter>();
    root->Init(levelId, kits::NamedActions(
                            this, [this] { Success(); }, "Success"));
    kits::DelayExtend::NewDelay(root, 1, InSession([this] {
                                    LogInfo("清除重置状态");
                                    canReset = true;
                                }));
}

void Entry::Reset() {
    if (!failedLoading() && (State() == tq::GAME_STATE::LOADING || !canReset)) return;
    canReset = false;
    LogInfo("真正开始重置");
    GameEntry::Reset();
}

void Entry::EndPlay() {
    Events().Broadcast(MyEventType::GameOver);
    if (auto manager = GameManager::Instance) {
        manager->outBtnClick = true;
        manager->BackToNormalScale();
    }
}
void Entry::Success() {
    if (State() == tq::GAME_STATE::FINISH) return;
    Events().Broadcast(MyEventType::GameOver);
    Report(true);
}

void LevelEnter::Init(int levelId, const kits::ActionTable& btnNames) { GameManager::Instance->Init(levelId, btnNames); }

void PhyLayerCtrl::Apply() {
    const int heroBody = LayerByName("L13"), enemies = LayerByName("L15");
    for (auto* other : {"L12", "L13", "L14", "L15"}) Physics::IgnoreLayerCollision(heroBody, LayerByName(other));
    Physics::IgnoreLayerCollision(enemies, enemies);
    Physics::gravity({0, -2, 0});
}
void PhyLayerCtrl::Awake() {
    orgGravity = Physics::gravity();
    Apply();
}
void PhyLayerCtrl::OnDestroy() { Physics::gravity(orgGravity); }

}
