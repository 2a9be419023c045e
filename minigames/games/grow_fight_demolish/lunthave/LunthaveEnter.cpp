#include "minigames/games/grow_fight_demolish/lunthave/LunthaveEnter.h"
#include "engine/draw/screen.h"
#include "engine/ui/input.h"
#include "minigames/games/grow_fight_demolish/lunthave/Creatures.h"
#include "minigames/games/grow_fight_demolish/lunthave/ItemManager.h"

using namespace engine;

DESCRIBE(Lunthave::LunthaveEnter, kits::LoggingEntry) {
    STATICS(bgmVolume)
    VIEWS(Instance)
    METHODS(Success)
}
DESCRIBE(Lunthave::LevelData, Component) {
    FIELDS(spawnTime, spawnLevel, bossLevel, playerEvolveLevel, playerStartLevel, playerDamage, enemyDamage, foodLevel, obstacleHP,
           reduceHP, rate_Food, rate_Obstacle_S, rate_Obstacle_M, rate_Obstacle_L, rate_Poison, rate_Attack, rate_Destroy)
}
DESCRIBE(Lunthave::CallBackType) { VALUES(Succeeded, Failed) }
DESCRIBE(Lunthave::OylGameManager, Component) {
    FIELDS(levelID, finalTime)
    STATE(data, player, playerInput, bgm, curTime, createIndex, isGameStart, isGameOver, isSucceeded, isBack, isRetry, failedEvent,
          succeededEvent, finalFightEvent, backEvent, retryEvent)
    STATIC_ALIAS(instance, Instance)
    METHODS(GameStart, GameSucceeded, GameFailed, SuccessCall, FailedCall, GameCallBack, Btn_Back, Btn_Retry)
}
DESCRIBE(Lunthave::OylGameData, Component) {
    FIELDS(hpSliderPre, numberTextPre, levelPanelPre, arrowPre, itemPlanePre, enemyPres_1, enemyPres_2, enemyPres_3, enemyPres_4, itemShow,
           destroyFx, levelUpFx, planeMats, audio_Eat, audio_Evolve, audio_Attack, audio_EatEnemy, audio_Destroy, audio_Poison)
    STATE(eatAudioList, eatEnemyAudioList, destroyAudioList, eatPoisonAudioList)
    STATIC_ALIAS(instance, Instance)
    METHODS(PlayEatAudio, PlayEatEnemyAudio, PlayEatPoisonAudio, PlayDestroyAudio)
}
DESCRIBE(Lunthave::OylCameraManager, Component) {
    STATE(player, finalCamPos, cam, canFollow, isFinalRotate, startOffset)
    STATIC_ALIAS(instance, Instance)
    METHODS(GameStart, StopFollow, FinalFight, FinalFightOver)
}

namespace Lunthave {

void LunthaveEnter::Open(int level, tq::Loader load, tq::Messager report) {
    LoggingEntry::Open(level, std::move(load), std::move(report));
    LoadTemplate(Format("dezororevo/lunthave/prefab/scene/level{}{}.prefab", level <= 9 ? "0" : "", level),
                 [this](auto t) { BuildLevel(t); });
}

void LunthaveEnter::Reset() {
    if (gameObj) gameObj->GetComponent<OylGameManager>()->Btn_Retry();
    LoggingEntry::Reset();
}
void LunthaveEnter::EndPlay() {
    if (gameObj) gameObj->GetComponent<OylGameManager>()->Btn_Back();
}

int LevelData::StageOf(int level) const {
    int stage = 3;
    while (stage > 0 && level < playerEvolveLevel[stage - 1]) --stage;
    return stage;
}

// ---- the manager ---------------------------------------------------------------------------------------------------------------

void OylGameManager::Awake() {
    if (Instance && !Instance->dying()) return Destroy(object);
    WithInstance::Awake();
    player = GetComponentInChildren<Player>();
    playerInput = GetComponentInChildren<PlayerInput>(true);
    data = GetComponent<LevelData>();
    bgm = GetComponent<AudioSource>();
}

void OylGameManager::Start() {
    bgm->volume = LunthaveEnter::bgmVolume;
    failedEvent.Add({this, &OylGameManager::GameFailed});
    succeededEvent.Add({this, &OylGameManager::GameSucceeded});
    CallLater("GameStart", 0.1f);
}

void OylGameManager::GameStart() {
    player->GameStart();
    playerInput->GameStart();
    OylCameraManager::Instance->GameStart();
}

void OylGameManager::Update() {
    if (Input::KeyDown(Key::Space)) GameStart();
    if (!isGameStart || isGameOver) return;
    curTime += Time::frameTime();
    if (createIndex >= data->spawnTime.count() || curTime < data->spawnTime[createIndex]) return;
    ItemManager::Instance->CreateEnemy(data->spawnLevel[createIndex++], false);
    ItemManager::Instance->isFinalEnemy = createIndex == data->spawnTime.count();
}

void OylGameManager::End(bool won) {
    if (isBack || isRetry) return;
    isGameOver = true;
    isSucceeded |= won;
    CallLater(won ? "SuccessCall" : "FailedCall", 0.5f);
}

void OylGameManager::GameCallBack(CallBackType type) {
    if (type == CallBackType::Failed) LunthaveEnter::Instance()->Fail();
    else LunthaveEnter::Instance()->Success();
}

void OylGameManager::Leave(bool& how, const Event<>& event) {
    how = true;
    if (isGameOver) CancelCalls(isSucceeded ? "SuccessCall" : "FailedCall");
    event();
}

void OylGameData::PlayFree(Ref<AudioSource> original, List<Ref<AudioSource>>& sources) {
    for (auto& source : sources)
        if (!source->isPlaying()) return source->Play();
    sources.Add(Instantiate(original, transform));
    sources.Last()->Play();
}

// ---- the camera ----------------------------------------------------------------------------------------------------------------

constexpr float NearestView = 1.2f;  // in start offsets

void OylCameraManager::Start() {
    player = Game()->player->transform;
    startOffset = transform->position() - player->position();
    Game()->failedEvent.Add({this, &OylCameraManager::StopFollow});
    Game()->finalFightEvent.Add({this, &OylCameraManager::FinalFight});
}

void OylCameraManager::GameStart() {
    Tweens::MoveTo(transform, player->position() + startOffset * NearestView, 0.8f).OnComplete([this] { canFollow = true; });
}

void OylCameraManager::LateUpdate() {
    if (canFollow) {
        const float grown = (player->localScale() - Vector3::one * 0.5f).length() / Vector3::one.length();
        transform->position(Vector3::Lerp(transform->position(), player->position() + startOffset * (grown + NearestView), 0.5f));
    }
    if (isFinalRotate) transform->RotateAround(player->position(), Vector3::up, 30 * Time::frameTime());
}

void OylCameraManager::FinalFight() {
    canFollow = false;
    SwingTo(finalCamPos, 0.8f, {PageGame::Instance, &PageGame::FinalFight});
}
void OylCameraManager::FinalFightOver() {
    SwingTo(Game()->player->finalCamPos, 0.7f, [this] { isFinalRotate = true; });
}

void OylCameraManager::SwingTo(Ref<Transform> pose, float seconds, Callback<void()> then) {
    Tweens::MoveTo(transform, pose->position(), seconds).SetEase(Ease::Linear);
    Tweens::RotateTo(transform, pose->eulerAngles(), seconds).SetEase(Ease::Linear).OnComplete(then);
}

float OylCameraManager::OffScreenBy(Vector3 place) const {
    const Vector3 p = cam->WorldToScreenPoint(place);
    return std::max({-p.x, -p.y, p.x - float(Screen::width), p.y - float(Screen::height)});
}

}
