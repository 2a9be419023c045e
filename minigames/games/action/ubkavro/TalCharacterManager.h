#pragma once
#include "minigames/games/action/ubkavro/Effects.h"
#include "minigames/games/action/ubkavro/Enemy.h"

namespace DezoroRevo::UbKavro {

// Runs the fight: brings each room's wave, aims the hero, moves enemies and bullets, and sees when a room or the level is won.
class TalCharacterManager : public kits::WithInstance<TalCharacterManager> {
public:
    List<Ref<Sprite>> m_gunSourse;                 // a pistol, a gatling gun, a shuriken
    std::map<std::string, Ref<Enemy>> m_dicEnemy;  // the wave by name, its dead too
    Ref<UbKavro::KeyRoles> KeyRoles = New<UbKavro::KeyRoles>();
    List<Ref<SceneObject>> bulletPrefabList;  // eight of the enemies', then the hero's three
    List<Ref<SceneObject>> enemyPrefabList;   // thirteen looks, then three bosses
    Ref<Enemy> m_selectEnemy;                 // the hero's target
    Ref<Enemy> m_enemyBoss;
    List<Ref<Bullet>> m_bulletsList, m_enemyBulletsList;
    float RolesdisEnemy = 0;  // to the nearest enemy; 0: there is none
    int m_curEnemyWave = 0;   // waves that have come
    Ref<SceneObject> HurtNubPrefb, HurtNubRolePrefb;
    List<HurtText> HurtNubList;
    bool isNextLevel = false;  // the room is cleared, its door is open
    bool isNextRoome = false;  // the hero changes rooms, or has won
    bool isCreatAnim = false;  // a wave appears

    void Awake() override;
    void Update() override;

    void InitWave();
    void InitKetRoles(Vector3 pos);
    int InitEnemy(Ref<SceneObject> room);
    void InitBullet();
    void KetRolesNextPos(Vector3 pos);
    void SwitchGun(int levelId);
    void SelectEnemy();
    bool KeyRoleIsDie() const { return KeyRoles->controller && KeyRoles->isActivity; }  // true: it lives
    void DieRestRoles();
    void ClearAllText();
    void CreatHurtNub(Ref<SceneObject> target, int n) { ShowNumber(target, HurtNubPrefb, n); }
    void CreatHurRoletNub(Ref<SceneObject> target, int n) { ShowNumber(target, HurtNubRolePrefb, n); }
    void HurtEnemy(Ref<SceneObject> target, int n);

    // Volleys.cpp
    void EnemyFireBullets(Ref<Enemy> enemy, const std::string& name);
    Ref<Bullet> CreatEnemyBullet(Ref<Enemy> enemy, const std::string& name, Vector3 direction, List<Ref<Bullet>>& list);

private:
    Ref<SceneObject> Group(const char* name) const { return transform->Find(name)->object; }
    SharedRef<TBLevelConfig> Level() const;
    Ref<Enemy> Appear(int look, Vector3 place, const std::string& name, std::function<void(Ref<Enemy>)> appeared);
    void SpawnEnemies(int count, Ref<Transform> group, const TBLevelConfig& level);
    void SpawnBoss(Ref<Transform> group);
    bool Nearest(Ref<Enemy>& nearest);
    void Mark(Ref<Enemy> target);
    void Attack();
    void FireAt(Ref<Enemy> target);
    void CheckRoomEnd();
    bool MoveEnemies();
    void MoveBoss();
    void MoveBullets();
    void RaiseNumbers();
    void ClearBullets();
    void ShowNumber(Ref<SceneObject> target, Ref<SceneObject> original, int n);
};

}
