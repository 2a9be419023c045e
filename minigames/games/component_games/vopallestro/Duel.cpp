/*
 * Sets up a duel, decides it, and keeps the fighters in the camera's view. InitLevel gathers the
 * fighters, arms the player, fills the panel and opens the input; CheckGameResult later ends the
 * duel once, and after a moment of slow motion the level manager or the progress manager takes
 * over. The camera gets the living fighters as targets, first returns to its start pose, and then
 * corrects its place and its field of view in LateUpdate whenever a target leaves the picture. The
 * flag isInit switches that following on and off.
 */
#include "minigames/games/component_games/vopallestro/Duel.h"
#include "minigames/games/component_games/vopallestro/Fighter.h"
#include "minigames/games/component_games/vopallestro/ProgressMgr.h"
#include "minigames/games/component_games/vopallestro/Weapons.h"

DESCRIBE(DezoroRevo::VoPallestro::VoPallestroTrelmLevel, trelm::TrelmLevel) {
    FIELDS(bulletPool, BelongLevelIndex)
    STATE(player, enemys, players, weapons, bulletSpeedMul, aiShootTime, weaponType, gameEnd)
    METHODS(InitLevel, UpdateCameraTarget, GameStart, GameWin, GameFail, CheckGameResult, ToData, FromData, FromDataRuntime)
}
DESCRIBE(DezoroRevo::VoPallestro::UnitCameraAdjust::InsideResult) { VALUES(Out, In, Partial) }
DESCRIBE(DezoroRevo::VoPallestro::UnitCameraAdjust, engine::Component) {
    FIELDS(xRange, yRange, zRange, m_cam, playerWeight)
    STATE(listTarget, player, initPos, tempCenter, offset, isInit, initfieldOfView)
    METHODS(SetTarget, Init, GetCenterPosition, GetMaxXDistance, Inside, AdjustPosition, AdjustFieldOfView)
}
DESCRIBE(DezoroRevo::VoPallestro::CameraMgr, trelm::CameraMgr) {}

namespace DezoroRevo::VoPallestro {

// ---- a duel ----------------------------------------------------------------------------------------------------------------------

void VoPallestroTrelmLevel::InitLevel() {
    const auto levels = GetMgr<TrelmLevelMgr>();
    if (BelongLevelIndex == 0) BelongLevelIndex = levels->curLevelIndex;
    // Still 0 means that no level is being played, so there is no table row to go by and nothing
    // is set up.
    if (BelongLevelIndex == 0) return LogError("BelongLevelIndex为0");
    if (Time::timeScale() > 0) Time::timeScale(1);  // a paused game stays paused

    players = GetComponentsInChildren<PallestroPlayer>(true);
    // Brings the player to the front and leaves the enemies in the order in which they were found.
    std::ranges::stable_partition(players, &PallestroPlayer::isPlayer);
    enemys.clear();
    for (auto& fighter : players) {
        if (fighter->isPlayer) player = fighter;
        else enemys.Add(fighter);
    }
    // Gathered before ArmPlayer, so the weapon that is made there is not in this list.
    weapons = GetComponentsInChildren<PallestroWeaponBase>(true);
    const auto config = GetMgr<ConfigMgr>()->Level(BelongLevelIndex);
    weaponType = config.weaponID;
    ArmPlayer();
    for (auto& enemy : enemys)
        if (auto ai = enemy->GetComponent<PallestroAI>()) ai->player = player;
    // Needs the list of fighters and the player from above.
    UpdateCameraTarget();

    const auto panel = GetMgr<UIMgr>()->levelUIPanel;
    panel->Show();
    panel->SyncLevelList(levels->curLevelList.count());
    panel->SyncCurLevelText(BelongLevelIndex);
    panel->InitGameResult();
    panel->InitTutorial();
    if (BelongLevelIndex < 4) panel->ShowTutorial();
    // The table gives hundredths: 150 becomes 1.5. The conversion comes before the division, as
    // whole numbers would give 1.
    bulletSpeedMul = float(config.shootSpeed) / 100;
    aiShootTime = float(config.shootTime) / 100;
    GameStart();
}

void VoPallestroTrelmLevel::ArmPlayer() {
    const auto& all = GetMgr<ConfigMgr>()->listWeapon;
    const auto original = std::ranges::find_if(all, [&](auto& w) { return w && int(w->type) == weaponType; });
    // The end of the list means that no weapon has this type. It must be ruled out before original
    // is read below.
    if (!player || original == all.end()) return;
    player->weapon = Instantiate(*original, player->weaponSlot);
    player->weapon->SetPlayer(player);
}

void VoPallestroTrelmLevel::UpdateCameraTarget() {
    const auto cameras = GetMgr<CameraMgr>();
    // Following stops first, so the camera does not chase the old targets if there is no player to
    // frame.
    cameras->StopFraming();
    List<Ref<Transform>> living;
    for (auto& fighter : players)
        if (fighter && !fighter->isDead) living.Add(fighter->Hips()->transform);
    if (player && cameras->Framing()) cameras->Framing()->SetTarget(living, player->Hips()->transform);
}

void VoPallestroTrelmLevel::GameStart() { GetMgr<PallestroInputMgr>()->enabled(true); }

void VoPallestroTrelmLevel::CheckGameResult() {
    // A fighter whose object is gone counts as dead too.
    auto dead = [](auto& fighter) { return !fighter || fighter->isDead; };
    if (gameEnd) return;
    // The enemies are asked first, so if the last enemy and the player are both dead at this
    // check, the player wins. An empty list of enemies also counts as a win.
    if (std::ranges::all_of(enemys, dead)) GameWin();
    else if (dead(player)) GameFail();
}

void VoPallestroTrelmLevel::Stop() {
    gameEnd = true;
    GetMgr<PallestroInputMgr>()->enabled(false);
}

void VoPallestroTrelmLevel::End(bool won) {
    // Comes first, because gameEnd makes CheckGameResult ignore deaths during the slow motion, and
    // the result can't change any more.
    Stop();
    // Only the last level's win settles the whole run, and it is reported before the slow second,
    // not after it.
    if (won && GetMgr<TrelmLevelMgr>()->IsLast()) VoPallestroEnter::Instance()->WinIsSure();
    const auto panel = GetMgr<UIMgr>()->levelUIPanel;
    won ? panel->ShowGameWin() : panel->ShowGameFail();
    StartRoutine(EndSlowly(won));
}

Routine VoPallestroTrelmLevel::EndSlowly(bool won) {
    const float before = Time::timeScale();
    Time::timeScale(0.5f);
    co_await Seconds(1);
    // Put back before the state is checked, so that the early return below does not leave the game
    // slowed down.
    Time::timeScale(before);
    if (GetMgr<ProgressMgr>()->state() != "running") co_return;  // a loss was forced meanwhile
    GetMgr<CameraMgr>()->StopFraming();
    if (won) GetMgr<TrelmLevelMgr>()->SetCurLevel();
    else GetMgr<ProgressMgr>()->FireFailRun();
}

// ---- the camera ------------------------------------------------------------------------------------------------------------------

constexpr float Body = 0.5f;  // a target's radius

void CameraMgr::StopFraming() {
    if (auto framing = Framing()) framing->isInit = false;
}

void UnitCameraAdjust::Awake() {
    // Taken once, before anything moves the camera; Init returns to this pose for each new set of
    // targets.
    initPos = transform->position();
    initfieldOfView = object->NeedComponent<Camera>()->fieldOfView;
}

void UnitCameraAdjust::SetTarget(const List<Ref<Transform>>& list, Ref<Transform> p) {
    listTarget = list;
    player = p;
    Init();
}

void UnitCameraAdjust::Init() {
    isInit = false;
    Glide(initPos, 2);
    Widen(initfieldOfView, 2);
    // Both tweens last two seconds, so following begins when the camera is back at its start pose.
    tweenf.OnComplete([self = Ref(this)] { self->isInit = true; });
    tempCenter = GetCenterPosition();
}

void UnitCameraAdjust::Glide(Vector3 position, float seconds) {
    tween.Kill();
    tween = Tweens::MoveTo(transform, position, seconds);
}

void UnitCameraAdjust::Widen(float fieldOfView, float seconds) {
    tweenf.Kill();
    tweenf = Tweens::FieldOfViewTo(GetComponent<Camera>(), fieldOfView, seconds);
}

Vector3 UnitCameraAdjust::GetCenterPosition() const {
    Vector3 sum;
    for (auto& target : listTarget) {
        if (!target) continue;
        const auto fighter = target->GetComponentInParent<PallestroPlayer>();
        sum += target->position() * (fighter && fighter->isPlayer ? playerWeight : 1);
    }
    // With a playerWeight of 1 this is the plain mean: targets at x 2 and 6 give 4. An empty list
    // is returned as it is, since its count would divide by zero.
    return listTarget.empty() ? sum : sum / float(listTarget.count());
}

float UnitCameraAdjust::GetMaxXDistance() const {
    float least = 0, most = 0;
    for (auto& target : listTarget)
        if (target) {
            least = std::min(least, target->position().x);
            most = std::max(most, target->position().x);
        }
    return most - least;
}

UnitCameraAdjust::InsideResult UnitCameraAdjust::Inside(Vector3 center, float radius) const {
    bool whole = true;
    for (auto& plane : mPlanes) {
        const float distance = plane.GetDistanceToPoint(center);
        // Distances count as positive on the inner side of a plane. With a radius of 0.5, -0.6 is
        // out, 0.2 is partial, and 0.8 is in if the other planes agree. One plane is enough to put
        // a target out.
        if (distance < -radius) return InsideResult::Out;
        whole &= distance > radius;
    }
    return whole ? InsideResult::In : InsideResult::Partial;
}

void UnitCameraAdjust::LateUpdate() {
    if (!isInit || !m_cam) return;
    // Read anew each frame, because the camera's tweens move and widen the view.
    mPlanes = m_cam->FrustumPlanes();
    // A target that is only partly in view counts as outside; one that no longer exists does not.
    auto outside = [&](auto& target) { return target && Inside(target->position(), Body) != InsideResult::In; };
    if (outside(player)) {
        AdjustPosition();
        // Must follow AdjustPosition, which measures the shift against the old centre. The other
        // way round, the shift would be 0.
        tempCenter = GetCenterPosition();
    }
    if (std::ranges::any_of(listTarget, outside)) AdjustFieldOfView();
}

void UnitCameraAdjust::AdjustPosition() {
    offset = tempCenter - GetCenterPosition();
    const Vector3 p = transform->position();
    auto within = [](float v, Vector2 range) { return std::max(range.x, std::min(v, range.y)); };
    // If the centre went from x 1 to 2, offset.x is -1 and the camera aims 4 units further to the
    // right. It also backs off by 1 along z, and each axis stays within its range.
    Glide({within(p.x - 4 * offset.x, xRange), within(p.y - 4 * offset.y, yRange), within(p.z - 1, zRange)}, 1);
}

void UnitCameraAdjust::AdjustFieldOfView() {
    // Aims 10 degrees above the present width, up to 120, and again in each frame while someone is
    // outside. Only Init brings the width back to its first value.
    if (m_cam) Widen(std::max(initfieldOfView, std::min(m_cam->fieldOfView + 10, 120.f)), 1);
}

}
