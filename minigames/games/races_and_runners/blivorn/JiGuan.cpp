/*
 * Carries racers along a path of points. A touch puts the racer in idle and marks it as riding,
 * then DoPathMove of the particular ride moves it: either a vehicle takes the racer along as its
 * child, or the racer follows the path itself. Ride builds the shared tween from the points that
 * Start has read. At the end Release clears the marks.
 */
#include "minigames/games/races_and_runners/blivorn/JiGuan.h"
#include "minigames/games/races_and_runners/blivorn/EnemyControl.h"
#include "minigames/games/races_and_runners/blivorn/PlayerControl.h"

using namespace engine;

DESCRIBE(Blivorn::JiGuan, Component) {
    FIELDS(doTime)
    STATE(player, enemy, isPlayer, pathPointsTra, i)
    METHODS(DoPathMove, MoveOver)
}
DESCRIBE(Blivorn::CarJiGuan, Blivorn::JiGuan) { STATE(startPlayerTra) }
DESCRIBE(Blivorn::DianTi, Blivorn::JiGuan) {
    FIELDS(dianTiPlane)
    STATE(startPlayerTra)
}
DESCRIBE(Blivorn::HuaDaoJiGuan, Blivorn::JiGuan) {}
DESCRIBE(Blivorn::HuaTiJiGuan, Blivorn::JiGuan) {}

namespace Blivorn {

void JiGuan::Start() {
    // The last child holds the points, in the order of its children. Their positions are copied
    // once, so moving them later doesn't bend the path.
    for (auto& point : transform->child(transform->childCount() - 1)->children()) pathPointsTra.Add(point->position());
}
void JiGuan::OnTriggerEnter(Ref<Collider> other) {
    const auto& tag = other->object->tag;
    if (tag != AllTarget::player && tag != AllTarget::enemy) return;
    auto racer = other->GetComponentInParent<Racer>();
    if (!racer || racer->state == PlayerState::zhongDian) return;  // the race is over
    isPlayer = tag == AllTarget::player;
    // Together with isInJiGuan this makes an enemy's Update and FixedUpdate stand back, so that
    // they don't work against the tween.
    racer->state = PlayerState::idle;
    if (isPlayer) {
        player = As<PlayerControl>(racer);
        player->IsInJiGuan(true);
    } else {
        enemy = As<EnemyControl>(racer);
        enemy->isInJiGuan = true;
    }
    DoPathMove(other, racer->transform);
}

Tween JiGuan::Ride(Ref<Transform> vehicle, Ref<Transform> rider) {
    Ref self(this);
    return Tweens::PathTo(vehicle, pathPointsTra, doTime,
                          {.kind = PathKind::CatmullRom, .resolution = 10, .onWaypoint = [self, rider](int point) {
                               // The tween can outlive the ride, so self is checked at each point.
                               if (self) self->MoveOver(point, rider);
                           }});
}
void JiGuan::Release(Ref<Transform> rider) {
    auto racer = rider->GetComponent<Racer>();
    if (!racer) return;
    // The state stays idle; an enemy goes back to run when it next touches ground.
    racer->isInJiGuan = racer->isInHuaDao = false;
}

void CarJiGuan::DoPathMove(Ref<Collider>, Ref<Transform> rider) {
    auto car = transform->child(0);
    startPlayerTra = rider->parent();
    rider->SetParent(car);
    Ref self(this);
    // The steps follow one another: 0.3 seconds to the first point, 0.2 to settle at a height of
    // 0.1 in the car, then the ride itself.
    Tweens::Sequence()
        .Append(Tweens::MoveTo(rider, pathPointsTra[0], 0.3f))
        .Append(Tweens::LocalMoveY(rider, 0.1f, 0.2f))
        .Append(Ride(car, rider).SetEase(Ease::Linear))
        .AppendCallback([self, rider] {
            self->Release(rider);
            // The rider has to leave the car before Destroy, which would take it along as a child
            // of this object.
            rider->SetParent(self->startPlayerTra);
            Destroy(self->object);
        })
        .SetTarget(self);
}

void DianTi::DoPathMove(Ref<Collider>, Ref<Transform> rider) {
    startPlayerTra = rider->parent();
    rider->SetParent(dianTiPlane);
    // Runs beside the ride below. The target is local, so the rider glides to the plane's origin
    // while the plane moves.
    Tweens::LocalMoveTo(rider, {}, 0.5f).OnComplete([rider] {
        if (rider) rider->child(0)->rotation({});
    });
    Ref self(this);
    // The old parent is captured by value, because another racer's ride would overwrite
    // startPlayerTra.
    Ride(dianTiPlane, rider).OnComplete([self, rider, before = startPlayerTra] {
        if (!self || !rider) return;
        self->Release(rider);
        self->enabled(false);
        // Walks on from where the ride ended, for instance from z 30 to 32 in one second.
        Tweens::MoveZ(rider, rider->position().z + 2, 1).OnComplete([rider] {
            auto player = rider ? rider->GetComponent<PlayerControl>() : nullptr;
            // A player that has left idle by now keeps its animation.
            if (player && player->state == PlayerState::idle) player->ani->SetBool("isRun", false);
        });
        if (auto ani = rider->GetComponentInChildren<Animator>()) ani->SetBool("isRun", true);
        rider->SetParent(before);
    });
}

void HuaDaoJiGuan::DoPathMove(Ref<Collider>, Ref<Transform> rider) {
    auto racer = rider->GetComponent<Racer>();
    racer->ani->SetBool("isRun", true);
    // Keeps EnemyControl::Enter from turning the run animation off in idle; Release clears it.
    racer->isInHuaDao = true;
    Ref self(this);
    Ride(rider, rider).OnComplete([self, rider] {
        if (!self) return;
        self->Release(rider);
        self->enabled(false);
    });
}

void HuaTiJiGuan::DoPathMove(Ref<Collider> collider, Ref<Transform> rider) {
    if (collider->object->tag != AllTarget::player) return;
    Ref self(this);
    // The rider is its own vehicle, so its parent stays the same. Unlike HuaDaoJiGuan, this ride
    // stays enabled afterwards.
    Ride(rider, rider).OnComplete([self, rider] {
        if (self) self->Release(rider);
    });
}

}
