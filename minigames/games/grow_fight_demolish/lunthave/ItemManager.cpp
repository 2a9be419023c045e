/*
 * Lays out the ground around the player and fills it with items, rivals and bursts of colour.
 * Entering a new plane makes PlaneChange list the cells to drop and to add, and InstantiatePlane
 * carries that out. The spawn points scatter slots, and each slot draws an item through ItemFor
 * when it comes near the screen and destroys it when it is far off again. SetRange has to run
 * before the first draw, or ItemFor finds no ranges.
 */
#include "minigames/games/grow_fight_demolish/lunthave/ItemManager.h"
#include "engine/draw/particles.h"
#include "engine/math/random.h"
#include "minigames/games/grow_fight_demolish/lunthave/Creatures.h"

using namespace engine;

DESCRIBE(Lunthave::FXDestroy, Component) { METHODS(ShowParticle, HideParticle) }
DESCRIBE(Lunthave::ItemManager, Component) {
    FIELDS(itemDistance, area_FX, area_Enemy, list_Food, list_Obs_S, list_Obs_M, list_Obs_L, list_Poison, list_Attack, list_Destroy)
    STATE(desFxList, enemyList, isFinalEnemy)
    STATIC_ALIAS(instance, Instance)
    METHODS(SetRange, GetDesFx, CreateEnemy)
}
DESCRIBE(Lunthave::ItemShow, Component) {
    STATE(go, isDestroy)
    METHODS(CreateItem, ItemDestroy)
}
DESCRIBE(Lunthave::ItemInstantiate, Component) { METHODS(Scatter) }
DESCRIBE(Lunthave::ItemPlane, Component) { FIELDS(isStartPanel, isNewCreate, location) }
DESCRIBE(Lunthave::ItemPlaneManager, Component) { STATE(curLocation) }

namespace Lunthave {

constexpr int Rolls = 1000;

void FXDestroy::ShowParticle(Color color) {
    auto particle = GetComponent<ParticleSystem>();
    particle->material()->color(color);
    object->SetActive(true);
    particle->Play();
    CallLater("HideParticle", 1.5f);
}

void FXDestroy::HideParticle() {
    ItemManager::Instance->desFxList.Add(this);
    object->SetActive(false);
}

// Turns the rates into rising upper bounds: 0.5 for food and 0.2 for the next list give 500 and
// 700, so a roll of 620 falls to the second. The running sum is rounded, not each rate, so
// rounding errors do not add up. The ranges point at the lists and see later changes to them.
void ItemManager::SetRange() {
    auto data = Game()->data;
    ranges_.clear();
    float sum = 0;
    auto add = [&](float rate, auto& items) { ranges_.Add({RoundToInt((sum += rate) * Rolls), &items}); };
    add(data->rate_Food, list_Food);
    add(data->rate_Obstacle_S, list_Obs_S);
    add(data->rate_Obstacle_M, list_Obs_M);
    add(data->rate_Obstacle_L, list_Obs_L);
    add(data->rate_Poison, list_Poison);
    add(data->rate_Attack, list_Attack);
    add(data->rate_Destroy, list_Destroy);
}

// The first bound that is not below the roll wins. A rate of 0 repeats the bound before it and so
// is not drawn.
Ref<SceneObject> ItemManager::ItemFor(int roll) const {
    for (auto [last, items] : ranges_)
        if (roll <= last) return items->empty() ? nullptr : (*items)[Random::Range(0, items->count())];
    return nullptr;
}

// The pool grows only when each burst made so far is still playing or waiting to be hidden.
Ref<FXDestroy> ItemManager::GetDesFx() {
    return desFxList.empty() ? Instantiate(Stock()->destroyFx, area_FX)->GetComponent<FXDestroy>() : desFxList.Take(0);
}

void ItemManager::Burst(Vector3 place, Color color) {
    auto effect = GetDesFx();
    effect->transform->SetPlace(place, Quaternion::identity);
    effect->ShowParticle(color);
}

void ItemManager::CreateEnemy(int level, bool isBoss) {
    auto player = Game()->player;
    const Vector2 direction = Random::InsideUnitCircle().normalized();
    // A ring around the player: direction (0.6, 0.8) at distance 8 gives an offset of 4.8 in x and
    // 6.4 in z.
    const Vector3 place = player->transform->position() + Vector3(direction.x, 0, direction.y) * Random::Range(7.5f, 8.5f);
    const List<List<Ref<SceneObject>>> families{Stock()->enemyPres_1, Stock()->enemyPres_2, Stock()->enemyPres_3, Stock()->enemyPres_4};
    auto original = families[player->ID - 1][isBoss ? 3 : Game()->data->StageOf(level)];
    auto enemy = Instantiate(original, place, Quaternion::identity, area_Enemy)->GetComponent<Enemy>();
    enemyList.Add(enemy->object);
    // Enemy::Start reads isBoss for size and speed, so these fields must be set before it runs.
    enemy->isBoss = isBoss;
    enemy->level = isBoss ? Game()->data->bossLevel : level;
}

// ---- slots ---------------------------------------------------------------------------------------------------------------------

void ItemShow::Update() {
    if (OylCameraManager::Instance->OffScreenBy(transform->position()) >= ItemMargin) {
        if (go) Destroy(std::exchange(go, nullptr));
        isDestroy = false;
    } else if (!go && !isDestroy) CreateItem();
}

// A draw without an item marks the slot as emptied. Otherwise Update would roll again in the next
// frame until something came, and the gaps in the rates would vanish.
void ItemShow::CreateItem() {
    if (auto item = ItemManager::Instance->ItemFor(Random::Range(1, Rolls + 1)))
        go = Instantiate(item, transform->position(), transform->rotation(), transform);
    else ItemDestroy();
}

void ItemInstantiate::Start() {
    const bool underTheEgg = GetComponentInParent<ItemPlane>()->isStartPanel && transform->localPosition() == Vector3::zero;
    if (!underTheEgg) CallLater("Scatter", 0.1f);
}

// Makes 5 to 7 points, drawing again while one lies too near another. The fiftieth draw for a
// point is taken even if it is too near, so the loop ends after 350 draws at most.
void ItemInstantiate::Scatter() {
    constexpr float Reach = 0.9f;
    constexpr int MostDraws = 50;  // for one point: those before it may have left no room
    List<Vector3> points;
    for (int count = Random::Range(5, 8), draws = 0; points.count() < count;) {
        const Vector3 point{Random::Range(-Reach, Reach), 0, Random::Range(-Reach, Reach)};
        auto near = [&](Vector3 taken) { return Vector3::Distance(taken, point) < ItemManager::Instance->itemDistance; };
        if (++draws == MostDraws || std::ranges::none_of(points, near)) {
            points.Add(point);
            draws = 0;
        }
    }
    for (Vector3 point : points) {
        auto slot = Instantiate(Stock()->itemShow, transform)->transform;
        slot->localPosition(point);
        slot->localEulerAngles({0, float(Random::Range(0, 360)), 0});
    }
}

// ---- planes --------------------------------------------------------------------------------------------------------------------

void ItemPlane::Start() {
    auto manager = GetComponentInParent<ItemPlaneManager>();
    if (isStartPanel) manager->curPlane = this;
    // Planes made by InstantiatePlane are entered in planeDict there; the others must enter
    // themselves here, with their location already set.
    if (!isNewCreate) manager->planeDict.try_emplace({location.x, location.y}, this);
    // Levels 1 to 12 take the first material and 37 to 48 the fourth; from 49 on the plane keeps
    // its own.
    if (int look = (Game()->levelID - 1) / 12; look < 4) GetComponent<MeshRenderer>()->material(Stock()->planeMats[look]);
}

void ItemPlane::OnTriggerEnter(Ref<Collider> other) {
    if (other->object->layer != LayerByName("L14")) return;
    if (auto manager = GetComponentInParent<ItemPlaneManager>(); manager->curPlane != Ref(this)) manager->PlaneChange(this);
}

void ItemPlane::InitPlane() {
    constexpr float Width = 10;
    transform->localPosition(Vector3(float(location.x), 0, float(location.y)) * Width);
    transform->localEulerAngles({0, 90 * float(Random::Range(0, 4)), 0});
}

void ItemPlaneManager::PlaneChange(Ref<ItemPlane> plane) {
    preLocation = std::exchange(curLocation, plane->location);
    curPlane = plane;
    GetLocationArray(curLocation - preLocation);
    InstantiatePlane();
}

void ItemPlaneManager::GetLocationArray(Vector2Int offset) {
    // Steps and cells are numbered as on a keypad. What a step leaves behind is what the opposite step brings.
    static constexpr std::string_view brought[] = {"74123", "123", "96321", "741", "", "963", "98741", "789", "78963"};
    // A jump of more than one cell leaves both lists empty, so no plane is made or removed.
    if (std::abs(offset.x) > 1 || std::abs(offset.y) > 1) return;
    auto cell = [](char key) { return Vector2Int((key - '1') % 3 - 1, (key - '1') / 3 - 1); };
    // A step from (0, 0) to (1, 0) gives 5. Its keys 963 add the column x = 2 around the new cell,
    // and those of the opposite step 3, 741, remove the column x = -1 around the old one.
    const int step = 4 + offset.x + 3 * offset.y;
    for (char key : brought[8 - step]) removeLocationList.Add(preLocation + cell(key));
    for (char key : brought[step]) addLocationList.Add(curLocation + cell(key));
}

void ItemPlaneManager::InstantiatePlane() {
    for (auto cell : std::exchange(removeLocationList, {}))
        if (auto left = planeDict.extract({cell.x, cell.y})) Destroy(left.mapped()->object);
    for (auto cell : std::exchange(addLocationList, {})) {
        // A missing cell gets an empty entry here, which the reference then fills; a plane that is
        // already there is kept.
        auto& plane = planeDict[{cell.x, cell.y}];
        if (plane) continue;
        plane = Instantiate(Stock()->itemPlanePre, transform)->GetComponent<ItemPlane>();
        plane->location = cell;
        plane->InitPlane();
    }
}

}
