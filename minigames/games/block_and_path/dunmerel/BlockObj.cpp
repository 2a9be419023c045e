/*
 * Runs one block from its entry into the lists to its breaking. It writes its cells into the grid
 * of PlayingController, tells how far it can slide, and finds the neighbours that a rainbow takes
 * along. The grid holds the cell objects, not the block, and BlockOf leads back from a cell to its
 * block. Initialize has to come first, as it registers the block and gathers the materials that
 * are painted later. Breaking is a chain of routines, from DestroyBlock through Break to
 * AddEffectBroken, while the object lives on for the effects.
 */
#include "minigames/games/block_and_path/dunmerel/BlockObj.h"
#include "engine/animation/animator.h"
#include "engine/math/random.h"
#include "engine/physics/physics2d.h"
#include "minigames/games/block_and_path/dunmerel/BlockController.h"
#include "minigames/games/block_and_path/dunmerel/Effects.h"
#include "minigames/games/block_and_path/dunmerel/PlayingController.h"

using namespace engine;

DESCRIBE(Dunmerel::BottomObj) {}
DESCRIBE(Dunmerel::BlockObj, Component) {
    FIELDS(blockType, block, blockCube, chain, outLine, boxObjs, fx_block_broken, fx_block_crack, fx_xg, fx_block_connect_special, fx_yanwu,
           fx_broken_chain, fx_broken_same_color)
    STATE(bottomObjs, mats, mats_xg, matCracks, m_mat, colorID, currentY, X_InBoard, BlockSpecial, hasBlockChain, Destroy, canMoveBlock,
          boosterType, blocksSpecial, swordTarget)
    VIEWS(GetIntPositionX, GetIntPositionY)
    METHODS(Initialize, UpdateBoxGrid, PointCanMoveInLine, CanPlaceBlock, ClearBoxBlock, GetBlockAround, SetBlockTexture, SetGray,
            SetSortingOrder, SetColorID, SetBlockSpecial, BlockCanMove, ActiveOutLineTutorial, UnlockChain, WaitTimeNextLine,
            WaitTimeImageFade, DestroyBlock, ActiveEffectBlockSpecial)
    OVERLOAD(UpdateBoxObjBoard, void(int, int, int, int))
    OVERLOAD(UpdateBoxObjBoard, void(int, int, int))
}

namespace Dunmerel {

constexpr float ChainChance = 20;  // in per cent, where a row may have chains
constexpr const char* Gray = "_IsGray";

static void PlayEffect(const Ref<SceneObject>& effect) {
    if (!effect) return;
    effect->SetActive(false);  // so that one that is shown plays again
    effect->SetActive(true);
}
// Inactive children are searched too, since effects may be hidden until they play. A missing
// effect gives an empty list, which Paint simply passes over.
static List<Ref<Material>> MaterialsBelow(const Ref<SceneObject>& effect) {
    List<Ref<Material>> all;
    if (effect)
        for (auto& renderer : effect->GetComponentsInChildren<Renderer>(true)) all.Add(renderer->material());
    return all;
}
// Row first, then column. It returns a reference, so callers can also write the cell; nothing
// checks the range here.
static Ref<SceneObject>& Cell(int x, int y) { return PlayingController::Instance->gridInGame[y].gridList[x]; }

void BlockObj::Awake() { m_mat = blockCube->GetComponent<Renderer>()->material(); }

void BlockObj::Initialize(bool blockChain) {
    mats = MaterialsBelow(fx_block_broken);
    mats_xg = MaterialsBelow(fx_xg);
    matCracks = MaterialsBelow(fx_block_crack);
    // During the tutorial a new block is locked until BlockCanMove is called.
    canMoveBlock = !BlockController::Instance->tutorial;
    BlockController::Instance->AddBlockInBoard(this);
    Destroy = false;
    hasBlockChain = blockChain && Random::Range(0.f, 100.f) <= ChainChance;
    chain->SetActive(hasBlockChain);
    bottomObjs.resize(boxObjs.size());
}

// ---- in the grid ---------------------------------------------------------------------------------------------------------------

// The nearest cell: a block that is still on the last hair of its way counts as there.
int BlockObj::GetIntPositionX() const { return RoundToInt(transform->position().x); }
int BlockObj::GetIntPositionY() const { return RoundToInt(transform->position().y); }

// Enters the cells where the block stands now: at x = 2 and three cells wide, it takes 2, 3 and 4.
// Cells it held before aren't cleared, and its row must already be on the board.
void BlockObj::UpdateBoxGrid() {
    const int x = GetIntPositionX(), y = GetIntPositionY();
    for (int i = 0; i < boxObjs.count(); ++i) {
        Cell(x + i, y) = boxObjs[i];
        boxObjs[i]->name(Format("Grid_{}_{}", y, x + i));
    }
}

// Both places come from the caller, not from the transform, so the grid doesn't depend on how far
// the picture has moved.
void BlockObj::UpdateBoxObjBoard(int startX, int endX, int startY, int endY) {
    for (int i = 0; i < boxObjs.count(); ++i) {
        Cell(startX + i, startY) = nullptr;
        Cell(endX + i, endY) = boxObjs[i];
        boxObjs[i]->name(Format("Grid_{}_{}", endY, startX + i));
    }
}

// Gives the farthest column that the block's leftmost cell can reach to the right (max) or to the
// left. Counting starts just outside the block, so its own cells don't stop it. With width 2 at
// column 1 and column 5 taken, 3 and 4 are free, and the result to the right is 3.
int BlockObj::PointCanMoveInLine(bool max) const {
    const int x = GetIntPositionX(), y = GetIntPositionY();
    int free = 0;
    if (max) {
        while (x + blockType + free < PlayingController::gridWidth && !Cell(x + blockType + free, y)) ++free;
        return x + free;
    }
    while (x - free > 0 && !Cell(x - free - 1, y)) ++free;
    return x - free;
}

// x is rounded but y is cut off. The block's own cells count as taken while they are in the grid,
// and the caller must keep the whole width on the board.
bool BlockObj::CanPlaceBlock(float x, float y, float) const {
    for (int i = 0; i < blockType; ++i)
        if (Cell(RoundToInt(x) + i, int(y))) return false;
    return true;
}

void BlockObj::ClearBoxBlock() {
    // Marked at once, so that searches skip the block although its object still exists. The
    // colliders go off for the same reason: fingers no longer find it.
    Destroy = true;
    const int x = GetIntPositionX(), y = GetIntPositionY();
    for (int i = 0; i < boxObjs.count(); ++i) {
        boxObjs[i]->GetComponent<BoxCollider2D>()->enabled(false);
        Cell(x + i, y) = nullptr;
    }
}

List<Ref<BlockObj>> BlockObj::GetBlockAround() {
    List<Ref<BlockObj>> around;
    const int x = GetIntPositionX(), y = GetIntPositionY();
    // A chained block takes no neighbours along. A wide neighbour is met in several columns, hence
    // the test for duplicates.
    for (int i = 0; i < blockType && !hasBlockChain; ++i)
        for (int row : {y + 1, y - 1})
            if (row >= 0 && row < PlayingController::gridHeight)
                if (auto other = BlockOf(Cell(x + i, row)); other && !other->Destroy && !around.Contains(other)) around.Add(other);
    // The block itself is part of the result, even when nothing lies around it.
    around.Add(this);
    blocksSpecial.clear();
    for (auto& one : around) blocksSpecial.Add(one->object);
    return around;
}

// ---- looks and breaking --------------------------------------------------------------------------------------------------------

void BlockObj::SetGray(bool gray) {
    gray ? m_mat->EnableKeyword(Gray) : m_mat->DisableKeyword(Gray);
    m_mat->SetInt(Gray, gray);
    m_mat->SetFloat("_Grayness", gray);  // what our shaders read
}

// Opens the chain without breaking the block. The chain object stays active for its animation and
// is hidden only in AddEffectBroken.
void BlockObj::UnlockChain() {
    PlayEffect(fx_broken_chain);
    if (auto animation = chain->GetComponent<Animation>()) animation->Play();
    hasBlockChain = false;
}

float BlockObj::WaitTimeImageFade() const {
    return boosterType == BoosterType::ONE_BLOCK_DESTROY || boosterType == BoosterType::ONE_ROW_DESTROY ? 0.3f : 0.1f;
}

void BlockObj::ActiveEffectBlockSpecial() {
    if (!fx_block_connect_special) return;
    PlayEffect(fx_block_connect_special);
    // The timer holds the flash, not the block, and tests it first, since it may be gone after
    // half a second.
    Timers::After(0.5f, [flash = fx_block_connect_special] {
        if (flash) flash->SetActive(false);
    });
}

void BlockObj::DestroyBlock(bool showEffect, bool showRainBowEffect) {
    ActiveOutLineTutorial(false);
    // PlayingController is told before the routine starts, so it needn't wait for the animation.
    PlayingController::Instance->RemoveBlockInBoard(X_InBoard, this);
    StartRoutine(Break(showEffect, showRainBowEffect));
}

// Four ways lead to the fragments: a row booster waits for the sword, other boosters wait 0.2 s, a
// rainbow flashes for 0.5 s, and a plain block breaks without delay.
Routine BlockObj::Break(bool showEffect, bool rainbow) {
    SetSortingOrder(100);
    // Kept in a copy, because the field is reset to NONE below and the last call still needs to
    // know what it was.
    const auto booster = boosterType;
    if (booster == BoosterType::ONE_ROW_DESTROY) {
        swordTarget = BoosterController::Instance->GetSwordObj();
        StartRoutine(AwaitSword());
    } else {
        if (booster != BoosterType::NONE) {
            if (booster == BoosterType::CUSTOM_MOVE_BLOCK) PlayEffect(fx_broken_same_color);
            co_await Seconds(0.2f);
            boosterType = BoosterType::NONE;
        } else if (rainbow) {
            ActiveEffectBlockSpecial();
            SoundController::Instance->ExplosionSound();
            co_await Seconds(0.5f);
        }
        StartRoutine(AddEffectBroken(showEffect, rainbow && booster == BoosterType::NONE));
    }
    Destroy = true;
    BlockController::Instance->RemoveBlockInBoard(this);
    // The delay leaves time for the cracks (0.3 s) and the fragments. With a row booster it
    // already runs while the sword is on its way, so the sword must arrive well within it. The
    // field Destroy hides the function of that name, hence the engine:: in front.
    engine::Destroy(object, 1.5f);
}

// Looks once a frame until the sword is within 2 units. If the sword vanishes, the block breaks
// too instead of waiting on.
Routine BlockObj::AwaitSword() {
    while (swordTarget && Vector3::Distance(swordTarget->transform->position(), transform->position()) > 2) co_await NextFrame();
    swordTarget = nullptr;
    StartRoutine(AddEffectBroken(true, false));
}

// pick is called anew for each material, so the fragments of one block can differ.
static void Paint(const List<Ref<Material>>& materials, const std::function<Ref<Texture>()>& pick) {
    for (auto& material : materials) material->mainTexture(pick());
}

Routine BlockObj::AddEffectBroken(bool showEffect, bool rainbow) {
    auto blocks = BlockController::Instance;
    chain->SetActive(false);
    Paint(matCracks, [&] { return blocks->GetCrackTexture(); });
    PlayEffect(fx_block_crack);
    co_await Seconds(0.3f);

    // colorID is an index into the textures of the block's width and here also into
    // blockBrokenColors, so the two must agree in order.
    const BlockBrokenColor color = blocks->GetColor(colorID);
    const auto& fragments = showEffect ? color.textures : blocks->grayTextures;
    Paint(mats, [&] { return AnyButTheLast(fragments); });
    if (showEffect && rainbow) {
        PlayEffect(fx_xg);
        Paint(mats_xg, [&] { return AnyButTheLast(color.xgTextures); });
    }
    if (!showEffect) PlayEffect(fx_yanwu);
    PlayEffect(fx_block_broken);
    // The pictures vanish only now, when the fragments take their place. The object itself waits
    // for the timer set in Break.
    blockCube->SetActive(false);
    block->object->SetActive(false);
}

}
