#include "minigames/games/aim_and_shoot/ricochet/Bullet.h"
#include "minigames/games/aim_and_shoot/ricochet/Effects.h"
#include "minigames/games/aim_and_shoot/ricochet/LevelGameController.h"
#include "minigames/games/aim_and_shoot/ricochet/Player.h"
#include "minigames/games/aim_and_shoot/ricochet/StruckObject.h"

using namespace engine;

DESCRIBE(Pemoski::Bullet, Component) {
    FIELDS(force, collideCount, speed, bulletReflectAudio, bulletHitAudio, rayStartPoint, rockGo)
    STATE(hitInfo, lastPos, dis, isShoot, levelGameController, hitParticle, audioSource, isLastBullet)
    METHODS(BulletMove, DestroyBullet, HideTrail)
}

namespace Pemoski {

void Bullet::Awake() {
    levelGameController = GetComponentInParent<LevelGameController>();
    hitParticle = transform->child(1)->GetComponent<ParticleSystem>();
    audioSource = GetComponent<AudioSource>();
}
void Bullet::Update() {
    if (levelGameController->isGameOver) object->SetActive(false);
    else if (isShoot) BulletMove();
}

int Bullet::Mask() const {
    auto level = levelGameController;
    return 1 << level->canDetectLayer | 1 << level->playerLayer | 1 << level->bodyDetectLayer;
}
void Bullet::AskForResult() { levelGameController->DelayDetectGameResult(1); }

void Bullet::BulletMove() {
    auto level = levelGameController;
    lastPos = transform->position();
    Vector3 dir = transform->right().normalized();
    dis = Vector2(dir).length() * speed * Time::frameTime();
    hitInfo = Physics2D::Raycast(rayStartPoint->position(), dir, dis, Mask());
    if (!hitInfo) {
        transform->Translate(dir * (speed * Time::frameTime()), true);
        if ((flownFreely_ += Time::frameTime()) > 5) DestroyBullet(transform->position());  // out of the arena
        return;
    }
    flownFreely_ = 0;
    Vector2 at = hitInfo.point, way = (at - Vector2(lastPos)).normalized();
    auto hit = hitInfo.object;
    auto body = hitInfo.body;
    Vector3 blow = Vector3(way * (0.7f * force));
    const std::string tag = hit->tag;

    if (tag == level->woodTag || tag == level->tntTag) {
        DestroyBullet(at);
        if (body && tag == level->woodTag) body->AddForceAtPosition(way * force, at, ForceMode::Impulse);
        if (auto struck = hit->GetComponent<StruckObject>()) struck->TakeHit(1);
    } else if (tag == level->playerTag) {
        DestroyBullet(at);
        level->player->TakeHit(at, blow);
    } else if (level->IsPerson(hit) || tag == level->bodyTag) {
        DestroyBullet(at);
        StruckObject::Of(hit)->TakeHit(at, blow);
    } else if (tag == level->linkTag) {
        CutRope(hit);  // and flies on
    } else {
        float push = tag == level->wallTag ? 1 : tag == level->ironTag ? 1.55f : 0;
        if (body && push > 0) body->AddForceAtPosition(way * (force * push), at, ForceMode::Impulse);
        Reflect(dir);
    }
}

void Bullet::CutRope(Ref<SceneObject> link) {
    auto rope = link->transform->parent();
    Slacken(rope);
    if (auto r = rope->GetComponent<Rope>()) r->HangLastSegment = false;
    Destroy(link);
}
void Bullet::Slacken(Ref<Transform> rope) {
    for (auto& body : rope->GetComponentsInChildren<RigidBody2D>()) {
        body->drag(0.6f);
        body->angularDrag(0.6f);
    }
}

void Bullet::Reflect(Vector3 direction) {
    direction = Vector3::Reflect(direction, Vector3(hitInfo.normal)).normalized();
    transform->right(direction);
    transform->position(Vector3(hitInfo.point));
    audioSource->PlayOnce(bulletReflectAudio);
    LeaveSurface(direction);
    if (--collideCount < 0) DestroyBullet(hitParticle->transform->position());
}

// Where the next ray would begin inside the wall, the bullet goes on by a frame's way, or up to whatever stands there.
void Bullet::LeaveSurface(Vector3 direction) {
    auto again = Physics2D::Raycast(rayStartPoint->position(), direction, dis, Mask());
    if (!again || !(again.object == hitInfo.object)) return;
    auto free = Physics2D::Raycast(hitInfo.point + hitInfo.normal * 0.01f, direction, dis, Mask());
    transform->Translate(direction * (free ? std::max(free.distance - 0.01f, 0.f) : dis), true);
}

void Bullet::DestroyBullet(Vector2 hitPos) {
    if (rockGo) rockGo->SetActive(false);
    transform->position(Vector3(hitPos));
    isShoot = false;
    Audio::PlayAt(bulletHitAudio, Vector3(hitPos), audioSource->volume, audioSource->group);  // the hit may end the level, and hide us
    hitParticle->Play();
    CallLater("HideTrail", 0.5f);
    if (isLastBullet) AskForResult();
    Destroy(object, Remains());
}

}
