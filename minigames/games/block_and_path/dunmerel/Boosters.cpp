/*
 * Builds the board's background cells, keeps pools of outlines that mark free places, and handles
 * the boosters. A button only arms a booster through OnEventUseBooster; CompleteUsedBooster later
 * takes one from the stock and saves it, and SetBoosterType with NONE puts the display back.
 * ShowGrid compares the background cells with the grid of PlayingController and lets GridEffect
 * draw the places it finds. It depends on SetUp, whose timer fills gridInGame a moment after the
 * call. Boosters count from 1 in the enum, but from 0 in hintInfors and the buttons.
 */
#include "minigames/games/block_and_path/dunmerel/Boosters.h"
#include "engine/data/preferences.h"
#include "engine/math/usable.h"
#include "engine/ui/input.h"
#include "minigames/games/block_and_path/dunmerel/BlockObj.h"
#include "minigames/games/block_and_path/dunmerel/UIAnimation.h"

using namespace engine;

DESCRIBE(Dunmerel::MonoHandler, Component) { METHODS(GUIEditor) }
DESCRIBE(Dunmerel::MakeBoardLevel, Dunmerel::MonoHandler) {
    FIELDS(width, height, cell)
    STATE(blocks)
}
DESCRIBE(Dunmerel::GridEffect, Component) {
    FIELDS(block_type_1, block_type_2, block_type_3, block_type_4, block_type_5, poolType1, poolType2, poolType3, poolType4, poolType5,
           block_outLine_normal, block_outLine_special, colorGrid)
    STATE(blocksGridType1, blocksGridType2, blocksGridType3, blocksGridType4, blocksGridType5)
    METHODS(ShowGrid, ShowGridTutorial, HideGrid)
}
DESCRIBE(Dunmerel::BoosterController::BoosterType) { VALUES(NONE, ONE_BLOCK_DESTROY, ONE_ROW_DESTROY, CUSTOM_MOVE_BLOCK) }
DESCRIBE(Dunmerel::BoosterController::HintInfor) {
    FIELDS(boosterType, start, current, adsCanGet)
    METHODS(SaveHintInfor, LoadHintInfor)
}
DESCRIBE(Dunmerel::BoosterController, Component, Dunmerel::ISetUpWhenPlay) {
    FIELDS(hintInfors, boardBoosterSelectedBlock, rectButtonsBooster, hammerObj, swordObj, hammerAnimation, swordAnimation, board8x10,
           board10x12, testMode)
    STATE(boosterType, gridInGame, gridEffect, mousePosition, currentBooster, destroyObj, gridsPosition)
    STATIC_ALIAS(instance, Instance)
    CONSTANTS(maxAdsGetBoosterOneGame)
    VIEWS(RowPosition, GetSwordObj)
    METHODS(SetUp, Restart, OnEventUseBooster, SetBoosterType, CompleteUsedBooster, AddHint, AnimationScale, EffectOneBlockDestroy,
            EffectOneRowDestroy, ShowGrid, HideGrid)
}

namespace Dunmerel {

// ---- the board's background ----------------------------------------------------------------------------------------------------

void MakeBoardLevel::Awake() {
    // Cells are made row after row: with width 8, number 10 lands at x = 2, y = 1.
    // BoosterController::SetUp counts on this order.
    for (int i = 0; i < Bounded(width, 100) * Bounded(height, 100); ++i) {
        blocks.Add(Instantiate(cell, transform));
        blocks.Last()->transform->localPosition({float(i % width), float(i / width), 0});
        blocks.Last()->SetActive(true);
    }
}

// ---- outlines ------------------------------------------------------------------------------------------------------------------

void GridEffect::Start() {
    // Copies go beside the original, under the same parent, and start hidden. The count sets how
    // many outlines of that width can be seen at once.
    auto fill = [](List<Ref<SceneObject>>& ghosts, const Ref<SceneObject>& original, int count) {
        for (int i = 0; i < Bounded(count, 1000); ++i) {
            ghosts.Add(Instantiate(original, original->transform->parent()));
            ghosts.Last()->SetActive(false);
        }
    };
    fill(blocksGridType1, block_type_1, poolType1);
    fill(blocksGridType2, block_type_2, poolType2);
    fill(blocksGridType3, block_type_3, poolType3);
    fill(blocksGridType4, block_type_4, poolType4);
    fill(blocksGridType5, block_type_5, poolType5);
}

// Returns the pool itself, not a copy. A width outside 1 to 5 throws.
List<Ref<SceneObject>>& GridEffect::Ghosts(const Ref<BlockObj>& block) {
    switch (block->blockType) {
    case 1: return blocksGridType1;
    case 2: return blocksGridType2;
    case 3: return blocksGridType3;
    case 4: return blocksGridType4;
    case 5: return blocksGridType5;
    }
    throw Error(Format("no outline is {} cells wide", block->blockType));
}

// The first that is free. None when all are in use.
Ref<SpriteRenderer> GridEffect::Show(const Ref<BlockObj>& block, Vector3 position) {
    for (auto& ghost : Ghosts(block)) {
        // An active ghost is in use; there is no other record of it. HideGrid frees ghosts just by
        // switching them off.
        if (ghost->activeSelf()) continue;
        ghost->transform->position(position);
        ghost->SetActive(true);
        if (auto animation = ghost->GetComponent<Animation>()) animation->Play();
        // The picture sits on the first child, so each original needs one with a SpriteRenderer.
        return ghost->transform->child(0)->GetComponent<SpriteRenderer>();
    }
    return nullptr;
}

void GridEffect::ShowGrid(Ref<BlockObj> block, const List<Vector3>& positions) {
    for (auto& position : positions) {
        auto outline = Show(block, position);
        // The pool is used up, so the remaining places would find no ghost either.
        if (!outline) return;
        outline->sprite = block->BlockSpecial ? block_outLine_special : block_outLine_normal;
        // White leaves the special sprite in its own colours. Others are tinted by colorID, so
        // colorGrid needs an entry for each colour in use.
        outline->color = block->BlockSpecial ? Color::white : colorGrid[block->colorID];
    }
}
void GridEffect::ShowGridTutorial(Ref<BlockObj> block, Vector3 position) {
    if (auto outline = Show(block, position)) outline->color = colorGrid[block->colorID];
}
// Clears the whole pool of this width, including outlines that were shown for another block just
// as wide.
void GridEffect::HideGrid(Ref<BlockObj> block) {
    for (auto& ghost : Ghosts(block)) ghost->SetActive(false);
}

// ---- boosters ------------------------------------------------------------------------------------------------------------------

void BoosterController::HintInfor::SaveHintInfor() const { Preferences::SetInt(EnumName(boosterType), current); }
void BoosterController::HintInfor::LoadHintInfor() { current = Preferences::GetInt(EnumName(boosterType), start); }

void BoosterController::Start() {
    for (auto& hint : hintInfors) {
        // start counts only where nothing has been saved yet, so a saved stock wins even in test
        // mode.
        if (testMode) hint.start = 10000;
        hint.LoadHintInfor();
    }
    gridEffect = GetComponent<GridEffect>();
    GameController::Instance->AddSetUpWhenPlay(this);
}

void BoosterController::SetUp() {
    // Until the timer fires, gridInGame keeps its former content, or none at the first start.
    Timers::After(0.1f, [self = Ref(this)] {
        self->AllowGrants();
        const int width = PlayingController::gridWidth, height = PlayingController::gridHeight;
        // The chosen board must hold at least width * height cells in rows of this width. On 8
        // columns, x = 3 and y = 2 is cell 19.
        const auto& cells = (width == 8 ? self->board8x10 : self->board10x12)->blocks;
        self->gridInGame.clear();
        for (int y = 0; y < height; ++y) {
            self->gridInGame.Add({});
            for (int x = 0; x < width; ++x) self->gridInGame[y].gridList.Add(cells[y * width + x]);
        }
    });
}

void BoosterController::Restart() {
    boosterType = BoosterType::NONE;
    AllowGrants();
}
// Refills what may be earned in one game, at set-up and at restart. The stock itself isn't
// touched.
void BoosterController::AllowGrants() {
    for (auto& hint : hintInfors) hint.adsCanGet = maxAdsGetBoosterOneGame;
}

void BoosterController::OnEventUseBooster(int booster) {
    if (Input::touchCount() >= 2) return;
    // The former button must shrink before currentBooster changes, since ShrinkButton goes by it.
    ShrinkButton();
    currentBooster = booster - 1;
    // The stock is only tested here and isn't lowered before CompleteUsedBooster, so a booster
    // that is armed but not used costs nothing.
    if (hintInfors[currentBooster].current < 1) return;
    boosterType = BoosterType(booster);
    if (boosterType == BoosterType::CUSTOM_MOVE_BLOCK) boardBoosterSelectedBlock->SetActive(true);
    // There may be fewer buttons than boosters, hence the test.
    if (currentBooster < rectButtonsBooster.count()) AnimationScale(rectButtonsBooster[currentBooster], true);
}

void BoosterController::SetBoosterType(BoosterType type) {
    boosterType = type;
    // Arming only stores the type. NONE also hides the selection board, brings the buttons back to
    // size and forgets the target.
    if (type != BoosterType::NONE) return;
    boardBoosterSelectedBlock->SetActive(false);
    for (auto& button : rectButtonsBooster) AnimationScale(button, false);
    destroyObj = nullptr;
}

void BoosterController::ShrinkButton() {
    if (currentBooster >= 0 && currentBooster < rectButtonsBooster.count()) AnimationScale(rectButtonsBooster[currentBooster], false);
}

void BoosterController::CompleteUsedBooster(int booster) {
    ShrinkButton();
    // 0 is NONE: the button shrinks, but there is no stock to lower. For 2, the row booster,
    // hintInfors[1] loses one, so that list must follow the enum's order.
    if (booster == 0) return;
    auto& hint = hintInfors[booster - 1];
    --hint.current;
    hint.SaveHintInfor();
}

// The index counts from 0 here, unlike in CompleteUsedBooster. adsCanGet isn't tested, so that is
// up to the caller; it isn't saved either, only the stock is.
void BoosterController::AddHint(int index) {
    auto& hint = hintInfors[index];
    --hint.adsCanGet;
    ++hint.current;
    hint.SaveHintInfor();
}

void BoosterController::AnimationScale(Ref<RectTransform> button, bool active) {
    // The first child is shown only while the button is active, so each button needs one.
    button->child(0)->object->SetActive(active);
    const float size = active ? 1.12f : 1;
    UIAnimation::ScaleX(button, size, 0.2f)->Play();
    UIAnimation::ScaleY(button, size, 0.2f)->Play();
}

int BoosterController::RowPosition() const {
    const Vector2 finger = Input::pointerPosition();
    mousePosition = Camera::main()->ScreenToWorldPoint(Vector3(finger.x, finger.y, 10));
    const int row = RoundToInt(mousePosition.y);
    // A finger slightly below the board still means the lowest row: -0.7 rounds to -1 and becomes
    // 0. Other rows outside the board are returned as they are, so callers have to check them.
    return row == -1 ? 0 : row;
}

void BoosterController::EffectOneBlockDestroy(Vector3 position) {
    // Half a unit to the right of the given position.
    hammerObj->transform->position(position + Vector3(0.5f, 0, 0));
    hammerObj->SetActive(true);
    hammerAnimation->Play();
}
void BoosterController::EffectOneRowDestroy(Vector3 position) {
    swordObj->transform->position(position);
    swordObj->SetActive(true);
    swordAnimation->Play();
}

void BoosterController::ShowGrid(Ref<BlockObj> block) {
    gridsPosition.clear();
    // gridInGame here holds the background cells and gives positions, while the one in
    // PlayingController tells which cells are taken. Both must have the same size.
    for (int y = 0; y < gridInGame.count(); ++y) {
        int free = 0;
        Vector3 left;
        for (int x = 0; x < gridInGame[y].gridList.count(); ++x) {
            if (PlayingController::Instance->gridInGame[y].gridList[x]) {
                free = 0;
                continue;
            }
            if (free == 0) left = gridInGame[y].gridList[x]->transform->position();
            // Once enough free cells lie side by side, their leftmost position is noted and
            // counting starts afresh, so places never overlap. With width 2 and columns 0 to 4
            // free, the places start at 0 and 2, and column 4 is left over.
            if (++free < block->blockType) continue;
            gridsPosition.Add(left);
            free = 0;
        }
    }
    gridEffect->ShowGrid(block, gridsPosition);
}

}
