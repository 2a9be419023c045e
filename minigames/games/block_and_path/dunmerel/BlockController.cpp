/*
 * Makes the rows of blocks that enter under the board and keeps the list of blocks that the rest
 * of the game asks about. CreateLine hands out fixed lesson rows during the tutorial and random
 * rows otherwise; both ways end in CreateBlock, which sets up and paints one block. A block enters
 * blocksInBoard through its own Initialize and leaves it while it breaks. SetUp copies the grid's
 * width, on which run lengths, splits and textures depend, so it belongs before the first row.
 */
#include "minigames/games/block_and_path/dunmerel/BlockController.h"
#include "engine/data/preferences.h"
#include "engine/math/usable.h"
#include "minigames/games/block_and_path/dunmerel/PlayingController.h"
#include "minigames/games/block_and_path/dunmerel/TutorialManager.h"

using namespace engine;

DESCRIBE(Dunmerel::BlockBrokenColor) { FIELDS(textures, xgTextures) }
DESCRIBE(Dunmerel::BlockController::BlockSlotDetail) {
    FIELDS(startIndex, length, blockTutorial, positionTutorial, waitTimeTutorial)
    METHODS(GetBlocksType, GetBlock)
}
DESCRIBE(Dunmerel::BlockController, Component, Dunmerel::ISetUpWhenPlay) {
    FIELDS(block_1_type_tex, block_2_type_tex, block_3_type_tex, block_4_type_tex, block_5_type_tex, blockContainer, crackTextures,
           grayTextures, blockBrokenColors)
    STATE(blocksInBoard, gridWidth, tutorial, Tutorial_step_2, countLineTutorial)
    STATIC_ALIAS(instance, Instance)
    VIEWS(GetBlockInBoard, GetAllBlockChain)
    METHODS(SetUp, Reset, AddBlockInBoard, RemoveBlockInBoard, GetListObjPositionY, CreateLine, CreateBlockLine, CreateBlockLineTutorial,
            FinishTutorial, GetColor, GetCrackTexture)
}

namespace Dunmerel {

constexpr float NewRow = -2.5f;  // below the row that waits

void BlockController::Start() {
    GameController::Instance->AddSetUpWhenPlay(this);
    // BeginTutorial sets the flag that the next line reads, so the two can't change places.
    BeginTutorial();
    TutorialManager::Instance->VisibleButton(!tutorial);
}
void BlockController::SetUp() { gridWidth = PlayingController::gridWidth; }

// blocksInBoard also holds the row that still waits below 0 and blocks that are breaking. Both are
// left out here.
List<Ref<BlockObj>> BlockController::GetBlockInBoard() const {
    List<Ref<BlockObj>> blocks;
    for (auto& block : blocksInBoard)
        if (block && !block->Destroy && block->GetIntPositionY() >= 0) blocks.Add(block);
    return blocks;
}

// A rainbow brings in blocks of the rows above and below, so the result isn't limited to row y.
// The same block may come from two sources, hence the test for duplicates. Asking a rainbow also
// rewrites its blocksSpecial.
List<Ref<BlockObj>> BlockController::GetListObjPositionY(int y) const {
    List<Ref<BlockObj>> blocks;
    for (auto& block : GetBlockInBoard()) {
        if (block->GetIntPositionY() != y) continue;
        for (auto& one : block->BlockSpecial ? block->GetBlockAround() : List<Ref<BlockObj>>{block})
            if (!blocks.Contains(one)) blocks.Add(one);
    }
    return blocks;
}

List<Ref<BlockObj>> BlockController::GetAllBlockChain() const {
    List<Ref<BlockObj>> chained;
    for (auto& block : GetBlockInBoard()) {
        if (!block->hasBlockChain) continue;
        block->object->name("Block Chain");
        chained.Add(block);
    }
    return chained;
}

// ---- random rows ---------------------------------------------------------------------------------------------------------------

List<int> BlockController::BlockSlotDetail::GetBlocksType(int width) const {
    // A run stays empty when a gap follows a gap or stands at the row's edge.
    if (length <= 0) return {};
    if (length <= (width == 8 ? 5 : 6)) return GetBlock(width, length);
    // Longer runs are split before GetBlock sees them, as the widest block has 5 cells: 7 becomes
    // 3 and 4, 9 becomes 4 and 5.
    auto types = GetBlock(width, length / 2);
    types.AddRange(GetBlock(width, length - length / 2));
    return types;
}

List<int> BlockController::BlockSlotDetail::GetBlock(int width, int length) {
    const bool small = width == 8;
    // A short run stays one block in about 70 of 100 cases; the others go on to be cut.
    if (length <= (small ? 3 : 4) && Random::Range(0.f, 100.f) <= 70) return {length - 1};
    int first = Random::Range(1, length), second = length - first, third = 0;
    if (small && second >= 5) second -= third = Random::Range(2, second);
    // Half of the short cuts are evened out: 5 cells cut as 1 and 4 become 2 and 3.
    if (const int both = first + second; both >= 2 && both <= 5 && Random::Range(0.f, 100.f) <= 50) {
        first = both / 2;
        second = both - first;
    }
    List<int> types{first - 1};
    for (int more : {second, third})
        if (more >= 1) types.Add(more - 1);
    return types;
}

List<Ref<BlockObj>> BlockController::CreateBlockLine(bool createBlockChain) {
    int gaps = Random::Range(1, gridWidth == 8 ? 4 : 5);
    // The first run starts at column 0 and is still empty.
    List<BlockSlotDetail> runs{{}};
    // Step next decides column next - 1: it is filled, or it stays free and a new run opens at
    // next. Fill, fill, gap, fill gives the runs {0, 2} and {3, 1}, with column 2 free. A gap in
    // the last step opens a run beyond the edge, which stays empty and yields no blocks.
    for (int next = 1; next <= Bounded(gridWidth, PlayingController::LongestSide); ++next) {
        const bool gap = Random::Range(0, 2) == 1;
        if (gap && gaps > 0) {
            runs.Add({next});
            --gaps;
        } else if (runs.Last().length < gridWidth - 1) ++runs.Last().length;  // no row is full
    }

    const bool withRainbow = Random::Range(0, 100) <= GameSetting::Level()->RainbowPro();
    List<List<int>> types;
    // types keeps an entry for empty runs too, so that it shares its index with runs. The rainbow
    // is drawn from filled alone and thus falls on a real block.
    List<int> filled;  // runs with blocks
    for (auto& run : runs) {
        types.Add(run.GetBlocksType(gridWidth));
        if (!types.Last().empty()) filled.Add(types.count() - 1);
    }
    int rainbowRun = -1, rainbowBlock = -1;
    if (withRainbow && !filled.empty()) {
        rainbowRun = filled[Random::Range(0, filled.count())];
        rainbowBlock = Random::Range(0, types[rainbowRun].count());
    }

    // A type is a width less 1, so the column moves on by type + 1: types 1 and 2 in a run from
    // column 3 stand at 3 and 5.
    List<Ref<BlockObj>> row;
    for (int r = 0; r < runs.count(); ++r)
        for (int i = 0, column = runs[r].startIndex; i < types[r].count(); column += types[r][i++] + 1)
            row.Add(CreateBlock(types[r][i], column, createBlockChain, r == rainbowRun && i == rainbowBlock));
    return row;
}

Ref<BlockObj> BlockController::CreateBlock(int type, int column, bool chain, bool rainbow) {
    const Vector3 place(float(column), NewRow, 0);
    auto block = Instantiate(PrefabManager::Instance->blocks[type], place, Quaternion::identity)->GetComponent<BlockObj>();
    block->Initialize(chain);
    block->transform->SetParent(blockContainer->transform, false);
    const List<Ref<Texture>>* textures[] = {&block_1_type_tex, &block_2_type_tex, &block_3_type_tex, &block_4_type_tex, &block_5_type_tex};
    const auto& looks = *textures[type];
    // Five cells wide blocks get a texture and colour here only on the board of width 10;
    // otherwise they keep what the prefab has.
    if (type < 4 || gridWidth == 10) {
        // Only the three narrowest types take the last texture as rainbows. A wider rainbow looks
        // ordinary but is still marked as special below.
        const int color = rainbow && type < 3 ? looks.count() - 1 : PickButTheLast(looks);
        block->SetBlockTexture(looks[color]);
        block->SetColorID(color);
    }
    if (rainbow) block->SetBlockSpecial();
    // SetParent was told not to keep the world position, so the container may have shifted the
    // block. The height is put back to NewRow, while x and z keep the shift.
    const Vector3 stands = block->transform->position();
    block->transform->position({stands.x, NewRow, stands.z});
    return block;
}

// ---- the tutorial's rows -------------------------------------------------------------------------------------------------------

using Run = BlockController::BlockSlotDetail;
// Each run here is one block, since CreateLine turns its length straight into a type. Lengths must
// therefore stay within 1 to 5.
static const List<Run> lessons[] = {
    {{0, 2}, {3, 3, true, {7, 1, 0}, 1.5f}}, {{0, 2}, {2, 3}}, {{6, 2, true, {3, 2, 0}, 8}}, {{0, 3}, {5, 3}}, {{2, 2}, {4, 4}},
};

List<Ref<BlockObj>> BlockController::CreateLine(int) {
    // The counter moves only during the tutorial. Once the lessons run out, random rows without
    // chains follow.
    const int line = countLineTutorial;
    if (tutorial) ++countLineTutorial;
    if (!tutorial || line >= int(std::size(lessons))) return CreateBlockLine(false);
    auto runs = lessons[line];
    // The lessons are laid out for 8 columns. On 10, rows 1, 3 and 4 get a block over columns 8
    // and 9; rows 0 and 2, which hold the marked blocks, stay as they are.
    if (gridWidth == 10 && line != 0 && line != 2) runs.Add({8, 2});
    List<int> types;
    for (auto& run : runs) types.Add(run.length - 1);
    return CreateBlockLineTutorial(runs, types);
}

List<Ref<BlockObj>> BlockController::CreateBlockLineTutorial(const List<BlockSlotDetail>& runs, const List<int>& types) {
    List<Ref<BlockObj>> row;
    for (int i = 0; i < runs.count(); ++i) {
        row.Add(CreateBlock(types[i], runs[i].startIndex, false, false));
        if (!runs[i].blockTutorial) continue;
        // Block and goal are added together, so that both lists share their index. Initialize has
        // locked the block for the tutorial, and only marked ones are freed here.
        TutorialManager::Instance->blockObjs.Add(row.Last());
        TutorialManager::Instance->positionTo.Add(runs[i].positionTutorial);
        row.Last()->BlockCanMove();
    }
    return row;
}

void BlockController::BeginTutorial() {
    tutorial = GameSetting::IsFirstLevel();
    Tutorial_step_2 = false;
    countLineTutorial = 0;
    TutorialManager::Instance->Forget();
}

void BlockController::NextTutorialStep() {
    if (Tutorial_step_2) {
        // The flag must fall before FinishTutorial, which shows the button according to it. The
        // first call takes the other branch and only enters step 2.
        Tutorial_step_2 = tutorial = false;
        FinishTutorial();
    } else Tutorial_step_2 = PlayingController::Instance->tutorialStep2 = true;
    TutorialManager::Instance->Reset();
}

void BlockController::FinishTutorial() {
    Preferences::SetInt("Tutorial", 1);
    // Blocks made during the tutorial were locked at birth and need freeing here; later ones start
    // out movable.
    for (auto& block : blocksInBoard)
        if (block) block->BlockCanMove();
    TutorialManager::Instance->VisibleButton(!tutorial);
}

}
