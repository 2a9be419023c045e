#pragma once
#include "engine/math/random.h"
#include "minigames/games/block_and_path/dunmerel/BlockObj.h"
#include "minigames/games/block_and_path/dunmerel/DunmerelEnter.h"

namespace Dunmerel {

// What flies about when a block of one colour breaks.
struct BlockBrokenColor {
    List<Ref<Texture>> textures, xgTextures;  // fragments, and a rainbow's glow
};

// The last texture of a list is kept for something special.
inline int PickButTheLast(const List<Ref<Texture>>& all) { return all.count() > 1 ? Random::Range(0, all.count() - 1) : 0; }
inline Ref<Texture> AnyButTheLast(const List<Ref<Texture>>& all) { return all.empty() ? nullptr : all[PickButTheLast(all)]; }

// Knows all blocks, and makes the rows that rise.
class BlockController : public kits::WithInstance<BlockController>, public ISetUpWhenPlay {
public:
    // Neighbouring cells of a new row that are to be filled.
    struct BlockSlotDetail {
        int startIndex = 0, length = 0;
        bool blockTutorial = false;  // the block that the tutorial speaks of
        Vector3 positionTutorial;    // where its hand goes
        float waitTimeTutorial = 1;

        List<int> GetBlocksType(int width) const;  // types: widths less 1, from left to right
        static List<int> GetBlock(int width, int length);
    };

    List<Ref<Texture>> block_1_type_tex, block_2_type_tex, block_3_type_tex, block_4_type_tex, block_5_type_tex;  // the last: a rainbow's
    Ref<SceneObject> blockContainer;
    List<Ref<Texture>> crackTextures, grayTextures;
    List<BlockBrokenColor> blockBrokenColors;

    List<Ref<BlockObj>> blocksInBoard;
    int gridWidth = 8;
    bool tutorial = false, Tutorial_step_2 = false;  // step 2: its first row has been cleared
    int countLineTutorial = 0;

    void Start() override;
    void SetUp() override;
    void Reset() { blocksInBoard.clear(); }
    void AddBlockInBoard(Ref<BlockObj> block) { blocksInBoard.Add(block); }
    void RemoveBlockInBoard(Ref<BlockObj> block) { blocksInBoard.Remove(block); }
    List<Ref<BlockObj>> GetBlockInBoard() const;
    List<Ref<BlockObj>> GetListObjPositionY(int y) const;  // with what a rainbow takes along
    List<Ref<BlockObj>> GetAllBlockChain() const;

    List<Ref<BlockObj>> CreateLine(int score);
    List<Ref<BlockObj>> CreateBlockLine(bool createBlockChain);
    List<Ref<BlockObj>> CreateBlockLineTutorial(const List<BlockSlotDetail>& runs, const List<int>& types);

    void BeginTutorial();
    void NextTutorialStep();
    void FinishTutorial();

    BlockBrokenColor GetColor(int id) const { return blockBrokenColors[id]; }
    Ref<Texture> GetCrackTexture() const { return AnyButTheLast(crackTextures); }

private:
    Ref<BlockObj> CreateBlock(int type, int column, bool chain, bool rainbow);
};

}
