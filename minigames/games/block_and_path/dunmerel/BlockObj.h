#pragma once
#include "engine/draw/sprite.h"
#include "minigames/games/block_and_path/dunmerel/Boosters.h"

namespace Dunmerel {

constexpr int DoubleColor = 6;  // blocks of this colour score double

struct BottomObj {};

// One block, one to five cells wide. It stands at the centre of its leftmost cell.
class BlockObj : public Component {
public:
    int blockType = 1;                                 // its width
    Ref<SpriteRenderer> block;                         // its flat picture: seen in the ghost, and while it breaks
    Ref<SceneObject> blockCube, chain, outLine;        // outLine: of the block that the tutorial speaks of
    List<Ref<SceneObject>> boxObjs;                    // its cells from left to right; fingers find them, and the grid holds them
    Ref<SceneObject> fx_block_broken, fx_block_crack;  // fragments, cracks
    Ref<SceneObject> fx_xg, fx_block_connect_special;  // glow and flash of a rainbow's break
    Ref<SceneObject> fx_yanwu;                         // smoke, when the board is cleared away
    Ref<SceneObject> fx_broken_chain, fx_broken_same_color;

    List<BottomObj> bottomObjs;
    List<Ref<Material>> mats, mats_xg, matCracks;
    Ref<Material> m_mat;
    int colorID = 0;  // its texture in the list of its width
    int currentY = 0, X_InBoard = 0;
    bool BlockSpecial = false;  // a rainbow: takes the blocks above and below along
    bool hasBlockChain = false, Destroy = false, canMoveBlock = false;
    BoosterType boosterType = BoosterType::NONE;  // what breaks it
    List<Ref<SceneObject>> blocksSpecial;
    Ref<SceneObject> swordTarget;

    void Awake() override;
    void Initialize(bool blockChain);
    int GetIntPositionX() const;
    int GetIntPositionY() const;
    void UpdateBoxGrid();
    void UpdateBoxObjBoard(int startX, int endX, int startY, int endY);
    void UpdateBoxObjBoard(int x, int startY, int endY) { UpdateBoxObjBoard(x, x, startY, endY); }
    int PointCanMoveInLine(bool max) const;
    bool CanPlaceBlock(float x, float y, float z) const;
    void ClearBoxBlock();
    List<Ref<BlockObj>> GetBlockAround();

    void SetBlockTexture(Ref<Texture> texture) { m_mat->mainTexture(texture); }
    void SetGray(bool gray);
    void SetSortingOrder(int order) { block->sortingOrder = order; }
    void SetColorID(int id) { colorID = id; }
    void SetBlockSpecial() { BlockSpecial = true; }
    void BlockCanMove() { canMoveBlock = true; }
    void ActiveOutLineTutorial(bool shown) { outLine->SetActive(shown); }

    void UnlockChain();
    float WaitTimeNextLine() const { return BlockSpecial || boosterType != BoosterType::NONE ? 0.7f : 0.2f; }
    float WaitTimeImageFade() const;
    void DestroyBlock(bool showEffect, bool showRainBowEffect);
    void ActiveEffectBlockSpecial();

private:
    Routine Break(bool showEffect, bool rainbow);
    Routine AwaitSword();
    Routine AddEffectBroken(bool showEffect, bool rainbow);
};

// Whose cell it is; none for anything else.
inline Ref<BlockObj> BlockOf(const Ref<SceneObject>& cell) { return cell ? cell->GetComponentInParent<BlockObj>() : nullptr; }

}
