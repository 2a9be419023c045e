/*
 * Sorts the children of the grid's root into tower cells and birth places once, in Awake, and then
 * answers questions about the cells. A cell is handed out as a shared record, so a tower that a
 * caller writes into it is seen by later searches. RemoveTower empties the record again.
 */
#include "minigames/games/arena_battles/quorlind2/Tower_GridManager.h"
#include "minigames/games/arena_battles/quorlind2/Tower_BaseTower.h"

using namespace engine;

DESCRIBE(Quorlind2::GridData) { FIELDS(Index, Pos, Tower, Mesh) }
DESCRIBE(Quorlind2::Tower_GridManager, Component) {
    FIELDS(gridTF)
    STATE(GridList, MonsterBornPosList)
    STATICS(Instance)
    METHODS(GetEmptyGrid, RemoveTower)
}

namespace Quorlind2 {

// A despawned tower no longer holds its cell, even if RemoveTower was not called for it.
bool GridData::IsFree() const { return !Tower || Tower->IsDespawn; }

void Tower_GridManager::Awake() {
    WithInstance::Awake();
    for (int i = 0; i < gridTF->childCount(); ++i) {
        auto place = gridTF->child(i);
        auto light = place->Find("mesh")->object;
        light->SetActive(false);
        if (place->name() == "bottom") {
            // Index counts all children, while a posIndex counts only cells; the two agree only as
            // long as the cells come first.
            GridList.Add(std::make_shared<GridData>(GridData{i, place->position(), {}, light}));
        } else {
            place->object->SetActive(false);
            MonsterBornPosList.Add(place);
        }
    }
}

SharedRef<GridData> Tower_GridManager::GetEmptyGrid(int posIndex) {
    // A posIndex past the last cell gives null, so callers must check.
    if (posIndex >= 0) return posIndex < GridList.count() ? GridList[posIndex] : nullptr;
    for (auto& cell : GridList)
        if (cell->IsFree()) return cell;
    return {};
}

SharedRef<GridData> Tower_GridManager::CellOf(Ref<SceneObject> touched) {
    for (auto& cell : GridList)
        if (touched && gridTF->child(cell->Index)->object == touched) return cell;
    return {};
}

void Tower_GridManager::RemoveTower(Ref<Tower_BaseUnit> tower) {
    // Free cells hold a null tower too, so a null argument must not match.
    for (auto& cell : GridList)
        if (tower && cell->Tower == tower) {
            cell->Tower = nullptr;
            return;
        }
}

}
