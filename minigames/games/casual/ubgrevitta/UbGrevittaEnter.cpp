#include "minigames/games/casual/ubgrevitta/UbGrevittaEnter.h"
#include "engine/ui/controls/controls.h"
#include "minigames/games/casual/ubgrevitta/PlayerController.h"
#include "minigames/host/language/TinyLang.h"

DESCRIBE(UbGrevitta::TBGameConfig) { FIELDS(Id, Name, FloatParam) }
DESCRIBE(UbGrevitta::TBMGameConfig, engine::Object) {
    VIEWS(I, Datas)
    METHODS(GetDataById, HaveDate)
}
DESCRIBE(UbGrevitta::SceneData) { FIELDS(PlayerStartMove) }
DESCRIBE(UbGrevitta::GamePage, engine::Component) {
    STATE(canvas, onClickRest, onClickReturn, rouckCount, buffTimer, guide, finger, startPos, endPos, isShowGuide, timer, TimeValue)
    FIELDS(time)
    METHODS(UpdateRouckCount, SetFlyTimer, ShowGuide, HideGuide)
}
DESCRIBE(UbGrevitta::SceneEnter, engine::Component) {
    ALIAS(CameraController, camera)
    ALIAS(PlayerController, player)
    ALIAS(GamePage, page)
    ALIAS(UbGrevitta, entry)
    ALIAS(SceneData, data)
    METHODS(Init, GameFinish, GameFail, GameClose, GameReset)
}
DESCRIBE(UbGrevitta::UbGrevittaEnter, kits::LoggingEntry) {
    STATE(sceneEnter)
    ALIAS(level, levelId)
    ALIAS(GrevittaGameRoot, gameRoot)
    VIEWS(Instance)
    METHODS(Finish)
}

namespace UbGrevitta {

using TinyStaticData::TinyLang;

std::shared_ptr<TBGameConfig> TBMGameConfig::GetDataById(int id) const {
    auto row = std::ranges::find(rows_, id, &TBGameConfig::Id);
    return row == rows_.end() ? nullptr : *row;
}

// ---- the entry -------------------------------------------------------------------------------------------------------------------

void UbGrevittaEnter::Open(int level, tq::Loader load, tq::Messager report) {
    LoggingEntry::Open(level, std::move(load), std::move(report));
    LoadTemplate(Format("dezororevo/ubgrevitta/prefab/scene/scene{}.prefab", level), [this](auto scene) {
        sceneAsset_ = scene;
        BuildScene();
        TinyLang::Init();
        Load<TextAsset>(TinyLang::GetAbPath("ubgrevitta"), [](auto texts) { TinyLang::ParserLangText(texts->text); });
    });
}

void UbGrevittaEnter::BuildScene() {
    BuildLevel(sceneAsset_);
    if (!gameObj) return;
    if (!gameRoot) {
        gameRoot = CreateObject("UbGrevittaGameRoot");
        KeepAcrossScenes(gameRoot);
        AtSessionEnd([this] { DestroyNow(std::exchange(gameRoot, nullptr)); });
    }
    gameObj->transform->SetParent(gameRoot->transform);
    sceneEnter = gameObj->GetComponent<SceneEnter>();
    sceneEnter->Init(Ref(this), levelId);
}

void UbGrevittaEnter::Reset() {
    if (Renew()) BuildScene();
}

void UbGrevittaEnter::EndPlay() {
    if (sceneEnter) sceneEnter->player->EndPlay();
}

void UbGrevittaEnter::TearDown() {
    sceneAsset_ = nullptr;
    LoggingEntry::TearDown();
}

// ---- the level -------------------------------------------------------------------------------------------------------------------

void SceneEnter::Awake() {
    camera = transform->Find("SceneCamera")->GetComponent<kits::FollowCamera>();
    player = transform->Find("Player")->GetComponent<PlayerController>();
    page = transform->Find("GamePage")->GetComponent<GamePage>();
    camera->SetTarget(player->transform);
}

void SceneEnter::Init(Ref<UbGrevittaEnter> owner, int levelId) {
    entry = owner;
    page->UpdateRouckCount(0);
    page->onClickReturn = {this, &SceneEnter::GameClose};
    page->onClickRest = {this, &SceneEnter::GameReset};
    if (levelId == 1) page->ShowGuide();
    else page->HideGuide();
}

void SceneEnter::GameFinish() {
    page->canvas->enabled(false);
    entry->Finish();
}
void SceneEnter::GameFail() {
    page->canvas->enabled(false);
    entry->Lose();
}
void SceneEnter::GameClose() {
    page->canvas->enabled(false);
    entry->Back();
}
void SceneEnter::GameReset() { entry->Again(); }

// ---- the screen ------------------------------------------------------------------------------------------------------------------

void GamePage::Awake() {
    canvas = GetComponent<Canvas>();
    transform->Find("RestButton")->GetComponent<Button>()->onClick.Add([self = Ref(this)] { self->onClickRest.Try(); });
    transform->Find("ReturnButton")->GetComponent<Button>()->onClick.Add([self = Ref(this)] { self->onClickReturn.Try(); });
    rouckCount = transform->Find("RockCount")->object->GetComponentInChildren<Text>();
    buffTimer = transform->Find("BuffTimer")->GetComponent<Text>();
    guide = transform->Find("PlayerGuide");
    finger = guide->Find("Finger");
    startPos = guide->Find("StartPos");
    endPos = guide->Find("EndPos");
    SetFlyTimer(0);
}

void GamePage::Update() {
    if (!isShowGuide) return;
    timer += Time::frameTime();
    TimeValue = PingPong(timer, time) / time;
    finger->position(Vector3::Lerp(startPos->position(), endPos->position(), TimeValue));
}

void GamePage::SetGuide(bool on) {
    isShowGuide = on;
    guide->object->SetActive(on);
}

void GamePage::SetFlyTimer(float left) {
    buffTimer->object->SetActive(left > 0 && left <= 3);
    buffTimer->text(std::to_string(int(left) + 1));
}

}
