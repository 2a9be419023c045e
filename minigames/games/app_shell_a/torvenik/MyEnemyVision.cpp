#include "minigames/games/app_shell_a/torvenik/MyEnemyVision.h"
#include "minigames/games/app_shell_a/torvenik/AIEnemy.h"
#include "minigames/games/app_shell_a/torvenik/RunDlg.h"
#include "minigames/games/app_shell_a/torvenik/ScenesInfo.h"

DESCRIBE(TorvenikEnter::MyEnemyVision, engine::Component) {
    FIELDS(index, aiEnemy, playerControl, target, vision_angle, vision_range, obstacle_mask, precision, refresh_rate)
    STATE(testPlayerBool)
    METHODS(Init)
}
DESCRIBE(TorvenikEnter::OtherItem, engine::Component) {
    FIELDS(anim, rotateBool, rotateObj, rotateS)
    STATE(aiEnemyId, enemyId, reward, beHitBool)
    METHODS(Init, XiangZiOpen, TongPoSui)
}

namespace TorvenikEnter {

// ---- the fan ---------------------------------------------------------------------------------------------------------------------

// From the right to the left, added up in single precision.
List<float> MyEnemyVision::Angles() const {
    List<float> angles;
    const float half = std::nearbyint(vision_angle / 2);
    const float step = Clamp(vision_angle / float(std::max(precision, 1)), 0.01f, std::max(half, 0.01f));
    for (float c = -half; c <= half; c += step) angles.Add(c);
    return angles;
}

static Vector3 Along(float c) { return {std::cos((c + 90) * DegToRad), 0, std::sin((c + 90) * DegToRad)}; }

void MyEnemyVision::OnEnable() {
    isCanKill = !playerControl || AppData::instance().teaching != 2;
    if (!isCanKill) LogInfo("角色--教学2");
    Init();
}

void MyEnemyVision::Init() {
    mesh = GetComponent<MeshFilter>();
    testPlayerBool = false;
    ways_.clear();
    for (float c : Angles()) ways_.Add(Along(c));
    if (playerControl || !mesh) return;
    List<Vector3> corners{{}};
    List<int> triangles;
    for (const Vector3 way : ways_) corners.Add(way * vision_range);
    for (int k = 1; k < ways_.count(); ++k) triangles.AddRange(List<int>{0, k + 1, k});
    const auto fan = New<Mesh>();
    const size_t count = corners.size();
    fan->vertices(std::move(corners));
    fan->triangles(std::move(triangles));
    fan->normals({count, Vector3::up});
    fan->uv({count, Vector2()});
    fan->bounds({{}, Vector3(2, 0.1f, 2) * vision_range});
    mesh->mesh(fan);
}

void MyEnemyVision::OnDisable() {
    if (mesh && !playerControl) mesh->mesh(nullptr);
}

void MyEnemyVision::LateUpdate() {
    timer += Time::frameTime();
    if (!target) return;
    transform->SetPlace(target->position(), target->rotation());
    if (timer <= refresh_rate || PlayerControl::instance->stopBool) return;
    timer = 0;
    testPlayerBool = false;
    Look();
    if (aiEnemy) aiEnemy->testPlayerBool = testPlayerBool;
}

// Only a drawn fan needs to know the walls, and only one near the hero need look for him.
void MyEnemyVision::Look() {
    const Vector3 from = transform->position();
    const Quaternion turn = transform->rotation();
    const auto hero = PlayerControl::instance;
    const bool looks = playerControl || Vector3::Distance(from, hero->moveObj->position()) < vision_range + 2;
    const bool draws = !playerControl && mesh && mesh->sharedMesh;
    List<Vector3> corners{{}};
    for (const Vector3 along : ways_) {
        const Vector3 way = turn * along;
        if (draws) {
            const auto wall = Physics::Raycast(from, way, vision_range, obstacle_mask, Triggers::Ignore);
            corners.Add(along * (wall ? wall.distance : vision_range));
        }
        if (!looks) continue;
        const auto seen = Physics::Raycast(from, way, vision_range);
        if (!seen) continue;
        if (aiEnemy && MeetsHero(seen)) Notice();
        if (playerControl) {
            if (playerControl->dieBool) return;
            Strike(seen);
        }
        if (index == 2 && seen.collider->object->tag == "Player") testPlayerBool = true;
    }
    if (draws && corners.count() == mesh->sharedMesh->vertexCount()) mesh->sharedMesh->vertices(std::move(corners));
}

// ---- a guard sees the hero -------------------------------------------------------------------------------------------------------

bool MyEnemyVision::MeetsHero(const RaycastHit& seen) const {
    const auto trigger = seen.collider->object->tag == "Player" ? seen.collider->GetComponent<PlayerTrigger>() : nullptr;
    if (!trigger || aiEnemy->jumpIng || aiEnemy->dieBool) return false;
    const auto& hero = *trigger->playerControl;
    return hero.gameStart && !hero.invincible && !hero.dieBool;
}

void MyEnemyVision::Notice() {
    if (AppData::instance().teaching == 2) {
        RunDlg::instance->ShowTeach(true);
        PlayerControl::instance->gameStart = false;
        PlayerControl::instance->invincible = true;                // no harm is done, and he gets away once he has read it
        PlayerControl::instance->myEnemyVision->isCanKill = true;  // else he slides on right through the guard
        aiEnemy->PlayAnim(aiEnemy->atkAnimName, true);
    } else if (aiEnemy->Kind() == AiEnemyId::aiEnemy16) aiEnemy->Blast();
    else {
        aiEnemy->StartTimeAttack();
        testPlayerBool = true;
    }
}

// ---- the hero strikes ------------------------------------------------------------------------------------------------------------

Routine MyEnemyVision::CanKillSoon() {
    co_await Seconds(0.2f);
    isCanKill = true;
}

void MyEnemyVision::Strike(const RaycastHit& reached) {
    const auto body = reached.collider->object;
    if (body->tag != "AIEnemy") return;
    if (!isCanKill) {
        StartRoutine(CanKillSoon());
        return;
    }
    if (Vector3::Distance(body->transform->position(), playerControl->moveObj->position()) > playerControl->visionDes) return;
    const auto parent = body->transform->parent();
    if (const auto guard = parent ? parent->GetComponent<AIEnemy>() : nullptr; guard && guard->beHitBool) StrikeGuard(*guard);
    if (const auto item = body->GetComponent<OtherItem>(); item && item->beHitBool) Break(item);
}

void MyEnemyVision::StrikeGuard(AIEnemy& guard) {
    constexpr float Blow = 1000;
    auto& hero = *playerControl;
    guard.beHitBool = false;
    hero.Attack();
    guard.ReduceBloodVolume(Blow, true);
    if (hero.skill_6 <= 0) return;
    hero.bloodVolume = std::min(hero.bloodVolume + std::ceil(hero.skill_6 * hero.attackNum), hero.maxbloodVolume);
    hero.healthBar->Set(hero.maxbloodVolume, hero.bloodVolume);
    hero.Hp();
    EfPool::instance->CreateItem(Ef::Heal, hero.attackHitPoint->position(), hero.moveObj);
}

void MyEnemyVision::Break(Ref<OtherItem> item) {
    PlaySound(SoundId::PoSui);
    item->beHitBool = false;
    playerControl->Attack();
    const auto kind = AiEnemyId(item->aiEnemyId);
    const Vector3 at = item->transform->position();
    if (kind != AiEnemyId::XiangZi) LogInfo("板子直接破碎...");
    ScenesInfo::instance->AddKillEnemy();
    EfPool::instance->CreateItem(Ef::Debris, at);
    if (kind == AiEnemyId::banzi) EfPool::instance->CreateItem(Ef::BoardDebris, at);
    if (kind == AiEnemyId::Tong) EfPool::instance->CreateItem(Ef::BarrelDebris, at);
    Destroy(item->object);
    if (!playerControl->moveBoolIng) playerControl->TestGameOver();  // no slide's end will ask
}

// ---- breakable targets -----------------------------------------------------------------------------------------------------------

void OtherItem::Init(int) {
    beHitBool = true;
    if (rotateObj) rotateObj->localRotation(Quaternion::identity);
}

void OtherItem::Update() {
    if (rotateBool && rotateObj) rotateObj->Rotate({0, 0, rotateS * Time::frameTime()});
}

void OtherItem::XiangZiOpen() {
    PlaySound(SoundId::Reward);
    anim->Play("open");
}

}
