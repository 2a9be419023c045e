#include "minigames/games/action/ubkavro/TalCharacterManager.h"
#include "engine/draw/sprite.h"
#include "minigames/games/action/ubkavro/TalCameraManager.h"
#include "minigames/games/action/ubkavro/TalPropsManager.h"
#include "minigames/games/action/ubkavro/TalScenesManager.h"
#include "minigames/games/action/ubkavro/TalUIManager.h"

using namespace engine;

DESCRIBE(DezoroRevo::UbKavro::TalCharacterManager, Component) {
    FIELDS(m_gunSourse)
    STATE(m_dicEnemy, KeyRoles, bulletPrefabList, enemyPrefabList, m_selectEnemy, m_enemyBoss, m_bulletsList, m_enemyBulletsList,
          RolesdisEnemy, m_curEnemyWave, HurtNubPrefb, HurtNubRolePrefb, HurtNubList, isNextLevel, isNextRoome, isCreatAnim)
    METHODS(InitWave, InitKetRoles, InitEnemy, InitBullet, KetRolesNextPos, SwitchGun, SelectEnemy, KeyRoleIsDie, DieRestRoles,
            ClearAllText, CreatHurtNub, CreatHurRoletNub, EnemyFireBullets, CreatEnemyBullet)
}

namespace DezoroRevo::UbKavro {

static List<Ref<SceneObject>> ChildrenOf(Ref<SceneObject> holder) {
    List<Ref<SceneObject>> all;
    for (auto& child : holder->transform->children()) all.Add(child->object);
    return all;
}

void TalCharacterManager::Awake() {
    WithInstance::Awake();
    bulletPrefabList = ChildrenOf(Group("BulletPrefab"));
    HurtNubPrefb = Group("HurtNubPrefb");
    HurtNubRolePrefb = Group("HurtNubRolePrefb");
    TBMEnemyConfig::I();
    TBMBossConfig::I();  // made now and not in the midst of a fight
}

SharedRef<TBLevelConfig> TalCharacterManager::Level() const {
    return TBMLevelConfig::I()->GetDataById(TalScenesManager::Instance->m_curLeveId);
}

void TalCharacterManager::InitWave() {
    m_curEnemyWave = 0;
    isNextLevel = isCreatAnim = false;
}

void TalCharacterManager::InitKetRoles(Vector3 pos) {
    KeyRoles->InitPos(Group("Capsule"), pos);
    enemyPrefabList = ChildrenOf(Group("EnemyPrefab"));
}

// Chance chooses the kind of weapon, the level its strength.
void TalCharacterManager::SwitchGun(int levelId) {
    constexpr int Kinds = 3, Strengths = 10, LevelsAStrength = 3;
    const int kind = Random::Range(0, Kinds), strength = std::min(levelId / LevelsAStrength, Strengths - 1);
    Group("Capsule")->transform->Find("obj_gun/GunSprite")->GetComponent<SpriteRenderer>()->sprite = m_gunSourse[kind];
    KeyRoles->ModifyGunValue(kind * Strengths + strength + 1);
}

// ---- a wave comes ----------------------------------------------------------------------------------------------------------------

int TalCharacterManager::InitEnemy(Ref<SceneObject> room) {
    auto level = Level();
    for (auto& [name, enemy] : std::exchange(m_dicEnemy, {})) enemy->Destory();
    auto groups = room->transform->Find("enemy");
    const int counts[] = {level->EnemyNub1, level->EnemyNub2, level->EnemyNub3, 4};
    if (level->Difficulty == BossLevel) SpawnBoss(groups->child(0));
    else if (level->EnemyWave == 1) SpawnEnemies(level->EnemyNub1, groups->child(Random::Range(0, 2)), *level);
    else if (m_curEnemyWave < level->EnemyWave) SpawnEnemies(counts[std::min(m_curEnemyWave, 3)], groups->child(2), *level);
    return 0;
}

// Enemies show a sign where they will stand, and fight once it has ended.
Ref<Enemy> TalCharacterManager::Appear(int look, Vector3 place, const std::string& name, std::function<void(Ref<Enemy>)> appeared) {
    auto enemy = New<Enemy>();
    auto figure = Instantiate(enemyPrefabList[look], Group("EnemyGroup")->transform);
    figure->name(name);
    enemy->InitPos(figure, place);
    auto sign = figure->transform->Find("spri_enemyWarm")->GetComponent<Animator>();
    sign->Play("EnemyWarm");
    auto show = [this, enemy, appeared] {
        isCreatAnim = false;
        auto figure = enemy->controller->transform;
        figure->GetComponentInChildren<SpriteRenderer>(true)->enabled(true);
        for (auto& collider : figure->object->GetComponents<Collider>()) collider->enabled(true);
        figure->Find("Canvas")->object->SetActive(true);
        figure->Find("spri_enemyWarm")->object->SetActive(false);
        appeared(enemy);
    };
    TalAnimManager::Instance->AddListenAnim(sign, show, "EnemyWarm");
    isCreatAnim = true;
    return enemy;
}

void TalCharacterManager::SpawnEnemies(int count, Ref<Transform> group, const TBLevelConfig& level) {
    constexpr int Tier = 16;
    List<SharedRef<TBEnemyConfig>> choice;
    for (int k = 1; k <= Tier; ++k) choice.Add(TBMEnemyConfig::I()->GetDataById(k + Tier * (level.Difficulty - 1)));
    ++m_curEnemyWave;
    for (int i = 0; i < count; ++i) {
        const int chosen = Random::Range(0, Tier);
        std::string name = std::to_string(i + Tier);
        if (m_dicEnemy.contains(name)) name += "_2";
        auto enemy = Appear(choice[chosen]->EnnemyPreNub - 1, group->child(i)->position(), name, [this, name](Ref<Enemy> enemy) {
            enemy->controller->transform->Find("spr_shadow")->object->SetActive(true);
            if (!TalScenesManager::Instance->isPause || m_dicEnemy.contains(name)) enemy->Destory();  // the hero has died meanwhile
            else m_dicEnemy[name] = enemy;
        });
        enemy->InitData(chosen, choice);
        enemy->InitHp(level.Hp);
        if (enemy->m_ennemyNub == 23 || enemy->m_ennemyNub == 24)
            enemy->isMoveDir = (KeyRoles->position() - enemy->position()).normalized();
    }
}

void TalCharacterManager::SpawnBoss(Ref<Transform> group) {
    constexpr int Bosses = 3, Looks = 13;
    ++m_curEnemyWave;
    const int look = enemyPrefabList.count() - Random::Range(1, Bosses + 1);
    m_enemyBoss = Appear(look, group->child(0)->position(), std::to_string(look + 1),
                         [look](Ref<Enemy> boss) { boss->InitBossData(look + 1 - Looks, TalScenesManager::Instance->m_curLeveId); });
}

void TalCharacterManager::InitBullet() {
    for (auto& bullet : m_enemyBulletsList) bullet->Destory();
}

// ---- each frame ------------------------------------------------------------------------------------------------------------------

// Whatever ends the level ends the step too: the host may have closed or begun it anew inside our message. So lists are walked as copies.
void TalCharacterManager::Update() {
    auto rooms = TalScenesManager::Instance;
    RaiseNumbers();  // also once the level is decided, or the last ones would stay
    if (!rooms->isPause || (KeyRoles->controller && !KeyRoles->isActivity)) return;
    RolesdisEnemy = 0;
    if (KeyRoles->m_action == RolesAction::SHOOTING) Attack();
    if (!rooms->isPause) return;
    if (isNextLevel && !rooms->isPlayerAnim && m_curEnemyWave < Level()->EnemyWave && !KeyRoles->KetRolesRay(rooms->m_doorDete)) {
        isNextRoome = true;
        rooms->NextLevel2();
        isNextLevel = false;
    }
    if (!MoveEnemies()) return;
    MoveBullets();
    if (!rooms->isPause) return;
    MoveBoss();
    if (KeyRoles->m_action != RolesAction::MOVE || isNextRoome) return;
    if (m_selectEnemy && m_selectEnemy->isActivity) m_selectEnemy->RotateShadow(KeyRoles->position());
    if (isCreatAnim || (m_enemyBoss && (m_enemyBoss->isActivity || m_enemyBoss->controller))) return;
    if (std::ranges::none_of(m_dicEnemy, [](auto& e) { return e.second->isActivity; })) CheckRoomEnd();
}

// The first of the nearest, where one is nearer than RolesdisEnemy.
bool TalCharacterManager::Nearest(Ref<Enemy>& nearest) {
    bool found = false;
    for (auto& [name, enemy] : m_dicEnemy) {
        if (!enemy->controller || !enemy->isActivity || !KeyRoles->controller) continue;
        const float distance = Vector3::Distance(KeyRoles->position(), enemy->position());
        if (RolesdisEnemy != 0 && distance >= RolesdisEnemy) continue;
        RolesdisEnemy = distance;
        nearest = enemy;
        enemy->SwitchEffect();
        found = true;
    }
    return found;
}

void TalCharacterManager::Mark(Ref<Enemy> target) {
    for (auto& [name, enemy] : m_dicEnemy)
        if (enemy != target && enemy->controller) enemy->cursor->object->SetActive(false);
    target->RotateShadow(KeyRoles->position());
}

void TalCharacterManager::SelectEnemy() {
    Ref<Enemy> nearest;
    if (Nearest(nearest)) Mark(nearest);
}

void TalCharacterManager::Attack() {
    if (!m_dicEnemy.empty()) Nearest(m_selectEnemy);
    else if (m_enemyBoss && m_enemyBoss->isActivity) {
        RolesdisEnemy = Vector3::Distance(KeyRoles->position(), m_enemyBoss->position());
        m_selectEnemy = m_enemyBoss;
        m_enemyBoss->SwitchEffect();
    } else if (m_enemyBoss) {
        m_selectEnemy = nullptr;
        m_enemyBoss->Destory();
    }
    if (RolesdisEnemy != 0) {
        if (m_selectEnemy && KeyRoles->Shoot() && m_selectEnemy->controller) FireAt(m_selectEnemy);
        else LogInfo("没有敌人了");
    } else if (!isCreatAnim && !isNextLevel) CheckRoomEnd();
}

void TalCharacterManager::FireAt(Ref<Enemy> target) {
    auto hero = KeyRoles;
    hero->SetGunDir((target->position() - hero->position()).normalized());
    Mark(target);
    constexpr const char* sounds[] = {"gun_shot5", "gun_shot2", "gun_shot_shuriken"};
    constexpr int HerosFirst = 8;
    const int kind = int(hero->m_guntype);
    auto gun = TBMArmsConfig::I()->GetDataById(hero->m_gunId);
    auto group = Group("BulletGroup")->transform;
    auto shot = Instantiate(bulletPrefabList[HerosFirst + kind], group);
    auto flight = shot->transform;
    flight->position(hero->obj_gun->transform->Find("Generator")->position());
    shot->name(std::to_string(hero->m_curbBulletsNub));
    TalMusicManager::Instance->SetShotMusic(sounds[kind]);

    auto bullet = New<Bullet>();
    bullet->m_bulletReflexNub = gun->BulletReflexNub;
    bullet->m_speed = float(gun->BulletSpeed);
    bullet->InitBullet(shot, group->childCount(), hero->m_guntype);
    bullet->BulletDir = Turn((target->position() - flight->position()).normalized(), Random::Range(-2.f, 2.f));
    LieAlong(flight, bullet->BulletDir);
    TalCameraManager::Instance->ShockCamera();
    m_bulletsList.Add(bullet);
    hero->m_action = RolesAction::IDLE;
    TalUIManager::Instance->GunBulletsNub(hero->m_curbBulletsNub, hero->m_bulletsNub);
}

void TalCharacterManager::HurtEnemy(Ref<SceneObject> target, int n) {
    auto known = m_dicEnemy.find(target->name());
    auto enemy = m_enemyBoss ? m_enemyBoss : known == m_dicEnemy.end() ? nullptr : known->second;
    if (enemy) enemy->HurtController(n);
    CreatHurtNub(target, n);
}

// The last message of a level goes out last: see Update.
void TalCharacterManager::CheckRoomEnd() {
    auto rooms = TalScenesManager::Instance;
    if (isNextLevel || rooms->isPlayerAnim) return;
    isNextLevel = true;
    KeyRoles->m_action = RolesAction::IDLE;
    if (m_curEnemyWave < Level()->EnemyWave) {
        TalPropsManager::Instance->m_clearance = true;
        return rooms->SwitchBaulk(false);
    }
    isNextRoome = true;
    ClearBullets();
    LogInfo("没有敌人了下一关");
    rooms->WinBack();
}

// False: the step ends here.
bool TalCharacterManager::MoveEnemies() {
    auto rooms = TalScenesManager::Instance;
    for (auto& [name, enemy] : std::map(m_dicEnemy)) {
        if (!enemy->isActivity) continue;
        const int kind = enemy->Row()->MoveType;
        if (enemy->m_action == RolesAction::SHOOTING) {
            if (kind != Chase) EnemyFireBullets(enemy, name);
            enemy->Shoot();
        }
        if (enemy->m_action != RolesAction::MOVE) continue;
        if (!KeyRoles->controller || !enemy->controller) return false;
        enemy->Move(kind == Chase ? (KeyRoles->position() - enemy->position()).normalized() : enemy->isMoveDir);
        if (!rooms->isPause) return false;  // that was the hero's death
    }
    return true;
}

void TalCharacterManager::MoveBoss() {
    if (!m_enemyBoss || !m_enemyBoss->controller) return;
    if (!m_enemyBoss->isActivity) return m_enemyBoss->Destory();
    if (m_enemyBoss->m_action == RolesAction::SHOOTING) {
        EnemyFireBullets(m_enemyBoss, std::to_string(m_enemyBoss->m_ennemyNub));
        m_enemyBoss->Shoot();
    } else if (m_enemyBoss->m_action == RolesAction::MOVE) m_enemyBoss->Move(m_enemyBoss->isMoveDir);
}

void TalCharacterManager::MoveBullets() {
    auto rooms = TalScenesManager::Instance;
    auto tidy = [](List<Ref<Bullet>>& bullets) {
        for (auto& bullet : bullets)
            if (!bullet->isUsBullet) bullet->Destory();
        std::erase_if(bullets, [](auto& bullet) { return !bullet->isUsBullet; });
    };
    tidy(m_bulletsList);
    for (auto& bullet : m_bulletsList) KeyRoles->BulletMovement(bullet);
    if (rooms->isPlayerAnim) return;
    tidy(m_enemyBulletsList);
    for (auto& bullet : List(m_enemyBulletsList)) {
        if (bullet->sleepTime > 0) {
            bullet->sleepTime -= Time::frameTime();
            continue;
        }
        const bool bosss = bullet->m_sender == "27" || bullet->m_sender == "28" || bullet->m_sender == "29";
        auto sender = m_dicEnemy.find(bullet->m_sender);
        auto owner = bosss ? m_enemyBoss : sender == m_dicEnemy.end() ? nullptr : sender->second;
        if (owner) owner->BulletMovement(bullet);
        if (!rooms->isPause) return;  // the hero has died
    }
}

void TalCharacterManager::RaiseNumbers() {
    constexpr float Speed = 20;
    const float time = Time::frameTime();
    for (auto& number : HurtNubList) {
        if (number.Life <= 0 || !number.HurtObj) {
            number.DestoryHurtObj();
            continue;
        }
        auto place = number.HurtObj->transform;
        place->localPosition(place->localPosition() + Vector3::up * Speed * time);
        auto text = number.HurtObj->GetComponent<Text>();
        text->alpha(text->alpha() - time);
        number.Life -= time;
    }
    std::erase_if(HurtNubList, [](auto& number) { return !number.HurtObj; });
}

void TalCharacterManager::ShowNumber(Ref<SceneObject> target, Ref<SceneObject> original, int n) {
    HurtText number;
    number.InitHurtText(Group("Canvas")->transform, target, original, n);
    HurtNubList.Add(number);
}

void TalCharacterManager::ClearAllText() {
    for (auto& number : HurtNubList) number.DestoryHurtObj();
}

// ---- between the rooms -----------------------------------------------------------------------------------------------------------

void TalCharacterManager::ClearBullets() {
    for (auto* bullets : {&m_enemyBulletsList, &m_bulletsList})
        for (auto& bullet : std::exchange(*bullets, {})) bullet->Destory();
}

void TalCharacterManager::KetRolesNextPos(Vector3 pos) {
    m_selectEnemy = nullptr;
    ClearBullets();
    for (auto& [name, enemy] : std::exchange(m_dicEnemy, {})) enemy->Destory();
    if (auto boss = std::exchange(m_enemyBoss, nullptr)) boss->Destory();
    for (auto& figure : ChildrenOf(Group("EnemyGroup"))) Destroy(figure);  // those too that were just appearing
    KeyRoles->NextLever(Group("Capsule"), pos);
    TalUIManager::Instance->GunBulletsNub(KeyRoles->m_curbBulletsNub, KeyRoles->m_bulletsNub);
    isNextRoome = false;
}

void TalCharacterManager::DieRestRoles() {
    KeyRoles->controller->object->SetActive(false);
    for (auto& bullet : m_enemyBulletsList)
        if (bullet->noumenon) bullet->noumenon->SetActive(false);
    for (auto& [name, enemy] : m_dicEnemy)
        if (enemy->controller) enemy->controller->object->SetActive(false);
}

}
