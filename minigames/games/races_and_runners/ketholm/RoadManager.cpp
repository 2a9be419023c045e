/*
 * Turns a level's road text into a row of pooled pieces and tells which of them a racer is on.
 * Laying goes from the start piece to the end piece with a cursor: each entry is parsed, placed at
 * the cursor, and moves it on to its own next point plus the height step. Pieces, their inner
 * parts and the blocks are kept in lists, which the lookups and the progress read and which
 * ClearAllRoads hands back to the pool before another level is laid.
 */
#include "minigames/games/races_and_runners/ketholm/RoadManager.h"
#include "engine/data/text.h"
#include <regex>

DESCRIBE(Ketholm::RoadItem, engine::Component) {
    FIELDS(mRoadType, mNextPointTrans, mBlockTrans, mTopY)
    STATE(NextOffsetHeight)
    VIEWS(NextPoint, IsEnableBlock, BlockPoint, CurRoadType, TopY)
}
DESCRIBE(Ketholm::BlockItem, engine::Component) {
    FIELDS(mBlockType)
    VIEWS(CurBlockType)
    METHODS(PlayBrokenEffect)
}
DESCRIBE(Ketholm::RoadInfo) { FIELDS(roadId, offsetHeight, blockId) }
DESCRIBE(Ketholm::RoadManager, engine::Component) {
    FIELDS(mStartPointArr)
    STATE(mRoadList, mBlockList, mTotalLength)
    METHODS(CreateRoadByLevelData, ClearAllRoads, GetPlayerPos, GetRoadItemByCollider, ConvertRoadProgress, ParseRoadInfo, UpdateCollider)
}

namespace Ketholm {

constexpr float BrokenEffectSeconds = 2;

void BlockItem::PlayBrokenEffect() {
    auto pool = PrefabPoolManager::Instance;
    auto effect =
        pool->Get(mBlockType == EBlockType::WoodBox ? GameDefine::PREFAB_KEY_FX_BROKEN_WOOD_BOX : GameDefine::PREFAB_KEY_FX_BROKEN_ROCK);
    effect->transform->SetParent(transform->parent());
    effect->transform->position(transform->position());
    pool->Recycle(effect, BrokenEffectSeconds);
    // Only hidden, not recycled: it belongs to a group in mBlockList that goes back to the pool as
    // a whole.
    object->SetActive(false);
}

// ---- laying ----------------------------------------------------------------------------------------------------------------------

RoadInfo RoadManager::ParseRoadInfo(const std::string& roadStr) {
    // Each pattern picks its part anywhere in the entry: "0-2#1" gives road 0 from "0-", height -2
    // from "-2" and block 1 from "#1".
    static const std::regex road("([0-9]*)[+#-]"), height("([+-]+[0-9]*)"), block("#+([0-9]*)");
    auto number = [&](const std::regex& part, int otherwise) {
        std::smatch match;
        return std::regex_search(roadStr, match, part) ? int(ToInteger(match.str(1)).value_or(0)) : otherwise;
    };
    // A bare number has no sign after it, so the road pattern fails and the whole entry is read as
    // the id: "5" is road 5, height 0, no block.
    return {number(road, int(ToInteger(roadStr).value_or(0))), number(height, 0), number(block, -1)};
}

void RoadManager::UpdateCollider(Ref<BoxCollider> boxCollider, Vector3 startPos, Vector3 endPos) {
    const float length = endPos.z - startPos.z;
    Vector3 size = boxCollider->size(), center = boxCollider->center();
    boxCollider->size({size.x, size.y, length});
    // The box grows forward from its object's origin, so its centre lies half the length ahead:
    // from z 10 to 40 the length is 30 and the centre 15. Height and width stay.
    boxCollider->center({center.x, center.y, length / 2});
}

Ref<SceneObject> RoadManager::Place(const std::string& path, Vector3 at) {
    auto placed = PrefabPoolManager::Instance->Get(path);
    if (!placed) return nullptr;
    placed->transform->SetParent(transform);
    placed->transform->SetPlace(at, Quaternion::identity);
    return placed;
}

Ref<RoadItem> RoadManager::Lay(const std::string& path, Vector3 at) {
    auto piece = Place(path, at);
    if (!piece) return nullptr;
    auto item = piece->NeedComponent<RoadItem>();
    for (auto& part : item->GetComponentsInChildren<RoadItem>())
        if (part != item) mParts.Add(part);
    // The piece goes in after its parts, because GetRoadItemByCollider takes the first match and
    // the piece spans its parts as well.
    mParts.Add(item);
    mRoadList.Add(item);
    return item;
}

void RoadManager::CreateRoadByLevelData(LevelStatic::Row levelSI) {
    auto start = Lay(GameDefine::PREFAB_KEY_ROAD_START, transform->position());
    Vector3 cursor = start->NextPoint();

    // Racers would trip over the seams between flat pieces, so each level stretch stands on the box of its first one.
    Ref<BoxCollider> ground = start->GetComponent<BoxCollider>();
    Vector3 groundStart = start->transform->position();
    auto closeGround = [&](Vector3 end) {
        if (ground) UpdateCollider(std::exchange(ground, nullptr), groundStart, end);
    };

    for (auto& entry : Split(levelSI->RoadInfo(), ",")) {
        const RoadInfo info = ParseRoadInfo(entry);
        auto path = GameDefine::ROAD_DICT.find(info.roadId);
        auto piece = path == GameDefine::ROAD_DICT.end() ? nullptr : Lay(path->second, cursor);
        // An unknown id or a template that the pool can't give is skipped, and the cursor stays,
        // so no hole is left in the road.
        if (!piece) continue;
        // The old cursor is where this piece begins, the new one where the next will. The offset
        // lifts or lowers only what follows.
        const Vector3 place = std::exchange(cursor, piece->NextPoint() + Vector3(0, float(info.offsetHeight), 0));
        piece->NextOffsetHeight = float(info.offsetHeight);

        // A flat piece opens a stretch or joins the open one. Any other kind ends the stretch
        // where that piece begins and keeps its own colliders.
        if (info.roadId <= GameDefine::LastFlatRoad) {
            auto own = piece->GetComponent<BoxCollider>();
            // Set both ways, since a pooled piece may come back with its box switched off from an
            // earlier road.
            if (own) own->enabled(!ground);
            if (!ground) {
                ground = own;
                groundStart = place;
            }
            // One box can't follow a step in height, so the stretch ends here and the next flat
            // piece opens a new one.
            if (info.offsetHeight != 0) closeGround(cursor);
        } else closeGround(place);

        // The road's id picks the template; the block's number only tells that there is one.
        auto block = GameDefine::BLOCK_DICT.find(info.roadId);
        if (info.blockId < 0 || !piece->IsEnableBlock() || block == GameDefine::BLOCK_DICT.end()) continue;
        if (auto blocks = Place(block->second, piece->BlockPoint())) {
            mBlockList.Add(blocks);
            for (auto& one : blocks->transform->children()) one->object->SetActive(true);  // broken in the last race
        }
    }
    // A road that finishes on flat ground still has an open stretch, which must be closed up to
    // the end piece.
    closeGround(cursor);
    auto end = Lay(GameDefine::PREFAB_KEY_ROAD_END, cursor);
    // Measured between the origins of both pieces, so progress is full where the end piece begins.
    mTotalLength = end->transform->position().z - start->transform->position().z;
}

void RoadManager::ClearAllRoads() {
    auto pool = PrefabPoolManager::Instance;
    for (auto& block : mBlockList) pool->Recycle(block);
    for (auto& piece : mRoadList) pool->Recycle(piece->object);
    mBlockList.clear();
    mRoadList.clear();
    mParts.clear();
}

// ---- answers ---------------------------------------------------------------------------------------------------------------------

Vector3 RoadManager::GetPlayerPos(int controlType) const {
    return controlType >= 0 && controlType < mStartPointArr.count() ? mStartPointArr[controlType]->position() : Vector3::zero;
}

float RoadManager::ConvertRoadProgress(float posZ) const {
    // With the start piece at z 5 and a length of 200, z 55 gives 0.25. Before a road is laid the
    // length is 0, and so is the answer.
    return mTotalLength > 0 ? Clamp01((posZ - mRoadList[0]->transform->position().z) / mTotalLength) : 0;
}

Ref<RoadItem> RoadManager::GetRoadItemByCollider(Ref<Collider> collider) const {
    const Bounds body = collider->bounds();
    // Triggers are asked first because they know the real shape of a piece; the search by z below
    // looks only at the middle of the body.
    for (auto& found : Physics::OverlapBox(body.center, body.extents(), collider->transform->rotation(),
                                           1 << GameDefine::LAYER_ROAD_TRIGGER, Triggers::Hit))
        if (auto piece = found->GetComponent<RoadItem>(); piece && found->isTrigger()) return piece;

    // The innermost part wins. A wall is only where its trigger is: what lies on top of it is a part of another kind.
    for (auto& part : mParts)
        if (part->mRoadType != ERoadType::RockClimb && part->Spans(body.center.z)) return part;
    return nullptr;
}

}
