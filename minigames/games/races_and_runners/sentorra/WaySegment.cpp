/*
 * Prepares a piece of track and moves what slides on it. Awake gathers the parts, settles the
 * length and sets out the platforms; the Init overloads then order the colour list and hand it to
 * ring groups and gates by index. The finish calls pass colour, count and height on to the parts
 * that only some segments have, and do nothing where these are absent. Platforms and randomly
 * placed objects look after themselves once they are set up.
 */
#include "minigames/games/races_and_runners/sentorra/WaySegment.h"
#include "engine/math/random.h"
#include "minigames/games/races_and_runners/sentorra/Destination.h"
#include "minigames/games/races_and_runners/sentorra/PlayerInteraction.h"
#include "minigames/games/races_and_runners/sentorra/Props.h"
#include "minigames/games/races_and_runners/sentorra/Ropeway.h"

using namespace engine;

DESCRIBE(SentorraMiniGame::MoveWay, Component) {
    FIELDS(maxOffset, moveSpeed, waitTime, isRight, isMove)
    METHODS(Init, SetIsRight)
}
DESCRIBE(SentorraMiniGame::WaySegment, Component) {
    FIELDS(circleParents, moveWays, isSelect, isFullWay, waySize, groundHeight, moveWayOffset, moveChangeCount)
    STATE(changeColors, colorEnum, way, nextWaySegment, whiteMeshRanderer, destination, destinationBefore, lastPointLine)
    using namespace SentorraMiniGame;
    // The overloads are listed by signature, because the name alone would not tell them apart.
    OVERLOAD(Init, void(ColorList))
    OVERLOAD(Init, ColorList(MaterialsColorEnum))
    OVERLOAD(Init, ColorList())
    METHODS(SetFirstColor, SetColorEnum, ChangeMesh, GetWaySize, GetGroundHeight, GetCircleParentCount, GetCircleCount, GetChangeDoorCount,
            GetDoor, GetFirstRingPicUp, SetDesitionColor, SetLastHeightCircleCountDesitonBefore, SetLastHeight, SetWayZ, SetNextWaySegment)
    METHOD(SetAddSpeedWay, [](Ref<Self>, Ref<Material>) {})
}
DESCRIBE(SentorraMiniGame::RandomPos, Component) {
    FIELDS(isRandomX, isRandomV3, isRandomY, isRandomZ, randomLocPosX, randomLocPos, yRange, zRange)
}
DESCRIBE(SentorraMiniGame::WayGound, Component) {}

namespace SentorraMiniGame {

// ---- a segment -----------------------------------------------------------------------------------------------------------------

void WaySegment::Awake() {
    destination = GetComponentInChildren<Destination>(true);
    destinationBefore = GetComponentInChildren<DestinationBefore>(true);
    lastPointLine = GetComponentInChildren<LastPointLine>(true);
    changeColors = GetComponentsInChildren<ChangeColor>(true);
    // Lists filled in the template are kept as they are, with their order, which decides the
    // colour each group gets.
    if (circleParents.empty()) circleParents = GetComponentsInChildren<CircleParent>(true);
    if (moveWays.empty()) moveWays = GetComponentsInChildren<MoveWay>(true);
    if (auto floor = transform->Find("Way")) {
        way = floor->object;
        if (floor->childCount() > 1) whiteMeshRanderer = floor->child(1)->GetComponent<MeshRenderer>();
    }
    // With the manager's 44 and a floor scaled by 1.5 in z, the segment is 66 long. If isFullWay
    // is off, the template's own waySize stands. The manager must exist before this runs.
    if (isFullWay) waySize = Game()->waySize * (way ? way->transform->localScale().z : 1);
    // A ground height of 0 leaves the ropeway with its own height.
    if (auto ropeway = GetComponentInChildren<Ropeway>(true); ropeway && groundHeight != 0) ropeway->height = groundHeight;
    PlacePlatforms();
}

void WaySegment::PlacePlatforms() {
    if (moveWays.empty()) return;
    const bool right = Random::Range(0, 100) > 50;
    // The row starts at the first platform's left edge and turns back after each moveChangeCount
    // platforms. With an offset limit of 15, a step of 2 and a count of 3, the first five stand at
    // −15, −13, −11, −13 and −15. A count of 0 or less never turns the row and also avoids a
    // modulo by zero.
    float x = -moveWays[0]->maxOffset, step = moveWayOffset;
    for (int i = 0; i < moveWays.count(); ++i, x += step) {
        moveWays[i]->Init(x);
        // All platforms share one random direction, so the row keeps its pattern as it sets off.
        moveWays[i]->SetIsRight(right);
        if (moveChangeCount > 0 && (i + 1) % moveChangeCount == 0) step = -step;
    }
}

// ---- its colours ---------------------------------------------------------------------------------------------------------------

ColorList WaySegment::Colored() {
    // Group i and gate i both take colour i, so the list must be at least as long as the longer of
    // the two. The order is returned for the caller to use.
    for (int i = 0; i < circleParents.count(); ++i) circleParents[i]->Init(colorEnum[i]);
    for (int i = 0; i < changeColors.count(); ++i) changeColors[i]->ChangeMaterial(colorEnum[i]);
    return colorEnum;
}
void WaySegment::Init(ColorList materialsColorEnums) {
    colorEnum = std::move(materialsColorEnums);
    ArrayHelper::OutOfOrderAtIndex(colorEnum, isSelect, circleParents.count() - 1);
    Colored();
}
ColorList WaySegment::Init(MaterialsColorEnum other) {
    // Without this the loop below would never end when the list holds nothing but that colour. It
    // also catches an empty list, for which all_of is true, before element 0 is read.
    if (std::ranges::all_of(colorEnum, [&](auto c) { return c == other; })) return Colored();  // no order would do
    do ArrayHelper::OutOfOrder(colorEnum);
    while (colorEnum[0] == other);
    return Colored();
}
ColorList WaySegment::Init() {
    ArrayHelper::OutOfOrder(colorEnum);
    return Colored();
}
void WaySegment::SetFirstColor(MaterialsColorEnum color) {
    auto has = [&](auto& group) { return group->colorEnum == color; };
    // Recolours the one group only. The segment's colour list and its gates stay as they were, so
    // a later Init would colour the group from the list again.
    if (!circleParents.empty() && std::ranges::none_of(circleParents, has))
        circleParents[Random::Range(0, circleParents.count())]->Init(color);
}
void WaySegment::ChangeMesh(Ref<Mesh> mesh) {
    for (auto& group : circleParents) group->ChangeCircleMesh(mesh);
}

int WaySegment::GetCircleCount() const {
    int count = 0;
    for (auto& group : circleParents) count += group->GetRingPicUpCount();
    return count;
}
// The first group in list order that matches the runner's present colour decides. Without a match
// the result is null, which the caller must expect.
Ref<RingPicUp> WaySegment::GetFirstRingPicUp() const {
    for (auto& group : circleParents)
        if (group->colorEnum == Game()->GetPlayerColorEnum()) return group->GetFirstRingPicUps();
    LogWarning("没有第一个和玩家相同颜色圈的信息");
    return nullptr;
}

// ---- at the finish -------------------------------------------------------------------------------------------------------------

void WaySegment::SetDesitionColor(float SColor, bool isLast) {
    if (!destinationBefore) return;
    // The hue is fixed and SColor, from 0 to 1, drives the saturation from 0.1 to 1: 0.5 gives
    // 0.55. Even the palest wall thus keeps a tint.
    const Color color = Color::FromHSV(0.72f, SColor * 0.9f + 0.1f, 1);
    destinationBefore->ChangeColor(color);
    // On the last wall the floor keeps its colour and the line is shown instead.
    if (!isLast && whiteMeshRanderer) whiteMeshRanderer->material()->color(color);
    if (lastPointLine) lastPointLine->object->SetActive(isLast);
}
void WaySegment::SetLastHeightCircleCountDesitonBefore(int circleCount, bool isLast) {
    if (destinationBefore) destinationBefore->SetDesitionTargetCount(circleCount, isLast);
}
float WaySegment::SetLastHeight(float height) { return destination ? destination->SetHeight(height) : 0; }

// ---- what moves by itself ------------------------------------------------------------------------------------------------------

void MoveWay::Init(float xPos) {
    const Vector3 at = transform->localPosition();
    transform->localPosition({xPos, at.y, at.z});
}
void MoveWay::SetIsRight(bool val) {
    isRight = val;
    StartRoutine(Rest());
}
Routine MoveWay::Rest() {
    // Each change of direction comes with this wait, the first one set by PlacePlatforms included.
    isMove = false;
    co_await Seconds(waitTime);
    isMove = true;
}
void MoveWay::FixedUpdate() {
    if (const float x = transform->localPosition().x; std::fabs(x) > maxOffset) {
        // Put back exactly on the edge, the platform no longer counts as outside; otherwise each
        // step would turn it and start the wait anew. At a limit of 15, an x of 15.2 becomes 15
        // and the platform turns towards −x.
        Init(x < 0 ? -maxOffset : maxOffset);
        SetIsRight(x > 0);
    }
    if (isMove) Init(transform->localPosition().x + (isRight ? -1.f : 1.f) * moveSpeed * Time::frameTime());
}

void RandomPos::Start() {
    Vector3 at = transform->localPosition();
    // The choices build on one another: a whole position replaces the x picked before it, and the
    // y and z ranges then override their own axis. An empty list or a range whose x isn't above
    // its y changes nothing. A yRange of (3, 1) gives a height between 1 and 3.
    if (isRandomX && !randomLocPosX.empty()) at.x = randomLocPosX[Random::Range(0, randomLocPosX.count())];
    if (isRandomV3 && !randomLocPos.empty()) at = randomLocPos[Random::Range(0, randomLocPos.count())];
    if (isRandomY && yRange.x > yRange.y) at.y = Random::Range(yRange.y, yRange.x);
    if (isRandomZ && zRange.x > zRange.y) at.z = Random::Range(zRange.y, zRange.x);
    transform->localPosition(at);
}

}
