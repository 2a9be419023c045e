/*
 * Drives a computer's racer by its state: Enter sets a state up, Update handles animation and the
 * choice of direction, and FixedUpdate moves it. The racer wanders on a ground until its ball
 * holds more than thisTimeCollectNum, heads for the start of its next piece and builds there until
 * the snow runs out. Contacts push it on: a new ground raises giveItemIndex, while pieces and
 * rides set its state from outside. Update and FixedUpdate do nothing until a track piece has
 * called SetToGivePoint.
 */
#include "minigames/games/races_and_runners/blivorn/EnemyControl.h"
#include "engine/math/random.h"
#include "minigames/games/races_and_runners/blivorn/GiveItem.h"
#include "minigames/games/races_and_runners/blivorn/PlayerControl.h"
#include "minigames/games/races_and_runners/blivorn/UIManager.h"

using namespace engine;

DESCRIBE(Blivorn::EnemyControl, Blivorn::Racer) {
    ALIAS(enemyPre, playerPre)
    STATE(giveItemPoint, giveItemIndex, groundCenter, thisTimeCollectNum, timer_changeDir, Cd_BeHit)
    METHODS(SetToGivePoint, BeHit, GameOver, GameOver_thisWin, Attack_Start, Attack_Doing, Attack_End)
}
DESCRIBE(Blivorn::EnemyAniCon, Component) {
    STATE(enemy)
    METHODS(OnAttackStart, OnAttack, OnAttackEnd)
}
DESCRIBE(Blivorn::NavmeshCreat, Component) { FIELDS(surface) }

namespace Blivorn {

void EnemyControl::Start() {
    Racer::Start();
    state = PlayerState::run;
}
void EnemyControl::SetToGivePoint(Vector3 point) {
    giveItemPoint.Add(point);
    // giveItemIndex counts along the track, but pieces may report in a different order: points at
    // z 40, 10 and 25 must end up as 10, 25, 40.
    std::ranges::stable_sort(giveItemPoint, {}, &Vector3::z);
}

void EnemyControl::BeHit(bool isPlayer) {
    // The first hit sets the flag, and later ones are dropped until it is cleared, as Attack_End
    // does.
    if (std::exchange(Cd_BeHit, true)) return;
    if (isPlayer) AudioManager::Play(&AudioManager::audio_hit);
    lastTime = Time::gameTime();
    // In other states, such as building or stopped, a hit costs neither the snow nor the state.
    if (state != PlayerState::idle && state != PlayerState::run && state != PlayerState::beHitDown) return;
    state = PlayerState::beHitDown;
    CollectNum(0);
}
void EnemyControl::Attack_End() {
    Cd_BeHit = false;
    state = PlayerState::run;
}

void EnemyControl::GameOver() {
    state = PlayerState::idle;
    ani->SetBool("isRun", false);
    Trail(false);
    Destroy(Ref(this));
}
void EnemyControl::GameOver_thisWin() {
    auto manager = GameManagerBlivorn::instance;
    // Leaves the list first: GameOverFail goes on to destroy each racer that is still listed, and
    // this one has yet to celebrate.
    manager->enemyCon.Remove(Ref(this));
    manager->GameOverFail();
    state = PlayerState::zhongDian;
    if (auto ui = UIManager::instance) ui->CloseUI();
    Ref self(this);
    Celebrate(
        2, [player = manager->player] { player->cinemation_start->SetActive(false); }, [self] { Destroy(self); });
}

void EnemyControl::Enter(PlayerState s) {
    using enum PlayerState;
    if (s == idle) {
        agent->enabled(false);
        if (!isInHuaDao) ani->SetBool("isRun", false);
    }
    if (s == run) {
        // With a maxCollectNum of 10 it wants between 5 and 8 of snow, drawn anew each time.
        thisTimeCollectNum = Random::Range(0.5f * maxCollectNum, 0.8f * maxCollectNum);
        float x = Random::Range(-1.f, 1.f);
        // z is at most 0, so the racer doesn't set out towards +z, the way in which pieces are
        // built.
        dir = Vector3(x, 0, Random::Range(-1.f, 0.f)).normalized();
        Trail(true);
        if (collectNum < 0.1f) CollectNum(startSnowNum);
    }
    if (s == stop) {  // for two seconds
        Ref self(this);
        // Checked again after the wait, since the racer may be destroyed or in another state by
        // then.
        Tweens::DelayedCall(2, [self] {
            if (self && self->state == stop) self->state = run;
        });
    }
    bool builds = s == louti || s == huadao || s == yanJiang || s == gangGan || s == shangPo;
    if (builds && giveItemIndex >= 0 && giveItemIndex < giveItemPoint.count()) {
        Vector3 at = transform->position();
        // Lines the racer up with the piece, because AlongPiece steers along z alone and would not
        // correct x.
        transform->position({giveItemPoint[giveItemIndex].x, at.y, at.z});
    }
}

void EnemyControl::Update() {
    using enum PlayerState;
    if (giveItemPoint.empty()) return;
    constexpr float low[] = {100, 50, 60, 20};  // blue, purple, red, green
    Blink(Cd_BeHit, low[int(color) & 3]);
    ChangeState();
    // On a ride the animation is left to the ride.
    if (state == idle && isInJiGuan) return;
    if (state == run) Wander();
    if (state == beHitDown) ani->SetBool("BeHit", true);
    if (state == zhongDian) agent->enabled(false);
    if (state == yanJiang) {
        RideBall();
        snowball->Rotate({Time::frameTime() * 90, 0, 0});
        ani->SetBool("isOnYanJiang", collectNum != 0);
        if (!collectNum) ani->SetBool("isRun", true);
    }
    ani->SetFloat("SnowBallNum", collectNum);
}

void EnemyControl::Wander() {
    ani->SetBool("isRun", true);
    timer_changeDir += Time::frameTime();
    // The racer turns back at 37.5% of the width or a third of the depth from the centre: on a
    // ground of 20 by 30, beyond 7.5 in x or 10 in z.
    Vector3 at = transform->position(), off = at - groundCenter;
    // Tested before the edges, or a racer on its way to a piece near the border would be turned
    // back. Without a valid next point it keeps its direction.
    if (collectNum > thisTimeCollectNum) {
        if (giveItemIndex < 0 || giveItemIndex >= giveItemPoint.count()) return;
        Vector3 way = giveItemPoint[giveItemIndex] - at;
        dir = Vector3(way.x, 0, way.z).normalized();
    } else if (std::fabs(off.x) > sizeGround.x * 0.5f * 0.75f || std::fabs(off.z) > sizeGround.z * 0.5f * 2 / 3) dir = (-off).normalized();
    else if (timer_changeDir > 2) {
        // The timer also runs during the cases above, so after a long turn back a new direction is
        // picked at once.
        timer_changeDir = 0;
        float x = Random::Range(-1.f, 1.f);
        dir = Vector3(x, 0, Random::Range(-1.f, 1.f)).normalized();
    }
}

void EnemyControl::FixedUpdate() {
    using enum PlayerState;
    if (giveItemPoint.empty() || isInJiGuan) return;
    if (state == idle) dir = {};
    if (state == run) {
        moveItemLenth = 0;
        Move(dir);
        Turn();
        if (dir != Vector3::zero) {
            Roll(snowRotateSpeed);
            Gather();
        }
    }
    if (state == stop) {  // shakes in place
        dir = -dir;
        Move(dir);
        Turn();
    }
    if (state == louti || state == huadao || state == yanJiang || state == gangGan || state == shangPo) AlongPiece();
}

// Builds as long as there is snow, and walks back for more; down a slope it slides.
void EnemyControl::AlongPiece() {
    if (collectNum > 0) {
        dir = {0, 0, 1};
        Build();
    } else if (state == PlayerState::shangPo) {
        dir = {0, 0, -2};
        ani->SetBool("isHuaXing", true);
    } else dir = {0, 0, item ? -1.f : 1.f};
    // GiveItem sets item when the owner starts to build. Away from slopes, a racer without snow
    // walks back if it has an item, and otherwise goes on forward.
    Advance();
}

void EnemyControl::OnTriggerEnter(Ref<Collider> other) {
    if (other->object->tag != AllTarget::Ground) return;
    // Coming back to the same ground for more snow must not count as progress. The index starts at
    // -1, so the first ground selects point 0 and the next new one point 1.
    if (other->transform != CurrentGround) {
        CurrentGround = other->transform;
        groundCenter = CurrentGround->position();
        sizeGround = other->GetComponent<MeshRenderer>()->bounds().size;
        ++giveItemIndex;
        LogInfo("检测到了");
    }
    // The first contact leaves the state alone; later ones bring the racer back to run from a
    // piece or a ride.
    if (!std::exchange(isFirstRun, false)) state = PlayerState::run;
}

}
