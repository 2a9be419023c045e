#include "minigames/games/aim_and_shoot/ricochet/LevelGameController.h"
#include "engine/animation/tween.h"
#include "engine/ui/input.h"
#include "minigames/games/aim_and_shoot/ricochet/Player.h"
#include "minigames/host/language/TinyLang.h"

using namespace engine;

DESCRIBE(Pemoski::LevelGameController, Component) {
    STATICS(instance)
    VIEWS(Instance)
    FIELDS(levelID, bulletCount, bulletReflectCount, gameVictoryAudio, gameDefeatAudio, wallTag, ironTag, woodTag, enemyTag, playerTag,
           hostageTag, tntTag, linkTag, deadTag, bodyTag, canDetectLayer, bodyDetectLayer, cantDetectLayer, playerLayer, victoryEvent,
           defeatEvent)
    STATE(effectArea, isGameOver, player, mainCamera, uiGame, noviceGuide, noviceGuideFinger, audioSource, tipText, levelText, gaming,
          enemyCount, isDetectingGameResult, isStartNovice)
    METHODS(Game_Start, StartNoviceGuideAnim, EnemyAdd, EnemyDead, DelayDetectGameResult, DetectGameResult, Game_Fail, Game_Success,
            Game_Quit, ReLoadScene)
}

namespace Pemoski {

Ref<LevelGameController> LevelGameController::instance;

bool LevelGameController::TakeOver() {
    if (instance && !instance->dying()) return false;
    instance = Ref(this);
    return true;
}

void LevelGameController::Awake() {
    if (!TakeOver()) Destroy(object);
    gaming = Entry();
    audioSource = GetComponent<AudioSource>();
    player = transform->Find("Player Area")->object->GetComponentInChildren<Player>();
    mainCamera = transform->Find("SYS Camera Manager/Main Camera")->GetComponent<Camera>();
    uiGame = transform->Find("UI Game")->GetComponent<Canvas>();
    tipText = uiGame->transform->child(0)->Find("TEXT Tips")->GetComponent<Text>();
    levelText = uiGame->transform->child(0)->Find("Level/TEXT Level")->GetComponent<Text>();
    noviceGuide = uiGame->transform->Find("NoviceGuide")->object;
    noviceGuideFinger = noviceGuide->transform->Find("IMG Tap");
    effectArea = transform->Find("FX Area");
    if (auto ears = mainCamera->GetComponent<AudioListener>(); ears && !gaming->table()->CSVDataList.empty()) ears->enabled(false);
    Quieten();
    Game_Start();
}
void LevelGameController::Quieten() {
    for (auto& a : GetComponentsInChildren<AudioSource>()) a->clip(nullptr);
}

std::string LevelGameController::Label() const { return Format("{} {}", TinyStaticData::TinyLang::Get(19710001), levelID); }

void LevelGameController::Game_Start() {
    auto& rows = gaming->table()->CSVDataList;
    if (levelID > 0 && levelID <= rows.count() && rows[levelID - 1].BulletCount > 0) {
        bulletCount = rows[levelID - 1].BulletCount;
        bulletReflectCount = rows[levelID - 1].BulletReflectCount;
    }
    levelText->text(Label());
    Tweens::FadeTo(tipText, 0, 1.25f).SetEase(Ease::InQuint);
    player->StartGame();
}

void LevelGameController::Start() {
    KeepAcrossScenes(object);
    transform->rotation({});
    CallLater("StartNoviceGuideAnim", 0.1f);
}

void LevelGameController::Update() {
    if (!noviceGuide->active()) return;
    if (Input::ButtonDown()) noviceGuide->SetActive(false);
    else if (isStartNovice) player->NoviceGuideAim(noviceGuideFinger->position());
}

// ---- the result -----------------------------------------------------------------------------------------------------------------

void LevelGameController::EnemyDead() {
    if (--enemyCount > 0) return;
    gaming->WinIsSure();
    DelayDetectGameResult(0.5f);
}

void LevelGameController::DelayDetectGameResult(float delay) {
    if (!std::exchange(isDetectingGameResult, true)) CallLater("DetectGameResult", delay);
}
void LevelGameController::DetectGameResult() { End(!player->isDead && enemyCount <= 0); }

void LevelGameController::End(bool won) {
    if (std::exchange(isGameOver, true)) return;
    audioSource->PlayOnce(won ? gameVictoryAudio : gameDefeatAudio);
    (won ? victoryEvent : defeatEvent)();
    player->GameOver();
    Report(won);
}

void LevelGameController::Report(bool won) {
    if (won) PemoskiEnter::Instance()->Finish();
    else gaming->Fail();
}

// False once a check is due: the level ends by itself.
bool LevelGameController::Leave() {
    if (isDetectingGameResult || isGameOver) return false;
    isGameOver = true;
    CancelCalls();
    player->GameOver();
    return true;
}
void LevelGameController::Game_Quit() {
    if (Leave()) gaming->GiveUp();
}
void LevelGameController::ReLoadScene() {
    if (Leave()) gaming->Reset();
}

}
