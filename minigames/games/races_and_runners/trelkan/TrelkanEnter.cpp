#include "minigames/games/races_and_runners/trelkan/TrelkanEnter.h"
#include "engine/animation/tween.h"
#include "engine/draw/lighting.h"
#include "engine/draw/screen.h"
#include "minigames/games/races_and_runners/trelkan/BaseMan.h"
#include "minigames/games/races_and_runners/trelkan/BasePart.h"
#include "minigames/games/races_and_runners/trelkan/BattleView.h"
#include "minigames/kits/small/BezierUtils.h"
#include "minigames/kits/small/Carried.h"

using namespace engine;

DESCRIBE(Trelkan::StaticPool, starter::TableHolder) { FIELDS(mLevelObj) }
DESCRIBE(Trelkan::lvInfo, kits::lvInfo) { FIELDS(isAI, tempArr, temp1, temp_bool1) }
DESCRIBE(Trelkan::LvList) { FIELDS(mLvInfo) }
static const auto& loadManager = kits::CarryClass(classOf<kits::LoadManager>, "Trelkan.LoadManager");
DESCRIBE(Trelkan::TrelkanCameraFollow, Component) {
    FIELDS(target, offset, isFollow, initPos, initAngle)
    METHODS(Init, OnReSet)
}
DESCRIBE(Trelkan::JumpCameraAdapter, Component) { FIELDS(mMainCamera) }
DESCRIBE(Trelkan::LookCamera, Component) {
    FIELDS(target)
    METHODS(setTarget)
}
DESCRIBE(Trelkan::GameState) { VALUES(Ready, Playing, Resault) }
DESCRIBE(Trelkan::LevelEnter, kits::LevelLoader) {
    FIELDS(mBattleView, skybox)
    STATE(mCameraFollow, mLvList, curLv, mPlayer, mAi, mGameState, LeaveTime)
    METHODS(Init, firstShoot, MoveToNext, Settlement, GotoResault)
}
DESCRIBE(Trelkan::TrelkanEnter, kits::LevelFileEntry) {
    STATICS(bgmVolume)
    VIEWS(Instance, curLevelEnter)
}

namespace Trelkan {

constexpr const char* Components = "dezororevo/trelkan/prefab/levelcomponents/";

void TrelkanEnter::Open(int level, tq::Loader load, tq::Messager report) {
    LevelFileEntry::Open(level, std::move(load), std::move(report));
    QualitySettings::shadows = ShadowQuality::HardOnly;
    QualitySettings::shadowResolution = ShadowResolution::Medium;
    QualitySettings::antiAliasing = 4;
    for (auto* layer : {GameDefine::ObjectLayer_Ball, GameDefine::ObjectLayer_LevelPart})
        Physics::IgnoreLayerCollision(LayerByName(layer), LayerByName(GameDefine::ObjectLayer_FololowObj));
    Physics::defaultSolverIterations(6);
    RenderSettings::ambientLight = {1.08f, 1.08f, 1.08f};
    RenderSettings::fog = true;
    RenderSettings::fogColor = {0.4078431f, 0.8235294f, 0.8588235f};
    RenderSettings::fogMode = FogMode::Exponential;
    LogInfo(Format("{}:wtf?", RenderSettings::fog ? "True" : "False"));
    RenderSettings::fogStartDistance = 70;
    RenderSettings::fogEndDistance = 110;
    RenderSettings::haloStrength = 0.5f;
    RenderSettings::flareFadeSpeed = 3;
    RenderSettings::flareStrength = 1;
    LoadRoot(Format("{}minigame.prefab", Components));
}

// ---- building ------------------------------------------------------------------------------------------------------------------

void LevelEnter::Awake() {
    KeepAcrossScenes(object);
    if (skybox) RenderSettings::skybox = skybox;
    GetComponent<AudioSource>()->volume = TrelkanEnter::bgmVolume;
}

void LevelEnter::StartLoad(int levelId) {
    curLv = levelId;
    LoadLevel(TrelkanEnter::Instance(), Format("{}lv{}.json", Components, levelId));
}

// Without one of its pieces, or a row for the AI, nobody could finish the race.
void LevelEnter::OnLoaded() {
    if (!Complete()) return;
    if (!StaticPool::Get<LevelStatic>()->GetByKey(curLv)) return TrelkanEnter::Instance()->NoSuchLevel();
    Init();
    TrelkanEnter::Instance()->SetStatePlaying();
}

void LevelEnter::Init() {
    for (auto& info : mLvList.mLvInfo) SetUp(Place(info), info);
    mPlayer = transform->Find("Stickman")->GetComponent<Player>();
    mAi = transform->Find("AIman")->GetComponent<AIPlayer>();
    mCameraFollow = transform->Find("GameCamera")->GetComponent<TrelkanCameraFollow>();
    transform->Find("UICamera")->GetComponent<Camera>()->enabled(true);
    GetReady();
    isBuilt = true;
}

void LevelEnter::SetUp(Ref<SceneObject> piece, const lvInfo& info) {
    piece->transform->eulerAngles(info.mRotation);
    piece->transform->localScale(info.mSacle);
    if (auto trampoline = piece->GetComponent<Trampoline>()) trampoline->isAI = info.isAI;
    auto part = piece->GetComponent<BasePart>();
    if (!part) return;
    part->isAI = info.isAI;
    part->init();
    if (auto moving = As<MovingBackboard>(part)) moving->NeedGlass = info.temp_bool1;
    if (auto stacked = As<StackedPart>(part)) {
        stacked->NeedGlass = info.temp_bool1;
        stacked->CurNorMals.clear();
        for (int kind : info.tempArr) stacked->CurNorMals.Add(StackBoxType(kind));
    }
}

void LevelEnter::GetReady() {
    mGameState = GameState::Ready;
    mPlayer->OnReSet();
    mAi->OnReSet();
    mCameraFollow->Init(mPlayer->object);
    LeaveTime = LimitTime;
    mBattleView->ShowLv(curLv);
    mBattleView->ShowTip();
    mBattleView->UpdateTime(LeaveTime);
    if (mPlayer->GetPartLengh() != mAi->GetPartLengh()) LogError("两边的关卡组件不一样，可能漏掉设置AI");
    mBattleView->initProcess(mPlayer->GetPartLengh());
}

void LevelEnter::GameReSet() {
    for (auto& part : GetComponentsInChildren<BasePart>(true)) part->OnReSet();
    for (auto& ball : GetComponentsInChildren<Ball>(true)) DestroyNow(ball->object);
    mCameraFollow->OnReSet();
    GetReady();
}

// ---- the race ------------------------------------------------------------------------------------------------------------------

void LevelEnter::firstShoot() {
    if (!isBuilt) return;
    mGameState = GameState::Playing;
    mBattleView->HideTip();
    mAi->startJump();
    mPlayer->startJump();
}

void LevelEnter::Update() {
    LevelFile::Update();
    if (mGameState != GameState::Playing) return;
    LeaveTime -= Time::frameTime();
    if (LeaveTime <= 0) Settlement(true, false);
    else mBattleView->UpdateTime(LeaveTime);
}

void LevelEnter::MoveToNext(bool isAI, int index) {
    if (mGameState != GameState::Playing) return;
    if (isAI) mAi->MoveToNext(index);
    else mPlayer->MoveToNext(index);
}

// ---- the podium ----------------------------------------------------------------------------------------------------------------

constexpr float ToPodium = 1.25f, LastLook = 1.5f;

List<Vector3> Bezier2Path(Vector3 from, Vector3 to) {
    return kits::BezierUtils::GetBeizerList(from, (from + to) / 2 + Vector3(0, 30, 0), to, 15);
}

Ref<Transform> LevelEnter::Podium() const {
    for (auto& piece : transform->children())
        if (piece->name().find("_End") != std::string::npos) return piece->Find("podium");
    throw Error("the level has no podium");
}

// isZhuDong: the host has ended the race. Everybody is in his place at once, and nothing is reported.
void LevelEnter::Settlement(bool isAI, bool isZhuDong) {
    if (!isZhuDong && mGameState != GameState::Playing) return;
    mGameState = GameState::Resault;
    const bool isWin = !isAI;
    if (isWin) TrelkanEnter::Instance()->WinIsSure();
    const auto podium = Podium();
    const Vector3 players = podium->Find(isWin ? "First" : "Second")->position();
    const Vector3 ais = podium->Find(isWin ? "Second" : "First")->position();
    const auto lookFrom = podium->Find("CamearaPos1"), lookTo = podium->Find("CamearaPos2");
    mPlayer->Rsault(isWin);
    mAi->Rsault(!isWin);
    if (isZhuDong) {
        mPlayer->transform->SetPlace(players, Quaternion::identity);
        mAi->transform->SetPlace(ais, Quaternion::identity);
        return mCameraFollow->StandAt(lookTo);
    }

    auto fly = [](Ref<BaseMan> man, const List<Vector3>& way, Vector3 place, std::function<void()> then) {
        Tweens::PathTo(man->transform, way, ToPodium).SetEase(Ease::Linear).OnComplete([=] {
            man->transform->SetPlace(place, Quaternion::identity);
            then();
        });
    };
    fly(mAi, Bezier2Path(mAi->transform->position(), ais), ais, [] {});
    auto way = Bezier2Path(mPlayer->transform->position(), players);
    way.resize(way.size() / 2);  // he is last seen at the top of his arc
    fly(mPlayer, way, players, [self = Ref(this), lookFrom, lookTo, isWin] {
        self->GotoResault(isWin, false);  // a loss also ends the AI's flight, and would stop the camera
        if (!self) return;                // the host has closed the level
        auto camera = self->mCameraFollow;
        camera->StandAt(lookFrom);
        Tweens::MoveTo(camera->transform, lookTo->position(), LastLook);
        Tweens::RotateTo(camera->transform, lookTo->eulerAngles(), LastLook);
    });
}

void LevelEnter::GotoResault(bool isWin, bool isZhuDong) {
    if (isZhuDong) return;
    if (isWin) {
        SoundManager::Instance->PlayWin();
        TrelkanEnter::Instance()->Success();
    } else {
        SoundManager::Instance->PlayLose();
        TrelkanEnter::Instance()->Fail();
    }
}

// ---- cameras -------------------------------------------------------------------------------------------------------------------

void TrelkanCameraFollow::Init(Ref<SceneObject> tar) {
    target = tar;
    isFollow = false;
    initPos = transform->position();
    initAngle = transform->rotation();
    offset = initPos - target->transform->position();
}
void TrelkanCameraFollow::LateUpdate() {
    if (isFollow) transform->position(target->transform->position() + offset);
}
void TrelkanCameraFollow::OnReSet() {
    Tweens::KillTarget(transform);
    isFollow = false;
    transform->SetPlace(initPos, initAngle);
}
void TrelkanCameraFollow::StandAt(Ref<Transform> place) {
    Tweens::KillTarget(transform);
    isFollow = false;
    transform->SetPlace(place->position(), place->rotation());
}

void JumpCameraAdapter::Awake() {
    const float height = float(Screen::height), width = float(Screen::width);
    if (height / width > 1280 / 720.f) mMainCamera->fieldOfView *= float(RoundToInt(720 / width * height)) / 1280;
}

}
