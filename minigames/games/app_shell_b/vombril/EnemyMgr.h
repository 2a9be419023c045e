#pragma once
#include "minigames/games/app_shell_b/vombril/Enemies.h"

namespace VombrilEnter {

// Places the enemies, tells whom a blow has hit, and after the last death lets time crawl for a moment.
class EnemyMgr : public Singleton<EnemyMgr> {
public:
    static constexpr int DEFAULT_ENEMY_BLOOD = 50;
    Ref<Transform> WeaponRoot;  // above the weapons that lie about

    void Init() override;
    void Clear() override;
    void Update();
    void FixedUpdate();
    void SetTarget();                                   // all go for the fighter
    bool AllDead() const { return slow != Slow::Off; }  // and the last death is being shown
    void EndSlowMotion();

    List<Ref<EnemyItemView>> GetActiveEnemy() const;
    List<Ref<EnemyItemView>> Hittable() const;
    List<Ref<EnemyItemView>> Fighting() const;
    Ref<EnemyItemView> GetEnemyItemView(Ref<SceneObject> touched, int damage);  // deals it to whom this belongs
    Ref<Transform> GetNearEnemy(Ref<Transform> to) const;

private:
    void InitEnmey();
    void CreateView(EnemyWeaponType type, Ref<Transform> place, bool canMove);
    Ref<EnemyItemView> OwnerOf(const Ref<SceneObject>& touched) const;
    void OnPlayerATK(Ref<SceneObject> touched, int damage) { GetEnemyItemView(touched, damage); }
    void OnPlayerTrapATK(Ref<SceneObject> touched, Vector3 point, int damage, float force);
    void OnEnemyDeath();
    void OnRestartGame();
    Routine TellClear();
    void SlowMotion();

    List<Ref<EnemyItemView>> enemyItemViewList;  // also of earlier attempts, without a state
    Ref<Transform> spawnRoot;                    // without children no enemy comes
    int CreateCount = 6, DeathCount = 0;
    enum class Slow { Off, Slowing, Recovering } slow = Slow::Off;
    float curTime = 0;      // of this phase, in real seconds
    RoutineHandle coClear;  // to the word that all is cleared
};

}
