#include "minigames/games/races_and_runners/keltavo3d/Keltavo3DEnter.h"
#include "engine/ui/input.h"
#include "minigames/games/races_and_runners/keltavo3d/MainPanel.h"
#include "minigames/games/races_and_runners/keltavo3d/PlayerController.h"

using namespace engine;

DESCRIBE(Keltavo3D::Keltavo3DGameData) { FIELDS(gold, score) }
DESCRIBE(Keltavo3D::Keltavo3DEnter, kits::LoggingEntry) {
    STATE(originData, isFinish)
    STATICS(TapToStartStr, RangeStr, DualShotStr, ThrowRateStr, HelpStr)
    VIEWS(Instance)
    METHODS(Success)
}
DESCRIBE(Keltavo3D::Keltavo3DLevelEnter, kits::LevelRelay) { METHODS(Init, OnClose) }

namespace Keltavo3D {

// ---- the entry -----------------------------------------------------------------------------------------------------------------

constexpr int LevelsATemplate = 6, Levels = 48;

void Keltavo3DEnter::Open(int level, tq::Loader load, tq::Messager report) {
    LoggingEntry::Open(level, std::move(load), std::move(report));
    isFinish = false;
    if (level < 1 || level > Levels) return NoSuchLevel();
    const int first = (level - 1) / LevelsATemplate * LevelsATemplate + 1;
    LoadTemplate(Format("dezororevo/keltavo3d/prefab/levelcomponents/level{}_{}a.prefab", first, first + LevelsATemplate - 1),
                 [this](auto levels) { Build(levels); });
}

void Keltavo3DEnter::Build(Ref<Template> levels) {
    const int own = (levelId - 1) % LevelsATemplate + 1;
    if (levels->transform->childCount() <= own) return NoSuchLevel();
    BuildLevel(levels);
    if (!gameObj || finished()) return;
    KeepAcrossScenes(gameObj);
    const auto root = gameObj->transform->child(0), content = gameObj->transform->child(own);
    content->SetParent(root);  // before it wakes: its parts look for the root above them
    content->object->SetActive(true);
    const auto success = [this] { Success(); };
    root->GetComponent<Keltavo3DLevelEnter>()->Init(levelId, kits::NamedActions(this, success, "Success"));
}

void Keltavo3DEnter::Reset() {
    if (!isFinish) LoggingEntry::Reset();
}
void Keltavo3DEnter::EndPlay() {
    isFinish = false;
    PlayerController::isCount3 = false;
}

// ---- the level's root ----------------------------------------------------------------------------------------------------------

void Keltavo3DLevelEnter::Init(int levelId, const kits::ActionTable& actions) {
    MainPanel::Instance()->arrowImg->SetActive(levelId == 1);
    MainPanel::Instance()->RefreshLevelTitle(levelId);
    LogInfo("-->加载游戏-");
    events = actions;
}
void Keltavo3DLevelEnter::Update() {
    if (Input::KeyDown(Key::J)) kits::RunAction(events, "Close");
}
void Keltavo3DLevelEnter::OnClose() {
    StopAllRoutines();
    kits::RunAction(events, "Close");
}

}
