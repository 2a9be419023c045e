#pragma once
#include "minigames/games/component_games/vosarnovel/BarCreatorUIMgr.h"
#include "minigames/games/component_games/vosarnovel/lessons/Tutorial.h"

namespace DezoroRevo::VoSarnovel {

// What the lessons have in common.
class Lesson : public Tutorial::Tutorial {
protected:
    using Controls = std::initializer_list<Ref<SarnUIBtn> SarnUIMgr::*>;
    Ref<SarnUIMgr> ui() const { return GetMgr<SarnUIMgr>(); }
    Ref<BarCreatorUIMgr> creator() const { return GetMgr<BarCreatorUIMgr>(); }
    void Hide(Controls buttons) const;
    void ShowSwitches(bool automatic, bool grid) const;
    void Begin(bool setsAuto, bool automatic);                          // the switch for connecting, and no kind chosen
    Ref<GridPoint> FindPoint(Vector2 pos) const;                        // none where there is none
    void Target(int step, Ref<Component> at) const;                     // none: it keeps its own
    void TeachKind(int step, Ref<SarnUIBtn> button) const;              // its press chooses the kind
    void TeachPiece(int step, Ref<GridPoint> from, Ref<GridPoint> to);  // none: it ends where the finger lets go
    void TeachRemoval(int step, Ref<GridPoint> from, Ref<GridPoint> to) const;
};

// For those that lay a piece from the first point to the second.
class PieceLesson : public Lesson {
public:
    Vector2 point1Pos, point2Pos, point3Pos;
    Ref<GridPoint> point1, point2, point3;

protected:
    void FindPoints();
    void AimAtFreeNode();  // the piece's end
};

class Tutorial_level1 : public PieceLesson {  // a road, and the start
public:
    void Init() override;
    void OnBack() override;
};
class Tutorial_level3 : public PieceLesson {  // a rope
public:
    void Init() override;
    void OnBack() override;
};
class Tutorial_level4 : public PieceLesson {  // steel to a free node
public:
    void Init() override;
};
class Tutorial_level5 : public PieceLesson {  // points only
public:
    void Init() override;
};
class Tutorial2_level2 : public PieceLesson {  // wood to a free node
public:
    void Init() override;
    void OnBack() override;
};

class Tutorial_Level2 : public Lesson {  // the budget: a piece goes, a point moves
public:
    Vector2 barToDestroyedPoint1Pos, barToDestroyedPoint2Pos, pointToMovePos, pointToMovePosEnd;
    Ref<GridPoint> pointToMove, barToDestroyedPoint1, barToDestroyedPoint2;
    void Init() override;

private:
    void PickUp();
    void PutDown();
    void DropWrong();
};

class Tutorial2_Level3 : public Lesson {  // the budget: a piece goes
public:
    Vector2 barToDestroyedPoint1Pos, barToDestroyedPoint2Pos;
    Ref<GridPoint> barToDestroyedPoint1, barToDestroyedPoint2;
    void Init() override;
    void OnBack() override;
};

class Tutorial2_Level4 : public Lesson {  // the other controls, one by one
public:
    void Init() override;
    void OnBack() override;
};

}
