#include "minigames/games/races_and_runners/sentorra/SentorraGameManager.h"
#include "engine/data/record.h"
#include "engine/draw/camera.h"
#include "minigames/games/races_and_runners/sentorra/FollowPlayer.h"
#include "minigames/games/races_and_runners/sentorra/PlayerCollider.h"
#include "minigames/games/races_and_runners/sentorra/PlayerInteraction.h"
#include "minigames/games/races_and_runners/sentorra/PlayerMove.h"
#include "minigames/games/races_and_runners/sentorra/Ropeway.h"
#include "minigames/games/races_and_runners/sentorra/SentorraEnter.h"
#include "minigames/games/races_and_runners/sentorra/UIManager.h"
#include "minigames/games/races_and_runners/sentorra/WaySegment.h"

using namespace engine;

DESCRIBE(SentorraMiniGame::LevelData) { FIELDS(level, wayPrefabStrings, targetCircleCount) }
DESCRIBE(SentorraMiniGame::AllLevelData) { FIELDS(levelDatas) }
DESCRIBE(SentorraMiniGame::PlayerState) { VALUES(Idle, Walk, Fly, Drowning, Jump, Pause) }
DESCRIBE(SentorraMiniGame::SentorraGameManager, Component) {
    FIELDS(gameCamera, plane, playerInteraction, resetButton, levelTextAsset, uiTextAsset, wayPrefabs, bigCircleMesh, circleMaterials,
           bigCircleMaterials, doorMaterials, furyeColors1, furyeColors2, furyeColorsEmissive, levelText, scrollbar, numSprites, tipUI,
           tipPrefab)
    STATE(waySize, level, desitionNeedCount, addCameraSpeed, wayPrefabDict, levelDict, colorEnum, tempColorEnumList, waySegmentList,
          totalLenght, lastHeight, lastPosZ, lastPointHeight, currentHeight, isArriveLast, isArriveLastTarget, isGameOver, currentRopeway,
          StateDic, followPlayer, targetCameraPos, tempTargetCameraPos, gameParent, gameCameraOrinLocalPos, planeLocPos, uiTextDict)
    STATICS(instance)
    VIEWS(playerState)
    METHODS(EnterLevel, ResetWay, SelectLevel, FindLevelData, FindLevelTargetCountData, ChangeState, CheckIsArriveLast,
            CheckCurrentIsArriveLast, GameOver, PlayerPause, PlayerResume, SetPlayerPause, GetBigOrSmall, PlayGlassAudio, SetIsArriveLast,
            GetAtCircleCountLastHeight, GetLastBeforePointHeight, GetLastPointHeight)
    OVERLOAD(CheckLevelSucceed, void())
    OVERLOAD(CheckLevelSucceed, void(bool, float))
    METHODS(SetCameralPos, SetCameraSpeed, GetCameraDistance, StopFollow, StartFollowRopeway, StartFollowPlayer, SetCameraDesition,
            SetLightingSettingTrue, ResetLightingSetting)
    METHODS(GetColor, GetCircleMaterial, GetBigCircleMaterials, GetDoorMaterials, GetEmissiveColor, GetPlayerColorEnum, GetPlayerColor,
            GetPlayerEmissiveColor)
    METHOD(GetCircleMaterials, [](Ref<Self> game, SentorraMiniGame::MaterialsColorEnum c) { return game->GetCircleMaterial(c); })
    METHOD(PlayResultAudio, [](Ref<Self>) {})
    METHODS(UpdateCircleTextUI, UpdateCircleTextUIAtCount, GetNumSprite, UpdateScrollbar, ResetFuryPrograssBar, SetFuryPrograssBar,
            SetFireImageAlpha, PlayFuryeMaskAnim, SetTipUIActive, InstantiateTip, InstantiateButton, LoadUITextData,
            LoadUITextDataAtContent, FindTextContent)
}

namespace SentorraMiniGame {

// ---- levels --------------------------------------------------------------------------------------------------------------------

void SentorraGameManager::Begin() {
    followPlayer = gameCamera->GetComponent<FollowPlayer>();
    gameParent = transform->parent();
    targetCameraPos = gameCameraOrinLocalPos = gameCamera->transform->localPosition();
    planeLocPos = plane->transform->localPosition();
    for (auto& way : wayPrefabs) wayPrefabDict[way->name()] = way;
    resetButton->onClick.Add([] {
        SentorraEnter::Instance()->Again();
        PlayAudio(BGMNameEnum::ButtonOnClick);
    });
    ReadLevels();
}

void SentorraGameManager::ReadLevels() {
    const std::string& file = levelTextAsset->path;
    std::map<int, LevelData> levels;
    for (auto& data : FromJson<AllLevelData>(Json::Parse(levelTextAsset->text, file), {.file = file}).levelDatas) levels[data.level] = data;
    if (!levels.contains(1)) throw Error(file + ": there is no level 1, which stands in for the missing ones");
    levelDict = std::move(levels);
}

const LevelData& SentorraGameManager::FindLevelData(int number) const {
    if (auto found = levelDict.find(number); found != levelDict.end()) return found->second;
    LogWarning(Format("没有找到关卡数为：{}的关卡内容，返回第1关内容", number));
    return levelDict.at(1);
}
int SentorraGameManager::FindLevelTargetCountData(int number) const {
    if (auto found = levelDict.find(number); found != levelDict.end()) return found->second.targetCircleCount;
    LogWarning(Format("没有找到关卡数为：{}  的关卡内容，返回第1关内容", number));
    return levelDict.at(1).targetCircleCount;
}

void SentorraGameManager::EnterLevel(int number, StateTable states) {
    SelectLevel(number);
    StateDic = std::move(states);
}
void SentorraGameManager::SelectLevel(int levelNum) {
    level = levelNum;
    ResetWay();
}

// ---- the track -----------------------------------------------------------------------------------------------------------------

void SentorraGameManager::ResetGame() {
    isGameOver = false;
    tempColorEnumList = colorEnum;
    tempColorEnumList.resize(size_t(level <= 24 ? 3 : level <= 27 ? 4 : 5));
    ArrayHelper::OutOfOrder(tempColorEnumList);

    gameCamera->transform->localPosition(gameCameraOrinLocalPos);
    targetCameraPos = tempTargetCameraPos = gameCameraOrinLocalPos;
    addCameraSpeed = 4;

    playerInteraction->transform->SetParent(gameParent);  // it may hang on a ropeway of the old track
    for (auto& piece : List<Ref<Transform>>(transform->children())) DestroyNow(piece->object);
    waySegmentList.clear();
    totalLenght = lastHeight = 0;
    plane->transform->localPosition(planeLocPos);

    playerInteraction->ResetGame(tempColorEnumList);
    followPlayer->ResetCamera();
    followPlayer->StartFollowPlayerMove();
    UpdateScrollbar();
    tipUI->Init(level);
    ResetFuryPrograssBar();
}

Ref<WaySegment> SentorraGameManager::Add(const std::string& name) {
    if (auto found = wayPrefabDict.find(name); found != wayPrefabDict.end())
        return Instantiate(found->second, transform)->NeedComponent<WaySegment>();
    LogWarning("没有找到预制体：" + name);
    return nullptr;
}

void SentorraGameManager::Place(Ref<WaySegment> way) {
    way->transform->localPosition({0, lastHeight, totalLenght + way->waySize / 2});
    totalLenght += way->waySize;
    lastPosZ = way->transform->position().z;
}

void SentorraGameManager::ResetWay() {
    SentorraEnter::Instance()->GoOn();
    SentorraEnter::Instance()->BeginRun();
    ResetGame();
    auto behind = Add("aa");
    behind->Init(tempColorEnumList);
    behind->transform->localPosition({0, 0, -behind->waySize / 2});
    Ref<WaySegment> last = behind;
    if (auto start = Add("aa_1")) Place(last = start);

    // The gates' first colours differ from the runner's at the first one, and from that one's at all later ones.
    MaterialsColorEnum reference = playerInteraction->colorEnum;
    bool gatesBefore = false;
    for (auto& name : FindLevelData(level).wayPrefabStrings) {
        auto way = Add(name);
        if (!way) continue;
        if (GetBigOrSmall()) way->ChangeMesh(bigCircleMesh);
        if (way->changeColors.empty()) way->Init(tempColorEnumList);
        else {
            way->SetColorEnum(tempColorEnumList);
            tempColorEnumList = way->Init(reference);
            if (!std::exchange(gatesBefore, true)) reference = tempColorEnumList[0];
        }
        Place(last = way);
        lastHeight += way->groundHeight;
        waySegmentList.Add(way);
    }

    if (auto leadIn = Add("aa_zd")) Place(last = leadIn);
    const int walls = FindLevelTargetCountData(level) / desitionNeedCount;
    for (int wall = 1; wall <= walls; ++wall) {
        auto way = Add("zd-1");
        if (!way) break;
        way->Init(tempColorEnumList);
        way->SetDesitionColor(float(wall) / float(walls), wall == walls);
        Place(last = way);
        way->SetLastHeightCircleCountDesitonBefore(desitionNeedCount, wall == walls);
    }
    float beyond = totalLenght + last->waySize / 2;
    for (int i = 0; i < 20; ++i) {
        auto way = Add("aa");
        way->transform->localPosition({0, lastHeight, beyond});
        beyond += way->waySize;
    }

    for (auto& way : waySegmentList)
        if (way->GetCircleParentCount()) {
            way->SetFirstColor(playerInteraction->colorEnum);
            break;
        }
    isArriveLast = isArriveLastTarget = false;
    auto ui = UIManager::instance;
    levelText->text(std::to_string(level));
    ui->SetLevelPanelActive(false);
    ui->SetResultTextActive(false);
    ui->SetTipPanelActive(level == 3);
    InstantiateTip();
    plane->transform->Translate({0, lastHeight, 0});
}

// ---- winning and losing --------------------------------------------------------------------------------------------------------

void SentorraGameManager::ChangeState(GameState gameState) {
    if (auto action = StateDic.find(gameState); action != StateDic.end()) Callback<void()>(action->second)();
}

bool SentorraGameManager::CheckIsArriveLast() {
    const int needed = FindLevelTargetCountData(level) / 10 * 10;
    LogInfo(Format("{}", needed));
    return isArriveLastTarget = playerInteraction->GetCircleCount() >= needed;
}
bool SentorraGameManager::CheckCurrentIsArriveLast() const { return playerInteraction->GetCircleCount() >= desitionNeedCount; }

void SentorraGameManager::CheckLevelSucceed() {
    if (!isArriveLastTarget) return ChangeState(GameState::Fail);
    if (auto next = levelDict.upper_bound(level); next != levelDict.end() && next->first - 1 == level) ++level;
    ChangeState(GameState::Succeed);
}
void SentorraGameManager::CheckLevelSucceed(bool isSuccee, float time) {
    if (time != 0) followPlayer->StartWaitArriveLastDestion(isSuccee);
    else ChangeState(isArriveLastTarget ? GameState::Succeed : GameState::Fail);
}

void SentorraGameManager::GameOver() {
    if (std::exchange(isGameOver, true)) return;
    PlayerPause();
    CheckLevelSucceed();
}

void SentorraGameManager::PlayerPause() {
    playerState(PlayerState::Idle);
    playerInteraction->PlayerPause();
}
// A run that has ended stays so, and one that hasn't begun waits for its first touch.
void SentorraGameManager::PlayerResume() {
    SentorraEnter::Instance()->GoOn();
    const bool flies = playerInteraction->playerCollider->isToRopeway;
    if (isGameOver || (!flies && !playerInteraction->playerMove->isStart)) return;
    playerState(flies ? PlayerState::Fly : PlayerState::Walk);
    playerInteraction->PlayerResume();
}
void SentorraGameManager::SetPlayerPause() {
    if (currentRopeway) currentRopeway->StopMoveA();
    playerState(PlayerState::Pause);
}
void SentorraGameManager::playerState(PlayerState v) {
    playerState_ = v;
    playerInteraction->skin->localEulerAngles({0, v == PlayerState::Idle ? -20.f : 0, 0});
}

float SentorraGameManager::GetAtCircleCountLastHeight(int circleCount) const {
    return playerInteraction->circleHeight * float(circleCount) + playerInteraction->GetPlayerHeight();
}

// ---- camera and fog ------------------------------------------------------------------------------------------------------------

void SentorraGameManager::SetCameralPos(float value) {
    constexpr int HighestNeck = 61;
    if (!isArriveLast && playerInteraction->GetCircleCount() > HighestNeck) return;
    tempTargetCameraPos += Vector3(0, value / 2, -value / 2);
    if (!Running(approach_)) approach_ = StartRoutine(MoveTargetCameraPos());
}
Routine SentorraGameManager::MoveTargetCameraPos() {
    for (; GetCameraDistance() > 0.1f; co_await NextFrame())
        targetCameraPos = Vector3::MoveTowards(targetCameraPos, tempTargetCameraPos, addCameraSpeed * Time::frameTime());
}
void SentorraGameManager::StopFollow() { followPlayer->StopFollow(); }
void SentorraGameManager::StartFollowRopeway() { followPlayer->StartFollowPlayerRopeway(); }
void SentorraGameManager::StartFollowPlayer() { followPlayer->StartFollowPlayerMove(); }
void SentorraGameManager::SetCameraDesition(Ref<Transform> target) { followPlayer->destionTarget = target; }

void SentorraGameManager::SetLightingSettingTrue() {
    constexpr Color mist(0.49f, 1, 1);
    before_ = {RenderSettings::fog, RenderSettings::fogColor, RenderSettings::fogMode, RenderSettings::fogDensity};
    RenderSettings::fog = true;
    RenderSettings::fogColor = gameCamera->GetComponent<Camera>()->backgroundColor = mist;
    RenderSettings::fogMode = FogMode::ExponentialSquared;
    RenderSettings::fogDensity = 0.0025f;
}
void SentorraGameManager::ResetLightingSetting() {
    RenderSettings::fog = before_.fog;
    RenderSettings::fogColor = before_.color;
    RenderSettings::fogMode = before_.mode;
    RenderSettings::fogDensity = before_.density;
}

}
