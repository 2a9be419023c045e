#include "minigames/games/climb_roll_run/zorrimund/ZorrimundEnter.h"
#include "engine/animation/animator.h"
#include "engine/animation/tween.h"
#include "engine/draw/particles.h"
#include "engine/math/random.h"
#include "engine/ui/controls/controls.h"
#include "framework/core/GameSchemeProxy.h"
#include "minigames/games/climb_roll_run/zorrimund/Player.h"

using namespace engine;

DESCRIBE(Zorrimund::EventEnum) { VALUES(Drag, DragOver, ResetGame, MoveOver, ColliderOver) }
DESCRIBE(Zorrimund::SoundType) { VALUES(Btn, Gun, Add, Break, Fail, Reduce, Success) }
DESCRIBE(Zorrimund::SoundManager, kits::SoundPlayer) {}
DESCRIBE(Zorrimund::ZorrimundEnter, kits::LoggingEntry) {
    STATE(btnLables)
    VIEWS(Instance)
    METHODS(Finish)
}
DESCRIBE(Zorrimund::ZorrimundLevelEnter, Component) {
    FIELDS(parentObj, cameras, titleText, UICanvas, bulletPrefabList, bg, bgTextureList, passEffect, cubeBreakEffect, cubeAttackEffect,
           successEffect, peoplePrefab)
    STATE(levelId, btnNames, gameFlag, startTipFlag)
    VIEWS(Ins)
    METHODS(Init, HideStartTips, InitCubeAttack, InitSuccessEffect, InitCubeBreak, InitPass, InitPeople, GameFail, GameSuccess, DelayClose)
}
DESCRIBE(Zorrimund::Castle, Component) {
    VIEWS(Ins)
    METHODS(PlayAnimation)
}

namespace Zorrimund {

// ---- the entry -----------------------------------------------------------------------------------------------------------------

static std::string PathOf(const std::string& part) { return "dezororevo/zorrimund/prefab/levelcomponents/" + part + ".prefab"; }

void ZorrimundEnter::Open(int level, tq::Loader load, tq::Messager report) {
    LogInfo("开始游戏*************");
    LoggingEntry::Open(level, std::move(load), std::move(report));
    LoadTemplate(PathOf("games"), [this](auto root) {
        gameObj = Instantiate(root);
        KeepAcrossScenes(gameObj);
        LoadTemplate(PathOf(std::to_string(levelId)), [this](auto t) { Build(t); });
    });
}

void ZorrimundEnter::Build(Ref<Template> level) {
    btnLables = kits::NamedActions(this, [this] { Finish(); });
    btnLables["NextLevel"] = [this] {
        ++levelId;
        GameEntry::Reset();
    };
    gameObj->GetComponent<ZorrimundLevelEnter>()->Init(levelId, btnLables, level);
    Plays();
}

void ZorrimundEnter::EndPlay() {
    if (auto root = ZorrimundLevelEnter::Ins()) root->EndPlay();
}
void ZorrimundEnter::TearDown() {
    KillTweens();
    LoggingEntry::TearDown();
}

// ---- the root ------------------------------------------------------------------------------------------------------------------

void ZorrimundLevelEnter::Init(int level, const kits::ActionTable& operations, Ref<Template> levelPrefab) {
    levelId = level;
    btnNames = operations;
    auto track = Instantiate(levelPrefab, parentObj->transform)->transform;
    track->localScale(Vector3::one);
    track->localPosition(Vector3::zero);
    titleText->text(Format("{} {}", Dravo::Common::GameSchemeProxy::Lang::Get(7706).value_or(""), levelId));
    UICanvas->Find("backBtn")->GetComponent<Button>()->onClick.Add({this, &ZorrimundLevelEnter::OnBack});
    UICanvas->Find("resetBtn")->GetComponent<Button>()->onClick.Add({this, &ZorrimundLevelEnter::OnAgain});
    auto tips = UICanvas->Find("startTips");
    Tweens::Sequence().Append(Tweens::ScaleTo(tips, 0.8f, 0.3f)).Append(Tweens::ScaleTo(tips, 1, 0.3f)).SetLoops(-1).SetTarget(tips);
    bg->GetComponent<MeshRenderer>()->material()->mainTexture(bgTextureList[Random::Range(0, bgTextureList.count())]);
}

void ZorrimundLevelEnter::OnBack() {
    ZorrimundEnter::Instance()->GiveUp();
    LogInfo("点击关闭");
}
void ZorrimundLevelEnter::HideStartTips() {
    if (std::exchange(startTipFlag, false)) UICanvas->Find("startTips")->object->SetActive(false);
}

Ref<SceneObject> ZorrimundLevelEnter::Effect(Ref<Template> effect, Vector3 pos) {
    return Instantiate(effect, pos, effect->transform->rotation(), parentObj->transform);
}
void ZorrimundLevelEnter::InitCubeAttack(Vector3 pos) { Effect(cubeAttackEffect, pos + Vector3(0, 0, -1.8f)); }
void ZorrimundLevelEnter::InitSuccessEffect(Vector3 pos) { Effect(successEffect, pos + Vector3(0, 3.4f, 5)); }
void ZorrimundLevelEnter::InitCubeBreak(Vector3 pos) { Play(SoundType::Break, Effect(cubeBreakEffect, pos)->transform); }
void ZorrimundLevelEnter::InitPass(Vector3 pos, bool addFlag) {
    auto effect = Effect(passEffect, pos);
    Play(addFlag ? SoundType::Add : SoundType::Reduce, effect->transform);
    effect->GetComponent<ParticleSystem>()->Play();
}

void ZorrimundLevelEnter::EndPlay() {
    gameFlag = false;
    EventMgr::DelEvent("DragOver");
    EventMgr::DelEvent("ColliderOver");
    if (auto squad = GetComponentInChildren<Player>()) squad->Halt();
}
void ZorrimundLevelEnter::GameFail() {
    if (!gameFlag) return;
    Play(SoundType::Fail);
    EndPlay();  // before the host hears of it: it may open the next level at once
    Do("Fail");
    LogInfo("游戏失败***");
}
void ZorrimundLevelEnter::GameSuccess(Vector3 pos) {
    if (!gameFlag) return;
    Play(SoundType::Success);
    InitSuccessEffect(pos);
    if (auto castle = Castle::Ins()) castle->PlayAnimation();
    EndPlay();
    Do("Finish");
}

void Castle::PlayAnimation() { transform->child(0)->GetComponent<Animator>()->Play("Opendoor"); }

}
