#include "minigames/games/block_and_path/vunuvrisk/VuNuvriskEnter.h"
#include "engine/data/text.h"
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
DESCRIBE(VuNuvrisk::GameMgr, Component) {
    FIELDS(levelCamera, levelView, levelTextAsset, multiplyMatList, redMat, doorTxtFontSize, counterTxtFontSize, funtionFx)
    STATE(levelObj, curLevelTargetNum, initBallNum)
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
        if (StaticPool::Get<LevelStatic>()->GetByKey(levelId)) return;
        state = tq::GAME_STATE::LOADING;
        NoSuchLevel();
    });
}

void VuNuvriskEnter::EndSoon(bool won, Ref<Component> decider) {
    auto end = [this, won] { won ? Success() : Fail(); };
    Tweens::DelayedCall(ResultDelay, end, true).SetTarget(decider);
}

void VuNuvriskEnter::LoadPrefab(const std::string& name, std::function<void(Ref<Template>)> f) {
    LoadTemplate(Format("dezororevo/vunuvrisk/prefab/{}.prefab", name), std::move(f));
}

void VuNuvriskEnter::Reset() {
    if (!open()) return;
    if (!gameObj && reported()) return LoggingEntry::Reset();  // its loading was given up
    LogInfo("Reset");
    NextAttempt();
    if (gameObj) GameMgr::Instance()->SetInitStatus(true);
}

// ---- the level -----------------------------------------------------------------------------------------------------------------

void GameMgr::Init() { StaticPool::Register<LevelStatic>(levelTextAsset); }

void GameMgr::Start() {
    SetInitStatus(false);
    levelView->object->SetActive(false);
}

void GameMgr::SetInitStatus(bool isReset) {
    if (isReset && !m_isBorn) return;
    m_levelStaticItem = StaticPool::Get<LevelStatic>()->GetByKey(SaveData::Instance()->Level);
    if (!m_levelStaticItem) return;  // the entry has said so
    curLevelTargetNum = m_levelStaticItem->RequiredBall();
    initBallNum = m_levelStaticItem->InitBall();
    if (levelObj) {
        levelView->object->SetActive(false);
        BallFac::Instance()->ClearAllBall();  // they would go with the maze
        Destroy(std::exchange(levelObj, nullptr));
        m_isBorn = false;
    }
    StartRoutine(BornLevel());
}

Routine GameMgr::BornLevel() {
    co_await EndOfFrame();
    const std::string name = m_levelStaticItem->LevelPrefab();
    if (m_prefabDic.contains(name)) Place(m_prefabDic[name]);
    else {
        auto arrived = [self = Ref(this), name](Ref<Template> level) { self->Place(self->m_prefabDic[name] = level); };
        VuNuvriskEnter::Instance()->LoadPrefab("newlevel/" + Lower(name), arrived);
    }
    levelView->UpdateLevel();
}

void GameMgr::Place(Ref<Template> level) {
    levelObj = Instantiate(level, transform);
    levelObj->transform->localPosition(Vector3::zero);
    levelObj->transform->localEulerAngles(Vector3::zero);
    levelObj->transform->localScale(Vector3::one);
    m_isBorn = true;
    levelView->object->SetActive(true);
}

Color ColorCtrl::GetRandomColor() const { return colorList.empty() ? Color::red : colorList[Random::Range(0, colorList.count())]; }

}
