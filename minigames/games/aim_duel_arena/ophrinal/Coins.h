#pragma once
#include "engine/draw/text-mesh.h"
#include "engine/physics/physics.h"
#include "minigames/games/aim_duel_arena/ophrinal/CameraFollow.h"

namespace Ophrinal {

// Makes the coins and bullets of a level, on its object "Pool".
class PoolManager : public Listening<> {
public:
    Ref<Template> flyCoin, Fx_Coin, Fly_Bullet;

    static Ref<PoolManager> getI();
    void Start() override;
    void onFlyDollar(Vector3 position, int num);
    void onFxFlyDollar(Vector3 position);
    Ref<SceneObject> createBullet(Vector3 position);
};

// Coins that burst out of a slain guard, and fly to the player half a second later.
class FlyDollar : public Component {
public:
    Ref<Template> objpre;  // one coin

    void fly(int num);
    void flyBack();
    void Pay();  // all at once
};

// A coin; with a target it flies there.
class FlyDollarSingle : public Component {
public:
    Ref<SceneObject> FxObj;
    Ref<Transform> tar;
    float speed = 6, Rotatespeed = 5;
    int AddCoin = 1;  // its worth

    void setTarget(Ref<SceneObject> player) { tar = player->transform->Find("Target"); }
    void Update() override;
};

// A coin on the ground, until the player touches it.
class MoneySingle : public FlyDollarSingle {
public:
    void OnTriggerEnter(Ref<Collider> other) override;
};

// The "+3" over the player. Coins that follow each other within a second add up.
class CoinAdd : public FaceToCamera {
public:
    float time = 0;  // left to show it; then it fades for 3 seconds
    Ref<SpriteRenderer> mIcon;
    Ref<TextMesh> mText;
    float curCoin = 0;

    void Start() override;
    void Update() override;
    void onAddCoin(int coin);
    void setHideOrShow(float alpha);
    void slowhide();
};

}
