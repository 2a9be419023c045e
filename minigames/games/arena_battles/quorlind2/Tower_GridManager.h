#pragma once
#include "minigames/games/arena_battles/quorlind2/Kit.h"

namespace Quorlind2 {

class Tower_BaseUnit;
class Tower_BaseTower;

struct GridData {
    int Index = 0;  // of the cell's object below the grid's root
    Vector3 Pos;
    Ref<Tower_BaseTower> Tower;
    Ref<SceneObject> Mesh;  // lights the cell up

    bool IsFree() const;
};

// The cells on which towers stand, and the places where monsters appear.
class Tower_GridManager : public WithInstance<Tower_GridManager> {
public:
    Ref<Transform> gridTF;  // its children: the cells, called "bottom", then the birth places
    List<SharedRef<GridData>> GridList;
    List<Ref<Transform>> MonsterBornPosList;

    void Awake() override;
    SharedRef<GridData> GetEmptyGrid(int posIndex);  // from 0: that cell, taken or not; else the first free one
    SharedRef<GridData> CellOf(Ref<SceneObject> touched);
    void RemoveTower(Ref<Tower_BaseUnit> tower);
};

}
