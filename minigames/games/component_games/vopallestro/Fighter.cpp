/*
 * Moves the fighters of a duel. A press becomes a point in the world, the gun turns that point
 * into a direction, and the shot pushes the fighter back. An enemy skips the finger: a clock takes
 * the direction from where the two fighters are and fires the gun itself. Meanwhile a ray below
 * the pelvis settles how stiff the ragdoll is, whether it falls, and which cube will take the
 * recoil. A death goes to the current duel once, and hiding the body and moving the camera follow
 * after delays.
 */
#include "minigames/games/component_games/vopallestro/Fighter.h"
#include "engine/animation/animator.h"
#include "engine/draw/screen.h"
#include "engine/physics/ragdoll.h"
#include "minigames/games/component_games/vopallestro/Cubes.h"
#include "minigames/games/component_games/vopallestro/ProgressMgr.h"
#include "minigames/games/component_games/vopallestro/Weapons.h"

DESCRIBE(DezoroRevo::VoPallestro::PallestroInputMgr, trelm::FingerMgr) {}
DESCRIBE(DezoroRevo::VoPallestro::PallestroPlayer, trelm::TrelmMono) {
    FIELDS(ragdollRig, animator, weapon, isPlayer, pelvisTf, weaponSlot)
    STATE(direction, isPointerDown, pointerDownTime, pressTime, isFall, cube, isDead)
    METHODS(OnPointerDown, OnPointerUp, UseGunA, UseGunB, UseGunC, Dead)
}
DESCRIBE(DezoroRevo::VoPallestro::PallestroAI, trelm::TrelmMono) {
    FIELDS(randomRange, randomRangeY, isShield, goShield)
    STATE(player, aiPlayer, direction, startTime, repeatTime, startTimeTimer, repeatTimeTimer, isStart, isInit, Gun)
    METHODS(Shoot)
}
DESCRIBE(DezoroRevo::VoPallestro::UnitRagdollGetRelativeReference, trelm::TrelmMono) {
    FIELDS(ragdollRig)
    METHODS(GetRelativeReference)
}
DESCRIBE(DezoroRevo::VoPallestro::PallestroGameMgr, engine::Component) {}

namespace DezoroRevo::VoPallestro {

// ---- a fighter -------------------------------------------------------------------------------------------------------------------

void PallestroPlayer::Start() {
    WhenGameInited([this] {
        const auto input = GetMgr<PallestroInputMgr>();
        // The fighter may have been switched off before the game was ready, and OnDisable, which
        // takes these handlers off, may already have run.
        if (!input || !activeAndEnabled()) return;
        input->onPointerDown.Add({this, &PallestroPlayer::OnPointerDown});
        input->onPointerUp.Add({this, &PallestroPlayer::OnPointerUp});
    });
}

void PallestroPlayer::OnDisable() {
    const auto input = GetMgr<PallestroInputMgr>();
    if (!input) return;
    input->onPointerDown.Remove({this, &PallestroPlayer::OnPointerDown});
    input->onPointerUp.Remove({this, &PallestroPlayer::OnPointerUp});
}

Ref<RigidBody> PallestroPlayer::Hips() const {
    // Muscle 0 counts as the root. Without a rig or muscles the result is empty, and Place falls
    // back to the object's own position.
    if (!ragdollRig || ragdollRig->muscles.empty()) return {};
    return ragdollRig->muscles[0].body;
}

Vector3 PallestroPlayer::Place() const {
    const auto hips = Hips();
    return hips ? hips->transform->position() : transform->position();
}

Vector3 PallestroPlayer::AimPoint() const {
    const auto input = GetMgr<PallestroInputMgr>();
    const auto camera = GetMgr<CameraMgr>()->mainCam;
    // The finger's place on the screen is cast through the main camera, and the point where the
    // ray lands is the target. Without a camera or a pointer the target is a default vector.
    return camera && input->ped ? Physics::Raycast(camera->ScreenPointToRay(input->ped->position)).point : Vector3();
}

void PallestroPlayer::OnPointerDown() {
    if (!isPlayer) return;
    isPointerDown = true;
    if (!weapon) return;
    pointerDownTime = 0;
    const Vector3 point = AimPoint();
    // The three guns differ here only in the animation they trigger. GunB also fires at once on
    // the press; FixedUpdate adds the later shots while the finger stays down.
    switch (weapon->type) {
    case EWeaponType::GunA: return UseGunA(point);
    case EWeaponType::GunB: return UseGunB(point);
    case EWeaponType::GunC: return UseGunC(point);
    default: return;
    }
}

void PallestroPlayer::OnPointerUp() {
    if (isPlayer) isPointerDown = false;
}

void PallestroPlayer::Use(const char* trigger, Vector3 point) {
    // The direction is worked out before Shoot turns the gun, so it is measured from where the
    // muzzle was at the tap. The animation plays even if the weapon has no gun component.
    if (auto gun = weapon ? weapon->GetComponent<PallestroWeaponGun>() : nullptr) gun->Shoot(direction = gun->GetDirection(point));
    if (animator) animator->SetTrigger(trigger);
}

void PallestroPlayer::FixedUpdate() {
    constexpr float Pause = 0.1f;  // after the press, and between shots
    if (!isPlayer || !isPointerDown || !weapon || weapon->type != EWeaponType::GunB) return;
    pointerDownTime += Time::fixedStep();
    // Two waits follow each other: one after the press, then one before each shot. With a step of
    // 0.03 s and both counters at zero, the first passes at step 4 (0.12), which also starts the
    // second, so the first repeated shot falls on step 7, and then one comes every 4 steps.
    if (pointerDownTime <= Pause) return;
    pressTime += Time::fixedStep();
    if (pressTime <= Pause) return;
    UseGunB(AimPoint());
    pressTime = 0;
}

void PallestroPlayer::Update() {
    if (!pelvisTf) return;
    static const int solid = Physics::DefaultMask & ~LayerMask({"L15"});  // who hangs head down finds no ground in himself
    const auto ground = Physics::Raycast(pelvisTf->position(), Vector3::down, 1.2f, solid);
    if (ragdollRig) ragdollRig->muscleWeight = ground ? 1 : 0.1f;  // nobody holds himself up on air
    // On ground that belongs to no cube the reference becomes empty, and a shot then pushes only
    // the fighter. In the air the last cube is kept. Losing the ground isn't yet a fall: the hips
    // must move faster than 2, so at 1.5 isFall is false.
    if (ground) {
        cube = ground.collider->GetComponentInParent<PallestroCubeBase>();
        isFall = false;
    } else if (auto hips = Hips()) isFall = hips->velocity().length() > 2;
    if (animator) animator->SetBool("IsFall", isFall);
}

void PallestroPlayer::Dead() {
    // Death may be reported several times for one body; only the first call passes. The flag is
    // already set when the duel checks its result below.
    if (std::exchange(isDead, true)) return;
    LogInfo(name() + "死亡");
    if (auto level = GetMgr<TrelmLevelMgr>()->curLevel) level->CheckGameResult();
    GetMgr<CameraMgr>()->StopFraming();
    StartRoutine(HideLater());
    // The camera leaves after 1 second and the body goes after 3, so the body is still there for
    // about two seconds after the camera has turned away.
    StartRoutine(LeaveCameraLater());
}

Routine PallestroPlayer::HideLater() {
    co_await Seconds(3);
    object->SetActive(false);
}

Routine PallestroPlayer::LeaveCameraLater() {
    co_await Seconds(1);
    // The duel is looked up again after the wait, because another may have become current by then.
    if (auto level = GetMgr<TrelmLevelMgr>()->curLevel) level->UpdateCameraTarget();
}

// ---- an enemy's clock ------------------------------------------------------------------------------------------------------------

void PallestroAI::Start() {
    WhenGameInited([this] { Init(); });
}

void PallestroAI::Init() {
    const auto level = GetMgr<TrelmLevelMgr>()->curLevel;
    aiPlayer = GetComponent<PallestroPlayer>();
    if (!level || !aiPlayer) return;
    repeatTime = level->aiShootTime;
    // The first shot comes after one to two full intervals: with a repeatTime of 2, somewhere
    // between 2 and 4 seconds. Enemies that start together therefore don't fire in step.
    startTime = Random::Range(repeatTime, 2 * repeatTime);
    // Set only once the duel and the fighter are found, since Update stays idle without it. It
    // must come before the early return below, or an enemy without a shield object would never
    // shoot.
    isInit = true;
    const auto weapon = aiPlayer->weapon;
    // Only a GunA is taken up; with another weapon Gun stays empty and Shoot fires nothing. The
    // speed is multiplied in place, so this may run only once per gun: 10 with a factor of 1.5
    // gives 15, a second run would give 22.5.
    if (weapon && weapon->type == EWeaponType::GunA && (Gun = weapon->GetComponent<PallestroWeaponGun>()))
        Gun->speed *= level->bulletSpeedMul;
    if (!goShield) return;
    goShield->SetActive(isShield);
    if (weapon) weapon->object->SetActive(!isShield);
    if (aiPlayer->animator) aiPlayer->animator->SetBool("IsShield", isShield);
}

void PallestroAI::Update() {
    if (isShield || !isInit) return;
    // One clock runs until the first shot, the other from then on. With a startTime of 7 and a
    // repeatTime of 5, shots come just after 7 seconds, then about every 5.
    float& timer = isStart ? repeatTimeTimer : startTimeTimer;
    timer += Time::frameTime();
    if (timer <= (isStart ? repeatTime : startTime)) return;
    Shoot();
    if (isStart) timer = 0;
    isStart = true;
}

void PallestroAI::Shoot() {
    if (!player || !aiPlayer) return;
    auto off = [](float range) { return Random::Range(-range, range); };
    direction = (player->Place() - aiPlayer->Place()).normalized();
    // The error is added to a direction of length 1, so it acts as an angle and misses grow with
    // distance: 0.2 is about 11 degrees, 0.4 about 22. Normalizing again matters because the gun
    // multiplies the direction by its speed, and a longer one would make a faster bullet.
    direction.x += off(randomRange);
    direction.y += off(randomRangeY);
    direction.z += off(randomRange);
    direction = direction.normalized();
    if (!Gun) return;
    Gun->Shoot(direction);
    if (aiPlayer->animator) aiPlayer->animator->SetTrigger("Shoot1");
}

// ---- a ragdoll's bones -----------------------------------------------------------------------------------------------------------

static Ref<Transform> BoneBelow(const Ref<Transform>& t, const std::string& name) {
    // Searches depth first: a child's whole branch comes before its next sibling. Of several bones
    // with the same name the first one met wins, and the starting transform itself is never
    // compared.
    for (auto& child : t->children()) {
        if (child->name() == name) return child;
        if (auto found = BoneBelow(child, name)) return found;
    }
    return {};
}

void UnitRagdollGetRelativeReference::GetRelativeReference() {
    const auto bones = ragdollRig->targetRoot;
    auto& muscles = ragdollRig->muscles;
    // The first muscle stands for all: if its target already lies under this skeleton, nothing is
    // tied again.
    if (muscles.empty() || muscles[0].target->IsChildOf(bones)) return;
    for (auto& muscle : muscles) {
        const auto bone = BoneBelow(bones, muscle.target->name());
        if (!bone) throw Error("no bone is called " + muscle.target->name());
        muscle.target = bone;
    }
}

}
