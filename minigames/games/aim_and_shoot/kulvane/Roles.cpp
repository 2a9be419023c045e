/*
 * Runs the figures and props of a battle: they take hits, show their health, appear after a delay,
 * break in stages and report their end to BattleMgr. Routines live in a separate component on the
 * same object, and the code here only fills, pauses, resumes or disables it. Steps that wait go
 * through TimerUtils under the object's own methods, so the classes that start them take the same
 * methods out in OnDestroy. The run to the next stand is a state machine driven by Update, one leg
 * at a time.
 */
#include "minigames/games/aim_and_shoot/kulvane/Roles.h"
#include "engine/ui/input.h"
#include "minigames/games/aim_and_shoot/kulvane/Battle.h"
#include "minigames/games/aim_and_shoot/kulvane/Routines.h"
#include "minigames/kits/brain_teaser/fork/Managers.h"

DESCRIBE(Kulvane::ZrGame::BattleObjectBehaviour, engine::Component) {
    STATE(BattleMgr)
    METHODS(ToConfigAI, Pause, Resume)
}
DESCRIBE(Kulvane::ZrGame::BattleRoleBehaviour, Kulvane::ZrGame::BattleObjectBehaviour) {
    STATE(Weapon)
    METHODS(InitUI, OnHitEvent, OnDie, PlayAni, SetRotation, SetUIVisible, PlayHit)
}
DESCRIBE(Kulvane::ZrGame::BattleBornBehaviour, engine::Component) { METHODS(InitShowData, PlayBorn) }
DESCRIBE(Kulvane::ZrGame::BattlePassLevelBehaviour, engine::Component) {
    METHODS(Init, StartPass, StopPassLevel, AddMoveTogether, UpdateCameraPosition)
}
DESCRIBE(Kulvane::ZrGame::BrokenBehaviour, Kulvane::ZrGame::BattleObjectBehaviour) {
    FIELDS(breakLv, ExplosionForce, ExplosionRadius, UpwardsModifier, hitEffectName, explosionEffectName, transformList)
    STATE(isBroken)
    METHODS(OnHit, CheckCanThrough)
}
DESCRIBE(Kulvane::ZrGame::BattleRewardBehaviour, engine::Component) { METHODS(InitJumpData) }
DESCRIBE(Kulvane::ZrGame::AnimatorExBehaviour, engine::Component) {
    METHODS(Play, GetCurrentAniName, AddTriggerCall, RemoveTriggerCall, OnAnimationEvent)
}

namespace Kulvane::ZrGame {
using ZrCore::InstanceManager, ZrCore::TimerUtils;

// ---- any object --------------------------------------------------------------------------------------------------------------------

Ref<BattleAIBehaviour> BattleObjectBehaviour::ai() const { return GetComponent<BattleAIBehaviour>(); }

// Parsed routines are added behind those the component already holds, so a second call makes the
// list longer and doesn't replace it. The repeat flag holds for the whole list.
void BattleObjectBehaviour::ToConfigAI(const std::string& json, bool isRepeat) {
    auto routines = object->NeedComponent<BattleAIBehaviour>();
    routines->ParseAIData(json);
    routines->SetRepeat(isRepeat);
}
void BattleObjectBehaviour::Pause() {
    if (ai()) ai()->SetRun(false);
}
void BattleObjectBehaviour::Resume() {
    if (ai()) ai()->SetRun(true);
}

// ---- roles -------------------------------------------------------------------------------------------------------------------------

constexpr float ShotSeconds = 0.6222f, CorpseSeconds = 2, Blend = 0.1f;
// A path from the figure's root down to the hand. It has to match the bone names of the model
// exactly, or Weapon isn't found.
constexpr auto WeaponBone =
    "Bip001/Bip001 Pelvis/Bip001 Spine/Bip001 Spine1/Bip001 Neck/Bip001 R Clavicle/Bip001 R UpperArm/Bip001 R Forearm/Bip001 R Hand/101";

void BattleRoleBehaviour::Awake() {
    animator_ = object->NeedComponent<Animator>();
    Weapon = transform->Find(WeaponBone);
}

// Health is stored before the early returns, so a figure without a "Head" child or a bar can still
// be hit and die.
void BattleRoleBehaviour::InitUI(int curHp, int maxHp) {
    hp_ = curHp;
    maxHp_ = maxHp;
    auto head = transform->Find("Head");
    if (!head) return;
    head_ = BundleLoader::LoadBattleAndInstantiate("Battle/UI/Com_RoleHead", transform);
    if (!head_) return LogError("can't find ui prefab : Com_RoleHead");
    // Both are children of the figure, so local positions can be compared: the bar sits one unit
    // above the head.
    head_->transform->localPosition(head->localPosition() + Vector3::up);
    // This is the rotation in the world, so the bar starts upright whichever way the figure faces.
    head_->transform->rotation(Quaternion::identity);
    auto bar = Bar();
    if (!bar) return;
    hpBar_ = As<package::ProgressBar>(bar->GetChild("Pro_Hp"));
    if (hpBar_) {
        hpBar_->visible(true);
        hpBar_->max(float(maxHp));
        hpBar_->value(float(curHp));
    }
    // Both numbers are hidden at first. OnHitEvent flies the first one that was found.
    for (auto name : {"Com_DamageFont1", "Com_DamageFont2"})
        if (auto number = As<package::Panel>(bar->GetChild(name))) {
            number->visible(false);
            numbers_.Add(number);
        }
}

// Empty when there is no head object or it carries no panel, so callers test the result.
Ref<package::Panel> BattleRoleBehaviour::Bar() const {
    auto panel = head_ ? head_->GetComponent<package::ScenePanel>() : Ref<package::ScenePanel>();
    return panel ? panel->ui() : Ref<package::Panel>();
}

// Takes the damage, shows it, and then either kills the figure or lets it react. With 30 of 100
// left, a damage of 50 gives -20, which is clamped to 0 and means death.
void BattleRoleBehaviour::OnHitEvent(bool bHead, int damage) {
    if (dead_) return SetUIVisible(false);
    // The upper bound is kept from going below 0, because std::clamp needs its bounds in order.
    hp_ = std::clamp(hp_ - damage, 0, std::max(maxHp_, 0));
    if (hpBar_) hpBar_->value(float(hp_));
    if (!numbers_.empty()) {
        auto& number = numbers_[0];
        number->visible(true);
        if (auto text = As<package::TextField>(number->GetChild("Txt_Damage"))) text->text(std::to_string(damage));
        if (auto flight = number->GetTransition("Ani_Fly1")) flight->Play();
    }
    // A figure that survives leaves the reaction to its current routine, which may have to
    // interrupt a move. Only without one is the hit animation played directly.
    if (hp_ == 0) {
        SetUIVisible(false);
        OnDie(bHead);
    } else if (auto routine = ai() ? ai()->GetActiveAI() : SharedRef<BattleAI>()) routine->ToBeHitted();
    else PlayAni("hit", false);
}

// The figure stays in place while its death animation plays, and is hidden 2 seconds later.
// Setting dead_ first makes later hits end at the top of OnHitEvent, so it can't die twice through
// them.
void BattleRoleBehaviour::OnDie(bool bHead) {
    dead_ = true;
    if (ai()) ai()->enabled(false);  // for good: what lets it run may still be on its way
    if (bHead) SetUIVisible(false);
    PlayAni(bHead ? "die" : "die_com", false);
    // Started before BattleMgr is tested, so a figure without one disappears as well.
    TimerUtils::Add(CorpseSeconds, 1, {this, &BattleRoleBehaviour::Leave});
    if (!BattleMgr) return;
    // The kind of death is told before the object is reported as gone.
    BattleMgr->CallEvent(BattleManagerBehaviour::BattleHeadShotEventName, bHead);
    BattleMgr->OnDestroyObject(transform);
}
// A pending timer would otherwise call into a destroyed figure.
void BattleRoleBehaviour::OnDestroy() { TimerUtils::Remove({this, &BattleRoleBehaviour::Leave}); }

// With isNow the animation starts from its beginning at once, even if it is already playing.
// Otherwise it is blended in over 0.1 seconds.
void BattleRoleBehaviour::PlayAni(const std::string& name, bool isNow) {
    if (name.empty() || !animator_) return;
    if (isNow) animator_->Play(name, 0, 0);
    else animator_->CrossFade(name, Blend);
}
// The bar is a child and turns along with the figure, so its world rotation is set back
// afterwards.
void BattleRoleBehaviour::SetRotation(Quaternion rotation) {
    transform->localRotation(rotation);
    if (head_) head_->transform->rotation(Quaternion::identity);
}
void BattleRoleBehaviour::SetUIVisible(bool visible) {
    if (head_) head_->SetActive(visible);
}

// A shot fired during another one starts the animation and its clock afresh.
void BattleRoleBehaviour::PlayHit() {
    shot_ = 0;
    PlayAni("atk", true);
    shooting_ = true;
}
void BattleRoleBehaviour::Update() {
    // The time is added inside the test, and only while shooting. At 60 frames a second, 37 frames
    // make 0.617 seconds and the 38th makes 0.633, which passes 0.6222 and brings back "stand".
    if (!shooting_ || (shot_ += Time::frameTime()) <= ShotSeconds) return;
    PlayAni("stand", true);
    shooting_ = false;
}

// ---- into view ---------------------------------------------------------------------------------------------------------------------

void BattleBornBehaviour::InitShowData(float delay, ShowType how) {
    delay_ = delay;
    how_ = how;
}
// A negative delay shows the object within this call, while 0 still goes through a timer. The wait
// can't be counted in the object's own Update, as it is inactive until then.
void BattleBornBehaviour::PlayBorn() {
    object->SetActive(false);
    if (delay_ < 0) Born();
    else TimerUtils::Add(delay_, 1, {this, &BattleBornBehaviour::Born});
}
void BattleBornBehaviour::Born() {
    // The smoke hangs on the parent because the object itself is still hidden, and covers the spot
    // for half a second before it shows. With a delay of 2, the object is seen at 2.5 seconds and
    // its routines run from 3.5.
    if (how_ == ShowType::ShowWithEffect) {
        PlaceEffect("Battle/Effect/Smoke", transform->parent(), transform->localPosition() + Vector3(0, 1.3f, 0), 2);
        TimerUtils::Add(0.5f, 1, {this, &BattleBornBehaviour::Show});
        return;
    }
    // The object is made active before its animator is told to play the jump.
    Show();
    auto animator = GetComponent<Animator>();
    if (how_ != ShowType::Show && animator) animator->Play(how_ == ShowType::LeftJump ? "JumpL" : "JumpR", 0, 0);
}
void BattleBornBehaviour::Show() {
    object->SetActive(true);
    TimerUtils::Add(1, 1, {this, &BattleBornBehaviour::LetRun});
}
void BattleBornBehaviour::LetRun() {
    if (auto routines = GetComponent<BattleAIBehaviour>()) routines->SetRun(true);
}
// Which step is pending isn't recorded, so all three are taken out.
void BattleBornBehaviour::OnDestroy() {
    for (auto step : {&BattleBornBehaviour::Born, &BattleBornBehaviour::Show, &BattleBornBehaviour::LetRun})
        TimerUtils::Remove({this, step});
}

// ---- the run to the next stand -----------------------------------------------------------------------------------------------------

void BattlePassLevelBehaviour::Init(const Ref<BattleRoleBehaviour>& hero, const Ref<Transform>& camera, float speed,
                                    const Callback<void()>& done) {
    hero_ = hero;
    camera_ = camera;
    speed_ = speed;
    done_ = done;
}
// The offset is measured from where the camera stands now, so Init has to come first. Adding the
// same object again measures it anew.
void BattlePassLevelBehaviour::AddMoveTogether(const Ref<Transform>& other) {
    if (other) together_[other] = other->position() - camera_->position();
}
// The camera is moved first, since the others are placed from its new world position.
void BattlePassLevelBehaviour::UpdateCameraPosition(Vector3 position) {
    camera_->localPosition(position);
    for (auto& [other, offset] : together_)
        if (other) other->position(camera_->position() + offset);
}

// A leg of 6 units at speed 3 takes 2 seconds. Without a positive speed the duration is 0, and the
// leg is over on the next frame that takes any time.
void BattlePassLevelBehaviour::StartLeg(Vector3 from, Vector3 to) {
    from_ = from;
    to_ = to;
    elapsed_ = 0;
    duration_ = speed_ > 0 ? Vector3::Distance(from, to) / speed_ : 0;
}
void BattlePassLevelBehaviour::StartPass(const List<Vector3>& points) {
    if (!hero_ || !camera_) return;
    points_ = points;
    hero_->PlayAni("run", false);
    index_ = 0;
    step_ = Step::ToStand;
    // The first leg brings the hero to his place relative to the camera, which doesn't move
    // meanwhile.
    StartLeg(hero_->transform->localPosition(), camera_->localPosition() - BattleConst::CameraOffset);
}

// The legs follow each other as ToStand, Running once for each point, and ClosingIn. With two
// points that makes four legs, and with none the camera closes in right after the first.
void BattlePassLevelBehaviour::Update() {
    if (step_ == Step::Idle || !hero_ || !camera_) return;
    elapsed_ += Time::frameTime();
    const bool over = elapsed_ > duration_;
    const Vector3 at = Vector3::Lerp(from_, to_, duration_ > 0 ? elapsed_ / duration_ : 1);
    if (step_ == Step::ClosingIn) {
        UpdateCameraPosition(at);
        if (!over) return;
        // Set before the callback, so that a new pass started from it isn't switched off again.
        step_ = Step::Idle;
        return done_.Try();
    }
    auto hero = hero_->transform;
    hero->localPosition(at);
    if (step_ == Step::Running) UpdateCameraPosition(at + BattleConst::CameraBackOffset);
    if (!over) return;
    index_ = step_ == Step::ToStand ? 0 : index_ + 1;
    if (index_ < points_.count()) {
        step_ = Step::Running;
        StartLeg(at, points_[index_]);
    } else {
        hero_->PlayAni("stand", false);
        step_ = Step::ClosingIn;
        // The hero now stands still, and this leg moves the camera alone, from behind him to its
        // front offset.
        StartLeg(at + BattleConst::CameraBackOffset, at + BattleConst::CameraFrontOffset);
    }
}

// ---- props -------------------------------------------------------------------------------------------------------------------------

void BrokenBehaviour::Awake() {
    ShowStage();
    for (int i = 0; i < transformList.count(); ++i) {
        if (!transformList[i]) continue;
        // The argument takes in inactive children too, since ShowStage has just hidden all stages
        // but one. The pieces' colliders stay off until the prop breaks.
        pieces_[i] = transformList[i]->GetComponentsInChildren<Collider>(true);
        for (auto& piece : pieces_[i]) piece->enabled(false);
    }
}
void BrokenBehaviour::ShowStage() {
    for (int i = 0; i < transformList.count(); ++i)
        if (transformList[i]) transformList[i]->object->SetActive(i == breakLv);
}

// With three stages and hits of level 1, the first two show stages 1 and 2, and the third breaks
// the prop, as 2 + 1 reaches 3. A level of 3 breaks it at once. The pieces that fly are those of
// the stage then shown, because breakLv isn't raised on the last hit.
bool BrokenBehaviour::OnHit(Vector3, int level) {
    // A prop without stages can't break.
    if (transformList.empty()) return true;
    if (!CheckCanThrough(level)) {
        breakLv += level;
        ShowStage();
        return true;
    }
    isBroken = true;
    // The collider of the whole goes off before those of the pieces come on, so they don't push
    // against it.
    if (auto whole = GetComponent<Collider>()) whole->enabled(false);
    for (auto& piece : pieces_[breakLv]) {
        if (!piece) continue;
        piece->enabled(true);
        auto body = piece->object->NeedComponent<RigidBody>();
        body->useGravity(true);
        body->isKinematic(false);
        body->AddExplosionForce(ExplosionForce, transform->position(), ExplosionRadius, UpwardsModifier);
    }
    if (!explosionEffectName.empty()) PlaceEffectInWorld(explosionEffectName, transform->parent(), transform->position(), 2);
    if (BattleMgr) BattleMgr->OnDestroyObject(transform);
    return false;
}
void BrokenBehaviour::Update() {
    if (Input::KeyUp(Key::F1)) OnHit(transform->position(), 1);  // to see how it breaks
}

// ---- not in use --------------------------------------------------------------------------------------------------------------------

void BattleRewardBehaviour::Awake() {
    auto body = object->NeedComponent<RigidBody>();
    body->useGravity(true);
    // A kinematic body isn't moved by gravity, so the thing stays put until InitJumpData releases
    // it.
    body->isKinematic(true);
    object->NeedComponent<CapsuleCollider>()->isTrigger(true);
}
void BattleRewardBehaviour::InitJumpData(float jumpHeight, const Callback<void(Vector3)>& done) {
    done_ = done;
    auto body = GetComponent<RigidBody>();
    body->isKinematic(false);
    body->AddForce(Vector3::up * jumpHeight);
}
void BattleRewardBehaviour::OnTriggerEnter(Ref<Collider> other) {
    if (other->object->layer != int(BattleLayer::BattleFloor)) return;
    // The landing place is read and passed on before the object is recycled.
    done_.Try(transform->position());
    InstanceManager::Recycle()->RecycleGO(object);
}

// True means that the request was accepted, not that the animation is over. Without an animator it
// returns false, and the callback isn't kept.
bool AnimatorExBehaviour::Play(const std::string& name, const Callback<void()>& done) {
    if (!animator_) return false;
    if (name.empty() && GetCurrentAniName().empty()) return true;
    name_ = name;
    done_ = done;
    animator_->Play(name, 0, 0);
    return true;
}
std::string AnimatorExBehaviour::GetCurrentAniName() const {
    auto clips = animator_ ? animator_->CurrentClips() : List<Ref<AnimationClip>>();
    return clips.empty() ? "" : clips[0]->name();
}
void AnimatorExBehaviour::Update() {
    if (!done_ || !animator_) return;
    const auto state = animator_->CurrentState();
    // The animator may still be in its former state just after Play, so the name is compared as
    // well. A normalized time of 1 is one full run.
    if (!state.IsName(name_) || state.normalizedTime < 1) return;
    LogInfo("animator done");
    // The callback is taken out before it is called, so it runs once and may itself start another
    // animation with a new one.
    std::exchange(done_, {})();
}

}
