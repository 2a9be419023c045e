#include "minigames/games/aim_and_shoot/ithravel3d/Ithravel3DEnter.h"
#include "minigames/games/aim_and_shoot/ithravel3d/GameManager.h"

using namespace engine;

DESCRIBE(Ithravel3D::Ithravel3DEnter, kits::LoggingEntry) {
    STATE(OnGameOver, ABCount, isReset)
    STATICS(bgmVolume, SEVolume)
    VIEWS(Instance, currentLevelId)
    METHODS(Succes, GameOver, IsGameOver)
}
DESCRIBE(Ithravel3D::Ithravel3DLevelManager, Component) { FIELDS(isMelt64, isDaoju) }
DESCRIBE(Ithravel3D::Ithravel3DLevelEnter, starter::LevelEnter) {}

namespace Ithravel3D {

constexpr int LastLevel = 64, SceneTemplates = 4, AllTemplates = 7;

static std::string PathOf(const std::string& part) { return "dezororevo/ithravel3d/prefab/" + part + ".prefab"; }

void Ithravel3DEnter::Open(int level, tq::Loader load, tq::Messager report) {
    LoggingEntry::Open(level, std::move(load), std::move(report));
    ABCount = 0;
    isReset = false;
    if (level < 1 || level > LastLevel) return NoSuchLevel();
    LoadTemplate(PathOf("secne/managerandui"), [this](auto root) {
        ++ABCount;
        gameObj = Instantiate(root);
        KeepAcrossScenes(gameObj);
        Manager()->Level = levelId;
        LoadAllScene();
    });
}

void Ithravel3DEnter::LoadScene(const std::string& _filePath, std::function<void()> callBack) {
    LogInfo(_filePath);
    LoadTemplate(_filePath, [this, callBack](auto part) {
        Instantiate(part, gameObj->transform);
        CheckStart();
        callBack();
    });
}

void Ithravel3DEnter::LoadAllScene() {
    for (auto layer : {"", "_2", "_3"})
        LoadScene(PathOf(Format("secne/environment0{}{}", environment() + 1, layer)), [this] {
            if (ABCount == SceneTemplates) LoadLevelParts();
        });
    LogInfo(Format("关卡{}", levelId));
}

void Ithravel3DEnter::LoadLevelParts() {
    LoadScene(PathOf("level/melt64/levelmelt"), [this] {
        LogInfo("levelmelt加载完成");
        if (!Manager()->LevelManager->HasLevel()) {
            TearDown();
            return NoSuchLevel();
        }
        LoadScene(PathOf("level/daoju64/leveldaojumgr"), [] {
            LogInfo("leveldaojumgr加载完成");
            Manager()->LoadSceneDelay();
        });
    });
}

void Ithravel3DEnter::LoadCharmgr() {
    LoadScene(PathOf("level/character64/levelcharmgr"), [] { LogInfo("levelcharmgr加载完成"); });
}

void Ithravel3DEnter::CheckStart() {
    if (++ABCount < AllTemplates) return;
    isReset = false;
    Time::targetFrameRate(60);
    Manager()->LevelManager->JiHuo();
    Manager()->DaojuManager->JiHuo();
    Plays();
    ABCount = 0;
}

void Ithravel3DEnter::Reset() {
    if (isReset && open() && !finished()) return;
    LoggingEntry::Reset();
    isReset = State() == tq::GAME_STATE::LOADING;
}

void Ithravel3DEnter::EndPlay() {
    if (Manager()) Manager()->IsGameEnd = true;
}

void Ithravel3DEnter::GameOver(bool success) {
    if (IsGameOver()) return;
    success ? Succes() : Fail();
    OnGameOver.Try(success);
}

void Ithravel3DLevelManager::Awake() {
    if (isMelt64) Manager()->LevelManager = this;
    if (isDaoju) Manager()->DaojuManager = this;
}

void Ithravel3DLevelManager::OnEnable() {
    if (!isMelt64 && !isDaoju) JiHuo();
}

bool Ithravel3DLevelManager::HasLevel() const {
    int level = Manager()->Level;
    return level <= transform->childCount() && transform->child(level - 1)->childCount() > 0;
}

void Ithravel3DLevelManager::JiHuo() {
    if (HasLevel()) transform->child(Manager()->Level - 1)->object->SetActive(true);
}

}
