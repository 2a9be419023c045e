#pragma once
#include "engine/animation/solvers.h"
#include "engine/physics/physics.h"
#include "minigames/games/app_shell_a/quistam/QuistamEnter.h"

namespace QuistamEnter {

enum class EnemyType { Normal, Boss, Hostage };

// Something of a level that a pool has made, and that goes out of play.
class Unit : public Component {
public:
    virtual void restore();
};
template<class T> Ref<T> Make(Component& pool, Ref<SceneObject> original, Vector3 at, Quaternion rotation = Quaternion::identity) {
    auto made = Instantiate(original, pool.transform);
    made->transform->SetPlace(at, rotation);
    made->SetActive(true);
    return made->template GetComponent<T>();
}
template<class T> void RestoreEach(List<Ref<T>>& live) {
    for (auto& one : std::exchange(live, {}))
        if (one) one->restore();
}

// Where someone stands on a road, and who.
class EnemyChoose : public Component {
public:
    EnemyType enemyType{};
    int textureIndex = 0, _hp = 1;
    bool isPlay = true;
};

// Turns a gunman's arm and head to the player.
class EnemyAimControl : public Component {
public:
    Ref<AimSolver> aimIK, lookAtIk;
    Ref<class EnemyItem> enemyItem;

    void SetTarget(Ref<Transform> target);
    void RemoveTarget() { SetTarget(nullptr); }
    void SetIkStatus(int status);  // from the clips of his wounds: 0 he reels, 1 he aims again
    void OnEnable() override;
};

// Flashes who is hit.
class HitChangeColor : public Component {
public:
    List<Ref<Renderer>> obj;
    List<Ref<Material>> materialList;  // as it is, and the flash
    bool change = false;
    int colorId = 0, time1 = 3, time2 = 0;

    void ChangeBool() { change = true; }
    void changeColor2();
    void OnEnable() override { colorId = 0; }
    void Update() override;
};

// A gunman, a boss or a hostage. A gunman whom the line has touched, and let go again, shoots back a while later.
class EnemyItem : public Unit {
public:
    EnemyType enemyType{};
    Ref<HitChangeColor> _hitColor;
    List<Ref<Renderer>> _mesh;  // what wears his looks
    int matIndex = 0;
    Ref<Renderer> hpShow;
    float offset = 0;
    Ref<Animation> BossHead, gunAnima;
    List<std::string> animaList;  // clips of the latter
    int _index = 0;
    Ref<Animator> animator_enemy;
    Ref<Transform> Head, rotate, shoot, modelTrs;
    Ref<EnemyAimControl> enemyAimControl;
    Ref<SceneObject> bloodInject;
    Ref<class UITalkItem> uiTalkItem;
    int hp = 1;
    bool isRota = false, isPlay = false;  // he was woken, and moves
    bool isIn = false, isOut = false;     // the line is on him; it has left him, and he is about to shoot
    bool isCut = false;                   // he holds the slow motion
    bool isHit = false, isHited = false;  // hit this time; reeling from it
    bool isShow = false;                  // on the screen: only then can he be hit
    bool isGetTarget = false;
    int inTime = 0;
    float _t = 0;

    void Info(EnemyType type, int matIndex, int hp, bool isplay);
    void Wake();
    void OnEnemyWound(const std::string& name);
    static bool IsInView(Vector3 worldPosition);
    void restore() override;
    void OnEnable() override;
    void Update() override;

private:
    void TurnToPlayer();
    void Fire();
};

class EnemyPool : public MonoSingleton<EnemyPool> {
public:
    List<Ref<SceneObject>> enemyPrefabList;  // found by their names
    List<Ref<EnemyItem>> createEnemyList;

    Ref<EnemyItem> CreateOne(Vector3 position, Quaternion rotation, const std::string& name, EnemyType enemyType, int textureIndex, int hp,
                             bool isPlay);
    Ref<EnemyItem> CreateAt(Ref<Transform> place, const std::string& name);  // as its EnemyChoose says
    void DesObjAll() { RestoreEach(createEnemyList); }
    bool AnyAlive() const;
};

}
