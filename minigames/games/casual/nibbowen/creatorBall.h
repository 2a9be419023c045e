#pragma once
#include "engine/physics/physics2d.h"
#include "minigames/games/casual/nibbowen/LevelData.h"

namespace NibbowenEnter {

class Ball;

inline const int Bubbles = LayerMask({"L12"}), Cells = LayerMask({"L13"});  // where they are found

// A cell of the field, or one of the launcher's three boxes: "boxCatapult" holds the bubble to shoot, "boxSecond" the next one, "boxFirst"
// a third one, with the boost for it.
class Square : public Component {
public:
    static inline bool waitForAnim = false;  // bubbles change their boxes: none is filled
    Ref<Ball> busy;                          // the bubble in it
    float offset = 0;                        // odd rows are shifted
    int row = 0, col = 0;
    Ref<BoxCollider2D> boxCollider;  // on while a shot may come to rest here

    Ref<Ball> Busy() const { return busy; }
    void Busy(Ref<Ball> ball);
    void Awake() override { boxCollider = GetComponent<BoxCollider2D>(); }
    void Update() override;  // boxes only: cells are switched off

private:
    void TakeFrom(Ref<Square> box);
};

// The field: a honeycomb of cells, whose bubbles hang from its upper edge.
class creatorBall : public Component {
public:
    static inline Ref<creatorBall> Instance;
    static constexpr int columns = LevelData::Columns, rows = LevelData::Rows;
    static constexpr float offsetStep = 0.33f;

    Ref<Template> ball, theTemplate;  // a bubble, a cell
    Ref<Transform> Meshes;            // parent of the bubbles, below that of the cells
    Ref<Transform> field;             // parent of the cells, and of the upper edge
    Ref<Transform> TopBorder;         // the upper edge
    List<Ref<Square>> squares;        // by column + 11 × row
    int lastRow = -1;
    bool levelMoving = false;

    void Awake() override { Instance = Ref(this); }
    void Start() override;

    Ref<Ball> createBall(Vector3 vec, ItemColor color, bool newball, int row, ItemKind itemKind);  // newball: for the launcher
    Ref<Square> GetSquare(int row, int col) const;                                                 // the nearest one
    List<Ref<Square>> GetSquaresAround(Ref<Square> sq, int radius) const;                          // with itself
    List<Ref<Square>> GetSquares(Vector2 section, Vector2 origin, bool withEmpty) const;           // from the origin to the section
    List<Ref<Ball>> Balls() const;                                                                 // those that hang
    void EnableGridCollidersAroundSquare(Ref<Square> sq);
    void OffGridColliders();  // but for the top row
    void AddMesh();           // one more row
    void MoveLevelDown();     // after a shot: the lowest bubble stays at its height above the launcher
    ItemColor GetRandomColor() const;
    ItemKind GetItemKindByColor(ItemColor color) const { return LevelEditorBase::THIS->Find(ItemTypes::Simple, color); }

private:
    void AddNeighbours(Ref<Square> sq, List<Ref<Square>>& to) const;
    void LoadMap();
    Routine MoveUpDownCor(bool inGame);
};

}
