#include "minigames/games/component_games/voremulvo/Level.h"
#include "engine/data/text.h"
#include "engine/draw/camera.h"
#include "engine/draw/screen.h"
#include "minigames/games/component_games/voremulvo/CameraMgr.h"
#include "minigames/games/component_games/voremulvo/LittleMan.h"
#include "minigames/games/component_games/voremulvo/UIMgr.h"

DESCRIBE(DezoroRevo::VoRemulvo::ProgressMgr, trelm::ProgressMgr) { STATE(coldTime, coldTimeAdd, isResetinge) }
DESCRIBE(DezoroRevo::VoRemulvo::RemulvoLevelConfig) { FIELDS(levelIndex, nodeNum, manIdGroup) }
DESCRIBE(DezoroRevo::VoRemulvo::ConfigMgr, trelm::ConfigMgr) {
    FIELDS(levelCfgText, littleMans)
    STATE(levelConfigs)
    METHODS(InitConfig, GetAllLevels)
}
DESCRIBE(DezoroRevo::VoRemulvo::LevelColorConfig, engine::DataAsset) { FIELDS(Name, Colors) }
DESCRIBE(DezoroRevo::VoRemulvo::ColorConfig, engine::DataAsset) { FIELDS(listConfig) }
DESCRIBE(DezoroRevo::VoRemulvo::VoRemulvoTrelmLevel, trelm::TrelmLevel) {
    FIELDS(player)
    STATE(littleMans, gameEnd, finishNode, sceneGroundMgr)
    METHODS(CreatSprite, CheckGameResult, GameWin, GameFail, ToData, FromData, FromDataRuntime)
}
DESCRIBE(DezoroRevo::VoRemulvo::TrelmLevelMgr, trelm::TrelmMonoSingleton) {
    FIELDS(levelParts, curLevelPrefab)
    STATE(curLevel)
    METHODS(LoadLevel, GenLevel, UpdatePrefab, GetLevels)
}

namespace DezoroRevo::VoRemulvo {

Ref<VoRemulvoTrelmLevel> CurrentLevel() {
    const auto levels = TrelmGame::GetMgr<TrelmLevelMgr>();
    return levels ? levels->curLevel : nullptr;
}
Ref<VoRemulvoPlayer> CurrentPlayer() {
    const auto level = CurrentLevel();
    return level ? level->player : nullptr;
}

// ---- the flow --------------------------------------------------------------------------------------------------------------------

void ProgressMgr::SePhy2DCollisionMask() {
    Physics2D::reuseCollisionCallbacks = true;
    Physics2D::IgnoreLayerCollision(BarLayer, BarLayer);
    for (int other : {0, int(PointLayer), int(BarLayer), int(PropLayer), int(GroundLayer)})
        Physics2D::IgnoreLayerCollision(BoxLayer, other);
    trelm::ProgressMgr::SePhy2DCollisionMask();
}

Routine ProgressMgr::GenLevel() {
    const auto levels = GetMgr<TrelmLevelMgr>();
    levels->LoadLevel(hub()->levelIndex);
    return levels->GenLevel(hub()->levelIndex);
}
Routine ProgressMgr::InitLevel() { return CurrentLevel()->InitLevel(); }
Routine ProgressMgr::ShowLevel() { return GetMgr<UIMgr>()->OnGameLoaded(); }

Routine ProgressMgr::LeaveRun() {
    co_await GetMgr<UIMgr>()->OnGameRun();
    co_await NextFrame();
}

void ProgressMgr::ResetLua() {
    if (!std::exchange(isResetinge, true)) trelm::ProgressMgr::ResetLua();
}

void ProgressMgr::Update() {
    trelm::ProgressMgr::Update();
    if (!isResetinge) return;
    coldTimeAdd += Time::frameTime();
    if (coldTimeAdd >= coldTime) {
        coldTimeAdd = 0;
        isResetinge = false;
    }
}

// ---- levels ----------------------------------------------------------------------------------------------------------------------

void ConfigMgr::Start() {
    WhenGameInited([this] {
        for (auto& row : ConvertCSVtoDataTable(levelCfgText->text).rows) {
            if (row.count() < 3) continue;
            auto& level = levelConfigs.emplace_back(WholeNumber(row[0]), WholeNumber(row[1]));
            for (auto& id : Split(row[2], "+")) level.manIdGroup.Add(WholeNumber(id));
        }
    });
}

void TrelmLevelMgr::LoadLevel(int index) {
    LogInfo(Format("load level : {}", index));
    if (const auto level = levelParts.find(index); level != levelParts.end()) {
        curLevelPrefab = level->second;
        curLevelPrefab->object->SetActive(false);                               // it may stand in the scene
    } else if (curLevelPrefab) LogError(Format("not such level : {}", index));  // else GenLevel says it
}

Routine TrelmLevelMgr::GenLevel(int index) {
    if (auto old = std::exchange(curLevel, nullptr)) {
        old->object->SetActive(false);  // its end stops all tweens: before the new level has any
        Destroy(old->object);
    }
    if (!curLevelPrefab) throw Error(Format("not such level : {}", index));
    co_await Make();
}

void VoRemulvoTrelmLevel::Start() {
    if (!player) player = GetComponentInChildren<VoRemulvoPlayer>();
    sceneGroundMgr = GetMgr<SceneGroundMgr>();
    CreatSprite();
    finishNode = GetComponentInChildren<VoRemulvoFinishNode>();
}

Routine VoRemulvoTrelmLevel::InitLevel() {
    FitCamera();
    const auto settings = GetMgr<ConfigMgr>();
    const auto row = std::ranges::find(settings->levelConfigs, levelIndex, &RemulvoLevelConfig::levelIndex);
    if (row == settings->levelConfigs.end()) throw Error(Format("level {} is missing in the table of levels", levelIndex));
    player->pointNum = row->nodeNum;
    for (int id : row->manIdGroup) {
        const auto man = std::ranges::find(settings->littleMans, id, [](auto& kind) { return kind->manId; });
        if (man == settings->littleMans.end()) throw Error(Format("level {} wants a figure {} that doesn't exist", levelIndex, id));
        littleMans.Add(Instantiate(*man, transform));
    }
    player->InitPointBox();
    player->InitCamera();
    GetMgr<VoRemulvoInputMgr>()->enabled(true);
    ShowGuide();
    co_await NextFrame();
}

// From the third level on every screen sees as much from side to side, down to the same lower edge.
void VoRemulvoTrelmLevel::FitCamera() const {
    constexpr float Size = 10;
    const auto camera = GetMgr<CameraMgr>()->mainCam;
    const float taller = levelIndex < 3 ? 1 : UsualShape / Screen::aspect();
    if (levelIndex >= 3) camera->orthographicSize = Size * taller;
    const Vector3 place = camera->transform->position();
    camera->transform->position({place.x, Size * (taller - 1), place.z});
}

void VoRemulvoTrelmLevel::ShowGuide() const {
    const auto ui = GetMgr<UIMgr>();
    ui->uiPlayerGuide->ClosePanel();
    ui->uiDistance->ShowPanel();
    if (levelIndex != 1 && levelIndex != 2) return;
    ui->uiPlayerGuide->ShowPanel();
    ui->uiPlayerGuide->MoveOn(levelIndex);
}

// Cut ground outlives the level: a new try of the same level finds it again, whatever was blown up.
void VoRemulvoTrelmLevel::CreatSprite() {
    const auto kept = sceneGroundMgr->groundGroup;
    for (auto& ground : kept->GetComponentsInChildren<VoRemulvoGround>(true)) ground->object->SetActive(true);
    if (std::exchange(sceneGroundMgr->levelIndex, levelIndex) == levelIndex) return;
    for (auto& old : List(kept->children())) Destroy(old->object);
    for (auto& sprite : GetComponentsInChildren<VoRemulvoTestSprite>()) sprite->DrawSprite();
    for (auto& ground : GetComponentsInChildren<VoRemulvoGround>()) ground->transform->SetParent(kept);
}

// ---- the result ------------------------------------------------------------------------------------------------------------------

void VoRemulvoTrelmLevel::CheckGameResult() {
    if (gameEnd) return;
    if (player->isArrived) GameWin();
    else if (player->usablePointNum < 1) StartRoutine(FailLater());
}

Routine VoRemulvoTrelmLevel::FailLater() {
    co_await Seconds(1);
    GameFail();  // though a prop may have filled the box meanwhile
}

// The player's tower reports the win once it stands.
void VoRemulvoTrelmLevel::GameWin() {
    if (std::exchange(gameEnd, true)) return;
    VoRemulvoEnter::Instance()->WinIsSure();
    EndInput();
}

void VoRemulvoTrelmLevel::GameFail() {
    if (std::exchange(gameEnd, true)) return;
    for (auto& man : littleMans) man->object->SetActive(false);
    EndInput();
    GetMgr<ProgressMgr>()->FireFailRun();
}

void VoRemulvoTrelmLevel::EndInput() {
    GetMgr<VoRemulvoInputMgr>()->enabled(false);  // no release will come
    player->EndPress();
}

bool VoRemulvoTrelmLevel::IsNobodyLeft() const {
    return std::ranges::all_of(littleMans, [](auto& man) { return man->isFail || !man->object->active(); });
}

}
