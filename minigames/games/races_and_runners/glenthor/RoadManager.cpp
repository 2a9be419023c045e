/*
 * Builds the runner's path from the roads, breaks the roads up as he goes and settles the props on
 * them. CreateSplineComputer and SetDistanceFromStart give the tiles their distances along the
 * path; BrokenRoad compares these with the runner's own distance and swaps tiles for falling
 * shards. The gap between him and the break is kept in currentDis and copied to each road's _dis,
 * and he dies when it drops too far below zero. InitAllRoadSkinAndBrokenRoad has to run first, as
 * it fills roadArray and makes the shards.
 */
#include "minigames/games/races_and_runners/glenthor/RoadManager.h"
#include "engine/math/random.h"
#include "minigames/games/races_and_runners/glenthor/GlenthorManager.h"
#include "minigames/games/races_and_runners/glenthor/PlayerController.h"
#include "minigames/games/races_and_runners/glenthor/Props.h"

using namespace engine;

DESCRIBE(Glenthor::Road, Component) {
    FIELDS(xRange, ParticipatingRouteCalculation)
    VIEWS(EndPoint)
}
DESCRIBE(Glenthor::BrokenRoad, Glenthor::Road) {
    FIELDS(_timer, poSuiObj, distanceFromGameStartList)
    STATE(_dis, brokenroadList, playerController, midFowllow, childIndex)
    METHODS(InitList)
}
DESCRIBE(Glenthor::EndPoint, Glenthor::Road) {
    FIELDS(lh)
    STATE(triggered)
}
DESCRIBE(Glenthor::RoadManager, Component) {
    FIELDS(propParent, roadMatList, epslion)
    STATE(roadArray, currentDis, playerController, splineComputer, propList)
    VIEWS(Instance, IsInitialized, SplineComputer)
    METHODS(InitAllRoadSkinAndBrokenRoad, ResetAllProp, RemoveAllPropUpperThanRoad, RemoveAllPropbehindRoad)
    METHODS(CreateSplineComputer, SetDistanceFromStart, ZreoY)
    OVERLOAD(ChangeBrokenSpeed, void(float))
    OVERLOAD(ChangeBrokenSpeed, void(float, float))
}
DESCRIBE(Glenthor::LevelPropInfo, Component) {
    FIELDS(magmaPrefab, propStickPrefab, stonePrefab, speedRocketPrefab, posList, rotationList, countList)
    VIEWS(Instance, IsInitialized, propParent)
    METHODS(InitPropPos)
}

namespace Glenthor {

// Starts 1 above the place, so that something resting on the road or sunk a little into it still
// hits the surface. It sees layer L12 only and reaches 99 below the place.
static RaycastHit RoadBelow(Vector3 place) { return Physics::Raycast(place + Vector3::up, Vector3::down, 100, LayerMask({"L12"})); }

// ---- roads ---------------------------------------------------------------------------------------------------------------------

void BrokenRoad::InitList() {
    const auto game = GlenthorManager::Instance();
    playerController = game->playerController;
    midFowllow = game->midFowllow;
    const std::string kind = name();
    xRange = {-3, 3};
    // Half roads are wider and keep the _timer they were given; the others get theirs by name.
    if (kind.starts_with("Half")) xRange = {-6, 6};
    else _timer = kind.starts_with("Height") ? 0.02f : kind.starts_with("Bend") ? 0.01f : 0.03f;
    // Tiles count from child 1, their shards and distances from 0, so tile k belongs to entry k -
    // 1.
    childIndex = 1;
    brokenroadList.clear();
    for (int k = 1; k < transform->childCount(); ++k) {
        const auto tile = transform->child(k);
        // Hung beside the road and not under it, so that childCount still counts tiles only and
        // hiding the road doesn't hide its shards.
        const auto shards = Instantiate(poSuiObj, tile->position(), tile->rotation(), transform->parent());
        shards->SetActive(false);
        brokenroadList.Add(shards);
    }
}

void BrokenRoad::LateUpdate() {
    if (!midFowllow || GlenthorManager::Instance()->gameState == GameState::Ready) return;
    const int tile = childIndex;
    // Tiles without a distance don't break: with 5 children and 3 distances, tile 3 is the last to
    // go.
    if (tile >= transform->childCount() || tile > distanceFromGameStartList.count()) return;
    // With _dis at 5, a tile at 20 goes once he is past 25; with -2 it goes once he is past 18,
    // while still ahead of him. A road breaks at most one tile per frame.
    if (midFowllow->currentlength - distanceFromGameStartList[tile - 1] <= _dis) return;
    ++childIndex;
    Break(transform->child(tile), brokenroadList[tile - 1]);
}

// The top half of the pieces falls in any order, the others from above. The course times it, as this road may be hidden before.
void BrokenRoad::Break(Ref<Transform> tile, Ref<SceneObject> shards) {
    const auto course = RoadManager::Instance();
    tile->object->SetActive(false);
    shards->SetActive(true);
    // The pieces must have started by then; at 0.03 s apart that holds for up to 134 of them.
    M_Kit::NewDelay(course, 4, [shards] { shards->SetActive(false); });

    auto pieces = shards->transform->children();
    // Height decides, and z only between pieces of equal height; both run from large to small.
    std::ranges::stable_sort(pieces, std::greater(), [](auto& piece) {
        const Vector3 at = piece->localPosition();
        return std::pair(at.y, at.z);
    });
    const int half = pieces.count() / 2;
    // Each place swaps with one from itself onwards within the half, so no piece is lost or
    // doubled and the lower ones keep their order.
    for (int i = 0; i < half; ++i) std::swap(pieces[i], pieces[Random::Range(i, half)]);
    for (int i = 0; i < pieces.count(); ++i)
        M_Kit::NewDelay(course, _timer * float(i), [piece = pieces[i]] {
            // The piece may be gone when its delay ends. One that is out of view gets no push.
            if (piece && GlenthorManager::Instance()->IsInView(piece->position()))
                piece->object->NeedComponent<RigidBody>()->velocity({0, -10, 0});
        });
}

void EndPoint::OnCollisionEnter(const Collision& collision) {
    const auto runner = collision.collider->GetComponentInParent<PlayerController>();
    if (!runner || std::exchange(triggered, true)) return;
    M_Kit::NewDelay(this, 0.5f, [self = Ref(this), runner] {
        // A death within the half second after touching the end beats the win.
        if (runner->isDead) return;
        runner->PlayerWin(self);
        self->lh->Play();
    });
}

// ---- the course ----------------------------------------------------------------------------------------------------------------

void RoadManager::Awake() {
    MonoSingleton::Awake();
    splineComputer = object->NeedComponent<SplinePath>();
}

void RoadManager::InitAllRoadSkinAndBrokenRoad(int level) {
    // A path that already has points is kept, so after moving roads CreateSplineComputer has to be
    // called again.
    if (splineComputer->points().empty()) CreateSplineComputer();
    roadArray = GetComponentsInChildren<BrokenRoad>();
    // A snapshot: the two removals further down reach only the props that exist by now.
    propList = propParent->object->GetComponentsInChildren<Prop>();
    // Needs roadArray filled, as it hands the gap to each road. The next call ends any tween left
    // from before and holds the gap at 5.
    ChangeBrokenSpeed(5);
    ChangeBrokenSpeed(5, 3);
    playerController = GlenthorManager::Instance()->playerController;
    for (auto& road : roadArray) road->InitList();
    const auto skin = OfSkin(roadMatList, level);
    // Painted are only parts whose name starts with B, H, N or a small p. Without a skin for the
    // level the materials stay.
    for (auto& part : GetComponentsInChildren<Renderer>(true))
        if (skin && std::string_view("BHNp").find(part->name()[0]) != std::string_view::npos) part->sharedMaterial(skin);
}

void RoadManager::ResetAllProp() {
    for (auto& prop : propParent->children()) {
        const auto road = RoadBelow(prop->position());
        // With no road below, the prop stays where it is.
        if (!road) continue;
        const auto collider = prop->GetComponent<Collider>();
        // The height of the prop's origin above the bottom of its collider. With the origin at 2
        // and the bottom at 1.5 this is 0.5, so on a road at 1 the origin goes to 1.5 and the
        // bottom touches the road. Without a collider the origin itself is put on the road.
        const float raise = collider ? prop->position().y - collider->bounds().min().y : 0;
        prop->SetPlace(road.point + Vector3::up * raise, road.transform->rotation());
    }
    // A second pass, since the tile must be looked up from the new place, and a Prop may sit
    // deeper than the direct children moved above. Without a hit underGround keeps its value.
    for (auto& prop : propParent->object->GetComponentsInChildren<Prop>())
        if (const auto road = RoadBelow(prop->transform->position())) prop->underGround = road.object;
}

void RoadManager::Update() {
    // At -1.5 or less the road breaks that far ahead of him. In the air he is spared, but he dies
    // on landing if the gap is still as low.
    if (currentDis > -1.5f || GlenthorManager::Instance()->gameState != GameState::Gaming || !playerController->isOnGround) return;
    LogInfo("破碎追上");
    playerController->PlayerDead();
}

void RoadManager::ChangeBrokenSpeed(float distance) {
    currentDis = distance;
    for (auto& road : roadArray) road->_dis = distance;
}
void RoadManager::ChangeBrokenSpeed(float distance, float time) {
    // Only one tween may drive the gap. The new one starts from the present value: going from 5 to
    // -2 in 7 s it loses 1 a second and reaches the limit in Update after 6.5 s.
    tw.Kill();
    const Ref self(this);
    tw = Tweens::Value([self] { return self->currentDis; }, [self](float v) { self->ChangeBrokenSpeed(v); }, distance, time, self)
             .SetEase(Ease::Linear);
}

void RoadManager::RemoveAllPropUpperThanRoad(Vector3 position) {
    std::erase_if(propList, [&](auto& prop) {
        // The 0.3 also catches props whose origin lies a little below the road: for a road at 6,
        // one at 5.8 goes and one at 5.6 stays.
        const bool high = prop->transform->position().y >= position.y - 0.3f;
        if (high) prop->object->SetActive(false);
        return high;
    });
}
void RoadManager::RemoveAllPropbehindRoad(Vector3 position) {
    std::erase_if(propList, [&](auto& prop) {
        // Behind is judged by the world's z alone, with 1 to spare. These props fall instead of
        // vanishing, and leave the list at once.
        const bool behind = prop->transform->position().z <= position.z + 1;
        if (behind) prop->AddRig();
        return behind;
    });
}

// ---- its path ------------------------------------------------------------------------------------------------------------------

void RoadManager::CreateSplineComputer() {
    List<Vector3> points;
    const auto add = [&](Ref<Transform> place) {
        const Vector3 point = ZreoY(place->position());
        // Where a road starts at the end of the one before, the second point is dropped. It would
        // make a segment without a tile and upset the distances.
        if (points.empty() || (point - points.Last()).length() > epslion) points.Add(point);
    };
    add(transform->child(0));
    for (auto& child : transform->children()) {
        const auto road = child->GetComponent<Road>();
        // A road off the route adds no points, but the rays in SetDistanceFromStart can still give
        // it distances.
        if (!road || !road->ParticipatingRouteCalculation) continue;
        add(child);
        // Elsewhere each tile adds its own End, so that two neighbouring points span one tile.
        if (child->name().starts_with("End")) add(road->EndPoint());
        else
            for (int k = 1; k < child->childCount(); ++k) add(child->child(k)->Find("End"));
    }
    LogInfo(Format("曲线点数:{}", points.count()));
    List<SplinePoint> knots;
    for (auto& point : points) knots.Add({point});
    splineComputer->SetPoints(std::move(knots));
    splineComputer->splineType(SplineType::CatmullRom);
    splineComputer->knotParametrization(1);
    // The distances are measured on the finished curve, so this comes last.
    SetDistanceFromStart(points);
}

void RoadManager::SetDistanceFromStart(const List<Vector3>& points) {
    const auto roads = GetComponentsInChildren<BrokenRoad>();
    // Distances are appended below, so without this a second run would double them.
    for (auto& road : roads) road->distanceFromGameStartList.clear();
    for (int i = 0; i + 1 < points.count(); ++i) {
        // The middle between two points lies over the tile they span, clear of its edges. The ray
        // takes every hit, so a raised road and the one beneath it both get the distance.
        const Vector3 above = (points[i] + points[i + 1]) / 2 + Vector3::up * 10;
        for (auto& hit : Physics::RaycastAll(above, Vector3::down, 100, LayerMask({"L12"}), Triggers::Ignore))
            if (const auto road = hit.collider->GetComponentInParent<BrokenRoad>())
                road->distanceFromGameStartList.Add(splineComputer->Length(0, splineComputer->PointPercent(i)));
    }
    // One distance per tile, and child 0 has none: 4 children need 3. A mismatch is only logged.
    for (auto& road : roads)
        if (road->transform->childCount() != road->distanceFromGameStartList.count() + 1) LogError("长度不一样" + road->name());
}

// ---- its props -----------------------------------------------------------------------------------------------------------------

void LevelPropInfo::InitPropPos(int level) {
    if (posList.empty()) return;
    // Used for the log only: levels 1 to 16 give 0, level 17 gives 1. OfSkin gets the level
    // itself.
    const int skin = (level - 1) / 16;
    LogInfo(Format("{}**{}", skin, skin));
    int next = 0;
    const auto place = [&](int kind, auto prefab) {
        // The index next runs on from kind to kind, so posList must follow the order of the calls
        // below: with counts {2, 3}, places 0 and 1 are lava and 2 to 4 are pole pickups. A kind
        // without a count places nothing, and one without a prefab uses up no places.
        for (int left = kind < countList.count() ? countList[kind] : 0; prefab && left > 0 && next < posList.count(); --left, ++next)
            Instantiate(prefab, posList[next], next < rotationList.count() ? rotationList[next] : Quaternion(), propParent());
    };
    place(0, OfSkin(magmaPrefab, level));
    place(1, propStickPrefab);
    place(2, OfSkin(stonePrefab, level));
    place(3, speedRocketPrefab);
    // Comes after the last prop is made, so that each is set down on the road and learns its tile.
    RoadManager::Instance()->ResetAllProp();
}

}
