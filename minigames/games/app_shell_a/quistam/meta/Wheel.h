#pragma once
#include "minigames/games/app_shell_a/quistam/QuistamEnter.h"

namespace QuistamEnter {

// Three chests on a bar that a wheel or a board fills: coins, diamonds, and at its end a costume, or coins when all are owned. Their
// contents double with each round of the wheel.
class Chests {
public:
    Ref<Text> coinReward, diaReward, coinReward2;
    Ref<Animation> coinAnima, diaAnima, coinAnima2, skinAnima;
    Ref<SceneObject> gotCoin, gotDia, gotCoin2, gotSkin;
    Ref<Image> _skin;
    bool isGetSkin = false;  // a costume is in the last one
    int skinIndex = 0;

    void Label() const;
    void Fresh(int filled);
    // Opens the one that the bar has reached. done: the reward has been told, or there was none.
    void Open(Component& owner, int filled, int last, Callback<void()> done);
};

// For a class that holds them as `chests`: their parts by their own names.
// clang-format off
#define QUISTAM_CHEST(f) ALIAS(f, chests.f)
#define QUISTAM_CHESTS \
    QUISTAM_CHEST(coinReward) QUISTAM_CHEST(diaReward) QUISTAM_CHEST(coinReward2) QUISTAM_CHEST(coinAnima) QUISTAM_CHEST(diaAnima) \
    QUISTAM_CHEST(coinAnima2) QUISTAM_CHEST(skinAnima) QUISTAM_CHEST(gotCoin) QUISTAM_CHEST(gotDia) QUISTAM_CHEST(gotCoin2) \
    QUISTAM_CHEST(gotSkin) QUISTAM_CHEST(_skin) QUISTAM_CHEST(isGetSkin) QUISTAM_CHEST(skinIndex)
// clang-format on

// Turns to one of twelve slots: diamonds, an hour's income, or a gun. The first spin is free.
class Turntable : public Panel {
public:
    static inline Ref<Turntable> Instance;
    Chests chests;
    bool isTwo = false;  // a chest follows
    Ref<Image> tableSlider;
    Ref<Text> tableText;
    float continuousTime = 2, _time = 0;
    Ref<Transform> turnInfo;
    int turnSpeed = 1500, index = 0, num0 = 0, allNum = 0;
    List<int> pro;  // the weight of each slot
    bool turnBool = false;
    float endAngle = 0;
    List<Ref<Text>> qiangLvTextList;  // the six guns on it
    List<Ref<Image>> qiangIconList;
    int num2 = 1, num3 = 1, num4 = 1;  // their levels
    List<Ref<Animator>> animators;
    Ref<Button> adBtn;
    Ref<SceneObject> freeBtn;

    void BtnClick(Ref<SceneObject> button);
    void SetNum();
    void FreshGot();
    void Ref_() { chests.Label(); }
    void RandomIndex();
    void Hide(Callback<void()> after);
    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;
    void Update() override;

private:
    void TurnTo(int slot);
    void SpinLook();
    void Reward();
    Routine RewardInfo();
};

// The wheel's pointer, which its pegs kick.
class Pointer : public Component {
public:
    float speed = 10;
    Quaternion qu = Quaternion::identity, qu1 = Quaternion::Euler({0, 0, -55});
    Ref<Transform> obj;
    void OnEnable() override { obj->localRotation(qu); }
    void Update() override { obj->localRotation(Quaternion::Slerp(obj->localRotation(), qu, Time::frameTime() * speed)); }
    void OnTriggerEnter2D(Ref<Collider2D> other) override;
};

}
