/*
 * Sets props, obstacles and monsters on the track as the hero comes near, taking them from pools.
 * While App::playerInited holds, each of the three managers goes through its parallel lists every
 * frame and generates the entries that lie in the window around the hero. An entry's index is
 * remembered, so that it appears once, and also becomes the object's name. ClearAll calls the
 * pools back and forgets the indices, after which the same lists can be set out again. BossManager
 * picks the visible boss and shows its hurt texts and effects.
 */
#include "minigames/games/races_and_runners/midrevanto/Spawners.h"
#include "engine/draw/camera.h"
#include "minigames/games/races_and_runners/midrevanto/Hero.h"

using namespace engine;

DESCRIBE(MiDrevanto::Prop, MiDrevanto::BaseUnit) { METHODS(Init) }
DESCRIBE(MiDrevanto::PropManager, Component) {
    FIELDS(originalBoardA, originalBoardB, originalProp, originLightSaber, originLightning, recycledNodesRoot, mdlList, posList,
           eulerAngleList, duringList, typeList)
    STATE(poolBoardA, poolBoardB, poolProp, poolLightSaber, poolLightning, generatedPropIdList)
    METHODS(Init, ClearAll, GenProp, Recycle)
}
DESCRIBE(MiDrevanto::Obstacle, MiDrevanto::BaseUnit) {
    FIELDS(dir)
    STATE(_enable)
    VIEWS(enable)
    METHODS(Init)
}
DESCRIBE(MiDrevanto::ObstacleManager, Component) {
    FIELDS(original, recycledNodesRoot, mdlList, typeList, eulerAngleYList, posList)
    STATE(pool, generatedObstacleIdList, recycledObstacleIdList, colliderSize, obstacleAngle)
    METHODS(Init, ClearAll, GenObstacle, Recycle)
}
DESCRIBE(MiDrevanto::MonsterManager, Component) {
    FIELDS(originalSmall, originalMiddle, recycledNodesRoot, posList, lvList, increasedNumList, typeList)
    STATE(poolSmall, poolMiddle, generatedMonsterIdList, recycledMonsterIdList)
    METHODS(Init, ClearAll, GenMonster, MonsterDie, Recycle)
}
DESCRIBE(MiDrevanto::BossManager, Component) {
    FIELDS(bosses, originHurtTxt, recycledNodesRoot, leftEffect, rightEffect, hitEffect)
    STATE(poolHurtTxt)
    METHODS(Init, ClearAll, setBoss, showHurtTxt, recycleHurtTxt, PlayHitEffect, PlayEffect)
}

namespace MiDrevanto {

// Distances along z from the hero: with the hero at 100, things between 95 and 160 count as near.
constexpr float Ahead = 60, Behind = -5;

// Only z matters; how far to the side a thing lies makes no difference. Negative means the hero
// has passed it.
static float FromHero(Vector3 place) { return place.z - App::hero->transform->position().z; }
static bool Near(Vector3 place) {
    const float d = FromHero(place);
    return d >= Behind && d <= Ahead;
}

// Takes one from the pool and puts it, asleep as yet, in its place.
static Ref<Transform> Put(ObjectPool& pool, const Ref<Transform>& manager, int idx, Vector3 at) {
    const auto thing = pool.Get();
    thing->name(Format("{}", idx));
    thing->SetParent(manager);
    // Set after the parent, so that the lists' positions hold as world positions wherever the
    // manager stands.
    thing->position(at);
    return thing;
}

// ---- props ---------------------------------------------------------------------------------------------------------------------

void PropManager::Awake() {
    poolBoardA = ObjectPool(originalBoardA);
    poolBoardB = ObjectPool(originalBoardB);
    poolProp = ObjectPool(originalProp);
    poolLightSaber = ObjectPool(originLightSaber);
    poolLightning = ObjectPool(originLightning);
    App::CountIn();
}
void PropManager::Update() {
    if (!App::playerInited) return;
    // Calls GenProp in every frame for all that is near; the index list there turns away what has
    // been set out already. One count serves all the lists, which relies on their equal length.
    for (int i = 0; i < typeList.count(); ++i)
        if (Near(posList[i])) GenProp(typeList[i], posList[i], duringList[i], eulerAngleList[i], i, false);
}
void PropManager::ClearAll() {
    for (auto* pool : {&poolBoardA, &poolBoardB, &poolProp, &poolLightSaber, &poolLightning}) pool->PutAll(recycledNodesRoot);
    // Without this no prop would come back on the next run, as its index would still count as
    // used.
    generatedPropIdList.clear();
}
// Decides for both directions, taking out and putting back, so a thing returns to the pool it came
// from. An unknown type has none, and callers skip it.
ObjectPool* PropManager::PoolOf(int type) {
    switch (type) {
    case BounceBoard: return &poolBoardA;
    case LeftBoard:
    case RightBoard: return &poolBoardB;
    case CrushPower:
    case ShieldPower: return &poolProp;
    case SaberPower: return &poolLightSaber;
    case LightningPower: return &poolLightning;
    default: return nullptr;
    }
}

// The index is recorded for good, until ClearAll: a prop that was picked up while still near is
// not put out a second time.
void PropManager::GenProp(int type, Vector3 pos, float during, Vector3 eulerAngles, int idx, bool) {
    auto* pool = PoolOf(type);
    if (!pool || generatedPropIdList.Contains(idx)) return;
    const auto thing = Put(*pool, transform, idx, pos);
    thing->object->SetActive(true);
    thing->GetComponent<Prop>()->Init(type, during);
    const auto play = [&](const char* state) { thing->object->GetComponentInChildren<Animator>()->Play(state); };
    // The boards play their default state, since a pooled one may have stopped in another. Crush
    // and shield share one pool and differ by mesh, with mdlList starting at CrushPower: that type
    // uses entry 0.
    if (type == BounceBoard) play("BounceBDefault");
    else if (type == LeftBoard || type == RightBoard) {
        play("BounceADefault");
        // Left and right boards are the same object; only the angles of the direction child tell
        // them apart.
        thing->Find("direction")->localEulerAngles(type == LeftBoard ? Vector3(-45, 90, -90) : Vector3(-45, -90, 90));
    } else if (type == CrushPower || type == ShieldPower)
        thing->object->GetComponentInChildren<MeshFilter>()->sharedMesh = mdlList[type - CrushPower];
    else LogInfo(type == SaberPower ? "获得光剑" : "获得闪电");
    thing->eulerAngles(eulerAngles);
    generatedPropIdList.Add(idx);
}
// Leaves the index in generatedPropIdList on purpose of the once-only rule, so the place stays
// empty for this run.
void PropManager::Recycle(Ref<Prop> prop) {
    if (auto* pool = PoolOf(prop->mType())) pool->Put(prop->transform, recycledNodesRoot);
}

// ---- obstacles -----------------------------------------------------------------------------------------------------------------

constexpr float LevelsLost = 10;
// Used for the motion as well as for showing the rail, so a new sliding type belongs in here.
constexpr bool Slides(int type) { return type == SlidingBlock || type == SlidingWheel || type == SlidingPillar; }

void Obstacle::Init(int type) {
    mType(type);
    _enable = true;
    mIncreasedValue(LevelsLost);
    // A reused obstacle may have been left off centre by its sliding. Its dir is not reset, so it
    // goes on in the direction it had.
    transform->localPosition({});
}
void Obstacle::Update() {
    constexpr float Reach = 2;
    const float dt = Time::frameTime();
    const bool right = dir == 1;
    if (Slides(mType())) {
        // Slides between -2 and 2 beside its parent at 3 units a second, about 1.33 seconds for a
        // full crossing.
        const float x = MoveTowards(transform->localPosition().x, right ? Reach : -Reach, 3 * dt);
        // At -2 this gives 1, to the right, and at 2 it gives 0. The value right was read above,
        // so the new direction takes effect in the next frame.
        if (std::abs(x) == Reach) dir = x < 0;
        transform->localPosition({x, 0, 0});
    }
    if (mType() != Wheel && mType() != SlidingWheel) return;
    // The plain wheel turns one way at 180 degrees a second; the sliding one turns with its
    // direction. From 350, a frame of 0.1 seconds gives 368, which is brought back to 8.
    const float turn = transform->localEulerAngles().y + (mType() == Wheel || right ? 180 : -180) * dt;
    transform->localEulerAngles({0, turn >= 360 ? turn - 360 : turn, 0});
}

void ObstacleManager::Awake() {
    pool = ObjectPool(original);
    App::CountIn();
}
void ObstacleManager::Update() {
    if (!App::playerInited) return;
    for (int i = 0; i < typeList.count(); ++i) {
        if (Near(posList[i])) GenObstacle(typeList[i], posList[i], i, false);
        // Obstacles are taken back as soon as they lie more than 5 behind. The second list makes
        // this happen once for each index, so the search by name isn't repeated every frame.
        if (FromHero(posList[i]) >= Behind || recycledObstacleIdList.Contains(i)) continue;
        recycledObstacleIdList.Add(i);
        // The name is the index that Put gave it; nothing is found if the obstacle was never set
        // out.
        if (const auto passed = transform->Find(Format("{}", i))) Recycle(passed);
    }
}
void ObstacleManager::ClearAll() {
    pool.PutAll(recycledNodesRoot);
    // Both lists have to go: the first would keep obstacles from appearing again, the second from
    // being taken back.
    generatedObstacleIdList.clear();
    recycledObstacleIdList.clear();
}

void ObstacleManager::GenObstacle(int type, Vector3 pos, int idx, bool) {
    if (generatedObstacleIdList.Contains(idx)) return;
    const auto thing = Put(pool, transform, idx, pos);
    thing->object->SetActive(true);
    thing->object->GetComponentInChildren<Obstacle>()->Init(type);
    thing->Find("rail")->object->SetActive(Slides(type));
    const auto shape = thing->Find("collider");
    shape->localEulerAngles(Vector3::one);
    // Types come in pairs that share a model and a collider size: 0 and 1 use model 0, 2 and 3
    // model 1, 4 and 5 model 2.
    const int model = type / 2;
    colliderSize = model == 0 ? Vector3(0.9f, 0.9f, 0.5f) : model == 1 ? Vector3(0.9f, 0.1f, 0.9f) : Vector3(0.93f, 0.93f, 3.6f);
    shape->GetComponent<MeshFilter>()->sharedMesh = mdlList[model];
    // The level file gives the turn about y alone; the -90 about x is the same for all obstacles.
    obstacleAngle = {-90, float(eulerAngleYList[idx]), 0};
    thing->eulerAngles(obstacleAngle);
    thing->object->GetComponentInChildren<BoxCollider>()->size(colliderSize);
    generatedObstacleIdList.Add(idx);
}

// ---- monsters ------------------------------------------------------------------------------------------------------------------

void MonsterManager::Awake() {
    poolSmall = ObjectPool(originalSmall);
    poolMiddle = ObjectPool(originalMiddle);
    App::CountIn();
}
void MonsterManager::Update() {
    if (!App::playerInited) return;
    for (int i = 0; i < lvList.count(); ++i)
        if (Near(posList[i])) GenMonster(lvList[i], increasedNumList[i], typeList[i], posList[i], i, false);
}
void MonsterManager::ClearAll() {
    for (auto* pool : {&poolSmall, &poolMiddle}) pool->PutAll(recycledNodesRoot);
    generatedMonsterIdList.clear();
    recycledMonsterIdList.clear();
}

// In edit mode the monster is set out without being compared to the hero's power; otherwise that
// happens right after Init, which has given it its level.
void MonsterManager::GenMonster(int lv, int increasedNum, int type, Vector3 pos, int idx, bool editMode) {
    if (generatedMonsterIdList.Contains(idx)) return;
    const auto thing = Put(IsMiddle(type) ? poolMiddle : poolSmall, transform, idx, pos);
    thing->Find("Level/Canvas")->GetComponent<Canvas>()->worldCamera(App::mainCamera->GetComponent<Camera>());
    thing->localScale(Vector3::one);  // one that was beaten may have been taken back in its flight
    thing->object->SetActive(true);
    thing->localEulerAngles({0, 180, 0});
    const auto monster = thing->GetComponent<Monster>();
    monster->Init(lv, increasedNum, type);
    if (!editMode) monster->ComparePower(App::hero->Power());
    generatedMonsterIdList.Add(idx);
}
// Starts the monster's end but does not return it to a pool; that is left to Recycle.
void MonsterManager::MonsterDie(Ref<Monster> monster, float diffX) {
    monster->enable(false);
    monster->PlayAnimator(diffX);
    monster->shadowGo->SetActive(false);
}
// Undoes what a beaten monster's flight may have changed, so that the next one drawn from the pool
// starts out clean. Types above MiddleFinal are reset too but go into neither pool.
void MonsterManager::Recycle(Ref<Monster> monster) {
    monster->transform->localScale(Vector3::one);
    monster->flying = false;
    monster->object->GetComponentInChildren<SkinnedMeshRenderer>(true)->sharedMaterial(monster->materials[0]);
    if (monster->mType() <= MiddleFinal) (IsMiddle(monster->mType()) ? poolMiddle : poolSmall).Put(monster->transform, recycledNodesRoot);
}

void BossManager::ClearAll() {
    // The pool is made at the first call and kept for later ones. showHurtTxt draws from it, so it
    // has to exist by then.
    if (!poolHurtTxt.item) poolHurtTxt = ObjectPool(originHurtTxt);
    poolHurtTxt.PutAll(recycledNodesRoot);
}
// An index outside the list switches all the bosses off.
void BossManager::setBoss(int idx) {
    for (int i = 0; i < bosses.count(); ++i) bosses[i]->SetActive(i == idx);
}
void BossManager::showHurtTxt(int value) {
    const auto text = poolHurtTxt.Get();
    text->object->SetActive(true);
    text->GetComponent<HurtTxt>()->toast(value);
}
void BossManager::PlayEffect() {
    leftEffect->Play();
    rightEffect->Play();
}

}
