#pragma once
#include "engine/draw/camera.h"
#include "minigames/games/block_and_path/dunmerel/DunmerelEnter.h"

// One cell is a unit of the world: column x and row y stand at (x, y), counted from the lower left corner.
namespace Dunmerel {

class BlockObj;

enum class GameState : uint8_t { NONE, WATING, PLAY, OTHER_SCREEN };
enum class BlockState : uint8_t {
    NONE,
    MOVE_NEXT_LINE,
    FALL,
    DELETE_LINE,
    RESTART_GAME,
    SECOND_CHANCE,
    GAME_OVER,
    TUTORIAL,
    SHOW_GAME_OVER_POPUP
};

// A row of the board: the cell of a block in each column, or none.
struct GridList {
    List<Ref<SceneObject>> gridList;
};

// The blocks that rose as one row.
struct BlockContainer {
    List<Ref<BlockObj>> blocks;
};

// Runs a task later, for as long as its owner is switched on; or counts by hand.
struct STimer {
    float alarm = 0, running = 0;

    static void Schedule(Ref<Component> owner, float delay, Callback<void()> task);
    static void StopSchedule(Ref<Component> owner) { owner->StopAllRoutines(); }
    bool Tick(float dt);
    void Clear() { running = 0; }
};

// The board: one block is dragged at a time, then everything settles, step by step, until the next move.
class PlayingController : public kits::WithInstance<PlayingController>, public ISetUpWhenPlay {
public:
    static inline int gridWidth = 8, gridHeight = 12;
    static constexpr int LongestSide = 100;  // of a board that a script may ask for

    Ref<Camera> GameCamera;
    Ref<Text> level, bestScoreText, currentScoreText;  // bestScoreText: the score that wins
    Ref<Image> process;                                // how much of it is reached
    Ref<SceneObject> MoveGuide_Board_1, MoveGuide_Board_2, MoveGuide;
    Ref<SceneObject> warningArea8x10, warningArea10x12, warningArea;
    Curve anicurve;  // of a fall

    List<GridList> gridInGame;
    List<BlockContainer> BlocksInGame;
    GameState currentGameState = GameState::NONE;
    BlockState _blockState = BlockState::NONE;  // the next step
    bool prevUpdateBlockState = false;          // a restart is due: no other step may take its place
    bool finishStateInBoard = false;            // this turn's row has risen
    bool blockFallInBoard = false, destroyLineInBoard = false, tutorialStep2 = false, pauseGame = false;
    float waitTimeNextLine = 0.1f;
    int score = 0, comboBlockLine = 0;  // of this turn: points, full rows
    int currentScore = 0, highScore = 0;

    bool blockDrag = false;
    Ref<SceneObject> selectedBlock, shadowBlock;  // the ghost stays where the block was
    Vector2 FirstSelectPoint, FirstBlockPoint;
    Vector3 originPositionBlock, selectedPositionBlock;
    int blockMovePointMin = 0, blockMovePointMax = 8;

    void Awake() override;
    void Start() override;
    void OnDestroy() override;
    void SetUp() override;

    void OnTouchStart(Vector2 finger, Ref<SceneObject> touched);
    void OnDrag(Vector2 finger, Ref<SceneObject> touched);
    void OnTouchEnd(Vector2 finger, Ref<SceneObject> touched);
    void SelectedAndDragBlock() {}

    void UpdateAllGridInGame(float wait);  // from where the blocks stand then
    void CLearAllGrid();
    List<Ref<BlockObj>> GetListObjPositionY(int y) const;
    bool HasObjLimitHeight(int h) const { return !GetListObjPositionY(gridHeight - h).empty(); }
    void VisibleWarningArea(bool shown) { warningArea->SetActive(shown); }
    void RemoveBlockInBoard(int x, Ref<BlockObj> block);

    void NewGame() { ClearAllDataBeginGame(true, true); }
    void ClearAllDataBeginGame(bool newGame, bool resetScore);
    void SetBlockState(BlockState state);
    void SetStateGame(GameState state);
    void ResetManualUpdate();
    void MoveNextLine(bool updateGrid);
    void BlockFall();
    void DeleteLine();
    void UpdateScore(int points);
    int GetLineWhenBoardEmpty() const;  // how many rows a nearly empty board still gets
    Routine DeleteAllBlock(float waitTime, int limit, bool useEffect);
    Routine CreateBlockTutorialStep2();

    void PauseGame(bool visible);
    void GameOver();
    void RestartGame();
    void SecondChance() { SetBlockState(BlockState::SECOND_CHANCE); }
    void GoToMainMenu();

private:
    Vector2 WorldPoint(Vector2 finger) const;
    void PutBack();
    void ResetSelection();
    void RebuildGrid();
    void Number();
    void ResetScore();
    void ShowScores();
    void Leave();
    Routine OpeningRows();
    Routine ManualUpdate();
    List<Ref<BlockObj>> BlocksToDelete(bool& rainbow);

    RoutineHandle settling_;
};

}
