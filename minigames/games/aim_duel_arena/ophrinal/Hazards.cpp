#include "minigames/games/aim_duel_arena/ophrinal/Hazards.h"
#include "minigames/games/aim_duel_arena/ophrinal/AudioPlay.h"
#include "minigames/games/aim_duel_arena/ophrinal/PlayerCtrl.h"

using namespace engine;

DESCRIBE(Ophrinal::ElectricPlatform, Component) {
    FIELDS(FxPlay, FxStop, RamdomTime, mAtk, mRate, MaxStayTime)
    STATE(activeTime, lastHitTime)
}
DESCRIBE(Ophrinal::Key, Component) {
    FIELDS(mAtor, Fxend, FxInit)
    STATE(isFollow, objFollow)
}
DESCRIBE(Ophrinal::Bullet, Component) {
    FIELDS(ShootSpeed)
    STATE(mAtk, isFly, flyTime)
    METHODS(setFly)
}
DESCRIBE(Ophrinal::BrokenObj, Component) {
    FIELDS(mBrokenObj, AS_Broken)
    STATE(pos, rot)
    METHODS(ReSet)
}

namespace Ophrinal {

void ElectricPlatform::Update() {
    RamdomTime -= Time::frameTime();
    if (RamdomTime > 0) return;
    if (!FxPlay->isPlaying()) {
        FxPlay->Play();
        activeTime = 0;
    }
    activeTime += Time::frameTime();
    if (activeTime > 1) GetComponent<BoxCollider>()->enabled(true);
    if (activeTime <= MaxStayTime) return;
    GetComponent<BoxCollider>()->enabled(false);
    FxPlay->Stop();
    FxStop->Play();
    RamdomTime = 3;
}

void ElectricPlatform::OnTriggerStay(Ref<Collider> other) {
    if (other->name() != "Character" || Time::gameTime() - lastHitTime <= mRate) return;
    lastHitTime = Time::gameTime();
    other->GetComponent<PlayerCtrl>()->BeAtk(mAtk, transform->position());
    EventManager::Instance().Broadcast(EventDefine::Camera_Shake);
    AudioManager::audioPlay()->AS_Electro->Play();
}

// ---- the key -------------------------------------------------------------------------------------------------------------------

void Key::Start() {
    FxInit->Play();
    mAtor->Play("KeyInit");
    isFollow = false;
}

void Key::LateUpdate() {
    if (isFollow && objFollow) transform->position(objFollow->transform->position() + Vector3::up * 3.3f);
}

void Key::OnTriggerEnter(Ref<Collider> other) {
    if (other->name() != "Character") return;
    Fxend->transform->SetParent(transform->parent());
    Fxend->Play();
    FxInit->Stop();
    mAtor->Play("KeyGet");
    GetComponent<SphereCollider>()->enabled(false);
    isFollow = true;
    objFollow = other->object;
    auto player = other->GetComponent<PlayerCtrl>();
    player->haskey = true;
    player->keyObj = object;
}

// ---- bullets -------------------------------------------------------------------------------------------------------------------

void Bullet::End() {
    isFly = false;
    object->SetActive(false);
}

void Bullet::Update() {
    if (!isFly) return;
    flyTime += Time::frameTime();
    if (flyTime > 10) End();
    transform->Translate(transform->forward() * ShootSpeed * Time::frameTime(), true);
    tempRay = {transform->position(), transform->forward()};
    static const int mask = LayerMask({"L12", "L13", "L15"});
    auto hit = Physics::Raycast(tempRay, 0.5f, mask);
    if (!hit) return;
    const std::string name = hit.collider->name();
    if (name == "Character") FindByTag("Player")->GetComponent<PlayerCtrl>()->BeAtk(mAtk, transform->position());
    if (name == "Character" || name.find("Wall") != name.npos) End();
}

// ---- what breaks ---------------------------------------------------------------------------------------------------------------

void BrokenObj::Start() {
    for (auto& piece : mBrokenObj->transform->children()) {
        pos.Add(piece->localPosition());
        rot.Add(piece->localRotation());
    }
    Listen(EventDefine::Battle_Reset, &BrokenObj::ReSet);
}

void BrokenObj::OnCollisionEnter(const Collision& c) {
    if (c.object->name() != "Character") return;
    object->SetActive(false);
    mBrokenObj->SetActive(true);
    if (AS_Broken) AS_Broken->Play();
}

void BrokenObj::ReSet() {
    object->SetActive(true);
    mBrokenObj->SetActive(false);
    for (int i = 0; i < std::min(pos.count(), mBrokenObj->transform->childCount()); ++i) {
        mBrokenObj->transform->child(i)->localPosition(pos[i]);
        mBrokenObj->transform->child(i)->localRotation(rot[i]);
    }
}

}
