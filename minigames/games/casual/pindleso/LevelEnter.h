#pragma once
#include "engine/animation/animator.h"
#include "engine/animation/tween.h"
#include "engine/device/sound.h"
#include "engine/ui/graphic.h"
#include "engine/ui/pointer.h"

namespace PindlesoEnter {
using namespace engine;

// A block that a slide breaks into fragments.
struct ZuDang {
    Ref<Image> img;
    List<Ref<Image>> imgImages;  // the fragments
    List<Vector2> srcPos;        // where each began

    explicit ZuDang(Ref<Image> block);
    void Show();
    void PlayBaoZha();  // bursts
};

// The board: slides the brush at a swipe, takes slides back, and sees when all is painted.
class LevelEnter : public Component {
public:
    enum class Dir { None, Left, Up, Down, Right };
    enum Cell { Hole, iMoveCell, iPlayerCell, iZuDangCell };  // none, unpainted, painted, under a block
    static constexpr int MAX_CELL = 8, MAX_CELL_HEIGHT = 8;

    // One slide of the brush.
    struct BrushNode {
        Ref<Image> imgNode;  // its trail
        Vector2Int start;
        Dir curDir;
        List<int> zuDangList;  // the blocks that return when it is taken back
    };

    std::array<int, MAX_CELL * MAX_CELL_HEIGHT> maps{};
    int iPlayerX = 0, iPlayerY = 0;
    bool IsWin = false;

    void Awake() override;
    bool Init(int levelId, const std::string& mapStr);  // false, with an error, for a text that is no board
    void Move(Dir dir);
    void OnClickResetLevel();

private:
    static int GetIndexToMap(Vector2Int cell) { return cell.x + MAX_CELL * cell.y; }
    int GetNum(Vector2Int cell) const;  // a hole outside the board
    void SetNum(Vector2Int cell, int value) { maps[GetIndexToMap(cell)] = value; }
    Vector2Int BrushCell() const { return {iPlayerX, iPlayerY}; }

    void ClearMap();
    void CreateCell(Vector2Int cell);
    Ref<Image> CreateCellImage(Ref<Image> model, Vector2Int cell, const std::string& sprite, float multiplier);
    int GetSpriteNum(Vector2Int cell) const;  // the sides without a neighbour
    const char* GetSprite(Vector2Int cell) const;

    void OnScreenDragBegin(std::shared_ptr<PointerEvent> event);
    void OnDragScreen(std::shared_ptr<PointerEvent> event);
    void TakeBack();
    void NodeMoveTo(Vector2Int end);
    void MoveTo(Vector2Int end);
    void PlayClip();
    void PlaySound(const std::string& name);
    void WinGame();
    void OnWin();

    List<BrushNode> mStackNode;
    std::map<int, ZuDang> mZuDang;  // by cell index
    List<int> mNodeZuDang;          // blocks broken before the first slide
    List<Ref<Image>> mImages;
    std::map<std::string, Ref<AudioSource>> sources;
    Dir selectDir = Dir::None;       // of the newest swipe
    bool bMove = false;              // a drag has begun and is no swipe yet
    float fStartX = 0, fStartY = 0;  // where it began, in pixels
    int finger_ = 0;                 // whose it is: the latest one's

    Ref<RectTransform> panel, mPlayer;
    Ref<Image> uiCellImage, uiZuDangCellImage;
    Ref<Animation> playerAnimation;
};

}
