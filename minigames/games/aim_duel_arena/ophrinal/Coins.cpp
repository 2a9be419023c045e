#include "minigames/games/aim_duel_arena/ophrinal/Coins.h"
#include "engine/math/usable.h"
#include "minigames/games/aim_duel_arena/ophrinal/AudioPlay.h"
#include "minigames/games/aim_duel_arena/ophrinal/BattleData.h"
#include "minigames/games/aim_duel_arena/ophrinal/OphrinalEnter.h"

using namespace engine;

DESCRIBE(Ophrinal::PoolManager, Component) {
    FIELDS(flyCoin, Fx_Coin, Fly_Bullet)
    METHODS(getI, onFlyDollar, onFxFlyDollar, createBullet)
}
DESCRIBE(Ophrinal::FlyDollar, Component) {
    FIELDS(objpre)
    METHODS(fly, flyBack)
}
DESCRIBE(Ophrinal::FlyDollarSingle, Component) {
    FIELDS(FxObj, speed, Rotatespeed, AddCoin)
    STATE(tar)
    METHODS(setTarget)
}
DESCRIBE(Ophrinal::MoneySingle, Ophrinal::FlyDollarSingle) {}
DESCRIBE(Ophrinal::CoinAdd, Ophrinal::FaceToCamera) {
    FIELDS(mIcon, mText)
    STATE(time, curCoin)
    METHODS(onAddCoin, setHideOrShow, slowhide)
}

namespace Ophrinal {

Ref<PoolManager> PoolManager::getI() { return LevelPart("Pool")->GetComponent<PoolManager>(); }

void PoolManager::Start() {
    Listen(EventDefine::FlyDollar, &PoolManager::onFlyDollar);
    Listen(EventDefine::Fx_FlyDollar, &PoolManager::onFxFlyDollar);
}

void PoolManager::onFlyDollar(Vector3 position, int num) {
    Instantiate(flyCoin, position + Vector3::up, Quaternion::identity, transform->parent())->GetComponent<FlyDollar>()->fly(num);
}

void PoolManager::onFxFlyDollar(Vector3 position) { Instantiate(Fx_Coin, position, Quaternion::identity, transform->parent()); }

Ref<SceneObject> PoolManager::createBullet(Vector3 position) {
    return Instantiate(Fly_Bullet, position, Quaternion::identity, transform->parent());
}

// ---- coins ---------------------------------------------------------------------------------------------------------------------

void FlyDollar::fly(int num) {
    for (int i = 1; i < Bounded(num, 1000); ++i) Instantiate(objpre, transform)->transform->localPosition({});
    const int n = transform->childCount();
    for (int k = 1; k <= n; ++k) {
        const float a = float(k % n * 360);  // radians, which scatters them
        auto body = transform->child(k - 1)->GetComponent<RigidBody>();
        body->isKinematic(false);
        body->AddForce({3 * std::sin(a), 3, 3 * std::cos(a)}, ForceMode::VelocityChange);
    }
    CallLater("flyBack", 0.5f);
}

void FlyDollar::flyBack() {
    for (auto& coin : GetComponentsInChildren<FlyDollarSingle>()) coin->setTarget(FindByTag("Player"));
}

void FlyDollar::Pay() {
    for (auto& coin : GetComponentsInChildren<FlyDollarSingle>())
        EventManager::Instance().Broadcast(EventDefine::AddCoin, std::exchange(coin->AddCoin, 0));
    Destroy(object);
}

void FlyDollarSingle::Update() {
    if (!tar) return;
    const Vector3 way = tar->position() - transform->position();
    if (way.length() < 1) {
        EventManager::Instance().Broadcast(EventDefine::Fx_FlyDollar, tar->position());
        EventManager::Instance().Broadcast(EventDefine::AddCoin, AddCoin);
        Destroy(object);
    }
    transform->position(Vector3::Lerp(transform->position(), tar->position(), speed * Time::frameTime()));
    transform->rotation(Quaternion::Slerp(transform->rotation(), Quaternion::LookRotation(way), Rotatespeed * Time::frameTime()));
}

void MoneySingle::OnTriggerEnter(Ref<Collider> other) {
    if (other->name() == "Character") setTarget(other->object);
}

// ---- the number over the player ------------------------------------------------------------------------------------------------

void CoinAdd::Start() {
    curCoin = 0;
    setHideOrShow(0);
    Listen(EventDefine::AddCoin, &CoinAdd::onAddCoin);
}

void CoinAdd::onAddCoin(int coin) {
    AudioManager::audioPlay()->AS_MoneyPick->Play();
    DataPool::Get<BattleData>()->addDiamond(coin);
    time = 1;
    curCoin += float(coin);
    mText->text = Format("+{}", curCoin);
    setHideOrShow(1);
}

void CoinAdd::Update() {
    if (time <= -3) return;
    time -= Time::frameTime();
    if (time <= 0) {
        curCoin = 0;
        slowhide();
    }
    Face();
}

void CoinAdd::setHideOrShow(float alpha) { mIcon->color.a = mText->color.a = alpha; }

void CoinAdd::slowhide() {
    mIcon->color.a = std::max(0.f, mIcon->color.a - 0.02f);
    mText->color.a = std::max(0.f, mText->color.a - 0.01f);
}

}
