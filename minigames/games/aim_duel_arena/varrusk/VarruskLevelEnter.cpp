#include "minigames/games/aim_duel_arena/varrusk/VarruskLevelEnter.h"
#include "engine/animation/animator.h"
#include "engine/animation/tween.h"
#include "engine/draw/screen.h"
#include "minigames/games/aim_duel_arena/varrusk/Effects.h"
#include "minigames/games/aim_duel_arena/varrusk/Enemy.h"
#include "minigames/games/aim_duel_arena/varrusk/GameData.h"
#include "minigames/games/aim_duel_arena/varrusk/LevelPieces.h"
#include "minigames/games/aim_duel_arena/varrusk/WeaponFire.h"

using namespace engine;

DESCRIBE(Varrusk::VarruskLevelEnter, Component) {
    FIELDS(levelTitle, gunUI, levelParent, blackMask, startTip, tempCamera, tempMainCamera, tempCanvas, guideTrans, winEffect,
           attackWallEffect, attackPeopleEffect, attackOtherEffect, addBloodMask, windEffect, explosionPutEffect, locateImgList,
           explosionEffect, textTipPrefab, launchEffPrefab, gunHurtMat, gunAddMat, enemyBullet, shellPrefab, perTotalCount, addTime,
           blackTime)
    STATE(btnNames, bulletCount, reloadTrans, clearTrans, gunHp, gunMaxHp, gunCurrHp, Gun, putTrans, originOrthographicSize, totalCount,
          leftCount, levelId, GunId, hitCount, enemyLoadDic, startFlag, loader, tempLevelObj, abPath, directionList, enemyList, boardList,
          gunDefaultMat, equipFlag, slowRecoverEquip, gameFlag, enemyPathList)
    VIEWS(Ins)
    METHODS(Init, LoadAB, GetGunId, InitGun, InitEnemy, DelaySet, GameStart, ShowGuide, HideGuide, ClickFire, DealyEquip, DelayEquipOver,
            TriggerGun, GunChangeMaterial, GunDefaultMaterial, RemoveEnemy, RemoveBoard, RemoveDirction, GetAroundEnemy, MaskOperation,
            GetGun, IsStart, GameFail, DelayFail, GameSuccess, WorldToRect, IsInScreen, SetLocate, TextTip, BulletShell, EnemyLaunchBullet,
            LaunchEffect, ExplosionEffect, AttackPeople, AttackWall, AttackOther)
    ORDER(1)  // its marks stand where the camera has gone
}
DESCRIBE(Varrusk::LevelPut, Component) { FIELDS(gunPutTrans, gunInitPos) }
DESCRIBE(Varrusk::ResourceMgr, Component) { FIELDS(prefabList) }

namespace Varrusk {

constexpr float PhysicsStep = 0.01f;  // slow motion must be reached within its short window
constexpr int GuidedLevels = 2;
constexpr float DesignWidth = 750, DesignHeight = 1334;

// ---- building ------------------------------------------------------------------------------------------------------------------

VarruskLevelEnter::VarruskLevelEnter() {
    for (auto name : {"enemy1", "enemy2", "enemy3", "boss1", "boss2", "boss3"})
        enemyPathList.Add(Format("dezororevo/varrusk/art/prefabs/{}.prefab", name));
}

// The entry puts the engine's settings back.
void VarruskLevelEnter::Awake() {
    WithIns::Awake();
    Pace(1);
    EventMgr::RegisterEvent("ClickFire", {this, &VarruskLevelEnter::ClickFire});
    EventMgr::RegisterEvent("TriggerGun", {this, &VarruskLevelEnter::TriggerGun});
    int gun = LayerByName("L13"), enemy = LayerByName("L14");
    Physics::IgnoreLayerCollision(gun, enemy);
    Physics::IgnoreLayerCollision(gun, gun);
    Physics::gravity({0, -15, 0});
}
void VarruskLevelEnter::OnDestroy() {
    EventMgr::DelEventAll();
    ObjectPool::Instance().Clear();
}

void VarruskLevelEnter::Init(int level, const kits::ActionTable& actions, Ref<Template> content, tq::Loader load) {
    loader = std::move(load);
    btnNames = actions;
    levelId = level;
    GunId = GameData::levelData[levelId - 1].GunId;
    tempLevelObj = Instantiate(content, levelParent);
    tempLevelObj->transform->localPosition(Vector3::zero);
    levelTitle->text(std::to_string(levelId));
    CallLater("DelaySet", 1);
    ShowGuide();
    float height = float(Screen::height) * DesignWidth / float(Screen::width);
    originOrthographicSize = tempMainCamera->orthographicSize *= std::max(1.f, height / DesignHeight);
}

void VarruskLevelEnter::LoadAB(const std::string& path, Callback<void(Ref<Object>)> f) { loader(path, std::move(f)); }

// An enemy that was shot within the first second is not counted any more.
void VarruskLevelEnter::DelaySet() {
    enemyList = levelParent->GetComponentsInChildren<Enemy>();
    directionList = levelParent->GetComponentsInChildren<Direction>();
    boardList = tempLevelObj->GetComponentsInChildren<Board>();
    listed_ = true;
    if (std::erase_if(enemyList, [](auto& e) { return e->deadFlag; })) ChangeBoards();
}

void VarruskLevelEnter::ShowGuide() { guideTrans->SetActive(levelId <= GuidedLevels); }

void LevelPut::Awake() {
    if (gunPutTrans) Root()->putTrans = gunPutTrans;
    Root()->InitGun(Root()->GunId, gunInitPos->position());
}

void VarruskLevelEnter::InitGun(int gunLv, Vector3 position) {
    int model = gunLv == 3 || gunLv == 5 ? 1 : gunLv == 4 ? 2 : gunLv;
    VarruskEnter::Instance()->LoadTemplate(Format("{}{}.prefab", abPath, model), [this, gunLv, position](auto prefab) {
        Gun = Instantiate(prefab, levelParent);
        Gun->name(prefab->name());
        Gun->transform->position(position);
        Gun->transform->localScale(Vector3::one);
        Gun->template GetComponent<WeaponFire>()->level = gunLv;
        FixedFollowCamera::Ins()->target = Gun->transform;
        gunDefaultMat = GunModel()->child(0)->template GetComponentInChildren<Renderer>()->sharedMaterial();
        GameStart();
    });
}

void VarruskLevelEnter::GameStart() {
    totalCount = GameData::levelData[levelId - 1].TotalCount - perTotalCount;
    leftCount = perTotalCount;
    reloadTrans = gunUI->Find("reload");
    clearTrans = gunUI->Find("clear");
    gunHp = gunUI->child(1);
    bulletCount = gunUI->child(0)->GetComponentInChildren<Text>();
    ShowBullets();
}

void VarruskLevelEnter::InitEnemy(int enemyType, Vector3 position, int hpValue, int lv, Vector2 moveArea, Ref<SceneObject> destroyBlock) {
    auto& path = enemyPathList[enemyType - 1];
    auto build = [=, this](Ref<Template> prefab) {
        auto enemy = Instantiate(prefab, levelParent);
        enemy->transform->position({position.x, position.y, -0.04f});
        enemy->transform->localScale(Vector3::one);
        enemy->GetComponent<Enemy>()->Init(lv, hpValue, moveArea, destroyBlock, enemyType);
    };
    if (enemyLoadDic.contains(path)) return build(enemyLoadDic[path]);
    waiting_[path].Add(build);
    if (waiting_[path].count() > 1) return;  // it is on its way, or missing
    VarruskEnter::Instance()->LoadTemplate(path, [this, path](auto prefab) {
        enemyLoadDic[path] = prefab;
        for (auto& one : std::exchange(waiting_[path], {})) one(prefab);
    });
}

// ---- every frame ---------------------------------------------------------------------------------------------------------------

static bool Paused() { return VarruskEnter::Instance()->State() == tq::GAME_STATE::PAUSE; }

// Physics keeps its steps a second, or all would jerk in slow motion.
void VarruskLevelEnter::Pace(float timeScale) {
    pace_ = timeScale;
    unpaced_ = Paused();
    if (unpaced_) return;
    Time::timeScale(timeScale);
    Time::fixedStep(PhysicsStep * timeScale);
}

void VarruskLevelEnter::Update() {
    if (Paused()) return;
    if (unpaced_) Pace(pace_);
    if (!slowRecoverEquip) return;
    Pace(std::min(Time::timeScale() + addTime, 1.f));
    slowRecoverEquip = Time::timeScale() < 1;
}

void VarruskLevelEnter::LateUpdate() {
    if (!Gun) return;
    Vector3 p = Gun->transform->position();
    WorldToRect({p.x, p.y + 2, 0}, gunUI);
    SetLocate();
}

// ---- ammunition ----------------------------------------------------------------------------------------------------------------

void VarruskLevelEnter::ShowBullets() { bulletCount->text(Format("{}/{}", leftCount, totalCount)); }

// The gun hears the same tap after this: its last bullet still flies.
Value VarruskLevelEnter::ClickFire(List<Value>) {
    if (!bulletCount) return {};  // the gun is still loading
    startFlag = true;
    if (equipFlag) return {};
    if (putTrans) Destroy(putTrans->object);
    startTip->SetActive(false);
    --leftCount;
    ShowBullets();
    if (leftCount >= 1) return {};
    EventMgr::ExecuteEvent("AimOver");
    if (totalCount >= 1) {
        DealyEquip();
    } else {
        Pace(1);
        GameFail();
        EventMgr::DelEvent("ClickFire");
    }
    return {};
}

void VarruskLevelEnter::DealyEquip() {
    equipFlag = true;  // at once: a second finger would throw away another magazine
    StartRoutine(Reload());
}
Routine VarruskLevelEnter::Reload() {
    co_await NextFrame();
    EventMgr::ExecuteEvent("Equip", {true});
    reloadTrans->object->SetActive(true);
    PlaySound(SoundType::Reload);
    if (gameFlag) Pace(0.4f);
    CallLater("DelayEquipOver", 0.2f);
}

void VarruskLevelEnter::DelayEquipOver() {
    if (!gameFlag) return;
    slowRecoverEquip = true;
    reloadTrans->object->SetActive(false);
    equipFlag = false;
    EventMgr::ExecuteEvent("Equip", {false});
    leftCount = std::max(std::min(totalCount, perTotalCount), 0);
    totalCount = std::max(totalCount - perTotalCount, 0);
    if (totalCount == 0) gunUI->Find("LowAmmo")->object->SetActive(true);
    ShowBullets();
}

// ---- health --------------------------------------------------------------------------------------------------------------------

Value VarruskLevelEnter::TriggerGun(List<Value> values) {
    int change = Given<int>(values, 0);
    gunCurrHp = std::min(gunMaxHp, gunCurrHp + change);
    GunChangeMaterial(change < 0, false);
    if (change < 0) {
        PlaySound(SoundType::GunHurt, Gun ? Gun->transform : nullptr);
        CallLater("GunDefaultMaterial", 0.2f);
    } else {
        PlaySound(SoundType::Heal);
        CallLater("GunDefaultMaterial", 0.4f);
        Tweens::Sequence()
            .Append(Tweens::ColorTo(addBloodMask, {0, 1, 0, 0.2f}, 0.2f))
            .Append(Tweens::ColorTo(addBloodMask, {0, 1, 0, 0}, 0.2f));
    }
    if (gunCurrHp < 1) {
        GameFail();
        EventMgr::DelEvent("TriggerGun");
    }
    Vector3 size = gunHp->child(0)->localScale();
    gunHp->child(0)->localScale({float(gunCurrHp) / float(gunMaxHp), size.y, size.z});
    return {};
}

Ref<Transform> VarruskLevelEnter::GunModel() const { return Gun->GetComponentInChildren<Animator>(true)->transform; }

void VarruskLevelEnter::GunChangeMaterial(bool hurtFlag, bool defaultFlag) {
    if (!Gun) return;
    for (auto& part : GunModel()->children())
        if (auto skin = part->GetComponentInChildren<Renderer>())
            skin->sharedMaterial(defaultFlag ? gunDefaultMat : hurtFlag ? gunHurtMat : gunAddMat);
}

// ---- enemies and boards --------------------------------------------------------------------------------------------------------

void VarruskLevelEnter::RemoveEnemy(Ref<Enemy> enemy) {
    enemyList.Remove(enemy);
    if (listed_) ChangeBoards();
}

// Those with no enemy left above them open the way.
void VarruskLevelEnter::ChangeBoards() {
    for (auto& board : List<Ref<Board>>(boardList)) {
        auto above = [&](const Ref<Enemy>& e) { return e && e->transform->position().y > board->transform->position().y; };
        if (std::ranges::none_of(enemyList, above)) board->ChangeBoardType();
    }
    if (!enemyList.empty()) return;
    clearTrans->object->SetActive(true);
    Tweens::DelayedCall(2, [banner = clearTrans->object] { banner->SetActive(false); }).SetTarget(clearTrans);
    HideArrows();
}

void VarruskLevelEnter::HideArrows() {
    for (auto& arrow : locateImgList) arrow->object->SetActive(false);
}

void VarruskLevelEnter::RemoveDirction() {
    for (auto& zone : directionList) zone->followX = false;
}

List<Ref<Transform>> VarruskLevelEnter::GetAroundEnemy(Vector3 point, float distance) const {
    List<Ref<Transform>> near;
    for (auto& e : enemyList)
        if (e && Vector3::Distance(e->transform->position(), point) < distance) near.Add(e->transform);
    return near;
}

void VarruskLevelEnter::MaskOperation(bool darken) {
    if (std::exchange(dark_, darken) == darken) return;  // asked for in every frame, it must not begin anew
    auto skin = blackMask->material();
    Tweens::KillTarget(skin);
    Tweens::ColorTo(skin, Color(0.15f, 0.15f, 0.15f, darken ? 0.95f : 0), blackTime).SetUnscaled();
}

// ---- the end -------------------------------------------------------------------------------------------------------------------

// The gun breaks, in slow motion if it was on: the result then takes its time, too.
void VarruskLevelEnter::GameFail() {
    if (!gameFlag) return;
    MaskOperation(false);
    GunChangeMaterial(false, true);
    PlaySound(SoundType::GunSplit);
    gameFlag = false;
    EventMgr::DelEvent("ClickFire");  // a broken gun shoots no more; the tap that has emptied it still does
    gunUI->object->SetActive(false);
    HideArrows();
    if (Gun) {
        auto model = GunModel();
        Gun->SetActive(false);
        auto broken = Instantiate(model->object, model->position(), model->rotation(), transform);
        broken->GetComponent<Animator>()->enabled(false);
        for (auto& part : broken->transform->children()) {
            (part->childCount() ? part->child(0) : part)->object->AddComponent<BoxCollider>();
            auto body = part->object->AddComponent<RigidBody>();
            body->constraints(Freeze::PositionZ);
            body->AddForce(Vector3::up * 5, ForceMode::Impulse);
        }
        FixedFollowCamera::Ins()->target = broken->transform->child(0);
    }
    Gun = nullptr;
    CallLater("DelayFail", 1);
}

void VarruskLevelEnter::DelayFail() {
    FixedFollowCamera::Ins()->target = nullptr;
    PlaySound(SoundType::Fail);
    kits::RunAction(btnNames, "Fail");
}

void VarruskLevelEnter::GameSuccess() {
    if (!gameFlag) return;
    FixedFollowCamera::Ins()->target = nullptr;
    Gun = nullptr;
    gunUI->object->SetActive(false);
    Vector3 eye = tempMainCamera->transform->position();
    winEffect->transform->position({eye.x, eye.y + 8, 0});
    winEffect->SetActive(true);
    PlaySound(SoundType::Success, winEffect->transform);  // a last shot would break it off
    gameFlag = false;
    slowRecoverEquip = true;  // a reload under way won't end any more
    kits::RunAction(btnNames, "Finish");
}

}
