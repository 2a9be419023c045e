/*
 * Lets a designer paint a grid by pointer. ResetMap makes the grid from the typed sides, and
 * Update does nothing before that. While press is set, Update calls Paint, which clears whatever
 * is in the way and enters the chosen element.
 */
#include "minigames/games/block_and_path/pirrosk/MapCreator.h"
#include "engine/ui/input.h"
#include "engine/ui/pointer.h"
#include "minigames/games/block_and_path/pirrosk/GameMgr.h"

DESCRIBE(Pirrosk::MapCreator, engine::Component) {
    FIELDS(titleText, NodeFactory, Background, GameCamera, WidthField, HeightField, Continue)
    STATE(selectIndex)
    METHODS(SetSelectIndex, ResetMap, LoadMap, SaveMap)
}

namespace Pirrosk {

constexpr int LongestSide = 100;  // of a grid

// Text that is no number counts as 0, and 500 becomes 100.
static int Typed(Ref<InputField> field) { return int(std::clamp<int64_t>(ToInteger(field->text()).value_or(0), 0, LongestSide)); }

void MapCreator::ResetMap() {
    MapUtils::ClearMap(grids, *NodeFactory);
    grids = MapUtils::CreateEmptyMap(Typed(WidthField), Typed(HeightField), Background->transform);
}

void MapCreator::LoadMap() {
    WidthField->text(std::to_string(Width()));
    HeightField->text(std::to_string(Height()));
    titleText->text(MapUtils::FileName);
}

void MapCreator::Update() {
    if (grids.empty()) return;
    if (int width = Typed(WidthField)) GameCamera->orthographicSize = std::max(Const::DEFAULT_WIDTH, float(width));
    if (IsPointerOverUI() || selectIndex >= NodeFactory->Count()) return;
    press |= Input::ButtonDown();
    if (press) Paint();
    // Without Continue the press ends in the same frame, so one tap paints once.
    if (Input::ButtonUp() || !Continue) press = false;
}

void MapCreator::Paint() {
    const Vector3 at = GameCamera->ScreenToWorldPoint(Input::pointerPosition());
    // The reverse of SetNodeToMap's placing: in a grid 5 wide, x = 0 gives floor(2.5), column 2.
    const Vector2Int cell{FloorToInt(at.x + float(Width()) / 2), FloorToInt(at.y + float(Height()) / 2)};
    if (!Background->OverlapPoint(at) || !MapUtils::Inside(cell, grids)) return;
    auto node = NodeFactory->Get(selectIndex);
    std::set<Ref<MapNode>> hitInfos;
    MapUtils::NodeCast(cell, node, grids, hitInfos);
    for (auto& hit : hitInfos) MapUtils::ReleaseNode(hit, grids, *NodeFactory);
    // A null node is the eraser and has nothing to give back.
    if (!MapUtils::SetNodeToMap(cell, node, grids) && node) return NodeFactory->Release(node->id, node);
    if (node) node->object->name(Format("{}-{}", cell.x, cell.y));
}

}
