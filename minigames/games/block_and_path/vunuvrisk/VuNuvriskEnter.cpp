#include "minigames/games/block_and_path/vunuvrisk/VuNuvriskEnter.h"
#include "engine/math/random.h"
#include "engine/physics/physics.h"
#include "minigames/games/block_and_path/vunuvrisk/LevelView.h"
#include "minigames/games/block_and_path/vunuvrisk/Maze.h"

using namespace engine;

DESCRIBE(VuNuvrisk::VuNuvriskEnter, kits::LoggingEntry) {
    ALIAS(curLevelId, levelId)
    ALIAS(loaderAb, loader)
    ALIAS(m_gameMgr, gameObj)
    VIEWS(Instance)
    METHODS(Success)
}
DESCRIBE(VuNuvrisk::SaveData, Component) {
    STATE(Level)
    VIEWS(Instance)
    METHODS(AddLevel)
}
DESCRIBE(VuNuvrisk::StaticPool, starter::TableHolder) {}
DESCRIBE(VuNuvrisk::SoundMgr, kits::PooledSound) { VIEWS(Instance) }
DESCRIBE(VuNuvrisk::GameMgr, kits::BallLevels) {
    FIELDS(levelCamera, levelView, multiplyMatList, redMat, counterTxtFontSize, funtionFx)
    ALIAS(levelObj, m_levelObj)
    VIEWS(Instance)
    METHODS(SetInitStatus)
}
DESCRIBE(VuNuvrisk::ColorCtrl, Component) {
    FIELDS(colorList)
    VIEWS(Instance)
    METHODS(GetRandomColor)
}

namespace VuNuvrisk {

constexpr float ResultDelay = 2;

void VuNuvriskEnter::Open(int level, tq::Loader load, tq::Messager report) {
    LoggingEntry::Open(level, std::move(load), std::move(report));
    const int chain = LayerByName("L13");  // only balls meet the links of a chain
    Physics::IgnoreLayerCollision(chain, LayerByName("Default"), true);
    Physics::IgnoreLayerCollision(chain, chain, true);
    LoadPrefab("gamemgr", [this](Ref<Template> root) {
        BuildLevel(root);
        if (!gameObj) return;
        SaveData::Instance()->Level = levelId;
        if (!StaticPool::Get<LevelStatic>()->GetByKey(levelId)) NoSuchLevel();
    });
}

void VuNuvriskEnter::EndSoon(bool won, Ref<Component> decider) {
    if (won) WinIsSure();
    auto end = [this, won] { won ? Success() : Lose(); };
    Tweens::DelayedCall(ResultDelay, end, true).SetTarget(decider);
}

void VuNuvriskEnter::LoadPrefab(const std::string& name, std::function<void(Ref<Template>)> f) {
    LoadTemplate(Format("dezororevo/vunuvrisk/prefab/{}.prefab", name), std::move(f));
}

void VuNuvriskEnter::Reset() {
    if (Renew()) GameMgr::Instance()->SetInitStatus(true);
}

// ---- the level -----------------------------------------------------------------------------------------------------------------

void GameMgr::Init() { StaticPool::Register<LevelStatic>(levelTextAsset); }

void GameMgr::Start() {
    SetInitStatus(false);
    levelView->object->SetActive(false);
}

void GameMgr::SetInitStatus(bool isReset) {
    auto row = StaticPool::Get<LevelStatic>()->GetByKey(SaveData::Instance()->Level);
    if (!row) return;  // the entry has said so
    if (isReset) {
        levelView->object->SetActive(false);
        BallFac::Instance()->ClearAllBall();  // they would go with the maze
    }
    Build(*row);
}

void GameMgr::LoadLevel(const std::string& name, std::function<void(Ref<Template>)> f) {
    VuNuvriskEnter::Instance()->LoadPrefab("newlevel/" + name, std::move(f));
}

void GameMgr::OnBorn() {
    levelView->UpdateLevel();
    levelView->object->SetActive(true);
}

Color ColorCtrl::GetRandomColor() const { return colorList.empty() ? Color::red : colorList[Random::Range(0, colorList.count())]; }

}
