#include "minigames/games/app_shell_a/quistam/Enemies.h"
#include "minigames/games/app_shell_a/quistam/Bullets.h"
#include "minigames/games/app_shell_a/quistam/Effects.h"
#include "minigames/games/app_shell_a/quistam/Level.h"
#include "minigames/games/app_shell_a/quistam/Player.h"
#include "minigames/games/app_shell_a/quistam/RunLayer.h"

DESCRIBE(QuistamEnter::EnemyType) { VALUES(Normal, Boss, Hostage) }
DESCRIBE(QuistamEnter::Unit, engine::Component) { METHODS(restore) }
DESCRIBE(QuistamEnter::EnemyChoose, engine::Component) { FIELDS(enemyType, textureIndex, _hp, isPlay) }
DESCRIBE(QuistamEnter::EnemyAimControl, engine::Component) {
    FIELDS(aimIK, lookAtIk)
    STATE(enemyItem)
    METHODS(SetTarget, RemoveTarget, SetIkStatus)
}
DESCRIBE(QuistamEnter::HitChangeColor, engine::Component) {
    FIELDS(obj, materialList, time1)
    STATE(change, colorId, time2)
    METHODS(ChangeBool, changeColor2)
}
DESCRIBE(QuistamEnter::EnemyItem, QuistamEnter::Unit) {
    FIELDS(_hitColor, _mesh, matIndex, hpShow, BossHead, gunAnima, animaList, Head, rotate, shoot, enemyAimControl)
    STATE(enemyType, offset, _index, animator_enemy, modelTrs, bloodInject, uiTalkItem, hp, isRota, isPlay, isIn, isOut, isCut, isHit)
    STATE(isHited, isShow, isGetTarget, inTime, _t)
    METHODS(Info, OnEnemyWound, IsInView)
}
DESCRIBE(QuistamEnter::EnemyPool, engine::Component) {
    FIELDS(enemyPrefabList)
    STATE(createEnemyList)
    STATIC_ALIAS(_instance, instance)
    METHODS(CreateOne, DesObjAll)
}

namespace QuistamEnter {

void Unit::restore() {
    object->SetActive(false);
    Destroy(object);
}

// ---- the aim ---------------------------------------------------------------------------------------------------------------------

void EnemyAimControl::SetTarget(Ref<Transform> target) {
    if (target)
        if (auto chest = target->Find("Hips/Chest")) target = chest;  // a figure stands on its origin
    for (auto& solver : {aimIK, lookAtIk})
        if (solver) solver->target = target;
}

void EnemyAimControl::SetIkStatus(int status) {
    if (status != 0 && status != 1) return;
    for (auto& solver : {aimIK, lookAtIk})
        if (solver) solver->enabled(status == 1);
    if (!enemyItem) return;
    enemyItem->isHited = status == 0;
    if (status == 0) {
        if (enemyItem->enemyType == EnemyType::Boss) enemyItem->_t = 0;
        return;
    }
    if (enemyItem->enemyType == EnemyType::Normal) enemyItem->_t = 1.2f;  // he fires at once, if he still may
    if (auto animator = enemyItem->animator_enemy) animator->speed = 1;
    if (enemyItem->uiTalkItem) enemyItem->uiTalkItem->OnDGPlay();
}

void EnemyAimControl::OnEnable() {
    for (auto& solver : {aimIK, lookAtIk})
        if (solver) solver->enabled(true);
    RemoveTarget();
}

void HitChangeColor::changeColor2() {
    if (colorId >= materialList.count()) return;
    for (auto& part : obj) part->sharedMaterial(materialList[colorId]);
}
void HitChangeColor::Update() {
    if (!change) return;
    colorId = ++time2 <= time1 ? 1 : 0;
    changeColor2();
    if (colorId) return;
    time2 = 0;
    change = false;
}

// ---- someone ---------------------------------------------------------------------------------------------------------------------

void EnemyItem::OnEnable() {
    modelTrs = transform->Find("Model");
    const auto blood = transform->Find("jianxue_Con");
    bloodInject = blood ? blood->object : nullptr;
}

void EnemyItem::restore() {
    if (uiTalkItem) uiTalkItem->restore();
    Unit::restore();
}

void EnemyItem::Info(EnemyType type, int looks, int hitPoints, bool) {
    const auto& game = *GameInfo::instance;
    enemyType = type;
    hp = type == EnemyType::Hostage ? 1 : std::max(hitPoints, 1);
    offset = 0.5f / float(hp);
    if (hpShow) hpShow->material()->mainTextureOffset({});
    if (bloodInject) bloodInject->SetActive(false);
    const auto wear = [&](const List<Ref<Material>>& all, int which) {
        for (auto& part : _mesh) part->sharedMaterial(all[which]);
    };
    if (type == EnemyType::Hostage) {
        constexpr int FirstHostage = 11;
        const int k = Random::Range(0, game.material_Hostage.count());
        if (!_mesh.empty()) wear(game.material_Hostage, k);
        matIndex = FirstHostage + k;
    } else if (type == EnemyType::Boss) {
        Player::instance->bossAnima = gunAnima;
        if (BossHead) BossHead->Stop();
        _hitColor->changeColor2();
    } else {
        matIndex = Clamp(looks, 0, game.enemyMat.count() - 1);
        if (!_mesh.empty()) wear(game.enemyMat, matIndex);
        _hitColor->materialList = {game.enemyMat[matIndex], game.enemyMat_bai[matIndex]};
        _hitColor->changeColor2();
    }
    if (auto body = GetComponent<RigidBody>()) {
        body->isKinematic(true);
        body->useGravity(false);
    }
    if (type == EnemyType::Hostage) return;
    if (!enemyAimControl) enemyAimControl = modelTrs->GetComponentInChildren<EnemyAimControl>();
    enemyAimControl->enemyItem = this;
    animator_enemy = enemyAimControl->GetComponent<Animator>();
    enemyAimControl->RemoveTarget();
}

// The player has come near: a gunman moves, and a boss goes on with his next trick.
void EnemyItem::Wake() {
    if (enemyType != EnemyType::Normal) isHited = false;
    if (isPlay) return;
    isRota = isPlay = true;
    if (!gunAnima || animaList.empty()) return;
    gunAnima->Play(animaList[_index % animaList.count()]);
    if (enemyType != EnemyType::Normal) ++_index;
}

bool EnemyItem::IsInView(Vector3 worldPosition) {
    const auto camera = Player::instance->mainCamera;
    const Vector3 at = camera->WorldToViewportPoint(worldPosition);
    return at.x >= 0 && at.x <= 1 && at.y >= 0 && at.y <= 1 &&
           Vector3::Dot(worldPosition - camera->transform->position(), camera->transform->forward()) > 0;
}

void EnemyItem::TurnToPlayer() {
    const Vector3 to = Player::instance->transform->position();
    rotate->LookAt({to.x, rotate->position().y, rotate->position().z});
}

void EnemyItem::Fire() {
    PlaySound(SoundId::Sniper_Shoot);
    auto shot = BulletPool::instance->CreateOne(shoot->position(), 0);
    shot->bulletType = BulletType::Enemy;
    shot->transform->rotation(shoot->rotation());
}

void EnemyItem::Update() {
    constexpr float GunmanWaits = 1.2f, BossWaits = 1;
    const auto& player = *Player::instance;
    if (!player.gameStart || RunLayer::Paused()) return;
    const auto aimAtPlayer = [&] {
        if (!std::exchange(isGetTarget, true)) enemyAimControl->SetTarget(player._animator->transform);
    };
    const auto due = [&](float after) { return (_t += Time::fixedStep()) >= after; };
    if (enemyType == EnemyType::Normal) {
        TurnToPlayer();
        if (isIn) {
            ++inTime;
            if (!isGetTarget) LogInfo("敌人枪口指向玩家!");
            aimAtPlayer();
        }
        if (isIn && isOut && !isHited && due(GunmanWaits)) {
            if (hp > 0) {
                Fire();
                EffectPool::instance->CreateOne(shoot, shoot->right(), 2);
                EffectPool::instance->CreateOne(shoot, shoot->right(), 4);
            }
            isIn = isOut = false;
            _t = 0;
            LogInfo("============>>>");
        }
    } else if (enemyType == EnemyType::Boss) {
        if (isIn) {
            ++inTime;
            if (!isOut) TurnToPlayer();
        } else if (isRota) aimAtPlayer();
        if (isIn && isOut && due(BossWaits)) {
            if (!isHited && !isHit && isShow) {
                TurnToPlayer();
                if (auto& arm = enemyAimControl->aimIK) arm->Solve();  // or it would follow his turn only after the shot
                Fire();
                LogInfo("敌人射击..." + name());
            }
            isOut = isCut = isHit = isIn = isPlay = Player::instance->isBossJump = false;
            _t = 0;
        }
    }
    isShow = IsInView(transform->position());
}

void EnemyItem::OnEnemyWound(const std::string& who) {
    const auto has = [&](const char* part) { return who.find(part) != who.npos; };
    enemyAimControl->SetIkStatus(0);
    if (has("Boss") || has("Stand")) {
        animator_enemy->Play("woundNew", -1, 0);
        animator_enemy->speed = 1.5f;
    } else if (has("Slant")) animator_enemy->Play("woundSlant", -1, 0);
    else if (has("Hang")) animator_enemy->Play("woundHang", -1, 0);
    animator_enemy->Advance(0);
}

// ---- all of them -----------------------------------------------------------------------------------------------------------------

Ref<EnemyItem> EnemyPool::CreateOne(Vector3 position, Quaternion rotation, const std::string& name, EnemyType enemyType, int textureIndex,
                                    int hp, bool isPlay) {
    const auto found = std::ranges::find_if(enemyPrefabList, [&](auto& original) { return original->name() == "Enemy" + name; });
    if (found == enemyPrefabList.end()) throw Error(Format("there is no \"Enemy{}\"", name));
    auto enemy = Make<EnemyItem>(*this, *found, position, rotation);
    enemy->Info(enemyType, textureIndex, hp, isPlay);
    createEnemyList.Add(enemy);
    return enemy;
}

Ref<EnemyItem> EnemyPool::CreateAt(Ref<Transform> place, const std::string& name) {
    const auto choice = place->GetComponent<EnemyChoose>();
    return CreateOne(place->position(), place->rotation(), name, choice->enemyType, choice->textureIndex, choice->_hp, choice->isPlay);
}

bool EnemyPool::AnyAlive() const {
    return std::ranges::any_of(createEnemyList, [](auto& enemy) { return enemy && !enemy->dying(); });
}

}
