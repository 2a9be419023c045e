#include "minigames/games/aim_and_shoot/kulvane/Battle.h"
#include "minigames/games/aim_and_shoot/kulvane/KulvaneEnter.h"
#include "minigames/games/aim_and_shoot/kulvane/Routines.h"
#include "minigames/kits/brain_teaser/fork/Managers.h"
#include "minigames/kits/brain_teaser/fork/Screens.h"

DESCRIBE(Kulvane::ZrGame::BattleLayer) { VALUES(BattleBackground, BattleGround, BattleRole, BattleBarrel, BattleFloor) }
DESCRIBE(Kulvane::ZrGame::BattleConst) {
    CONSTANTS(CameraAngleX, CameraAngleY, CamareSmoothFactor, One_Ring, Two_Ring, Three_Ring, Four_Ring, CameraFrontOffset,
              CameraBackOffset, WeaponOffset, CameraOffset, AimPerStatusTime, AimResetTime, AimStartField, AimEndField, BulletSpeedRatio,
              Pi)
}
DESCRIBE(Kulvane::ZrGame::BattleFactory) {}
DESCRIBE(Kulvane::ZrGame::BattleManagerBehaviour, engine::Component) {
    CONSTANTS(BulletCountEventName, ShotOnceEventName, BattleResultEventName, BattleHeadShotEventName, BattleDestroyObjEventName,
              BattlePassLevelEventName, BattleTouchBegin, BattleUpdate)
    FIELDS(MapSize)
    METHODS(InitInfo, InitLuaInfo, SetWaveTargetData, ClearAllTargets, OnUpdateSceneRes, CallEvent)
    METHODS(StartBattle, StopBattle, ClearBattle, IsInBattle, ReliveBattle, PauseBattle, ResumeBattle, ClearWaveTargetData, UpdateCurWave,
            UpdateWeapon, DealTouchEvent, OnShootEvent, OnShoot, OnDestroyObject, GetAllObjectsInMap, PassLevel, PlaySlowMotion,
            GetFirstTargetHeadPos)
}

namespace Kulvane::ZrGame {
using ZrCore::InstanceManager, ZrCore::TimerUtils;

constexpr float HeroScale = 0.8f, RunSpeed = 10, ShotDistance = 200;
constexpr Vector3 HeroPlace{-0.42f, -1.0679998f, -12.01f};

void BattleManagerBehaviour::Awake() {
    ZrCore::ExUIPackage::LoadPackage("Battle");
    SoundUtil::SetBgVolume(0.1f);
    SoundUtil::SetBGMPath("Audio/bgm");
    SoundUtil::PlayBackground();

    fixed_ = transform->Find("FixedPoint");
    camera_ = fixed_->Find("Main Camera")->GetComponent<Camera>();
    auto hero = BundleLoader::LoadBattleAndInstantiate("Battle/Role/Lead", fixed_);
    if (hero) {
        hero_ = hero->NeedComponent<BattleRoleBehaviour>();
        hero->transform->localScale(Vector3::one * HeroScale);
        hero->transform->localPosition(HeroPlace);
    }
    passLevel_ = object->NeedComponent<BattlePassLevelBehaviour>();
    passLevel_->Init(hero_, camera_->transform, RunSpeed, {this, &BattleManagerBehaviour::OnPassed});
    for (auto name : {"Cube", "Floor"}) passLevel_->AddMoveTogether(fixed_->Find(name));
    aim_ = New<AimManager>();
    aim_->Init({this, &BattleManagerBehaviour::OnShootEvent}, camera_);
}

void BattleManagerBehaviour::InitInfo(const Ref<package::Panel>& aimTips, const Listener& listener) {
    InitLuaInfo(aimTips);
    listener_ = listener;
}
void BattleManagerBehaviour::InitLuaInfo(const Ref<package::Panel>& aimTips) { aim_->AimTips(AimTipsWrapper(aimTips)); }
void BattleManagerBehaviour::OnDestroy() {
    listener_ = {};
    aim_ = {};
    CancelPending();
}
void BattleManagerBehaviour::CancelPending() {
    for (auto step : {&BattleManagerBehaviour::ShootNow, &BattleManagerBehaviour::Win, &BattleManagerBehaviour::Lose})
        TimerUtils::Remove({this, step});
}

// ---- a level's objects -------------------------------------------------------------------------------------------------------------

void BattleManagerBehaviour::SetWaveTargetData(int levelId, List<TargetItem> targets) {
    ReadPlaces(levelId, targets);
    waves_[levelId] = std::move(targets);
}
void BattleManagerBehaviour::ClearWaveTargetData() {
    fixedOffset_ = {};
    waves_.clear();
}

void BattleManagerBehaviour::UpdateCurWave() {
    passLevel_->UpdateCameraPosition(fixedOffset_ + BattleConst::CameraOffset);
    targets_.clear();
    auto wave = waves_.find(level_);
    if (wave == waves_.end()) return LogInfo("can not UpdateCurWave");
    for (auto& item : wave->second) PlaceObject(item);
}

void BattleManagerBehaviour::PlaceObject(TargetItem& item) {
    item.position += fixedOffset_;
    auto made = BundleLoader::LoadBattleAndInstantiate(item.modelPath, fixed_);
    if (!made) return;
    auto place = made->transform;
    place->localPosition(item.position);
    place->localEulerAngles(item.angles);
    place->localScale(Vector3::one * item.modelScale);
    made->AddComponent<BattleTargetConfig>()->targetItem = item;
    placed_.Add(place);
    if (item.isTarget) targets_.Add(place);

    Ref<BattleObjectBehaviour> behaviour;
    if (made->layer == int(BattleLayer::BattleBarrel)) behaviour = made->NeedComponent<BrokenBehaviour>();
    else if (made->layer == int(BattleLayer::BattleRole)) {
        auto role = made->NeedComponent<BattleRoleBehaviour>();
        role->InitUI(item.hp, item.hp);
        behaviour = role;
    }
    if (behaviour) behaviour->BattleMgr = this;
    else behaviour = made->NeedComponent<BattleObjectBehaviour>();
    if (!item.aiFile.empty())
        if (auto routines = BundleLoader::LoadBattleConfig("ai/" + item.aiFile + ".json")) behaviour->ToConfigAI(routines->text, true);
    auto birth = made->NeedComponent<BattleBornBehaviour>();
    birth->InitShowData(item.delayTime, item.showType);
    birth->PlayBorn();
}

void BattleManagerBehaviour::ClearBattle() {
    ClearAllTargets();
    weapon_ = {};
}
void BattleManagerBehaviour::ClearAllTargets() {
    for (auto& each : placed_)
        if (each) InstanceManager::Recycle()->RecycleTran(each);
    placed_.clear();
    targets_.clear();
}

List<Ref<BattleObjectBehaviour>> BattleManagerBehaviour::Behaviours() const {
    List<Ref<BattleObjectBehaviour>> all;
    for (auto& each : placed_)
        if (auto behaviour = each ? each->GetComponent<BattleObjectBehaviour>() : Ref<BattleObjectBehaviour>()) all.Add(behaviour);
    return all;
}
void BattleManagerBehaviour::PauseBattle() {
    for (auto& each : Behaviours()) each->Pause();
}
void BattleManagerBehaviour::ResumeBattle() {
    for (auto& each : Behaviours()) each->Resume();
}

List<Ref<Transform>> BattleManagerBehaviour::GetAllObjectsInMap(const std::string& path) const {
    List<Ref<Transform>> found;
    for (int i = 1; i <= 10; ++i) {
        auto map = transform->Find(Format("Map_{}", i));
        if (auto one = map ? map->Find(path) : Ref<Transform>()) found.Add(one);
    }
    return found;
}

// ---- the battle --------------------------------------------------------------------------------------------------------------------

void BattleManagerBehaviour::StartBattle(int levelId) {
    CancelPending();  // a result of the battle before would end this one
    level_ = levelId;
    UpdateCurWave();
    UpdateWeapon();
    aim_->ResetAim();
    inBattle_ = canAim_ = true;
}
void BattleManagerBehaviour::StopBattle() {
    passLevel_->StopPassLevel();
    inBattle_ = false;
}
void BattleManagerBehaviour::UpdateWeapon() {
    auto& weapon = *BattleDataManager::GetInstance()->WeaponData();
    if (!hero_ || (weapon_ && !weapon.isNewer)) return;
    weapon.isNewer = false;
    weapon_ = hero_->Weapon;
    aim_->WeaponTrans(weapon_);
}

void BattleManagerBehaviour::Update() {
    if (!inBattle_) return;
    for (int i = 0; i < Input::touchCount(); ++i) {
        const auto touch = Input::GetTouch(i);
        LogInfo(Format("Touches :{}   phase{}", touch.fingerId, EnumName(touch.phase)));
        DealTouchEvent(touch.fingerId, touch.position, touch.phase);
    }
    CallEvent(BattleUpdate);
}
void BattleManagerBehaviour::LateUpdate() {
    if (inBattle_ && canAim_) aim_->UpdateAiming(Time::frameTime());
}

void BattleManagerBehaviour::DealTouchEvent(int fingerId, Vector2 position, TouchPhase phase) {
    if (phase == TouchPhase::Began) {
        if (package::Root::NameUnder(position).value_or("Panel_Touch") != "Panel_Touch") return;
        CallEvent(BattleTouchBegin);
    }
    aim_->DealTouchEvent(fingerId, position, phase);
}

void BattleManagerBehaviour::OnShootEvent(Vector2 aim, int level) {
    canAim_ = false;
    released_ = {aim, level};
    TimerUtils::Add(0.03f, 1, {this, &BattleManagerBehaviour::ShootNow});
}
void BattleManagerBehaviour::ShootNow() {
    canAim_ = true;
    OnShoot(released_.first, released_.second);
}

void BattleManagerBehaviour::OnShoot(Vector2 aim, int level) {
    if (!weapon_) return;  // the battle has been cleared since
    hero_->PlayHit();
    VibratetUtil::Vibratet();
    const auto hit = Physics::Raycast(camera_->ScreenPointToRay(aim), ShotDistance, -1);
    if (!hit) return LogInfo("无目标！！");
    auto muzzle = weapon_->Find("ShootPoint");
    if (!muzzle) muzzle = weapon_;

    auto& data = *BattleDataManager::GetInstance();
    const auto& weapon = *data.WeaponData();
    if (auto made = BundleLoader::LoadBattleAndInstantiate(weapon.bulletPath, transform)) {
        made->transform->position(muzzle->position());
        made->transform->LookAt(hit.point);
        auto bullet = made->NeedComponent<BulletFlyBehaviour>();
        bullet->SetAtkEffect(weapon.atkEffect);
        bullet->SetSpeedRatio(weapon.speedRatio);
        bullet->Fire((hit.point - muzzle->position()).normalized(), level, {this, &BattleManagerBehaviour::CheckBullets});
    }
    if (!data.SubOneBullet()) canAim_ = false;
    CallEvent(BulletCountEventName, data.BulletCount());
    CallEvent(ShotOnceEventName, 1);
}

// ---- its end -----------------------------------------------------------------------------------------------------------------------

void BattleManagerBehaviour::CheckBullets() {
    if (!inBattle_ || BattleDataManager::GetInstance()->BulletCount() > 0) return;
    StopBattle();
    TimerUtils::Add(0.8f, 1, {this, &BattleManagerBehaviour::Lose});
}

void BattleManagerBehaviour::OnDestroyObject(const Ref<Transform>& what) {
    targets_.Remove(what);
    if (auto config = what->GetComponent<BattleTargetConfig>()) CallEvent(BattleDestroyObjEventName, config->targetItem.staticId);
    if (!targets_.empty()) return;
    KulvaneEnter::Instance()->WinIsSure();
    PlaySlowMotion();
    canAim_ = false;
    StopBattle();
    TimerUtils::Add(1, 1, {this, &BattleManagerBehaviour::Win});
}
void BattleManagerBehaviour::Win() {
    aim_->ResetAim();
    CallEvent(BattleResultEventName, true);
}
void BattleManagerBehaviour::Lose() {
    aim_->ResetAim();
    CallEvent(BattleResultEventName, false);
}

static ValueTween TweenTimeScale(float to, float seconds, Ease ease) {
    return ValueTween::To(Time::timeScale(), to, seconds).SetEase(ease).SetIgnoreTimeScale().OnUpdate([](Vector4 v) {
        Time::timeScale(v.x);
    });
}
void BattleManagerBehaviour::PlaySlowMotion() {
    Time::timeScale(1);
    TweenTimeScale(0.2f, 0.5f, Ease::OutQuart).OnComplete([] { TweenTimeScale(1, 0.2f, Ease::OutQuad); });
}

// ---- nobody asks for these ---------------------------------------------------------------------------------------------------------

void BattleManagerBehaviour::PassLevel() {
    if (!hero_) return;
    if (weapon_) weapon_->object->SetActive(false);
    const Vector3 way = hero_->transform->forward() * 30;
    fixedOffset_ += way;
    passLevel_->StartPass({hero_->transform->localPosition() + way});
}

Vector2 BattleManagerBehaviour::GetFirstTargetHeadPos() const {
    for (auto& target : targets_)
        if (auto head = target ? target->Find("Head") : Ref<Transform>())
            return ZrCore::ParseUtil::World2UiPkgObjPoint(camera_, head->position());
    return {};
}

}
