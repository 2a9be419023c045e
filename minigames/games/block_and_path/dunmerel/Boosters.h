#pragma once
#include "engine/animation/animator.h"
#include "minigames/games/block_and_path/dunmerel/PlayingController.h"

namespace Dunmerel {

// Draws the background of a board, cell by cell.
class MonoHandler : public Component {
public:
    virtual void GUIEditor() {}
};
class MakeBoardLevel : public MonoHandler {
public:
    int width = 8, height = 12;
    Ref<SceneObject> cell;          // the template
    List<Ref<SceneObject>> blocks;  // row by row

    void Awake() override;
};

// Outlines on the board that show where a block would fit.
class GridEffect : public Component {
public:
    Ref<SceneObject> block_type_1, block_type_2, block_type_3, block_type_4, block_type_5;  // templates, by the block's width
    int poolType1 = 1, poolType2 = 1, poolType3 = 1, poolType4 = 1, poolType5 = 1;
    List<Ref<SceneObject>> blocksGridType1, blocksGridType2, blocksGridType3, blocksGridType4, blocksGridType5;
    Ref<Sprite> block_outLine_normal, block_outLine_special;
    List<Color> colorGrid;  // by the block's colour

    void Start() override;
    void ShowGrid(Ref<BlockObj> block, const List<Vector3>& positions);
    void ShowGridTutorial(Ref<BlockObj> block, Vector3 position);
    void HideGrid(Ref<BlockObj> block);

private:
    List<Ref<SceneObject>>& Ghosts(const Ref<BlockObj>& block);
    Ref<SpriteRenderer> Show(const Ref<BlockObj>& block, Vector3 position);
};

// A hammer for one block, a sword for one row and a free move: what is chosen, and how many are left.
class BoosterController : public kits::WithInstance<BoosterController>, public ISetUpWhenPlay {
public:
    enum class BoosterType { NONE, ONE_BLOCK_DESTROY, ONE_ROW_DESTROY, CUSTOM_MOVE_BLOCK };
    struct HintInfor {
        BoosterType boosterType = BoosterType::NONE;
        int start = 1;                   // what a new player has
        int current = 0, adsCanGet = 0;  // left; grants that this game still allows
        void SaveHintInfor() const;
        void LoadHintInfor();
    };
    static constexpr int maxAdsGetBoosterOneGame = 2;

    List<HintInfor> hintInfors;
    Ref<SceneObject> boardBoosterSelectedBlock;  // marks the board for a free move
    List<Ref<RectTransform>> rectButtonsBooster;
    Ref<SceneObject> hammerObj, swordObj;
    Ref<Animation> hammerAnimation, swordAnimation;
    Ref<MakeBoardLevel> board8x10, board10x12;
    bool testMode = false;  // plenty of each

    BoosterType boosterType = BoosterType::NONE;
    List<GridList> gridInGame;  // the background's cells
    Ref<GridEffect> gridEffect;
    mutable Vector2 mousePosition;  // the finger, when RowPosition last asked
    int currentBooster = -1;        // its button
    Ref<SceneObject> destroyObj;
    List<Vector3> gridsPosition;

    void Start() override;
    void SetUp() override;
    void Restart();
    void OnEventUseBooster(int booster);
    void SetBoosterType(BoosterType type);
    void CompleteUsedBooster(int booster);
    void AddHint(int index);
    void AnimationScale(Ref<RectTransform> button, bool active);
    int RowPosition() const;
    void EffectOneBlockDestroy(Vector3 position);
    void EffectOneRowDestroy(Vector3 position);
    Ref<SceneObject> GetSwordObj() const { return swordAnimation->object; }
    void ShowGrid(Ref<BlockObj> block);
    void HideGrid(Ref<BlockObj> block) { gridEffect->HideGrid(block); }

private:
    void AllowGrants();
    void ShrinkButton();
};
using BoosterType = BoosterController::BoosterType;

}
