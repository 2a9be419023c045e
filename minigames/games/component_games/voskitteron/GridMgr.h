#pragma once
#include "engine/animation/tween.h"
#include "minigames/games/component_games/voskitteron/VoSkitteronEnter.h"

// The grid, and what every piece on it can do.
namespace DezoroRevo::VoSkitteron {

class Box;
class Dici;
class GridMgr;
class Worm;

constexpr Vector2Int Down{0, -1}, Left{-1, 0}, Up{0, 1}, Right{1, 0};
constexpr Vector2Int Directions[] = {Down, Left, Up, Right};
constexpr int Bottomless = 20;        // cells without a support: what falls leaves the level
constexpr float FallSeconds = 0.05f;  // a cell

// Moves a piece at once, and lets its picture glide after it.
class Glide {
public:
    void To(TrelmMono& piece, Ref<Transform> picture, Vector2 place, Ease ease, float delay, float duration);
    void Stop() const;

private:
    Routine Follow(Ref<Transform> picture, Ref<Transform> piece, Ease ease, float delay, float duration);
    RoutineHandle co;
    Tween moveTween;
};

// A piece as it was before a move.
struct Snapshot {
    int index = 0;  // of the move, from 1
    bool isActive = false;
    Vector2Int gridIndex;
};

// A piece of the level. It fills the cell that its place rounds to.
class GridMono : public TrelmMono {
public:
    List<Snapshot> snapshotList;  // oldest first

    Vector2Int gridIndex() const;
    void gridIndex(Vector2Int cell);
    Ref<GridMgr> gridMgr() const { return GetMgr<GridMgr>(); }
    void SyncName() override;
    virtual void TakeSnapshot(int index) { snapshotList.Add({index, Shown(), gridIndex()}); }
    virtual void RevertSnapshot();                               // by one move
    virtual void RevertSnapshotToIndex0();                       // to the level's start
    virtual bool Shown() const { return object->activeSelf(); }  // else it fills no cell

protected:
    virtual void Restore(const Snapshot& snapshot);
    virtual void Vanish();  // it was made by a move that is taken back
};

// One that no move changes.
class FixedPiece : public GridMono {
public:
    void TakeSnapshot(int) override {}
    void RevertSnapshot() override {}
    void RevertSnapshotToIndex0() override {}
};

// Knows what stands in each cell, and takes moves back.
class GridMgr : public TrelmMonoSingleton {
public:
    static constexpr float gridSize = 1;
    std::map<Vector2Int, Ref<GridMono>> gridMonoDict;
    int snapshotIndex = 0;  // moves that can be taken back
    List<Ref<GridMono>> allList;
    List<Ref<Dici>> diciList;

    void Init();                                                           // for the level that stands
    bool TryAdd(Vector2Int cell, Ref<GridMono> mono, bool force = false);  // only hazards yield their cell, and kill a worm
    bool Remove(Vector2Int cell) { return gridMonoDict.erase(cell); }
    bool TryGet(Vector2Int cell, Ref<GridMono>& mono) const;
    void UpdateDici();  // spikes are back where nothing covers them any more
    void TakeSnapshot();
    void RevertSnapshot();
    void RevertSnapshotToIndex0();
    void SyncBox() { StartRoutine(SettleBoxes()); }  // lets them fall, once none is falling

private:
    Ref<Worm> worm() const;
    List<Ref<Box>> Boxes() const;
    Routine SettleBoxes();
    void Rebuild();
    void ToldOfRevert() const;
};

}
