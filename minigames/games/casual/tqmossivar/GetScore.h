#pragma once
#include "engine/physics/physics.h"
#include "engine/ui/graphic.h"
#include "minigames/games/casual/tqmossivar/GameManager.h"

namespace TQMossivar {

// The level's kinds of weapons: a child for each, in the order of the kinds, with its name and its tag.
class Weapons : public Component {
public:
    enum class weaponlevel { Bullet, Grapeshot, Darts, SpikyBall, Grenade, Bomb, Gun, Gasoline };

    static inline std::map<int, std::string> WeaponCanDownList;  // the kind that falls from this size of the hole on
    static inline std::map<std::string, int> WeaponTypeList;     // the level's own, each with a 1
    static inline int nweaponcount = 0;

    void Awake() override;
    void Start() override;
    int Checkweapon(int i) const;     // the kind of that child; i itself where its tag names none
    int GetWeaponLevel(int i) const;  // the same by its name, from kind i to the last but one; 0 where there is none
};

struct WeaponKind {
    int size;          // that the hole needs for it
    int value;         // as experience, and as damage
    const char* none;  // what the log says when none was swallowed
};
constexpr WeaponKind weaponKinds[] = {{1, 1, "没有子弹"},  {2, 3, "没有霰弹"},    {4, 7, "没有飞镖"},    {6, 10, "没有钉球"},
                                      {8, 50, "没有手雷"}, {10, 100, "没有炸弹"}, {12, 150, "没有手枪"}, {14, 200, "没有汽油"}};
const WeaponKind* KindOf(const std::string& tag);  // "tag1" to "tag8"; none for anything else

// A level's own root. Its second child holds the weapons on the ground.
class LevelManager : public Component {
public:
    void Awake() override { Game()->levelManager = Ref(this); }
    void ClearWeapon() { transform->child(1)->object->SetActive(false); }
};

// Lies below the ground and counts what has fallen. Experience lets the hole grow.
class GetScore : public Component {
public:
    float fExp = 0;  // towards the next growth
    int nBullet = 0, nGrapeshot = 0, nDarts = 0, nSpikyBall = 0, nGrenade = 0, nBomb = 0, nGun = 0, nGasoline = 0;
    float fprogress = 0;  // the value of all
    int weaponNum = 0;

    void Awake() override { Game()->getScore = Ref(this); }
    void OnTriggerEnter(Ref<Collider> other) override;
    void OnTriggerExit(Ref<Collider> other) override { other->object->SetActive(false); }
    void Update() override;
    int& Count(const WeaponKind& kind);
    void GetBtn();  // the attack buttons show the counts
};

// The layer on which the value of each swallowed weapon floats up.
class LightPlus : public Component {
public:
    Ref<Transform> transNum;  // the model of a number

    void Awake() override { Game()->lightPlus = Ref(this); }
    void PlusEffect(float value);

private:
    int shown_ = 0;
};

// The way to the next growth.
class ProgressBar : public Component {
public:
    void Update() override;
};

// Compares what was swallowed with the boss's life. Children: the bar, a marker that slides along it, and the level's number.
class LevelProgress : public Component {
public:
    float fBosslife = 0, fcurlife = 0;
    Vector3 tempoint;  // where the marker starts

    void Awake() override { Game()->levelProgress = Ref(this); }
    void Start() override;
    void Update() override;
    void CloseView() { object->SetActive(false); }

private:
    void Show(float share);
};

}
